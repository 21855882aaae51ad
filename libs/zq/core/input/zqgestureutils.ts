import { isCompatibilityMouseEvent, recentTouchEnd } from './user-input';
import { PressAndHold } from './zqpressandhold';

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

/** The events for which a menu has opened. One that lies further out must not open as well. */
const answeredEvents = new WeakSet<Event>();

/** Detects the context-menu gestures on one element until it is stopped. */
class ContextMenuDetection {
  readonly #listening = new AbortController();
  readonly #press: PressAndHold;
  /** True from a press and hold that launched the menu until its click, or the next press anywhere. */
  #launchedByHold = false;

  constructor(
    private readonly root: HTMLElement,
    private readonly callback: ContextMenuCallback,
  ) {
    root.classList.add(LAUNCHER_CLASS);
    const made = ['mousedown', 'click', 'contextmenu'];
    this.#listen(made, (event) => this.#dropEventOfHold(event), { capture: true });
    this.#listen(['contextmenu', 'keydown'], (event) => this.#handleMenuEvent(event));
    this.#press = new PressAndHold(root, (touchStart) => this.#handleHold(touchStart));
  }

  stop(): void {
    this.#listening.abort();
    this.#press.stop();
    this.root.classList.remove(LAUNCHER_CLASS);
  }

  #listen(types: string[], listener: (event: Event) => void, options?: AddEventListenerOptions): void {
    const { signal } = this.#listening;
    for (const type of types) this.root.addEventListener(type, listener, { ...options, signal });
  }

  /**
   * Browsers may end a press and hold with a click or a context-menu event, but it has launched already. The press of
   * that click would take the focus from the menu, which then closes.
   */
  #dropEventOfHold(event: Event): void {
    if (!this.#launchedByHold || !(this.#press.isTouching || recentTouchEnd(event.timeStamp))) return;
    event.preventDefault();
    event.stopPropagation();
    if (event.type === 'click') this.#launchedByHold = false;
  }

  #handleMenuEvent(event: Event): void {
    if (event instanceof KeyboardEvent) {
      if (event.key === 'F10' && event.shiftKey) this.#launch(event, 'keyboard');
      return;
    }
    const gesture = this.#press.isTouching ? 'touch' : 'mouse';
    // The browser has detected the long press itself: the timer must not launch the menu again.
    this.#press.cancel();
    this.#launch(event, gesture);
  }

  #launch(event: Event, gesture: ContextMenuGesture): void {
    if (answeredEvents.has(event)) return;
    this.callback(event, gesture);
    if (event.defaultPrevented) answeredEvents.add(event);
  }

  readonly #endHold = (event: Event) => {
    if (!isCompatibilityMouseEvent(event)) this.#launchedByHold = false;
  };

  #handleHold(touchStart: TouchEvent): void {
    this.#launchedByHold = true;
    // A press on a label outside of the root can also end in a click in it.
    const options = { capture: true, passive: true, signal: this.#listening.signal };
    for (const type of ['touchstart', 'mousedown']) document.addEventListener(type, this.#endHold, options);
    this.#launch(touchStart, 'touch');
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
