import { DomUtils } from 'zqs/zqdomutils';
import { skipScroller } from 'zqs/zqkeyboardfocus-utils';
import { getPressedKey } from 'zqs/zqpressedkey';
import {
  type BeltView,
  type Extent,
  getMaxScroll,
  getNextScroll,
  getPreviousScroll,
  getWheelDistance,
  isAtEnd,
  isAtStart,
  toPosition,
  toScroll,
} from './belt-arithmetic';

export interface BeltOptions {
  isHorizontal: boolean;
  /** What lies on the belt. */
  content: Node[];
  /** The arrows, which lie over the ends of the belt. */
  previousButton: HTMLElement;
  nextButton: HTMLElement;
  /** What has the items as its children; by default all that the content is in. */
  findItemParent(): Element | null;
  /** Told of each new position. */
  setScrollPosition(position: number): void;
  /** Gives the function that ends the busy state. */
  addBusyState(description: string): () => void;
}

/** Milliseconds after which a scroll counts as done, though the browser hasn't said so: hidden pages don't scroll. */
const LONGEST_SCROLL = 1000;

/**
 * Moves the children of an element along it. Fingers scroll it as they do any part of a page; arrows, keys and the
 * wheel go through here. The arrows lie over the content, so that it doesn't move when they come and go.
 */
export class ConveyorBeltCommon {
  /** Holds the content. */
  readonly contentContainer = document.createElement('div');
  readonly #overflowContainer = document.createElement('div');
  readonly #listening = new AbortController();
  readonly #handleSize = () => this.handleResize();
  /** Notes at once where the belt was when it loses its items: browsers then scroll to its start. */
  readonly #changes = new MutationObserver(() => {
    if (this.#awaitedPosition !== undefined || this.#position === 0) return;
    if (this.#isEmpty(this.#getView())) requestAnimationFrame(this.#handleSize);
  });
  /** A position for which the belt has no length yet. */
  #awaitedPosition?: number;
  #position = 0;
  /** Ends an animated scroll. */
  #endScroll?: () => void;

