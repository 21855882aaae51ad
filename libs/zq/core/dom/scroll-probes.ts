import { _ResizeTracker } from './resize-tracker';

/** How often a scroll position is set again that the browser lost without a change of size. */
const SCROLL_RETRIES = 2;

function createProbe(): HTMLElement {
  const probe = document.createElement('div');
  probe.className = 'zq-resize-probe';
  probe.ariaHidden = 'true';
  probe.append(document.createElement('div'));
  return probe;
}

/**
 * Detects a change of size through two hidden probes that fill the element and are scrolled to their ends:
 * growth takes the scroll position of the one away, shrinking that of the other. Listeners run in an animation frame
 * after the scroll event, so they may change the page freely.
 */
export class ScrollProbeTracker extends _ResizeTracker {
  readonly #expansionProbe = createProbe();
  readonly #contractionProbe = createProbe();
  /** The size for which the probes were last adjusted; -1 while they never were. */
  #width = -1;
  #height = -1;
  #retriesLeft = SCROLL_RETRIES;
  #madeRelative = false;

  constructor(element: HTMLElement) {
    super(element);
    const content = this.#contractionProbe.firstElementChild as HTMLElement;
    // Content without an area wouldn't scroll, and elements without a height can still become narrower.
    content.style.cssText = 'width: 200%; height: 200%; min-width: 1px; min-height: 1px';
    for (const probe of [this.#expansionProbe, this.#contractionProbe]) {
      probe.addEventListener('scroll', this._handleScroll);
    }
    this.#expansionProbe.addEventListener('animationstart', this.#handleRendered);
    // Elements of the toolkit may lead what is added to their content, which has another size.
    Element.prototype.append.call(element, this.#expansionProbe, this.#contractionProbe);
    this._checkSize(false);
  }

  override stop(): void {
    super.stop();
    this.#expansionProbe.remove();
    this.#contractionProbe.remove();
    if (this.#madeRelative) this.element.style.position = '';
  }

  /** Puts the probes into the position from which any change of this size scrolls them. */
  _adjust(width: number, height: number): void {
    this.#width = width;
    this.#height = height;
    const probe = this.#expansionProbe;
    const content = probe.firstElementChild as HTMLElement;
    // Zoomed out, a scroll position of few pixels can become 0; five are enough down to a zoom of 20 %.
    for (let delta = 1; delta <= 5; delta++) {
      content.style.width = `${width + delta}px`;
      content.style.height = `${height + delta}px`;
      probe.scrollTo(delta, delta);
      if (probe.scrollLeft && probe.scrollTop) break;
    }
    this.#contractionProbe.scrollTo(width, height);
  }

  /** Adjusts the probes when the size has changed, and tells whether it has. */
  _checkSize(notify: boolean): boolean {
    const { offsetParent } = this.#expansionProbe;
    if (!offsetParent) return false;
    if (offsetParent !== this.element) {
      // The probes fill the nearest positioned element, which must be the tracked one.
      this.element.style.position = 'relative';
      this.#madeRelative = true;
    }
    const { offsetWidth, offsetHeight } = this.#expansionProbe;
    if (offsetWidth === this.#width && offsetHeight === this.#height) return false;
    this.#retriesLeft = SCROLL_RETRIES;
    this._adjust(offsetWidth, offsetHeight);
    if (notify) this._notifyListeners(true);
    return true;
  }

  readonly _handleScroll = (event: Event): void => {
    event.stopPropagation();
    if (this._checkSize(true) || this.#retriesLeft === 0) return;
    const { offsetParent, scrollLeft, scrollTop } = this.#expansionProbe;
    if (!offsetParent || (scrollLeft && scrollTop)) return;
    this.#retriesLeft--;
    this._adjust(this.#width, this.#height);
  };

  /** Elements that are attached, moved or shown come without scroll positions, and no scroll event tells. */
  readonly #handleRendered = (event: Event): void => {
    this.#retriesLeft = SCROLL_RETRIES;
    this._handleScroll(event);
  };
}
