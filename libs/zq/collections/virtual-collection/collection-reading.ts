import type { RefObject } from 'preact';
import { Context } from 'zqs/zqcontext';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import { skipScroller } from 'zqs/zqkeyboardfocus-utils';
import { KeySetImpl } from 'zqs/zqkeyset';
import { getShowLoadingDelay } from 'zqs/zqloadingstatus';
import { findScroller } from 'zqs/zqscroller';
import type { ItemFocus } from './item-focus';
import { type ItemPlaces, PlaceKeeper } from './place-keeper';
import { haveSameSource, needRendering, type ReadingProps } from './reading-props';
import { divideRows, type RowChunk } from './row-chunks';
import { type ReadRow, RowReader } from './row-reader';
import { RowScroller, type RowScrollerOptions } from './row-scroller';

const FETCH_SIZE = 25;

/** A virtual-DOM component, as far as its reading goes. */
interface ReadingComponent {
  readonly props: Readonly<ReadingProps>;
  setState(state: object): void;
}

/** What a collection says of itself. */
export interface ReadCollection extends ItemPlaces {
  root: RefObject<HTMLElement>;
  /** What the rows are in. */
  content: RefObject<HTMLElement>;
  /** How to tell that there is room for more rows. */
  getRoomOptions(scroller: HTMLElement): Omit<RowScrollerOptions, 'contentElement'>;
  /** Called when the first rows are late. */
  showLate(reader: RowReader): void;
  /** The rows below some keys couldn't be read: they stay closed. */
  refuseExpanded?(keys: unknown[]): void;
}

/**
 * Reads the rows of a virtual-DOM collection while the user scrolls, and keeps the place where that stands. The
 * component renders what is read, and says when it has done so.
 */
