/*
 * Feeds a data grid from a data provider: rows are fetched block by block, and the columns are
 * learned from the attributes of a row. A request for cells notes the keys of its rows by
 * position, waits for the row count, answers the headers that were queued before and then makes
 * the cells. Changes of the provider go through the same list of keys to become changes of the
 * grid, or a reread where positions can't be told. A version number joins the two paths, so that a
 * block asked for before rows moved doesn't write its keys afterwards.
 */
import { registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
import type {
  DataProvider,
  DataProviderAddOperationEventDetail,
  DataProviderMutationEventDetail,
  DataProviderOperationEventDetail,
  DataProviderRefreshEventDetail,
  Item,
  SortCriterion,
} from '../contract/data-provider';
import { isPartial } from '../contract/data-provider-events';
import { type EventRow, getMovedKeys, readEventRows } from '../contract/event-rows';
import { giveAllInOrder } from '../contract/fetch-criteria';
import { makeJoiningListener, type ProviderEvent } from '../contract/joined-events';
import { addRows, divideRows, findRows, locateRows, noteRows, removeRows } from '../providers/row-positions';
import { CachedIteratorResultsDataProvider } from '../views/zqcachediteratorresultsdataprovider';
import { type CallbackObjects, type Callbacks, callBack } from './callbacks';
import { GridLayout, type GridRow } from './flat-grid';
import {
  type AxisRange,
  type CellSet,
  DataGridDataSource,
  findBlock,
  type GridAxis,
  type GridChange,
  type GridIndexes,
  type GridKeys,
  type GridSortOrder,
} from './grid-data-source';
import { PendingHeaders } from './pending-headers';

const toRow = ({ data, metadata }: Item<unknown, object>): GridRow => ({ key: metadata.key, data, metadata });

/** Shows the rows of a data provider in a data grid: each attribute of the first row is a column. */
export class DataProviderDataGridDataSource extends DataGridDataSource {
  declare dataProvider: DataProvider<unknown, object>;
  /** Gives rows by their positions, also where the provider can only iterate. */
  declare _rows: DataProvider<unknown, object>;
  declare _layout: GridLayout;
  declare _headers: PendingHeaders;
  declare _sortCriteria: SortCriterion[];
  /** The keys of the rows read so far, by their positions. */
  declare _keyList: unknown[];
  /** Grows whenever rows change their positions. */
  declare _version: number;
  /** -1 where the provider can't tell; absent until it was asked. */
  declare _total?: number;
  /** False when rows came or went while the provider counted them. The next block asks again. */
  declare _isTotalSure: boolean;
  declare _totalRequest?: Promise<void>;
  declare _handleChange: (event: ProviderEvent<unknown, object>) => void;

  constructor(dataProvider: DataProvider) {
    super(dataProvider);
  }

  /**
   * State is set here and not in field initialisers, which run after super() has returned and
   * would overwrite what was set during it.
   */
  override Init(dataProvider: DataProvider<unknown, object>): void {
    super.Init();
    this.dataProvider = dataProvider;
    const isRandomAccess = dataProvider.getCapability('fetchByOffset')?.implementation === 'randomAccess';
    // A provider that can only iterate is wrapped, so that rows can be asked for by offset. Blocks
    // and events go through `_rows`, counts and capabilities through the provider itself.
    this._rows = isRandomAccess ? dataProvider : new CachedIteratorResultsDataProvider(dataProvider);
    this._layout = new GridLayout(null, null);
    this._headers = new PendingHeaders();
    const { options } = dataProvider as { options?: { implicitSort?: SortCriterion[] } };
    this._sortCriteria = options?.implicitSort ?? [];
    this._keyList = [];
    this._version = 0;
    this._isTotalSure = true;
    this._handleChange = makeJoiningListener(({ type, detail }) => {
      if (type === 'mutate') this._followMutation(detail as DataProviderMutationEventDetail<unknown, object>);
      else this._followRefresh(detail as DataProviderRefreshEventDetail | undefined);
    });
    for (const type of ['mutate', 'refresh']) this._rows.addEventListener(type, this._handleChange);
  }

  /** Goes on in the order that users have given the rows of the same provider. */
  __keepOrder({ dataProvider, _sortCriteria }: DataProviderDataGridDataSource): void {
    if (dataProvider === this.dataProvider) this._sortCriteria = _sortCriteria;
  }

  /** Lets go of the provider, which the application may use on. */
  Destroy(): void {
    for (const type of ['mutate', 'refresh']) this._rows.removeEventListener(type, this._handleChange);
  }

  override getCount(axis: GridAxis): number {
    if (axis === 'column') return this._layout.columns?.length ?? -1;
    // Nothing can be awaited here, so the first call starts the count and answers -1. A stored -1
    // is an answer too and starts no other count.
    if (this._total === undefined) this._readTotal();
    return this._total ?? -1;
  }

  override getCountPrecision(axis: GridAxis): 'exact' | 'estimate' {
    const isSure = this.getCount(axis) >= 0 && (axis === 'column' || this._isTotalSure);
    return isSure ? 'exact' : 'estimate';
  }

  /** Answered with the next cells. */
  override fetchHeaders(
    range: AxisRange,
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    if (callbacks) this._headers.add(range, callbacks, callbackObjects);
  }

  override fetchCells(
    ranges: AxisRange[],
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    callBack(this._readCells(ranges), callbacks, callbackObjects, ranges);
  }

  override async keys({ row, column }: GridIndexes): Promise<GridKeys> {
    // The key can still be missing after the read, past the last row or when rows moved meanwhile.
    // The answer is null then.
    if (row >= 0 && this._keyList[row] === undefined) await this._readRows(row, 1);
    return { row: this._keyList[row] ?? null, column: this._layout.columns?.[column] ?? null };
  }

  override async indexes({ row, column }: GridKeys): Promise<GridIndexes> {
    const find = () => findRows(this._keyList, { keys: new Set([row]) })?.[0] ?? -1;
    // Where rows come at once, all of them can be searched.
    const isFast = this.dataProvider.getCapability('fetchFirst')?.iterationSpeed === 'immediate';
    // With a slower provider, a row that wasn't read yet gets -1, though the provider may have it.
    if (row != null && find() < 0 && isFast) await this._readRows(0, -1);
    return {
      row: row == null ? -1 : find(),
      column: this._layout.columns?.indexOf(column as string) ?? -1,
    };
  }

  /** The grid reads its rows again by itself. */
  override sort(
    { key, direction }: GridSortOrder,
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    this._sortCriteria = [{ attribute: key, direction }];
    this._forgetPositions();
    callbacks?.success?.call(callbackObjects?.success ?? {});
  }

  /** A provider's rows don't move by hand. */
  override getCapability(feature: string): string | null {
    if (feature === 'move') return 'none';
    const { attributes = 'none' } = this.dataProvider.getCapability('sort') ?? {};
    return feature === 'sort' && attributes !== 'none' ? 'column' : null;
  }

  override move(
    _key: unknown,
    _referenceKey: unknown,
    _position?: unknown,
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    const error = new Error('A data provider decides itself where its rows stand');
    callbacks?.error?.call(callbackObjects?.error, error);
  }

  async _readCells(ranges: AxisRange[]): Promise<CellSet> {
    const { rows, columns } = findBlock(ranges);
    const { start } = rows;
    let fetched: GridRow[];
    try {
      // The count starts before the rows are read, so that both run side by side. It is awaited
      // only after them.
      if (this._total === undefined || !this._isTotalSure) this._readTotal();
      fetched = (await this._readRows(start, rows.count)).map(toRow);
      // A failed count doesn't end in the catch below, since `_askForTotal` handles its own
      // errors. Where no count runs, this waits for undefined and goes on.
      await this._totalRequest;
    } catch (error) {
      this._headers.fail(start, error);
      throw error;
    }
    const orders = this._sortCriteria.map(({ attribute, direction }) => ({ key: attribute, direction }));
    // Headers have to wait until here, as the columns may have been learned from this very block.
    // Ranges on the other axis get null.
    this._headers.answer(start, (range) =>
      range.axis === 'column' ? this._layout.makeColumnHeaders(range, orders) : null,
    );
    return this._layout.makeCells(fetched, start, columns);
  }

  /**
   * Reads on until the provider is done, so that whoever gets less knows that no more follows.
   * @param count -1 for all
   */
  async _readRows(start: number, count: number): Promise<Item<unknown, object>[]> {
    const version = this._version;
    const items: Item<unknown, object>[] = [];
    const end = count < 0 ? Number.POSITIVE_INFINITY : count;
    let isDone = false;
    while (!isDone && items.length < end) {
      // Each turn asks for what is still missing. If 50 rows from 100 on are wanted and 30 come,
      // the next turn asks for 20 from 130 on.
      const block = await this._rows.fetchByOffset({
        offset: start + items.length,
        size: count < 0 ? -1 : count - items.length,
        sortCriteria: this._sortCriteria,
      });
      for (const item of block.results) items.push(item);
      // An empty block counts as the end. Otherwise a provider that gives nothing and never says
      // it is done would keep the loop running.
      isDone = block.done || block.results.length === 0;
    }
    if (items[0]) this._layout.learn(Object.keys(items[0].data ?? {}));
    // Rows that moved meanwhile stand elsewhere by now.
    if (version !== this._version) return items;
    noteRows(
      this._keyList,
      start,
      items.map(({ metadata }) => metadata.key),
    );
    // A read that reached the end tells the total: 30 rows from 100 on make 130. Without a row it
    // tells nothing, since the start may lie far behind the last row. A total that is already sure
    // stays as it is.
    if (isDone && items.length > 0 && (this._total === -1 || !this._isTotalSure)) {
      this._total = start + items.length;
      this._isTotalSure = true;
    }
    return items;
  }

  _readTotal(): void {
    this._totalRequest ??= this._askForTotal();
  }

  async _askForTotal(): Promise<void> {
    const version = this._version;
    try {
      const total = await this.dataProvider.getTotalSize();
      // The last row may have told more than a provider that can't count.
      if (total < 0) this._total ??= total;
      else {
        this._total = total;
        // If rows came or went during the count, nobody knows whether it includes them. The number
        // is used, but only as an estimate.
        this._isTotalSure = version === this._version;
      }
    } catch (error) {
      Logger.warn('The number of rows could not be read: %o', error);
      // A total known before outlives a failed count. Without one, -1 lets `_readRows` find the
      // total when it reaches the last row.
      this._total ??= -1;
    } finally {
      this._totalRequest = undefined;
    }
  }

  _followRefresh(detail?: DataProviderRefreshEventDetail): void {
    this._forgetPositions();
    this._total = undefined;
    this._announce({ operation: isPartial(detail) ? 'reread' : 'refresh' });
  }

  _forgetPositions(): void {
    // Reads that are still under way see another number when they end, and don't note old
    // positions in the new list.
    this._version++;
    this._keyList = [];
  }

  _followMutation(detail: DataProviderMutationEventDetail<unknown, object>): void {
    const { remove, add, update } = detail;
    this._version++;
    if (this._total !== undefined && this._total >= 0) {
      this._total += (add?.keys.size ?? 0) - (remove?.keys.size ?? 0);
    } else {
      // A provider that couldn't tell before is asked again, now that its rows have changed.
      this._total = undefined;
    }
    // Positions count in the provider's order. In another one, only reading tells where rows go.
    const isInOrder = giveAllInOrder({ sortCriteria: this._sortCriteria });
    // Removal, addition and update go in this order, each on the keys as the one before left them,
    // and the first that can't be followed leads to the reread. A removal alone can be followed in
    // any order of rows, but then without its indexes, which count in the provider's.
    const isFollowed =
      (isInOrder || !(add || update)) &&
      (!remove ||
        this._tellRemoval(isInOrder ? remove : { ...remove, indexes: undefined }, getMovedKeys(detail))) &&
      (!add || this._tellAddition(add)) &&
      (!update || this._tellUpdate(update));
    if (isFollowed) return;
    this._forgetPositions();
    this._announce({ operation: 'reread' });
  }

  /** False when nobody knows where the rows were. */
  _tellRemoval(detail: DataProviderOperationEventDetail<unknown, object>, movedKeys?: Set<unknown>): boolean {
    // Null means that the positions are unknown. An empty list means that there is nothing to
    // tell, which still counts as followed.
    const rows = removeRows(this._keyList, detail);
    // They may stand behind a filter, and were none of those counted.
    if (!rows) this._isTotalSure = false;
    if (rows?.length) this._tell('delete', rows, [...detail.keys], undefined, movedKeys);
    return rows !== null;
  }

  /** Tells rows that stand one behind the other together. */
  _tellAddition(detail: DataProviderAddOperationEventDetail<unknown, object>): boolean {
    const rows = addRows(this._keyList, detail);
    if (!rows) return false;
    this._tellTogether('insert', rows, readEventRows(detail));
    return true;
  }

  /** False when a row may be among those that were skipped. */
  _tellUpdate(detail: DataProviderOperationEventDetail<unknown, object>): boolean {
    const places = locateRows(this._keyList, detail);
    // `includes` sees holes as undefined, which `indexOf` would skip. With the keys a, hole, c, an
    // update of x may concern the skipped row, so the grid has to read again. With a, b, c it
    // concerns a row not read yet, and is left out below.
    if (places.includes(undefined) && this._keyList.includes(undefined)) return false;
    const known = readEventRows(detail).flatMap((row, i) => {
      const place = places[i];
      return place === undefined ? [] : { row, place };
    });
    // Neighbours have to stand side by side to be told together: the places 7, 3, 4 become one
    // change for 3 and 4 and another for 7.
    known.sort((a, b) => a.place - b.place);
    this._tellTogether(
      'update',
      known.map(({ place }) => place),
      known.map(({ row }) => row),
    );
    return true;
  }

  _tellTogether(operation: 'insert' | 'update', places: number[], rows: EventRow<unknown, object>[]): void {
    const hasData = rows.every(({ data }) => data);
    // The bounds count in the list, not in the grid: the places 3, 4, 7 are divided into 0 to 2
    // and 2 to 3.
    for (const [start, end] of divideRows(places)) {
      const told = rows.slice(start, end);
      const keys = told.map(({ key }) => key);
      this._tell(operation, places.slice(start, end), keys, hasData ? (told as GridRow[]) : undefined);
    }
  }

  _tell(
    operation: GridChange['operation'],
    rows: number[],
    keys: unknown[],
    result?: GridRow[],
    movedKeys?: Set<unknown>,
  ): void {
    if (result?.[0]?.data) this._layout.learn(Object.keys(result[0].data));
    // The null column key and the column index -1 stand for whole rows. Cells are made from the
    // first place on, so rows with a result must follow each other without a gap.
    this._announce({
      operation,
      keys: keys.map((row) => ({ row, column: null })),
      indexes: rows.map((row) => ({ row, column: -1 })),
      ...(result && { result: this._layout.makeCells(result, rows[0]) }),
      ...(movedKeys && { movedKeys }),
    });
  }
}
ZqObject.createSubclass(
  DataProviderDataGridDataSource,
  DataGridDataSource,
  'zq.DataProviderDataGridDataSource',
);

registerLegacyNamespaceProp('DataProviderDataGridDataSource', DataProviderDataGridDataSource);

export default DataProviderDataGridDataSource;
