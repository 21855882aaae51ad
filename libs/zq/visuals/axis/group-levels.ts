import { findFirst } from 'zqs/zqcore-base';
import type { AxisGroup, AxisGroupRecord } from './axis-options';

/** A category among those of its level. */
export interface LevelEntry {
  item: AxisGroup;
  /** The first and the last of the innermost categories that it holds. */
  start: number;
  end: number;
  /** Its place among those that lie in the same category. */
  position: number;
}

export interface GroupLevels {
  /** From the outermost categories to the innermost ones. */
  levels: LevelEntry[][];
  /** How many categories have values. */
  groupCount: number;
}

const levelsOfGroups = new WeakMap<readonly AxisGroup[], GroupLevels>();

/** Sorts categories by their levels. It is done once for each list. */
export function getGroupLevels(groups: readonly AxisGroup[]): GroupLevels {
  let result = levelsOfGroups.get(groups);
  if (!result) {
    const levels: LevelEntry[][] = [];
    const groupCount = addLevels(groups, 0, levels, 0);
    result = { levels, groupCount };
    levelsOfGroups.set(groups, result);
  }
  return result;
}

/** @returns the index that comes after all that the groups hold */
function addLevels(
  groups: readonly AxisGroup[],
  level: number,
  levels: LevelEntry[][],
  firstIndex: number,
): number {
  let index = firstIndex;
  levels[level] ??= [];
  groups.forEach((item, position) => {
    const entry = { item, start: index, end: index, position };
    levels[level].push(entry);
    const inner = isRecord(item) ? item.groups : null;
    // One that could hold others but doesn't has values itself.
    const next = inner?.length ? addLevels(inner, level + 1, levels, index) : index;
    index = Math.max(next, index + 1);
    entry.end = index - 1;
  });
  return index;
}

export function isRecord(item?: AxisGroup): item is AxisGroupRecord {
  return typeof item === 'object' && item !== null;
}

/** What people read. A record that only has an id is there without a name. */
export function getGroupName(item: AxisGroup): string {
  return String((isRecord(item) ? item.name : item) ?? '');
}

/** By what the application knows a category. */
export function getGroupKey(item: AxisGroup): unknown {
  if (!isRecord(item)) return item;
  return item.id ?? item.name ?? item;
}

/** The index of the first entry that doesn't end before one of the innermost categories. */
export function findEntryFrom(entries: readonly LevelEntry[], leafIndex: number): number {
  return findFirst(entries, ({ end }) => end >= leafIndex);
}

function findEntry(entries: readonly LevelEntry[], leafIndex: number): LevelEntry | null {
  const entry = entries[findEntryFrom(entries, leafIndex)];
  return entry && entry.start <= leafIndex ? entry : null;
}

/** The entries from the outermost level down to the one that is asked for which hold an innermost category. */
export function getPath(levels: readonly LevelEntry[][], leafIndex: number, lastLevel: number): LevelEntry[] {
  return levels.slice(0, lastLevel + 1).flatMap((entries) => findEntry(entries, leafIndex) ?? []);
}

/** Whether two keys are those of the same category. Texts may stand for numbers and for lists. */
export function areKeysEqual(first: unknown, second: unknown): boolean {
  if (Array.isArray(first) && Array.isArray(second)) {
    return first.length === second.length && first.every((key, i) => key === second[i]);
  }
  if (first === second) return true;
  const types = [typeof first, typeof second];
  if (types.includes('number') && types.includes('string')) return Number(first) === Number(second);
  const isListWithText = (list: unknown, text: unknown) => Array.isArray(list) && list.join(',') === text;
  return isListWithText(first, second) || isListWithText(second, first);
}
