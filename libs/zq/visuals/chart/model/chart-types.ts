/** What kind of chart it is. */
import { Agent } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import type { ChartType, TimeAxisType } from './options';

/** The types whose series have types of their own, over groups or times. */
const BLAC_TYPES: ReadonlySet<ChartType> = new Set<ChartType>([
  'bar',
  'line',
  'area',
  'lineWithArea',
  'combo',
  'stock',
  'boxPlot',
]);

function hasType(type: ChartType): (chart: Chart) => boolean {
  return (chart) => chart.getOptions().type === type;
}

export const isBar = hasType('bar');
export const isLine = hasType('line');
export const isArea = hasType('area');
export const isLineWithArea = hasType('lineWithArea');
export const isCombo = hasType('combo');
export const isStock = hasType('stock');
export const isBoxPlot = hasType('boxPlot');
export const isBubble = hasType('bubble');
export const isPie = hasType('pie');
export const isFunnel = hasType('funnel');
export const isPyramid = hasType('pyramid');

export function isLineArea(chart: Chart): boolean {
  return isLine(chart) || isArea(chart) || isLineWithArea(chart);
}

export function isScatterBubble(chart: Chart): boolean {
  return isBubble(chart) || chart.getOptions().type === 'scatter';
}

/** Whether the chart belongs to the family of bars, lines, areas and their combinations. */
export function isBLAC(chart: Chart): boolean {
  return BLAC_TYPES.has(chart.getOptions().type);
}

/** Whether each series is one value. */
export function hasSlices(chart: Chart): boolean {
  return isPie(chart) || isFunnel(chart) || isPyramid(chart);
}

export function hasAxes(chart: Chart): boolean {
  return !hasSlices(chart);
}

/** Whether the x axis runs around a centre and the y axis along the radius. Boxes and candlesticks stay upright. */
export function isPolar(chart: Chart): boolean {
  return chart.getOptions().polar === 'on' && hasAxes(chart) && !isStock(chart) && !isBoxPlot(chart);
}

/** Whether the x axis runs upwards and the value axes across. Candlesticks don't lie on their side. */
export function isHorizontal(chart: Chart): boolean {
  const isLying = chart.getOptions().orientation === 'horizontal' && isBLAC(chart);
  return isLying && !isPolar(chart) && !isStock(chart);
}

/** Whether groups follow each other to the left. */
export function isLeftwards(chart: Chart): boolean {
  return Agent.isRightToLeft(chart.getCtx()) && !isPolar(chart) && !isHorizontal(chart);
}

/** What the x axis makes of times. */
export function getTimeAxisType(chart: Chart): TimeAxisType {
  const { timeAxisType } = chart.getOptions();
  if (timeAxisType && timeAxisType !== 'auto' && isBLAC(chart) && !isPolar(chart)) return timeAxisType;
  return isStock(chart) ? 'skipGaps' : 'disabled';
}

export function hasTimeAxis(chart: Chart): boolean {
  return getTimeAxisType(chart) !== 'disabled';
}

/** Whether each item has a time of its own. */
export function isMixedFrequency(chart: Chart): boolean {
  return getTimeAxisType(chart) === 'mixedFrequency';
}

/** Whether the x axis shows groups, at their indexes. */
export function hasGroupAxis(chart: Chart): boolean {
  return isBLAC(chart) && !hasTimeAxis(chart);
}

/** Whether this is the small chart in the overview of another one. */
export function isOverview(chart: Chart): boolean {
  return chart.getOptions()._isOverview === true;
}

/** Whether the chart is one of those without axes and texts that stand in a line. */
export function isSpark(chart: Chart): boolean {
  return chart.getOptions()._isSpark === true;
}

export function isLegendRendered(chart: Chart): boolean {
  const { rendered, sections } = chart.getOptions().legend ?? {};
  const cache = chart.getOptionsCache();
  if (rendered === 'off') return false;
  if (rendered === 'auto' && cache.getFromCache('hasLargeSeriesCount')) return false;
  const hasOwnLabels = isStock(chart) || isFunnel(chart) || isPyramid(chart);
  return !hasOwnLabels || Boolean(cache.getFromCache('hasSeriesDisplayedInLegend') || sections?.length);
}
