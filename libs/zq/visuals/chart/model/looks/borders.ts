/** The borders of items and markers, and the gaps between items. */
import { ColorUtils } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../../chart';
import * as Types from '../chart-types';
import type { Index } from '../items';
import { remember } from '../remembering';
import { getSeriesType } from '../series';
import { isRangeSeries } from '../visibility';
import { getBackgroundColor, getMarkerColor, getSeriesEffect } from './colors';
import { findLook, findSetLook } from './levels';

/**
 * Works out border colours, border widths and gaps in layers: the look found for the given indexes
 * comes first, then the chart's style defaults, where 'auto' counts as nothing said. What is still
 * open gets a fixed width or, for markers, a colour that depends on theme, gaps and chart type.
 * The size of the gaps therefore also decides how markers are outlined.
 */
const DEFAULT_BORDER_WIDTH = 1;

/** What the application says. */
export function getBorderColor(
  chart: Chart,
  seriesIndex: number,
  groupIndex?: Index,
  itemIndex?: Index,
): string | null {
  const own = findSetLook('borderColor', chart, seriesIndex, groupIndex, itemIndex);
  const { borderColor } = chart.getOptions().styleDefaults;
  // An empty text counts as unset too, so callers get either a usable colour or null, on which the
  // marker default relies.
  return own || (borderColor === 'auto' ? null : borderColor) || null;
}

export function getMarkerBorderColor(
  chart: Chart,
  seriesIndex: number,
  groupIndex?: Index,
  itemIndex?: Index,
): string | null {
  return (
    getBorderColor(chart, seriesIndex, groupIndex, itemIndex) ??
    getDefaultMarkerBorderColor(chart, seriesIndex, groupIndex, itemIndex)
  );
}

export function getDefaultMarkerBorderColor(
  chart: Chart,
  seriesIndex: number,
  groupIndex?: Index,
  itemIndex?: Index,
): string | null {
  // This comes before the test for gaps, so under this theme the border takes the marker's own
  // colour even where gaps are set.
  if (chart.getCtx().getThemeBehavior?.() === 'tamsel' && !isRangeSeries(chart, seriesIndex)) {
    return getMarkerColor(chart, seriesIndex, groupIndex, itemIndex);
  }
  // The border looks like a gap to the next marker.
  if (getDataItemGaps(chart) > 0 && getSeriesType(chart, seriesIndex) !== 'lineWithArea') {
    return getBackgroundColor(chart, true);
  }
  // Reached without gaps, or for 'lineWithArea'. Null means that there is no default border
  // colour.
  if (!Types.isBubble(chart) || getSeriesEffect(chart) === 'gradient') return null;
  return ColorUtils.adjustHSL(getMarkerColor(chart, seriesIndex, groupIndex), 0, 0.15, -0.25);
}

/** What the application says. 0 is a width too. */
export function getUserBorderWidth(
  chart: Chart,
  seriesIndex: number,
  groupIndex?: Index,
  itemIndex?: Index,
): number | null {
  const { borderWidth } = chart.getOptions().styleDefaults;
  const own = findLook('borderWidth', chart, seriesIndex, groupIndex, itemIndex);
  // 'auto' becomes null here, so that getBorderWidth puts the default of 1 in its place.
  return own ?? (borderWidth === 'auto' ? null : borderWidth) ?? null;
}

export function getDefaultBorderWidth(_chart: Chart): number {
  return DEFAULT_BORDER_WIDTH;
}

/** In pixels. */
export function getBorderWidth(
  chart: Chart,
  seriesIndex: number,
  groupIndex?: Index,
  itemIndex?: Index,
): number {
  return getUserBorderWidth(chart, seriesIndex, groupIndex, itemIndex) ?? getDefaultBorderWidth(chart);
}

/** How much room there is between items, from 0 to 1 for the most that there can be. */
export function getDataItemGaps(chart: Chart): number {
  return remember(chart.getOptionsCache(), 'dataItemGaps', readDataItemGaps, chart);
}

function readDataItemGaps(chart: Chart): number {
  const { sliceGaps, dataItemGaps, threeDEffect } = chart.getOptions().styleDefaults;
  // Any number here wins, even 0, and is returned as it stands.
  if (sliceGaps != null) return sliceGaps;
  if (dataItemGaps === 'auto') return threeDEffect === 'on' ? 0 : 0.5;
  const text = String(dataItemGaps);
  // Only percentages count: '50%' gives 0.5, while '5' gives 0, as does a text like '%' whose
  // number can't be read.
  return text.includes('%') ? Number.parseFloat(text) / 100 || 0 : 0;
}
