import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import { type CardPlace, type Column, findTopCard, layOutCards } from './column-layout';

const WIDTH_PROPERTY = '--zq-waterfalllayout-card-width';
/** Pixels between the cards. */
const GUTTER = 16;
/** Pixels that the skeletons below the cards reach further than the longest column. */
const SKELETON_REACH = 100;
/** For the cards that are on their way, whose sizes nobody knows. */
const SKELETON_WIDTH = 240;
const SKELETON_HEIGHTS = [150, 250, 350];
const SKELETON_COUNT = 12;

/** Cards that the user has before their eyes. */
export interface Sight {
  cards: HTMLElement[];
  /** Pixels from the top of all cards to that of what can be seen. */
  top: number;
}

/** Puts cards into columns by their heights, and again when one of these or the width changes. */
export class CardPlacer {
  places: CardPlace[] = [];
  #columns: Column[] = [];
  #cards: HTMLElement[] = [];
  /** Those that the places are for. */
  #placedCards: HTMLElement[] = [];
  #cardWidth = 0;
  #hasMore = false;
  readonly #heights = new Map<Element, number>();
  readonly #observer = new ResizeObserver((entries) => {
    for (const { target, borderBoxSize } of entries) {
      // Whole pixels, as `measure` finds them, or the cards would move once more.
      if (this.#heights.has(target)) this.#heights.set(target, Math.round(borderBoxSize[0].blockSize));
    }
    this.#place();
    this.change();
  });

  /**
   * @param row holds the cards
   * @param skeletons holds what stands for cards to come. It is as wide as the cards may lie, and has no height, so that
   *   it can be observed while these change that of everything around them.
   * @param findScroller gives what keeps the card at the top of what can be seen where it is
   * @param change called when cards have other places without having been asked for
   */
  constructor(
    private readonly row: HTMLElement,
    private readonly skeletons: HTMLElement,
    private readonly findScroller: () => HTMLElement,
    private readonly change: () => void,
  ) {
    this.#observer.observe(skeletons);
  }

  /** Where the shortest column ends, in pixels from the top of the cards. */
  get shortestBottom(): number {
    return this.#columns.length > 0 ? Math.min(...this.#columns.map(({ bottom }) => bottom)) : 0;
  }

  get isEmpty(): boolean {
    return this.#cards.length === 0;
  }

  get height(): number {
    return this.row.offsetHeight;
  }

  /**
   * Takes in other cards, and gives those that are new.
   * @param isWidthOpen whether the first card says anew how wide all are
   */
  setCards(cards: HTMLElement[], hasMore: boolean, isWidthOpen: boolean): HTMLElement[] {
    this.#hasMore = hasMore;
    this.#cards = cards;
    if (cards.length === 0) {
      this.places = [];
      this.#placedCards = [];
      this.#showSkeletons([], 0);
      this.row.style.removeProperty('height');
    }
    const staying = new Set<Element>(cards);
    for (const card of this.#heights.keys()) {
      if (staying.has(card)) continue;
      this.#heights.delete(card);
      this.#observer.unobserve(card);
    }
    const added = cards.filter((card) => !this.#heights.has(card));
    this.measure(added, isWidthOpen);
    for (const card of added) this.#observer.observe(card);
    return added;
  }

  /** What the user has seen until now, also of cards that have just gone. */
  getSight(): Sight {
    const top = this.#getScrollTop();
    const bottom = top + this.findScroller().clientHeight;
    const cards = this.#placedCards.filter((card, i) => {
      const { top: cardTop } = this.places[i];
      return cardTop < bottom && cardTop + (this.#heights.get(card) ?? 0) > top;
    });
    return { cards, top };
  }

  /** Gives the cards that are no longer there, each of which still lies where the user has seen it. */
  takeGone({ cards, top }: Sight): HTMLElement[] {
    const gone = cards.filter(({ isConnected }) => !isConnected);
    if (gone.length === 0) return gone;
    const way = this.#getScrollTop() - top;
    for (const { style } of gone) {
      style.top = `${Number.parseFloat(style.top) + way}px`;
      // The row, which they have left, gave them their width.
      style.width = this.row.style.getPropertyValue(WIDTH_PROPERTY);
    }
    return gone;
  }

  #getScrollTop(): number {
    const scroller = this.findScroller();
    return scroller.scrollTop - DataCollectionUtils.calculateOffsetTop(scroller, this.row);
  }

  /** @param isWidthOpen whether the first card says anew how wide all are */
  measure(cards: HTMLElement[], isWidthOpen = false): void {
    if (isWidthOpen) this.#cardWidth = 0;
    this.#fitWidth();
    // First all are read, then all are written.
    for (const card of cards) this.#heights.set(card, card.offsetHeight);
    this.#place();
  }

  /** All cards are as wide as the first one wants to be, if there is room for that. */
  #fitWidth(): number {
    const { style } = this.row;
    if (this.#cardWidth === 0) {
      style.removeProperty(WIDTH_PROPERTY);
      this.#cardWidth = this.#cards[0]?.offsetWidth ?? 0;
    }
    const width = Math.min(this.#cardWidth, this.skeletons.clientWidth - 2 * GUTTER);
    if (width > 0) style.setProperty(WIDTH_PROPERTY, `${width}px`);
    return width;
  }

  #place(): void {
    const width = this.skeletons.clientWidth;
    // The cards keep their places while nobody sees them.
    if (width === 0 || this.#cards.length === 0) return;
    const cardWidth = this.#fitWidth();
    const heights = this.#cards.map((card) => this.#heights.get(card) ?? 0);
    const anchor = this.#findAnchor();
    const { places, columns } = layOutCards(heights, { width, cardWidth, gutter: GUTTER });
    for (const [i, card] of this.#cards.entries()) {
      const { top, start } = places[i];
      card.style.top = `${top}px`;
      card.style.insetInlineStart = `${start}px`;
      card.dataset.zqPositioned = 'true';
    }
    this.places = places;
    this.#placedCards = this.#cards;
    this.#columns = columns;
    const bottom = Math.max(...columns.map((column) => column.bottom));
    const end = this.#hasMore ? bottom + SKELETON_REACH : bottom;
    this.row.style.height = `${end}px`;
    this.#showSkeletons(
      this.#hasMore
        ? columns.map((column) => ({ ...column, top: column.bottom, height: end - column.bottom }))
        : [],
      cardWidth,
    );
    const anchorPlace = anchor && places[this.#cards.indexOf(anchor.card)];
    if (anchorPlace) this.findScroller().scrollTop += anchorPlace.top - anchor.top;
  }

  /** What the reader looks at. At the very top they want to see what is new. */
  #findAnchor(): { card: HTMLElement; top: number } | undefined {
    const top = this.#getScrollTop();
    if (top <= 0 || this.places.length === 0) return undefined;
    const index = findTopCard(this.places, top);
    return { card: this.#placedCards[index], top: this.places[index].top };
  }

  /** Stands in for the first cards. */
  showFirstSkeletons(): void {
    const width = this.skeletons.clientWidth;
    const heights = Array.from(
      { length: SKELETON_COUNT },
      (_, i) => SKELETON_HEIGHTS[i % SKELETON_HEIGHTS.length],
    );
    const cardWidth = Math.min(SKELETON_WIDTH, width - 2 * GUTTER);
    const { places, columns } = layOutCards(heights, { width, cardWidth, gutter: GUTTER });
    // A layout without a height of its own would show nothing of them.
    this.row.style.height = `${Math.max(...columns.map(({ bottom }) => bottom))}px`;
    this.#showSkeletons(
      places.map((place, i) => ({ ...place, height: heights[i] })),
      cardWidth,
    );
  }

  /** Gives up the skeletons that show, for others to remove them. */
  takeSkeletons(): HTMLElement[] {
    const skeletons = [...this.skeletons.children] as HTMLElement[];
    this.skeletons.replaceChildren();
    return skeletons;
  }

  #showSkeletons(places: (CardPlace & { height: number })[], width: number): void {
    while (this.skeletons.childElementCount > places.length) this.skeletons.lastElementChild?.remove();
    while (this.skeletons.childElementCount < places.length) this.skeletons.append(makeSkeleton());
    for (const [i, { top, start, height }] of places.entries()) {
      const { style } = this.skeletons.children[i] as HTMLElement;
      Object.assign(style, { top: `${top}px`, insetInlineStart: `${start}px` });
      Object.assign(style, { width: `${width}px`, height: `${height}px` });
    }
  }

  release(): void {
    this.#observer.disconnect();
    this.#showSkeletons([], 0);
  }
}

function makeSkeleton(): HTMLElement {
  const skeleton = document.createElement('div');
  skeleton.className = 'zq-waterfalllayout-skeleton';
  const content = document.createElement('div');
  content.className = 'zq-waterfalllayout-skeleton-content zq-animation-skeleton';
  skeleton.append(content);
  return skeleton;
}
