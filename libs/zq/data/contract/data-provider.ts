import type { FilterCriterion } from './filter-definition';
import type { GenericListener } from './zqeventtarget';

export interface SortCriterion {
  /** The name of a data field. */
  attribute: string;
  direction: 'ascending' | 'descending';
}

export interface ItemMetadata<K = unknown> {
  key: K;
  /** Providers add fields of their own. */
  [field: string]: unknown;
}

export interface Item<K = unknown, D = unknown> {
  metadata: ItemMetadata<K>;
  data: D;
}

/** The data fields wanted: names, or records for the fields of a field. */
export type FetchAttribute = string | { name: string; attributes?: FetchAttribute[] };

export interface FetchListParameters<D = unknown> {
  /** Rows in a block; -1 asks for all in one. The provider decides when it is absent. */
  size?: number;
  sortCriteria?: SortCriterion[];
  filterCriterion?: FilterCriterion<D>;
  /** All fields when absent. */
  attributes?: FetchAttribute[];
  /** The same for all iterations of one consumer, so that a provider can reuse what it keeps for it. */
  clientId?: symbol;
  signal?: AbortSignal;
}

/** One block of rows. The two lists go together. */
export interface FetchListResult<K = unknown, D = unknown> {
  fetchParameters: FetchListParameters<D>;
  data: D[];
  metadata: ItemMetadata<K>[];
}

/** The result that says `done` may still hold rows. */
export type FetchListIterator<K = unknown, D = unknown> = AsyncIterator<
  FetchListResult<K, D>,
  FetchListResult<K, D>
>;

export interface FetchListIterable<K = unknown, D = unknown> {
  [Symbol.asyncIterator](): FetchListIterator<K, D>;
}

export interface FetchByKeysParameters<K = unknown> {
  keys: Set<K>;
  /** "global" asks for all of the data, where a view would answer for what it presents at the moment. */
  scope?: 'global';
  attributes?: FetchAttribute[];
  signal?: AbortSignal;
}

/** Keys that the provider doesn't have are absent from the results. */
export interface FetchByKeysResults<K = unknown, D = unknown> {
  fetchParameters: FetchByKeysParameters<K>;
  results: Map<K, Item<K, D>>;
}

export interface ContainsKeysResults<K = unknown> {
  containsParameters: FetchByKeysParameters<K>;
  results: Set<K>;
}

export interface FetchByOffsetParameters<D = unknown> extends FetchListParameters<D> {
  /** The index of the first row wanted. */
  offset?: number;
}

export interface FetchByOffsetResults<K = unknown, D = unknown> {
  fetchParameters: FetchByOffsetParameters<D>;
  results: Item<K, D>[];
  /** True when no row follows the last one. */
  done: boolean;
}

/** Rows that were removed or updated. The lists are in the order of the keys. */
export interface DataProviderOperationEventDetail<K = unknown, D = unknown> {
  keys: Set<K>;
  metadata?: ItemMetadata<K>[];
  data?: D[] | null;
  /** Positions in the provider's order; for a removal those from before it. */
  indexes?: number[];
  /** The rows are only hidden or shown, as by a collapse. */
  transient?: boolean;
}

/** Rows that were added. Their positions hold when the rows are put in one after the other. */
export interface DataProviderAddOperationEventDetail<K = unknown, D = unknown>
  extends DataProviderOperationEventDetail<K, D> {
  /** The key before which each row stands; null for the end. */
  addBeforeKeys?: (K | null)[] | null;
  /** The older form: the key that each row follows. */
  afterKeys?: Iterable<K | null> | null;
  /** In a tree, the key of each row's parent; null for the top level. */
  parentKeys?: (K | null)[] | null;
}

/** Removals are applied before additions, and those before updates. */
export interface DataProviderMutationEventDetail<K = unknown, D = unknown> {
  remove?: DataProviderOperationEventDetail<K, D> | null;
  add?: DataProviderAddOperationEventDetail<K, D> | null;
  update?: DataProviderOperationEventDetail<K, D> | null;
}

/** Which of the data may have changed: the children of some items, or the rows after one. Without it, all. */
export interface DataProviderRefreshEventDetail<K = unknown> {
  keys?: Set<K>;
  disregardAfterKey?: K;
}

export type Caching = 'none' | 'all' | 'visitedByCurrentIterator';

export interface DataProviderCapabilities {
  fetchFirst: {
    iterationSpeed: 'immediate' | 'delayed';
    caching?: Caching;
    /** Whether an iterator that is done may be asked again, for rows that came since. */
    iterateAfterDone?: 'allowed' | 'notAllowed';
  };
  fetchByKeys: { implementation: 'iteration' | 'lookup' | 'batchLookup' };
  fetchByOffset: { implementation: 'iteration' | 'lookup' | 'randomAccess' };
  fetchCapability: { caching?: Caching; attributeFilter?: object };
  sort: { attributes: 'none' | 'single' | 'multiple' };
  filter: { operators?: string[]; textFilter?: object; [feature: string]: unknown };
  dedup: { type: 'global' | 'iterator' | 'none' };
  eventFiltering: { type: 'global' | 'iterator' | 'none' };
}

declare global {
  /** By these names the types are known to `DataProviderFeatureChecker`, which stands below them. */
  interface TorvikDataProviders {
    list: DataProvider;
    tree: TreeDataProvider;
  }
}

/**
 * The contract between all that holds rows and all that shows them. A view over a provider is a provider itself, so
 * they can be stacked.
 */
export interface DataProvider<K = unknown, D = unknown> {
  /** Begins an iteration of its own at the first row. */
  fetchFirst(params?: FetchListParameters<D>): FetchListIterable<K, D>;
  fetchByKeys(params: FetchByKeysParameters<K>): Promise<FetchByKeysResults<K, D>>;
  containsKeys(params: FetchByKeysParameters<K>): Promise<ContainsKeysResults<K>>;
  fetchByOffset(params: FetchByOffsetParameters<D>): Promise<FetchByOffsetResults<K, D>>;
  /** Null for a capability that the provider lacks or doesn't know. */
  getCapability<N extends keyof DataProviderCapabilities>(name: N): DataProviderCapabilities[N] | null;
  /** -1 when the provider can't tell. */
  getTotalSize(): Promise<number>;
  isEmpty(): 'yes' | 'no' | 'unknown';
  /** Sets and maps that suit the provider's keys. Without them `zqs/zqset` and `zqs/zqmap` serve. */
  createOptimizedKeySet?(initialSet?: Set<K>): Set<K>;
  createOptimizedKeyMap?<V>(initialMap?: Map<K, V>): Map<K, V>;
  addEventListener(type: string, listener: GenericListener): void;
  removeEventListener(type: string, listener: GenericListener): void;
  dispatchEvent(event: { readonly type: string }): boolean;
}

/** Its keys are unique in the whole tree. */
export interface TreeDataProvider<K = unknown, D = unknown> extends DataProvider<K, D> {
  /** The children of an item; null for a leaf. */
  getChildDataProvider(parentKey: K): TreeDataProvider<K, D> | null;
}
