import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import type {
  DataProvider,
  FetchListIterable,
  FetchListIterator,
  FetchListParameters,
  FetchListResult,
  Item,
} from '../contract/data-provider';
import { type FilterOptions, toFilter } from '../contract/filter';
import type { Filter } from '../contract/filter-definition';
import { makeIterable, toBlock, toItems } from '../contract/iteration';
import { RowOrder } from '../contract/row-order';
import { type Comparator, makeRowComparator } from '../contract/sorting';
import { WeakList } from '../contract/weak-list';
import { ChangeGate } from '../views/change-gate';
import type { EditBuffer } from './edit-buffer';

/** All who read, for as long as they do. */
export class MergedReaders<K, D> extends WeakList<MergedIteration<K, D>> {
  /** The one whose rows tell where new ones are put. */
  latest: MergedIteration<K, D> | null = null;
}

/**
 * One reader's way through the rows of a provider, with the buffered edits in them. Blocks grow by the added rows that
 * belong there: at the beginning, or where the wanted order puts them.
 */
export class MergedIteration<K, D> {
  readonly iterable: FetchListIterable<K, D>;
  readonly gate: ChangeGate;
  /** The rows read so far, with those put among them. Rows whose removal is buffered keep their place. */
  readonly order = new RowOrder<K>();
  /** Those put behind the last row that shows. Consumers take them for rows still to come, so the next block has them. */
  readonly #unread = new ZqSet<K>();
  /** Edited rows that may stand elsewhere than in the provider, by their order or since they pass the filter now. */
  readonly #moved = new ZqMap<K, Item<K, D>>();
  /** Rows that have gone while a block is on its way. If they are back, it may bring them once more. */
  readonly #goneKeys = new ZqSet<K>();
  #isStarted = false;
  #isDone = false;
  readonly #filter?: Filter<D>;
  readonly #compare?: Comparator<D>;

  constructor(
    private readonly dataProvider: DataProvider<K, D>,
    private readonly edits: EditBuffer<K, D>,
    params: FetchListParameters<D>,
    options: FilterOptions,
    /** Gets the rows of each block before the edits are put in. */
    private readonly prepare: (baseItems: Item<K, D>[]) => void,
  ) {
    const { filterCriterion, sortCriteria, signal } = params;
    this.gate = new ChangeGate(signal);
    this.#filter = filterCriterion && toFilter(filterCriterion, options);
    this.#compare = sortCriteria?.length ? makeRowComparator(sortCriteria) : undefined;
    const iterator = dataProvider.fetchFirst(params)[Symbol.asyncIterator]();
    this.iterable = makeIterable(() => this.gate.read(() => this.#readNextBlock(iterator, params)), signal);
  }

  /** The first key that shows, or the first from a row on; null when there is none. */
  findShownKey(start?: K, skipped = 0): K | null {
    let position = 0;
    for (const key of this.order.from(start)) {
      if (position++ >= skipped && !this.edits.isRemoved(key)) return key;
    }
    return null;
  }

  /** The key at a position among the rows of the provider. */
  findKeyAt(index = -1): K | undefined {
    let position = 0;
    for (const key of this.order.from()) {
      if (!this.edits.isAdded(key) && position++ === index) return key;
    }
    return undefined;
  }

  /** Takes note of a new row at the top, or before another one. */
  put(key: K, follower?: K): void {
    const [first] = this.order.from();
    this.order.insert(key, follower ?? first);
    this.#followPlace(key);
  }

  /** Puts a row in the place of another one. */
  replace(replacedKey: K, key: K): void {
    if (!this.order.has(replacedKey)) return;
    this.order.insert(key, replacedKey);
    this.delete(replacedKey);
    this.#followPlace(key);
  }

  isUnread(key: K): boolean {
    return this.#isStarted && this.#unread.has(key);
  }

  /** To be called at once when the provider tells of rows that have gone, also while that waits for a block. */
  noteGone(keys: Iterable<K>): void {
    if (this.gate.isClosed) for (const key of keys) this.#goneKeys.add(key);
  }

  delete(key: K): void {
    this.order.delete(key);
    this.#moved.delete(key);
  }

  #followPlace(key: K): void {
    const next = this.findShownKey(key, 1);
    const isRead = this.#isDone || (next !== null && !this.#unread.has(next));
    if (isRead) this.#unread.delete(key);
    else this.#unread.add(key);
  }

  async #readNextBlock(
    iterator: FetchListIterator<K, D>,
    params: FetchListParameters<D>,
  ): Promise<IteratorResult<FetchListResult<K, D>, FetchListResult<K, D>>> {
    if (!this.#isStarted && (this.#filter || this.#compare)) await this.#findMovedRows();
    this.#goneKeys.clear();
    const { value, done } = await iterator.next();
    const baseItems = toItems(value);
    this.prepare(baseItems);
    const items = this.#merge(baseItems, Boolean(done));
    return { value: toBlock(items, value?.fetchParameters ?? params), done: Boolean(done) };
  }

  /** Asks which of the edited rows the provider presents: a paging view has only those of its page. */
  async #findMovedRows(): Promise<void> {
    const items = this.edits.getUpdatedItems();
    if (items.size === 0) return;
    const { results } = await this.dataProvider.containsKeys({ keys: new ZqSet(items.keys()) });
    for (const key of results) this.#moved.set(key, items.get(key)!);
  }