export class CollectionReading {
  /** Absent without data. */
  reader?: RowReader;
  /** The rows that show. */
  rows: readonly ReadRow[] = [];
  /** What scrolls the collection. */
  scroller!: HTMLElement;
  /** Whether rows of the present data have their elements. */
  #isShown = false;
  #focus?: ItemFocus;
  #rowScroller?: RowScroller;
  #lateTimer?: ReturnType<typeof setTimeout>;
  #chunks: RowChunk[] = [];
  readonly #place: PlaceKeeper;
  /** Tells that the collection shows again, also when it was hidden for less than a frame. Its items may have no places yet. */
  readonly #display = new ResizeObserver(() => {
    if (this.#isHidden()) return;
    this.#display.disconnect();
    this.#fillShown();
  });

  constructor(
    private readonly component: ReadingComponent,
    private readonly collection: ReadCollection,
  ) {
    this.#place = new PlaceKeeper({
      findTopItem: (scroller) => collection.findTopItem(scroller),
      getItemTop: (item, scroller) => collection.getItemTop(item, scroller),
      getStart: (scroller) => this.#getStart(scroller),
      report: (position) => component.props.onScrollPositionChanged?.(position),
      addBusyState: (description) => this.addBusyState(description),
    });
  }

  /** To be called when the component is in the page. */
  start(focus: ItemFocus): void {
    this.#focus = focus;
    skipScroller(this.collection.root.current!);
    this.#place.want(this.component.props.scrollPosition);
    this.#connect();
  }

  stop(): void {
    clearTimeout(this.#lateTimer);
    this.#display.disconnect();
    this.#leaveScroller();
    this.reader?.release();
    this.reader = undefined;
    this.#chunks = [];
  }

  /** Whether other props need rendering. What the collection has told of its position doesn't. */
  needsRendering(next: ReadingProps): boolean {
    return needRendering(this.component.props, next, this.#place.known);
  }

  /** The rows to render, as chunks that stay the same objects where their rows do. */
  getChunks(): RowChunk[] {
    this.#chunks = divideRows(this.reader?.rows ?? [], this.#chunks);
    return this.#chunks;
  }

  /** To be called before others than the present rows show. */
  foresee(): void {
    this.#focus?.foresee(this.rows, this.reader?.rows ?? []);
  }

  /** Takes in the props that were rendered. True when the rows come from elsewhere now, and are read anew. */
  followProps(previous: ReadingProps): boolean {
    const { props } = this.component;
    const isSameSource = haveSameSource(props, previous);
    // Where the user was among other rows means nothing here.
    if (props.scrollPosition !== previous.scrollPosition || !isSameSource) {
      this.#place.want(props.scrollPosition);
    }
    if (!isSameSource) {
      if (this.#isHidden()) this.#place.wantStart();
      this.stop();
      this.#connect();
    } else if (props.expanded !== previous.expanded) {
      this.reader?.setExpanded(props.expanded ?? new KeySetImpl());
    }
    return !isSameSource;
  }

  /** Takes in the rows that were rendered. */
  followRows(): void {
    this.rows = this.reader?.rows ?? [];
  }

  /** To be called when the rows have their elements. */
  handleShown(): void {
    this.#isShown = this.rows.length > 0;
    this.#focus?.follow(this.rows);
  }

  /** To be called when the component stands elsewhere in the page. */
  followMove(): void {
    if (this.#findScroller() !== this.scroller) {
      this.#leaveScroller();
      this.#followScroller();
    }
    this.#place.wantBack();
    this.followPlaces();
  }

  /** Takes the collection to where it is to be scrolled. While it is hidden it can't go there. */
  goToPlace(): void {
    if (this.#isHidden()) this.#place.wantBack();
    else if (this.#isShown) this.#place.go();
  }

  /** To be called when the items may have other places, as when the collection is shown again. */
  followPlaces(): void {
    this.goToPlace();
    this.#fillShown();
  }

  /** Rows that are still to be rendered will look for room themselves. */
  #fillShown(): void {
    if (this.rows.length === this.reader?.rows.length) this.fillRoom();
  }

  /** Reads on if there is room. To be called when the rows show as the reader has them. */
  fillRoom(): void {
    if (this.#isHidden()) this.#awaitDisplay();
    else this.#rowScroller?.check();
  }

  /** Reads what was lost. */
  tryAgain(): void {
    // The button that has the focus is about to go.
    this.#focus?.takeFocusAtEnd();
    this.#rowScroller?.tryAgain();
  }

  /** Gives the function that ends the busy state. */
  addBusyState(description: string): () => void {
    const root = this.collection.root.current!;
    const text = `The component identified by "${root.id}": ${description}`;
    return Context.getContext(root).getBusyContext().addBusyState({ description: text });
  }

  #connect(): void {
    const { component, collection } = this;
    const { data, expanded, scrollPolicy, scrollPolicyOptions } = component.props;
    this.#isShown = false;
    if (data) {
      const reader: RowReader = new RowReader(data, {
        expanded,
        fetchSize: scrollPolicy === 'loadAll' ? -1 : (scrollPolicyOptions?.fetchSize ?? FETCH_SIZE),
        maxCount: scrollPolicyOptions?.maxCount,
        change: () => component.setState({}),
        refuseExpanded: (keys) => collection.refuseExpanded?.(keys),
        addBusyState: (description) => this.addBusyState(description),
      });
      this.reader = reader;
      this.#lateTimer = setTimeout(
        () => !reader.hasAnswer && collection.showLate(reader),
        getShowLoadingDelay(),
      );
    } else {
      component.setState({});
    }
    this.#followScroller();
    // The reader has told of a failure.
    this.reader?.read().catch(() => {});
  }

  #awaitDisplay(): void {
    // Who asks may be answering another observer, whose turn must not begin again.
    requestAnimationFrame(() => {
      const root = this.collection.root.current;
      this.#display.disconnect();
      if (root && this.reader) this.#display.observe(root);
    });
  }

  #isHidden(): boolean {
    return this.collection.root.current!.clientWidth === 0;
  }

  #getStart(scroller: HTMLElement): number {
    const root = this.collection.root.current!;
    return scroller === root ? 0 : DataCollectionUtils.calculateOffsetTop(scroller, root);
  }

  #findScroller(): HTMLElement {
    const root = this.collection.root.current!;
    return findScroller(this.component.props.scrollPolicyOptions?.scroller, root) ?? root;
  }

  #followScroller(): void {
    const { root, content } = this.collection;
    const scroller = this.#findScroller();
    this.scroller = scroller;
    this.#place.follow(scroller);
    if (!this.reader) return;
    this.#rowScroller = new RowScroller(scroller, this.reader, {
      contentElement: scroller === root.current ? null : content.current,
      ...this.collection.getRoomOptions(scroller),
    });
  }

  #leaveScroller(): void {
    this.#place.stop();
    this.#rowScroller?.release();
    this.#rowScroller = undefined;
  }
}
