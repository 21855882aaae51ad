/** Measures, places and draws the axes of a chart. What is left between them is the plot area. */
import { type Container, OutputText, type Rectangle } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import { getBackgroundColor } from '../model/styles';
import { addHalo } from '../plot/data-labels';
import { calcBubbleSizes } from '../plot/markers';
import { _createXAxis, _createYAxis } from './axis-creation';
import type { AxisRecord } from './axis-placement';
import { CartesianLayout } from './cartesian-layout';
import { showViews } from './chosen-views';
import { keepEnds, restoreFixedEnds } from './fixed-ends';
import { applyInitialZooming } from './initial-zoom';

export { _alignYAxes } from './axis-alignment';
export {
  _addCommonAxisAttr,
  _addCommonYAxisAttr,
  _createXAxis,
  _createY2Axis,
  _createYAxis,
} from './axis-creation';
export { _adjustYAxisForLabels, _getPreferredSize } from './axis-measuring';
export { _addAxisGaps, _getSplitAvailSpace, _positionAxis, _setOverflow } from './axis-placement';

/** @param space becomes that of the plot area */
export function render(chart: Chart, container: Container, space: Rectangle): void {
  // Without axes the space stays as it is, and the plot area gets all of it.
  if (!Types.hasAxes(chart)) return;
  // These steps come before any axis is made, because an axis copies the chart's options when it
  // is created and would miss later changes to them.
  restoreFixedEnds(chart);
  applyInitialZooming(chart, space);
  showViews(chart, space);
  if (Types.isBubble(chart)) calcBubbleSizes(chart, space);
  if (Types.isPolar(chart)) _renderPolar(chart, container, space);
  else _renderCartesian(chart, container, space);
}

/** The axes of a polar chart lie over the plot area. */
export function _renderPolar(chart: Chart, container: Container, space: Rectangle): void {
  // Both axes are measured and drawn with the whole space, which is not reduced, so the plot area
  // keeps its full size.
  const x = _createXAxis(chart, container, space, space);
  const y = _createYAxis(chart, container, space, space);
  for (const record of [x, y]) {
    record?.axis.setTranslate(space.x, space.y);
    record?.axis.render(record.options, space.w, space.h);
  }
  // The labels are looked up among the children of the axis, so this has to follow its drawing.
  if (y) addHalos(chart, y.axis);
  _storeAxes(chart, x, y, null);
}

/** The labels from the centre upwards may stand on bars and areas. */
function addHalos(chart: Chart, axis: Container): void {
  const ground = getBackgroundColor(chart, true);
  for (let i = 0; i < axis.getNumChildren(); i++) {
    const label = axis.getChildAt(i);
    if (label instanceof OutputText) addHalo(label, ground);
  }
}

export function _renderCartesian(chart: Chart, container: Container, space: Rectangle): void {
  const layout = new CartesianLayout(chart, container, space);
  // Placing comes before drawing, and the records are read only after both.
  layout.place();
  layout.draw();
  const { x, y, y2 } = layout.records;
  _storeAxes(chart, x, y, y2);
}

/**
 * Makes the new axes those of the chart. This must come last in a layout: until then the previous
 * axes are needed, as measuring takes their sizes over during zooming and scrolling.
 */
export function _storeAxes(
  chart: Chart,
  x: AxisRecord | null,
  y: AxisRecord | null,
  y2: AxisRecord | null,
): void {
  for (const previous of [chart.xAxis, chart.yAxis, chart.y2Axis]) {
    previous?.removeFromParent();
    previous?.destroy();
  }
  // A missing axis is stored as null, so that the chart doesn't hold on to one that was just
  // destroyed. For a polar chart this applies to y2 each time.
  chart.xAxis = x?.axis ?? null;
  chart.yAxis = y?.axis ?? null;
  chart.y2Axis = y2?.axis ?? null;
  // Only value axes have their ends kept; the x axis is left out.
  if (y) keepEnds(chart, 'y', y.axis);
  if (y2) keepEnds(chart, 'y2', y2.axis);
}
