/** The shapes and sizes of markers. */
import type { Chart } from '../../chart';
import * as Types from '../chart-types';
import { type Index, isIndex } from '../items';
import type { ItemLooks, MarkerShape } from '../options';
import { getSeriesStyleIdx, getSeriesType } from '../series';
import { isRangeSeries } from '../visibility';
import { findLook, findSetLook, getRampEntry, scaleForOverview } from './levels';
import { getLineType } from './lines';

export function getMarkerShape(
  chart: Chart,
  seriesIndex: number,
  groupIndex?: Index,
  itemIndex?: Index,
): MarkerShape {
  const { markerShape, shapes } = chart.getOptions().styleDefaults;
  const shape = findSetLook('markerShape', chart, seriesIndex, groupIndex, itemIndex) || markerShape;
  if (shape !== 'auto') return shape;
  const isRound =
    Types.isBubble(chart) ||
    getSeriesType(chart, seriesIndex) === 'boxPlot' ||
    isRangeSeries(chart, seriesIndex);
  return isRound ? 'circle' : getRampEntry(shapes, getSeriesStyleIdx(chart, seriesIndex));
}

/** The diameter in pixels. */
export function getMarkerSize(
  chart: Chart,
  seriesIndex: number,
  groupIndex?: Index,
  itemIndex?: Index,
): number {
  if (Types.isBubble(chart) && isIndex(groupIndex)) {
    const bubbleSize = chart.getOptionsCache().getFromCachedMap2D('bubbleSizeCache', seriesIndex, groupIndex);
    if (bubbleSize) return bubbleSize as number;
  }
  const own = findLook('markerSize', chart, seriesIndex, groupIndex, itemIndex);
  const size = Number(own ?? chart.getOptions().styleDefaults.markerSize);
  return scaleForOverview(chart, size);
}

/** Whether markers can be seen before the pointer is at them. */
export function isMarkerDisplayed(
  chart: Chart,
  seriesIndex: number,
  groupIndex?: Index,
  itemIndex?: Index,
): boolean {
  const displayed =
    findLook('markerDisplayed', chart, seriesIndex, groupIndex, itemIndex) ??
    chart.getOptions().styleDefaults.markerDisplayed;
  if (displayed === 'on' || displayed === 'off') return displayed === 'on';
  return (
    Types.isScatterBubble(chart) ||
    getSeriesType(chart, seriesIndex) === 'boxPlot' ||
    getLineType(chart, seriesIndex) === 'none'
  );
}

/** The address of a picture in place of the marker. @param key of the marker's state */
export function getImageSource(
  chart: Chart,
  seriesIndex: number,
  groupIndex: Index,
  itemIndex: Index,
  key: keyof ItemLooks & `source${string}`,
): string | null | undefined {
  return findSetLook(key, chart, seriesIndex, groupIndex, itemIndex);
}

/** Whether the markers of a series have their border from the group that they are in. */
export function optimizeMarkerStroke(chart: Chart): boolean {
  return Types.isScatterBubble(chart);
}

/** Whether the markers of a series have no fill from the group that they are in, until the pointer is at them. */
export function optimizeMarkerFill(chart: Chart): boolean {
  return Types.isLineArea(chart);
}
