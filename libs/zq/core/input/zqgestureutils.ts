import { isCompatibilityMouseEvent, PRESS_HOLD_THRESHOLD, recentTouchEnd } from './user-input';

/** How the user asked for a context menu: right click, press and hold, or Shift+F10. */
export type ContextMenuGesture = 'mouse' | 'touch' | 'keyboard';

/**
 * Cancels the event when it has opened a menu, so that no other one opens.
 * @param event the native event that completed the gesture; for press and hold the "touchstart"
 */
export type ContextMenuCallback = (event: Event, gesture: ContextMenuGesture) => void;

/** Where a context menu opens: at the pointer or, for the keyboard, below its launcher. */
export function getContextMenuPosition<L>(event: Event, gesture: ContextMenuGesture, launcher: L) {
  const of = gesture === 'keyboard' ? launcher : event;
  return { my: 'start top', at: 'start bottom', of, collision: 'flipfit' };
}

const LAUNCHER_CLASS = 'zq-menu-context-menu-launcher';

/** Pixels along either axis that a finger may move while it holds. */
const PRESS_TOLERANCE = 10;

/** The events for which a menu has opened. One that lies further out must not open as well. */
const answeredEvents = new WeakSet<Event>();

/** Detects the context-menu gestures on one element until it is stopped. */
class ContextMenuDetection {
  readonly #listening = new AbortController();
  /** Where the touch in progress started, in page coordinates. */
  #touchStart?: { pageX: number; pageY: number };
  #pressTimer?: ReturnType<typeof setTimeout>;
  /** True from a press and hold that launched the menu until the next press. */
  #launchedByHold = false;

  constructor(
    private readonly root: HTMLElement,
    private readonly callback: ContextMenuCallback,
  ) {
    root.classList.add(LAUNCHER_CLASS);
    this.#listen(['click', 'contextmenu'], (event) => this.#dropEventOfHold(event), { capture: true });
    this.#listen(['contextmenu', 'keydown'], (event) => this.#handleMenuEvent(event));
    this.#listen(['touchstart', 'mousedown'], (event) => this.#handlePress(event));
    this.#listen(['touchmove'], (event) => this.#handleMove(event as TouchEvent), { passive: true });
    this.#listen(['touchend', 'touchcancel'], () => this.#endTouch());
  }

  stop(): void {
    this.#listening.abort();
    clearTimeout(this.#pressTimer);
    this.root.classList.remove(LAUNCHER_CLASS);
  }

  #listen(types: string[], listener: (event: Event) => void, options?: AddEventListenerOptions): void {
    const { signal } = this.#listening;
    for (const type of types) this.root.addEventListener(type, listener, { ...options, signal });
  }

  /** Browsers may end a press and hold with a click or a context-menu event, but it has launched already. */
  #dropEventOfHold(event: Event): void {
    if (!this.#launchedByHold || !(this.#touchStart || recentTouchEnd())) return;
    event.preventDefault();
    event.stopPropagation();
  }

  #handleMenuEvent(event: Event): void {
    if (event instanceof KeyboardEvent) {
      if (event.key === 'F10' && event.shiftKey) this.#launch(event, 'keyboard');
      return;
    }
    const gesture = this.#touchStart ? 'touch' : 'mouse';
    // The browser has detected the long press itself: the timer must not launch the menu again.
    clearTimeout(this.#pressTimer);
    this.#launch(event, gesture);
  }

  #launch(event: Event, gesture: ContextMenuGesture): void {
    if (answeredEvents.has(event)) return;
    this.callback(event, gesture);
    if (event.defaultPrevented) answeredEvents.add(event);
  }

  #handlePress(event: Event): void {
    if (isCompatibilityMouseEvent(event)) return;
    this.#launchedByHold = false;
    clearTimeout(this.#pressTimer);
    const { touches } = event as TouchEvent;
    if (touches?.length !== 1) return;
    // Copied, since web views may keep one touch object up to date while the finger moves.
    const [{ pageX, pageY }] = touches;
    this.#touchStart = { pageX, pageY };
    this.#pressTimer = setTimeout(() => {
      this.#launchedByHold = true;
      this.#launch(event, 'touch');
    }, PRESS_HOLD_THRESHOLD);
  }

  #handleMove({ touches: [touch] }: TouchEvent): void {
    if (!this.#touchStart) return;
    const { pageX, pageY } = this.#touchStart;
    const distance = Math.max(Math.abs(touch.pageX - pageX), Math.abs(touch.pageY - pageY));
    if (distance > PRESS_TOLERANCE) this.#endTouch();
  }

  #endTouch(): void {
    this.#touchStart = undefined;
    clearTimeout(this.#pressTimer);
  }
}

const detections = new WeakMap<HTMLElement, ContextMenuDetection>();

export const GestureUtils = {
  /** Calls back for each context-menu gesture on the element, until it is stopped. */
  startDetectContextMenuGesture(root: HTMLElement, callback: ContextMenuCallback): void {
    GestureUtils.stopDetectContextMenuGesture(root);
    detections.set(root, new ContextMenuDetection(root, callback));
  },

  stopDetectContextMenuGesture(root: HTMLElement): void {
    detections.get(root)?.stop();
    detections.delete(root);
  },
};
