import {
  DomEventFactory,
  type LumoMouseEvent,
  type LumoTouch,
  type LumoTouchEvent,
} from '../events/event-wrappers';
import type { Displayable } from './displayable';
import { findDisplayable } from './element-owner';

export type DragEvent = LumoMouseEvent | LumoTouchEvent;

const MOUSE_TYPES = { move: ['mousemove'], end: ['mouseup'] };
const TOUCH_TYPES = { move: ['touchmove'], end: ['touchend', 'touchcancel'] };

/**
 * Follows what is dragged from a displayable, wherever the pointer goes.
 * @param onStart tells whether a drag begins; only then the others are called
 * @param receiver what all are called on
 * @returns a function that ends the listening
 */
function addDragListeners(
  displayable: Displayable,
  onStart: (event: DragEvent) => boolean,
  onMove: (event: DragEvent) => void,
  onEnd: (event: DragEvent) => void,
  receiver: unknown,
): () => void {
  let drag: AbortController | null = null;
  const wrap = (event: Event) => DomEventFactory.newEvent(event, displayable.getCtx()) as DragEvent;
  const move = (event: Event) => onMove.call(receiver, wrap(event));
  const end = (event: Event) => {
    drag?.abort();
    drag = null;
    onEnd.call(receiver, wrap(event));
  };
  const start = (event: DragEvent) => {
    if (!onStart.call(receiver, event)) return;
    drag ??= new AbortController();
    const { type, target } = event.getNativeEvent();
    const isTouch = type === 'touchstart';
    // A finger's events go to where it came down, also when that was drawn anew and is no longer on the page.
    const source = isTouch ? (target as EventTarget) : document;
    const types = isTouch ? TOUCH_TYPES : MOUSE_TYPES;
    const options = { signal: drag.signal, passive: false };
    for (const moveType of types.move) source.addEventListener(moveType, move, options);
    for (const endType of types.end) source.addEventListener(endType, end, options);
  };
  displayable.addEvtListener('mousedown', start);
  displayable.addEvtListener('touchstart', start, { passive: false });
  return () => {
    drag?.abort();
    displayable.removeEvtListener('mousedown', start);
    displayable.removeEvtListener('touchstart', start);
  };
}

/** Lets pointer events pass through an element and all that is in it. */
function disableMouseEvents(element: Node): void {
  if ('style' in element) (element as SVGElement).style.pointerEvents = 'none';
  element.childNodes.forEach(disableMouseEvents);
}

/** The displayable under a finger now; the target of its events stays where it came down. */
function elementFromTouch({ clientX, clientY }: Pick<LumoTouch, 'clientX' | 'clientY'>): Displayable | null {
  return findDisplayable(document.elementFromPoint(clientX, clientY));
}

export const SvgDocumentUtils = { addDragListeners, disableMouseEvents, elementFromTouch };
