/**
 * The largest height, in pixels, that browsers scroll and draw without fault. Taller content is as high as this, and
 * moves along inside.
 */
export const MAXIMUM_HEIGHT = 8_000_000;

/**
 * Leads from where the browser has scrolled to, to the place in the content, and back. In a very tall grid the browser's
 * way is shorter than the content: small steps go on exactly, and long ones in proportion.
 */
export class ScrollSpace {
  #contentSize = 0;
  #viewSize = 0;
  #scrollOffset = 0;
  /** Pixels of the content that lie before the browser's own beginning. */
  #shift = 0;

  constructor(private readonly limit = MAXIMUM_HEIGHT) {}

  /** What the browser has to scroll, in pixels. */
  get size(): number {
    return Math.min(this.#contentSize, this.limit);
  }

  /** Subtracted from a place in the content, this gives the place in the page. */
  get shift(): number {
    return this.#shift;
  }

  /** Whether something of the content lies beyond what the browser can scroll. */
  get isShortened(): boolean {
    return this.#contentSize > this.limit;
  }

  setSizes(contentSize: number, viewSize: number): void {
    this.#contentSize = contentSize;
    this.#viewSize = viewSize;
    if (!this.isShortened) this.#shift = 0;
  }

  /** Takes in where the browser has scrolled to, and gives the place in the content. */
  follow(scrollOffset: number): number {
    const step = Math.abs(scrollOffset - this.#scrollOffset);
    this.#scrollOffset = scrollOffset;
    if (!this.isShortened) return scrollOffset;
    const [way, contentWay] = [this.size - this.#viewSize, this.#contentSize - this.#viewSize];
    const isAtEnd = scrollOffset <= 0 || scrollOffset >= way - 1;
    const place = scrollOffset + this.#shift;
    const isPossible = place >= 0 && place <= contentWay;
    if (isAtEnd || step > this.#viewSize || !isPossible) {
      this.#shift = Math.round((scrollOffset / way) * contentWay) - scrollOffset;
    }
    return scrollOffset + this.#shift;
  }

  /**
   * Where the browser has to scroll to for a place in the content. What is near keeps its place in the page, unless the
   * way is to be in proportion again, so that it doesn't end before the content does.
   */
  lead(place: number, isExact = false): number {
    if (!this.isShortened) {
      this.#scrollOffset = place;
      return place;
    }
    const [way, contentWay] = [this.size - this.#viewSize, this.#contentSize - this.#viewSize];
    const near = place - this.#shift;
    const isNear =
      !isExact && Math.abs(near - this.#scrollOffset) <= this.#viewSize && near > 0 && near < way - 1;
    this.#scrollOffset = isNear ? near : Math.round((place / contentWay) * way);
    this.#shift = place - this.#scrollOffset;
    return this.#scrollOffset;
  }
}
