import { DomUtils } from 'zqs/zqdomutils';

type TapCallback = (touchStart: Event, touchEnd: Event) => void;

/** Calls back for each short touch that doesn't move: scrolling and holding are no taps. */
export class SimpleTapRecognizer {
  /** Milliseconds after which a touch is a press. */
  static readonly _PRESSHOLDTHRESSHOLD = DomUtils.PRESS_HOLD_THRESHOLD;
  static readonly _TOUCHEVENTS = ['touchstart', 'touchmove', 'touchcancel', 'touchend'];

  readonly #listening = new AbortController();
  /** The start of the touch in progress, for as long as that may be a tap. */
  #touchStart?: Event;

  constructor(private readonly tapCallback: TapCallback) {
    const { signal } = this.#listening;
    for (const type of SimpleTapRecognizer._TOUCHEVENTS) {
      // Scrolling would have to wait for listeners that may cancel the other events.
      const passive = type !== 'touchend';
      const options = { capture: true, passive, signal };
      document.documentElement.addEventListener(type, (event) => this.#handleTouch(event), options);
    }
  }

  destroy(): void {
    this.#listening.abort();
  }

  #handleTouch(event: Event): void {
    const touchStart = this.#touchStart;
    this.#touchStart = event.type === 'touchstart' ? event : undefined;
    if (event.type !== 'touchend' || !touchStart) return;
    const duration = event.timeStamp - touchStart.timeStamp;
    if (duration < SimpleTapRecognizer._PRESSHOLDTHRESSHOLD) this.tapCallback(touchStart, event);
  }
}
