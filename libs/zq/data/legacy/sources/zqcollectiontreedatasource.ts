import { Assert, KeyUtils, registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import ZqMap from 'zqs/zqmap';
import type { Collection, Model } from 'zqs/zqmodel';
import { type Callbacks, callBack } from '../../grid/callbacks';
import { followEvents } from '../event-following';
import { CollectionNodeSet, type ModelTree } from './collection-node-set';
import { countRecords } from './collection-size';
import {
  type NodeMetadata,
  type NodeRange,
  type TreeChange,
  TreeDataSource,
  type TreeSortOrder,
} from './tree-data-source';

export interface CollectionTreeDataSourceOptions {
  /** Holds the models of the top level. */
  rootCollection: Collection;
  /** Gives the collection of a model's children; null for none. */
  childCollectionCallback(rootCollection: Collection, parent: Model): Collection | null | undefined;
  /** Tells the key of a model, and whether it is a leaf. */
  parseMetadata(model: Model): NodeMetadata;
}

interface CachedCollection {
  collection: Collection;
  /** Stops listening to it. */
  end(): void;
}

/** Under it the collection of the top level is cached; no model has this key. */
const ROOT_CACHE_KEY = Symbol('root');

/** Feeds a tree with the models of collections, one for the children of each model. They are fetched when needed. */
export class CollectionTreeDataSource extends TreeDataSource<unknown, Model> implements ModelTree {
  declare options: CollectionTreeDataSourceOptions;
  /** The collections in use, by the keys of the models whose children they hold. */
  declare _cache: Map<unknown, CachedCollection>;
  /** Applied to each collection that comes into use. */
  declare _order?: TreeSortOrder;
  /** Whether some level is too large to be read as a whole. */
  declare _isVirtual: boolean;
  declare _isSorting: boolean;

  constructor(options: CollectionTreeDataSourceOptions) {
    super(options);
  }

  override Init(options: CollectionTreeDataSourceOptions): void {
    super.Init();
    this.options = options;
    this._cache = new ZqMap();
    this._isVirtual = false;
    this._isSorting = false;
  }

  override getChildCount(parentKey: unknown): number {
    const { rootCollection } = this.options;
    const collection = parentKey == null ? rootCollection : this._cache.get(parentKey)?.collection;
    return collection ? countRecords(collection) : -1;
  }

  override fetchChildren(parentKey: unknown, range?: NodeRange | null, callbacks?: Callbacks | null): void {
    callBack(this._readLevel(parentKey, range ?? undefined), callbacks);
  }

  /** Not for levels that are virtual: they are too large to be read as a whole. */
  override fetchDescendants(parentKey: unknown, callbacks?: Callbacks | null): void {
    if (this._isVirtual || this.options.rootCollection.IsVirtual()) Assert.failedInAbstractFunction();
    callBack(
      this._readLevel(parentKey).then((level) => level._fetchDescendants()),
      callbacks,
    );
  }

  override sort(criteria: TreeSortOrder, callbacks?: Callbacks | null): void {
    const { key, direction } = criteria;
    const isNew = key !== this._order?.key || direction !== this._order.direction;
    if (isNew) {
      this._order = { key, direction };
      // Whoever asks for an order reads again by himself.
      this._isSorting = true;
      try {
        for (const { collection } of this._cache.values()) this._sortCollection(collection);
      } finally {
        this._isSorting = false;
      }
      // The application is asked for the collections again.
      if (direction === 'none') for (const parentKey of [...this._cache.keys()]) this._drop(parentKey);
    }
    callbacks?.success?.();
  }

  override getCapability(feature: string): string | null {
    return feature === 'sort' ? 'full' : null;
  }

  /** The collection of a model's children, or of the top level for null, and whether it was in use already. */
  GetChildCollection(parent: Model | null): { collection: Collection | null; cached: boolean } {
    const { rootCollection, childCollectionCallback } = this.options;
    const cacheKey = parent ? this._describe(parent).key : ROOT_CACHE_KEY;
    const known = this._cache.get(cacheKey);
    if (known) return { collection: known.collection, cached: true };
    const collection = parent ? childCollectionCallback(rootCollection, parent) : rootCollection;
    if (!collection) return { collection: null, cached: false };
    if (this._order && this._order.direction !== 'none') this._sortCollection(collection);
    this._cache.set(cacheKey, { collection, end: followCollection(this, collection) });
    return { collection, cached: false };
  }

  async FetchCollection(
    { collection }: { collection: Collection | null },
    start: number,
    count: number,
    parentKey: unknown,
  ): Promise<CollectionNodeSet> {
    const depth = parentKey == null ? 0 : this._getPath(collection).length;
    const { models } = (await collection?.setRangeLocal(start, count)) ?? { models: [] };
    this._isVirtual ||= Boolean(collection?.IsVirtual());
    return new CollectionNodeSet(this, models, parentKey ?? null, start, depth);
  }

  ModelAdded(model: Model, collection: Collection): void {
    this._announceNode('insert', model, collection, collection._localIndexOf(model));
  }

  ModelRemoved(model: Model, collection: Collection, index: number): void {
    this._announceNode('delete', model, collection, index);
    this._drop(this._describe(model).key);
  }

  ModelUpdated(model: Model, collection: Collection): void {
    this._announceNode('update', model, collection, collection._localIndexOf(model));
  }

  /** The models have been replaced without a word on each of them. */
  CollectionRefreshed(collection: Collection): void {
    this._announce({ operation: 'refresh', index: 0, parent: this._getPath(collection) });
  }

  _announceNode(
    operation: TreeChange['operation'],
    model: Model,
    collection: Collection,
    index: number,
  ): void {
    const parent = this._getPath(collection);
    const data = new CollectionNodeSet(this, [model], parent.at(-1) ?? null, index, parent.length);
    this._announce({ operation, index, parent, data });
  }

  _describe(model: Model): NodeMetadata {
    return this.options.parseMetadata(model);
  }

  async _readChildren(model: Model): Promise<CollectionNodeSet | null> {
    const { key, leaf } = this._describe(model);
    return leaf ? null : this.FetchCollection(this.GetChildCollection(model), 0, -1, key);
  }

  /** Empty for a key that no model has. */
  async _readLevel(parentKey: unknown, { start = 0, count = -1 }: Partial<NodeRange> = {}) {
    const parent = parentKey == null ? null : (this._findHeld(parentKey) ?? (await this._search(parentKey)));
    const isMissing = parentKey != null && !parent;
    const level = isMissing ? { collection: null } : this.GetChildCollection(parent);
    return this.FetchCollection(level, start, count, parentKey);
  }

  _findHeld(key: unknown): Model | undefined {
    return this._findHolder(key)?.models.find((model) => model && this._hasKey(model, key));
  }

  /** The collection that holds the model with a key. */
  _findHolder(key: unknown): Collection | undefined {
    const collections = Array.from(this._cache.values(), ({ collection }) => collection);
    return collections.find(({ models }) => models.some((model) => model && this._hasKey(model, key)));
  }

  _hasKey(model: Model, key: unknown): boolean {
    return KeyUtils.equals(this._describe(model).key, key);
  }

  /** Looks for a model through the levels from one on, of which it fetches no more than it must. */
  async _search(key: unknown, parent: Model | null = null): Promise<Model | null> {
    const { collection } = this.GetChildCollection(parent);
    if (!collection) return null;
    const size = collection.IsVirtual() ? collection.fetchSize : -1;
    let start = 0;
    let models: Model[];
    const passed: Model[] = [];
    do {
      ({ models } = await collection.setRangeLocal(start, size));
      const found = models.find((model) => this._hasKey(model, key));
      if (found) return found;
      passed.push(...models.filter((model) => !this._describe(model).leaf));
      start += models.length;
    } while (models.length === size);
    for (const model of passed) {
      const found = await this._search(key, model);
      if (found) return found;
    }
    return null;
  }

  /** The keys of the models above a collection, the topmost first. */
  _getPath(collection: Collection | null | undefined): unknown[] {
    const [key] = [...this._cache].find(([, cached]) => cached.collection === collection) ?? [ROOT_CACHE_KEY];
    return key === ROOT_CACHE_KEY ? [] : [...this._getPath(this._findHolder(key)), key];
  }

  /** Lets go of the children of a model, with all that is below them. */
  _drop(cacheKey: unknown): void {
    const cached = this._cache.get(cacheKey);
    if (!cached) return;
    cached.end();
    this._cache.delete(cacheKey);
    for (const model of cached.collection.models) if (model) this._drop(this._describe(model).key);
  }

  _sortCollection(collection: Collection): void {
    const { key, direction } = this._order as TreeSortOrder;
    collection.comparator = direction === 'none' ? null : key;
    collection.sortDirection = direction === 'descending' ? -1 : 1;
    if (direction !== 'none') collection.sort();
  }
}
ZqObject.createSubclass(CollectionTreeDataSource, TreeDataSource, 'zq.CollectionTreeDataSource');

function followCollection(source: CollectionTreeDataSource, collection: Collection): () => void {
  const followOrder = (alive: CollectionTreeDataSource) => {
    if (!alive._isSorting) alive.CollectionRefreshed(collection);
  };
  return followEvents(source, collection, {
    add: (alive, model: Model) => alive.ModelAdded(model, collection),
    remove: (alive, model: Model, _collection, { index }: { index: number }) =>
      alive.ModelRemoved(model, collection, index),
    change: (alive, model: Model) => {
      if (model._hasOtherId) alive.CollectionRefreshed(collection);
      else alive.ModelUpdated(model, collection);
    },
    // A fetch that only fills in what a reader was missing changes nothing for the others.
    sync: (alive, subject, _response, options?: { fillIn?: boolean }) => {
      if (subject === collection && !options?.fillIn) alive.CollectionRefreshed(collection);
    },
    reset: (alive) => alive.CollectionRefreshed(collection),
    sort: followOrder,
    refresh: followOrder,
  });
}

registerLegacyNamespaceProp('CollectionTreeDataSource', CollectionTreeDataSource);

export default CollectionTreeDataSource;
