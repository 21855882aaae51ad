/** By these the user takes something into his hands. */
const PRESSES = ['mousedown', 'touchstart'];
const OTHER_INPUT = ['keydown', 'keyup', 'focus', 'wheel', 'dragover'];
const RELEASES = ['pointerup', 'pointercancel'];

/** Hears of hands and keys on a drawing before all others do, also while an animation keeps those from listening. */
export class UserWatch {
  #isPressing = false;
  readonly #listening = new AbortController();

  /** @param onInput called before the input reaches what is drawn */
  constructor(container: HTMLElement, onInput: (event: Event) => void) {
    const options = { capture: true, passive: true, signal: this.#listening.signal };
    const press = (event: Event) => {
      this.#isPressing = true;
      onInput(event);
    };
    const release = () => {
      this.#isPressing = false;
    };
    for (const type of PRESSES) container.addEventListener(type, press, options);
    for (const type of OTHER_INPUT) container.addEventListener(type, onInput, options);
    for (const type of RELEASES) window.addEventListener(type, release, options);
  }

  /** Whether the user holds something in the drawing with the mouse or a finger. */
  isPressing(): boolean {
    return this.#isPressing;
  }

  stop(): void {
    this.#listening.abort();
  }
}