  /** @param element gets the belt as its children */
  constructor(
    private readonly element: HTMLElement,
    private readonly options: BeltOptions,
  ) {
    const { content, previousButton, nextButton } = options;
    this.#overflowContainer.className = 'zq-conveyorbelt-overflow-container';
    this.contentContainer.className = 'zq-conveyorbelt-content-container';
    this.contentContainer.append(...content);
    this.#overflowContainer.append(this.contentContainer);
    Element.prototype.prepend.call(element, previousButton, this.#overflowContainer, nextButton);
    this.#listen();
  }

  #listen(): void {
    const { signal } = this.#listening;
    const { previousButton, nextButton } = this.options;
    skipScroller(this.#overflowContainer);
    this.#overflowContainer.addEventListener('scroll', () => this.#handleScroll(), { passive: true, signal });
    this.element.addEventListener('wheel', (event) => this.#handleWheel(event), { passive: false, signal });
    this.element.addEventListener('keydown', (event) => this.#handleKeyDown(event), { signal });
    previousButton.addEventListener('click', () => this.#step(getPreviousScroll), { signal });
    nextButton.addEventListener('click', () => this.#step(getNextScroll), { signal });
    for (const button of [previousButton, nextButton]) {
      // The focus stays in the item where it is.
      button.addEventListener('mousedown', (event) => event.preventDefault(), { signal });
    }
  }

  /** Starts to follow the sizes of the belt and of what lies on it, which also tells when a hidden one shows. */
  observe(): void {
    // Browsers put what was moved in the page back to its start.
    this.setScroll(this.getScroll());
    this.#changes.observe(this.contentContainer, { childList: true, subtree: true });
    for (const observed of [this.#overflowContainer, this.contentContainer]) {
      DomUtils.addResizeListener(observed, this.#handleSize, 0, true);
    }
  }

  stopObserving(): void {
    this.#changes.disconnect();
    for (const observed of [this.#overflowContainer, this.contentContainer]) {
      DomUtils.removeResizeListener(observed, this.#handleSize);
    }
    this.#endScroll?.();
  }

  handleResize(): void {
    if (this.#awaitedPosition === undefined) this.#isEmpty(this.#getView());
    else this.setScroll(this.#awaitedPosition);
    this.#showArrows();
  }

  /** A belt without items has lost its place only until there are some again. */
  #isEmpty(view: BeltView): boolean {
    const isEmpty = getMaxScroll(view) === 0 && this.#getItems().length === 0;
    if (isEmpty) this.#awaitedPosition = this.#position;
    return isEmpty;
  }

  getScroll(): number {
    return this.#awaitedPosition ?? this.#position;
  }

  /** Moves there at once, or as soon as there is something to move. */
  setScroll(position: number): void {
    const view = this.#getView();
    if (getMaxScroll(view) === 0 && position > 0) {
      // Where items go and come back before the next frame, no size changes.
      if (this.#awaitedPosition === undefined) requestAnimationFrame(this.#handleSize);
      this.#awaitedPosition = position;
      return;
    }
    this.#awaitedPosition = undefined;
    this.#endScroll?.();
    this.#setOffset(toScroll(position, view), 'instant');
    this.#handleScroll();
  }

  destroy(): void {
    this.stopObserving();
    this.#listening.abort();
    this.#overflowContainer.replaceWith(...this.contentContainer.childNodes);
    this.options.previousButton.remove();
    this.options.nextButton.remove();
  }

  #isMirrored(): boolean {
    return this.options.isHorizontal && DomUtils.getReadingDirection() === 'rtl';
  }

  #getView(): BeltView {
    const { isHorizontal, previousButton } = this.options;
    const { scrollLeft, scrollTop, clientWidth, clientHeight, scrollWidth, scrollHeight } =
      this.#overflowContainer;
    return isHorizontal
      ? {
          scroll: Math.abs(scrollLeft),
          length: clientWidth,
          contentLength: scrollWidth,
          arrowLength: previousButton.offsetWidth,
        }
      : {
          scroll: scrollTop,
          length: clientHeight,
          contentLength: scrollHeight,
          arrowLength: previousButton.offsetHeight,
        };
  }

  #getItems(): Extent[] {
    const { isHorizontal, findItemParent } = this.options;
    const belt = this.contentContainer.getBoundingClientRect();
    const isMirrored = this.#isMirrored();
    return [...(findItemParent() ?? this.contentContainer).children]
      .map((item) => item.getBoundingClientRect())
      .filter(({ width }) => width > 0)
      .map(({ left, right, top, bottom }) => {
        if (!isHorizontal) return { start: top - belt.top, end: bottom - belt.top };
        if (isMirrored) return { start: belt.right - right, end: belt.right - left };
        return { start: left - belt.left, end: right - belt.left };
      });
  }

  #setOffset(scroll: number, behavior: ScrollBehavior): void {
    const left = this.#isMirrored() ? -scroll : scroll;
    this.#overflowContainer.scrollTo({
      behavior,
      ...(this.options.isHorizontal ? { left } : { top: scroll }),
    });
  }

  /** Whoever scrolled: the user, the browser that shows a focused item, or the belt itself. */
  #handleScroll(): void {
    this.#showArrows();
    if (this.#endScroll) return;
    const view = this.#getView();
    if (view.length === 0 || this.#awaitedPosition !== undefined) return;
    if (this.#isEmpty(view)) return;
    const position = toPosition(view);
    if (position === this.#position) return;
    this.#position = position;
    this.options.setScrollPosition(position);
  }

  #showArrows(): void {
    const view = this.#getView();
    this.options.previousButton.classList.toggle('zq-conveyorbelt-unneeded', isAtStart(view));
    this.options.nextButton.classList.toggle('zq-conveyorbelt-unneeded', isAtEnd(view));
  }

  #step(getTarget: (view: BeltView, items: Extent[]) => number): void {
    // One step after the other, or a quick hand would pass items unseen.
    if (this.#endScroll) return;
    const view = this.#getView();
    const target = getTarget(view, this.#getItems());
    if (target === view.scroll) return;
    const endBusyState = this.options.addBusyState('scrolling');
    const ending = new AbortController();
    const end = () => {
      ending.abort();
      clearTimeout(timer);
      this.#endScroll = undefined;
      this.#setOffset(target, 'instant');
      this.#handleScroll();
      endBusyState();
    };
    const timer = setTimeout(end, LONGEST_SCROLL);
    this.#endScroll = end;
    this.#overflowContainer.addEventListener('scrollend', end, { signal: ending.signal });
    const isCalm = matchMedia('(prefers-reduced-motion: reduce)').matches;
    if (isCalm) end();
    else this.#setOffset(target, 'smooth');
  }

  #handleWheel(event: WheelEvent): void {
    // The browser zooms then.
    if (event.ctrlKey) return;
    const view = this.#getView();
    const distance = getWheelDistance(event, this.#isMirrored());
    const canMove = distance < 0 ? !isAtStart(view) : distance > 0 && !isAtEnd(view);
    if (!canMove && !this.#endScroll) return;
    event.preventDefault();
    event.stopPropagation();
    if (this.#endScroll) return;
    this.#setOffset(view.scroll + distance, 'instant');
    this.#handleScroll();
  }

  /** Only keys for the belt itself: those that are typed into an item are for that. */
  #handleKeyDown(event: KeyboardEvent): void {
    if (event.defaultPrevented || event.target !== this.element || this.element.tabIndex < 0) return;
    const [back, on] = this.options.isHorizontal ? ['ArrowLeft', 'ArrowRight'] : ['ArrowUp', 'ArrowDown'];
    const key = getPressedKey(event);
    if (key !== back && key !== on) return;
    event.preventDefault();
    this.#step((key === on) === this.#isMirrored() ? getPreviousScroll : getNextScroll);
  }
}
