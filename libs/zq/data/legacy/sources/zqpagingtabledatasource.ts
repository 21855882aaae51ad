import { type EventHandler, registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import { PagingModel, type SizeConfidence } from '../../contract/zqpagingmodel';
import { followEvents } from '../event-following';
import { countPages, type Page, type PageOptions, PageTurner } from './page-turner';
import {
  type RowSet,
  type SortOrder,
  type SortResult,
  TableDataSource,
  type TableFetchOptions,
  type TableFetchResult,
  type TableRow,
} from './table-data-source';

/** How a handler is registered at the wrapped source. */
interface WrappedHandler {
  eventType: string;
  eventHandler: EventHandler;
  wrappedEventHandler: EventHandler;
}

/** The rows of a change that are shown. */
interface ShownRows extends RowSet {
  startIndex: number;
  /** The position among all rows from which on they have moved. */
  index?: number;
}

const OWN_EVENTS: string[] = Object.values(PagingModel.EventType);
const ROW_EVENTS = ['add', 'remove', 'change'];

// Apart from the class, so that nothing here holds the source.
const ROW_HANDLERS = {
  add: (source: PagingTableDataSource, rows: RowSet) => source._moveEnd(rows, 1),
  remove: (source: PagingTableDataSource, rows: RowSet) => source._moveEnd(rows, -1),
  change: (source: PagingTableDataSource, rows: RowSet) => source._moveEnd(rows, 0),
  reset: (source: PagingTableDataSource) => source._startAgain(),
  refresh: (source: PagingTableDataSource) => source._showAgain(),
  sort: (source: PagingTableDataSource) => source._showAgain(),
};

/** Shows one page of another table source, or a growing run of pages, while a paging control drives it. */
export class PagingTableDataSource<K = unknown, D = unknown>
  extends TableDataSource<K, D>
  implements PagingModel
{
  declare dataSource: TableDataSource<K, D>;
  declare _turner: PageTurner;
  /** "loadMore" while each fetch adds to the rows that are shown. */
  declare _fetchType: 'page' | 'loadMore';
  /** The position of the last row that is shown; -1 without one. */
  declare _endIndex: number;
  /** Whether the latest block was empty, so that the rows before it still show. */
  declare _isBlockEmpty: boolean;
  /** What the latest change means for the rows that were shown before it. */
  declare _shownChange: ShownRows;
  /** The latest change of the rows that are shown. */
  declare _loading?: Promise<unknown>;
  /** Grows with each block that is read, of which only the newest counts. */
  declare _blockCount: number;
  declare _wrappedHandlers: WrappedHandler[];

  constructor(dataSource: TableDataSource<K, D>) {
    super(dataSource);
  }

  override Init(dataSource: TableDataSource<K, D>): void {
    super.Init();
    this.dataSource = dataSource;
    this._turner = new PageTurner(this, (page) => this._readPage(page));
    this._fetchType = 'page';
    this._endIndex = -1;
    this._isBlockEmpty = false;
    this._blockCount = 0;
    this._wrappedHandlers = [];
    followEvents(this, dataSource, ROW_HANDLERS);
  }

  setPage(page: number | string, options?: PageOptions): Promise<null> {
    return this._load(async () => {
      try {
        return await this._turner.setPage(page, options);
      } catch (error) {
        this._startIndex = this._turner.current.startIndex;
        throw error;
      }
    });
  }

  /** Adds a block of rows to those that are shown. Without a start, the current page is read again. */
  override fetch(options: TableFetchOptions = {}): Promise<TableFetchResult<K, D> | null> {
    const { startIndex } = options;
    if (startIndex === undefined) return this.setPage(Math.max(this.getPage(), 0));
    const pageSize = options.pageSize ?? this._turner.pageSize;
    if (this._turner.pageSize <= 0) this._turner.pageSize = pageSize;
    this._fetchType = 'loadMore';
    Object.assign(options, { pageSize, startIndex });
    return this._load(() => this._readBlock(options));
  }

  getWrappedDataSource(): TableDataSource<K, D> {
    return this.dataSource;
  }

  getPage(): number {
    return this._turner.current.page;
  }

  getPageCount(): number {
    return countPages(this.totalSize(), this._turner.pageSize);
  }

  getStartItemIndex(): number {
    return this._fetchType === 'page' ? this._startIndex : 0;
  }

  getEndItemIndex(): number {
    return this._isBlockEmpty ? -1 : this._endIndex;
  }

  override at(index: number, options?: object): Promise<TableRow<K, D> | null> {
    return this.dataSource.at(index, options);
  }

  override get(key: K, options?: object): Promise<TableRow<K, D> | null> {
    return this.dataSource.get(key, options);
  }

  override sort(criteria?: SortOrder | null): Promise<SortResult> {
    return this.dataSource.sort(criteria);
  }

  override totalSize(): number {
    return this.dataSource.totalSize();
  }

  override totalSizeConfidence(): SizeConfidence {
    return this.dataSource.totalSizeConfidence();
  }

  override getCapability(feature: string): string | null {
    return this.dataSource.getCapability(feature);
  }

  /** What isn't about pages comes from the wrapped source, as far as it concerns the rows that are shown. */
  override on(eventType: string, eventHandler: EventHandler): void {
    if (OWN_EVENTS.includes(eventType)) {
      super.on(eventType, eventHandler);
      return;
    }
    if (this._findWrapped(eventType, eventHandler).length > 0) return;
    const wrappedEventHandler = this._wrapHandler(eventType, eventHandler);
    this.dataSource.on(eventType, wrappedEventHandler);
    this._wrappedHandlers.push({ eventType, eventHandler, wrappedEventHandler });
  }

  override off(eventType: string, eventHandler?: EventHandler): void {
    if (OWN_EVENTS.includes(eventType)) super.off(eventType, eventHandler);
    const ended = this._findWrapped(eventType, eventHandler);
    for (const { wrappedEventHandler } of ended) this.dataSource.off(eventType, wrappedEventHandler);
    this._wrappedHandlers = this._wrappedHandlers.filter((known) => !ended.includes(known));
  }

  override _readRows(startIndex: number, pageSize: number): Promise<TableFetchResult<K, D>> {
    return this.dataSource._readRows(startIndex, pageSize);
  }

  /** The rows that are shown once all that is under way is done, from a position among them on. */
  async _readShown(start: number): Promise<TableFetchResult<K, D> | null> {
    let loading: Promise<unknown> | undefined;
    do {
      loading = this._loading;
      await loading?.catch(() => {});
    } while (loading !== this._loading);
    const startIndex = this.getStartItemIndex() + start;
    const pageSize = this._endIndex + 1 - startIndex;
    if (pageSize <= 0) return null;
    const size = this.totalSize();
    const fetched = await this.dataSource.fetch({ startIndex, pageSize, silent: true });
    // Whoever turns the page meanwhile tells what there is.
    if (this.totalSize() === size || loading !== this._loading) return fetched;
    // After a reset, some sources know only now how many rows there are.
    this._showAgain();
    return this.getStartItemIndex() + start === startIndex ? fetched : this._readShown(start);
  }

  _load<T>(change: () => Promise<T>): Promise<T> {
    const loading = change();
    this._loading = loading;
    return loading;
  }

  _readPage({ startIndex, pageSize }: Page): Promise<unknown> {
    this._fetchType = 'page';
    return this._readBlock({ startIndex, pageSize });
  }

  async _readBlock(options: TableFetchOptions): Promise<TableFetchResult<K, D> | null> {
    const number = ++this._blockCount;
    this._startIndex = options.startIndex ?? 0;
    if (!(Number(options.pageSize) > 0)) return null;
    const result = await this.dataSource.fetch(options);
    if (number === this._blockCount) this._showUpTo(this._startIndex, result?.data.length ?? 0);
    return result;
  }

  _showUpTo(startIndex: number, count: number): void {
    this._isBlockEmpty = count === 0;
    const endIndex = count > 0 ? startIndex + count - 1 : -1;
    // A growing run of pages keeps its rows, whatever comes.
    this._endIndex = this._fetchType === 'page' ? endIndex : Math.max(this._endIndex, endIndex);
    this._cutEnd();
  }

  _cutEnd(): void {
    const size = this.totalSize();
    if (size >= 0) this._endIndex = Math.min(this._endIndex, size - 1);
    if (this._endIndex < this.getStartItemIndex()) this._endIndex = -1;
  }

  /** Shows as many of other rows as fit on the page; the first ones where there is no such page any more. */
  _startAgain(): void {
    const { pageSize } = this._turner;
    if (pageSize <= 0) return;
    const size = this.totalSize();
    const isThere = this._fetchType === 'page' && (size < 0 || this._startIndex < size);
    if (!isThere) {
      this._fetchType = 'page';
      this._startIndex = 0;
      this._turner.restart();
    }
    this._showUpTo(this._startIndex, pageSize);
    this._turner.tellPageCount();
  }

  /** The rows may be others, and more or fewer than before. A growing run of pages stays as long as it was. */
  _showAgain(): void {
    if (this._fetchType === 'page') this._startAgain();
    else if (this._endIndex < 0) this._showUpTo(this._startIndex, this._turner.pageSize);
    else this._cutEnd();
    this._turner.tellPageCount();
  }

  /** @param direction 1 for rows that were added, -1 for rows that were removed, 0 for others */
  _moveEnd(rows: RowSet, direction: number): void {
    this._shownChange = this._selectShown(rows, direction);
    if (this._turner.pageSize <= 0 || direction === 0) return;
    this._isBlockEmpty = false;
    const count = this._shownChange.indexes.length;
    const isPage = this._fetchType === 'page';
    this._endIndex = Math.max(this._endIndex, this.getStartItemIndex() - 1);
    this._endIndex += direction * count;
    if (isPage) this._endIndex = Math.min(this._endIndex, this._startIndex + this._turner.pageSize - 1);
    this._cutEnd();
    this._turner.tellPageCount();
  }

  /** Without a handler, all of the type. */
  _findWrapped(eventType: string, eventHandler?: EventHandler): WrappedHandler[] {
    return this._wrappedHandlers.filter(
      (known) => known.eventType === eventType && (!eventHandler || known.eventHandler === eventHandler),
    );
  }

  _wrapHandler(eventType: string, handler: EventHandler): EventHandler {
    if (ROW_EVENTS.includes(eventType)) return () => handler.call(this, { ...this._shownChange });
    if (eventType !== 'sync') return handler;
    return (fetched: TableFetchResult) => {
      this._startIndex = fetched.startIndex;
      this._showUpTo(fetched.startIndex, fetched.data.length);
      return handler.call(this, this._fetchType === 'page' ? { ...fetched, startIndex: 0 } : fetched);
    };
  }

  /** Which rows belong to a growing run of pages. It ends with the row that was shown last before the change. */
  _findInRun(indexes: number[], direction: number, blockEnd: number): boolean[] {
    // Where nothing follows the last row, new ones do as long as the block has room for them.
    const isWhole = direction > 0 && this.totalSize() === this._endIndex + 1 + indexes.length;
    let end = this._endIndex + 1;
    return indexes.map((index) => {
      const isShown = index < end || (isWhole && index === end && end < blockEnd);
      if (isShown && direction > 0) end++;
      return isShown;
    });
  }

  /**
   * A copy with only the rows that are shown. On a page their positions count from its first row.
   * @param direction see `_moveEnd`
   */
  _selectShown({ data, keys, indexes }: RowSet, direction: number): ShownRows {
    const isPage = this._fetchType === 'page';
    const start = isPage ? this._startIndex : 0;
    const blockEnd = this._startIndex + this._turner.pageSize;
    const isShown = isPage
      ? indexes.map((index) => index >= start && index < blockEnd)
      : this._findInRun(indexes, direction, blockEnd);
    const select = <T>(list: T[]) => list.filter((_, i) => isShown[i]);
    const shown = select(indexes);
    // Rows that come or go before the page move all that is on it.
    const first = indexes.some((index) => index < start) ? start : shown[0];
    return {
      data: select(data),
      keys: select(keys),
      indexes: shown.map((index) => index - start),
      // A paging control compares positions among all rows.
      ...(first !== undefined && { index: first }),
      startIndex: this._startIndex,
    };
  }
}
ZqObject.createSubclass(PagingTableDataSource, TableDataSource, 'zq.PagingTableDataSource');

registerLegacyNamespaceProp('PagingTableDataSource', PagingTableDataSource);

export default PagingTableDataSource;
