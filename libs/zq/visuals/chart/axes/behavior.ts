/** What people can do with a chart. */
import { hasMembers } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import * as Types from '../model/chart-types';

/** Whether the user can look at a part of the data more closely. */
export function isZoomable(chart: Chart): boolean {
  const { zoomAndScroll } = chart.getOptions();
  return isScrollable(chart) && (zoomAndScroll === 'live' || zoomAndScroll === 'delayed');
}

/** Whether the user can move over the data. Only what lies between straight axes can be moved. */
export function isScrollable(chart: Chart): boolean {
  if (!Types.hasAxes(chart) || Types.isPolar(chart)) return false;
  return isLiveScroll(chart) || ['delayed', 'delayedScrollOnly'].includes(chart.getOptions().zoomAndScroll);
}

/** Whether the chart follows each step of a gesture instead of its end. */
export function isLiveScroll(chart: Chart): boolean {
  return ['live', 'liveScrollOnly'].includes(chart.getOptions().zoomAndScroll);
}

/** The axis that a gesture zooms, or both. Value axes that follow what is to be seen aren't zoomed by themselves. */
export function getZoomDir(chart: Chart): 'x' | 'y' | 'auto' {
  if (Types.isBLAC(chart)) return 'x';
  const { zoomDirection } = chart.getOptions();
  return zoomDirection === 'x' || zoomDirection === 'y' ? zoomDirection : 'auto';
}

/** Charts whose value axis follows the data scroll along the other axis alone. */
export function isHorizScrollbarSupported(chart: Chart): boolean {
  return Types.isScatterBubble(chart) || (Types.isBLAC(chart) && !Types.isHorizontal(chart));
}

export function isVertScrollbarSupported(chart: Chart): boolean {
  return Types.isScatterBubble(chart) || Types.isHorizontal(chart);
}

/** "dim" lets what is under the pointer stand out. */
export function getHoverBehavior(chart: Chart): 'none' | 'dim' {
  return chart.getOptions().hoverBehavior === 'dim' ? 'dim' : 'none';
}

/** Whether what is drawn of the data can be dragged to elsewhere. */
export function isPlotAreaDraggable(chart: Chart): boolean {
  const drag = chart.getOptions().dnd?.drag;
  return hasMembers(drag?.items) || hasMembers(drag?.series);
}

export function isPlotAreaDropTarget(chart: Chart): boolean {
  return hasMembers(chart.getOptions().dnd?.drop?.plotArea);
}
