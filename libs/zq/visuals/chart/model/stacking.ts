/** Which series stand on each other. */
import type { Chart } from '../chart';
import * as Types from './chart-types';
import type { SeriesType } from './options';
import { rememberItem, rememberSeries } from './remembering';
import { getSeries, getSeriesCount, getSeriesItem, getSeriesType, isAssignedToY2 } from './series';
import { getVal, getZVal } from './values';
import {
  hasVolumeSeries,
  hasY2Data,
  hasY2DataOnly,
  isDataItemRendered,
  isSeriesRendered,
} from './visibility';

export interface StackCategories {
  y: unknown[];
  y2: unknown[];
}

/** The types that share the width of a group. */
const BAR_TYPES = ['bar', 'candlestick', 'boxPlot'];

export function isStacked(chart: Chart): boolean {
  return (
    chart.getOptions().stack === 'on' &&
    Types.isBLAC(chart) &&
    !Types.isMixedFrequency(chart) &&
    getSeriesCount(chart) > 1
  );
}

/** What the series has in common with those of its stack. */
export function getStackCategory(chart: Chart, seriesIndex: number): unknown {
  return rememberSeries(chart.getCache(), 'stackCategory', findStackCategory, chart, seriesIndex);
}

/** The same before there is a layout that could keep it. */
export function findStackCategory(chart: Chart, seriesIndex: number): unknown {
  if (!isStacked(chart)) return getSeries(chart, seriesIndex) || null;
  return getSeriesItem(chart, seriesIndex)?.stackCategory || null;
}

/** The categories of all stacks, by their axes. Data may write one category as a number and as text. */
export function getStackCategories(
  chart: Chart,
  type?: SeriesType | null,
  includeHidden = false,
): StackCategories {
  const cache = chart.getCache();
  let categories = cache.getFromCachedMap2D('stackCategories', type, includeHidden) as StackCategories;
  if (!categories) {
    categories = findStackCategories(chart, type, includeHidden);
    cache.putToCachedMap2D('stackCategories', type, includeHidden, categories);
  }
  return categories;
}

function findStackCategories(
  chart: Chart,
  type: SeriesType | null | undefined,
  includeHidden: boolean,
): StackCategories {
  const [y, y2] = [new Map<string, unknown>(), new Map<string, unknown>()];
  for (let i = 0; i < getSeriesCount(chart); i++) {
    if (type && getStackingType(chart, i) !== type) continue;
    if (!includeHidden && !isSeriesRendered(chart, i)) continue;
    const category = getStackCategory(chart, i);
    const categories = isAssignedToY2(chart, i) ? y2 : y;
    if (!categories.has(String(category))) categories.set(String(category), category);
  }
  return { y: [...y.values()], y2: [...y2.values()] };
}

/** "bar" for all series that share the width of a group. */
export function getStackingType(chart: Chart, seriesIndex: number): SeriesType | 'auto' {
  const type = getSeriesType(chart, seriesIndex);
  return BAR_TYPES.includes(type) ? 'bar' : type;
}

/** The greatest weight of the bars of a stack. */
export function getBarCategoryZ(chart: Chart, category: unknown, groupIndex: number, isY2: boolean): number {
  let weight = 0;
  for (let i = 0; i < getSeriesCount(chart); i++) {
    const isInStack =
      getStackingType(chart, i) === 'bar' &&
      isAssignedToY2(chart, i) === isY2 &&
      String(getStackCategory(chart, i)) === String(category);
    if (isInStack && isSeriesRendered(chart, i)) weight = Math.max(weight, getZVal(chart, i, groupIndex, 1));
  }
  return weight;
}

/** Whether the value axes lie beside each other. */
export function isSplitDualY(chart: Chart): boolean {
  if (hasVolumeSeries(chart) && !Types.isOverview(chart)) return true;
  return chart.getOptions().splitDualY === 'on' && hasY2Data(chart) && !hasY2DataOnly(chart);
}

// Places in a stack

function isSameStack(chart: Chart, seriesIndex: number, otherIndex: number): boolean {
  return (
    getSeriesType(chart, seriesIndex) === getSeriesType(chart, otherIndex) &&
    isAssignedToY2(chart, seriesIndex) === isAssignedToY2(chart, otherIndex) &&
    String(getStackCategory(chart, seriesIndex)) === String(getStackCategory(chart, otherIndex))
  );
}

/** Whether a series, among others of another type, has no other one in its stack, seen or hidden. */
export function standsApart(chart: Chart, seriesIndex: number): boolean {
  let isMixed = false;
  for (let i = 0; i < getSeriesCount(chart); i++) {
    if (i !== seriesIndex && isSameStack(chart, i, seriesIndex)) return false;
    isMixed ||= getSeriesType(chart, i) !== getSeriesType(chart, seriesIndex);
  }
  return isMixed;
}

/**
 * The next series below in the same stack that has a value. Bars below 0 have a stack of their own.
 * @param includeHidden also those that aren't drawn
 */
function findSeriesBelow(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
  isNegative: boolean,
  includeHidden = false,
): number {
  const type = getSeriesType(chart, seriesIndex);
  for (let i = seriesIndex - 1; i >= 0; i--) {
    if (!isSameStack(chart, i, seriesIndex)) continue;
    if (!includeHidden && !isDataItemRendered(chart, i, groupIndex)) continue;
    const value = getVal(chart, i, groupIndex);
    if (value !== null && (type !== 'bar' || value < 0 === isNegative)) return i;
  }
  return -1;
}

/** The value on which an item stands: 0, or the end of the item below it. */
export function getBaseVal(chart: Chart, seriesIndex: number, groupIndex: number): number {
  if (!isStacked(chart)) return 0;
  return rememberItem(chart.getCache(), 'baseValue', findBaseVal, chart, seriesIndex, groupIndex);
}

function findBaseVal(chart: Chart, seriesIndex: number, groupIndex: number): number {
  const isNegative = (getVal(chart, seriesIndex, groupIndex) ?? 0) < 0;
  const below = findSeriesBelow(chart, seriesIndex, groupIndex, isNegative);
  return below < 0 ? 0 : getCumulativeVal(chart, below, groupIndex)!;
}

/** The value at which an item ends. Null where there is none. */
export function getCumulativeVal(chart: Chart, seriesIndex: number, groupIndex: number): number | null {
  const value = getVal(chart, seriesIndex, groupIndex);
  return value === null ? null : value + getBaseVal(chart, seriesIndex, groupIndex);
}

/** The value at which an item would end if nothing were hidden. */
export function getWholeCumulativeVal(chart: Chart, seriesIndex: number, groupIndex: number): number | null {
  return rememberItem(chart.getCache(), 'wholeValue', findWholeVal, chart, seriesIndex, groupIndex);
}

function findWholeVal(chart: Chart, seriesIndex: number, groupIndex: number): number | null {
  const value = getVal(chart, seriesIndex, groupIndex);
  if (value === null) return null;
  const below = findSeriesBelow(chart, seriesIndex, groupIndex, value < 0, true);
  return below < 0 ? value : value + getWholeCumulativeVal(chart, below, groupIndex)!;
}
