import type { Container, Rectangle } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { LumoChartObjPeer } from '../interaction/object-peer';
import * as Styles from '../model/styles';
import type { LumoChartCoord } from '../shapes/coord';
import { LumoChartLineArea } from '../shapes/line-area';
import { _renderMarkersForSeries } from './marker-series';
import { getDrawnCoords, getRenderedSeries, getValueAxis } from './series-coords';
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
  for (const seriesIndex of [...linesWithArea, ...lines]) {
    if (Styles.getLineType(chart, seriesIndex) === 'none') continue;
    _renderLinesForSeries(chart, clipGroup, seriesIndex, getDrawnCoords(chart, seriesIndex), bounds);
  }
  for (const seriesIndex of [...areas, ...linesWithArea, ...lines]) {
    _renderMarkersForSeries(chart, container, seriesIndex, bounds);
  }
}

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
  LumoChartObjPeer.associate(line, chart, seriesIndex);
}
