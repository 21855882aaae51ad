/** Options of looks, of which the most specific one wins: that of a nested item, its item, the series, the defaults. */
import type { Chart } from '../../chart';
import { isOverview } from '../chart-types';
import { asRecord, getDataItem, getNestedDataItem, type Index } from '../items';
import type { ChartItem, ChartSeries } from '../options';
import { getSeriesItem } from '../series';

/** An item that is only a number says nothing of its looks. */
export function getNestedLook(
  chart: Chart,
  seriesIndex: number,
  groupIndex: Index,
  itemIndex: Index,
): ChartItem | null {
  return asRecord(getNestedDataItem(chart, seriesIndex, groupIndex, itemIndex));
}

export function getItemLook(chart: Chart, seriesIndex: number, groupIndex: Index): ChartItem | null {
  return asRecord(getDataItem(chart, seriesIndex, groupIndex));
}

type SharedKey = keyof ChartItem & keyof ChartSeries;

/** What the nested item says, or else the item or the series. 0 counts as said. */
export function findLook<K extends SharedKey>(
  key: K,
  chart: Chart,
  seriesIndex: number,
  groupIndex: Index,
  itemIndex: Index,
): ChartItem[K] | ChartSeries[K] {
  return (
    getNestedLook(chart, seriesIndex, groupIndex, itemIndex)?.[key] ??
    getItemLook(chart, seriesIndex, groupIndex)?.[key] ??
    getSeriesItem(chart, seriesIndex)?.[key]
  );
}

/** The same where empty texts and 0 count as nothing. */
export function findSetLook<K extends SharedKey>(
  key: K,
  chart: Chart,
  seriesIndex: number,
  groupIndex: Index,
  itemIndex: Index,
): ChartItem[K] | ChartSeries[K] {
  return (
    getNestedLook(chart, seriesIndex, groupIndex, itemIndex)?.[key] ||
    getItemLook(chart, seriesIndex, groupIndex)?.[key] ||
    getSeriesItem(chart, seriesIndex)?.[key]
  );
}

/** The entry of a ramp that a series has by its place in the order of looks. */
export function getRampEntry<T>(ramp: readonly T[], styleIndex: number): T {
  return ramp[styleIndex % ramp.length];
}

/** In the small chart of an overview, marks are smaller too. @param size in pixels */
export function scaleForOverview(chart: Chart, size: number): number {
  return isOverview(chart) ? Math.ceil(size * 0.6) : size;
}
