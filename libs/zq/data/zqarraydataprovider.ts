/*
 * Wraps each row of a plain or observable array in an item with a key, and answers reads by
 * iteration, key or offset from that list of items. Filters and sorts are worked out on a copy, so
 * the list itself stays in the order of the array. When an observable array changes, the same
 * removals and insertions are made on the items, then the version and the key lookup are brought
 * up to date, and the event goes out last, so that a listener who reads at once finds the new
 * rows.
 */
import ko from 'knockout';
import { KeyUtils, registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import { ArrayIteration, type ItemSource } from './array-iteration';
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
} from './data-provider';
import { DataProviderMutationEvent } from './data-provider-events';
import { type FilterOptions, toFilter } from './filter';
import { makeIterable } from './iteration';
import { type KeyAttributes, readKey } from './row-access';
import { makeRowComparator } from './sorting';
import { GenericEventTarget } from './zqeventtarget';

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
  filter: {
    operators: [
      '$and',
      '$or',
      '$eq',
      '$ne',
      '$lt',
      '$lte',
      '$gt',
      '$gte',
      '$regex',
      '$exists',
      '$co',
      '$sw',
      '$ew',
    ],
    textFilter: {},
  },
};

/** A provider over a list of rows. Changes of an observable list reach those who listen. */
export class ArrayDataProvider<K = unknown, D = unknown>
  extends GenericEventTarget
  implements DataProvider<K, D>, ItemSource<K, D>
{
  /**
   * Goes up by one for each batch of changes, however many rows it holds.
   */
  version = 0;
  readonly #items: Item<K, D>[];
  /**
   * Built by the first lookup of a key and kept up to date from then on.
   */
  #itemsByKey?: Map<K, Item<K, D>>;
  /** The next key for a row that has none. */
  #sequence = 0;

  constructor(
    data: D[] | ko.ObservableArray<D>,
    private readonly options: ArrayDataProviderOptions = {},
  ) {
    super();
    // The rows are read once, here. Later changes of a plain array don't reach the items.
    this.#items = ko.unwrap(data).map((row) => this.#makeItem(row));
    if (ko.isObservable(data)) followArray(data as ko.ObservableArray<D>, this);
  }

  fetchFirst(params: FetchListParameters<D> = {}): FetchListIterable<K, D> {
    const iteration = new ArrayIteration(this, params);
    return makeIterable(async () => iteration.next(), params.signal);
  }

  async fetchByKeys(params: FetchByKeysParameters<K>): Promise<FetchByKeysResults<K, D>> {
    params.signal?.throwIfAborted();
    const results = new ZqMap<K, Item<K, D>>();
    for (const key of params.keys) {
      // Keys without a row are left out of the results.
      const item = this.#getItemsByKey().get(key);
      if (item) results.set(key, item);
    }
    return { fetchParameters: params, results };
  }

  async containsKeys(params: FetchByKeysParameters<K>): Promise<ContainsKeysResults<K>> {
    const results = new ZqSet([...params.keys].filter((key) => this.has(key)));
    return { containsParameters: params, results };
  }

  async fetchByOffset(params: FetchByOffsetParameters<D>): Promise<FetchByOffsetResults<K, D>> {
    params.signal?.throwIfAborted();
    const { size = -1 } = params;
    const offset = Math.max(params.offset ?? 0, 0);
    const items = this.select(params);
    // A negative size reads to the end. Of 10 rows, offset 8 with size 5 gives end 13, so two rows
    // come and `done` is true; offset 5 with size 5 gives end 10 and is done as well.
    const end = size < 0 ? items.length : offset + size;
    return { fetchParameters: params, results: items.slice(offset, end), done: end >= items.length };
  }

  getCapability<N extends keyof DataProviderCapabilities>(name: N): DataProviderCapabilities[N] | null {
    return CAPABILITIES[name] ?? null;
  }

  async getTotalSize(): Promise<number> {
    // Counts all rows, whatever filter a read may use.
    return this.#items.length;
  }

  isEmpty(): 'yes' | 'no' {
    return this.#items.length > 0 ? 'no' : 'yes';
  }

  select({ filterCriterion, sortCriteria }: FetchListParameters<D>): Item<K, D>[] {
    const filter = filterCriterion && toFilter(filterCriterion, this.options);
    // Without a filter the list is copied, because `sort` works in place and would otherwise shift
    // the items away from the indexes that the observable list tells.
    const items = filter ? this.#items.filter(({ data }) => filter.filter(data)) : this.#items.slice();
    if (!sortCriteria?.length) return items;
    const compare = makeRowComparator<D>(sortCriteria);
    return items.sort((item1, item2) => compare(item1.data, item2.data));
  }

  has(key: K): boolean {
    return this.#getItemsByKey().has(key);
  }

  isSameKey(key1: K, key2: K): boolean {
    return KeyUtils.equals(key1, key2);
  }

  /** Takes over what an observable list tells of its change, and tells it on. */
  _applyChanges(changes: ko.utils.ArrayChanges<D>): void {
    // Indexes of deleted rows count in the list before the change, those of added rows in the list
    // after it. The removed items must therefore be picked out before anything is spliced.
    const removed = changes
      .filter(({ status }) => status === 'deleted')
      .map(({ index }) => ({ index, item: this.#items[index] }));
    const added = changes
      .filter(({ status }) => status === 'added')
      .map(({ index, value }) => ({ index, item: this.#makeItem(value) }));
    // From the back, so that the lower indexes stay valid: taking 1 and 3 out of a, b, c, d
    // removes d, then b.
    for (const { index } of removed.toReversed()) this.#items.splice(index, 1);
    // From the front, since each index counts on the rows before it being in place: b at 1 and d
    // at 3 turn a, c into a, b, c, d.
    for (const { index, item } of added) this.#items.splice(index, 0, item);
    this.version++;
    if (this.#itemsByKey) {
      // Deletes before it sets, or a row that was replaced under the same key would vanish from
      // the lookup.
      for (const { item } of removed) this.#itemsByKey.delete(item.metadata.key);
      for (const { item } of added) this.#itemsByKey.set(item.metadata.key, item);
    }
    this.dispatchEvent(new DataProviderMutationEvent(this.#describe(removed, added)));
  }

  /** A row that replaces one with its key in its place is an update. */
  #describe(removed: Place<K, D>[], added: Place<K, D>[]): DataProviderMutationEventDetail<K, D> {
    const oldPlaces = new ZqMap(removed.map(({ item, index }) => [item.metadata.key, index]));
    // Both key and index must match. A row replaced at 2 is an update; if another row is inserted
    // before it in the same batch, it goes from 2 to 3 and is told as removed and added.
    const isUpdate = ({ item, index }: Place<K, D>) => oldPlaces.get(item.metadata.key) === index;
    const updated = added.filter(isUpdate);
    const updatedKeys = new ZqSet(updated.map(({ item }) => item.metadata.key));
    const isReal = ({ item }: Place<K, D>) => !updatedKeys.has(item.metadata.key);
    const [gone, come] = [removed.filter(isReal), added.filter(isReal)];
    // Parts without rows are left out of the detail altogether.
    return {
      ...(gone.length > 0 && { remove: toDetail(gone) }),
      ...(come.length > 0 && {
        add: {
          ...toDetail(come),
          addBeforeKeys: come.map(({ index }) => this.#findFollower(index, come)),
        },
      }),
      ...(updated.length > 0 && { update: toDetail(updated) }),
    };
  }

  /** The key of the next row that was there before, since rows are added one after the other. */
  #findFollower(index: number, added: Place<K, D>[]): K | null {
    // Runs after the splices, so indexes are those of the new list. With rows added at 3 and 4,
    // both get the key of the row at 5, or null if the list ends there. Updated rows aren't among
    // the added ones here and can be followers.
    const places = new Set(added.map((place) => place.index));
    let next = index + 1;
    while (places.has(next)) next++;
    return this.#items[next]?.metadata.key ?? null;
  }

  #makeItem(row: D): Item<K, D> {
    // Only a missing key takes a number from the sequence; 0 and an empty string count as keys. A
    // row without a key that moves in the list gets a new number, and so a new identity.
    const key = readKey(row, this.options.keyAttributes) ?? this.#sequence++;
    return { data: row, metadata: { key: key as K } };
  }

  #getItemsByKey(): Map<K, Item<K, D>> {
    this.#itemsByKey ??= new ZqMap(this.#items.map((item) => [item.metadata.key, item]));
    return this.#itemsByKey;
  }
}

/**
 * The index belongs to the old list for a removed row and to the new list for an added one.
 */
interface Place<K, D> {
  index: number;
  item: Item<K, D>;
}

/**
 * All parts keep the order of the places, so that the same position in each belongs to the same
 * row.
 */
function toDetail<K, D>(places: Place<K, D>[]) {
  return {
    keys: new ZqSet(places.map(({ item }) => item.metadata.key)),
    metadata: places.map(({ item }) => item.metadata),
    data: places.map(({ item }) => item.data),
    indexes: places.map(({ index }) => index),
  };
}

/** Follows the list without keeping the provider alive. */
function followArray<K, D>(list: ko.ObservableArray<D>, provider: ArrayDataProvider<K, D>): void {
  const reference = new WeakRef(provider);
  const subscription = list.subscribe(
    (changes) => {
      // The list holds this callback, which holds only the weak reference. Once the provider has
      // been collected, the next change ends the subscription.
      const alive = reference.deref();
      if (alive) alive._applyChanges(changes);
      else subscription.dispose();
    },
    null,
    'arrayChange',
  );
}

registerLegacyNamespaceProp('ArrayDataProvider', ArrayDataProvider);

export default ArrayDataProvider;
