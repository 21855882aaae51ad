/** The picto chart. */
export { CellMap } from './picto-cells';
export { PictoChart } from './picto-chart';
export { LumoPictoChartRenderer } from './picto-drawing';
export { LumoPictoChartItem } from './picto-item';
export type * from './picto-options';
