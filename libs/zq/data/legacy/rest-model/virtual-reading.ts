import type { FetchOptions } from './addressed-list';
import { EventType } from './events';
import { FetchedList } from './fetched-list';
import type { Model } from './model';
import { isId } from './model-ids';
import { getKeyId, type ModelKey } from './model-list';
import type { RequestHandle } from './request-options';
import { TaskQueue } from './task-queue';
import type { Query } from './where-matching';

/** The models from a position on that are at hand without a gap. */
export interface LocalRange {
  start: number;
  count: number;
  models: Model[];
}

export interface ReadOptions extends FetchOptions {
  /** Gives a promise also where the collection isn't virtual. */
  deferred?: boolean;
}

/** A virtual collection gives a promise of it, others give it at once. Only the page knows which of them it has. */
export type PerhapsLater<T> = T | (NonNullable<T> & Promise<T>);

/** A failed request as a promise rejects with it. */
export interface RejectionError extends Error {
  xhr: RequestHandle;
  error: unknown;
  collection: unknown;
  status: string;
}

/**
 * Gives models by position and by id. Where the collection is virtual, what isn't at hand is fetched, one request after
 * the other, so that all that is asked for comes as a promise.
 */
export abstract class VirtualReading extends FetchedList {
  declare _tasks: TaskQueue;
  /** The first fetch of a collection that isn't virtual, while it lasts. */
  declare _reading?: Promise<void>;

  override Init(...parameters: unknown[]): void {
    super.Init(...parameters);
    this._tasks = new TaskQueue(() => this.TriggerInternal(false, EventType.READY, this));
  }

  /** The model at a position; a negative one counts from the end. */
  at(position: number, options?: ReadOptions): PerhapsLater<Model | null>;
  at(position: number, options: ReadOptions = {}): Model | null | Promise<Model | null> {
    return this._atInternal(position, options, false, Boolean(options.deferred));
  }

  /** The first model, or a list of the first ones. */
  first(
    count = 1,
    options: ReadOptions = {},
  ): Model | null | Model[] | Promise<Model | null | (Model | null)[]> {
    if (count <= 1) return this.at(0, options);
    const isOpen = this.IsVirtual() && this.totalResults < 0;
    const end = isOpen ? count : Math.min(count, this.length);
    if (this._isDeferred(options)) return this._addPromise(() => this.IterativeAt(0, end));
    return this._held.list.slice(0, end) as Model[];
  }

  /** The model with an id. */
  get(key: ModelKey, options?: ReadOptions): PerhapsLater<Model | null>;
  get(key: ModelKey, options: ReadOptions = {}): Model | null | Promise<Model | null> {
    if (!this._isDeferred(options)) return this._getLocalInternal(key).m ?? null;
    return this._addPromise(() => this._getLocalInternal(key).m ?? this._fetchByKey(key));
  }

  /** The position of the model with an id; -1 without one. A virtual collection may have to look through all models. */
  indexOf(key: ModelKey, options?: ReadOptions): PerhapsLater<number>;
  indexOf(key: ModelKey, options: ReadOptions = {}): number | Promise<number> {
    if (!this._isDeferred(options)) return this._getLocalInternal(key).index;
    return this._addPromise(async () => {
      let start = 0;
      while (this._getLocalInternal(key).index < 0 && this.IsVirtual()) {
        const { count } = await this._setRangeLocalInternal(start, this.fetchSize);
        if (count === 0) break;
        start += count;
      }
      return this._getLocalInternal(key).index;
    });
  }

  /** The models that have what a query asks for, in a virtual collection as the server gives them. */
  where(query: Query | Query[], options?: ReadOptions): PerhapsLater<Model[]>;
  where(query: Query | Query[], options: ReadOptions = {}): Model[] | Promise<Model[]> {
    if (this.IsVirtual()) return this._whereAtServer(query, options);
    const queries = [query].flat();
    const models = (this._held.list as Model[]).filter((model) =>
      queries.some((part) => model.Contains(part)),
    );
    return options.deferred ? Promise.resolve(models) : models;
  }

  /** The models of a range, without the end, fetched one after the other. */
  async IterativeAt(start: number, end: number): Promise<(Model | null)[]> {
    const models: (Model | null)[] = [];
    for (let position = start; position < end; position++) {
      const isBeyond = this.IsVirtual() && this.totalResults >= 0 && position >= this.length;
      if (!isBeyond) models.push(await this._deferredAt(position));
    }
    return models;
  }

  /**
   * Fetches what is missing of a range, and gives what there is of it.
   * @param count -1 for all from the start on
   */
  setRangeLocal(start: number, count: number, options?: FetchOptions): Promise<LocalRange> {
    return this._setRangeLocalInternal(start, count, options);
  }

  /** Whether a range is at hand, as far as there are models. */
  isRangeLocal(start: number, count: number): boolean {
    return this._isComplete(this._getLocalRange(start, count), count) && (count === 0 || this.length > 0);
  }

  /** Settles when all that was asked for has come, or has failed. */
  whenReady(): Promise<void> {
    return this._tasks.whenIdle();
  }

