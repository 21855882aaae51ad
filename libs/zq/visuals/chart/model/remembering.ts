/**
 * What was calculated before is read from a cache of the chart: `getOptionsCache` for what follows from the options
 * alone, `getCache` for what lasts as long as a layout. Null, 0 and false are kept like all else. Functions get what
 * they need as arguments, since they are asked for each item while the user pans.
 */
import type { BaseComponentCache } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';

/** @param calculate is asked when the cache doesn't know */
export function remember<T>(
  cache: BaseComponentCache,
  name: string,
  calculate: (chart: Chart) => T,
  chart: Chart,
): T {
  let value = cache.getFromCache(name) as T | undefined;
  if (value === undefined) {
    value = calculate(chart);
    cache.putToCache(name, value);
  }
  return value;
}

export function rememberSeries<T>(
  cache: BaseComponentCache,
  name: string,
  calculate: (chart: Chart, seriesIndex: number) => T,
  chart: Chart,
  seriesIndex: number,
): T {
  let value = cache.getFromCachedMap(name, seriesIndex) as T | undefined;
  if (value === undefined) {
    value = calculate(chart, seriesIndex);
    cache.putToCachedMap(name, seriesIndex, value);
  }
  return value;
}

export function rememberItem<T>(
  cache: BaseComponentCache,
  name: string,
  calculate: (chart: Chart, seriesIndex: number, groupIndex: number) => T,
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
): T {
  let value = cache.getFromCachedMap2D(name, seriesIndex, groupIndex) as T | undefined;
  if (value === undefined) {
    value = calculate(chart, seriesIndex, groupIndex);
    cache.putToCachedMap2D(name, seriesIndex, groupIndex, value);
  }
  return value;
}
