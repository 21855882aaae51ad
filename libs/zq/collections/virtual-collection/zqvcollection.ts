/** What virtual-DOM collections stand on that read their rows while the user scrolls. */
export { FailureNotice } from './failure-notice';
export { ItemFocus } from './item-focus';
export { getItemKey, getKeyAttributes, toNodeKey } from './item-nodes';
export { PlaceKeeper } from './place-keeper';
export { haveSameSource, needRendering, SCROLL_POLICY_METADATA } from './reading-props';
export { divideRows, type RowChunk } from './row-chunks';
export { type ReadRow, RowReader, type RowReaderOwner } from './row-reader';
export { RowScroller, type RowScrollerOptions } from './row-scroller';
