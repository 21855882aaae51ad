/** How a chart and what it draws look: what the application says of an item or a series, the defaults, the theme. */
export {
  getBarStackWidth,
  getBarWidth,
  getGroupWidth,
  getMaxBarWidth,
  isStackLabelRendered,
} from './looks/bar-widths';
export {
  getBorderColor,
  getBorderWidth,
  getDataItemGaps,
  getDefaultBorderWidth,
  getDefaultMarkerBorderColor,
  getMarkerBorderColor,
  getUserBorderWidth,
} from './looks/borders';
export { _setBoxPlotDefaultLineColor, getBoxPlotStyle } from './looks/box-plots';
export {
  getAnimOnDataChange,
  getHoverBehaviorDelay,
  getOverviewHeight,
  getSizeInPixels,
  isOverviewRendered,
  isSelectable,
  isSelectionExploded,
  isSelectionHighlighted,
} from './looks/chart-looks';
export {
  getBackgroundColor,
  getColor,
  getMarkerColor,
  getPattern,
  getSelectedInnerColor,
  getSelectedOuterColor,
  getSeriesEffect,
  getStockItemColor,
  getStockVolumeColor,
} from './looks/colors';
export { getDataContext, getShortDescContext, getStackLabelContext } from './looks/data-contexts';
export {
  adjustDataLabelPos,
  chooseLabel,
  type DataLabelCollisions,
  getDataLabel,
  getDataLabelCollisions,
  MARKER_DATA_LABEL_GAP,
} from './looks/data-labels';
export type { DataLabelKind } from './looks/default-labels';
export {
  getLineStyle,
  getLineType,
  getLineWidth,
  hasCenteredSeries,
  hasUncenteredSeries,
} from './looks/lines';
export {
  getImageSource,
  getMarkerShape,
  getMarkerSize,
  isMarkerDisplayed,
  optimizeMarkerFill,
  optimizeMarkerStroke,
} from './looks/markers';
export {
  getAreaClassName,
  getAreaStyle,
  getClassName,
  getMarkerClassName,
  getMarkerStyle,
  getStyle,
} from './looks/shape-styles';