  /** Ends all requests under way. Settles when all that has waited for them has heard of it. */
  async abort(): Promise<null> {
    for (const request of [...this._xhrs].reverse()) request.abort();
    await this.whenReady();
    return null;
  }

  _atInternal(position: number, options: ReadOptions | null, local: true, deferred: boolean): Model | null;
  _atInternal(
    position: number,
    options: ReadOptions | null,
    local: boolean,
    deferred: boolean,
  ): Model | null | Promise<Model | null>;
  _atInternal(
    place: number,
    options: ReadOptions | null,
    local: boolean,
    deferred: boolean,
  ): Model | null | Promise<Model | null> {
    const position = place < 0 ? place + this.length : place;
    if (local || !(this.IsVirtual() || deferred)) return this._held.list[position] ?? null;
    return this._addPromise(() =>
      this._overUpperLimit(position) ? null : this._deferredAt(position, options),
    );
  }

  _overUpperLimit(position: number): boolean {
    const isOpen = this.IsVirtual() && this.totalResults < 0;
    return position < 0 || (!isOpen && position >= this.length);
  }

  async _deferredAt(position: number, options: ReadOptions | null = null): Promise<Model | null> {
    if (!this._held.list[position] && this.IsVirtual()) {
      await this._read({ ...options, startIndex: position });
    }
    return this._held.list[position] ?? null;
  }

  async _setRangeLocalInternal(start: number, count: number, options?: FetchOptions): Promise<LocalRange> {
    let range = this._getLocalRange(start, count);
    let mayBeginAgain = true;
    while (!this._isComplete(range, count)) {
      const missing = Math.max(count - range.count, this.fetchSize);
      if (this.modelLimit >= 0) {
        // What is there of the range must not make room for the rest.
        this.modelLimit = Math.max(this.modelLimit, range.count + missing + this._held.countKept());
        this._held.touch(range.models);
      }
      const before = range.count;
      const { list } = this._held;
      await (this.IsVirtual()
        ? this._read({ ...options, startIndex: start + before, fetchSize: missing })
        : this._readAll(options));
      range = this._getLocalRange(start, count);
      if (range.count > before) continue;
      // The total has changed, by which what was there of the range has gone too.
      if (list === this._held.list || !mayBeginAgain) break;
      mayBeginAgain = false;
    }
    this._held.touch(range.models);
    return range;
  }

  _getLocalRange(start: number, count: number): LocalRange {
    const { list } = this._held;
    const end = count < 0 ? list.length : Math.min(start + count, list.length);
    const models: Model[] = [];
    for (let position = start; position < end; position++) {
      const model = list[position];
      if (!model) break;
      models.push(model);
    }
    return { start, count: models.length, models };
  }

  /** Whether nothing of a range has to be fetched. */
  _isComplete(range: LocalRange, count: number): boolean {
    if (range.count === count) return true;
    if (!this.IsVirtual()) return this.length > 0 || this.lastFetchCount !== undefined || !this._hasAddress();
    return this.totalResults >= 0 && range.start + range.count >= this.length;
  }

  _isDeferred({ deferred }: ReadOptions): boolean {
    return Boolean(deferred) || this.IsVirtual();
  }

  /** Runs a task after those before it. Fails with the one before it. */
  _addPromise<T>(task: () => T | Promise<T>): Promise<T> {
    return this._tasks.run(task);
  }

  /** One request serves all who ask before it is answered. */
  _readAll(options?: FetchOptions): Promise<void> {
    this._reading ??= this._read({ ...options }).finally(() => {
      this._reading = undefined;
    });
    return this._reading;
  }

  /** Fetches models for somebody who waits for them. By the option `fillIn` others see that it doesn't concern them. */
  _read(options: FetchOptions): Promise<void> {
    return new Promise((resolve, reject) => {
      const request: FetchOptions = {
        fillIn: true,
        ...options,
        success: () => resolve(),
        error: (xhr, status, error) => reject(this._createRejectionError(xhr, status, error)),
      };
      this._fetchInternal(request, false);
    });
  }

  _whereAtServer(query: Query | Query[], options: FetchOptions): Promise<Model[]> {
    return new Promise((resolve, reject) => {
      this._fetchOnly({
        ...options,
        query,
        all: true,
        success: (_collection, models) => resolve(models),
        error: (xhr, status, error) => reject(this._createRejectionError(xhr, status, error)),
      });
    });
  }

  async _fetchByKey(key: ModelKey): Promise<Model | null> {
    const id = getKeyId(key);
    if (!this.IsVirtual() || !isId(id)) return null;
    const [model] = await new Promise<Model[]>((resolve, reject) => {
      const request: FetchOptions = {
        keys: new Set([id]),
        success: (_collection, models) => resolve(models),
        error: (xhr, status, error) => reject(this._createRejectionError(xhr, status, error)),
      };
      this._fetchOnly(request, false);
    });
    return model ?? null;
  }

  _createRejectionError(xhr: RequestHandle, status: string, error: unknown): RejectionError {
    return Object.assign(new Error(xhr?.statusText ?? status), { xhr, error, collection: this, status });
  }
}
