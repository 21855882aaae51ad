import zq, { KeyUtils, registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import ZqMap from 'zqs/zqmap';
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
} from '../../contract/data-provider';
import { DataProviderMutationEvent, DataProviderRefreshEvent } from '../../contract/data-provider-events';
import { describeItems, type PlacedItem } from '../../contract/item-changes';
import { containsKeysByFetch, runUnlessAborted, toBlock } from '../../contract/iteration';
import { type Place, ReadingPlaces } from '../../contract/reading-places';
import { GenericEvent } from '../../contract/zqeventtarget';
import type { PageChange } from '../../contract/zqpagingmodel';
import { followEvents } from '../event-following';
import type { RowSet, TableDataSource } from '../sources/table-data-source';
import type { PagingTableDataSource } from '../sources/zqpagingtabledatasource';
import { DataSourceAdapter, describeAddedItems, type ReadBlock } from './zqdataprovideradapter-base';

/** A table says where its first fetch begins. */
type TableFetchParameters<D> = FetchListParameters<D> & { fetchType?: string; offset?: number };

/** Presents an older table source as a data provider. Of a paging source it gives the rows that are shown. */
export class TableDataSourceAdapter<K = unknown, D = unknown> extends DataSourceAdapter<
  K,
  D,
  TableDataSource<K, D>
