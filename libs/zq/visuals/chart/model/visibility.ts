/** What of the data is drawn, and as what. */
import type { Chart } from '../chart';
import * as Types from './chart-types';
import { getGroupCount } from './groups';
import { getCategories, type Index, isIndex } from './items';
import type { SeriesType } from './options';
import { rememberItem, rememberSeries } from './remembering';
import { getSeriesCount, getSeriesType, isAssignedToY2, VOLUME_ID } from './series';
import { getHighVal, getLowVal } from './values';

/** The list itself, in which categories are hidden and shown. */
export function getHiddenCategories(chart: Chart): unknown[] {
  const options = chart.getOptions();
  options.hiddenCategories ??= [];
  return options.hiddenCategories;
}

export function getHighlightedCategories(chart: Chart): unknown[] | null | undefined {
  return chart.getOptions().highlightedCategories;
}

/** Any hidden category hides what belongs to it. */
function isHidden(chart: Chart, categories: readonly unknown[]): boolean {
  const hidden = getHiddenCategories(chart);
  return hidden.length > 0 && categories.some((category) => hidden.includes(category));
}

export function isSeriesRendered(chart: Chart, seriesIndex: number): boolean {
  return getHiddenCategories(chart).length === 0 || !isHidden(chart, getCategories(chart, seriesIndex));
}

/** Whether an item is drawn, or one within it. */
export function isDataItemRendered(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
  itemIndex?: Index,
): boolean {
  if (getHiddenCategories(chart).length === 0) return true;
  const group = Types.hasSlices(chart) ? 0 : groupIndex;
  // Categories are hidden while the options stay, so this may last no longer than what is drawn.
  const cache = chart.getCache();
  if (!rememberItem(cache, 'isDataItemRendered', hasNothingHidden, chart, seriesIndex, group)) return false;
  return !isIndex(itemIndex) || !isHidden(chart, getCategories(chart, seriesIndex, group, itemIndex));
}

function hasNothingHidden(chart: Chart, seriesIndex: number, groupIndex: number): boolean {
  return (
    isSeriesRendered(chart, seriesIndex) && !isHidden(chart, getCategories(chart, seriesIndex, groupIndex))
  );
}

// Kinds of series

/** Whether any series that is drawn has the type. */
export function _hasSeriesType(chart: Chart, type: SeriesType): boolean {
  if (!Types.isBLAC(chart)) return false;
  for (let i = 0; i < getSeriesCount(chart); i++) {
    if (getSeriesType(chart, i) === type && isSeriesRendered(chart, i)) return true;
  }
  return false;
}

export const hasBarSeries = (chart: Chart): boolean => _hasSeriesType(chart, 'bar');
export const hasLineSeries = (chart: Chart): boolean => _hasSeriesType(chart, 'line');
export const hasAreaSeries = (chart: Chart): boolean => _hasSeriesType(chart, 'area');
export const hasLineWithAreaSeries = (chart: Chart): boolean => _hasSeriesType(chart, 'lineWithArea');
export const hasCandlestickSeries = (chart: Chart): boolean => _hasSeriesType(chart, 'candlestick');
export const hasBoxPlotSeries = (chart: Chart): boolean => _hasSeriesType(chart, 'boxPlot');

/** Whether a stock has volumes, which the chart draws as a series of their own. */
export function hasVolumeSeries(chart: Chart): boolean {
  return Types.isStock(chart) && (chart.getOptions().series ?? []).some(({ id }) => id === VOLUME_ID);
}

/** How many series the second value axis measures. */
export function getY2SeriesCount(chart: Chart, type?: SeriesType | null, includeHidden = false): number {
  let count = 0;
  for (let i = 0; i < getSeriesCount(chart); i++) {
    const hasType = !type || getSeriesType(chart, i) === type;
    if (hasType && isAssignedToY2(chart, i) && (includeHidden || isSeriesRendered(chart, i))) count += 1;
  }
  return count;
}

/** Also for hidden series, whose axis stays where it is. */
export function hasY2Data(chart: Chart): boolean {
  return getY2SeriesCount(chart, null, true) > 0;
}

export function hasY2DataOnly(chart: Chart): boolean {
  const count = getSeriesCount(chart);
  return count > 0 && getY2SeriesCount(chart, null, true) === count;
}

/** Whether the series is drawn from low values to high ones. */
export function isRangeSeries(chart: Chart, seriesIndex: number): boolean {
  const cache = chart.getOptionsCache();
  if (!cache.getFromCache('hasLowHighSeries')) return false;
  return rememberSeries(cache, 'isRange', hasRanges, chart, seriesIndex);
}

function hasRanges(chart: Chart, seriesIndex: number): boolean {
  if (!['bar', 'area'].includes(getSeriesType(chart, seriesIndex))) return false;
  for (let i = 0; i < getGroupCount(chart); i++) {
    if ((getLowVal(chart, seriesIndex, i) ?? getHighVal(chart, seriesIndex, i)) !== null) return true;
  }
  return false;
}
