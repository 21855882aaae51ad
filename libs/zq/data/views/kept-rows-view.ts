import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import type {
  ContainsKeysResults,
  DataProvider,
  FetchByKeysParameters,
  FetchByKeysResults,
  FetchByOffsetParameters,
  FetchByOffsetResults,
  FetchListIterable,
  FetchListParameters,
  Item,
} from '../contract/data-provider';
import type { DataProviderMutationEvent } from '../contract/data-provider-events';
import { type Criteria, getCriteria, haveSameCriteria } from '../contract/fetch-criteria';
import { containsKeysByFetch, makeIterable, runUnlessAborted, toBlock } from '../contract/iteration';
import type { Place } from '../contract/reading-places';
import { applyMutation, type FlatMutation } from './flat-mutations';
import type { FlatRow, RowSource } from './flat-row';
import { FlatRows } from './flat-rows';
import { WrappingProvider } from './wrapping-provider';

/**
 * A view that keeps the rows that were read through it, so that further readers get them at once. Whoever begins a new
 * list waits for nothing that is under way in the one before.
 */
export abstract class KeptRowsView<K, D> extends WrappingProvider<K, D> {
  protected source: RowSource<K, D>;
  protected list: FlatRows<K, D>;

  constructor(dataProvider: DataProvider<K, D>, tree: Pick<RowSource<K, D>, 'getChildren' | 'isExpanded'>) {
    super(dataProvider);
    this.source = { ...tree, provider: dataProvider, criteria: {} };
    this.list = new FlatRows(this.source);
  }

  /** The row as the readers get it. */
  protected abstract toItem(row: FlatRow<K, D>): Item<K, D>;

  override fetchFirst(params: FetchListParameters<D> = {}): FetchListIterable<K, D> {
    let list: FlatRows<K, D> | undefined;
    let place: Place | undefined;
    const readBlock = async (rows: FlatRows<K, D>) => {
      list = rows;
      place ??= list.places.add();
      const items = await this.#read(list, place.offset, params.size ?? -1);
      place.offset += items.length;
      return { value: toBlock(items, params), done: list.isComplete && place.offset >= list.length };
    };
    const next = () => {
      const rows = list;
      if (rows) return rows.queue.run(() => readBlock(rows));
      this.#takeCriteria(params);
      return this.#runInTurn(readBlock);
    };
    return makeIterable(next, params.signal);
  }

  override fetchByOffset(params: FetchByOffsetParameters<D>): Promise<FetchByOffsetResults<K, D>> {
    const { size = -1 } = params;
    const offset = Math.max(params.offset ?? 0, 0);
    const readBlock = async (list: FlatRows<K, D>) => {
      // One row more than wanted tells whether others follow.
      const items = await this.#read(list, offset, size < 0 ? size : size + 1);
      const results = size < 0 ? items : items.slice(0, size);
      return { fetchParameters: params, results, done: results.length === items.length };
    };
    this.#takeCriteria(params);
    return this.#runInTurn((list) => runUnlessAborted(params.signal, () => readBlock(list)));
  }

  override async fetchByKeys(params: FetchByKeysParameters<K>): Promise<FetchByKeysResults<K, D>> {
    const results = new ZqMap<K, Item<K, D>>();
    const otherKeys = new ZqSet<K>();
    await this.#runInTurn((list) => {
      for (const key of params.keys) {
        const row = list.get(key);
        if (row) results.set(key, this.toItem(row));
        else otherKeys.add(key);
      }
    });
    if (otherKeys.size === 0) return { fetchParameters: params, results };
    const others = await this.dataProvider.fetchByKeys({ ...params, keys: otherKeys });
    for (const [key, item] of others.results) results.set(key, item);
    return { fetchParameters: others.fetchParameters, results };
  }

  override containsKeys(params: FetchByKeysParameters<K>): Promise<ContainsKeysResults<K>> {
    return containsKeysByFetch(this, params);
  }

  override isEmpty(): 'yes' | 'no' | 'unknown' {
    if (this.list.length > 0) return 'no';
    return this.list.isComplete ? 'yes' : this.dataProvider.isEmpty();
  }

  /**
   * Brings a change into the list after the reads that are under way.
   * @param announce gets what has changed; null when the rows will be read anew instead
   */
  protected takeOver(
    { detail }: DataProviderMutationEvent<K, D>,
    announce?: (change: FlatMutation<K, D> | null) => unknown,
  ): void {
    const fetchCount = FlatRows.getFetchCount();
    const { list } = this;
    list.queue.runChange('Taking over changed rows', async () => {
      const change = list === this.list && (await applyMutation(list, this.source, detail, fetchCount));
      // A list that has been begun meanwhile holds the change.
      if (change === false || list !== this.list) return;
      if (!change) this.forgetRows();
      await announce?.(change);
    });
  }

  protected forgetRows(): void {
    const { list } = this;
    list.queue.abandon();
    // Who is still reading it goes on with the rows that the provider has then.
    list.queue.run(() => list.restartReading());
    this.list = new FlatRows(this.source);
  }

  /** Another order or filter than before begins a new list. */
  #takeCriteria(params: Criteria<D>): void {
    if (haveSameCriteria(params, this.source.criteria)) return;
    this.source = { ...this.source, criteria: getCriteria(params) };
    this.forgetRows();
  }

  /** Does something with the list once the changes so far are in it. One of them may have begun a new list. */
  async #runInTurn<T>(work: (list: FlatRows<K, D>) => T | Promise<T>): Promise<T> {
    const { list } = this;
    const result = await list.queue.run(async () => list === this.list && { value: await work(list) });
    return result ? result.value : this.#runInTurn(work);
  }

  /** @param size -1 for all rows from the offset on */
  async #read(list: FlatRows<K, D>, offset: number, size: number): Promise<Item<K, D>[]> {
    const end = size < 0 ? Number.POSITIVE_INFINITY : offset + size;
    await list.fill(end, size);
    return list.slice(offset, end).map((row) => this.toItem(row));
  }
}
