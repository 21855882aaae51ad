/** What pages say of things that can be dragged out of a collection. */
export const DRAG_METADATA = {
  type: 'object',
  properties: {
    dataTypes: { type: 'string|Array<string>' },
    dragStart: { type: 'function' },
    drag: { type: 'function' },
    dragEnd: { type: 'function' },
  },
} as const;

/** What pages say of things that can be dropped into one. */
export const DROP_METADATA = {
  type: 'object',
  properties: {
    dataTypes: { type: 'string|Array<string>' },
    dragEnter: { type: 'function' },
    dragOver: { type: 'function' },
    dragLeave: { type: 'function' },
    drop: { type: 'function' },
  },
} as const;
