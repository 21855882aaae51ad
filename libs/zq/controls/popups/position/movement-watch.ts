import { SURROGATE_ATTR } from 'zqs/zqattributes';
import { watchPlace } from './place-watch';

/** Tells when elements may have moved in the page: when something scrolls, the window changes size, or one has moved. */
export class MovementWatch {
  readonly #listening = new AbortController();
  #timer?: ReturnType<typeof setTimeout>;
  #frame = 0;

  /**
   * @param callback runs in an animation frame, once for all that has moved since the last one
   * @param delay milliseconds that a burst of events is gathered before that
   */
  constructor(
    private readonly callback: () => void,
    private readonly delay: number,
  ) {
    const options = { capture: true, passive: true, signal: this.#listening.signal };
    document.addEventListener('scroll', (event) => this.#handleScroll(event), options);
    window.addEventListener('resize', () => this.#schedule(), options);
  }

  /** Also tells when this element is pushed away by others. Gives what ends that. */
  follow(element: Element): () => void {
    return watchPlace(element, () => this.#schedule());
  }

  stop(): void {
    this.#listening.abort();
    clearTimeout(this.#timer);
    cancelAnimationFrame(this.#frame);
  }

  #handleScroll({ target }: Event): void {
    // A list that scrolls inside a popup moves nothing that popups stand at, unless one was opened from there.
    const layer = target instanceof Element ? target.closest(`[${SURROGATE_ATTR}]`) : null;
    if (!layer || layer.querySelector(`:scope > [${SURROGATE_ATTR}]`)) this.#schedule();
  }

  #schedule(): void {
    this.#timer ??= setTimeout(() => {
      this.#timer = undefined;
      this.#frame = requestAnimationFrame(this.callback);
    }, this.delay);
  }
}
