import { writeAddress } from '../../providers/rest-helper';
import { readValue } from '../read-value';
import { type AddOptions, ModelList } from './model-list';
import { writeQuery } from './query-terms';
import type { CustomURL, RequestHandle, Synced, SyncMethod, SyncOptions } from './request-options';
import { sync } from './sync';
import { URLError } from './url-error';
import type { Query } from './where-matching';

export interface FetchOptions extends AddOptions {
  /** In a virtual collection, the position from which on to fetch. Default: 0. */
  startIndex?: number;
  /** How many records to fetch. Default: the collection's `fetchSize`. */
  fetchSize?: number;
  /** Fetches all that there is, also for a virtual collection. */
  all?: boolean;
  /** Asks only for what has certain attributes. */
  query?: Query | Query[];
  /** Asks only for certain records. */
  keys?: Set<unknown>;
}

/** Models that a server has under an address. */
export abstract class AddressedList extends ModelList {
  /** The address of the resource, or a function that gives it. */
  declare url?: string | (() => string);
  declare customURL?: CustomURL;
  declare oauth?: Synced['oauth'];
  declare dataType?: string;
  declare jsonpCallback?: string | (() => string);
  /** How many records to fetch at a time. More than 0 makes the collection virtual. */
  declare fetchSize: number;

  override Init(...parameters: unknown[]): void {
    super.Init(...parameters);
    this.fetchSize = -1;
  }

  override IsVirtual(): boolean {
    return this.fetchSize > 0;
  }

  /** Makes the requests of this collection. */
  sync(method: SyncMethod, collection: Synced, options: SyncOptions): RequestHandle | undefined {
    return sync(method, collection, options);
  }

  /** Adds what only the collection knows to the options for `customURL`. */
  ModifyOptionsForCustomURL(options: FetchOptions): FetchOptions {
    const sort = typeof this.comparator === 'string' && {
      sort: this._getSortAttrs().join(','),
      sortDir: this._getSortDirStr(),
    };
    return { ...options, ...sort, ...(this.IsVirtual() && { fetchSize: this._getFetchSize(options) }) };
  }

  _getFetchSize(options: FetchOptions): number {
    return options.fetchSize ?? this.fetchSize;
  }

  _getSortAttrs(): string[] {
    return typeof this.comparator === 'string' ? this.comparator.split(',').map((name) => name.trim()) : [];
  }

  _getSortDirStr(): 'ascending' | 'descending' {
    return this.sortDirection < 0 ? 'descending' : 'ascending';
  }

  _getQueryString(query: Query | Query[]): string {
    return writeQuery(query);
  }

  _hasAddress(): boolean {
    return Boolean(this.url || this.customURL);
  }

  /** The address of a range or of a query. */
  _getReadAddress({ startIndex, query, keys, all, ...options }: FetchOptions): string {
    const address = readValue(this.url, this) as string | undefined;
    if (!address) throw new URLError();
    const isRange = this.IsVirtual() && !all;
    if (!isRange && !query && !keys) return address;
    const direction = this._getSortDirStr();
    return writeAddress(address, {
      keys,
      ...(isRange && { offset: startIndex ?? 0, size: this._getFetchSize(options) }),
      sortCriteria: keys ? [] : this._getSortAttrs().map((attribute) => ({ attribute, direction })),
      filterCriterion: query && this._getQueryString(query),
    }).href;
  }
}
