import { FOCUSABLE } from './tab-stops';
import { isMainPress, recentTouchEnd } from './user-input';

export interface DragSteps {
  /** Answers false for a press that is meant for something else, such as the browser's own drag. */
  canStart?(event: PointerEvent): boolean;
  start(event: PointerEvent): void;
  /** Gets the way from the press, in pixels. */
  move(x: number, y: number, event: PointerEvent): void;
  /**
   * Doesn't come for a drag that the owner's signal ends.
   * @param isCancelled whether the browser has taken the pointer away, as for scrolling, so that nothing was dropped
   */
  end(event: PointerEvent, isCancelled: boolean): void;
}

/** Pixels that a mouse or finger may tremble in a click. */
const TOLERANCE = 3;

/**
 * Follows drags that begin on an element, by mouse, pen or finger, until the signal ends it.
 *
 * The element captures the pointer, so what lies below that is found by `elementFromPoint`. A finger can drag only
 * where `touch-action` keeps the browser from scrolling.
 */
export function followDrags(element: HTMLElement, steps: DragSteps, signal: AbortSignal): void {
  element.addEventListener('pointerdown', (event) => startDrag(element, steps, event, signal), { signal });
}

/** Has taps on a handle for drags go to what it lies over: a finger makes these events only where it doesn't drag. */
export function passTapsOn(handle: HTMLElement): void {
  for (const type of ['mousedown', 'mouseup', 'click', 'dblclick'] as const)
    handle.addEventListener(type, (event) => {
      if (!recentTouchEnd(event.timeStamp)) return;
      event.stopPropagation();
      event.preventDefault();
      const elements = document.elementsFromPoint(event.clientX, event.clientY);
      const below = elements[elements.indexOf(handle) + 1];
      const isFree = below?.dispatchEvent(new MouseEvent(type, event));
      // Browsers give the focus only by a press from the user.
      if (isFree && type === 'mousedown')
        below.closest<HTMLElement>(FOCUSABLE)?.focus({ preventScroll: true });
    });
}

/** What people mark text in. */
const TEXT = ':read-write, [readonly], textarea:disabled, input:disabled:not([type=checkbox], [type=radio])';

/**
 * Whether a press or the browser's own drag is for words in a field or in an editable part of the page, not for what is
 * around them. A field that is draggable itself is a handle.
 */
export function isForText(target: Node): boolean {
  if ((target as HTMLElement).draggable) return false;
  const element = target instanceof Element ? target : target.parentElement;
  return element?.matches(TEXT) ?? false;
}

function startDrag(element: HTMLElement, steps: DragSteps, press: PointerEvent, owner: AbortSignal): void {
  if (!isMainPress(press) || !press.isPrimary || steps.canStart?.(press) === false) return;
  const listening = new AbortController();
  const { signal } = listening;
  // Safari forgets a signal of `AbortSignal.any` that nobody holds, and the drag would never end.
  owner.addEventListener('abort', () => listening.abort(), { signal });
  let isDragging = false;
  const isSame = ({ pointerId }: PointerEvent) => pointerId === press.pointerId;
  const end = (event: PointerEvent) => {
    if (!isSame(event)) return;
    listening.abort();
    if (isDragging) steps.end(event, event.type === 'pointercancel');
  };
  // On the document, so that nothing is lost when the element lags behind the pointer.
  document.addEventListener(
    'pointermove',
    (event) => {
      if (!isSame(event)) return;
      const [x, y] = [event.pageX - press.pageX, event.pageY - press.pageY];
      if (!isDragging && Math.hypot(x, y) < TOLERANCE) return;
      if (!isDragging) {
        isDragging = true;
        element.setPointerCapture(press.pointerId);
        steps.start(press);
      }
      steps.move(x, y, event);
    },
    { signal },
  );
  document.addEventListener('pointerup', end, { signal });
  document.addEventListener('pointercancel', end, { signal });
  document.addEventListener('dragstart', keepAway, { signal, capture: true });
  // Safari, which alone counts clicks here, would mark all text that the pointer comes over. A double click marks a word.
  if (press.detail === 1) document.addEventListener('selectstart', markNothing, { signal });
}

/** The browser's own drag, as of a picture or a draggable element, would end ours. */
function keepAway(event: DragEvent): void {
  event.preventDefault();
  event.stopPropagation();
}

function markNothing(event: Event): void {
  event.preventDefault();
  document.getSelection()?.removeAllRanges();
}
