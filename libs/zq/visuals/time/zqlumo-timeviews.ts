/** What views of time share: scrollbars, steps on the calendar, and how people move items by keys and at the edges. */
export { DragRecord } from './drag-record';
export { EdgePanning } from './edge-panning';
export {
  DRAG_SCALES,
  type DragCommand,
  type DragMode,
  KeyboardDrag,
  moveInterval,
  readDragCommand,
  readDragMode,
  resize,
} from './keyboard-drag';
export { placeScrollbar } from './scrollbars';
export { addSteps, getIntervalNumber, getIntervalStart } from './time-scales';
