import { type BaseComponent, DataProviderFeatureChecker } from 'zqs/zqcomponentcore';
import { KeyUtils } from 'zqs/zqcore-base';
import type { DataProvider } from 'zqs/zqdataprovider';
import { DomUtils } from 'zqs/zqdomutils';
import { services } from 'zqs/zqservices';
import type { BusyTasks } from './busy-tasks';
import { mayContainKey } from './key-checks';
import { getWantedPosition, type ItemNames, type ScrollPosition } from './scroll-position';
import { ScrollTracker } from './scroll-tracker';

type PixelPosition = Pick<ScrollPosition, 'x' | 'y' | 'offsetX' | 'offsetY'>;

/** What the page says to the component of the owner. */
interface WayOptions<P> {
  data?: unknown;
  scrollPosition?: P | null;
  scrollToKey?: 'auto' | 'always' | 'never';
}

/** What lists and tables differ in on the way. All numbers are pixels that the scroller is scrolled by. */
export interface WayOwner<P extends PixelPosition> {
  names: ItemNames<P>;
  /** How its positions call the key of a row. */
  keyName: keyof P;
  getProvider(): DataProvider | undefined;
  /** Whether the collection knows where its rows are. */
  canScroll(): boolean;
  /** Lets the way go on once the collection is displayed. */
  awaitDisplay(): void;
  isScrolledOutside(): boolean;
  isEmpty(): boolean;
  hasRow(key: unknown): boolean;
  /** Whether it still has to take in changes of its rows, after which the way goes on. */
  hasNews(): boolean;
  getLeft(position: P): number | undefined;
  /** Lets the row of a position have an element, and gives its place. Nothing while it isn't there. */
  bringRow(position: P): number | undefined;
  /** Whether rows that are still to be fetched may lead to a position. */
  mayFetch(position: P): boolean;
  fetchMore(): void;
  /** Whether rows are to come that move the one at the top, or let the wanted one get there when it still `isBelow`. */
  isUnsettled(isBelow: boolean): boolean;
  /** Notes how far the collection is scrolled, so that it can tell when the user goes elsewhere. */
  notePlace(): void;
  /** Tells the page where the collection has got to. */
  arrive(position: P): void;
}

/** Takes a collection to the row that is wanted, also when that is still to be fetched. */
export class WayToRow<P extends PixelPosition> {
  /** Where the collection stood when it last said so. */
  reported?: P;
  /** A position that waits for its row, or for the collection to be displayed. */
  wanted?: P;
  /** Whether it is still to begin, since the collection has no rows yet or isn't displayed. */
  #isHeldUp = true;
  /** The last position whose key was looked up. */
  #checked?: P;
  #scroller?: HTMLElement;
  #tracker?: ScrollTracker;
  /** Whether the user has gone on from what was reported last. */
  #isAhead = false;

  constructor(
    private readonly component: BaseComponent,
    private readonly tasks: BusyTasks,
    private readonly owner: WayOwner<P>,
  ) {}

