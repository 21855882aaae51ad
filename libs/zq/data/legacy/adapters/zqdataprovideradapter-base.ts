import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import type {
  ContainsKeysResults,
  DataProvider,
  DataProviderAddOperationEventDetail,
  DataProviderCapabilities,
  FetchByKeysParameters,
  FetchByKeysResults,
  FetchByOffsetParameters,
  FetchByOffsetResults,
  FetchListIterable,
  FetchListParameters,
  FetchListResult,
  SortCriterion,
} from '../../contract/data-provider';
import { describeItems, type PlacedItem } from '../../contract/item-changes';
import { makeIterable } from '../../contract/iteration';
import { GenericEventTarget } from '../../contract/zqeventtarget';

interface Source {
  getCapability(feature: string): string | null | undefined;
}

export type ReadBlock<K, D> = () => Promise<IteratorResult<FetchListResult<K, D>, FetchListResult<K, D>>>;

/** The base of what presents an older data source as a data provider. */
export abstract class DataSourceAdapter<K, D, S extends Source>
  extends GenericEventTarget
  implements DataProvider<K, D>
{
  constructor(protected readonly source: S) {
    super();
  }

  /** Sorts the source itself, by the first criterion only. */
  fetchFirst(params: FetchListParameters<D> = {}): FetchListIterable<K, D> {
    const readBlock = this.beginReading(params);
    let isFirstCall = true;
    return makeIterable(async () => {
      const criterion = isFirstCall && params.sortCriteria?.[0];
      isFirstCall = false;
      if (criterion) await this.sortSource(criterion);
      return readBlock();
    }, params.signal);
  }

  getCapability<N extends keyof DataProviderCapabilities>(name: N): DataProviderCapabilities[N] | null;
  getCapability(name: keyof DataProviderCapabilities): DataProviderCapabilities['sort'] | null {
    const canSort = name === 'sort' && this.source.getCapability('sort') === 'full';
    return canSort ? { attributes: 'multiple' } : null;
  }

  abstract fetchByKeys(params: FetchByKeysParameters<K>): Promise<FetchByKeysResults<K, D>>;
  abstract containsKeys(params: FetchByKeysParameters<K>): Promise<ContainsKeysResults<K>>;
  abstract fetchByOffset(params: FetchByOffsetParameters<D>): Promise<FetchByOffsetResults<K, D>>;
  abstract getTotalSize(): Promise<number>;
  abstract isEmpty(): 'yes' | 'no' | 'unknown';

  /** Begins an iteration. What it gives is called for each block, first once the source has been sorted. */
  protected abstract beginReading(params: FetchListParameters<D>): ReadBlock<K, D>;
  protected abstract sortSource(criterion: SortCriterion): Promise<unknown>;
}

/** Rows that were added to a source, which tells their positions but not their neighbours. */
export function describeAddedItems<K, D>(
  items: PlacedItem<K, D>[],
  parentKeys: (K | null)[] | null = null,
): DataProviderAddOperationEventDetail<K, D> {
  return { ...describeItems(items), afterKeys: null, addBeforeKeys: null, parentKeys };
}

registerLegacyNamespaceProp('DataSourceAdapter', DataSourceAdapter);

export default DataSourceAdapter;
