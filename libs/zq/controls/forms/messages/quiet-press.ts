import { PressAndHold } from 'zqs/zqpressandhold';

/** Milliseconds after the end of a touch in which its click has come, if it comes at all. */
const CLICK_DELAY = 50;

/**
 * Calls back for a press and hold on an element, and swallows what the browser makes of its release: it would turn
 * the pressed box or follow the link.
 */
export class QuietPress {
  readonly #listening = new AbortController();
  readonly #press: PressAndHold;
  #isHeld = false;

  /** @param isWanted tells whether a touch of the element is one to wait for */
  constructor(
    element: HTMLElement,
    onHold: () => void,
    isWanted: (touchStart: TouchEvent) => boolean = () => true,
  ) {
    this.#press = new PressAndHold(element, (touchStart) => {
      if (!isWanted(touchStart)) return;
      this.#isHeld = true;
      onHold();
    });
    const { signal } = this.#listening;
    for (const type of ['change', 'click', 'contextmenu']) {
      element.addEventListener(type, this.#swallow, { capture: true, signal });
    }
    for (const type of ['touchend', 'touchcancel'])
      element.addEventListener(type, this.#endTouch, { signal });
  }

  stop(): void {
    this.#press.stop();
    this.#listening.abort();
  }

  readonly #swallow = (event: Event) => {
    if (!this.#isHeld) return;
    event.preventDefault();
    event.stopPropagation();
    // The change comes first.
    if (event.type === 'click') this.#isHeld = false;
  };

  readonly #endTouch = () => {
    if (this.#isHeld) setTimeout(() => (this.#isHeld = false), CLICK_DELAY);
  };
}
