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
import { describeChange } from '../providers/array-changes';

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
  /** Whether rows have come or gone among the given ones, so that the iteration doesn't go on right behind them. */
  #hasChanged = false;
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
  ) {}

  iterate(): FetchListIterable<K, D> {
    const { provider, params } = this;
    const iterator = provider.fetchFirst(params)[Symbol.asyncIterator]();
    const readBlock = async () => {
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
        // Events may have told of some already. The reader takes removals in after the block, so what comes back is new.
        const others = items.filter(
          ({ metadata }) => !this.#items.has(metadata.key) && !this.#removedKeys.has(metadata.key),
        );
        for (const item of others) this.#items.set(item.metadata.key, item);
        this.fetched.count += others.length;
        this.fetched.done = Boolean(done);
        if (others.length > 0 || done) return { value: toBlock(others, params), done };
      }
    };
    return makeIterable(() => this.#queue.run(() => this.#read(readBlock)), params.signal);
  }

  /** Removals are told of all rows, since who shows a few may hold on to others. */
  follow({ remove, add, update }: DataProviderMutationEventDetail<K, D>): void {
    const addedKeys = new ZqSet(add?.keys);
    const removed = selectRows(remove, (key) => !addedKeys.has(key));
    for (const key of removed?.keys ?? []) {
      this.#items.delete(key);
      this.#removedKeys.add(key);
    }
    if (removed) this.announce({ remove: { ...removed, indexes: undefined } });

    const updates = readEventRows(update);
    const staying = selectRows(update, (_, i) => this.#staysInPlace(updates[i]));
    for (const { key, data, metadata } of readEventRows(staying)) {
      this.#items.set(key, { data: data as D, metadata });
    }
    if (staying) this.announce({ update: { ...staying, indexes: undefined } });

    const changed = [...readEventRows(add), ...updates].filter(
      ({ key, data }) =>
        !staying?.keys.has(key) && (this.#isReading || this.#items.has(key) || this.#passes(data) !== false),
    );
    if (changed.length === 0) return;
    for (const { key } of changed) this.#changedKeys.add(key);
    this.#queue.runChange('Reading filtered rows again', () => this.#read(() => this.#compare()));
  }

  /** Nobody wants to hear of the rows any more. */
  abandon(): void {
    this.#queue.abandon();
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
    // Another comparison has taken care of it.
    if (changedKeys.size === 0) return;
    this.#changedKeys = new ZqSet();
    const size = this.fetched.done ? -1 : this.#items.size + changedKeys.size;
    const { results } = await this.provider
      .fetchByOffset({ ...this.params, offset: 0, size })
      .catch((error: unknown) => {
        // The next comparison makes up for it.
        for (const key of changedKeys) this.#changedKeys.add(key);
        throw error;
      });

    const items = results.filter(({ metadata }) => !this.#removedKeys.has(metadata.key));
    const end = this.fetched.done
      ? items.length
      : items.findLastIndex(({ metadata }) => this.#items.has(metadata.key)) + 1;
    // A remote provider gives new items for rows that are still the same.
    const after = items.slice(0, end).map((item) => {
      const { key } = item.metadata;
      return changedKeys.has(key) ? item : (this.#items.get(key) ?? item);
    });
    const change = describeChange([...this.#items.values()], after, 0);
    this.#items = new ZqMap(after.map((item) => [item.metadata.key, item]));
    this.#hasChanged = true;
    this.announce(change);
  }
}
