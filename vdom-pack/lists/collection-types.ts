export type { DataState, Gridlines, Item, ItemMetadata, Range } from './data-state';
export type { ListItemContext } from './list-row';
