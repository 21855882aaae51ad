import { addTransition } from 'zqs/zqanimation';
import { Components } from 'zqs/zqcomponentcore';
import { DomUtils } from 'zqs/zqdomutils';

/** No class, since pages write those of their elements anew. */
const SHOWN_ATTR = 'data-zq-shown';
const MEASURING_CLASS = 'zq-filmstrip-measuring';
/** Items are alike: so many tell how large they are, however many there are. */
const MEASURED_COUNT = 20;

/** To which side the other page lies: 1 for the one behind. */
export type Side = 1 | -1;

/**
 * Shows one page of the children of an element, and moves from page to page. Each child has a cell as large as the
 * others. It stays where its binding has made it: only its cell, and whether it shows, are the strip's.
 */
export class PageTurner {
  itemsPerPage = 1;
  #page: HTMLElement[] = [];
  /** What stands beside the page while that moves. */
  #neighbour: HTMLElement[] = [];
  #side: Side = 1;
  /** The page isn't in its place: it follows a hand or glides, also where nothing lies beside it. */
  #isMoved = false;
  /** What the movement under way ends with. */
  #destination?: HTMLElement[];

  constructor(
    private readonly row: HTMLElement,
    private readonly isHorizontal: boolean,
  ) {}

  get isTurning(): boolean {
    return this.#isMoved;
  }

  get #measuredItems(): HTMLElement[] {
    return ([...this.row.children] as HTMLElement[]).slice(0, MEASURED_COUNT);
  }

  /** Whether a node is in one of the items that tell how large all are. */
  isMeasured(node: Node): boolean {
    return this.#measuredItems.some((item) => item.contains(node));
  }

  /** Pixels that an item takes along the row. */
  measure(): number {
    const items = this.#measuredItems;
    const hidden = items.filter((item) => !item.hasAttribute(SHOWN_ATTR));
    for (const item of hidden) mark(item);
    this.row.classList.add(MEASURING_CLASS);
    const sizes = items.map((item) => {
      const { marginLeft, marginRight, marginTop, marginBottom } = getComputedStyle(item);
      const margins = this.isHorizontal ? [marginLeft, marginRight] : [marginTop, marginBottom];
      const size = this.isHorizontal ? item.offsetWidth : item.offsetHeight;
      return margins.reduce((sum, margin) => sum + (Number.parseFloat(margin) || 0), size);
    });
    this.row.classList.remove(MEASURING_CLASS);
    for (const item of hidden) item.removeAttribute(SHOWN_ATTR);
    return Math.max(...sizes, 1);
  }

  /** Shows these items alone, at once. */
  show(items: HTMLElement[]): void {
    this.#destination = undefined;
    const before = new Set([...this.#page, ...this.#neighbour]);
    for (const item of before) if (!items.includes(item)) hide(item);
    this.row.style.transform = '';
    this.row.style.setProperty('--zq-filmstrip-items-per-page', String(this.itemsPerPage));
    this.#place(items, 0);
    for (const item of items) if (!before.has(item)) reveal(item);
    this.#page = items;
    this.#neighbour = [];
    this.#isMoved = false;
  }

  /** Moves on to other items, from where the user's hand has left the page. */
  async turn(items: HTMLElement[], side: Side): Promise<void> {
    if (this.#destination) this.show(this.#destination);
    this.#showBeside(items, side);
    await this.#move(side);
  }

  /**
   * Moves the page under the user's hand.
   * @param items what comes to sight beside it, if anything does
   * @param way pixels towards the end of the page's line
   */
  drag(items: HTMLElement[], side: Side, way: number): void {
    this.#showBeside(items, side);
    this.#shift(way);
  }

  /** Moves back a page that was dragged, but not far enough. */
  async moveBack(): Promise<void> {
    await this.#move(0);
  }

  async #move(way: Side | 0): Promise<void> {
    const destination = way === 0 ? this.#page : this.#neighbour;
    this.#destination = destination;
    const end = addTransition(this.row, { transitionProperties: ['transform'] });
    this.#shift(0, way);
    await end;
    // Another one may have taken its place.
    if (this.#destination === destination) this.show(destination);
  }

  #showBeside(items: HTMLElement[], side: Side): void {
    if (this.#isMoved && side === this.#side && items[0] === this.#neighbour[0]) return;
    if (this.#isMoved) this.show(this.#page);
    this.#isMoved = true;
    this.#side = side;
    this.#neighbour = items;
    // Cells count from the start: what comes from there takes the first ones, and the row begins further back.
    this.#place(items, side > 0 ? this.itemsPerPage : 0);
    this.#place(this.#page, side > 0 ? 0 : this.itemsPerPage);
    for (const item of items) reveal(item);
    this.#shift(0);
  }

  #place(items: HTMLElement[], firstCell: number): void {
    for (const [i, item] of items.entries()) {
      item.style.setProperty('--zq-filmstrip-cell', String(firstCell + i + 1));
    }
  }

  /** @param pages how many the row is to be moved on, beside the pixels */
  #shift(way: number, pages: Side | 0 = 0): void {
    const isMirrored = this.isHorizontal && DomUtils.getReadingDirection() === 'rtl';
    const percents = (this.#side < 0 ? -100 : 0) - 100 * pages;
    const offset = `calc(${isMirrored ? -percents : percents}% + ${isMirrored ? -way : way}px)`;
    this.row.style.transform = this.isHorizontal ? `translateX(${offset})` : `translateY(${offset})`;
  }

  destroy(): void {
    this.#destination = undefined;
    for (const item of this.#page) item.style.removeProperty('--zq-filmstrip-cell');
    for (const item of this.row.children) item.removeAttribute(SHOWN_ATTR);
  }
}

function hide(item: HTMLElement): void {
  // Before it is gone, so that components inside can keep their state.
  Components.subtreeHidden(item);
  item.removeAttribute(SHOWN_ATTR);
  item.style.removeProperty('--zq-filmstrip-cell');
}

function reveal(item: HTMLElement): void {
  mark(item);
  Components.subtreeShown(item);
}

function mark(item: HTMLElement): void {
  item.setAttribute(SHOWN_ATTR, '');
  // The page may have hidden its items until there is a strip.
  if (item.style.display === 'none') item.style.display = '';
}
