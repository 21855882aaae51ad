/** The items of series, and those that lie within items. An index that is missing or negative means nothing. */
import type { Chart } from '../chart';
import { isMixedFrequency } from './chart-types';
import { createDataItemId, isEqualId } from './data-item';
import { getGroup } from './groups';
import type { ChartItem, ChartItemEntry, ChartSeries } from './options';
import { rememberSeries } from './remembering';
import { getSeries, getSeriesItem } from './series';

export type Index = number | null | undefined;

/** A whole series can be meant where an index may be missing. */
export function isIndex(index: Index): index is number {
  return typeof index === 'number' && index >= 0;
}

/** The item if it is a record, which can say more than its value. */
export function asRecord(item: ChartItemEntry): ChartItem | null {
  return typeof item === 'object' ? item : null;
}

export function getDataItem(chart: Chart, seriesIndex: number, groupIndex: Index): ChartItem | number | null {
  if (!isIndex(groupIndex)) return null;
  return getSeriesItem(chart, seriesIndex)?.items?.[groupIndex] ?? null;
}

/** An item within another, such as an outlier of a box. */
export function getNestedDataItem(
  chart: Chart,
  seriesIndex: number,
  groupIndex: Index,
  itemIndex: Index,
): ChartItem | number | null {
  if (!isIndex(itemIndex)) return null;
  return asRecord(getDataItem(chart, seriesIndex, groupIndex))?.items?.[itemIndex] ?? null;
}

export function getNestedDataItemCount(chart: Chart, seriesIndex: number, groupIndex: number): number {
  return asRecord(getDataItem(chart, seriesIndex, groupIndex))?.items?.length ?? 0;
}

// Ids

export function getDataItemId(chart: Chart, seriesIndex: number, groupIndex: number): unknown {
  const item = getDataItem(chart, seriesIndex, groupIndex);
  if (item === null) return null;
  const record = asRecord(item);
  if (record?.id != null) return record.id;
  // Where items have no groups, their times tell them apart, or else their positions.
  const time = isMixedFrequency(chart) ? record?.x : null;
  return createDataItemId(getSeries(chart, seriesIndex), getGroup(chart, groupIndex) ?? time ?? groupIndex);
}

export function getNestedDataItemId(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
  itemIndex: number,
): unknown {
  const item = getNestedDataItem(chart, seriesIndex, groupIndex, itemIndex);
  if (item === null) return null;
  const makeId = () => {
    const parentId = getDataItemId(chart, seriesIndex, groupIndex);
    return `${typeof parentId === 'object' ? JSON.stringify(parentId) : parentId}; ${itemIndex}`;
  };
  return asRecord(item)?.id ?? makeId();
}

export function getNestedDataItemIdx(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
  id: unknown,
): number {
  const count = getNestedDataItemCount(chart, seriesIndex, groupIndex);
  const indexes = Array.from({ length: count }, (_, i) => i);
  return indexes.findIndex((i) => isEqualId(getNestedDataItemId(chart, seriesIndex, groupIndex, i), id));
}

// Categories

/** What hides and highlights an item, or the whole series without an index. */
export function getCategories(
  chart: Chart,
  seriesIndex: number,
  groupIndex?: Index,
  itemIndex?: Index,
): readonly unknown[] {
  const own =
    asRecord(getNestedDataItem(chart, seriesIndex, groupIndex, itemIndex))?.categories ??
    asRecord(getDataItem(chart, seriesIndex, groupIndex))?.categories ??
    getSeriesItem(chart, seriesIndex)?.categories;
  if (own) return own;
  const key = getSeries(chart, seriesIndex);
  return key === null ? [] : [key];
}

// For the application

/** A copy that the application may keep, without the row behind the item. */
function copyItem(item: ChartItemEntry): ChartItem | number | null {
  if (typeof item !== 'object' || item === null) return item ?? null;
  const { _itemData, ...copy } = item;
  return copy;
}

function getRawSeries(chart: Chart, seriesIndex: number): ChartSeries | null {
  return chart.getRawOptions().series?.[seriesIndex] ?? null;
}

/** The item as the application gave it, with the row that it was made from as `itemData`. */
export function getRawDataItem(
  chart: Chart,
  seriesIndex: number,
  groupIndex: Index,
): ChartItem | number | null {
  const item = isIndex(groupIndex) ? getRawSeries(chart, seriesIndex)?.items?.[groupIndex] : null;
  const row = asRecord(item)?._itemData;
  const copy = copyItem(item);
  return row === undefined ? copy : { ...(copy as ChartItem), itemData: row };
}

/** The series as the application gave it. */
export function getSeriesDataForContext(chart: Chart, seriesIndex: number): ChartSeries | null {
  // Tips ask for it whenever the pointer moves, however long the series is.
  return rememberSeries(chart.getOptionsCache(), 'seriesData', copySeries, chart, seriesIndex);
}

function copySeries(chart: Chart, seriesIndex: number): ChartSeries | null {
  const series = getRawSeries(chart, seriesIndex);
  return series && { ...series, items: (series.items ?? []).map(copyItem) };
}
