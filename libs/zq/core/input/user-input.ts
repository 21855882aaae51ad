import { AgentUtils } from '../base/agent-utils';

/** Milliseconds after which a press counts as press and hold, in every gesture of the toolkit. */
export const PRESS_HOLD_THRESHOLD = 750;

/** Pixels along either axis that a finger may move while it taps or holds. */
export const PRESS_TOLERANCE = 10;

/** Browsers send the mouse events that they make up for a tap within about 300 ms of its end. */
const TOUCH_END_WINDOW = 500;
const TOUCH_START_WINDOW = PRESS_HOLD_THRESHOLD + 50;

// Times in milliseconds since the epoch.
let lastTouchStart = 0;
let lastTouchEnd = 0;
let lastInputWasPointer = false;

function listen(types: string[], note: () => void): void {
  for (const type of types) document.addEventListener(type, note, { capture: true, passive: true });
}
listen(['touchstart'], () => {
  lastTouchStart = Date.now();
});
listen(['touchend', 'touchcancel'], () => {
  lastTouchEnd = Date.now();
});
listen(['pointerdown'], () => {
  lastInputWasPointer = true;
});
listen(['keydown'], () => {
  lastInputWasPointer = false;
});

export function isTouchSupported(): boolean {
  return navigator.maxTouchPoints > 0;
}

function isWithin(window: number, since: number): boolean {
  const elapsed = Date.now() - since;
  // Negative once the device's clock was set back, and that may last.
  return elapsed >= 0 && elapsed < window;
}

/** Whether a touch ended so recently that mouse events may still follow it. */
export function recentTouchEnd(): boolean {
  return isWithin(TOUCH_END_WINDOW, lastTouchEnd);
}

/** Whether a touch started so recently that it may still be the press behind a mouse or focus event. */
export function recentTouchStart(): boolean {
  return isWithin(TOUCH_START_WINDOW, lastTouchStart);
}

/**
 * Tells the mouse events that a browser makes up after a touch from those of a mouse. All other events, touch
 * events among them, are real.
 */
export function isCompatibilityMouseEvent(event: { type: string }): boolean {
  return event.type.startsWith('mouse') && (recentTouchStart() || recentTouchEnd());
}

/** Whether the user last used a pointer, not the keyboard. */
export function recentPointer(): boolean {
  return lastInputWasPointer;
}

/** Whether the key that adds to a selection was held: Command on Apple's systems, else Control. */
export function isMetaKeyPressed(event: { ctrlKey?: boolean; metaKey?: boolean }): boolean {
  const { MAC, IOS } = AgentUtils.OS;
  const { os } = AgentUtils.getAgentInfo();
  return Boolean(os === MAC || os === IOS ? event.metaKey : event.ctrlKey);
}

/** Whether a pointer event happened on the page's scroll bars, which belong to the browser. */
export function isChromeEvent(event: { clientX?: number; clientY?: number }): boolean {
  const { clientWidth, clientHeight } = document.documentElement;
  return (event.clientX ?? 0) >= clientWidth || (event.clientY ?? 0) >= clientHeight;
}
