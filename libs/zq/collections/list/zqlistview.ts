import './list-widget';

export type { ScrollPosition } from './common/scroll-position';
export type {
  ContentHandler,
  ContentHost,
  ItemContext,
  ItemElement,
  ItemRenderer,
} from './content/content-handler';
export type { DndContext } from './engine/dnd-context';
export type { ListComponent } from './engine/engine-base';
export { _zqListView } from './engine/list-engine';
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
export { LIST_CLASSES, type ListClasses } from './style-classes';
