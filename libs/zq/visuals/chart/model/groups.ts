/** Which groups there are. Those within others are known by the list of keys that leads to them. */
import { KeyUtils } from 'zqs/zqcore-base';
import ZqMap from 'zqs/zqmap';
import type { Chart } from '../chart';
import * as Types from './chart-types';
import type { ChartGroup, ChartGroupRecord } from './options';
import { remember } from './remembering';

/** A group that holds no others, with the keys and names of those around it if there are any. */
export interface LeafGroup {
  id: unknown;
  name: unknown;
}

interface GroupPath {
  id: unknown[];
  name: unknown[];
}

function toText(value: unknown): unknown {
  return typeof value === 'object' ? null : value;
}

function getOwnKey(group: ChartGroup): unknown {
  const { id, name } = (group ?? {}) as ChartGroupRecord;
  return id ?? name ?? toText(group);
}

function getOwnName(group: ChartGroup): unknown {
  return (group as ChartGroupRecord | null)?.name ?? toText(group);
}

function getInnerGroups(group: ChartGroup): ChartGroup[] | null | undefined {
  return (group as ChartGroupRecord | null)?.groups;
}

/** The paths to all groups that hold no others, put behind those of a list. */
export function _getNestedGroups(
  groups: ChartGroup[] | null | undefined,
  paths: GroupPath[] = [],
): GroupPath[] {
  for (const group of groups ?? []) {
    const inner = getInnerGroups(group);
    const ends = inner?.length ? _getNestedGroups(inner) : [{ id: [], name: [] }];
    for (const { id, name } of ends) {
      paths.push({ id: [getOwnKey(group), ...id], name: [getOwnName(group), ...name] });
    }
  }
  return paths;
}

export function _getGroupsArray(chart: Chart): LeafGroup[] {
  return remember(chart.getOptionsCache(), 'groupsArray', findLeafGroups, chart);
}

function findLeafGroups(chart: Chart): LeafGroup[] {
  return listLeafGroups(chart.getOptions().groups);
}

function listLeafGroups(groups?: ChartGroup[] | null): LeafGroup[] {
  return _getNestedGroups(groups).map(({ id, name }) =>
    id.length === 1 ? { id: id[0], name: name[0] } : { id, name },
  );
}

/**
 * Tells how many places further the groups of a range stand in a new list. When they don't stand side by side any more,
 * or keys aren't unique, they count as not moved.
 * @param start in places of the old list, as is the end
 */
export function findGroupShift(
  oldGroups: ChartGroup[] | null | undefined,
  newGroups: ChartGroup[] | null | undefined,
  start: number,
  end: number,
): number {
  // After a gesture they are the same, however many there are.
  if (oldGroups === newGroups) return 0;
  const [before, after] = [oldGroups, newGroups].map((groups) => listLeafGroups(groups).map(({ id }) => id));
  const [first, last] = [Math.max(Math.ceil(start), 0), Math.floor(end)];
  if ([first, last].every((i) => KeyUtils.equals(before[i], after[i]))) return 0;
  const places = new ZqMap(after.map((key, i) => [key, i]));
  if (places.size < after.length) return 0;
  const findShifts = (from: number, to?: number) =>
    before.slice(from, to).flatMap((key, i) => {
      const place = places.get(key);
      return place === undefined ? [] : [place - from - i];
    });
  const shifts = findShifts(first, Math.max(last + 1, 0));
  // When all of them are gone, what came next tells where they would be.
  const [shift = 0] = shifts.length > 0 ? shifts : findShifts(Math.max(last + 1, 0));
  return shifts.every((other) => other === shift) ? shift : 0;
}

/** The number of positions that items can have. */
export function getGroupCount(chart: Chart): number {
  return remember(chart.getOptionsCache(), 'groupCount', countGroups, chart);
}

function countGroups(chart: Chart): number {
  const count = _getGroupsArray(chart).length;
  const haveOwnPlaces = Types.isMixedFrequency(chart) || Types.isScatterBubble(chart);
  if (count > 0 && !haveOwnPlaces) return count;
  const series = chart.getOptions().series ?? [];
  return series.reduce((most, { items }) => Math.max(most, items?.length ?? 0), count);
}

/** The key by which the application knows the group: a list of keys for one within others. */
export function getGroup(chart: Chart, groupIndex: number): unknown {
  const group = _getGroupsArray(chart)[groupIndex];
  return group ? (group.id ?? group.name ?? String(groupIndex)) : null;
}

/** What people read of the group: a list of names for one within others. */
export function getGroupLabel(chart: Chart, groupIndex: number): unknown {
  const group = _getGroupsArray(chart)[groupIndex];
  return group ? (group.name ?? '') : null;
}

export function getGroups(chart: Chart): unknown[] {
  return remember(chart.getOptionsCache(), 'groups', listGroups, chart);
}

function listGroups(chart: Chart): unknown[] {
  return Array.from({ length: getGroupCount(chart) }, (_, i) => getGroup(chart, i));
}

export function getGroupIdx(chart: Chart, key: unknown): number {
  if (!Array.isArray(key)) return getGroups(chart).indexOf(key);
  const isWanted = (group: unknown) =>
    Array.isArray(group) && group.length === key.length && group.every((part, i) => part === key[i]);
  return getGroups(chart).findIndex(isWanted);
}

/** How deep groups lie within each other. */
export function getNumLevels(chart: Chart): number {
  return remember(chart.getOptionsCache(), 'groupsNumLevels', countLevels, chart);
}

function countLevels(chart: Chart): number {
  const levels = _getGroupsArray(chart).map(({ id }) => (Array.isArray(id) ? id.length : id ? 1 : 0));
  return levels.reduce((most, count) => Math.max(most, count), 0);
}

/** The application's own records that lead to each group without others in it. */
export function _getNestedGroupsData(groups: ChartGroup[] | null | undefined): ChartGroup[][] {
  return (groups ?? []).flatMap((group) => {
    const paths = _getNestedGroupsData(getInnerGroups(group));
    return paths.length > 0 ? paths.map((path) => [group, ...path]) : [[group]];
  });
}

export function getGroupsDataForContext(chart: Chart): ChartGroup[][] {
  return remember(chart.getOptionsCache(), 'groupsDataArray', listGroupsData, chart);
}

function listGroupsData(chart: Chart): ChartGroup[][] {
  return _getNestedGroupsData(chart.getRawOptions().groups);
}
