/*
 * Serves the models of one collection to a table as rows of data, key and index, and passes the
 * collection's events on as table events. Some events go out with the one affected row, by way of
 * `_tell`; others only tell the table to refresh, reset or sort. Lookups of a single row run
 * through `_find`, ranges through `_readRows`. All of them work on the shared collection itself,
 * so `sort` reorders it for its other readers too.
 */
import { registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import type { Collection, Model } from 'zqs/zqmodel';
import type { SizeConfidence } from '../../contract/zqpagingmodel';
import { followEvents } from '../event-following';
import type { ItemOrder } from '../item-order';
import { countRecords, getSizeConfidence } from './collection-size';
import { getModelKey, makeRowView } from './model-rows';
import {
  type SortOrder,
  type SortResult,
  TableDataSource,
  type TableFetchResult,
  type TableRow,
  toRowSet,
  toSortResult,
} from './table-data-source';

type RowView = Record<string, unknown>;

const toRow = (model: Model, index: number): TableRow<unknown, RowView> => ({
  data: makeRowView(model),
  key: getModelKey(model),
  index,
});

/** Feeds a table or list with the models of a collection. What isn't at hand is fetched. */
export class CollectionTableDataSource extends TableDataSource<unknown, RowView> {
  /**
   * Set in `Init`. With `declare` no class field is created, which could reset the value to
   * undefined once `super` returns in the constructor.
   */
  declare collection: Collection;
  /** The order for `sort`, in place of its criteria: see `ItemOrder`. */
  declare comparator?: ItemOrder<Model> | null;

  constructor(collection: Collection) {
    super(collection);
  }

  override Init(collection: Collection): void {
    super.Init();
    this.collection = collection;
    const { EventType } = TableDataSource;
    followEvents(this, collection, {
      add: (source, model: Model) => source._tell(EventType.ADD, model),
      // The position comes from the event, as a lookup in the collection can no longer find a
      // model that has left it.
      remove: (source, model: Model, _collection, { index }: { index: number }) =>
        source._tell(EventType.REMOVE, model, index),
      change: (source, model: Model) => {
        // The row sent by `_tell` carries the model's present key, under which a table that knows
        // it by an earlier id would not find it.
        if (model._hasOtherId) source.handleEvent(EventType.REFRESH);
        else source._tell(EventType.CHANGE, model);
      },
      reset: (source) => source.handleEvent(EventType.RESET, null),
      refresh: (source) => source.handleEvent(EventType.REFRESH),
      sort: (source) => source.handleEvent(EventType.SORT, toSortResult(source.sortCriteria)),
      error: (source, _status, error) => source.handleEvent(EventType.ERROR, error),
      // A fetch that only fills in what a reader was missing changes nothing for the others.
      sync: (source, subject, _response, options?: { fillIn?: boolean }) => {
        if (subject === source.collection && !options?.fillIn) source.handleEvent(EventType.REFRESH);
      },
    });
  }

  /** The data is the model's own record of attributes. */
  override async at(index: number, options?: object): Promise<TableRow<unknown, RowView> | null> {
    // `deferred` stands last, so the caller's options can't override it.
    const model = await this._find((collection) => collection.at(index, { ...options, deferred: true }));
    return model && { data: model.attributes, index, key: getModelKey(model) };
  }

  override async get(key: unknown, options?: object): Promise<TableRow<unknown, RowView> | null> {
    const model = await this._find((collection) => collection.get(key, { ...options, deferred: true }));
    return model && toRow(model, this.collection._localIndexOf(model));
  }

  /**
   * Without criteria the last ones apply again; with no comparator either, the collection stays
   * untouched. A comparator wins over the key, and the direction is then left alone. For example,
   * key "name" with "ascending" sets the comparator to "name" and `sortDirection` to 1.
   */
  override async sort(criteria?: SortOrder | null): Promise<SortResult> {
    const order = criteria ?? this.sortCriteria;
    const { collection, comparator } = this;
    if (!order && !comparator) return toSortResult(null);
    // Stored before the collection sorts, because the handler of its sort event reports
    // `sortCriteria`.
    this.sortCriteria = order;
    collection.comparator = comparator ?? order?.key;
    if (!comparator) collection.sortDirection = order?.direction === 'ascending' ? 1 : -1;
    collection.sort();
    return toSortResult(order);
  }

  /** -1 as long as nothing is known. */
  override totalSize(): number {
    return countRecords(this.collection);
  }

  override totalSizeConfidence(): SizeConfidence {
    return getSizeConfidence(this.collection);
  }

  override getCapability(feature: string): string | null {
    return feature === 'sort' ? 'full' : null;
  }

  override async _readRows(
    startIndex: number,
    pageSize: number,
  ): Promise<TableFetchResult<unknown, RowView>> {
    // `map` counts from 0 within this batch, so those indexes are dropped and `startIndex` places
    // the rows.
    const { models } = await this.collection.setRangeLocal(startIndex, pageSize);
    const { data, keys } = toRowSet(models.map(toRow));
    return { data, keys, startIndex };
  }

  async _find(read: (collection: Collection) => ReturnType<Collection['at']>): Promise<Model | null> {
    try {
      // One that isn't virtual has no models at all before its first fetch.
      if (!this.collection.IsVirtual()) await this.collection.setRangeLocal(0, 1);
      // Without `await` a failed read would slip past the `catch`, and no error event would be
      // sent.
      return await read(this.collection);
    } catch (error) {
      this.handleEvent(TableDataSource.EventType.ERROR, error);
      throw error;
    }
  }

  _tell(eventType: string, model: Model, index = this.collection._localIndexOf(model)): void {
    this.handleEvent(eventType, toRowSet([toRow(model, index)]));
  }
}
ZqObject.createSubclass(CollectionTableDataSource, TableDataSource, 'zq.CollectionTableDataSource');

registerLegacyNamespaceProp('CollectionTableDataSource', CollectionTableDataSource);

export default CollectionTableDataSource;
