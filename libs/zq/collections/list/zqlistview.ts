import './list-widget';

export type { ScrollPosition } from 'zqs/zqscrollposition';
export type {
  ContentHandler,
  ContentHost,
  ItemContext,
  ItemElement,
  ItemRenderer,
} from './content/content-handler';
export type { DndContext } from './engine/dnd-context';
export { _zqListViewExpandedKeySet } from './engine/expansion';
export { _zqListView } from './engine/list-engine';
export type { ListTheme } from './engine/theme-defaults';
export { EngineWidget } from './engine-widget';
export { LIST_METADATA } from './list-metadata';
export type {
  ActedItem,
  DndOptions,
  FirstSelectedItem,
  ItemDetail,
  ItemOptions,
  ItemPlace,
  ListOptions,
  ListViewMethods,
  ListViewProps,
  Reordering,
  ScrollPolicyOptions,
} from './list-options';
export { LIST_CLASSES, type ListClasses, makeListClasses } from './style-classes';
