import ko from 'knockout';
import { EventSource, ZqObject } from 'zqs/zqcore-base';
import type { PagingModel, SizeConfidence } from '../../contract/zqpagingmodel';
import { countPages, type PageOptions, PageTurner } from './page-turner';

export interface WindowOptions extends PageOptions {
  /** The position of the first row. */
  startIndex?: number;
  silent?: boolean;
}

export interface PageWindow<T> {
  data: T[];
  startIndex: number;
}

/** A list of which one page is shown at a time. */
export abstract class WindowPagingSource<T> extends EventSource implements PagingModel {
  declare _turner: PageTurner;
  declare _window: PageWindow<T>;
  declare _observableWindow: ko.ObservableArray<T>;
  /** Grows with each fetch, of which only the newest counts. */
  declare _fetchCount: number;

  override Init(..._parameters: unknown[]): void {
    super.Init();
    this._turner = new PageTurner(this, (page) => this.fetch(page));
    this._window = { data: [], startIndex: 0 };
    this._observableWindow = ko.observableArray();
    this._fetchCount = 0;
  }

  abstract totalSize(): number;
  abstract totalSizeConfidence(): SizeConfidence;
  /** Reads the rows between two positions, without the second. */
  abstract _readWindow(start: number, end: number): Promise<T[]>;

  /** Shows the rows from a position on. Without one, those that are shown are read again. */
  async fetch(options: WindowOptions = {}): Promise<PageWindow<T>> {
    const number = ++this._fetchCount;
    const startIndex = options.startIndex ?? this._window.startIndex;
    const pageSize = options.pageSize ?? this._turner.pageSize;
    this._turner.pageSize = pageSize;
    const end = pageSize > 0 ? startIndex + pageSize : Number.POSITIVE_INFINITY;
    const fetched = { data: await this._readWindow(startIndex, end), startIndex };
    if (number !== this._fetchCount) return fetched;
    this._window = fetched;
    this._observableWindow(fetched.data);
    if (!options.silent) this.handleEvent('sync', fetched);
    return fetched;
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
    return this._window.startIndex;
  }

  getEndItemIndex(): number {
    return this._window.data.length > 0 ? this._window.startIndex + this._window.data.length - 1 : -1;
  }

  /** The rows that are shown. */
  getWindow(): T[] {
    return this._window.data;
  }

  /** An observable list of the rows that are shown, for pages to bind to. */
  getWindowObservable(): ko.ObservableArray<T> {
    return this._observableWindow;
  }
}
ZqObject.createSubclass(WindowPagingSource, EventSource, 'zq.WindowPagingSource');
