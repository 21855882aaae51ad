/** How wide groups, bars and stacks of bars are, with the gaps between groups. */
import type { Chart } from '../../chart';
import * as Types from '../chart-types';
import { remember, rememberItem } from '../remembering';
import { getBarCategoryZ } from '../stacking';
import { getZVal } from '../values';

/** Along the x axis: pixels, or radians around the centre of a polar chart. */
export function getGroupWidth(chart: Chart): number {
  return remember(chart.getCache(), 'groupWidth', readGroupWidth, chart);
}

function readGroupWidth(chart: Chart): number {
  return chart.xAxis?.getInfo()?.getGroupWidth() ?? 0;
}

/** In pixels. Few bars on a large chart would otherwise look like areas. */
export function getMaxBarWidth(chart: Chart): number {
  if (Types.isPolar(chart)) return Number.POSITIVE_INFINITY;
  return chart.getOptions().styleDefaults.maxBarWidth ?? 200;
}

/** Whether all bars are equally wide, which then needs to be worked out only once. */
function areBarsAlike(chart: Chart): boolean {
  return chart.getOptionsCache().getFromCache('hasConstantZValue') === true;
}

/** @param weight which of a group's width the bar has */
function toWidth(chart: Chart, weight: number): number {
  const ratio = weight / chart.getOptions()._averageGroupZ!;
  return Math.min(ratio * getGroupWidth(chart), getMaxBarWidth(chart));
}

export function getBarWidth(chart: Chart, seriesIndex: number, groupIndex: number): number {
  const indexes = areBarsAlike(chart) ? ([0, 0] as const) : ([seriesIndex, groupIndex] as const);
  return rememberItem(chart.getCache(), 'barWidth', calcBarWidth, chart, ...indexes);
}

function calcBarWidth(chart: Chart, seriesIndex: number, groupIndex: number): number {
  return toWidth(chart, getZVal(chart, seriesIndex, groupIndex, 1));
}

/** @param category of the stack on one of the value axes */
export function getBarStackWidth(chart: Chart, category: unknown, groupIndex: number, isY2: boolean): number {
  const cache = chart.getCache();
  const name = isY2 ? 'y2BarStackWidth' : 'yBarStackWidth';
  const [key, group] = [String(category), areBarsAlike(chart) ? 0 : groupIndex];
  let width = cache.getFromCachedMap2D(name, key, group) as number | undefined;
  if (width === undefined) {
    width = toWidth(chart, getBarCategoryZ(chart, category, group, isY2));
    cache.putToCachedMap2D(name, key, group, width);
  }
  return width;
}

/** Whether the sum of each stack is written on top of it. */
export function isStackLabelRendered(chart: Chart): boolean {
  const { stack, stackLabel } = chart.getOptions();
  return stack === 'on' && stackLabel === 'on' && Types.isBLAC(chart) && !Types.isMixedFrequency(chart);
}
