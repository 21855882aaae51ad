import { PRESS_HOLD_THRESHOLD, PRESS_TOLERANCE } from './user-input';

export { PRESS_HOLD_THRESHOLD, PRESS_TOLERANCE };

/** Calls back when one finger holds still on an element, until it is stopped. */
export class PressAndHold {
  readonly #listening = new AbortController();
  /** Where the touch in progress started, in page coordinates. */
  #start?: { pageX: number; pageY: number };
  #timer?: ReturnType<typeof setTimeout>;

  /** @param onHold gets the "touchstart" of the finger, which can still be cancelled */
  constructor(
    private readonly element: HTMLElement,
    private readonly onHold: (touchStart: TouchEvent) => void,
  ) {
    // Browsers send events that can't be cancelled when every listener is passive.
    this.#listen('touchstart', (event) => this.#handleStart(event), { passive: false });
    // Whatever else follows the finger may keep these from getting up here.
    this.#listen('touchmove', (event) => this.#handleMove(event), { capture: true, passive: true });
    this.#listen('touchend', () => this.#endTouch(), { capture: true });
    this.#listen('touchcancel', () => this.#endTouch(), { capture: true });
  }

  /** Whether a finger is on the element and hasn't moved away. */
  get isTouching(): boolean {
    return this.#start !== undefined;
  }

  /** Ends the hold in progress without a call, since something else has answered it. */
  cancel(): void {
    clearTimeout(this.#timer);
  }

  stop(): void {
    this.#listening.abort();
    this.#endTouch();
  }

  #listen<T extends 'touchstart' | 'touchmove' | 'touchend' | 'touchcancel'>(
    type: T,
    listener: (event: TouchEvent) => void,
    options?: AddEventListenerOptions,
  ): void {
    this.element.addEventListener(type, listener, { ...options, signal: this.#listening.signal });
  }

  #handleStart(event: TouchEvent): void {
    this.cancel();
    if (event.touches.length !== 1) return;
    // Copied, since web views may keep one touch object up to date while the finger moves.
    const [{ pageX, pageY }] = event.touches;
    this.#start = { pageX, pageY };
    this.#timer = setTimeout(() => this.onHold(event), PRESS_HOLD_THRESHOLD);
  }

  #handleMove({ touches: [touch] }: TouchEvent): void {
    if (!this.#start) return;
    const { pageX, pageY } = this.#start;
    const distance = Math.max(Math.abs(touch.pageX - pageX), Math.abs(touch.pageY - pageY));
    if (distance > PRESS_TOLERANCE) this.#endTouch();
  }

  #endTouch(): void {
    this.#start = undefined;
    this.cancel();
  }
}
