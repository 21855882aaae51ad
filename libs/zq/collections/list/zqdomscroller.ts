import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import type { DataProvider, DataProviderMutationEvent, FetchListIterator } from 'zqs/zqdataprovider';
import { type FetchedBlock, readBlock } from 'zqs/zqfetchedblock';
import { Logger } from 'zqs/zqlogger';

export { type FetchedBlock, readBlock };

export interface DomScrollerOptions<K = unknown, D = unknown> {
  /** Gives the blocks that follow those the collection has. */
  asyncIterator: FetchListIterator<K, D>;
  /** Begins another iteration, behind the rows that the collection has, after one has failed. */
  startAnew?(): FetchListIterator<K, D>;
  /** Rows in a block. */
  fetchSize?: number;
  /** The most rows that the collection holds. Without it there is no limit. */
  maxCount?: number;
  /** Rows that the collection has already; one block when absent. */
  initialRowCount?: number;
  /** Pixels at the end of the content that don't count as content, such as the room of a loading indicator. */
  fetchTrigger?: number;
  /** For a scroller around the content: the part of the content's height by which fetches start earlier. */
  fetchThreshold?: number;
  /** What the rows are in, when the scroller is an element around the collection. */
  contentElement?: HTMLElement | null;
  /** Tells in place of the scroller whether the content fills it. */
  isOverflow?(): boolean;
  /** False puts a fetch off, as while rows wait to be rendered. */
  beforeFetch?(scrollTop: number, isFromViewportCheck: boolean): boolean;
  /** Takes a block that was fetched because the user scrolled. */
  success(block: FetchedBlock<K, D>): void;
  /** Called without a reason when the end was reached and nothing will come any more. */
  error(reason?: unknown): void;
  /** The user has reached the end while a block is on its way. */
  request?(): void;
  /** Whether the row of a key is among those that were fetched. */
  localKeyValidator?(key: K): boolean;
}

/**
 * Decides when a collection fetches its next block of rows: once the user has scrolled half of the way to the end, and
 * while the rows don't fill what can be seen. The collection renders them, and may cut rows away at any time.
 */
export class DomScroller<K = unknown, D = unknown> {
  /** Gives the next blocks. Null once nothing more is to be fetched. */
  _asyncIterator: FetchListIterator<K, D> | null;
  _rowCount: number;
  _fetchTrigger: number;
  /** How far the user scrolls from the last fetch to the next one, in pixels. */
  _nextFetchTrigger?: number;
  /** Where the last fetch for scrolling began. */
  _lastFetchTrigger = 0;
  _lastMaxScrollTop?: number;
  /** The block that is on its way. There is never a second one. */
  _fetchPromise: Promise<FetchedBlock<K, D>> | null = null;
  /** How many times in a row the rows didn't fill what can be seen. */
  _checkViewportCount = 0;
  _isScrollTriggeredByMouseWheel = false;
  /** After a failure only the user's way towards the end leads to another fetch, or they would never stop. */
  #hasFailed = false;
  /** Whether the user has scrolled to where more rows are due, and the collection had to put the fetch off. */
  #isPutOff = false;
  #scrollTop = 0;
  readonly _element: HTMLElement;
  readonly #listening = new AbortController();

