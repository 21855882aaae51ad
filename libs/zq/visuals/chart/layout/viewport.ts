/** Shows another part of the data. */
import { ComponentEventType } from 'zqs/zqlumo-toolkit';
import { chooseView } from '../axes/chosen-views';
import type { Chart } from '../chart';
import { isBLAC } from '../model/chart-types';
import { rerenderAxisAndPlotArea } from './renderer';

/** The part of the axes that is to be seen. What isn't known is null. */
export interface ViewportBounds {
  xMin?: number | null;
  xMax?: number | null;
  yMin?: number | null;
  yMax?: number | null;
  y2Min?: number | null;
  y2Max?: number | null;
  /** Whether a group axis would show the same groups as before. */
  unchanged?: boolean;
  /** The keys of the first and the last whole group in view. */
  startGroup?: unknown;
  endGroup?: unknown;
}

/** Value axes of charts with groups follow the data in view. */
export function setViewport(chart: Chart, bounds: ViewportBounds, actionDone: boolean): void {
  chooseView(chart, 'xAxis', bounds.xMin, bounds.xMax);
  if (!isBLAC(chart)) chooseView(chart, 'yAxis', bounds.yMin, bounds.yMax);
  if (!actionDone && bounds.unchanged) return;
  const { xAxis, yAxis } = chart.Options;
  xAxis.viewportMin = bounds.xMin ?? xAxis.viewportMin;
  xAxis.viewportMax = bounds.xMax ?? xAxis.viewportMax;
  if (isBLAC(chart)) {
    xAxis.viewportStartGroup = null;
    xAxis.viewportEndGroup = null;
    chart.Options._initialZoomed = false;
  } else {
    yAxis.viewportMin = bounds.yMin ?? yAxis.viewportMin;
    yAxis.viewportMax = bounds.yMax ?? yAxis.viewportMax;
  }
  chart.Options._duringZoomAndScroll = !actionDone;
  if (chart._container) rerenderAxisAndPlotArea(chart, chart._container);
}

export function setScrollbarViewport(chart: Chart, { xMin, xMax, yMin, yMax }: ViewportBounds): void {
  const { xAxis, yAxis } = chart;
  if (xAxis && xMin != null && xMax != null) {
    const [min, max] = [xAxis.actualToLinear(xMin)!, xAxis.actualToLinear(xMax)!];
    chart.overview?.setViewportRange(min, max);
    chart.xScrollbar?.setViewportRange(min, max);
  }
  if (yAxis && yMin != null && yMax != null) {
    chart.yScrollbar?.setViewportRange(yAxis.actualToLinear(yMin)!, yAxis.actualToLinear(yMax)!);
  }
}

/** Does all that follows from a step of the user, and tells the host. */
export function moveViewport(chart: Chart, bounds: ViewportBounds, actionDone: boolean): void {
  chart._setViewport(bounds, actionDone);
  chart._setScrollbarViewport(bounds);
  const { xMin, xMax, yMin, yMax, startGroup, endGroup } = bounds;
  const yBounds = isBLAC(chart) ? {} : { yMin, yMax };
  const payload = { xMin, xMax, ...yBounds, startGroup, endGroup };
  const event = { type: ComponentEventType.VIEWPORT_CHANGE, complete: actionDone, ...payload };
  chart.dispatchEvent(event);
}