  #merge(baseItems: Item<K, D>[], isLast: boolean): Item<K, D>[] {
    for (const key of this.#unread) {
      this.order.delete(key);
      const edit = this.edits.getItem(key);
      if (this.#isStarted && edit?.operation === 'update') this.#moved.set(key, edit.item);
    }
    this.#unread.clear();
    this.#isStarted = true;
    this.#isDone = isLast;
    const rows = baseItems.flatMap((item) => this.#applyEdit(item) ?? []);
    const isWaiting = ({ data, metadata }: Item<K, D>) =>
      !this.order.has(metadata.key) && (this.#filter?.filter(data) ?? true);
    const added = this.edits.getAddedItems().filter(isWaiting);
    const moved = [...this.#moved]
      .map(([key, item]) => this.edits.getItem(key)?.item ?? item)
      .filter(isWaiting);
    const merged = this.#compare
      ? sortIn([...added, ...moved], rows, this.#compare, isLast)
      : [...added, ...rows, ...(isLast ? moved : [])];
    for (const { metadata } of merged) this.order.insert(metadata.key);
    return merged.filter(({ metadata }) => !this.edits.isRemoved(metadata.key));
  }

  /** The row as it shows in its place; null when it doesn't stand there. */
  #applyEdit(item: Item<K, D>): Item<K, D> | null {
    const { key } = item.metadata;
    // An added row that the provider has by now keeps the place that it got.
    if ((this.order.has(key) && !this.#goneKeys.has(key)) || this.edits.isAdded(key)) return null;
    const edit = this.edits.getItem(key);
    if (edit?.operation !== 'update') return item;
    if (this.#compare?.(edit.item.data, item.data)) {
      this.#moved.set(key, edit.item);
      return null;
    }
    this.#moved.delete(key);
    return this.#filter?.filter(edit.item.data) === false ? null : edit.item;
  }
}

/** Puts rows among others that are in order. Those that belong behind the last one wait, unless no more follow. */
function sortIn<K, D>(
  items: Item<K, D>[],
  rows: Item<K, D>[],
  compare: Comparator<D>,
  isLast: boolean,
): Item<K, D>[] {
  const waiting = items.sort((item1, item2) => compare(item1.data, item2.data));
  const result: Item<K, D>[] = [];
  let next = 0;
  for (const row of rows) {
    while (next < waiting.length && compare(waiting[next].data, row.data) < 0) result.push(waiting[next++]);
    result.push(row);
  }
  return isLast ? [...result, ...waiting.slice(next)] : result;
}
