import { ZqObject } from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
import { AddressedList, type FetchOptions } from './addressed-list';
import { EventType } from './events';
import { exchange } from './exchange';
import type { Model } from './model';
import { toList } from './model-list';
import { type PagingNames, readHasMore, readPagingNumber } from './paging-values';
import type { OperationOptions, RequestHandle, Synced } from './request-options';

/** What a request was made in view of. */
interface Asked {
  /** Position at the server. */
  offset: number;
  size: number;
  number: number;
  version: number;
  destroyedCount: number;
}

/** Models that mirror a resource of a server, as a whole or, in a virtual collection, range by range. */
export abstract class FetchedList extends AddressedList {
  declare pagingNames?: PagingNames;
  /** How many models a virtual collection holds at a time; -1 for no limit. */
  declare modelLimit: number;
  /** How many records the server has; -1 as long as it hasn't told. */
  declare totalResults: number;
  /** Where the latest answer began. */
  declare offset?: number;
  /** How many records the latest answer had. */
  declare lastFetchCount?: number;
  /** Whether records may follow those of the latest answer. */
  declare hasMore: boolean;
  declare _xhrs: Set<RequestHandle>;
  declare _requestCount: number;
  declare _latestAnswer: number;
  /** Changes whenever positions get another meaning, or the server gets other values. */
  declare _version: number;
  declare _destroyedCount: number;

  override Init(...parameters: unknown[]): void {
    super.Init(...parameters);
    this.modelLimit = -1;
    this.totalResults = -1;
    this.hasMore = true;
    this._xhrs = new Set();
    this._requestCount = 0;
    this._latestAnswer = 0;
    this._version = 0;
    this._destroyedCount = 0;
  }

  /** Brings the models to the records that the server has. */
  abstract _takeRecords(records: unknown[], options: FetchOptions): void;

  /** Finds the records in an answer: the answer itself, or the first list in it. */
  parse(response: unknown): unknown {
    return this._parseImpl(response);
  }

  /** Fetches the models from the server, in a virtual collection a range of them. Fails at once without an address. */
  fetch(options: FetchOptions = {}): RequestHandle | undefined {
    return this._fetchInternal(options);
  }

  override sort(options: OperationOptions = {}): this {
    if (!this.IsVirtual()) return super.sort(options);
    this._version++;
    // The total doesn't count what the page has created since.
    const known = this.length - this._held.countLocal();
    this._release(this._held.forget(this.totalResults < 0 ? 0 : Math.max(this.totalResults, known)));
    this.TriggerInternal(options.silent, EventType.REFRESH, this, null, options);
    return this;
  }

  /** Answers to requests made before know nothing of what the server has been told of a model. */
  override _modelEvent(event: string, model: Model, value: unknown, options: unknown, silent: boolean): void {
    if (event === EventType.SYNC) this._noteSynced(model);
    if (event === EventType.DESTROY && !model._isLocal()) this._noteDestroyed(model);
    super._modelEvent(event, model, value, options, silent);
  }

  /** A fetch may have brought a new record before the answer to its saving, which tells what it has become. */
  _noteSynced(model: Model): void {
    this._version++;
    const twin = this._held.findTwin(model);
    if (!twin) return;
    this._removeInternal(twin, -1, { silent: true });
    this.TriggerInternal(false, EventType.REFRESH, this);
  }

  /** The server has one record less then, which it hasn't when a model only leaves the list. */
  _noteDestroyed(model: Model): void {
    this._destroyedCount++;
    if (this.totalResults > 0 && this._held.indexOf(model) >= 0) this.totalResults--;
  }

  /**
   * @param isAnnounced whether a failure is announced, besides calling back
   * @param number its place among all requests, which one that is made again keeps
   */
  _fetchInternal(
    options: FetchOptions,
    isAnnounced = true,
    number = ++this._requestCount,
  ): RequestHandle | undefined {
    const bringsAll = !this.IsVirtual() && options.remove !== false;
    const position = this.IsVirtual() ? (options.startIndex ?? 0) : 0;
    const asked: Asked = {
      offset: position - this._held.countOwnBefore(position),
      size: this._getFetchSize(options),
      number,
      version: this._version,
      destroyedCount: this._destroyedCount,
    };
    const range = this.IsVirtual() && { startIndex: asked.offset };
    options.xhr = this._fetchCall({ ...options, ...range }, isAnnounced, (records, response) => {
      // The later one may have asked for something else.
      if (bringsAll && number < this._latestAnswer) return { result: records };
      if (this._isOvertaken(asked, response)) {
        this._fetchInternal(options, isAnnounced, bringsAll ? number : undefined);
        return null;
      }
      this._latestAnswer = Math.max(this._latestAnswer, asked.number);
      this._takePagingValues(asked, records.length, response);
      if (this.IsVirtual()) this._putDataIntoCollection(records, this._held.findPlace(asked.offset), true);
      else this._takeRecords(records, { parse: true, ...options, silent: true, fillIn: true });
      return { result: records };
    });
    return options.xhr;
  }

