/** What views of time share whose items people can move: dragging by keys, at the edges, and the way back. */
export { DragRecord } from './drag-record';
export { EdgePanning } from './edge-panning';
export {
  DRAG_SCALES,
  type DragCommand,
  KeyboardDrag,
  type KeyboardDragMode,
  moveInterval,
  readDragCommand,
  readDragMode,
  resize,
} from './keyboard-drag';
export { placeScrollbar } from './scrollbars';
