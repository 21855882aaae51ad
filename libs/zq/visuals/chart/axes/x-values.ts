import type { Chart } from '../chart';
import * as Data from '../model/data';

/** The x values of a list of items, in its own order. */
export interface XValues {
  values: Float64Array;
  isAscending: boolean;
  min: number | null;
  /** The least above 0, for logarithmic axes. */
  minPositive: number | null;
  max: number | null;
}

/** What is no number, or nothing at all, is null. */
export function toNumber(value: unknown): number | null {
  if (value == null || value === '') return null;
  const number = Number(value);
  return Number.isNaN(number) ? null : number;
}

/** Kept as long as the options, so that moving over a long series reads only what is to be seen of it. */
export function getXValues(chart: Chart, seriesIndex: number): XValues {
  const cache = chart.getOptionsCache();
  let values = cache.getFromCachedMap('xValues', seriesIndex) as XValues | undefined;
  if (!values) {
    values = readXValues(Data.getGroupCount(chart), (i) => Data.getXVal(chart, seriesIndex, i));
    cache.putToCachedMap('xValues', seriesIndex, values);
  }
  return values;
}

export function readXValues(count: number, getX: (index: number) => unknown): XValues {
  const values = new Float64Array(count);
  let isAscending = true;
  let [min, minPositive, max]: (number | null)[] = [null, null, null];
  for (let i = 0; i < count; i++) {
    const x = toNumber(getX(i));
    // What has no x stands with what is before it, and disturbs no order.
    values[i] = x ?? (i > 0 ? values[i - 1] : Number.NEGATIVE_INFINITY);
    if (i > 0 && values[i] < values[i - 1]) isAscending = false;
    if (x === null) continue;
    if (min === null || x < min) min = x;
    if (max === null || x > max) max = x;
    if (x > 0 && (minPositive === null || x < minPositive)) minPositive = x;
  }
  return { values, isAscending, min, minPositive, max };
}
