/**
 * What a chart knows of its data. Series, items and groups are addressed by their indexes, and known to applications by
 * keys.
 */
export { isFiltered as isDataItemFiltered } from '../plot/point-filter';
export { isDataItemDrillable, isSeriesDrillable } from './drilling';
export {
  _getGroupsArray,
  _getNestedGroups,
  _getNestedGroupsData,
  getGroup,
  getGroupCount,
  getGroupIdx,
  getGroupLabel,
  getGroups,
  getGroupsDataForContext,
  getNumLevels,
} from './groups';
export {
  getCategories,
  getDataItem,
  getDataItemId,
  getNestedDataItem,
  getNestedDataItemCount,
  getNestedDataItemId,
  getNestedDataItemIdx,
  getRawDataItem,
  getSeriesDataForContext,
} from './items';
export { getDefaultDataLabel } from './looks/default-labels';
export { getMarkerPos, getScatterBubbleMarkerPos } from './positions';
export { getAxisRefObjs, getRefObjs } from './references';
export { getCurrentSelection, getInitialSelection, isDataSelected } from './selection';
export {
  _SERIES_TYPE_RAMP,
  getSeries,
  getSeriesCount,
  getSeriesIdx,
  getSeriesItem,
  getSeriesLabel,
  getSeriesStyleIdx,
  getSeriesType,
  isAssignedToY2,
} from './series';
export {
  getBarCategoryZ,
  getBaseVal,
  getCumulativeVal,
  getStackCategories,
  getStackCategory,
  getWholeCumulativeVal,
  isSplitDualY,
  isStacked,
  standsApart,
} from './stacking';
export { hasData, hasInvalidData, hasInvalidTimeData, hasSeriesData } from './validity';
export {
  getHighVal,
  getLowVal,
  getVal,
  getXVal,
  getXValFromItem,
  getZVal,
  isSeriesNegative,
} from './values';
export {
  _hasSeriesType,
  getHiddenCategories,
  getHighlightedCategories,
  getY2SeriesCount,
  hasAreaSeries,
  hasBarSeries,
  hasBoxPlotSeries,
  hasCandlestickSeries,
  hasLineSeries,
  hasLineWithAreaSeries,
  hasVolumeSeries,
  hasY2Data,
  hasY2DataOnly,
  isDataItemRendered,
  isRangeSeries,
  isSeriesRendered,
} from './visibility';
