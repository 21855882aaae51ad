import { DomUtils } from 'zqs/zqdomutils';

/** By these the user takes something into his hands. */
const PRESSES = ['mousedown', 'touchstart'];
const OTHER_INPUT = ['keydown', 'keyup', 'focus', 'wheel', 'dragover'];
const RELEASES = ['pointerup', 'pointercancel'];

/** Hears of hands and keys on a drawing before all others do. */
export class UserWatch {
  #press: AbortController | null = null;
  #isKeyDown = false;
  readonly #listening = new AbortController();

  /** @param onInput called before the input reaches what is drawn */
  constructor(container: HTMLElement, onInput: (event: Event) => void) {
    const options = { capture: true, passive: true, signal: this.#listening.signal };
    const hear = (event: Event) => {
      if (this.#isEcho(event)) return;
      if (PRESSES.includes(event.type)) this.#followPress();
      onInput(event);
    };
    for (const type of [...PRESSES, ...OTHER_INPUT]) container.addEventListener(type, hear, options);
  }

  /** Whether the user holds something in the drawing with the mouse or a finger. */
  isPressing(): boolean {
    return this.#press !== null;
  }

  stop(): void {
    this.#release();
    this.#listening.abort();
  }

  /** The window hears of a release wherever it is. It would keep drawings that have left the page if it always listened. */
  #followPress(): void {
    this.#press ??= new AbortController();
    const options = { capture: true, signal: this.#press.signal };
    for (const type of RELEASES) window.addEventListener(type, this.#release, options);
  }

  readonly #release = (): void => {
    this.#press?.abort();
    this.#press = null;
  };

  /**
   * Whether an event only follows from what the user has done before: he lets go of a key, or a browser makes up a press
   * after a touch. That must not end an animation which the key or the touch has begun.
   */
  #isEcho({ type, timeStamp }: Event): boolean {
    const wasKeyDown = this.#isKeyDown;
    if (type === 'keydown') this.#isKeyDown = true;
    if (type === 'keyup' || type === 'focus') this.#isKeyDown = false;
    if (type === 'keyup') return wasKeyDown;
    return (type === 'mousedown' || type === 'focus') && DomUtils.recentTouchEnd(timeStamp);
  }
}
