/*
 * Draws the lines of a chart, then the markers of its line and area series, then the stack labels.
 * Lines go into the clip group, markers and labels into the container. Areas take part only with
 * their markers and labels; their shapes aren't drawn here. Markers and labels get their places
 * from the same _getMarkerInfo, so a label belongs to the spot where its marker is or would be.
 */
import { type Container, Rectangle } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { LumoChartObjPeer } from '../interaction/object-peer';
import * as Data from '../model/data';
import * as Styles from '../model/styles';
import type { LumoChartCoord } from '../shapes/coord';
import { LumoChartLineArea } from '../shapes/line-area';
import type { LabelledItem } from './data-labels';
import { _getMarkerInfo } from './marker-positions';
import { _renderMarkersForSeries } from './marker-series';
import { getDrawnCoords, getDrawnGroups, getRenderedSeries, getValueAxis } from './series-coords';
import { renderStackLabels } from './stack-labels';
import { makeStroke } from './strokes';

/**
 * Draws all lines, and over them their markers.
 * @param clipGroup cuts the lines off at the edges of the plot area. Markers there stay whole.
 */
export function _renderLines(
  chart: Chart,
  container: Container,
  clipGroup: Container,
  bounds: Rectangle,
): void {
  const areas = getRenderedSeries(chart, 'area');
  const linesWithArea = getRenderedSeries(chart, 'lineWithArea');
  const lines = getRenderedSeries(chart, 'line');
  // Plain lines come last and so lie over those that have an area.
  for (const seriesIndex of [...linesWithArea, ...lines]) {
    // This leaves out the line alone. The series still gets its markers and labels below.
    if (Styles.getLineType(chart, seriesIndex) === 'none') continue;
    _renderLinesForSeries(chart, clipGroup, seriesIndex, getDrawnCoords(chart, seriesIndex), bounds);
  }
  const all = [...areas, ...linesWithArea, ...lines];
  for (const seriesIndex of all) _renderMarkersForSeries(chart, container, seriesIndex, bounds);
  if (!Styles.isStackLabelRendered(chart)) return;
  // A line alone among bars is no sum of anything, but a target.
  const stacked = all.filter((seriesIndex) => !Data.standsApart(chart, seriesIndex));
  const points = stacked.flatMap((seriesIndex) => getLabelledPoints(chart, seriesIndex, bounds));
  renderStackLabels(chart, container, points);
}

/** The places of the markers that a series has or could have. */
function getLabelledPoints(chart: Chart, seriesIndex: number, bounds: Rectangle): LabelledItem[] {
  const points: LabelledItem[] = [];
  const color = Styles.getColor(chart, seriesIndex);
  const [first, last] = getDrawnGroups(chart, seriesIndex);
  for (let groupIndex = first; groupIndex <= last; groupIndex++) {
    // With null for the item, a stacked series is placed by its cumulative value, at the top of
    // its part of the stack. Whether the marker is really drawn isn't asked here, so a label
    // doesn't depend on it.
    const info = _getMarkerInfo(chart, seriesIndex, groupIndex, null, bounds);
    if (!info) continue;
    const { x, y, size } = info;
    // x and y are the middle of the marker. One of size 8 at (50, 30) gives a box from (46, 26) to
    // (54, 34).
    const box = new Rectangle(x - size / 2, y - size / 2, size, size);
    points.push({ seriesIndex, groupIndex, bounds: box, color });
  }
  return points;
}

/**
 * The coordinates come from the caller, which may pass others than those that getDrawnCoords
 * finds.
 */
export function _renderLinesForSeries(
  chart: Chart,
  container: Container,
  seriesIndex: number,
  coords: readonly LumoChartCoord[],
  bounds: Rectangle,
): void {
  const stroke = makeStroke(
    Styles.getColor(chart, seriesIndex),
    Styles.getLineWidth(chart, seriesIndex),
    Styles.getLineStyle(chart, seriesIndex),
  );
  const line = new LumoChartLineArea(
    chart,
    false,
    bounds,
    getValueAxis(chart, seriesIndex)?.getBaselineCoord() ?? 0,
    Styles.getStyle(chart, seriesIndex),
    Styles.getClassName(chart, seriesIndex),
    null,
    stroke,
    Styles.getLineType(chart, seriesIndex),
    coords,
  );
  container.addChild(line);
  // No group is given, since the line stands for its whole series, unlike a marker.
  LumoChartObjPeer.associate(line, chart, seriesIndex);
}
