import { findFirst } from 'zqs/zqcore-base';
import { type ItemOrder, makeItemComparator } from '../item-order';
import type { Collection } from './collection';
import { Events, EventType } from './events';
import { HeldModels } from './held-models';
import { type Attributes, Model, type ModelHolder, type ModelOptions } from './model';
import type { OperationOptions } from './request-options';

export interface AddOptions extends OperationOptions {
  /** The position of the first model; the others go right behind it. */
  at?: number;
  /** Whether a model that is held already takes over the values of one with the same id. */
  merge?: boolean;
  /** Places models without looking for ones that are held already. */
  force?: boolean;
  /** The models come from the server. */
  fillIn?: boolean;
  /** The models belong to a reset, which is told as a whole. */
  isReset?: boolean;
  /** Whether the records are as the server sends them. */
  parse?: boolean;
  validationError?: unknown;
}

/** The class of the models that are made from records. */
export type ModelClass = new (attributes?: Attributes | null, options?: ModelOptions) => Model;

/** What stands for a model: itself, its id, its client id, or a record with its id. */
export type ModelKey = unknown;

const readAttribute = (model: Model, name: string) => model.get(name);

export function getKeyId(key: ModelKey): unknown {
  return typeof key === 'object' && key !== null && 'id' in key ? key.id : key;
}

export function toList<T>(value: T | T[]): T[] {
  return Array.isArray(value) ? value : [value];
}

/** Models in their order. The list announces what its models do. */
export abstract class ModelList extends Events implements ModelHolder {
  declare model?: ModelClass;
  /** Gives the id of models where it is no attribute: the id itself, or a function of the attributes. */
  declare modelId?: unknown;
  /** The order of the models. Call `sort` after a change. */
  declare comparator?: ItemOrder<Model> | null;
  /** -1 for descending. */
  declare sortDirection: number;
  declare _held: HeldModels;
  /** The order that the models are known to stand in. */
  declare _sortedBy?: { comparator: unknown; direction: number };

  override Init(..._parameters: unknown[]): void {
    super.Init();
    this.sortDirection = 1;
    this._held = new HeldModels();
  }

  /** Whether the server has more models than the list holds at a time. */
  abstract IsVirtual(): boolean;

  get models(): (Model | undefined)[] {
    return this._held.list;
  }

  get length(): number {
    return this._held.length;
  }

  /** Adds a model, a record for one, or a list of such. Gives those that are in the list then. */
  add(data: object, options: AddOptions = {}): Model | Model[] {
    const isSorted = options.at === undefined && this._keepsOrder();
    if (isSorted && !this._isInOrder()) this.sort({ silent: options.silent });
    let { at } = options;
    let needsSorting = false;
    const models: Model[] = [];
    for (const record of toList(data)) {
      const model = this._newModel(record, options.parse, options);
      if (!model) continue;
      const held = options.force ? undefined : this._held.find(model.id, model.cid);
      models.push(held ?? model);
      if (held && options.merge) {
        const given = this._omitDefaults(record, model, options);
        needsSorting = held.Merge(given, this.comparator, options.silent) || needsSorting;
      } else if (!held) {
        const place = { ...options, ...(at !== undefined && { at }) };
        this._place(model, at ?? (isSorted ? this._findPlace(model) : this.length), place);
        if (at !== undefined) at++;
      }
    }
    if (isSorted) this._noteOrder();
    else this._sortedBy = undefined;
    if (needsSorting && this._keepsOrder()) this.sort({ silent: options.silent });
    return this._returnModels(models);
  }

  /** Removes models, each given as itself or by its id. Gives those that were there. */
  remove(keys: ModelKey | ModelKey[], options: OperationOptions = {}): Model | Model[] {
    const removed = toList(keys).flatMap((key) => {
      const { index, m } = this._getLocalInternal(key);
      return m ? (this._removeInternal(m, index, options) ?? []) : [];
    });
    return this._returnModels(removed);
  }

  /** Brings the models into the order of the comparator. A virtual collection leaves that to the server. */
  sort(options: OperationOptions = {}): this {
    this._held.reorder((this._held.list as Model[]).toSorted(this._makeComparator()));
    this._noteOrder();
    this.TriggerInternal(options.silent, EventType.SORT, this, null, options);
    return this;
  }

  /** Where a model stands, or belongs, in an order; -1 without one. */
  sortedIndex(model: Model, comparator: ItemOrder<Model> | null = this.comparator ?? null): number {
    this._throwErrIfVirtual('sortedIndex');
    if (!comparator) return -1;
    const index = this._localIndexOf(model);
    return index < 0 ? this._findPlace(model, comparator) : index;
  }

  SortFunc(
    model1: Model,
    model2: Model,
    comparator: ItemOrder<Model> | null | undefined,
    list: Pick<ModelList, 'sortDirection'> = this,
    context?: unknown,
  ): number {
    const options = { read: readAttribute, direction: list.sortDirection, context };
    return makeItemComparator(comparator, options)(model1, model2);
  }

