import type { DataProvider, FetchListIterator, FetchListParameters } from 'zqs/zqdataprovider';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import { DomScroller } from 'zqs/zqdomscroller';
import { type FetchedBlock, toRows } from 'zqs/zqfetchedblock';
import { Logger } from 'zqs/zqlogger';
import { type FetchedRows, iterateAnew } from 'zqs/zqrowsbehind';
import ZqSet from 'zqs/zqset';
import type { Table } from '../table';

/** Milliseconds in which blocks are read on the way to a row before they are shown. */
const READING_TIME = 50;

interface MoreRowsOwner {
  /** What a fetch of the next rows says. */
  getParameters(): FetchListParameters;
  /** Whether changes wait until the rows have come that are on their way. */
  hasEvents(): boolean;
  /** Whether one of them takes a row from its place. */
  isLeaving(key: unknown): boolean;
  /** Shows rows behind those that are there. False when they needn't be shown any more. */
  show(items: KeyedItem[], isAwaited: boolean): Promise<boolean>;
}

interface BlocksOnTheWay {
  items: KeyedItem[];
  /** Whether no row follows. */
  isLast: boolean;
  /** Why the next block could not be read. */
  failure?: { reason: unknown };
}

/** Fetches block after block while the user scrolls, and until the rows fill what can be seen. */
export class MoreRows implements FetchedRows {
  /** Whether rows may come that are still to be fetched. */
  hasMore = false;
  /** The keys of rows that have come, and wait for others to be shown with them. */
  readonly #waiting = new ZqSet<unknown>();
  #scroller?: DomScroller;
  /** Ends the step in which a block is on its way. */
  #endBlock = () => {};

  constructor(
    private readonly table: Table,
    private readonly owner: MoreRowsOwner,
  ) {}

  countFetched(): number {
    return this.table.rows.fetchedCount + this.#waiting.size;
  }

  areOutdated(): boolean {
    return this.owner.hasEvents();
  }

  hasFetched(key: unknown): boolean {
    return this.#waiting.has(key) || this.table.rows.hasFetched(key);
  }

  isLeaving(key: unknown): boolean {
    return this.owner.isLeaving(key);
  }

  /** @param asyncIterator gives what follows the rows that are there; absent when the last one has failed */
  follow(asyncIterator = this.#iterateAnew()): void {
    const { table } = this;
    const { layout, rows } = table;
    this.hasMore = true;
    const scroller = new DomScroller(layout.getScroller(), table.feed.provider ?? null, {
      asyncIterator,
      startAnew: () => this.#iterateAnew(),
      maxCount: table.feed.getMaxCount(),
      initialRowCount: rows.size,
      contentElement: layout.isScrolledOutside() ? table.element : null,
      beforeFetch: () => this.#beginBlock(),
      success: (block) => this.#addBlock(scroller, block, scroller._isEndReached()),
      error: (reason) => this.#fail(scroller, reason),
      localKeyValidator: (key) => rows.has(key),
    });
    this.#scroller = scroller;
  }

  stop(): void {
    this.#scroller?.destroy();
    this.#scroller = undefined;
    this.#waiting.clear();
    this.#endBlock();
  }

  /** To be called after changes. When none of the rows that were read is left before the next ones, these begin anew. */
  followChanges(): void {
    if (!this.#scroller || !this.hasMore || this.table.rows.fetchedCount > 0) return;
    this.stop();
    this.follow();
  }

  /** @param isForced whether more is wanted than what can be seen at once */
  fillViewport(isForced: boolean): void {
    const scroller = this.#scroller;
    if (!scroller || !this.table.queue.isIdle()) return;
    scroller.setFetchTrigger(this.table.rest.getHeight());
    scroller.checkViewport(isForced).then(
      (block) => block && this.#addBlock(scroller, block, true),
      (reason) => this.#fail(scroller, reason),
    );
  }

  #iterateAnew(): FetchListIterator {
    return iterateAnew(this.table.feed.provider as DataProvider, this, this.owner.getParameters());
  }

  #beginBlock(): boolean {
    if (!this.table.queue.isIdle()) return false;
    this.#endBlock = this.table.queue.hold('is waiting for data.');
    return true;
  }

  async #addBlock(scroller: DomScroller, block: FetchedBlock, isAwaited: boolean): Promise<void> {
    // Other rows may have taken the place of those that the block belongs to.
    if (scroller !== this.#scroller) return;
    const endBlock = this.#endBlock;
    const { items, isLast, failure } = await this.#readOn(scroller, block);
    if (scroller !== this.#scroller) return;
    this.#waiting.clear();
    if (await this.owner.show(items, isAwaited)) this.hasMore = !isLast;
    if (scroller !== this.#scroller) return;
    // What stood for the rows goes last, or those above would move into its room.
    this.table.rest.clear();
    if (failure) this.#fail(scroller, failure.reason);
    endBlock();
  }

  /** On the way to a row, blocks that come at once are shown together: each showing takes time. */
  async #readOn(scroller: DomScroller, first: FetchedBlock): Promise<BlocksOnTheWay> {
    const { scrolling, rows } = this.table;
    const end = performance.now() + READING_TIME;
    const items: KeyedItem[] = [];
    for (let block = first; ; ) {
      const coming = toRows(block);
      for (const item of coming) {
        items.push(item);
        this.#waiting.add(item.key);
      }
      const isLast = block.done || block.maxCountReached;
      const goesOn = scrolling.leadsBeyond(coming, rows.size + items.length) && performance.now() < end;
      if (isLast || !goesOn || this.areOutdated()) return { items, isLast };
      try {
        const next = await scroller._fetchMoreRows();
        if (!next || scroller !== this.#scroller) return { items, isLast };
        block = next;
      } catch (reason) {
        return { items, isLast, failure: { reason } };
      }
    }
  }

  /** Without a reason the end was reached, and nothing had been begun. */
  #fail(scroller: DomScroller, reason: unknown): void {
    if (reason === undefined || scroller !== this.#scroller) return;
    Logger.error(reason);
    this.table.rest.showFailure(() => {
      scroller.forgetFailure();
      this.fillViewport(true);
    });
    this.#endBlock();
  }
}
