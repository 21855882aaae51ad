/** Drag and drop for the older tree, which hands itself over as the host. */
export type { DropDetails, DropPosition, TreeDndOptions } from './dnd-settings';
export {
  _ZQ_COLLAPSED,
  _ZQ_EXPANDED,
  _ZQ_SELECTED,
  _ZQ_TEMPNODE,
  TreeDndContext,
  type TreeDndHost,
} from './tree-dnd-context';
