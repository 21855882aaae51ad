/** The colours of series, items and their markers. */
import type { Chart } from '../../chart';
import type { Index } from '../items';
import type { ChartStyleDefaults } from '../options';
import { getSeriesItem, getSeriesStyleIdx, getSeriesType, isVolumeSeries } from '../series';
import { getStockIdx } from '../volumes';
import { findSetLook, getItemLook, getNestedLook, getRampEntry } from './levels';
import { isMarkerDisplayed } from './markers';

/** What fills a bar, a slice or a marker, and draws a line. */
export function getColor(chart: Chart, seriesIndex: number, groupIndex?: Index): string {
  const own = getItemLook(chart, seriesIndex, groupIndex)?.color || getSeriesItem(chart, seriesIndex)?.color;
  if (own) return own;
  if (isVolumeSeries(chart, seriesIndex)) return getStockVolumeColor(chart, seriesIndex, groupIndex);
  if (getSeriesType(chart, seriesIndex) === 'candlestick') {
    return getStockItemColor(chart, seriesIndex, groupIndex);
  }
  return getRampEntry(chart.getOptions().styleDefaults.colors, getSeriesStyleIdx(chart, seriesIndex));
}

/** Tells whether the value of a stock has risen or fallen. */
export function getStockItemColor(chart: Chart, seriesIndex: number, groupIndex?: Index): string {
  const { stockRisingColor, stockFallingColor } = chart.getOptions().styleDefaults;
  const { open, close } = getItemLook(chart, seriesIndex, groupIndex) ?? {};
  // Servers may send numbers as texts.
  const hasFallen = open != null && close != null && Number(close) < Number(open);
  return hasFallen ? stockFallingColor : stockRisingColor;
}

/** Volumes are coloured like the items that they belong to. */
export function getStockVolumeColor(chart: Chart, seriesIndex: number, groupIndex?: Index): string {
  return (
    getItemLook(chart, seriesIndex, groupIndex)?.color ||
    chart.getOptions().styleDefaults.stockVolumeColor ||
    getStockItemColor(chart, getStockIdx(chart), groupIndex)
  );
}

export function getMarkerColor(
  chart: Chart,
  seriesIndex: number,
  groupIndex?: Index,
  itemIndex?: Index,
): string {
  const color = getColor(chart, seriesIndex, groupIndex);
  // A marker that appears only under the pointer looks like the line.
  if (!isMarkerDisplayed(chart, seriesIndex, groupIndex, itemIndex)) return color;
  return (
    getNestedLook(chart, seriesIndex, groupIndex, itemIndex)?.color ||
    getItemLook(chart, seriesIndex, groupIndex)?.color ||
    getSeriesItem(chart, seriesIndex)?.markerColor ||
    chart.getOptions().styleDefaults.markerColor ||
    color
  );
}

export function getSeriesEffect(chart: Chart): ChartStyleDefaults['seriesEffect'] {
  return chart.getOptions().styleDefaults.seriesEffect;
}

/** The marks that fill a shape, if there are any. */
export function getPattern(
  chart: Chart,
  seriesIndex: number,
  groupIndex?: Index,
  itemIndex?: Index,
): string | null {
  const own = findSetLook('pattern', chart, seriesIndex, groupIndex, itemIndex);
  if (own || getSeriesEffect(chart) !== 'pattern') return own || null;
  return getRampEntry(chart.getOptions().styleDefaults.patterns, getSeriesStyleIdx(chart, seriesIndex));
}

/** @param isNeeded gives what shines through a plot area that has no colour */
export function getBackgroundColor(chart: Chart, isNeeded: true): string;
export function getBackgroundColor(chart: Chart, isNeeded?: boolean): string | null;
export function getBackgroundColor(chart: Chart, isNeeded = false): string | null {
  const { plotArea, styleDefaults } = chart.getOptions();
  return plotArea.backgroundColor || (isNeeded ? styleDefaults._groundColor : null);
}

export function getSelectedInnerColor(chart: Chart): string {
  return chart.getOptions().styleDefaults.selectedInnerColor;
}

export function getSelectedOuterColor(chart: Chart): string {
  return chart.getOptions().styleDefaults.selectedOuterColor;
}
