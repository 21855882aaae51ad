/*
 * Remembers what an iteration has read, so that later reads by offset need not go to the provider.
 * `fetchFirst` empties the cache and wraps the iterator, whose blocks are appended as they arrive;
 * `fetchByOffset` answers from there if the range is held under the same criteria. Iterators,
 * reads and prefetches share one cache object. Late answers are told from valid ones by a `data`
 * array that is new for each window, and by a version that grows with each window and mutation.
 */
import { Context } from 'zqs/zqcontext';
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
import type {
  DataProvider,
  DataProviderCapabilities,
  FetchByOffsetParameters,
  FetchByOffsetResults,
  FetchListIterable,
  FetchListIterator,
  FetchListParameters,
  FetchListResult,
} from '../contract/data-provider';
import type { DataProviderMutationEvent, DataProviderRefreshEvent } from '../contract/data-provider-events';
import { type Criteria, getCriteria, giveAllInOrder, haveSameCriteria } from '../contract/fetch-criteria';
import { throwIfAborted, toItems } from '../contract/iteration';
import { type Cache, type CacheEntry, CacheStatus, CacheWindow } from './cache-window';
import { WrappingProvider } from './wrapping-provider';

export { type Cache, type CacheEntry, CacheStatus } from './cache-window';

export const CacheEvictionStrategy = { NEVER: 0, LRU: 1 } as const;
export type CacheEvictionStrategy = (typeof CacheEvictionStrategy)[keyof typeof CacheEvictionStrategy];

export const FetchDirection = { UP: 0, DOWN: 1 } as const;
export type FetchDirection = (typeof FetchDirection)[keyof typeof FetchDirection];

function makeCache<K, D>(): Cache<K, D> {
  return { data: [], metadata: [], done: false, startIndex: 0 };
}

/** Enters the blocks of an iteration into a cache, until a newer iteration has taken that over. */
export class AsyncIteratorWrapper<K = unknown, D = unknown> implements FetchListIterator<K, D> {
  readonly #data: unknown[];
  #hasGap = false;

  /** @param getVersion gives another number after each change of the rows */
  constructor(
    private readonly iterator: FetchListIterator<K, D>,
    private readonly cache: Cache<K, D>,
    private readonly cacheQueue: CacheEntry[],
    private readonly getVersion = () => 0,
  ) {
    // The array itself marks the iteration: `#startWindow` puts a new one into the same cache
    // object, after which the comparison in `next` fails and this iterator enters nothing more.
    this.#data = cache.data;
  }

  next(): Promise<IteratorResult<FetchListResult<K, D>, FetchListResult<K, D>>> {
    const version = this.getVersion();
    const promise = this.iterator.next();
    const record = ({ value, done }: IteratorResult<FetchListResult<K, D>, FetchListResult<K, D>>) => {
      // A block that was under way during a change may be from before it or from after it.
      this.#hasGap ||= version !== this.getVersion();
      // Blocks are appended without a position, so the one after a gap would land too early: with
      // rows 25 to 49 left out, row 50 would become row 25. Hence a gap is final for this
      // iterator.
      if (this.#hasGap || this.cache.data !== this.#data) return;
      new CacheWindow(this.cache, this.cacheQueue).append(toItems(value), Boolean(done));
    };
    // A failure is the caller's.
    promise.then(record, () => {});
    // `record` was attached first, so the block has been entered by the time the caller's own
    // handlers run.
    return promise;
  }
}

export class AsyncIterableWrapper<K = unknown, D = unknown> implements FetchListIterable<K, D> {
  constructor(
    private readonly iterable: FetchListIterable<K, D>,
    private readonly cache: Cache<K, D>,
    private readonly cacheQueue: CacheEntry[],
    private readonly getVersion?: () => number,
  ) {}

  [Symbol.asyncIterator](): FetchListIterator<K, D> {
    const iterator = this.iterable[Symbol.asyncIterator]();
    return new AsyncIteratorWrapper(iterator, this.cache, this.cacheQueue, this.getVersion);
  }
}

/**
 * Keeps the rows of the latest iteration, and answers reads by offset from them. With the strategy `LRU`, blocks that
 * nobody reads any longer are dropped, and fetched again when readers come near.
 */
export default class CachingDataProvider<K = unknown, D = unknown> extends WrappingProvider<K, D> {
  readonly CACHE_MISS_THRESHOLD = 5;
  readonly cache: Cache<K, D>;
  cacheQueue: CacheEntry[] = [];
  strategy: CacheEvictionStrategy = CacheEvictionStrategy.NEVER;
  prefetching = false;
  /** Where the latest read by offset began. */
  currentStart = 0;
  #criteria: Criteria<D> = {};
  /** Grows with each change of what the positions in the cache stand for. */
  #version = 0;
  /** Whether the cache holds all changes. */
  #isCurrent = true;

  constructor(
    dataProvider: DataProvider<K, D>,
    cache?: Cache<K, D> | null,
    readonly options?: object,
  ) {
    super(dataProvider);
    this.cache = cache ?? makeCache();
  }

  override fetchFirst(params: FetchListParameters<D> = {}): FetchListIterable<K, D> {
    // Comes first because it replaces `cacheQueue`: a wrapper made earlier would enter its blocks
    // in the old queue.
    this.#startWindow(getCriteria(params));
    const getVersion = () => this.#version;
    return new AsyncIterableWrapper(super.fetchFirst(params), this.cache, this.cacheQueue, getVersion);
  }

