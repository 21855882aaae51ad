/*
 * Turns an older tree source that answers through callbacks into a data provider with promises and
 * reading in blocks, one adapter for each level that is asked for. The adapters under one root
 * share a record of what was read. Each block that beginReading fetches is added to it, and
 * getChildDataProvider, fetchByKeys and the handling of deletions draw on it. Only the root
 * listens to the source: it brings the shared record up to date, passes the change to the
 * iterations of the level concerned and then tells its own listeners.
 */
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import type {
  ContainsKeysResults,
  DataProviderCapabilities,
  DataProviderMutationEventDetail,
  FetchByKeysParameters,
  FetchByKeysResults,
  FetchByOffsetParameters,
  FetchByOffsetResults,
  FetchListParameters,
  Item,
  SortCriterion,
  TreeDataProvider,
} from '../../contract/data-provider';
import { DataProviderMutationEvent, DataProviderRefreshEvent } from '../../contract/data-provider-events';
import { describeItems } from '../../contract/item-changes';
import {
  containsKeysByFetch,
  fetchByKeysByIteration,
  fetchByOffsetByIteration,
  toBlock,
} from '../../contract/iteration';
import { type Place, ReadingPlaces } from '../../contract/reading-places';
import { noteRows } from '../../providers/row-positions';
import { followEvents } from '../event-following';
import {
  getParentKey,
  type NodeMetadata,
  type NodeSet,
  type TreeChange,
  type TreeDataSource,
} from '../sources/tree-data-source';
import { DataSourceAdapter, describeAddedItems, type ReadBlock } from './zqdataprovideradapter-base';

/** What the adapters of one tree share. */
interface Tree<K, D> {
  /** The metadata of the nodes that have children, as far as they have been read. */
  parents: Map<K, NodeMetadata<K>>;
  /** The nodes that were read. */
  items: Map<K, Item<K, D>>;
  /** Where iterations stand, by the parents of their nodes. */
  places: Map<K | null, ReadingPlaces>;
  /** The keys of the nodes that were read, in their places, by their parents. */
  keyLists: Map<K | null, K[]>;
}

