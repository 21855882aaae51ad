import type { Chart } from '../chart';
import type { BarInfo } from '../model/bars';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import { getGroupWidth } from '../model/styles';
import { noteFilteredItem } from './point-filter';
import { getDrawnGroups, getRenderedSeries, getXCoord } from './series-coords';

const DRAWN_GROUPS = 'drawnBarGroups';

/**
 * The groups whose bars are drawn. Where several share a column of pixels, only the one with the longest bars is, for
 * all series alike, so that stacks stay whole.
 */
export function getDrawnBarGroups(chart: Chart, seriesIndex: number): readonly number[] {
  const [first, last] = getDrawnGroups(chart, seriesIndex);
  const all = () => Array.from({ length: last - first + 1 }, (_, i) => first + i);
  if (!isDense(chart)) return all();
  const cache = chart.getCache();
  let groups = cache.getFromCache(DRAWN_GROUPS) as number[] | undefined;
  if (!groups) {
    groups = chooseGroups(chart, seriesIndex, all());
    cache.putToCache(DRAWN_GROUPS, groups);
  }
  return groups;
}

function chooseGroups(chart: Chart, seriesIndex: number, groups: readonly number[]): number[] {
  const longest = new Map<number, { group: number; length: number }>();
  for (const group of groups) {
    const column = Math.floor(getXCoord(chart, seriesIndex, group) ?? 0);
    const length = getLength(chart, group);
    if (length >= (longest.get(column)?.length ?? 0)) longest.set(column, { group, length });
  }
  const chosen = new Set([...longest.values()].map(({ group }) => group));
  const leftOut = groups.filter((group) => !chosen.has(group));
  for (const i of getRenderedSeries(chart, 'bar'))
    for (const group of leftOut) noteFilteredItem(chart, i, group);
  return [...chosen];
}

/** Bars are at least a pixel wide where there is one for all of a column. */
export function widenBar(chart: Chart, bar: BarInfo): BarInfo {
  if (!isDense(chart) || bar.x2 - bar.x1 >= 1) return bar;
  const x1 = Math.floor((bar.x1 + bar.x2) / 2);
  return { ...bar, x1, x2: x1 + 1 };
}

function isDense(chart: Chart): boolean {
  return !Types.isPolar(chart) && !Types.isMixedFrequency(chart) && getGroupWidth(chart) < 1;
}

function getLength(chart: Chart, groupIndex: number): number {
  let length = 0;
  for (let i = 0; i < Data.getSeriesCount(chart); i++)
    length += Math.abs(Data.getVal(chart, i, groupIndex) ?? 0);
  return length;
}
