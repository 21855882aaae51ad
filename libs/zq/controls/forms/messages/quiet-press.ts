import { DomUtils } from 'zqs/zqdomutils';
import { PressAndHold } from 'zqs/zqpressandhold';

/**
 * Calls back for a press and hold on an element, and swallows what the browser makes of its release: it would turn
 * the pressed box or follow the link.
 */
export class QuietPress {
  readonly #listening = new AbortController();
  readonly #press: PressAndHold;
  /** True from a hold until its click, or the next touch anywhere. */
  #isHeld = false;

  /** @param isWanted tells whether a touch of the element is one to wait for */
  constructor(
    element: HTMLElement,
    onHold: () => void,
    isWanted: (touchStart: TouchEvent) => boolean = () => true,
  ) {
    const { signal } = this.#listening;
    this.#press = new PressAndHold(element, (touchStart) => {
      if (!isWanted(touchStart)) return;
      this.#isHeld = true;
      const options = { capture: true, passive: true, once: true, signal };
      document.addEventListener('touchstart', this.#forget, options);
      onHold();
    });
    for (const type of ['change', 'click', 'contextmenu']) {
      element.addEventListener(type, this.#swallow, { capture: true, signal });
    }
  }

  stop(): void {
    this.#press.stop();
    this.#listening.abort();
  }

  readonly #forget = () => {
    this.#isHeld = false;
  };

  readonly #swallow = (event: Event) => {
    const isOfTouch = this.#press.isTouching || DomUtils.recentTouchEnd(event.timeStamp);
    if (!this.#isHeld || !isOfTouch) return;
    event.preventDefault();
    event.stopPropagation();
    // The change comes first.
    if (event.type === 'click') this.#isHeld = false;
  };
}
