import { AgentUtils } from '../base/agent-utils';
import './drag-leave';
import './lost-mouse';
import './lost-press';
import './trackpad-pinch';

/** Milliseconds after which a press counts as press and hold, in every gesture of the toolkit. */
export const PRESS_HOLD_THRESHOLD = 750;

/** Pixels along either axis that a finger may move while it taps or holds. */
export const PRESS_TOLERANCE = 10;

/** Browsers send the mouse events that they make up for a tap within about 300 ms of its end. */
const TOUCH_END_WINDOW = 500;
const TOUCH_START_WINDOW = PRESS_HOLD_THRESHOLD + 50;

// When the page last heard of them, in milliseconds since it was opened.
let lastTouchStart = Number.NEGATIVE_INFINITY;
let lastTouchEnd = Number.NEGATIVE_INFINITY;
let lastInputWasPointer = false;

function listen(types: string[], note: (event: Event) => void): void {
  for (const type of types) document.addEventListener(type, note, { capture: true, passive: true });
}
const TOUCH_ENDS = ['touchend', 'touchcancel'];
const noteTouchEnd = () => {
  lastTouchEnd = performance.now();
};
listen(['touchstart'], ({ target }) => {
  lastTouchStart = performance.now();
  // What is drawn anew under a finger takes the end of the touch along, out of the document.
  for (const type of TOUCH_ENDS) target?.addEventListener(type, noteTouchEnd, { passive: true, once: true });
});
listen(TOUCH_ENDS, noteTouchEnd);
listen(['pointerdown'], () => {
  lastInputWasPointer = true;
});
listen(['keydown'], () => {
  lastInputWasPointer = false;
});

export function isTouchSupported(): boolean {
  return navigator.maxTouchPoints > 0;
}

/**
 * Whether a touch ended so recently that mouse events may still follow it.
 * @param time the `timeStamp` of an event that may be one of them, since a busy page hears of them late
 */
export function recentTouchEnd(time = performance.now()): boolean {
  return time - lastTouchEnd < TOUCH_END_WINDOW;
}

/**
 * Whether a touch started so recently that it may still be the press behind a mouse or focus event.
 * @param time the `timeStamp` of that event
 */
export function recentTouchStart(time = performance.now()): boolean {
  return time - lastTouchStart < TOUCH_START_WINDOW;
}

/**
 * Tells the mouse events that a browser makes up after a touch from those of a mouse. All other events, touch
 * events among them, are real.
 */
export function isCompatibilityMouseEvent({ type, timeStamp }: Pick<Event, 'type' | 'timeStamp'>): boolean {
  return type.startsWith('mouse') && (recentTouchStart(timeStamp) || recentTouchEnd(timeStamp));
}

/** Whether the user last used a pointer, not the keyboard. */
export function recentPointer(): boolean {
  return lastInputWasPointer;
}

function isByApple(): boolean {
  const { MAC, IOS } = AgentUtils.OS;
  const { os } = AgentUtils.getAgentInfo();
  return os === MAC || os === IOS;
}

/** Whether the key that adds to a selection was held: Command on Apple's systems, else Control. */
export function isMetaKeyPressed(event: { ctrlKey?: boolean; metaKey?: boolean }): boolean {
  return Boolean(isByApple() ? event.metaKey : event.ctrlKey);
}

/** Whether a press is by the main button, and not for the context menu, which Control opens by it on Apple's systems. */
export function isMainPress({ button, ctrlKey }: MouseEvent): boolean {
  return button === 0 && !(ctrlKey && isByApple());
}

/** Whether a pointer event happened on the page's scroll bars, which belong to the browser. */
export function isChromeEvent(event: { clientX?: number; clientY?: number }): boolean {
  const { clientWidth, clientHeight } = document.documentElement;
  return (event.clientX ?? 0) >= clientWidth || (event.clientY ?? 0) >= clientHeight;
}
