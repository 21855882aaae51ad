import type { Chart } from '../chart';
import type { BarInfo } from '../model/bars';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import { areBarsCrowded } from '../model/looks/bar-room';
import { getGroupWidth } from '../model/styles';
import { noteFilteredItem } from './point-filter';
import { getDrawnGroups, getRenderedSeries, getXCoord } from './series-coords';

const DRAWN_GROUPS = 'drawnBarGroups';

/**
 * The groups whose bars are drawn. Where several share a column of pixels, only the one with the longest bars is, for
 * all series alike, so that stacks stay whole. Series with times of their own have no stacks.
 */
export function getDrawnBarGroups(chart: Chart, seriesIndex: number): readonly number[] {
  const [first, last] = getDrawnGroups(chart, seriesIndex);
  const all = () => Array.from({ length: last - first + 1 }, (_, i) => first + i);
  if (!isDense(chart, seriesIndex)) return all();
  const cache = chart.getCache();
  const key = Types.isMixedFrequency(chart) ? seriesIndex : 0;
  let groups = cache.getFromCachedMap(DRAWN_GROUPS, key) as number[] | undefined;
  if (!groups) {
    groups = chooseGroups(chart, seriesIndex, all());
    cache.putToCachedMap(DRAWN_GROUPS, key, groups);
  }
  return groups;
}

function chooseGroups(chart: Chart, seriesIndex: number, groups: readonly number[]): number[] {
  const series = Types.isMixedFrequency(chart) ? [seriesIndex] : getRenderedSeries(chart, 'bar');
  const longest = new Map<number, { group: number; length: number }>();
  for (const group of groups) {
    const column = Math.floor(getXCoord(chart, seriesIndex, group) ?? 0);
    const length = getLength(chart, series, group);
    if (length >= (longest.get(column)?.length ?? 0)) longest.set(column, { group, length });
  }
  const chosen = new Set([...longest.values()].map(({ group }) => group));
  const leftOut = groups.filter((group) => !chosen.has(group));
  for (const i of series) for (const group of leftOut) noteFilteredItem(chart, i, group);
  return [...chosen];
}

/** Bars are at least a pixel wide where there is one for all of a column. */
export function widenBar(chart: Chart, seriesIndex: number, bar: BarInfo): BarInfo {
  if (bar.x2 - bar.x1 >= 1 || !isDense(chart, seriesIndex)) return bar;
  const x1 = Math.floor((bar.x1 + bar.x2) / 2);
  return { ...bar, x1, x2: x1 + 1 };
}

function isDense(chart: Chart, seriesIndex: number): boolean {
  if (Types.hasTimeAxis(chart)) return areBarsCrowded(chart, seriesIndex);
  return !Types.isPolar(chart) && getGroupWidth(chart) < 1;
}

function getLength(chart: Chart, series: readonly number[], groupIndex: number): number {
  return series.reduce((sum, i) => sum + Math.abs(Data.getVal(chart, i, groupIndex) ?? 0), 0);
}
