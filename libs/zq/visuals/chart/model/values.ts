/** The values of items. */
import type { Chart } from '../chart';
import * as Types from './chart-types';
import { getGroupCount, getGroupLabel } from './groups';
import { asRecord, getDataItem, getNestedDataItem, type Index, isIndex } from './items';
import type { ChartItemEntry } from './options';
import { rememberSeries } from './remembering';
import { getSeriesType } from './series';

/** An axis over greater values would be endlessly long, since numbers end soon after. */
const GREATEST_VALUE = 1e300;

/** Nothing for what is no number. Servers may send numbers as texts, and empty ones for what is missing. */
export function toValue(value: unknown): number | null {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof number === 'number' && Math.abs(number) <= GREATEST_VALUE ? number : null;
}

/** The value of an item, or of one within it. Null where there is none. */
export function getVal(
  chart: Chart,
  seriesIndex: number,
  groupIndex: Index,
  itemIndex?: Index,
): number | null {
  const item = isIndex(itemIndex)
    ? getNestedDataItem(chart, seriesIndex, groupIndex, itemIndex)
    : getDataItem(chart, seriesIndex, groupIndex);
  if (typeof item !== 'object' || item === null) return toValue(item);
  const close = Types.isStock(chart) ? item.close : null;
  return toValue(close ?? item.value ?? item.y);
}

/** The lower end of a range or a candlestick. Null for items that have none. */
export function getLowVal(chart: Chart, seriesIndex: number, groupIndex: number): number | null {
  return getEnd(chart, seriesIndex, groupIndex, 'low', Math.min);
}

/** The upper end of a range or a candlestick. Null for items that have none. */
export function getHighVal(chart: Chart, seriesIndex: number, groupIndex: number): number | null {
  return getEnd(chart, seriesIndex, groupIndex, 'high', Math.max);
}

function getEnd(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
  key: 'low' | 'high',
  choose: (close: number, open: number) => number,
): number | null {
  const item = asRecord(getDataItem(chart, seriesIndex, groupIndex));
  if (!item) return null;
  const [end, open, close] = [item[key], item.open, item.close].map(toValue);
  if (getSeriesType(chart, seriesIndex) !== 'candlestick') return close === null ? end : null;
  if (end !== null || close === null) return end;
  return open === null ? close : choose(close, open);
}

/** Where an item lies on the x axis: a number, or on an axis of groups the index of its group. */
export function getXValFromItem(chart: Chart, item: ChartItemEntry, groupIndex: number): number | null {
  const x = toValue(asRecord(item)?.x);
  if (x !== null) return x;
  if (Types.hasGroupAxis(chart)) return groupIndex;
  const hasGroupTimes = Types.hasTimeAxis(chart) && !Types.isMixedFrequency(chart);
  return hasGroupTimes ? (getGroupLabel(chart, groupIndex) as number | null) : null;
}

export function getXVal(chart: Chart, seriesIndex: number, groupIndex: number): number | null {
  return getXValFromItem(chart, getDataItem(chart, seriesIndex, groupIndex), groupIndex);
}

/** The weight of an item, which is never below 0. */
export function getZVal<D extends number | null | undefined>(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
  defaultValue: D,
): number | D {
  const z = toValue(asRecord(getDataItem(chart, seriesIndex, groupIndex))?.z);
  return z === null ? defaultValue : Math.max(z, 0);
}

/** Whether no value of the series is above 0. */
export function isSeriesNegative(chart: Chart, seriesIndex: number): boolean {
  const cache = chart.getOptionsCache();
  if (!cache.getFromCache('hasNegativeValues')) return false;
  return rememberSeries(cache, 'isSeriesNegative', hasNoPositiveValue, chart, seriesIndex);
}

function hasNoPositiveValue(chart: Chart, seriesIndex: number): boolean {
  for (let i = 0; i < getGroupCount(chart); i++) {
    if ((getVal(chart, seriesIndex, i) ?? 0) > 0) return false;
  }
  return true;
}