  /** @param data tells by its events which of the fetched rows come and go */
  constructor(
    element: HTMLElement,
    readonly _data: DataProvider<K, D> | null,
    private readonly options: DomScrollerOptions<K, D>,
  ) {
    this._element = element === document.body ? document.documentElement : element;
    this._asyncIterator = options.asyncIterator;
    this._rowCount = options.initialRowCount ?? options.fetchSize ?? 0;
    this._fetchTrigger = options.fetchTrigger ?? 0;

    const target = this._getScrollEventElement();
    const listener = { passive: true, signal: this.#listening.signal };
    target.addEventListener('scroll', () => this.#handleScroll(), listener);
    target.addEventListener('wheel', () => this.#noteWheel(true), listener);
    target.addEventListener('mousedown', () => this.#noteWheel(false), listener);
    _data?.addEventListener('mutate', this.#handleMutation);
  }

  destroy(): void {
    this.#listening.abort();
    this._data?.removeEventListener('mutate', this.#handleMutation);
    this._asyncIterator = null;
  }

  setFetchTrigger(fetchTrigger: number): void {
    this._fetchTrigger = fetchTrigger;
  }

  /** Goes on with another number of rows, after the collection has cut some away. */
  setRowCount(rowCount: number): void {
    this._rowCount = rowCount;
  }

  /** Lets the next fetch come for any reason again. */
  forgetFailure(): void {
    this.#hasFailed = false;
  }

  /** Gives the next block when the rows don't fill what can be seen, else null. Ask again once it is rendered. */
  checkViewport(forceFetch = false): Promise<FetchedBlock<K, D> | null> {
    const isNeeded = () => forceFetch || this.#isPutOff || !this.isOverflow() || this._isEndReached();
    if (this._asyncIterator && !this._fetchPromise && !this.#hasFailed && this.#isVisible() && isNeeded()) {
      this._checkViewportCount++;
      if (this._checkViewportCount === DataCollectionUtils.CHECKVIEWPORT_THRESHOLD) {
        Logger.warn(
          'Viewport not satisfied after multiple fetch, make sure the component is height constrained or specify a scroller.',
        );
      }
      const { scrollTop } = this._element;
      if (this.#mayFetch(scrollTop, true)) {
        if (this.#isPutOff) this._lastFetchTrigger = scrollTop;
        return this._fetchMoreRows();
      }
    }
    this._checkViewportCount = 0;
    return Promise.resolve(null);
  }

  /** Nobody misses rows in a collection that is hidden. */
  #isVisible(): boolean {
    return this._element.clientHeight > 0 && this.options.contentElement?.checkVisibility() !== false;
  }

  isOverflow(): boolean {
    const { isOverflow, contentElement } = this.options;
    if (isOverflow) return isOverflow();
    const { scrollHeight } = contentElement ?? this._element;
    return scrollHeight > this._element.clientHeight + this._fetchTrigger;
  }

  /** Gives the next block; null when there is none, or while another one is on its way. */
  async _fetchMoreRows(): Promise<FetchedBlock<K, D> | null> {
    if (!this._asyncIterator || this._fetchPromise) return null;
    this.#isPutOff = false;
    this._fetchPromise = readBlock(this._asyncIterator, this._rowCount, this.options.maxCount);
    try {
      const block = await this._fetchPromise;
      this._rowCount += block.data.length;
      if (block.done || block.maxCountReached) this._asyncIterator = null;
      this.#hasFailed = false;
      return block;
    } catch (reason) {
      this.#hasFailed = true;
      // The old iteration may give nothing any more, or leave rows out.
      if (this._asyncIterator) this._asyncIterator = this.options.startAnew?.() ?? this._asyncIterator;
      throw reason;
    } finally {
      this._fetchPromise = null;
    }
  }

  _getScrollEventElement(): HTMLElement | Window {
    return this._element === document.documentElement ? window : this._element;
  }

  _isEndReached(): boolean {
    return this.#getMaxScrollTop() - this._element.scrollTop < 1;
  }

  /** For a collection that scrolls by itself. */
  _handleScrollerScrollTop(scrollTop: number, maxScrollTop: number): void {
    if (!this._fetchPromise && this._asyncIterator) {
      if (maxScrollTop !== this._lastMaxScrollTop) {
        this._lastMaxScrollTop = maxScrollTop;
        this._nextFetchTrigger = Math.max(0, (maxScrollTop - this._fetchTrigger - scrollTop) / 2);
      }
      const distance = scrollTop - this._lastFetchTrigger;
      if (this._nextFetchTrigger !== undefined && distance > this._nextFetchTrigger) {
        this._doFetch(scrollTop);
        return;
      }
    }
    if (maxScrollTop - scrollTop >= 1 || scrollTop <= this._fetchTrigger) return;
    if (!this._fetchPromise) {
      if (this._asyncIterator) this._doFetch(scrollTop);
    } else if (this._asyncIterator) {
      this.options.request?.();
    } else {
      this.options.error();
    }
  }

  /** For a collection inside of what scrolls. */
  _handleExternalScrollerScrollTop(scrollTop: number, scrollerHeight: number): void {
    const { contentElement, fetchThreshold = 0.25 } = this.options;
    if (this._fetchPromise || !this._asyncIterator || !contentElement || !this.#isVisible()) return;
    const { bottom, height } = contentElement.getBoundingClientRect();
    // The earlier start is limited, or a long collection would fetch at every move.
    const headStart = Math.min(height * fetchThreshold, scrollerHeight);
    if (bottom - this.#getTop() - this._fetchTrigger - headStart <= scrollerHeight) this._doFetch(scrollTop);
  }

  async _doFetch(scrollTop: number): Promise<void> {
    this._nextFetchTrigger = undefined;
    this.#isPutOff = !this.#mayFetch(scrollTop - this._fetchTrigger, false);
    if (this.#isPutOff) return;
    this._lastFetchTrigger = scrollTop;
    const isMouseWheel = this._isScrollTriggeredByMouseWheel;
    try {
      const block = await this._fetchMoreRows();
      if (block) this.options.success({ ...block, isMouseWheel });
    } catch (reason) {
      this.options.error(reason);
    }
  }

  _handleDataRowMutateEvent({ detail: { add, remove } }: DataProviderMutationEvent<K, D>): void {
    if (!this._asyncIterator) return;
    if (add?.indexes) {
      // A row right behind the fetched ones comes to stand among them, and the next one behind it.
      for (const index of add.indexes) if (this._rowCount > 0 && index <= this._rowCount) this._rowCount++;
    } else if (add) {
      this._rowCount += this.#countFetched(add.addBeforeKeys ?? add.afterKeys ?? []);
    }
    if (remove?.indexes) {
      const { _rowCount } = this;
      this._rowCount -= remove.indexes.filter((index) => index < _rowCount).length;
    } else if (remove) {
      this._rowCount -= this.#countFetched(remove.keys);
    }
  }

  readonly #handleMutation = (event: DataProviderMutationEvent<K, D>) =>
    this._handleDataRowMutateEvent(event);

  #handleScroll(): void {
    const { scrollTop, clientHeight } = this._element;
    const isForward = scrollTop > this.#scrollTop;
    this.#scrollTop = scrollTop;
    if (this.#hasFailed && !isForward) return;
    if (this.options.contentElement) this._handleExternalScrollerScrollTop(scrollTop, clientHeight);
    else this._handleScrollerScrollTop(scrollTop, this.#getMaxScrollTop());
  }

  #noteWheel(isWheel: boolean): void {
    this._isScrollTriggeredByMouseWheel = isWheel;
  }

  #mayFetch(scrollTop: number, isFromViewportCheck: boolean): boolean {
    return this.options.beforeFetch?.(scrollTop, isFromViewportCheck) ?? true;
  }

  #getMaxScrollTop(): number {
    return this._element.scrollHeight - this._element.clientHeight;
  }

  /** Where what can be seen begins in the window. */
  #getTop(): number {
    return this._element === document.documentElement ? 0 : this._element.getBoundingClientRect().top;
  }

  #countFetched(keys: Iterable<K | null>): number {
    const { localKeyValidator } = this.options;
    return [...keys].filter((key) => key !== null && localKeyValidator?.(key)).length;
  }
}
