/** For parts of a field that are pressed while the text keeps the focus. */
export const KEEP_FOCUS = { onMouseDown: (event: MouseEvent) => event.preventDefault() };
