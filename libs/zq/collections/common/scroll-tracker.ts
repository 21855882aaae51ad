/** Where the scroll events of an element arrive. */
export function getScrollEventTarget(scroller: HTMLElement): HTMLElement | Window {
  return scroller === document.documentElement ? window : scroller;
}

/** Tells once a frame that the user has scrolled, and scrolls without telling. */
export class ScrollTracker {
  readonly #listening = new AbortController();
  #frame?: number;
  /** Ends the busy state of a scroll that is still to happen. */
  #endOwnScroll?: () => void;

  /** @param report gets the event that led to it */
  constructor(
    private readonly scroller: HTMLElement,
    private readonly report: (event: Event) => void,
  ) {
    const { signal } = this.#listening;
    const listener = (event: Event) => this.#handleScroll(event);
    getScrollEventTarget(scroller).addEventListener('scroll', listener, { passive: true, signal });
  }

  /**
   * @param y pixels from the top
   * @param startTask keeps the page busy until the scroll has happened
   */
  scrollTo(y: number, startTask: () => () => void): void {
    this.scroll(() => {
      this.scroller.scrollTop = y;
    }, startTask);
  }

  /** The same for what scrolls in any direction. */
  scroll(move: () => void, startTask: () => () => void): void {
    const { scrollTop, scrollLeft } = this.scroller;
    move();
    const isSame = this.scroller.scrollTop === scrollTop && this.scroller.scrollLeft === scrollLeft;
    if (isSame || this.#endOwnScroll) return;
    this.#endOwnScroll = startTask();
    // Its event comes before the next frame, or not at all: other rows may have moved the scroller forth and back.
    requestAnimationFrame(() => this.#finishOwnScroll());
  }

  stop(): void {
    this.#listening.abort();
    if (this.#frame !== undefined) cancelAnimationFrame(this.#frame);
    this.#finishOwnScroll();
  }

  #handleScroll(event: Event): void {
    if (this.#endOwnScroll) return;
    this.#frame ??= requestAnimationFrame(() => {
      this.#frame = undefined;
      this.report(event);
    });
  }

  #finishOwnScroll(): void {
    this.#endOwnScroll?.();
    this.#endOwnScroll = undefined;
  }
}
