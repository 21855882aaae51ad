import { registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import { compareKeys, type ItemOrder } from '../item-order';
import type { FetchOptions } from './addressed-list';
import { EventType } from './events';
import type { Attributes, Model } from './model';
import { type AddOptions, type ModelClass, toList } from './model-list';
import type { PagingNames } from './paging-values';
import { RecordUpdate, type UpdateOptions } from './record-update';
import type { CustomURL, OperationOptions, Synced } from './request-options';
import { type ReadOptions, VirtualReading } from './virtual-reading';

/** A subclass hands its settings on to the `Init` of its base, together with the options that it gets. */
export interface CollectionOptions {
  /** The address of the resource, or a function that gives it. */
  url?: string | (() => string);
  /** Gives the address of a request, or options for it, in place of the usual one. */
  customURL?: CustomURL;
  oauth?: Synced['oauth'];
  /** The class of the models. Default: `Model`. */
  model?: ModelClass;
  /** Gives the id of models where it is no attribute: the id itself, or a function of the attributes. */
  modelId?: unknown;
  /** Names of attributes, separated by commas, a function that gives a sort key, or one that compares two models. */
  comparator?: ItemOrder<Model> | null;
  /** -1 for descending. */
  sortDirection?: number;
  /** How many records to fetch at a time. More than 0 makes the collection virtual: it holds what was asked for. */
  fetchSize?: number;
  /** How many models a virtual collection holds at a time. Default: no limit. */
  modelLimit?: number;
  /** The names under which the server sends "totalSize" and "hasMore". */
  pagingNames?: PagingNames;
  dataType?: string;
  jsonpCallback?: string | (() => string);
  /** Makes the requests in place of the usual way. */
  sync?: VirtualReading['sync'];
  /** Finds the records in an answer. */
  parse?: VirtualReading['parse'];
}

const SETTINGS: (keyof CollectionOptions)[] = [
  'url',
  'customURL',
  'oauth',
  'model',
  'modelId',
  'comparator',
  'sortDirection',
  'fetchSize',
  'modelLimit',
  'pagingNames',
  'dataType',
  'jsonpCallback',
  'sync',
  'parse',
];

type Iteratee = (model: Model) => unknown;

/**
 * The records of a REST resource as models. It announces what happens to them, fetches them from the server and answers
 * questions about them.
 */
export class Collection extends VirtualReading {
  /** @param models models, or records for such */
  constructor(models?: object[] | null, options?: CollectionOptions) {
    super(models, options);
  }

  override Init(models?: object[] | null, options: CollectionOptions = {}): void {
    super.Init();
    for (const name of SETTINGS)
      if (options[name] !== undefined) Object.assign(this, { [name]: options[name] });
    if (models) this.add(models, { silent: true });
  }

  /** The number of models at hand. */
  size(): number {
    return this.models.reduce((count, model) => (model ? count + 1 : count), 0);
  }

  /**
   * Brings the collection to a list of records: adds what is new, changes what differs and removes what is missing. Gives
   * a promise where the models have to be looked for at the server.
   */
  set(data: unknown, options: UpdateOptions & ReadOptions = {}): this | Promise<void> {
    if (this._isDeferred(options)) return this._deferredSet(toList(data), options);
    this._takeRecords(toList(data), options);
    return this;
  }

  /** Replaces all models. */
  reset(data?: object | null, options: AddOptions = {}): this {
    for (const model of this._held.clear()) {
      model._holders.delete(this);
      if (model.collection === this) model.SetCollection(null);
    }
    this._version++;
    // Answers to what was asked before come too late.
    this._latestAnswer = ++this._requestCount;
    this.totalResults = -1;
    if (data) this.add(data, { ...options, silent: true, isReset: true });
    this.TriggerInternal(options.silent, EventType.RESET, this, null, options);
    return this;
  }

  /** Makes a model and saves it. The collection gets it once the server has. Gives false when it would not be valid. */
  create(attributes: Attributes | Model, options: OperationOptions & AddOptions = {}): Model | false {
    const model = this._newModel(attributes, false, options);
    if (!model) return false;
    const success: OperationOptions['success'] = (...values) => {
      this._version++;
      this.add(model, options);
      this._held.own(model);
      options.success?.apply(options.context ?? model, values);
    };
    const request = model.save(null, { ...options, success });
    return request === false ? false : model;
  }

  /** A collection with the same settings and clones of the models. */
  clone(): this {
    return this._cloneInternal(true);
  }

  /** The models by what a function gives for them, or by an attribute. */
  sortBy(iteratee: string | Iteratee, context: unknown = this): Model[] {
    const getKey = (model: Model) =>
      typeof iteratee === 'string' ? model.get(iteratee) : iteratee.call(context, model);
    const direction = this.sortDirection < 0 ? -1 : 1;
    const keyed = this._getAll('sortBy').map((model) => ({ model, key: getKey(model) }));
    keyed.sort((item1, item2) => direction * compareKeys(item1.key, item2.key));
    return keyed.map(({ model }) => model);
  }

  /** The model for which a function gives the smallest value; null when there is none. */
  min(iteratee: Iteratee, context: unknown = this): Model | null {
    return findBest(this._getAll('min'), iteratee, context, (value, best) => value < best);
  }

  /** The model for which a function gives the greatest value; null when there is none. */
  max(iteratee: Iteratee, context: unknown = this): Model | null {
    return findBest(this._getAll('max'), iteratee, context, (value, best) => value > best);
  }

  /** All models but some. */
  without(...models: Model[]): Model[] {
    return this._getAll('without').filter(
      (model) => !models.some((other) => model.Match(other.id, other.cid)),
    );
  }

  /** All models that aren't in any of the lists. */
  difference(...lists: Model[][]): Model[] {
    this._throwErrIfVirtual('difference');
    return this.without(...lists.flat());
  }

  override _takeRecords(records: unknown[], options: FetchOptions & UpdateOptions): void {
    const update = new RecordUpdate(this, options);
    for (const record of records) {
      const model = update.read(record);
      if (model) update.take(record, model, this._held.find(model.id, model.cid));
    }
    update.finish();
  }

  async _deferredSet(records: unknown[], options: UpdateOptions): Promise<void> {
    const update = new RecordUpdate(this, options);
    for (const record of records) {
      const model = update.read(record);
      if (model) update.take(record, model, await this.get(model, { deferred: true }));
    }
    update.finish();
  }

  _cloneInternal(withModels: boolean): this {
    const clone = new (this.constructor as new () => this)();
    for (const name of SETTINGS) if (this[name] !== undefined) Object.assign(clone, { [name]: this[name] });
    clone.totalResults = this.totalResults;
    clone._held.extend(this.length);
    if (!withModels) return clone;
    this.models.forEach((model, position) => {
      const copy = model?.clone();
      copy?.SetCollection(clone);
      if (copy) clone._held.set(position, copy);
      if (copy) clone._adopt(copy, { silent: true, fillIn: true, at: position });
    });
    return clone;
  }

  _getAll(operation: string): Model[] {
    this._throwErrIfVirtual(operation);
    return this.models as Model[];
  }
}
ZqObject.createSubclass(Collection, VirtualReading, 'zq.Collection');

/** The first model whose value no other one beats. */
function findBest(
  models: Model[],
  iteratee: Iteratee,
  context: unknown,
  isBetter: (value: never, best: never) => boolean,
): Model | null {
  let best: { model: Model; value: unknown } | null = null;
  for (const model of models) {
    const value = iteratee.call(context, model);
    if (!best || isBetter(value as never, best.value as never)) best = { model, value };
  }
  return best?.model ?? null;
}

registerLegacyNamespaceProp('Collection', Collection);