/** Presents one level of an older tree source as a tree data provider. The root tells the changes of all levels. */
export class TreeDataSourceAdapter<K = unknown, D = unknown>
  extends DataSourceAdapter<K, D, TreeDataSource<K, D>>
  implements TreeDataProvider<K, D>
{
  readonly #parentKey: K | null;
  readonly #tree: Tree<K, D>;
  readonly #places: ReadingPlaces;
  readonly destroy: () => void;

  /** @param parent says whose children to present; absent for the top level */
  constructor(source: TreeDataSource<K, D>, parent?: { key: K; tree: Tree<K, D> }) {
    super(source);
    this.#parentKey = parent?.key ?? null;
    this.#tree = parent?.tree ?? {
      parents: new ZqMap(),
      items: new ZqMap(),
      places: new ZqMap(),
      keyLists: new ZqMap(),
    };
    // Adapters for the same parent use the same places, since getChildDataProvider makes a new
    // adapter at each call and the root must reach the iterations of all of them.
    this.#places = this.#tree.places.get(this.#parentKey) ?? new ReadingPlaces();
    this.#tree.places.set(this.#parentKey, this.#places);
    // Were child adapters to listen too, one insertion would be spliced into the shared key list
    // once for each of them.
    this.destroy = parent
      ? () => {}
      : followEvents(this, source, {
          change: (adapter, change: TreeChange<K, D>) => adapter.#follow(change),
        });
  }

  getChildDataProvider(parentKey: K): TreeDataSourceAdapter<K, D> | null {
    // Null for leaves and also for nodes that were not read yet, as parents is filled only by
    // reading and by changes.
    if (!this.#tree.parents.has(parentKey)) return null;
    return new TreeDataSourceAdapter(this.source, { key: parentKey, tree: this.#tree });
  }

  /** Finds the nodes of all levels that were read, and else those of this level. */
  async fetchByKeys(params: FetchByKeysParameters<K>): Promise<FetchByKeysResults<K, D>> {
    const { items } = this.#tree;
    const missing = new ZqSet([...params.keys].filter((key) => !items.has(key)));
    // What it reads is among the items then.
    await fetchByKeysByIteration(this, { ...params, keys: missing });
    // Keys that turned up nowhere give empty lists, which flatMap drops, so the results simply
    // lack them.
    const found = [...params.keys].flatMap((key) => items.get(key) ?? []);
    return { fetchParameters: params, results: new ZqMap(found.map((item) => [item.metadata.key, item])) };
  }

  containsKeys(params: FetchByKeysParameters<K>): Promise<ContainsKeysResults<K>> {
    return containsKeysByFetch(this, params);
  }

  fetchByOffset(params: FetchByOffsetParameters<D>): Promise<FetchByOffsetResults<K, D>> {
    return fetchByOffsetByIteration(this, params);
  }

  override getCapability<N extends keyof DataProviderCapabilities>(
    name: N,
  ): DataProviderCapabilities[N] | null;
  override getCapability(name: keyof DataProviderCapabilities): object | null {
    const isIteration = name === 'fetchByKeys' || name === 'fetchByOffset';
    return isIteration ? { implementation: 'iteration' } : super.getCapability(name);
  }

  async getTotalSize(): Promise<number> {
    return this.source.getChildCount(this.#parentKey);
  }

  isEmpty(): 'yes' | 'no' | 'unknown' {
    const count = this.source.getChildCount(this.#parentKey);
    if (count < 0) return 'unknown';
    return count === 0 ? 'yes' : 'no';
  }

  protected override beginReading(params: FetchListParameters<D>): ReadBlock<K, D> {
    const { size = -1 } = params;
    let place: Place | undefined;
    return async () => {
      // Taken at the first block and kept for the later ones, so that an iteration which is never
      // read leaves no place behind.
      place ??= this.#places.add();
      const start = place.offset;
      const nodes = await this.#readNodes(start, size);
      // A source may give more than was asked for.
      const end = nodes.getStart() + nodes.getCount();
      // With start 20, size 10 and nodes up to 45, the block ends at 30. A negative size takes all
      // that came.
      const last = size < 0 ? end : Math.min(start + size, end);
      const items: Item<K, D>[] = [];
      for (let index = start; index < last; index++) items.push(toItem(nodes, index));
      this.#remember(items);
      noteRows(
        this.#getKeyList(this.#parentKey),
        start,
        items.map(({ metadata }) => metadata.key),
      );
      // Added to the offset as it is now, not to start, because a change may have moved the place
      // during the wait.
      place.offset += items.length;
      const count = this.source.getChildCount(this.#parentKey);
      // With 50 children and a size of 25, the second block ends at 50 and is the last. When the
      // count is unknown, a full block doesn't end the iteration; it takes a further read that
      // gives fewer nodes.
      const done = items.length < size || size < 0 || (count >= 0 && last >= count);
      return { value: toBlock(items, params), done };
    };
  }

  protected override sortSource({ attribute, direction }: SortCriterion): Promise<unknown> {
    // Known positions don't hold in the new order. The items stay, since they are found by key.
    this.#tree.keyLists.clear();
    return new Promise((success, error) =>
      this.source.sort({ key: attribute, direction }, { success, error }),
    );
  }

  /**
   * A failure rejects the promise, so beginReading then neither remembers nodes nor moves its
   * place. A count of -1 asks for all.
   */
  #readNodes(start: number, count: number): Promise<NodeSet<K, D>> {
    return new Promise((success, error) =>
      this.source.fetchChildren(this.#parentKey, { start, count }, { success, error }),
    );
  }

  #remember(items: Item<K, D>[]): void {
    for (const item of items) {
      const metadata = item.metadata as NodeMetadata<K>;
      this.#tree.items.set(metadata.key, item);
      // A node that has become a leaf must go, or getChildDataProvider would still offer a level
      // below it.
      if (metadata.leaf) this.#tree.parents.delete(metadata.key);
      else this.#tree.parents.set(metadata.key, metadata);
    }
  }

  #getKeyList(parentKey: K | null): K[] {
    const { keyLists } = this.#tree;
    const keyList = keyLists.get(parentKey) ?? [];
    keyLists.set(parentKey, keyList);
    return keyList;
  }

  #follow(change: TreeChange<K, D>): void {
    const { operation, index, data: nodes } = change;
    const parentKey = getParentKey(change);
    if (operation === 'refresh') this.#refresh(parentKey);
    else if (operation === 'delete') this.#followDeletion(change, parentKey);
    if (!nodes || (operation !== 'insert' && operation !== 'update')) return;
    const item = toItem(nodes, nodes.getStart());
    const placed = [{ item, index }];
    this.#remember([item]);
    // It may have been a leaf.
    if (parentKey !== null && !this.#tree.parents.has(parentKey))
      this.#tree.parents.set(parentKey, { key: parentKey, leaf: false });
    if (operation === 'update') {
      this.#announce({ update: describeItems(placed) }, parentKey);
      return;
    }
    const keyList = this.#getKeyList(parentKey);
    // With 10 known keys, an insertion at 10 is appended, but one at 15 is left out: splice would
    // put it at 10, a wrong place.
    if (index <= keyList.length) keyList.splice(index, 0, item.metadata.key);
    this.#announce({ add: describeAddedItems(placed, [parentKey]) }, parentKey);
  }

  /** A source needn't tell which node has gone, only where it stood. */
  #followDeletion({ index, data: nodes }: TreeChange<K, D>, parentKey: K | null): void {
    const { items, parents } = this.#tree;
    // Later keys move up by one. Past the end of the list there is no key, which leads to a
    // refresh unless the source sent the node.
    const [knownKey] = this.#getKeyList(parentKey).splice(index, 1);
    const item = nodes ? toItem(nodes, nodes.getStart()) : items.get(knownKey);
    if (!item) {
      this.#refresh(parentKey);
      return;
    }
    items.delete(item.metadata.key);
    parents.delete(item.metadata.key);
    this.#announce({ remove: describeItems([{ item, index }]) }, parentKey);
  }

  #refresh(parentKey: K | null): void {
    // Forgets the nodes of all levels even if one parent is concerned, but keeps parents, so child
    // providers can still be had.
    this.#tree.items.clear();
    this.#tree.keyLists.clear();
    const detail = parentKey === null ? undefined : { keys: new ZqSet([parentKey]) };
    this.dispatchEvent(new DataProviderRefreshEvent(detail));
  }

  #announce(detail: DataProviderMutationEventDetail<K, D>, parentKey: K | null): void {
    // Goes before the event, so that a listener which reads on at once finds the places up to
    // date.
    this.#tree.places.get(parentKey)?.follow(detail);
    this.dispatchEvent(new DataProviderMutationEvent(detail));
  }
}

/**
 * The index counts in the same way as getStart, not from the beginning of the set.
 */
function toItem<K, D>(nodes: NodeSet<K, D>, index: number): Item<K, D> {
  return { data: nodes.getData(index), metadata: nodes.getMetadata(index) };
}

registerLegacyNamespaceProp('TreeDataSourceAdapter', TreeDataSourceAdapter);

export default TreeDataSourceAdapter;