  override async fetchByOffset(params: FetchByOffsetParameters<D>): Promise<FetchByOffsetResults<K, D>> {
    const { size = -1 } = params;
    const offset = Math.max(params.offset ?? 0, 0);
    const window = new CacheWindow(this.cache, this.cacheQueue);
    const wantedEnd = size < 0 ? Number.POSITIVE_INFINITY : offset + size;
    // Once the last row is known, a read may reach beyond it. With 30 rows cached and `done` set,
    // offset 20 and size 25 want an end of 45, which is cut to 30. Without `done`, 45 lies outside
    // the window and the provider is asked, as it is for a negative size.
    const end = this.cache.done ? Math.min(wantedEnd, window.end) : wantedEnd;
    const isInWindow = offset >= this.cache.startIndex && end <= window.end;
    if (!isInWindow || !this.#isCurrent || !haveSameCriteria(params, this.#criteria)) {
      return super.fetchByOffset(params);
    }

    throwIfAborted(params.signal);
    this.#tidyUp(window, offset, end);
    const results = window.getItems(offset, end);
    if (results) return { fetchParameters: params, results, done: this.cache.done && end === window.end };
    // The window covers the range, but some of its rows were dropped. They are put back only if no
    // mutation or new window came during the fetch, since `offset` may mean other rows by then.
    // The reader gets the answer either way.
    const version = this.#version;
    const answer = await super.fetchByOffset(params);
    if (version === this.#version) window.putItems(offset, answer.results);
    return answer;
  }

  override getCapability<N extends keyof DataProviderCapabilities>(
    name: N,
  ): DataProviderCapabilities[N] | null;
  override getCapability(name: keyof DataProviderCapabilities): object | null {
    const capability = super.getCapability(name);
    return name === 'fetchFirst' || name === 'fetchCapability'
      ? { ...capability, caching: 'visitedByCurrentIterator' }
      : capability;
  }

  protected override followMutation(event: DataProviderMutationEvent<K, D>): void {
    const { remove, add, update } = event.detail;
    // In another order, or with a filter, the positions that events tell are not those in the cache.
    const isInOrder = giveAllInOrder(this.#criteria);
    const isPlaced = [remove, add, update].every((part) => !part?.keys.size || part.indexes);
    this.#version++;
    // Once false, this stays so until `#startWindow`. A row added without an index leaves unknown
    // where later ones have moved, so reads by offset go to the provider from then on.
    this.#isCurrent &&= isPlaced && isInOrder;
    if (isInOrder) new CacheWindow(this.cache, this.cacheQueue).follow(event.detail);
    super.followMutation(event);
  }

  protected override followRefresh(event: DataProviderRefreshEvent<K>): void {
    this.#startWindow(this.#criteria);
    super.followRefresh(event);
  }

  #startWindow(criteria: Criteria<D>): void {
    Object.assign(this.cache, makeCache());
    this.cacheQueue = [];
    this.#criteria = criteria;
    this.#version++;
    this.#isCurrent = true;
  }

  /** Drops what nobody reads, and fetches again what comes next in the direction in which the reader goes. */
  #tidyUp(window: CacheWindow<K, D>, start: number, end: number): void {
    window.countMisses(start, end);
    const direction = start < this.currentStart ? FetchDirection.UP : FetchDirection.DOWN;
    this.currentStart = start;
    if (this.strategy !== CacheEvictionStrategy.LRU) return;
    for (const entry of this.cacheQueue) {
      if (entry.status === CacheStatus.READY && entry.miss >= this.CACHE_MISS_THRESHOLD) window.purge(entry);
    }
    // The row just outside the range. If the last read began at 50 and this one covers 25 up to
    // 50, the reader goes up and row 24 is looked up. With the same or a later start it is the row
    // at `end`.
    const next = window.findEntry(direction === FetchDirection.UP ? start - 1 : end);
    if (next?.status === CacheStatus.PURGED && !this.prefetching) this.#prefetch(window, next);
  }

  /**
   * Isn't awaited by the read that starts it, so a failed fetch has to end here. `prefetching`
   * lets only one run at a time.
   */
  async #prefetch(window: CacheWindow<K, D>, entry: CacheEntry): Promise<void> {
    const resolve = Context.getPageContext()
      .getBusyContext()
      .addBusyState({ description: 'fetching dropped rows again' });
    const version = this.#version;
    // The `end` of an entry is inclusive: one from 25 to 49 has 25 rows. Its bounds count from
    // `startIndex`, which is added to get the provider's offset.
    const size = entry.end - entry.start + 1;
    const offset = this.cache.startIndex + entry.start;
    this.prefetching = true;
    window.setStatus(entry, CacheStatus.FETCHING);
    Logger.info(`pre-fetching to refill cache - offset: ${offset} size: ${size}`);
    try {
      const { results } = await super.fetchByOffset({ ...this.#criteria, offset, size });
      if (version === this.#version) window.putItems(offset, results);
      Logger.info(`pre-fetch result returned and cache is fulfilled - offset: ${offset} size: ${size}`);
    } catch (error) {
      // Who reads the rows fetches them then.
      Logger.info('pre-fetch failed: %o', error);
    } finally {
      // Still `FETCHING` here means that the rows were not put in. Marked as purged again, the
      // entry can be fetched by a later read.
      if (entry.status === CacheStatus.FETCHING) window.setStatus(entry, CacheStatus.PURGED);
      this.prefetching = false;
      resolve();
    }
  }
}

registerLegacyNamespaceProp('CachingDataProvider', CachingDataProvider);
