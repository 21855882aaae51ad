/** What virtual-DOM collections stand on that read their rows while the user scrolls. */
export { divideRows, type RowChunk } from './row-chunks';
export { type ReadRow, RowReader, type RowReaderOwner } from './row-reader';
export { RowScroller, type RowScrollerOptions } from './row-scroller';
