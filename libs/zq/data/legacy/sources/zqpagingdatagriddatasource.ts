import { registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import type { PagingModel, SizeConfidence } from '../../contract/zqpagingmodel';
import type { CallbackObjects, Callbacks } from '../../grid/callbacks';
import {
  type AxisRange,
  type CellSet,
  DataGridDataSource,
  findRange,
  type GridAxis,
  type GridChange,
  type GridIndexes,
  type GridKeys,
  type GridSortOrder,
  type HeaderSet,
} from '../../grid/grid-data-source';
import { followEvents } from '../event-following';
import { EMPTY_SET, PagingCellSet, PagingHeaderSet } from './page-grid-sets';
import { PageRequest } from './page-request';
import { countPages, type Page, type PageOptions, PageTurner } from './page-turner';
import { TableDataSource } from './table-data-source';

const { EventType } = TableDataSource;
// Apart from the class, so that nothing here holds the source.
const HANDLERS = {
  change: (source: PagingDataGridDataSource, change: GridChange) => source._follow(change),
};

/**
 * Shows one page of another grid source, while a paging control drives it. To the grid the rows of each page count from
 * 0.
 */
export class PagingDataGridDataSource extends DataGridDataSource implements PagingModel {
  declare dataSource: DataGridDataSource;
  declare _turner: PageTurner;
  /** The position of the last row that is shown; -1 without one. */
  declare _endIndex: number;
  declare _isInitialized: boolean;
  /** Where the page begins that the grid was last told of. */
  declare _shownStart: number;
  declare _cellRequest: PageRequest;
  declare _headerRequest: PageRequest;

  constructor(dataSource: DataGridDataSource) {
    super(dataSource);
  }

  override Init(dataSource: DataGridDataSource): void {
    super.Init();
    this.dataSource = dataSource;
    this._turner = new PageTurner(this, (page) => this._readPage(page));
    this._endIndex = -1;
    this._isInitialized = false;
    this._shownStart = -1;
    this._cellRequest = new PageRequest();
    this._headerRequest = new PageRequest();
    followEvents(this, dataSource, HANDLERS);
  }

  setPage(page: number | string, options?: PageOptions): Promise<null> {
    return this._turner.setPage(page, options);
  }

  getPage(): number {
    return this._turner.current.page;
  }

  getPageCount(): number {
    return countPages(this.totalSize(), this._turner.pageSize);
  }

  getStartItemIndex(): number {
    return this._turner.current.startIndex;
  }

  getEndItemIndex(): number {
    return this._endIndex;
  }

  totalSize(): number {
    return this.dataSource.getCount('row');
  }

  totalSizeConfidence(): SizeConfidence {
    return this.dataSource.getCountPrecision('row') === 'exact' ? 'actual' : 'atLeast';
  }

  /** For rows, the number on the page. */
  override getCount(axis: GridAxis): number {
    if (axis === 'column') return this.dataSource.getCount(axis);
    return this._endIndex < 0 ? 0 : this._endIndex - this.getStartItemIndex() + 1;
  }

  override getCountPrecision(axis: GridAxis): 'exact' | 'estimate' {
    return axis === 'column' ? this.dataSource.getCountPrecision(axis) : 'exact';
  }

  override fetchHeaders(
    range: AxisRange,
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    // The source may answer only with cells, which nobody asks it for yet.
    if (!this._isInitialized) {
      callbacks?.success?.call(callbackObjects?.success, EMPTY_SET, range, null);
      return;
    }
    if (range.axis === 'column') {
      this.dataSource.fetchHeaders(range, callbacks, callbackObjects);
      return;
    }
    const page = this._turner.current;
    const wrap = (headers: HeaderSet | null) => headers && new PagingHeaderSet(headers, page.startIndex);
    const convert = (headers: HeaderSet | null, _range: AxisRange, endHeaders: HeaderSet | null) => [
      wrap(headers),
      range,
      wrap(endHeaders),
    ];
    this.dataSource.fetchHeaders(
      range,
      this._headerRequest.lead(range, page, convert, callbacks, callbackObjects),
    );
  }

  /** Empty until the first page is there. */
  override fetchCells(
    ranges: AxisRange[],
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    if (!this._isInitialized) {
      callbacks?.success?.call(callbackObjects?.success, EMPTY_SET, ranges);
      return;
    }
    const page = this._turner.current;
    const wanted = findRange(ranges, 'row')?.count ?? 0;
    const convert = (cells: CellSet) => {
      this._showRows(page, cells, wanted);
      // After a reset, some sources know only now how many rows there are.
      this._turner.tellPageCount();
      return [new PagingCellSet(cells, page.startIndex), ranges];
    };
    this.dataSource.fetchCells(
      ranges,
      this._cellRequest.lead(ranges, page, convert, callbacks, callbackObjects),
    );
  }

  /** The positions are those on the page. */
  override async keys({ row, column }: GridIndexes): Promise<GridKeys> {
    return this.dataSource.keys({ row: row + this.getStartItemIndex(), column });
  }

  override async indexes(keys: GridKeys): Promise<GridIndexes> {
    const { row, column } = await this.dataSource.indexes(keys);
    const isShown = row >= this.getStartItemIndex() && row <= this._endIndex;
    return { row: isShown ? row - this.getStartItemIndex() : -1, column };
  }

  override sort(
    criteria: GridSortOrder,
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    this.dataSource.sort(criteria, callbacks, callbackObjects);
  }

  override getCapability(feature: string): string | null {
    return this.dataSource.getCapability(feature);
  }

  override move(
    key: unknown,
    referenceKey: unknown,
    position?: unknown,
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    const moveTo = (place: unknown) => this.dataSource.move(key, place, position, callbacks, callbackObjects);
    if (referenceKey != null) {
      moveTo(referenceKey);
      return;
    }
    // To the grid, nothing follows the last row of the page.
    this.keys({ row: this.getCount('row'), column: 0 }).then(
      ({ row }) => moveTo(row),
      (error) => callbacks?.error?.call(callbackObjects?.error, error),
    );
  }

  async _readPage(page: Page): Promise<void> {
    const { dataSource } = this;
    const count = page.pageSize > 0 ? page.pageSize : Math.max(dataSource.getCount('row'), 0);
    const ranges: AxisRange[] = [
      { axis: 'row', start: page.startIndex, count },
      { axis: 'column', start: 0, count: Math.max(dataSource.getCount('column'), 1) },
    ];
    const cells = await new Promise<CellSet>((success, error) =>
      dataSource.fetchCells(ranges, { success, error }),
    );
    if (page !== this._turner.current) return;
    // In a page that only fills up or grows, people stay where they are.
    const isShown = page.startIndex === this._shownStart && this._endIndex >= 0;
    this._isInitialized = true;
    this._endIndex = -1;
    this._showRows(page, cells, count);
    this._announcePage(isShown ? 'reread' : 'sync');
  }

  /** The page ends with a block that is shorter than wanted, and otherwise no sooner than a block does. */
  _showRows({ startIndex }: Page, cells: CellSet, wanted: number): void {
    const blockCount = cells.getCount('row');
    const blockEnd = blockCount > 0 ? cells.getStart('row') + blockCount - 1 : -1;
    this._endAt(blockCount < wanted ? blockEnd : Math.max(blockEnd, this._endIndex), startIndex);
  }

  _endAt(endIndex: number, startIndex: number): void {
    if (endIndex === this._endIndex && endIndex >= 0) return;
    this._endIndex = endIndex;
    const count = endIndex < 0 ? 0 : endIndex - startIndex + 1;
    this.handleEvent(EventType.SYNC, { data: new Array(count), startIndex });
  }

  /** Has the grid read its rows again. */
  _announcePage(operation: 'reread' | 'sync' = 'sync'): void {
    this._shownStart = this._turner.current.startIndex;
    this._announce({ operation, pageSize: this._turner.pageSize });
  }

  /** Has the grid read all that the page has room for, since rows may have come or gone. */
  _readAnew(operation?: 'reread' | 'sync'): void {
    const { startIndex, pageSize } = this._turner.current;
    const total = this.totalSizeConfidence() === 'actual' ? this.totalSize() : Number.POSITIVE_INFINITY;
    const end = Math.min(total, pageSize > 0 ? startIndex + pageSize : Number.POSITIVE_INFINITY);
    if (this._isInitialized && Number.isFinite(end)) this._endAt(end > startIndex ? end - 1 : -1, startIndex);
    this._announcePage(operation);
  }

  _follow(change: GridChange): void {
    const indexes = [change.indexes ?? []].flat();
    const rows = indexes.map(({ row }) => row);
    // A paging control reads one position, or several.
    const places = rows.length === 1 ? { index: rows[0] } : { indexes: rows };
    switch (change.operation) {
      case 'refresh':
      case 'reset':
        this._turner.restart();
        this._readAnew();
        this.handleEvent(change.operation);
        break;
      case 'insert':
        this.handleEvent(EventType.ADD, places);
        this._followMoves(rows);
        this._turner.tellPageCount();
        break;
      case 'delete':
        this.handleEvent(EventType.REMOVE, places);
        this._followMoves(rows);
        this._turner.tellPageCount();
        break;
      case 'update':
        this._announceUpdate(change, indexes);
        break;
      default:
        this._announce(change);
        this.handleEvent(EventType.SYNC);
    }
  }

  /**
   * A paging control has the page read again when one of its rows has come or gone. Rows before it move them all, and
   * behind the last one there may be room.
   */
  _followMoves(rows: number[]): void {
    const start = this.getStartItemIndex();
    const end = this._turner.pageSize > 0 ? start + this._turner.pageSize : Number.POSITIVE_INFINITY;
    const isSeen = rows.some((row) => row >= start && row <= Math.max(this._endIndex, start));
    if (this._isInitialized && !isSeen && rows.some((row) => row < end)) this._readAnew('reread');
  }

  /** Rows before the page have the position -1. */
  _announceUpdate(change: GridChange, indexes: GridIndexes[]): void {
    const start = this.getStartItemIndex();
    this._announce({
      ...change,
      indexes: indexes.map(({ row, column }) => ({ row: Math.max(row - start, -1), column })),
      ...(change.result && { result: new PagingCellSet(change.result, start) }),
      ...(change.header && { header: new PagingHeaderSet(change.header, start) }),
    });
  }
}
ZqObject.createSubclass(PagingDataGridDataSource, DataGridDataSource, 'zq.PagingDataGridDataSource');

registerLegacyNamespaceProp('PagingDataGridDataSource', PagingDataGridDataSource);

export default PagingDataGridDataSource;
