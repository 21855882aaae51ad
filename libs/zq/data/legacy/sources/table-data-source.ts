import { registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import type { SizeConfidence } from '../../contract/zqpagingmodel';
// Components that get a table source look for its adapter on the namespace.
import '../adapters/zqdataprovideradapter';
import { DataSource } from '../../grid/data-source';

export interface TableRow<K = unknown, D = unknown> {
  data: D;
  key: K;
  /** The position in the current order. */
  index: number;
}

/** Rows as events tell of them. The lists go together; added rows are listed by rising positions. */
export interface RowSet<K = unknown, D = unknown> {
  data: D[];
  keys: K[];
  indexes: number[];
}

export interface TableFetchResult<K = unknown, D = unknown> {
  data: D[];
  keys: K[];
  /** The position of the first row. */
  startIndex: number;
}

export interface TableFetchOptions {
  /** Default: where the previous fetch began. */
  startIndex?: number;
  /** How many rows to fetch; all that follow when it isn't more than 0. */
  pageSize?: number;
  /** What the fetch is for. A table begins with "init". */
  fetchType?: string;
  /** Tells of nothing but failures. */
  silent?: boolean;
  /** Set once rows have been read. */
  refresh?: boolean;
}

export interface SortOrder {
  /** The attribute to sort by. */
  key: string;
  direction: 'ascending' | 'descending';
}

export interface SortResult {
  header: string | null;
  direction: string | null;
}

export function toRowSet<K, D>(rows: TableRow<K, D>[]): RowSet<K, D> {
  return {
    data: rows.map(({ data }) => data),
    keys: rows.map(({ key }) => key),
    indexes: rows.map(({ index }) => index),
  };
}

export function toSortResult(criteria: SortOrder | null | undefined): SortResult {
  return { header: criteria?.key ?? null, direction: criteria?.direction ?? null };
}

/** The older way to feed rows to a table or a list. */
export abstract class TableDataSource<K = unknown, D = unknown> extends DataSource {
  static readonly EventType = {
    ADD: 'add',
    REMOVE: 'remove',
    CHANGE: 'change',
    /** The data was replaced. */
    RESET: 'reset',
    /** The data must be read again, from the row at the payload's `offset` on when there is one. */
    REFRESH: 'refresh',
    SORT: 'sort',
    /** A fetch is about to read rows. */
    REQUEST: 'request',
    SYNC: 'sync',
    ERROR: 'error',
  } as const;

  /** What the rows were last sorted by. */
  declare sortCriteria: SortOrder | null;
  /** Where the next fetch begins that doesn't say it. */
  declare _startIndex: number;

  override Init(..._parameters: unknown[]): void {
    super.Init();
    this.sortCriteria = null;
    this._startIndex = 0;
  }

  /** Null when there is nothing to read from yet. */
  async fetch(options: TableFetchOptions = {}): Promise<TableFetchResult<K, D> | null> {
    const { EventType } = TableDataSource;
    const startIndex = Math.max(options.startIndex ?? this._startIndex, 0);
    const pageSize = Number(options.pageSize) > 0 ? Number(options.pageSize) : -1;
    if (!options.silent) this.handleEvent(EventType.REQUEST, { startIndex });
    let result: TableFetchResult<K, D>;
    try {
      result = await this._readRows(startIndex, pageSize);
    } catch (error) {
      this.handleEvent(EventType.ERROR, error);
      throw error;
    }
    Object.assign(options, { pageSize, startIndex, refresh: true });
    // Components read silently, and mustn't change where the application goes on.
    if (options.silent) return result;
    this._startIndex = result.startIndex;
    this.handleEvent(EventType.SYNC, result);
    return result;
  }

  /** The row at a position; null without one. */
  abstract at(index: number, options?: object): Promise<TableRow<K, D> | null>;
  /** The row with a key; null without one. */
  abstract get(key: K, options?: object): Promise<TableRow<K, D> | null>;
  /** Without criteria, those of the last time hold. */
  abstract sort(criteria?: SortOrder | null): Promise<SortResult>;
  /** -1 when the source can't tell. */
  abstract totalSize(): number;
  abstract totalSizeConfidence(): SizeConfidence;
  /** "full" for "sort" when the source can sort. */
  abstract getCapability(feature: string): string | null;

  /** What consumers need to know of a row besides its data. */
  _getMetadata?(index: number): object | null;

  /** @param pageSize -1 for all rows from the start on */
  abstract _readRows(startIndex: number, pageSize: number): Promise<TableFetchResult<K, D>>;
}
ZqObject.createSubclass(TableDataSource, DataSource, 'zq.TableDataSource');

registerLegacyNamespaceProp('TableDataSource', TableDataSource);
