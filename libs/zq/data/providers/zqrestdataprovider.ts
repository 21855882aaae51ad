/*
 * Serves the rows of a REST endpoint through the `DataProvider` contract. Requests leave through
 * `#request`, which hands each one to a new `RESTHelper`, and `#toItems` pairs the rows of an
 * answer with their keys. Blocks of a list are read by `#readBlock` with parameters from
 * `#completeParameters`, and keys by `#lookUp`; where the options declare no such ability, the
 * shared iteration helpers step in. Fetched rows aren't kept. The only state is the running key
 * number and the list of iterations, through which `mutate` reaches reads under way.
 */
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import type {
  ContainsKeysResults,
  DataProvider,
  DataProviderCapabilities,
  DataProviderMutationEventDetail,
  DataProviderRefreshEventDetail,
  FetchByKeysParameters,
  FetchByKeysResults,
  FetchByOffsetParameters,
  FetchByOffsetResults,
  FetchListIterable,
  FetchListParameters,
  Item,
  SortCriterion,
} from '../contract/data-provider';
import {
  DataProviderMutationEvent,
  DataProviderRefreshEvent,
  refreshWhole,
} from '../contract/data-provider-events';
import { giveAllInOrder } from '../contract/fetch-criteria';
import {
  containsKeysByFetch,
  fetchByKeysByIteration,
  fetchByOffsetByIteration,
  makeIterable,
} from '../contract/iteration';
import { type KeyAttributes, readKey } from '../contract/row-access';
import { WeakList } from '../contract/weak-list';
import { GenericEventTarget } from '../contract/zqeventtarget';
import {
  type RESTFetchParameters,
  type RESTFetchResult,
  type RESTFetchType,
  RESTHelper,
  type RESTTransforms,
} from './rest-helper';
import { type Block, type BlockParameters, RESTIteration } from './rest-iteration';

export type { RESTFetchParameters, RESTFetchResult, RESTTransform, RESTTransforms } from './rest-helper';

const DEFAULT_SIZE = 25;

export interface RESTDataProviderOptions<K = unknown, D = unknown> {
  url: string;
  transforms?: RESTTransforms<K, D>;
  /** The fields that hold a row's key. Rows without one get running numbers. */
  keyAttributes?: KeyAttributes;
  /** The order that the endpoint gives its rows by itself, also among those that the wanted order leaves equal. */
  implicitSort?: SortCriterion[];
  /** What the endpoint can do. Rows that it can't find by key or offset are looked for from the start. */
  capabilities?: Partial<Pick<DataProviderCapabilities, 'sort' | 'filter' | 'fetchByKeys' | 'fetchByOffset'>>;
}

