import { KeyUtils } from 'zqs/zqcore-base';
import { getWantedPosition, type ItemNames, type ScrollPosition } from 'zqs/zqscrollposition';
import { ScrollTracker } from 'zqs/zqscrolltracker';

export interface PlaceKeeperOwner<P> {
  /** How the positions name the row at the top. */
  names: ItemNames<P>;
  /** Where the collection stands. */
  getPosition(scroller: HTMLElement): P;
  /** How far the scroller is scrolled at a position, in pixels. Nothing while its row isn't there. */
  getScrollTop(position: P, scroller: HTMLElement): number | undefined;
  /** Tells the page where the user has scrolled. */
  report(position: P): void;
  /** Gives the function that ends the busy state. */
  addBusyState(description: string): () => void;
}

/** Knows where a collection is scrolled to, tells the page, and takes the collection where that wants it. */
export class PlaceKeeper<P extends Pick<ScrollPosition, 'y'>> {
  /** Where the collection stands since it was last scrolled, by the user or the page. */
  known?: P;
  /** Where it is still to go. */
  #wanted?: P;
  #scroller?: HTMLElement;
  #tracker?: ScrollTracker;

  constructor(private readonly owner: PlaceKeeperOwner<P>) {}

  follow(scroller: HTMLElement): void {
    this.#scroller = scroller;
    this.#tracker = new ScrollTracker(scroller, () => {
      this.known = this.owner.getPosition(scroller);
      this.owner.report(this.known);
    });
  }

  stop(): void {
    this.#tracker?.stop();
  }

  /** Takes in a position of the page, which may only have been told where the collection stands. */
  want(position: P = {} as P): void {
    const isNew = !KeyUtils.equals(position, this.known);
    this.#wanted = isNew ? getWantedPosition(position, this.known, this.owner.names) : undefined;
  }

  /** Browsers put what is hidden or comes elsewhere back to its top. */
  wantBack(): void {
    this.#wanted ??= this.known;
  }

  /** To be called when there are rows to go to, and again when what was hidden shows. */
  go(): void {
    const wanted = this.#wanted;
    const scroller = this.#scroller;
    if (!wanted || !scroller?.clientHeight) return;
    this.#wanted = undefined;
    const top = this.owner.getScrollTop(wanted, scroller);
    if (typeof top !== 'number' || top > scroller.scrollHeight) return;
    this.#tracker?.scrollTo(top, () => this.owner.addBusyState('scrolling'));
    this.known = this.owner.getPosition(scroller);
  }
}
