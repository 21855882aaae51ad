import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import type {
  ContainsKeysResults,
  DataProviderMutationEventDetail,
  FetchByKeysParameters,
  FetchByKeysResults,
  FetchByOffsetParameters,
  FetchByOffsetResults,
  FetchListIterable,
  FetchListParameters,
  Item,
  TreeDataProvider,
} from '../contract/data-provider';
import { DataProviderMutationEvent, DataProviderRefreshEvent } from '../contract/data-provider-events';
import { addParentKey, readEventRows } from '../contract/event-rows';
import { containsKeysByFetch, makeIterable, toItems } from '../contract/iteration';
import { WrappingProvider } from '../views/wrapping-provider';

/**
 * One level of a tree: the rows of a plain provider, to which the tree adds children. The root remembers the rows that
 * any level has given, and tells the changes of all.
 */
export abstract class TreeLevel<K, D> extends WrappingProvider<K, D> implements TreeDataProvider<K, D> {
  /** Only that of the root is in use. */
  readonly _mapKeyToItem = new ZqMap<K, Item<K, D>>();
  /** The remembered rows that may have changed since. */
  readonly #outdatedKeys = new ZqSet<K>();
  /** The row above whose children these are, and its level; absent at the root. */
  #parent?: { key: K; level: TreeLevel<K, D> };

  abstract getChildDataProvider(parentKey: K): TreeDataProvider<K, D> | null;

  override fetchFirst(params?: FetchListParameters<D>): FetchListIterable<K, D> {
    const iterator = this.dataProvider.fetchFirst(params)[Symbol.asyncIterator]();
    return makeIterable(async () => {
      const result = await iterator.next();
      this.#remember(toItems(result.value));
      return result;
    }, params?.signal);
  }

  override async fetchByKeys(params: FetchByKeysParameters<K>): Promise<FetchByKeysResults<K, D>> {
    const root = this.root;
    const results = new ZqMap<K, Item<K, D>>();
    const unknownKeys = new ZqSet<K>();
    for (const key of params.keys) {
      const item = root.#outdatedKeys.has(key) ? undefined : root._mapKeyToItem.get(key);
      if (item) results.set(key, item);
      else unknownKeys.add(key);
    }
    if (unknownKeys.size > 0) {
      const fetched = await this.dataProvider.fetchByKeys({ ...params, keys: unknownKeys });
      this.#remember(fetched.results.values());
      for (const item of fetched.results.values()) results.set(item.metadata.key, item);
    }
    return { fetchParameters: params, results };
  }

  override containsKeys(params: FetchByKeysParameters<K>): Promise<ContainsKeysResults<K>> {
    return containsKeysByFetch(this, params);
  }

  override async fetchByOffset(params: FetchByOffsetParameters<D>): Promise<FetchByOffsetResults<K, D>> {
    const result = await this.dataProvider.fetchByOffset(params);
    this.#remember(result.results);
    return result;
  }

  protected get root(): TreeLevel<K, D> {
    return this.#parent?.level.root ?? this;
  }

  /** Makes another level that of a row's children. */
  protected adopt(children: TreeLevel<K, D>, parentKey: K): void {
    children.#parent = { key: parentKey, level: this };
  }

  /** A row that comes with only some of its fields keeps the others. */
  _setMapEntry(key: K, item: Item<K, D>): void {
    const root = this.root;
    const known = root._mapKeyToItem.get(key);
    root._mapKeyToItem.set(
      key,
      known
        ? {
            data: { ...known.data, ...item.data },
            metadata: { ...known.metadata, ...item.metadata },
          }
        : item,
    );
  }

  /** Rows of which a change tells nothing but the keys are asked for again when somebody looks them up. */
  protected doubt({ add, update }: DataProviderMutationEventDetail<K, D>): void {
    for (const part of [add, update]) {
      if (!part || part.data?.length || part.metadata?.length) continue;
      for (const key of part.keys) this.root.#outdatedKeys.add(key);
    }
  }

  #remember(items: Iterable<Item<K, D>>): void {
    for (const item of items) {
      this.root.#outdatedKeys.delete(item.metadata.key);
      this._setMapEntry(item.metadata.key, item);
    }
  }

  protected override followMutation(event: DataProviderMutationEvent<K, D>): void {
    const root = this.root;
    const { remove, add, update } = event.detail;
    this.doubt(event.detail);
    for (const key of remove?.keys ?? []) root._mapKeyToItem.delete(key);
    for (const { key, metadata, data } of [...readEventRows(add), ...readEventRows(update)]) {
      const row = data ?? root._mapKeyToItem.get(key)?.data;
      if (row) this._setMapEntry(key, { data: row, metadata });
    }
    const isTopLevel = root === this && !add?.parentKeys;
    this.dispatchEvent(isTopLevel ? new DataProviderMutationEvent(addParentKey(event.detail, null)) : event);
    if (root === this) return;
    root.dispatchEvent(new DataProviderMutationEvent(addParentKey(event.detail, this.#parent!.key)));
  }

  protected override followRefresh(event: DataProviderRefreshEvent<K>): void {
    const root = this.root;
    // The items still lead to the children of rows that nobody reads again.
    for (const key of root._mapKeyToItem.keys()) root.#outdatedKeys.add(key);
    this.dispatchEvent(event);
    if (root === this) return;
    root.dispatchEvent(new DataProviderRefreshEvent({ keys: new ZqSet([this.#parent!.key]) }));
  }
}
