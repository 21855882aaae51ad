import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import type { RefObjectItem } from '../model/options';
import { hasCenteredSeries } from '../model/styles';
import * as RefObjUtils from '../plot/reference-objects';
import { getAxisOptions } from './axis-parts';
import { isScrollable } from './behavior';
import { getMinMaxVal } from './value-range';
import { getXValues, readXValues, toNumber, type XValues } from './x-values';

/** Ends of a range on an axis. What isn't known is null. */
export interface ValueRange {
  min: number | null;
  max: number | null;
}

const NOTHING: Readonly<ValueRange> = { min: null, max: null };

export interface IndexRange {
  min: number;
  max: number;
}

/** How far the axis reaches beyond the first and the last group, in groups. */
export function getAxisOffset(chart: Chart): number {
  const cache = chart.getCache();
  let offset = cache.getFromCache('axisOffset') as number | undefined;
  if (offset === undefined) {
    offset = calcAxisOffset(chart);
    cache.putToCache('axisOffset', offset);
  }
  return offset;
}

function calcAxisOffset(chart: Chart): number {
  const { groupSeparators } = chart.getOptions().styleDefaults;
  const hasLevels = Types.hasGroupAxis(chart) && Data.getNumLevels(chart) > 1;
  if (hasLevels && groupSeparators?.rendered === 'on') return 0.5;
  if (needsHalfGroups(chart)) return 0.5;
  if (Types.isSpark(chart) || isScrollable(chart) || Types.isOverview(chart)) return 0;
  const max = Types.isHorizontal(chart) ? 0.2 : 0.5;
  return max - max / Math.sqrt(Math.max(Data.getGroupCount(chart), 1));
}

/** Whether items are as wide as their groups. */
function needsHalfGroups(chart: Chart): boolean {
  return (
    Data.hasBarSeries(chart) ||
    hasCenteredSeries(chart) ||
    Data.hasCandlestickSeries(chart) ||
    Data.hasBoxPlotSeries(chart) ||
    (Types.isBLAC(chart) && Data.getGroupCount(chart) === 1)
  );
}

/** The whole x axis, which the user can move over. */
export function getXAxisGlobalMinMax(chart: Chart): ValueRange {
  const options = getAxisOptions(chart, 'x');
  const isGroupAxis = Types.hasGroupAxis(chart);
  const offset = isGroupAxis ? getAxisOffset(chart) : 0;
  const all = isGroupAxis
    ? { min: -offset, max: Data.getGroupCount(chart) - 1 + offset }
    : getMinMaxVal(chart, 'x');
  const [min, max] = [toNumber(options.min) ?? all.min, toNumber(options.max) ?? all.max];
  // No axis ends before it begins.
  return min !== null && max !== null && max <= min ? all : { min, max };
}

/** The part of the x axis to be seen. @param isGlobalMeant whether an end that nothing is said of is that of the axis */
export function getXAxisViewportMinMax(chart: Chart, isGlobalMeant = false): ValueRange {
  const key = isGlobalMeant ? 'xAxisViewportMinMaxUG' : 'xAxisViewportMinMax';
  const cache = chart.getCache();
  let range = cache.getFromCache(key) as ValueRange | undefined;
  if (!range) {
    const wanted = getWantedRange(chart);
    const all = isGlobalMeant ? getXAxisGlobalMinMax(chart) : NOTHING;
    range = { min: wanted.min ?? all.min, max: wanted.max ?? all.max };
    cache.putToCache(key, range);
  }
  return range;
}

/** What the page or the user wants to see. All is shown where there is nothing of it, such as after new data. */
function getWantedRange(chart: Chart): ValueRange {
  const { viewportMin, viewportMax, viewportStartGroup, viewportEndGroup } = getAxisOptions(chart, 'x');
  const min = toNumber(viewportMin) ?? getGroupEnd(chart, viewportStartGroup, -1);
  const max = toNumber(viewportMax) ?? getGroupEnd(chart, viewportEndGroup, 1);
  // A single group is seen as a whole.
  if (min !== null && min === max && Types.hasGroupAxis(chart)) return { min: min - 0.5, max: max + 0.5 };
  // Axes of numbers reach beyond the data, where people may look as well.
  const all = Types.isBLAC(chart) ? getXAxisGlobalMinMax(chart) : NOTHING;
  const start = Math.max(min ?? Number.NEGATIVE_INFINITY, all.min ?? Number.NEGATIVE_INFINITY);
  const end = Math.min(max ?? Number.POSITIVE_INFINITY, all.max ?? Number.POSITIVE_INFINITY);
  return start < end ? { min, max } : NOTHING;
}

/** Where the axis begins (-1) or ends (1) to show a group. Null for one that there isn't, such as after new data. */
function getGroupEnd(chart: Chart, group: unknown, direction: -1 | 1): number | null {
  if (group == null) return null;
  if (!Types.hasGroupAxis(chart)) return toNumber(group);
  const index = Data.getGroupIdx(chart, group);
  return index < 0 ? null : index + direction * getAxisOffset(chart);
}

/** The first and the last group of a series that is to be seen. */
export function getViewportMinMaxGroupIdx(chart: Chart, seriesIndex: number): IndexRange {
  const viewport = getXAxisViewportMinMax(chart, true);
  if (Types.hasGroupAxis(chart)) return roundInwards(viewport, Data.getGroupCount(chart));
  return findInViewport(getXValues(chart, seriesIndex), viewport);
}

/** The same of the items of a reference object. */
export function getViewportMinMaxIdx(
  chart: Chart,
  items: readonly (RefObjectItem | number | null)[],
): IndexRange {
  const viewport = getXAxisViewportMinMax(chart, true);
  if (Types.hasGroupAxis(chart)) return roundInwards(viewport, items.length);
  return findInViewport(
    readXValues(items.length, (i) => RefObjUtils.getXVal(chart, items, i)),
    viewport,
  );
}

function roundInwards({ min, max }: ValueRange, count: number): IndexRange {
  return { min: min === null ? 0 : Math.ceil(min), max: max === null ? count - 1 : Math.floor(max) };
}

/** How many groups fit into what is to be seen. A part of a group counts as such. */
export function getViewportGroupCount(chart: Chart): number {
  const viewport = getXAxisViewportMinMax(chart, true);
  const all = getXAxisGlobalMinMax(chart);
  const ratio = (viewport.max! - viewport.min!) / (all.max! - all.min!);
  return Number.isNaN(ratio) ? 1 : ratio * Data.getGroupCount(chart);
}

function findInViewport({ values, isAscending }: XValues, { min, max }: ValueRange): IndexRange {
  const [low, high] = [min ?? Number.NEGATIVE_INFINITY, max ?? Number.POSITIVE_INFINITY];
  const last = values.length - 1;
  let first = isAscending ? countBelow(values, low, false) : values.findIndex((value) => value >= low);
  if (first < 0 || first > last) first = 0;
  const end = isAscending
    ? countBelow(values, high, true) - 1
    : values.findLastIndex((value) => value <= high);
  return { min: first, max: end < first ? last : end };
}

/** How many of the ascending values lie below a limit, or also at it. */
function countBelow(values: Float64Array, limit: number, isLimitCounted: boolean): number {
  let [low, high] = [0, values.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    const isBelow = isLimitCounted ? values[middle] <= limit : values[middle] < limit;
    if (isBelow) low = middle + 1;
    else high = middle;
  }
  return low;
}
