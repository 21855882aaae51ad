/** What becomes of the events of a chart: other options, and what the application is told. */
export {
  _convertToAxisCoord,
  _getAxisMinMax,
  _getAxisMinMaxByDelta,
  _limitToGlobal,
  getActualMinMax,
  getAxisBounds,
  getAxisBoundsByDelta,
  getAxisStartEndGroup,
} from './axis-ranges';
export { setVisibility } from './category-visibility';
export {
  addEventData,
  addGroupDrillEventData,
  addItemDrillEventData,
  addMultiSeriesDrillEventData,
  addSeriesDrillEventData,
  type DrillPayload,
} from './drill-payloads';
export { addPlotAreaDnDBackground } from './drop-background';
export { getKeyboardNavigables } from './keyboard-handler';
export { getBoundedObjs, getFilteredChartObjPeers, getMarqueeTargets } from './marquee-selection';
export { processIds, setInitialSelection } from './selected-items';
