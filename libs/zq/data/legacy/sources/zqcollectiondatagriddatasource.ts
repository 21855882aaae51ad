/*
 * Lets a data grid read a collection block by block and passes the collection's events on as grid
 * changes. Header requests are only queued; reading cells loads the models, learns the columns
 * from the first one, settles the waiting headers and then gives the cells. The layout holds the
 * columns and the sort order that headers and cells are made from, so both must be up to date
 * before either is made. Sorting and moving act on the collection itself.
 */
import { registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
import type { Collection, Model } from 'zqs/zqmodel';
import { type CallbackObjects, type Callbacks, callBack } from '../../grid/callbacks';
import { GridLayout, type GridRow } from '../../grid/flat-grid';
import {
  type AxisRange,
  type CellSet,
  DataGridDataSource,
  findBlock,
  type GridAxis,
  type GridIndexes,
  type GridKeys,
  type GridSortOrder,
  NO_SUCH_ROW,
} from '../../grid/grid-data-source';
import { PendingHeaders } from '../../grid/pending-headers';
import { followEvents } from '../event-following';
import { countRecords, getSizeConfidence } from './collection-size';
import { getModelKey } from './model-rows';

export interface CollectionDataGridDataSourceOptions {
  /** The attributes to show, in the order of the columns. Default: those of the first model. */
  columns?: string[];
  /** The attribute that is the header of each row. Default: none. */
  rowHeader?: string | null;
}

/**
 * Changes, headers and cells take their row keys from here, and `keys` uses the same function, so
 * a row has one key throughout.
 */
const toRow = (model: Model): GridRow => ({ key: getModelKey(model), data: model });

/** Feeds a data grid with the models of a collection. What isn't at hand is fetched. */
export class CollectionDataGridDataSource extends DataGridDataSource {
  declare collection: Collection;
  declare _layout: GridLayout;
  declare _headers: PendingHeaders;
  /** Whether any rows have been read. */
  declare _isFetched: boolean;
  /**
   * True only while `sort` runs, to keep `_tellAll` quiet.
   */
  declare _isSorting: boolean;

  constructor(collection: Collection, options?: CollectionDataGridDataSourceOptions) {
    super(collection, options);
  }

  override Init(collection: Collection, options: CollectionDataGridDataSourceOptions = {}): void {
    super.Init();
    this.collection = collection;
    this._layout = new GridLayout(options.columns, options.rowHeader ?? null);
    this._headers = new PendingHeaders();
    this._isFetched = false;
    this._isSorting = false;
    followEvents(this, collection, {
      add: (source, model: Model) => source._tell('insert', model, source.collection._localIndexOf(model)),
      // The index comes from the event, since a model that has been removed can't be looked up in
      // the collection any more.
      remove: (source, model: Model, _collection, { index }: { index: number }) =>
        source._tell('delete', model, index),
      change: (source, model: Model) => source._tell('update', model, source.collection._localIndexOf(model)),
      refresh: (source) => source._tellAll('refresh'),
      reset: (source) => source._tellAll('reset'),
      sort: (source) => source._tellAll('refresh'),
      // A fetch that only fills in what a reader was missing changes nothing for the others.
      sync: (source, subject, _response, options?: { fillIn?: boolean }) => {
        // The subject is compared because a `sync` may concern something other than the collection
        // itself; such a one is ignored.
        if (subject === source.collection && !options?.fillIn) source._tellAll('refresh');
      },
    });
  }

  override getCount(axis: GridAxis): number {
    // Without configured columns the count is -1, unknown, until a first model has been learned
    // from.
    if (axis === 'column') return this._layout.columns?.length ?? -1;
    const count = getSizeConfidence(this.collection) === 'actual' ? countRecords(this.collection) : -1;
    // Zero before the first successful read means that nothing has been loaded, not that there are
    // no rows, so it is given as unknown. After a read, zero stands.
    return count === 0 && !this._isFetched ? -1 : count;
  }

  override getCountPrecision(axis: GridAxis): 'exact' | 'estimate' {
    return this.getCount(axis) < 0 ? 'estimate' : 'exact';
  }

  /** Answered with the next cells. */
  override fetchHeaders(
    range: AxisRange,
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    // The callbacks wait here until `_readCells` answers them, or fails them when the rows can't
    // be read.
    this._headers.add(range, callbacks, callbackObjects);
  }

  override fetchCells(
    ranges: AxisRange[],
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    callBack(this._readCells(ranges), callbacks, callbackObjects, ranges);
  }

  override async keys({ row, column }: GridIndexes): Promise<GridKeys> {
    const model = await this.collection.at(row, { deferred: true });
    if (!model) return { row: null, column: null };
    // The column key below needs the column names, which may not be known before a first model is
    // at hand.
    this._learn([model]);
    return { row: getModelKey(model), column: this._layout.columns?.[column] ?? null };
  }

  override async indexes({ row, column }: GridKeys): Promise<GridIndexes> {
    const index = await this.collection.indexOf(row, { deferred: true });
    return { row: index, column: this._layout.columns?.indexOf(column as string) ?? -1 };
  }

  override sort(
    { key, direction }: GridSortOrder,
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    this.collection.comparator = key;
    this.collection.sortDirection = direction === 'descending' ? -1 : 1;
    // The grid reads its rows again by itself.
    this._isSorting = true;
    // The flag is reset even when sorting throws; otherwise later refreshes and resets would never
    // reach the grid.
    try {
      this.collection.sort();
    } finally {
      this._isSorting = false;
    }
    // `_tellAll` returns early during the sort and so skips this step; without it the headers
    // would go on telling of the former order.
    this._noteOrder();
    callbacks?.success?.call(callbackObjects?.success);
  }

  override getCapability(feature: string): string | null {
    return feature === 'sort' ? 'column' : null;
  }

  override move(
    key: unknown,
    referenceKey: unknown,
    _position?: unknown,
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    callBack(this._move(key, referenceKey), callbacks, callbackObjects);
  }

  async _move(key: unknown, referenceKey: unknown): Promise<void> {
    const { collection } = this;
    const model = await collection.get(key, { deferred: true });
    const reference =
      referenceKey == null ? null : await collection.indexOf(referenceKey, { deferred: true });
    // Looked up after both waits, so that the position is current when the model is taken out.
    const position = model ? collection._localIndexOf(model) : -1;
    // Thrown before anything is removed, so a move with an unknown row or reference leaves the
    // collection as it was.
    if (!model || position < 0 || (reference !== null && reference < 0)) throw new Error(NO_SUCH_ROW);
    collection._removeInternal(model, position);
    // The rows behind the one that has gone have moved up.
    const isBehind = reference !== null && reference > position;
    // With rows A, B, C, D, moving A (0) before D (3) inserts at 2, as D has moved up; moving D
    // before B (1) inserts at 1. Without a reference no position is given.
    collection.add(
      model,
      reference === null ? {} : { at: isBehind ? reference - 1 : reference, force: true },
    );
  }

  async _readCells(ranges: AxisRange[]): Promise<CellSet> {
    const { rows, columns } = findBlock(ranges);
    const { start } = rows;
    let models: Model[];
    try {
      ({ models } = await this.collection.setRangeLocal(start, rows.count));
    } catch (error) {
      Logger.error('The rows of a data grid could not be read: %o', error);
      // Headers that wait for these rows must fail too, or their callbacks would never be called;
      // the error then goes on to the reader of the cells.
      this._headers.fail(start, error);
      throw error;
    }
    this._isFetched = true;
    // Comes before the headers and cells, which are both made from the learned columns.
    this._learn(models);
    const fetched = models.map(toRow);
    this._headers.answer(start, (range) =>
      range.axis === 'column'
        ? this._layout.makeColumnHeaders(range)
        : this._layout.makeRowHeaders(fetched, start),
    );
    return this._layout.makeCells(fetched, start, columns);
  }

  /**
   * Only the first model counts; an empty block teaches nothing and leaves the columns as they
   * are.
   */
  _learn([model]: Model[]): void {
    if (model) this._layout.learn(Object.keys(model.attributes));
  }

  /** The headers tell only of an order by attributes. */
  _noteOrder(): void {
    const { comparator, sortDirection } = this.collection;
    const direction = sortDirection < 0 ? 'descending' : 'ascending';
    // A comparator that is a function names no attribute, so no column is shown as sorted.
    this._layout.order = typeof comparator === 'string' ? { key: comparator, direction } : null;
  }

  _tell(operation: 'insert' | 'delete' | 'update', model: Model, index: number): void {
    const row = toRow(model);
    // A deletion carries only key and index, while an insert or update brings the row's new cells
    // and header along, so that they needn't be fetched.
    this._announce({
      operation,
      keys: [{ row: row.key, column: null }],
      indexes: [{ row: index, column: -1 }],
      ...(operation !== 'delete' && {
        result: this._layout.makeCells([row], index),
        header: this._layout.makeRowHeaders([row], index) ?? undefined,
      }),
    });
  }

  _tellAll(operation: 'refresh' | 'reset'): void {
    if (this._isSorting) return;
    // The order is noted before the announcement, so that headers made in response to it already
    // show the current one.
    this._noteOrder();
    this._announce({ operation });
  }
}
ZqObject.createSubclass(CollectionDataGridDataSource, DataGridDataSource, 'zq.CollectionDataGridDataSource');

registerLegacyNamespaceProp('CollectionDataGridDataSource', CollectionDataGridDataSource);

export default CollectionDataGridDataSource;