  /** @param handleScroll hears of the user's scrolls only */
  follow(scroller: HTMLElement, handleScroll: (event: Event) => void): void {
    this.#tracker?.stop();
    this.#scroller = scroller;
    this.#tracker = new ScrollTracker(scroller, (event) => {
      const { scrollPosition } = this.#getOptions();
      // The page may have said where to go just now, and bindings are still to tell it. That counts more.
      this.#isAhead = true;
      services.deliverBindingUpdates?.();
      this.#isAhead = false;
      const isElsewhere = this.#getOptions().scrollPosition !== scrollPosition && !this.#isEcho();
      if (!this.canScroll() || isElsewhere) return;
      // Until then browsers scroll too: what is displayed again, and what has lost its rows.
      if (this.#isHeldUp && (this.wanted || this.isSetByPage())) this.continue();
      else handleScroll(event);
    });
  }

  stop(): void {
    this.#tracker?.stop();
    this.#tracker = undefined;
    this.#isHeldUp = true;
    this.wanted = undefined;
    this.#checked = undefined;
  }

  canScroll(): boolean {
    return this.#tracker !== undefined && this.owner.canScroll();
  }

  /** Whether rows have to be fetched on the way. */
  wantsMore(): boolean {
    return this.wanted !== undefined && this.canScroll();
  }

  /** Whether the page has set a position that the collection hasn't been at. */
  isSetByPage(position = this.#getPosition()): boolean {
    const names = (this.owner.names.y ?? []).flat();
    const isNamed = names.some((name) => position[name] != null) || Boolean(position.y);
    return isNamed && !KeyUtils.equals(position, this.reported ?? null);
  }

  /** Takes the collection to the position that the page has set, or notes that rows are needed to get there. */
  go(position: P = getWantedPosition(this.#getPosition(), this.reported, this.owner.names)): void {
    const { owner } = this;
    if (this.#isAhead && this.#isEcho()) return;
    this.#isHeldUp = !this.canScroll();
    if (this.#isHeldUp) {
      // What is around the collection goes its own way meanwhile.
      this.wanted = owner.isScrolledOutside() && !this.isSetByPage(position) ? undefined : position;
      owner.awaitDisplay();
      return;
    }
    const scroller = this.#scroller as HTMLElement;
    const left = owner.getLeft(position);
    // As a scroll of the user's it would end the search for the row.
    if (left != null) this.#scroll(() => DomUtils.setScrollLeft(scroller, Math.max(left, 0)));
    const isNew = position !== this.wanted;
    this.wanted = undefined;
    const key = position[owner.keyName];
    // The page may have added the row just now.
    const isComing = key != null && owner.hasNews() && !owner.hasRow(key);
    // Whoever may not look for the row goes by its index, unless the row comes on the way there.
    const target = key == null || this.mayGoTo(key) ? position : { ...position, [owner.keyName]: null };
    const rowTop = isComing ? undefined : owner.bringRow(target);
    if (isComing || (rowTop === undefined && owner.mayFetch(target))) {
      // A scroll from before, whose event is still to come, doesn't end the way there.
      if (isNew) owner.notePlace();
      this.wanted = position;
      this.#checkKey(target);
      owner.fetchMore();
      return;
    }
    // The rows of an empty collection may come later. Where somebody was in those before says nothing of them.
    if (this.isSetByPage(position) && owner.isEmpty()) {
      this.wanted = position;
      return;
    }
    const top = rowTop ?? position.y;
    if (typeof top === 'number') {
      this.scrollTo(top);
      const isBelow = rowTop !== undefined && rowTop - scroller.scrollTop >= 1;
      if (owner.isUnsettled(isBelow)) {
        this.wanted = position;
        owner.notePlace();
        owner.fetchMore();
        return;
      }
    } else if (left == null) return;
    owner.arrive(target);
  }

  /** Goes on to a position that had to wait. */
  continue(): void {
    // While nobody sees the collection, rows may come and go above those that were read.
    if (this.reported?.y && !this.canScroll()) this.wanted ??= this.reported;
    if (this.wanted) this.go(this.wanted);
  }

  scrollTo(top: number): void {
    this.#scroll(() => {
      (this.#scroller as HTMLElement).scrollTop = top;
    });
  }

  /** Whether the row is there, or may be fetched on the way to it. */
  mayGoTo(key: unknown): boolean {
    return this.owner.hasRow(key) || this.mayLookForRows();
  }

  mayLookForRows(): boolean {
    const { data, scrollToKey } = this.#getOptions();
    if (scrollToKey === 'never' || scrollToKey === 'always') return scrollToKey === 'always';
    if (!DataProviderFeatureChecker.isDataProvider(data)) return true;
    // Providers of applications may lack it.
    return (data as DataProvider).getCapability?.('fetchFirst')?.iterationSpeed === 'immediate';
  }

  /** Whether the page only says what it was told, as when it keeps a copy. */
  #isEcho(): boolean {
    const { reported } = this;
    const position = Object.entries(this.#getPosition());
    return (
      reported !== undefined &&
      position.every(([name, value]) => KeyUtils.equals(value, reported[name as keyof P]))
    );
  }

  #getOptions(): WayOptions<P> {
    return this.component.options as WayOptions<P>;
  }

  #getPosition(): P {
    return this.#getOptions().scrollPosition ?? ({} as P);
  }

  #scroll(move: () => void): void {
    this.#tracker?.scroll(move, () => this.tasks.start('waiting for scroll handler'));
  }

  /** Nobody has to read all rows to find out that one is not among them. */
  async #checkKey(position: P): Promise<void> {
    const provider = this.owner.getProvider();
    const key = position[this.owner.keyName];
    if (position === this.#checked || key == null || !provider) return;
    this.#checked = position;
    const endTask = this.tasks.start('Checking for keys');
    const isThere = await mayContainKey(provider, key);
    if (!isThere && position === this.wanted) this.go({ ...position, [this.owner.keyName]: null });
    endTask();
  }
}
