/** What virtual-DOM collections stand on that read their rows while the user scrolls. */
export { CollectionReading } from './collection-reading';
export { FailureNotice } from './failure-notice';
export { ItemFocus } from './item-focus';
export { getItemKey, getKeyAttributes, toNodeKey } from './item-nodes';
export type { ItemPosition } from './place-keeper';
export { SCROLL_POLICY_METADATA } from './reading-props';
export { divideRows, type RowChunk } from './row-chunks';
export { type ReadRow, RowReader, type RowReaderOwner } from './row-reader';
