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
import { type DataProviderMutationEvent, DataProviderRefreshEvent } from '../contract/data-provider-events';
import { type Criteria, getCriteria, haveSameCriteria } from '../contract/fetch-criteria';
import { describeItems, dispatchMutation } from '../contract/item-changes';
import { containsKeysByFetch, makeIterable, runUnlessAborted, toBlock } from '../contract/iteration';
import { joinEvents } from '../contract/joined-events';
import type { Place } from '../contract/reading-places';
import { applyMutation, type FlatMutation } from './flat-mutations';
import type { FlatRow, RowSource } from './flat-row';
import { FlatRows } from './flat-rows';
import { runWhenFilled } from './list-filling';
import { WrappingProvider } from './wrapping-provider';

/** Where a reader goes on. */
interface Start<K, D> {
  list: FlatRows<K, D>;
  place: Place;
}

/**
 * A view that keeps the rows that were read through it, so that further readers get them at once. Whoever begins a new
 * list waits for nothing that is under way in the one before.
 */
export abstract class KeptRowsView<K, D> extends WrappingProvider<K, D> {
  protected source: RowSource<K, D>;
  protected list: FlatRows<K, D>;
  /** What the list has yet to take in. */
  #changes: DataProviderMutationEvent<K, D>[] = [];
  /** For each read that is under way, the rows that have left the list meanwhile. */
  readonly #goneKeys = new Set<Set<K>>();

  constructor(dataProvider: DataProvider<K, D>, tree: Pick<RowSource<K, D>, 'getChildren' | 'isExpanded'>) {
    super(dataProvider);
    this.source = { ...tree, provider: dataProvider, criteria: {}, clientId: Symbol('view') };
    this.list = new FlatRows(this.source);
  }

  /** The row as the readers get it. */
  protected abstract toItem(row: FlatRow<K, D>): Item<K, D>;

