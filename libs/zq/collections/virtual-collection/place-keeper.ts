import { KeyUtils } from 'zqs/zqcore-base';
import { getWantedPosition, type ItemNames } from 'zqs/zqscrollposition';
import { ScrollTracker } from 'zqs/zqscrolltracker';

/** Where a collection is scrolled to. The item counts before the pixels. */
export interface ItemPosition {
  /** Pixels from the top. */
  y?: number;
  /** The item at the top, and in trees the one that it is below. */
  key?: string | number | null;
  parentKey?: string | number | null;
  /** Pixels beyond the top of that item. */
  offsetY?: number;
}

/** Says where the items of a collection are. All `top` are pixels from the top of what the scroller scrolls. */
export interface ItemPlaces {
  /** The item at the top of what can be seen, named as positions name it. */
  findTopItem(scroller: HTMLElement): { item: ItemPosition; top: number } | undefined;
  /** Nothing while the item isn't there. */
  getItemTop(item: ItemPosition, scroller: HTMLElement): number | undefined;
}

export interface PlaceKeeperOwner extends ItemPlaces {
  /** Pixels from the top of what the scroller scrolls to the collection. */
  getStart(scroller: HTMLElement): number;
  /** Tells the page where the user has scrolled. */
  report(position: ItemPosition): void;
  /** Gives the function that ends the busy state. */
  addBusyState(description: string): () => void;
}

const ITEM_NAMES: ItemNames<ItemPosition> = { y: [['key', 'parentKey']] };
/** Where a collection begins, wherever that is by then. */
const START: ItemPosition = {};

/** Knows where a collection is scrolled to, tells the page, and takes the collection where that wants it. */
export class PlaceKeeper {
  /** Where the collection stands since it was last scrolled, by the user or the page. */
  known?: ItemPosition;
  /** Where it is still to go. */
  #wanted?: ItemPosition;
  #scroller?: HTMLElement;
  #tracker?: ScrollTracker;

  constructor(private readonly owner: PlaceKeeperOwner) {}

  follow(scroller: HTMLElement): void {
    this.#scroller = scroller;
    this.#tracker = new ScrollTracker(scroller, () => {
      this.known = this.#getPosition(scroller);
      this.owner.report(this.known);
    });
  }

  stop(): void {
    this.#tracker?.stop();
  }

  /** Takes in a position of the page, which may only have been told where the collection stands. */
  want(position: ItemPosition = {}): void {
    const isNew = !KeyUtils.equals(position, this.known);
    this.#wanted = isNew ? getWantedPosition(position, this.known, ITEM_NAMES) : undefined;
  }

  /** Browsers put what is hidden or comes elsewhere back to its top. */
  wantBack(): void {
    this.#wanted ??= this.known;
  }

  /** For a collection that gets other rows while it is hidden: browsers would bring it back to where it was. */
  wantStart(): void {
    this.#wanted ??= START;
  }

  /** To be called when there are rows to go to, and again when what was hidden shows. */
  go(): void {
    const wanted = this.#wanted;
    const scroller = this.#scroller;
    if (!wanted || !scroller?.clientHeight) return;
    this.#wanted = undefined;
    const top = this.#getScrollTop(wanted, scroller);
    if (typeof top !== 'number' || top > scroller.scrollHeight) return;
    this.#tracker?.scrollTo(top, () => this.owner.addBusyState('scrolling'));
    this.known = this.#getPosition(scroller);
    if (wanted === START) this.owner.report(this.known);
  }

  #getPosition(scroller: HTMLElement): ItemPosition {
    const { scrollTop: y } = scroller;
    const found = this.owner.findTopItem(scroller);
    return { y, ...(found && { ...found.item, offsetY: y - found.top }) };
  }

  #getScrollTop(position: ItemPosition, scroller: HTMLElement): number | undefined {
    if (position === START) return Math.min(scroller.scrollTop, this.owner.getStart(scroller));
    if (position.key == null) return position.y;
    const top = this.owner.getItemTop(position, scroller);
    return top === undefined ? undefined : top + (position.offsetY ?? 0);
  }
}
