/** How the options, the type and the data of a chart decide what its axes are like. */
export {
  type AxisSide,
  getBaselineScaling,
  getY2AxisPos,
  getYAxisPos,
  isAxisLineRendered,
  isAxisRendered,
  isGridPolygonal,
  isGridShifted,
  isLog,
  isMajorTickRendered,
  isMinorTickRendered,
  isStandalonePlotArea,
  isStandaloneXAxis,
  isStandaloneY2Axis,
  isStandaloneYAxis,
} from './axis-parts';
export { applyInitialZooming } from './initial-zoom';
export {
  axisContainsPoint,
  getGapScalingFactor,
  getTickLabelGapSize,
  getTickLabelHeight,
  isTickLabelInside,
} from './tick-labels';
export { getMinMaxVal, isYAdjustmentNeeded } from './value-range';
export {
  getAxisOffset,
  getViewportGroupCount,
  getViewportMinMaxGroupIdx,
  getViewportMinMaxIdx,
  getXAxisGlobalMinMax,
  getXAxisViewportMinMax,
  type IndexRange,
  type ValueRange,
} from './viewport';
