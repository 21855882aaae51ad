import {
  Agent,
  Container,
  type ImageMarker,
  type Rectangle,
  type SimpleMarker,
  Stroke,
} from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import * as Styles from '../model/styles';
import type { LumoChartRangeMarker } from '../shapes/range-marker';
import { _renderDataLabelForMarker, isMarkerLabelled } from './data-labels';
import { areMarkersDense, isCovered } from './marker-filter';
import { _getMarkerInfo, isMarkerSeen, needsMarker } from './marker-positions';
import { _createMarker } from './marker-shapes';
import { _getRangeMarkersForSeries } from './range-markers';
import { getDrawnGroups } from './series-coords';

/** In pixels, of a value beside a box that is narrower. */
const MIN_OUTLIER_SIZE = 3;

export type ChartMarker = SimpleMarker | ImageMarker | LumoChartRangeMarker;

export function _renderMarkersForSeries(
  chart: Chart,
  container: Container,
  seriesIndex: number,
  bounds: Rectangle,
): void {
  const stroke = makeDefaultStroke(chart, seriesIndex);
  if (isForNobody(chart, seriesIndex)) {
    putOffMarkers(chart, container, seriesIndex, bounds, stroke);
    return;
  }
  const markers = Data.isRangeSeries(chart, seriesIndex)
    ? _getRangeMarkersForSeries(chart, seriesIndex, bounds)
    : _getMarkersForSeries(chart, seriesIndex, bounds, stroke);
  _addMarkersToContainer(chart, container, markers, stroke);
}

/**
 * Whether all markers of a series would be invisible, and there is no pointer or keyboard on the chart that could find
 * them. On touch devices assistive technology does, and an animation needs those that were there before.
 */
function isForNobody(chart: Chart, seriesIndex: number): boolean {
  const canWait = Agent.deferAriaCreation() && chart.getOptions().animationOnDataChange === 'none';
  if (!canWait || Types.isScatterBubble(chart) || Data.isRangeSeries(chart, seriesIndex)) return false;
  if (chart.getCtx().getContainer().matches(':hover, :focus-within')) return false;
  const [first, last] = getDrawnGroups(chart, seriesIndex);
  for (let i = first; i <= last; i++) {
    if (!needsMarker(chart, seriesIndex, i)) continue;
    const isSeen = isMarkerSeen(chart, seriesIndex, i) || Data.isDataSelected(chart, seriesIndex, i);
    if (isSeen || isMarkerLabelled(chart, seriesIndex, i)) return false;
  }
  return true;
}

/** Keeps the place of the markers for when they are needed. */
function putOffMarkers(
  chart: Chart,
  container: Container,
  seriesIndex: number,
  bounds: Rectangle,
  stroke: Stroke,
): void {
  const group = new Container(chart.getCtx());
  container.addChild(group);
  const place = chart._currentMarkers.push([]) - 1;
  chart._putOff(() => {
    _addMarkersToContainer(chart, group, _getMarkersForSeries(chart, seriesIndex, bounds, stroke), stroke);
    chart._currentMarkers[place] = chart._currentMarkers.pop()!;
  });
}

/** The border of markers that have none of their own. */
function makeDefaultStroke(chart: Chart, seriesIndex: number, groupIndex?: number): Stroke {
  // Where markers lie over each other in heaps, borders would show nothing but a tangle.
  const getBorderColor = areMarkersDense(chart) ? Styles.getBorderColor : Styles.getMarkerBorderColor;
  const color = getBorderColor(chart, seriesIndex, groupIndex);
  return new Stroke(color ?? 'none', 1, Styles.getBorderWidth(chart, seriesIndex, groupIndex));
}

/** The border that markers needn't draw themselves, since their group has it. */
function getSharedBorder(chart: Chart, stroke: Stroke | null): [color?: string, width?: number] {
  return stroke && Styles.optimizeMarkerStroke(chart) ? [stroke.getColor(), stroke.getWidth()] : [];
}

/** @param defaultStroke that the markers will have from their group; null for markers of several series */
export function _getMarkersForSeries(
  chart: Chart,
  seriesIndex: number,
  bounds: Rectangle,
  defaultStroke: Stroke | null,
): ChartMarker[] {
  const markers: ChartMarker[] = [];
  if (!Data.isSeriesRendered(chart, seriesIndex)) return markers;
  const border = getSharedBorder(chart, defaultStroke);
  const [first, last] = getDrawnGroups(chart, seriesIndex);
  for (let groupIndex = first; groupIndex <= last; groupIndex++) {
    if (!needsMarker(chart, seriesIndex, groupIndex)) continue;
    const info = _getMarkerInfo(chart, seriesIndex, groupIndex, null, bounds);
    if (info && !isCovered(chart, info)) markers.push(_createMarker(chart, info, ...border));
  }
  return markers;
}

/** Adds the markers of a series, each with its label, and keeps them for the data cursor. */
export function _addMarkersToContainer(
  chart: Chart,
  container: Container,
  markers: ChartMarker[],
  defaultStroke: Stroke | null,
): void {
  const parent = createMarkerGroup(chart, container, defaultStroke);
  for (const marker of markers) parent.addChild(marker);
  // Beside the group, whose paint isn't meant for texts.
  for (const marker of markers) _renderDataLabelForMarker(chart, container, marker);
  chart._currentMarkers.push(markers);
}

/** What all markers have alike is said once for their group. */
function createMarkerGroup(chart: Chart, container: Container, defaultStroke: Stroke | null): Container {
  const isStrokeShared = defaultStroke !== null && Styles.optimizeMarkerStroke(chart);
  if (!isStrokeShared && !Styles.optimizeMarkerFill(chart)) return container;
  const group = new Container(chart.getCtx());
  if (isStrokeShared) group.setStroke(defaultStroke);
  else group.SetSvgProperty('fill', 'transparent');
  container.addChild(group);
  return group;
}

/**
 * Draws the values that lie outside the whiskers of a box.
 * @param xCoord the middle of the box along the group axis
 * @param boxWidth which their markers don't exceed, lest they hide the boxes beside it
 */
export function _renderBoxPlotMarkers(
  chart: Chart,
  container: Container,
  seriesIndex: number,
  groupIndex: number,
  bounds: Rectangle,
  xCoord: number,
  boxWidth: number,
): void {
  const stroke = makeDefaultStroke(chart, seriesIndex, groupIndex);
  const markers: ChartMarker[] = [];
  for (let i = 0; i < Data.getNestedDataItemCount(chart, seriesIndex, groupIndex); i++) {
    const info = _getMarkerInfo(chart, seriesIndex, groupIndex, i, bounds);
    if (!info) continue;
    info.size = Math.min(info.size, Math.max(boxWidth, MIN_OUTLIER_SIZE));
    if (Types.isHorizontal(chart)) info.y = xCoord;
    else info.x = xCoord;
    markers.push(_createMarker(chart, info, ...getSharedBorder(chart, stroke)));
  }
  _addMarkersToContainer(chart, container, markers, stroke);
}
