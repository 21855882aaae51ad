/** How lines run, and how wide they are. */
import type { Chart } from '../../chart';
import * as Types from '../chart-types';
import type { LineStyle, LineType } from '../options';
import { getSeriesCount, getSeriesItem, getSeriesType } from '../series';
import { isSeriesRendered } from '../visibility';
import { scaleForOverview } from './levels';

/** In pixels. @param seriesIndex nothing for any series of the chart */
export function getLineWidth(chart: Chart, seriesIndex?: number): number {
  const series = seriesIndex === undefined ? null : getSeriesItem(chart, seriesIndex);
  const isWithArea = seriesIndex !== undefined && getSeriesType(chart, seriesIndex) === 'lineWithArea';
  const width = series?.lineWidth || chart.getOptions().styleDefaults.lineWidth || (isWithArea ? 2 : 3);
  return scaleForOverview(chart, width);
}

export function getLineStyle(chart: Chart, seriesIndex: number): LineStyle {
  return getSeriesItem(chart, seriesIndex)?.lineStyle || chart.getOptions().styleDefaults.lineStyle;
}

export function getLineType(chart: Chart, seriesIndex: number): Exclude<LineType, 'auto'> {
  const type = getSeriesItem(chart, seriesIndex)?.lineType || chart.getOptions().styleDefaults.lineType;
  const isFree = Types.isScatterBubble(chart);
  if (type === 'auto') return isFree ? 'none' : 'straight';
  if (!isFree && !Types.isPolar(chart)) return type;
  // Only between groups in a row there is a middle.
  if (type === 'centeredSegmented') return 'segmented';
  return type === 'centeredStepped' ? 'stepped' : type;
}

function hasLineTypes(chart: Chart, types: readonly LineType[]): boolean {
  if (!Types.isBLAC(chart)) return false;
  for (let i = 0; i < getSeriesCount(chart); i++) {
    const isLine = getSeriesType(chart, i) !== 'bar' && isSeriesRendered(chart, i);
    if (isLine && types.includes(getLineType(chart, i))) return true;
  }
  return false;
}

/** Whether any line changes halfway between groups. */
export function hasCenteredSeries(chart: Chart): boolean {
  return hasLineTypes(chart, ['centeredSegmented', 'centeredStepped']);
}

/** Whether any line changes at a group at once. */
export function hasUncenteredSeries(chart: Chart): boolean {
  return hasLineTypes(chart, ['segmented', 'stepped']);
}