/** A provider over the rows of a REST endpoint. The application tells it of changes by `mutate` and `refresh`. */
export class RESTDataProvider<K = unknown, D = unknown>
  extends GenericEventTarget
  implements DataProvider<K, D>
{
  /** The next key for a row that has none. */
  _sequenceNum = 0;
  /**
   * Nothing in this class takes an iteration out again, so this list must not be what keeps
   * finished ones alive.
   */
  readonly #iterations = new WeakList<RESTIteration<K, D>>();

  constructor(readonly options: RESTDataProviderOptions<K, D>) {
    super();
  }

  fetchFirst(params: FetchListParameters<D> = {}): FetchListIterable<K, D> {
    const blockParams = this.#completeParameters(params);
    // The second argument is worked out from the caller's own parameters, before the default size
    // and the implicit order are added.
    const iteration = new RESTIteration<K, D>(blockParams, giveAllInOrder(params), (offset) =>
      this.#readBlock('fetchFirst', blockParams, offset),
    );
    // Listed before anything is read from it, so that a `mutate` between two blocks reaches it.
    this.#iterations.add(iteration);
    return makeIterable(() => iteration.next(), params.signal);
  }

  async fetchByKeys(params: FetchByKeysParameters<K>): Promise<FetchByKeysResults<K, D>> {
    if (!params) throw new Error('"keys" is a required parameter');
    const { implementation } = this.options.capabilities?.fetchByKeys ?? {};
    // A "lookup" endpoint takes one key per request, so three keys make three parallel requests;
    // "batchLookup" gets them all in one.
    if (implementation === 'lookup') {
      const singleKeys = [...params.keys].map((key) => new ZqSet([key]));
      return this.#lookUp(params, singleKeys);
    }
    if (implementation === 'batchLookup') return this.#lookUp(params, [params.keys]);
    return fetchByKeysByIteration(this, params);
  }

  containsKeys(params: FetchByKeysParameters<K>): Promise<ContainsKeysResults<K>> {
    return containsKeysByFetch(this, params);
  }

  async fetchByOffset(params: FetchByOffsetParameters<D>): Promise<FetchByOffsetResults<K, D>> {
    if (!params) throw new Error('"offset" is a required parameter');
    const blockParams = this.#completeParameters(params);
    if (this.options.capabilities?.fetchByOffset?.implementation !== 'randomAccess') {
      // The spread comes first so that the caller gets back the parameters it passed, not the
      // completed ones.
      return { ...(await fetchByOffsetByIteration(this, blockParams)), fetchParameters: params };
    }
    const { items, hasMore } = await this.#readBlock(
      'fetchByOffset',
      blockParams,
      Math.max(params.offset ?? 0, 0),
    );
    return { fetchParameters: params, results: items, done: !hasMore };
  }

  getCapability<N extends keyof DataProviderCapabilities>(name: N): DataProviderCapabilities[N] | null;
  getCapability(name: keyof DataProviderCapabilities): object | null {
    const { sort, filter, fetchByKeys, fetchByOffset } = this.options.capabilities ?? {};
    // These stand before the configured fields in the spreads below, so an option that names
    // `caching` itself wins over "none". `getEnhancedDataProvider` compares such values, and adds
    // a caching layer where a component needs another one.
    const defaults = {
      caching: 'none',
      attributeFilter: { expansion: {}, ordering: {}, defaultShape: { features: new Set(['exclusion']) } },
    };
    switch (name) {
      case 'sort':
        return sort ?? null;
      case 'filter':
        return filter ?? null;
      case 'fetchFirst':
        return { ...defaults, iterationSpeed: 'delayed' };
      case 'fetchByKeys':
        // Null tells only that the endpoint has no such ability of its own; `fetchByKeys` still
        // works, by iteration.
        return fetchByKeys ? { ...defaults, ...fetchByKeys } : null;
      case 'fetchByOffset':
        return fetchByOffset ? { ...defaults, ...fetchByOffset } : null;
      case 'fetchCapability':
        return defaults;
      default:
        return null;
    }
  }

  /** Asks the endpoint for one row, since only its answers tell. */
  async getTotalSize(): Promise<number> {
    // Goes past `#toItems`, so the row that comes along uses up no running number. An answer
    // without a total gives -1.
    const { totalSize = -1 } = await this.#request('fetchFirst', { offset: 0, size: 1 });
    return totalSize;
  }

  isEmpty(): 'unknown' {
    return 'unknown';
  }

  /** Tells that rows were removed, added or updated at the endpoint. Iterations under way keep their place. */
  mutate(detail: DataProviderMutationEventDetail<K, D>): void {
    // Iterations come before listeners, so that a listener that reads on at once does so from an
    // iteration that knows of the change.
    for (const iteration of this.#iterations) iteration.follow(detail);
    this.dispatchEvent(new DataProviderMutationEvent(detail));
  }

  /** Tells that what was fetched before may no longer hold. */
  refresh(detail?: DataProviderRefreshEventDetail<K>): void {
    this.dispatchEvent(refreshWhole(new DataProviderRefreshEvent(detail)));
  }

  /**
   * Wanted criteria come first, and an implicit one is added only if its attribute isn't sorted by
   * yet. With "name" wanted and "name", "id" implicit, the order is "name", "id". Completing the
   * result again changes nothing.
   */
  #completeParameters<P extends FetchListParameters<D>>(params: P): P & BlockParameters<D> {
    const { size = DEFAULT_SIZE, sortCriteria = [] } = params;
    const isNew = ({ attribute }: SortCriterion) =>
      !sortCriteria.some((criterion) => criterion.attribute === attribute);
    const implicitSort = (this.options.implicitSort ?? []).filter(isNew);
    return { ...params, size, sortCriteria: [...sortCriteria, ...implicitSort] };
  }

  /** An endpoint that caps its blocks is asked again while all rows are wanted. */
  async #readBlock(
    fetchType: RESTFetchType,
    params: BlockParameters<D>,
    firstOffset: number,
  ): Promise<Block<K, D>> {
    // With a size of -1, 250 rows in total and blocks capped at 100, the offsets are 0, 100 and
    // 200. The last answer brings 50 rows, and 200 + 50 is no longer below 250, so the loop ends.
    // A size of 0 or more makes one request.
    let items: Item<K, D>[] = [];
    let hasMore: boolean;
    do {
      const offset = firstOffset + items.length;
      const answer = await this.#request(fetchType, { ...params, offset });
      const { data, totalSize } = answer;
      // Without a total, a full block suggests that more rows follow. A size of -1 never equals a
      // length, so then only the answer's own `hasMore` can keep the loop going.
      const mayFollow =
        totalSize === undefined ? data.length === params.size : offset + data.length < totalSize;
      // An empty block ends the reading even if the answer claims more; the offset would not
      // advance, and the same request would repeat forever.
      hasMore = data.length > 0 && (answer.hasMore ?? mayFollow);
      items = items.concat(this.#toItems(answer));
    } while (hasMore && params.size < 0);
    return { items, hasMore };
  }

  async #lookUp(params: FetchByKeysParameters<K>, requests: Set<K>[]): Promise<FetchByKeysResults<K, D>> {
    // No keys make no request and an empty result. If one request fails, the whole lookup fails.
    const answers = await Promise.all(
      requests
        .filter((keys) => keys.size > 0)
        .map((keys) => this.#request('fetchByKeys', { ...params, keys })),
    );
    const results = new ZqMap<K, Item<K, D>>();
    for (const item of answers.flatMap((answer) => this.#toItems(answer))) {
      // Results stand under the key of the answered item, not the one asked for. An entry without
      // a row counts as not found.
      if (item.data) results.set(item.metadata.key, item);
    }
    return { fetchParameters: params, results };
  }

  #request(
    fetchType: RESTFetchType,
    fetchParameters: RESTFetchParameters<K, D>,
  ): Promise<RESTFetchResult<K, D>> {
    const { url, transforms } = this.options;
    return new RESTHelper({ fetchType, fetchParameters, url, transforms }).fetch();
  }

  #toItems({ data, keys, metadata }: RESTFetchResult<K, D>): Item<K, D>[] {
    // Metadata and keys are matched to rows by position, so transforms must keep them in line with
    // `data`. A row's metadata goes before `keys`, and a key is made only if both are absent.
    return data.map((row, i) => ({
      data: row,
      metadata: metadata?.[i] ?? { key: keys ? keys[i] : this.#makeKey(row) },
    }));
  }

  #makeKey(row: D): K {
    // A key of 0 or an empty string counts as a key. A running number belongs to one reading only:
    // the same row fetched again gets a new one.
    return (readKey(row, this.options.keyAttributes ?? '@index') ?? this._sequenceNum++) as K;
  }
}

registerLegacyNamespaceProp('RESTDataProvider', RESTDataProvider);
