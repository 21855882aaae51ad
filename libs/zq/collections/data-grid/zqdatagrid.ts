import './element/grid-widget';

export type * from './element/grid-options';
export { LumoDataGrid } from './engine/data-grid-engine';
