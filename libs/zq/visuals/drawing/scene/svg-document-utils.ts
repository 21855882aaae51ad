import { PRESS_TOLERANCE } from 'zqs/zqpressandhold';
import {
  DomEventFactory,
  LumoMouseEvent,
  type LumoTouch,
  type LumoTouchEvent,
} from '../events/event-wrappers';
import { takeEvent } from '../input/event-info';
import type { Displayable } from './displayable';
import { findDisplayable } from './element-owner';

export type DragEvent = LumoMouseEvent | LumoTouchEvent;

const MOUSE_TYPES = { move: ['mousemove'], end: ['mouseup'] };
const TOUCH_TYPES = { move: ['touchmove'], end: ['touchend', 'touchcancel'] };

/** How far the mouse slips in a click, in pixels. Where clicks mean something too, that must not be a drag. */
const CLICK_SLIP = 3;

type Place = Pick<MouseEvent, 'pageX' | 'pageY'>;

/** A hand is never quite still when it clicks. */
export function isNear(from: Place, to: Place, tolerance = PRESS_TOLERANCE): boolean {
  return Math.hypot(to.pageX - from.pageX, to.pageY - from.pageY) <= tolerance;
}

/** Browsers take a drag that ends on the thing it began on for a click. No component must follow that. */
export function takeNextClick(taker: object): void {
  const take = (event: MouseEvent) => takeEvent(new LumoMouseEvent(event), taker);
  const listening = new AbortController();
  const options = { capture: true, once: true, signal: listening.signal };
  window.addEventListener('click', take, options);
  // It comes at once or not at all. A busy page may hear of another press before it gets to this.
  const end = () => listening.abort();
  window.addEventListener('mousedown', end, options);
  setTimeout(end);
}

/**
 * Follows what is dragged from a displayable, wherever the pointer goes.
 * @param onStart tells whether a drag begins; only then the others are called
 * @param receiver what all are called on
 * @param slip pixels by which the mouse may move before a press becomes a drag. From then on, every move counts.
 * @returns a function that ends the listening
 */
function addDragListeners(
  displayable: Displayable,
  onStart: (event: DragEvent) => boolean,
  onMove: (event: DragEvent) => void,
  onEnd: (event: DragEvent) => void,
  receiver: unknown,
  slip = 0,
): () => void {
  let drag: AbortController | null = null;
  let from: Place = { pageX: 0, pageY: 0 };
  let isSlip = false;
  const wrap = (event: Event) => DomEventFactory.newEvent(event, displayable.getCtx()) as DragEvent;
  const move = (event: Event) => {
    isSlip &&= event instanceof MouseEvent && isNear(from, event, slip);
    if (!isSlip) onMove.call(receiver, wrap(event));
  };
  const end = (event: Event) => {
    drag?.abort();
    drag = null;
    if (event instanceof MouseEvent && event.type === 'mouseup' && !isNear(from, event)) {
      takeNextClick(displayable);
    }
    onEnd.call(receiver, wrap(event));
  };
  const start = (event: DragEvent) => {
    if (!onStart.call(receiver, event)) return;
    drag ??= new AbortController();
    if ('pageX' in event) from = event;
    isSlip = slip > 0;
    const { type, target } = event.getNativeEvent();
    const isTouch = type === 'touchstart';
    // A finger's events go to where it came down, also when that was drawn anew and is no longer on the page.
    const source = isTouch ? (target as EventTarget) : document;
    const types = isTouch ? TOUCH_TYPES : MOUSE_TYPES;
    const options = { signal: drag.signal, passive: false };
    for (const moveType of types.move) source.addEventListener(moveType, move, options);
    for (const endType of types.end) source.addEventListener(endType, end, options);
    // The page doesn't hear of a button that is let go outside of its window, but then of the next press.
    if (!isTouch) document.addEventListener('mousedown', end, { ...options, capture: true });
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

export const SvgDocumentUtils = { CLICK_SLIP, addDragListeners, disableMouseEvents, elementFromTouch };
