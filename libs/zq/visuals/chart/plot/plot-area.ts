/** Draws all that lies between the axes: the ground, gridlines, reference objects and the series. */
import { Container, type Rectangle } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import { _renderAreas } from './area-series';
import { _renderBackgroundObjs } from './background';
import { _renderBars } from './bar-series';
import { _renderBoxPlots } from './box-plot-series';
import { _renderCandlesticks } from './candlestick-series';
import { createClippedGroup } from './clipping';
import { _renderAxisLines, _renderTicks } from './gridlines';
import { _renderLines } from './line-series';
import { renderForegroundObjects } from './reference-drawing';
import { _renderScatterBubble } from './scatter-series';

export { createClippedGroup };

/** With more items than this, scatter and bubble charts don't animate. */
export const FILTER_THRESHOLD_SCATTER_BUBBLE = 1000;

/** @param bounds of the plot area in the container */
export function render(chart: Chart, container: Container, bounds: Rectangle): void {
  if (chart.getOptions().plotArea.rendered === 'off') {
    _renderAxisLines(chart, container, bounds);
  } else if (bounds.w > 0 && bounds.h > 0) {
    chart._currentMarkers = [];
    chart._currentAreas = [];
    _renderBackgroundObjs(chart, container, bounds);
    _renderTicks(chart, container, bounds);
    _renderForegroundObjs(chart, container, bounds);
  }
}

/** Draws the series, and what lies over them. */
export function _renderForegroundObjs(chart: Chart, container: Container, bounds: Rectangle): void {
  // Shapes may be seen in part, while markers and labels at the edge stay whole.
  const clipGroup = createClippedGroup(chart, container, bounds);
  if (Data.hasLineWithAreaSeries(chart)) _renderAreas(chart, clipGroup, bounds, true);
  const labels = new Container(chart.getCtx());
  if (Data.hasBarSeries(chart)) _renderBars(chart, clipGroup, labels, bounds);
  if (Data.hasCandlestickSeries(chart)) _renderCandlesticks(chart, clipGroup);
  if (Data.hasBoxPlotSeries(chart)) _renderBoxPlots(chart, clipGroup, labels, bounds);
  container.addChild(labels);
  _renderAxisLines(chart, container, bounds);
  if (Types.isScatterBubble(chart)) _renderScatterBubble(chart, container, bounds);
  else _renderLines(chart, container, createClippedGroup(chart, container, bounds), bounds);
  const frontGroup = createClippedGroup(chart, container, bounds);
  renderForegroundObjects(chart, frontGroup, bounds);
}
