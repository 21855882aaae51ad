import ko from 'knockout';
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import type {
  ContainsKeysResults,
  DataProvider,
  DataProviderCapabilities,
  DataProviderMutationEventDetail,
  FetchByKeysParameters,
  FetchByKeysResults,
  FetchByOffsetParameters,
  FetchByOffsetResults,
  FetchListIterable,
  FetchListParameters,
  Item,
} from '../contract/data-provider';
import { DataProviderMutationEvent, DataProviderRefreshEvent } from '../contract/data-provider-events';
import { type Criteria, getCriteria, haveSameCriteria } from '../contract/fetch-criteria';
import { FILTER_CAPABILITY, type FilterOptions, toFilter } from '../contract/filter';
import type { Filter, FilterCriterion } from '../contract/filter-definition';
import { containsKeysByFetch, makeIterable, throwIfAborted, toBlock } from '../contract/iteration';
import { endWithView, makeWeakListener } from '../contract/listening';
import { ReadingPlaces } from '../contract/reading-places';
import { type KeyAttributes, readKey } from '../contract/row-access';
import { makeRowComparator } from '../contract/sorting';
import { GenericEventTarget } from '../contract/zqeventtarget';
import { describeChange } from './array-changes';

export interface ArrayDataProviderOptions extends FilterOptions {
  /** The field that holds a row's key, "id" when absent; see `KeyAttributes`. */
  keyAttributes?: KeyAttributes;
}

const CAPABILITIES: Partial<DataProviderCapabilities> = {
  fetchFirst: { iterationSpeed: 'immediate', caching: 'all' },
  fetchByKeys: { implementation: 'lookup' },
  fetchByOffset: { implementation: 'randomAccess' },
  fetchCapability: { caching: 'all' },
  sort: { attributes: 'multiple' },
  filter: FILTER_CAPABILITY,
};

const getKey = <K, D>({ metadata }: Item<K, D>): K => metadata.key;

/** Makes keys that none of the rows has, nor one that a server adds later: it numbers them from 0 or 1 on. */
export function countKeys(rows: Iterable<unknown>, keyAttributes?: KeyAttributes): () => number {
  let count = 0;
  return hasOwnKeys(rows, keyAttributes) ? () => --count : () => count++;
}

/** Whether the rows bring their keys. An empty list may get such rows. */
function hasOwnKeys(rows: Iterable<unknown>, keyAttributes?: KeyAttributes): boolean {
  if (keyAttributes === '@index') return false;
  let isEmpty = true;
  for (const row of rows) {
    if (readKey(row, keyAttributes) != null) return true;
    isEmpty = false;
  }
  return isEmpty;
}

/** The rows that were asked for last, in the wanted order. */
interface Selection<K, D> {
  version: number;
  criteria: Criteria<D>;
  items: Item<K, D>[];
}

