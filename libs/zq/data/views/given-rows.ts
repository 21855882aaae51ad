import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import type {
  DataProvider,
  DataProviderMutationEventDetail,
  FetchListIterable,
  FetchListParameters,
  Item,
} from '../contract/data-provider';
import { type EventRow, readEventRows, selectRows } from '../contract/event-rows';
import { makeIterable, toBlock, toItems } from '../contract/iteration';
import { WorkQueue } from '../contract/work-queue';
import { describeChange, findOldPlaces } from '../providers/array-changes';

/** How many rows an iteration has given, and whether that were all. */
export interface FetchedCount {
  count: number;
  done: boolean;
}

/** The rows that an iteration with a filter has given, kept in step with changes of all rows. */
export class GivenRows<K, D> {
  readonly fetched: FetchedCount = { count: 0, done: false };
  #items = new ZqMap<K, Item<K, D>>();
  /** Rows that have changed since the given ones were compared with those that pass now. */
  #changedKeys = new ZqSet<K>();
  /** Rows that have gone during the latest read. Those that it brings may be from before that. */
  #removedKeys = new ZqSet<K>();
  /**
   * For each block that the reader waits for, the rows that it was told meanwhile have gone. It takes that in behind the
   * block, and so would lose those that have come back.
   */
  readonly #goneKeys = new Set<Set<K>>();
  /** Whether rows have come or gone among the given ones, so that the iteration doesn't go on right behind them. */
  #hasChanged = false;
  /** How many comparisons are still to come, or under way. */
  #comparisonCount = 0;
  /** Rows that are on their way may be from before a change, so all that changes then is compared afterwards. */
  #isReading = false;
  readonly #queue = new WorkQueue();

  /**
   * @param passes tells of a row whether the filter lets it pass, where that can be said here
   * @param announce tells the reader what has become of its rows
   */
  constructor(
    private readonly provider: Pick<DataProvider<K, D>, 'fetchFirst' | 'fetchByOffset'>,
    private readonly params: FetchListParameters<D>,
    private readonly passes: (row: D) => boolean | undefined,
    private readonly announce: (detail: DataProviderMutationEventDetail<K, D>) => void,
    /** Called when the reader can't be told what has become of its rows. */
    private readonly readAnew: () => void,
  ) {}

  /** Whether rows have changed and the reader is still to be told. */
  get hasUntold(): boolean {
    return this.#comparisonCount > 0;
  }

  /** Whether the first rows are still to come. */
  get isAwaited(): boolean {
    return this.fetched.count === 0 && !this.fetched.done;
  }

  iterate(): FetchListIterable<K, D> {
    const { provider, params } = this;
    const iterator = provider.fetchFirst(params)[Symbol.asyncIterator]();
    const readBlock = async (goneKeys: Set<K>) => {
      let offset = this.#items.size;
      for (;;) {
        let items: Item<K, D>[];
        let done: boolean | undefined;
        if (this.#hasChanged) {
          ({ results: items, done } = await provider.fetchByOffset({ ...params, offset }));
          offset += items.length;
        } else {
          const result = await iterator.next();
          items = toItems(result.value);
          done = result.done;
        }
        // Events may have told of some already.
        const missing = items.filter(({ metadata }) => !this.#items.has(metadata.key));
        const others = missing.filter(({ metadata }) => !goneKeys.has(metadata.key));
        if (others.length < missing.length) this.#compareLater(goneKeys);
        for (const item of others) this.#items.set(item.metadata.key, item);
        this.fetched.count += others.length;
        this.fetched.done = Boolean(done);
        if (others.length > 0 || done) return { value: toBlock(others, params), done };
      }
    };
    const next = async () => {
      const goneKeys = new ZqSet<K>();
      this.#goneKeys.add(goneKeys);
      try {
        return await this.#queue.run(() => this.#read(() => readBlock(goneKeys)));
      } finally {
        this.#goneKeys.delete(goneKeys);
      }
    };
    return makeIterable(next, params.signal);
  }

  /** Removals are told of all rows, since who shows a few may hold on to others. */
  follow({ remove, add, update }: DataProviderMutationEventDetail<K, D>): void {
    const addedKeys = new ZqSet(add?.keys);
    const removed = selectRows(remove, (key) => !addedKeys.has(key));
    for (const key of removed?.keys ?? []) {
      this.#items.delete(key);
      this.#removedKeys.add(key);
    }
    if (removed) this.#tell({ remove: { ...removed, indexes: undefined } });

    const updates = readEventRows(update);
    const staying = selectRows(update, (_, i) => this.#staysInPlace(updates[i]));
    for (const { key, data, metadata } of readEventRows(staying)) {
      this.#items.set(key, { data: data as D, metadata });
    }
    if (staying) this.#tell({ update: { ...staying, indexes: undefined } });

    const changed = [...readEventRows(add), ...updates].filter(
      ({ key, data }) =>
        !staying?.keys.has(key) && (this.#isReading || this.#items.has(key) || this.#passes(data) !== false),
    );
    if (changed.length > 0) this.#compareLater(new ZqSet(changed.map(({ key }) => key)));
  }

  /** Nobody wants to hear of the rows any more. */
  abandon(): void {
    this.#queue.abandon();
  }

  #tell(detail: DataProviderMutationEventDetail<K, D>): void {
    for (const keys of this.#goneKeys) for (const key of detail.remove?.keys ?? []) keys.add(key);
    this.announce(detail);
  }

  #compareLater(keys: Set<K>): void {
    for (const key of keys) this.#changedKeys.add(key);
    this.#comparisonCount++;
    this.#queue.runChange('Reading filtered rows again', async () => {
      try {
        await this.#read(() => this.#compare());
      } finally {
        this.#comparisonCount--;
      }
    });
  }

  #passes(row: D | undefined): boolean | undefined {
    return row === undefined ? undefined : this.passes(row);
  }

  #staysInPlace({ key, data }: EventRow<K, D>): boolean {
    if (this.#isReading || this.params.sortCriteria?.length) return false;
    return this.#items.has(key) && this.#passes(data) === true;
  }

  async #read<T>(work: () => Promise<T>): Promise<T> {
    this.#isReading = true;
    this.#removedKeys = new ZqSet();
    try {
      return await work();
    } finally {
      this.#isReading = false;
    }
  }

  /** Reads the rows that pass now, as far as they were given, and tells the difference. */
  async #compare(): Promise<void> {
    const changedKeys = this.#changedKeys;
    // Another comparison has taken care of it, or nobody wants to know any more.
    if (changedKeys.size === 0 || this.params.signal?.aborted) return;
    this.#changedKeys = new ZqSet();
    const size = this.fetched.done ? -1 : this.#items.size + changedKeys.size;
    const { results } = await this.provider
      .fetchByOffset({ ...this.params, signal: undefined, offset: 0, size })
      .catch((error: unknown) => {
        this.readAnew();
        throw error;
      });

    const items = results.filter(({ metadata }) => !this.#removedKeys.has(metadata.key));
    const before = [...this.#items.values()];
    // What has moved behind the others comes with the next block, as readers expect.
    const end = this.fetched.done
      ? items.length
      : findOldPlaces(before, items).findLastIndex((place) => place >= 0) + 1;
    // A remote provider gives new items for rows that are still the same.
    const after = items.slice(0, end).map((item) => {
      const { key } = item.metadata;
      return changedKeys.has(key) ? item : (this.#items.get(key) ?? item);
    });
    const change = describeChange(before, after, 0);
    this.#items = new ZqMap(after.map((item) => [item.metadata.key, item]));
    this.#hasChanged = true;
    this.#tell(change);
  }
}