  /** Fetches models without keeping them. By the option `fillIn` others see that it doesn't concern them. */
  _fetchOnly(options: FetchOptions, isAnnounced = true): RequestHandle | undefined {
    return this._fetchCall({ ...options, silent: false, fillIn: true }, isAnnounced, (records) => ({
      result: records.flatMap((record) => this._newModel(record, options.parse ?? true, options) ?? []),
    }));
  }

  _fetchCall<R>(
    options: FetchOptions,
    isAnnounced: boolean,
    take: (records: unknown[], response: unknown) => { result: R } | null,
  ): RequestHandle | undefined {
    const request = exchange('read', options, {
      subject: this as unknown as Synced,
      isAnnounced,
      parse: (response) => {
        const data = this.parse(response);
        return ZqObject.isEmpty(data) ? [] : (toList(data) as unknown[]);
      },
      take,
    });
    this._addxhr(request);
    return request;
  }

  _addxhr(request: RequestHandle | undefined): void {
    if (!request?.abort) return;
    this._xhrs.add(request);
    request.always(() => this._xhrs.delete(request));
  }

  /** Puts fetched records into positions. One that is held elsewhere already takes up none. */
  _putDataIntoCollection(data: unknown, position: number, managesUse = false): unknown[] {
    const records = data == null ? [] : toList(data);
    if (managesUse && this.modelLimit >= 0) this._clearOutModels(records.length);
    let at = position;
    for (const record of records) {
      while (this._held.isOwn(at)) at++;
      if (this._putRecord(record, at)) at++;
    }
    return records;
  }

  _putRecord(record: unknown, at: number): boolean {
    const model = this._newModel(record, true, {}) as Model;
    const held = this._held.find(model.id, null);
    const heldAt = held ? this._held.indexOf(held) : -1;
    if (held && heldAt >= 0 && heldAt !== at && !this._held.isOwn(heldAt)) {
      Logger.warn(`Duplicate ID fetched or added without merging, the id = ${model.id}`);
      return false;
    }
    held?.Merge(this._omitDefaults(record, model, { parse: true }), null, true, true);
    if (heldAt >= 0) return heldAt === at;
    // An edited model has been kept until its record comes again.
    const placed = held ?? model;
    const left = this._held.set(at, placed);
    if (left) this._release([left]);
    placed._isFetched = true;
    this._adopt(placed, { silent: true, fillIn: true, at });
    return true;
  }

  /** Makes room for a number of models within the limit. */
  _clearOutModels(count: number): void {
    this._release(this._held.evict(Math.max(this.modelLimit - count, 0)));
  }

  /** Gives the positions of another total to the list, in which the models then have to be fetched anew. */
  _resetModelsToFullLength(total: number): boolean {
    const known = this.length - this._held.countLocal();
    if (total === this.totalResults || total === known) return false;
    if (this.totalResults < 0 && total > known) {
      this._held.extend(total);
      return false;
    }
    this._release(this._held.forget(total));
    return true;
  }

  /** Whether an answer is older than what the collection holds. Ranges can come in any order while the total holds. */
  _isOvertaken({ number, version, offset, destroyedCount }: Asked, response: unknown): boolean {
    if (version !== this._version) return true;
    // Further behind, whoever waits for the records counts as before.
    if (offset === 0 && destroyedCount !== this._destroyedCount) return true;
    if (number > this._latestAnswer) return false;
    const total = readPagingNumber(this.pagingNames, response, 'totalSize') ?? this.totalResults;
    return !this.IsVirtual() || total !== this.totalResults;
  }

  _takePagingValues({ offset, size }: Asked, count: number, response: unknown): void {
    this.offset = offset;
    this.lastFetchCount = count;
    let total = readPagingNumber(this.pagingNames, response, 'totalSize');
    // A server that tells nothing but records tells the end by a block that isn't full.
    const isLast = total === undefined && (!this.IsVirtual() || count < size);
    const hasMore = readHasMore(this.pagingNames, response) ?? (isLast ? false : undefined);
    total ??= this._adjustTotalResults(hasMore, offset, count);
    if (total !== undefined) {
      if (this.IsVirtual()) this._resetModelsToFullLength(total);
      this.totalResults = total;
    }
    this.hasMore = this._getHasMore(hasMore, offset, count);
  }

  /** The total that follows from the last records; absent when others may follow. */
  _adjustTotalResults(hasMore: boolean | undefined, offset: number, count: number): number | undefined {
    return hasMore === false ? offset + count : undefined;
  }

  _getHasMore(hasMore: boolean | undefined, offset: number, lastFetchSize: number): boolean {
    return hasMore ?? (this.totalResults < 0 || offset + lastFetchSize <= this.totalResults);
  }

  /** Where the records begin that follow the latest ones. */
  _calculateNextStart(): number {
    return (this.offset ?? 0) + (this.lastFetchCount ?? this.fetchSize);
  }

  _parseImpl(response: unknown): unknown {
    if (Array.isArray(response) || typeof response !== 'object' || response === null) return response;
    return Object.values(response).find(Array.isArray) ?? response;
  }
}