  /** Removes a model from a position, or from where it is found when that is -1. */
  _removeInternal(model: Model, position: number, options: OperationOptions = {}): Model | undefined {
    const isThere = this._held.list[position] === model;
    const index = isThere ? position : this._held.indexOf(model);
    if (!this._held.has(model)) return undefined;
    if (index < 0) this._held.drop(model);
    else this._held.remove(index);
    if (model.collection === (this as object)) model.SetCollection(null);
    // Nobody shows a model that stood in no position.
    if (index >= 0)
      model.TriggerInternal(options.silent, EventType.REMOVE, model, this, { ...options, index });
    if (!this._held.has(model)) model._holders.delete(this);
    return model;
  }

  /** Announces on the list what a model announces, unless that is about another collection. */
  _modelEvent(event: string, model: Model, value: unknown, options: unknown, silent: boolean): void {
    if (event === EventType.DESTROY) this._removeInternal(model, -1, options as OperationOptions);
    if (event === EventType.CHANGE) this._sortedBy = undefined;
    if (value instanceof ModelList && value !== this) return;
    this.TriggerInternal(silent, event, model, value, options);
  }

  _updateId(model: Model): void {
    this._held.updateId(model);
  }

  /** The position of a model; -1 when it isn't at hand. */
  _localIndexOf(model: Model): number {
    return this._held.indexOf(model);
  }

  _getLocalInternal(key: ModelKey): { index: number; m: Model | undefined } {
    const m = this._held.find(getKeyId(key), key instanceof Model ? key.cid : key);
    return { index: m ? this._held.indexOf(m) : -1, m };
  }

  /** Makes a model of a record; none when it would not be valid. A model is taken as it is. */
  _newModel(data: unknown, parse: boolean | undefined, options: AddOptions): Model | undefined {
    const model = data instanceof Model ? data : this._createModel(data, parse, options);
    const error = options.validate ? model.validate?.(model.attributes, {}) : null;
    if (!error) return model;
    options.validationError = error;
    this.TriggerInternal(false, EventType.INVALID, model, error, options);
    return undefined;
  }

  /** The model of a record for one that is held to take over: what the record leaves out stays as it is there. */
  _omitDefaults(data: unknown, model: Model, options: AddOptions): Model {
    const isComplete = data instanceof Model || !model.defaults;
    return isComplete ? model : this._createModel(data, options.parse, { ...options, ignoreDefaults: true });
  }

  _createModel(data: unknown, parse?: boolean, options: AddOptions & ModelOptions = {}): Model {
    const ModelType = this.model ?? Model;
    const collection = this as unknown as Collection;
    const isParsed = parse && ModelType !== Model;
    const attributes = isParsed ? new ModelType(null, { collection }).parse(data) : data;
    const model = new ModelType(attributes as Attributes, { ...options, collection });
    // A class may name its id in a field, which is set after `Init`.
    model.SetupId();
    return model;
  }

  /** Puts a model into the list and announces it. */
  _place(model: Model, position: number, options: AddOptions): void {
    this._held.insert(position, model);
    this._adopt(model, options);
  }

  _adopt(model: Model, options: AddOptions): void {
    // By its collection a model may get another id, of which this list has to hear.
    model._holders.add(this);
    if (!model.collection) model.SetCollection(this as unknown as Collection);
    model.TriggerInternal(options.silent, EventType.ADD, model, this, options);
  }

  /** Stops listening to models that have left without being removed. */
  _release(models: Model[]): void {
    for (const model of models) model._holders.delete(this);
  }

  _hasComparator(): boolean {
    return this.comparator != null;
  }

  /** Whether the models stand in the order of the comparator here, and not only at the server. */
  _keepsOrder(): boolean {
    return this._hasComparator() && !this.IsVirtual();
  }

  _makeComparator(comparator = this.comparator): (model1: Model, model2: Model) => number {
    return makeItemComparator(comparator, { read: readAttribute, direction: this.sortDirection });
  }

  /** Finds the position behind the last model that doesn't belong behind the given one. */
  _findPlace(model: Model, comparator = this.comparator): number {
    const compare = this._makeComparator(comparator);
    return findFirst(this._held.list, (other) => compare(other as Model, model) > 0, this.length);
  }

  _isInOrder(): boolean {
    const { comparator, direction } = this._sortedBy ?? {};
    return this.length === 0 || (comparator === this.comparator && direction === this.sortDirection);
  }

  _noteOrder(): void {
    this._sortedBy = { comparator: this.comparator, direction: this.sortDirection };
  }

  _throwErrIfVirtual(operation: string): void {
    if (this.IsVirtual())
      throw new Error(`"${operation}" needs all models, and a virtual collection holds only some`);
  }

  _returnModels(models: Model[]): Model | Model[] {
    return models.length === 1 ? models[0] : models;
  }
}