  override fetchFirst(params: FetchListParameters<D> = {}): FetchListIterable<K, D> {
    let start: Promise<Start<K, D>> | undefined;
    const next = () => {
      start ??= this.#begin(params, (list) => list.places.add());
      return this.#read(start, params, ({ place }, items, done) => {
        place.offset += items.length;
        return { value: toBlock(items, params), done };
      });
    };
    return makeIterable(next, params.signal);
  }

  override fetchByOffset(params: FetchByOffsetParameters<D>): Promise<FetchByOffsetResults<K, D>> {
    const toResults = (_: unknown, results: Item<K, D>[], done: boolean) => ({
      fetchParameters: params,
      results,
      done,
    });
    const offset = Math.max(params.offset ?? 0, 0);
    return runUnlessAborted(params.signal, () =>
      this.#read(
        this.#begin(params, () => ({ offset })),
        params,
        toResults,
        1,
      ),
    );
  }

  override async fetchByKeys(params: FetchByKeysParameters<K>): Promise<FetchByKeysResults<K, D>> {
    const results = new ZqMap<K, Item<K, D>>();
    const otherKeys = new ZqSet<K>();
    const list = await this.#getList();
    for (const key of params.keys) {
      const row = list.get(key);
      if (row) results.set(key, this.toItem(row));
      else otherKeys.add(key);
    }
    if (otherKeys.size === 0) return { fetchParameters: params, results };
    const others = await super.fetchByKeys({ ...params, keys: otherKeys });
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
   * Brings a change into the list. A row that goes and comes back at once only moves there.
   * @param announce gets what has changed; null when the rows will be read anew instead
   */
  protected takeOver(
    event: DataProviderMutationEvent<K, D>,
    announce?: (change: FlatMutation<K, D> | null) => void,
  ): void {
    const { list } = this;
    this.#changes.push(event);
    list.isBehind = true;
    for (const key of event.detail.add?.keys ?? []) list.movingKeys.add(key);
    list.queue.runChange('Taking over changed rows', async () => {
      list.isBehind = false;
      list.movingKeys.clear();
      if (list !== this.list) return;
      const events = joinEvents(this.#changes) as DataProviderMutationEvent<K, D>[];
      this.#changes = [];
      const changes: (FlatMutation<K, D> | null)[] = [];
      for (const { detail } of events) {
        const change = await applyMutation(list, this.source, detail);
        // A list that has been begun meanwhile holds all changes.
        if (list !== this.list) return;
        changes.push(change);
        if (change) continue;
        this.forgetRows();
        break;
      }
      // All at once, so that those who hear of it can join them too.
      for (const change of changes) announce?.(change);
    });
  }

  /** Takes note of rows that readers are told have gone. */
  protected followRemoval(goneKeys: Iterable<K>): void {
    for (const keys of this.#goneKeys) for (const key of goneKeys) keys.add(key);
  }

  /**
   * Puts rows once more in their places that have gone during a read and come with it. Readers take in changes only after
   * the block that they wait for, and then lose these rows, or have them among others.
   */
  #tellOfReturn(list: FlatRows<K, D>, keys: K[]): void {
    if (list !== this.list) return;
    if (list.isBehind) {
      // Readers may have been told of what the list has yet to take in.
      list.queue.run(() => this.#tellOfReturn(list, keys));
      return;
    }
    const rows = keys.flatMap((key) => list.get(key) ?? []);
    const places = list.locate(new Set(rows)).map(({ item, index }) => ({
      item: this.toItem(list.get(item.metadata.key)!),
      index,
    }));
    if (places.length === 0) return;
    // Only the positions hold: others may still come right behind these rows.
    const part = describeItems(places);
    dispatchMutation(this, { remove: part, add: part });
  }

  /** Called when rows have come or changed of which no event tells, since their block was still on its way. */
  protected followChange(_rows: FlatRow<K, D>[]): void {}

  /** Has readers begin anew when the rows that have come last may stand in the wrong places. */
  protected checkPlaces(list: FlatRows<K, D>): void {
    if (!list.isDoubtful || list !== this.list) return;
    this.forgetRows();
    this.dispatchEvent(new DataProviderRefreshEvent());
  }

  protected forgetRows(): void {
    const { list } = this;
    list.queue.abandon();
    this.#changes = [];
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

  /** The list with the changes so far. One of them may have begun a new one. */
  async #getList(): Promise<FlatRows<K, D>> {
    const { list } = this;
    await list.queue.run(() => {});
    return list === this.list ? list : this.#getList();
  }

  async #begin(criteria: Criteria<D>, getPlace: (list: FlatRows<K, D>) => Place): Promise<Start<K, D>> {
    this.#takeCriteria(criteria);
    const list = await this.#getList();
    return { list, place: getPlace(list) };
  }

  /**
   * Does something with rows of the list as soon as they are there.
   * @param work also gets whether it is known that no row follows
   * @param furtherCount how many rows to fetch behind these, if any are missing, so that this is known
   */
  async #read<T>(
    start: Promise<Start<K, D>>,
    { size = -1, signal }: FetchListParameters<D>,
    work: (start: Start<K, D>, items: Item<K, D>[], isEnd: boolean) => T,
    furtherCount = 0,
  ): Promise<T> {
    const goneKeys = new ZqSet<K>();
    this.#goneKeys.add(goneKeys);
    try {
      const { list, place } = await start;
      const getEnd = () => (size < 0 ? Number.POSITIVE_INFINITY : place.offset + size);
      const getCount = (hasFetched: boolean) => {
        // Some providers tell only their latest reader of changes, so nobody may fetch what is no longer wanted.
        if (signal?.aborted) return 0;
        return getEnd() + (hasFetched || list.length < getEnd() ? furtherCount : 0);
      };
      list.noteBlockSize(size);
      const followChange = (rows: FlatRow<K, D>[]) => {
        if (list === this.list) this.followChange(rows);
      };
      const readRows = () => {
        const rows = list.slice(place.offset, getEnd());
        const returned = rows.map(({ item }) => item.metadata.key).filter((key) => goneKeys.has(key));
        if (returned.length > 0) list.queue.run(() => this.#tellOfReturn(list, returned));
        const isEnd = list.isComplete && place.offset + rows.length >= list.length;
        const items = rows.map((row) => this.toItem(row));
        return work({ list, place }, items, isEnd);
      };
      const result = await runWhenFilled(list, this.source, getCount, size, readRows, followChange);
      this.checkPlaces(list);
      return result;
    } finally {
      this.#goneKeys.delete(goneKeys);
    }
  }
}