/** A provider over a list of rows. Changes of an observable list reach those who listen. */
export class ArrayDataProvider<K = unknown, D = unknown>
  extends GenericEventTarget
  implements DataProvider<K, D>
{
  /** Changes with every change of the rows. */
  #version = 0;
  #items: Item<K, D>[];
  readonly #places = new ReadingPlaces();
  #itemsByKey?: Map<K, Item<K, D>>;
  #selection?: Selection<K, D>;
  /** Rows that are to be taken over once the code that changes them has ended. */
  #waitingRows?: D[];

  /**
   * @param data the rows, or an observable that holds them
   * @param _makeKey gives a key to a row that has none
   */
  constructor(
    data: D[] | ko.Subscribable<D[]>,
    protected readonly options: ArrayDataProviderOptions = {},
    readonly _makeKey: (row: D) => number = countKeys(ko.utils.peekObservable(data), options.keyAttributes),
  ) {
    super();
    this.#items = ko.utils.peekObservable(data).map((row) => this.#makeItem(row));
    if (ko.isObservable(data)) followRows(data, this);
  }

  fetchFirst(params: FetchListParameters<D> = {}): FetchListIterable<K, D> {
    const read = params.sortCriteria?.length ? this.#readSorted(params) : this.#readInPlace(params);
    const { size = -1, signal } = params;
    return makeIterable(async () => {
      const items = read(size > 0 ? size : Number.POSITIVE_INFINITY);
      return { value: toBlock(items, params), done: items.length === 0 };
    }, signal);
  }

  async fetchByKeys(params: FetchByKeysParameters<K>): Promise<FetchByKeysResults<K, D>> {
    throwIfAborted(params.signal);
    const results = new ZqMap<K, Item<K, D>>();
    for (const key of params.keys) {
      const item = this._findItem(key);
      if (item) results.set(key, item);
    }
    return { fetchParameters: params, results };
  }

  containsKeys(params: FetchByKeysParameters<K>): Promise<ContainsKeysResults<K>> {
    return containsKeysByFetch(this, params);
  }

  async fetchByOffset(params: FetchByOffsetParameters<D>): Promise<FetchByOffsetResults<K, D>> {
    throwIfAborted(params.signal);
    const { size = -1 } = params;
    const offset = Math.max(params.offset ?? 0, 0);
    const items = this.#select(params);
    const end = size < 0 ? items.length : offset + size;
    return { fetchParameters: params, results: items.slice(offset, end), done: end >= items.length };
  }

  getCapability<N extends keyof DataProviderCapabilities>(name: N): DataProviderCapabilities[N] | null {
    return CAPABILITIES[name] ?? null;
  }

  async getTotalSize(): Promise<number> {
    return this.#items.length;
  }

  isEmpty(): 'yes' | 'no' {
    return this.#items.length > 0 ? 'no' : 'yes';
  }

  _getFilter(criterion: FilterCriterion<D>): Filter<D> {
    return toFilter(criterion, this.options);
  }

  _findItem(key: K): Item<K, D> | undefined {
    return this.#getItemsByKey().get(key);
  }

  /**
   * Takes over the rows that an observable holds now, and tells what has changed. A row that stands there twice, as while
   * two of them change places one after the other, is waited for until the code that changes the rows has ended.
   */
  _replaceRows(rows: D[], mayWait = true): void {
    const items = this.#items;
    this.#waitingRows = undefined;
    const shorter = Math.min(items.length, rows.length);
    let start = 0;
    while (start < shorter && items[start].data === rows[start]) start++;
    let tail = 0;
    const isSameBehind = () => items[items.length - 1 - tail].data === rows[rows.length - 1 - tail];
    while (tail < shorter - start && isSameBehind()) tail++;
    if (start + tail === items.length && items.length === rows.length) return;

    // The first row behind the change tells where additions stand.
    tail = Math.max(tail - 1, 0);
    const before = items.slice(start, items.length - tail);
    const known = new Map(before.map((item) => [item.data, item]));
    const after = rows.slice(start, rows.length - tail).map((row) => {
      const item = known.get(row) ?? this.#makeItem(row);
      known.delete(row);
      return item;
    });
    const areRepeated = this.#areRepeated(start, before, after);
    if (areRepeated && mayWait) {
      this.#waitingRows = rows;
      queueMicrotask(() => this.#waitingRows && this._replaceRows(this.#waitingRows, false));
      return;
    }
    this.#putItems(start, before.length, after);
    this.#version++;
    for (const { metadata } of before) this.#itemsByKey?.delete(metadata.key);
    for (const item of after) this.#itemsByKey?.set(item.metadata.key, item);
    if (areRepeated) this.#itemsByKey = undefined;
    const change = describeChange(before, after, start);
    this.#places.follow(change);
    this._announce(change);
    // No event can tell which of two rows with one key has come or gone.
    if (areRepeated) this._announceRefresh();
  }

  _announce(detail: DataProviderMutationEventDetail<K, D>): void {
    this.dispatchEvent(new DataProviderMutationEvent(detail));
  }

  _announceRefresh(): void {
    this.dispatchEvent(new DataProviderRefreshEvent());
  }

  #getItemsByKey(): Map<K, Item<K, D>> {
    this.#itemsByKey ??= new ZqMap(this.#items.map((item) => [item.metadata.key, item]));
    return this.#itemsByKey;
  }

  /** Whether a row that comes or goes also stands elsewhere in the list. */
  #areRepeated(start: number, before: Item<K, D>[], after: Item<K, D>[]): boolean {
    const [goneKeys, comingKeys] = [before, after].map((items) => new ZqSet(items.map(getKey)));
    if (goneKeys.size < before.length || comingKeys.size < after.length) return true;
    const itemsByKey = this.#getItemsByKey();
    if (itemsByKey.size === this.#items.length)
      return [...comingKeys].some((key) => !goneKeys.has(key) && itemsByKey.has(key));
    const others = this.#items.toSpliced(start, before.length).map(getKey);
    return others.some((key) => goneKeys.has(key) || comingKeys.has(key));
  }

  #putItems(start: number, deleteCount: number, added: Item<K, D>[]): void {
    const items = this.#items;
    // An engine takes only so many arguments.
    if (added.length > 1000) {
      this.#items = items.slice(0, start).concat(added, items.slice(start + deleteCount));
    } else {
      items.splice(start, deleteCount, ...added);
    }
  }

  /** Reads on from a place that moves with the rows. Those put in before it are left to the events that tell them. */
  #readInPlace({ filterCriterion }: FetchListParameters<D>): (size: number) => Item<K, D>[] {
    const place = this.#places.add();
    const filter = filterCriterion && this._getFilter(filterCriterion);
    return (size) => {
      const items: Item<K, D>[] = [];
      while (items.length < size && place.offset < this.#items.length) {
        const item = this.#items[place.offset++];
        if (!filter || filter.filter(item.data)) items.push(item);
      }
      return items;
    };
  }

  /** Reads in another order. After a change, all rows follow that were not given yet, wherever they belong now. */
  #readSorted(params: FetchListParameters<D>): (size: number) => Item<K, D>[] {
    const given: Item<K, D>[] = [];
    let version: number | undefined;
    let rest: Item<K, D>[] = [];
    let offset = 0;
    return (size) => {
      if (version !== this.#version) {
        version = this.#version;
        const givenKeys = new ZqSet(given.map(({ metadata }) => metadata.key));
        rest = this.#select(params).filter(({ metadata }) => !givenKeys.has(metadata.key));
        offset = 0;
      }
      const items = rest.slice(offset, offset + size);
      offset += items.length;
      for (const item of items) given.push(item);
      return items;
    };
  }

  /** The rows in the wanted order, in a list that must stay as it is. */
  #select(params: FetchListParameters<D>): Item<K, D>[] {
    const criteria = getCriteria(params);
    const { filterCriterion } = criteria;
    // What a filter of somebody else's lets pass may differ from one time to the next.
    if (filterCriterion && 'filter' in filterCriterion) return this.#filterAndSort(criteria);
    if (this.#selection?.version !== this.#version || !haveSameCriteria(this.#selection.criteria, criteria)) {
      this.#selection = { version: this.#version, criteria, items: this.#filterAndSort(criteria) };
    }
    return this.#selection.items;
  }

  #filterAndSort({ filterCriterion, sortCriteria }: Criteria<D>): Item<K, D>[] {
    const filter = filterCriterion && this._getFilter(filterCriterion);
    const items = filter ? this.#items.filter(({ data }) => filter.filter(data)) : this.#items;
    if (!sortCriteria?.length) return items;
    const compare = makeRowComparator<D>(sortCriteria);
    return items.toSorted((item1, item2) => compare(item1.data, item2.data));
  }

  _getKey(row: D): K {
    return (readKey(row, this.options.keyAttributes) ?? this._makeKey(row)) as K;
  }

  #makeItem(row: D): Item<K, D> {
    return { data: row, metadata: { key: this._getKey(row) } };
  }
}

// Outside of the constructor, whose other functions would keep the provider alive for the listener.
function followRows<K, D>(data: ko.Subscribable<D[]>, provider: ArrayDataProvider<K, D>): void {
  const listener = makeWeakListener(provider, (alive, rows: D[]) => alive._replaceRows(rows));
  endWithView(provider, data.subscribe(listener), (subscription) => subscription.dispose());
}

registerLegacyNamespaceProp('ArrayDataProvider', ArrayDataProvider);

export default ArrayDataProvider;