> {
  /** Where the next iteration begins. A table keeps its rows while this is more than 0. */
  _startIndex?: number;
  readonly #places = new ReadingPlaces();
  /** Whether the source is being asked at this moment for rows that a consumer of the adapter wants. */
  #isFetching = false;
  /** Where the fetches begin that the source hasn't answered yet. */
  #pendingStarts: number[] = [];
  /** Whether somebody else's fetch has led to a refresh, so that the source's own refresh would be the second. */
  #isRequested = false;
  #isSorting = false;
  readonly destroy: () => void;

  constructor(source: TableDataSource<K, D>) {
    super(source);
    this.destroy = followEvents(this, source, {
      sync: (adapter) => adapter.#endRequest(),
      add: (adapter, rows: RowSet<K, D>) => adapter.#announceAdded(rows),
      remove: (adapter, rows: RowSet<K, D>) =>
        adapter.#announce({ remove: describeItems(adapter.#toItems(rows)) }),
      reset: (adapter) => adapter.#refreshAll(),
      sort: (adapter) => adapter.#refreshAll(),
      change: (adapter, rows: RowSet<K, D>) =>
        adapter.#announce({ update: describeItems(adapter.#toItems(rows)) }),
      refresh: (adapter, payload?: { offset?: number } | null) => adapter.#followRefresh(payload?.offset),
      request: (adapter, payload?: { startIndex?: number } | null) => adapter.#followRequest(payload),
      error: (adapter) => adapter.#endRequest(),
      page: (adapter, change: PageChange) => adapter.#followPage(change),
    });
  }

  async fetchByKeys(params: FetchByKeysParameters<K>): Promise<FetchByKeysResults<K, D>> {
    const rows = await runUnlessAborted(params.signal, () =>
      Promise.all(Array.from(params.keys, (key) => this.source.get(key))),
    );
    const results = new ZqMap<K, Item<K, D>>();
    for (const row of rows) if (row) results.set(row.key, this.#toItem(row.data, row.key, row.index));
    return { fetchParameters: params, results };
  }

  containsKeys(params: FetchByKeysParameters<K>): Promise<ContainsKeysResults<K>> {
    return containsKeysByFetch(this, params);
  }

  async fetchByOffset(params: FetchByOffsetParameters<D> = {}): Promise<FetchByOffsetResults<K, D>> {
    const { offset = 0, size = -1, sortCriteria, signal } = params;
    this._startIndex = 0;
    return runUnlessAborted(signal, async () => {
      if (sortCriteria?.[0]) await this.sortSource(sortCriteria[0]);
      const { items, done } = await this.#readItems(Math.max(offset, 0), size);
      return { fetchParameters: params, results: items, done };
    });
  }

  override getCapability<N extends keyof DataProviderCapabilities>(
    name: N,
  ): DataProviderCapabilities[N] | null;
  override getCapability(name: keyof DataProviderCapabilities): object | null {
    const isLookup = name === 'fetchByKeys' || name === 'fetchByOffset';
    return isLookup ? { implementation: 'lookup' } : super.getCapability(name);
  }

  async getTotalSize(): Promise<number> {
    const paging = this.#getPagingSource();
    if (!paging) return this.source.totalSize();
    return Math.max(paging.getEndItemIndex() - paging.getStartItemIndex() + 1, 0);
  }

  isEmpty(): 'yes' | 'no' | 'unknown' {
    const size = this.source.totalSize();
    if (size < 0) return 'unknown';
    return size === 0 ? 'yes' : 'no';
  }

  /** Whether a paging control decides which rows there are. */
  isPagingModel(): boolean {
    return this.#getPagingSource() !== null;
  }

  /** The position of the first row among all; 0 where there are no pages. */
  getStartItemIndex(): number {
    return this.#getPagingSource()?.getStartItemIndex() ?? 0;
  }

  protected override beginReading(params: TableFetchParameters<D>): ReadBlock<K, D> {
    let place: Place | undefined;
    return async () => {
      if (!place) {
        place = this.#places.add();
        place.offset = params.offset ?? (params.fetchType === 'init' ? 0 : (this._startIndex ?? 0));
      }
      const { items, done } = await this.#readItems(place.offset, params.size ?? -1, params.fetchType);
      place.offset += items.length;
      return { value: toBlock(items, params), done };
    };
  }

  protected override async sortSource({ attribute, direction }: SortCriterion): Promise<void> {
    if (!this.isPagingModel()) this._startIndex = 0;
    // What the source tells meanwhile is about this, and would have its rows read and sorted once more.
    this.#isSorting = true;
    try {
      await this.source.sort({ key: attribute, direction });
    } finally {
      this.#isSorting = false;
    }
  }

  #getPagingSource(): PagingTableDataSource<K, D> | null {
    return 'setPage' in this.source ? (this.source as PagingTableDataSource<K, D>) : null;
  }

  /** @param start counts from the first row that is shown */
  async #readItems(
    start: number,
    size: number,
    fetchType?: string,
  ): Promise<{ items: Item<K, D>[]; done: boolean }> {
    const paging = this.#getPagingSource();
    const fetched = await (paging ? paging._readShown(start) : this.#fetch(start, size, fetchType));
    if (!fetched) return { items: [], done: true };
    const all = fetched.data.map((row, i) => this.#toItem(row, fetched.keys[i], fetched.startIndex + i));
    const items = size < 0 ? all : all.slice(0, size);
    const isLast = paging ? items.length === all.length : items.length < size || this.#isEnd(start + size);
    return { items, done: size < 0 || isLast };
  }

  async #fetch(startIndex: number, pageSize: number, fetchType?: string) {
    this.#pendingStarts.push(startIndex);
    try {
      this.#isFetching = true;
      const fetching = this.source.fetch({ startIndex, pageSize, fetchType, silent: true });
      this.#isFetching = false;
      return await fetching;
    } finally {
      this.#isFetching = false;
      this.#pendingStarts.splice(this.#pendingStarts.indexOf(startIndex), 1);
    }
  }

  #isEnd(position: number): boolean {
    const size = this.source.totalSize();
    return this.source.totalSizeConfidence() === 'actual' && size >= 0 && position >= size;
  }

  /**
   * The source may know more of a row than its key, such as where it stands in a tree. Of a row that has left it knows
   * no more, and tells of the one that stands there now.
   */
  #toItem(data: D, key: K, position: number): Item<K, D> {
    const source = this.#getPagingSource()?.getWrappedDataSource() ?? this.source;
    const known: { key?: K } | null | undefined = source._getMetadata?.(position);
    const isOther = known?.key !== undefined && !KeyUtils.equals(known.key, key);
    return { data, metadata: { ...(!isOther && known), key } };
  }

  /** The positions of rows count from the first one of the page, as for those who show them. */
  #toItems({ data, keys, indexes }: RowSet<K, D>): PlacedItem<K, D>[] {
    const start = this.getStartItemIndex();
    return keys.map((key, i) => ({
      item: this.#toItem(data[i], key, start + indexes[i]),
      index: indexes[i],
    }));
  }

  #announceAdded(rows: RowSet<K, D>): void {
    this.#announce({ add: describeAddedItems(this.#toItems(rows)) });
  }

  /** Iterations go on with the same rows, wherever these stand now. */
  #announce(detail: DataProviderMutationEventDetail<K, D>): void {
    const { remove, add } = detail;
    if (remove || add) {
      const start = this._startIndex ?? 0;
      const removed = remove?.indexes?.filter((index) => index < start) ?? [];
      this._startIndex = (add?.indexes ?? []).reduce(
        (place, index) => (index < place ? place + 1 : place),
        start - removed.length,
      );
      this.#places.follow(detail);
    }
    this.dispatchEvent(new DataProviderMutationEvent(detail));
  }

  #refreshAll(): void {
    if (this.#isSorting) return;
    this._startIndex = 0;
    this.dispatchEvent(new DataProviderRefreshEvent());
  }

  #followRefresh(offset: number | undefined): void {
    if (!this.#isFetching && !this.#isRequested && !this.#isSorting) {
      this._startIndex = offset;
      this.dispatchEvent(new DataProviderRefreshEvent());
    }
    this.#isRequested = false;
  }

  /** Somebody else reads rows, so the consumers should show them. */
  #followRequest(payload: { startIndex?: number } | null | undefined): void {
    const startIndex = payload?.startIndex ?? 0;
    const isModel = zq.Model && payload instanceof zq.Model;
    if (isModel || this.#pendingStarts.includes(startIndex)) return;
    this._startIndex = startIndex > 0 && this.getStartItemIndex() === 0 ? startIndex : undefined;
    this.#isRequested = true;
    this.dispatchEvent(new DataProviderRefreshEvent());
  }

  #followPage(change: PageChange): void {
    this.#isRequested = false;
    this.dispatchEvent(new GenericEvent('page', { detail: change }));
  }

  #endRequest(): void {
    this.#isRequested = false;
  }
}

registerLegacyNamespaceProp('TableDataSourceAdapter', TableDataSourceAdapter);

export default TableDataSourceAdapter;
