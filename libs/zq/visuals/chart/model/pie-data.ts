/** Which slices a pie has. Small ones are drawn as a single slice, which stands for none of the series alone. */
import type { Chart } from '../chart';
import type { LumoChartPieSlice } from '../pie/pie-slice';
import { isEqualId, LumoChartDataItem } from './data-item';
import { getGroup } from './groups';
import { getDataItemId } from './items';
import type { SelectionEntry } from './options';
import { remember } from './remembering';
import { getSeries, getSeriesCount } from './series';
import { getVal } from './values';
import { isSeriesRendered } from './visibility';

/** Stands for the slice of all small ones where keys of series stand. */
export const OTHER_ID = '_lumoOther';

interface SeriesIndices {
  /** Those that have a slice of their own, in the order of the slices. */
  rendered: number[];
  /** Those that share one. */
  other: number[];
}

function getSliceVal(chart: Chart, seriesIndex: number): number {
  return getVal(chart, seriesIndex, 0) ?? 0;
}

function sumPositive(chart: Chart, indices: readonly number[]): number {
  return indices.reduce((sum, i) => sum + Math.max(getSliceVal(chart, i), 0), 0);
}

function listIndices(chart: Chart): number[] {
  return Array.from({ length: getSeriesCount(chart) }, (_, i) => i);
}

/** Of all series, hidden ones too, so that hiding one doesn't change what is small. */
export function getTotalVal(chart: Chart): number {
  return sumPositive(chart, listIndices(chart));
}

export function _getSeriesIndicesArrays(chart: Chart): SeriesIndices {
  return remember(chart.getOptionsCache(), 'pieSeries', divideSeries, chart);
}

function divideSeries(chart: Chart): SeriesIndices {
  const { otherThreshold, sorting } = chart.getOptions();
  const threshold = otherThreshold * getTotalVal(chart);
  const isSmall = (i: number) => threshold > 0 && getSliceVal(chart, i) < threshold;
  const indices = listIndices(chart);
  const rendered = indices.filter((i) => !isSmall(i));
  const compare = (i: number, j: number) => getSliceVal(chart, i) - getSliceVal(chart, j);
  if (sorting === 'ascending') rendered.sort(compare);
  if (sorting === 'on' || sorting === 'descending') rendered.sort((i, j) => compare(j, i));
  return { rendered, other: indices.filter(isSmall) };
}

export function getRenderedSeriesIndices(chart: Chart): number[] {
  return _getSeriesIndicesArrays(chart).rendered;
}

/** The value of the slice that stands for all small ones. */
export function getOtherVal(chart: Chart): number {
  const { other } = _getSeriesIndicesArrays(chart);
  return sumPositive(
    chart,
    other.filter((i) => isSeriesRendered(chart, i)),
  );
}

export function getSliceId(chart: Chart, seriesIndex: number): LumoChartDataItem {
  return new LumoChartDataItem(
    getDataItemId(chart, seriesIndex, 0),
    getSeries(chart, seriesIndex),
    getGroup(chart, 0),
  );
}

/** The ids that the small slices would have. */
export function getOtherSliceIds(chart: Chart): LumoChartDataItem[] {
  return _getSeriesIndicesArrays(chart).other.map((i) => getSliceId(chart, i));
}

export function getOtherSliceId(chart: Chart): LumoChartDataItem {
  return new LumoChartDataItem(OTHER_ID, OTHER_ID, getGroup(chart, 0));
}

/** Whether all small slices are selected. */
export function isOtherSliceSelected(chart: Chart, selection: readonly SelectionEntry[]): boolean {
  const names = (entry: SelectionEntry, { id, series, group }: LumoChartDataItem) =>
    (entry.id != null && isEqualId(entry.id, id)) ||
    (isEqualId(entry.series, series) && isEqualId(entry.group, group));
  const ids = getOtherSliceIds(chart);
  return ids.length > 0 && ids.every((id) => selection.some((entry) => names(entry, id)));
}

/** The slice as it is drawn. @param seriesIndex null for the one that stands for all small ones */
export function getSliceBySeriesIdx(chart: Chart, seriesIndex: number | null): LumoChartPieSlice | null {
  const slices = chart.pieChart?.__getSlices() ?? [];
  return slices.find((slice) => slice.getSeriesIndex() === seriesIndex) ?? null;
}
