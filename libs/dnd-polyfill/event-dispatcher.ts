import type { EmulatedDataTransfer } from './data-transfer';

export type DragEventName =
  'dragstart' | 'drag' | 'dragenter' | 'dragover' | 'dragleave' | 'drop' | 'dragend';

/** What a drag event takes over from the input behind it. Coordinates are pixels, as in mouse events. */
export interface InputProperties {
  clientX: number;
  clientY: number;
  screenX: number;
  screenY: number;
  altKey: boolean;
  ctrlKey: boolean;
  metaKey: boolean;
  shiftKey: boolean;
}

/** A drag event of this emulation, not of the browser. */
export interface PseudoDragEvent extends DragEvent {
  __isPseudo?: true;
}

export function getMouseEventProps(event: TouchEvent, touch: Touch): InputProperties {
  const { clientX, clientY, screenX, screenY } = touch;
  const { altKey, ctrlKey, metaKey, shiftKey } = event;
  return { clientX, clientY, screenX, screenY, altKey, ctrlKey, metaKey, shiftKey };
}

/** Gives false when a listener cancelled the event. */
export function dispatchDragEvent(
  name: DragEventName,
  target: Element,
  input: InputProperties,
  dataTransfer: EmulatedDataTransfer,
  relatedTarget: Element | null,
): boolean {
  const event = new DragEvent(name, {
    ...input,
    relatedTarget,
    view: window,
    bubbles: true,
    composed: true,
    cancelable: name !== 'dragleave' && name !== 'dragend',
  });
  // A drag event made by a script takes no other data transfer than the browser's own.
  Object.defineProperties(event, { dataTransfer: { value: dataTransfer }, __isPseudo: { value: true } });
  return target.dispatchEvent(event);
}
