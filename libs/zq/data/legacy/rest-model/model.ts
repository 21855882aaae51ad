import { registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import { readValue } from '../read-value';
import { readArguments } from './attribute-arguments';
import type { Collection } from './collection';
import { type Attributes, cloneAttributes, ModelAttributes } from './model-attributes';
import { areSameIds, encodeId, isId } from './model-ids';
import { destroyModel, fetchModel, saveModel } from './model-requests';
import type {
  CustomURL,
  OperationOptions,
  RequestHandle,
  Synced,
  SyncMethod,
  SyncOptions,
} from './request-options';
import { sync } from './sync';
import { URLError } from './url-error';
import { matchesQuery, type Query } from './where-matching';

export type { Attributes } from './model-attributes';

/** Whoever holds models and hears all that they announce. */
export interface ModelHolder {
  _modelEvent(event: string, model: Model, value: unknown, options: unknown, silent: boolean): void;
  _updateId(model: Model): void;
}

/** A subclass hands its settings on to the `Init` of its base, together with the options that it gets. */
export interface ModelOptions {
  /** The collection through whose address the server knows the model. */
  collection?: Collection | null;
  /** The attribute that holds the id. Default: "id". */
  idAttribute?: string;
  /** The address under which the server has such records. Without it, that of the collection holds. */
  urlRoot?: string | (() => string);
  /** Gives the address of a request, or options for it, in place of the usual one. */
  customURL?: CustomURL;
  oauth?: Synced['oauth'];
  /** What attributes are where the model isn't given others. */
  defaults?: Attributes;
  ignoreDefaults?: boolean;
}

const SETTINGS = ['idAttribute', 'urlRoot', 'customURL', 'oauth', 'defaults'] as const;
/** What belongs to one model alone. */
const OWN_STATE = [
  'eventHandlers',
  '_listeningTo',
  '_holders',
  '_changed',
  '_isChanging',
  '_unsaved',
  'attributes',
  'id',
  '_readId',
  'cid',
];
let lastClientId = 0;

/** One record of a REST resource. It announces its changes and can be saved to its server. */
export class Model extends ModelAttributes {
  declare id: unknown;
  /** Tells models apart that the server hasn't given an id yet. */
  declare cid: string;
  declare idAttribute: string;
  /** The id that the attributes gave last. */
  declare _readId: unknown;
  declare collection: Collection | null;
  declare urlRoot?: ModelOptions['urlRoot'];
  declare customURL?: CustomURL;
  declare oauth?: Synced['oauth'];
  declare dataType?: string;
  declare jsonpCallback?: string | (() => string);
  declare defaults?: Attributes;
  declare _holders: Set<ModelHolder>;
  /** Whether it came from the server, or has been saved there. */
  declare _isFetched: boolean;
  /** Whether the latest change has changed the id. */
  declare _hasOtherId: boolean;

  constructor(attributes?: object | null, options?: ModelOptions) {
    super(attributes, options);
  }

  override Init(attributes?: object | null, options: ModelOptions = {}): void {
    super.Init();
    this._holders = new Set();
    this._isFetched = false;
    this.idAttribute = 'id';
    for (const name of SETTINGS) if (options[name] != null) Object.assign(this, { [name]: options[name] });
    this.collection = options.collection ?? null;
    this.SetCid();
    const hasDefaults = this.defaults && !options.ignoreDefaults;
    const initial = hasDefaults ? cloneAttributes(attributes, cloneAttributes(this.defaults)) : attributes;
    for (const [name, value] of Object.entries(initial ?? {})) this._store(name, value);
    this.SetupId();
  }

  /** Turns a record of the server into attributes. */
  parse(record: unknown): Attributes | null | undefined {
    return record as Attributes;
  }

  /** Turns attributes into the record that the server gets. */
  parseSave(attributes: Attributes): unknown {
    return attributes;
  }

  /** Makes the requests of this model. */
  sync(method: SyncMethod, model: Synced, options: SyncOptions): RequestHandle | undefined {
    return sync(method, model, options);
  }

  /** A model of its own with the same attributes and settings. */
  clone(): this {
    const clone = new (this.constructor as new () => this)();
    for (const [name, value] of Object.entries(this)) {
      if (!OWN_STATE.includes(name)) Object.assign(clone, { [name]: value });
    }
    clone.attributes = cloneAttributes(this.attributes);
    clone._unsaved = new Map(this._unsaved);
    clone.SetupId();
    return clone;
  }

  /** Whether the server hasn't given the model an id yet. */
  isNew(): boolean {
    // A class may name its id in a field, which is set after `Init`.
    if (!isId(this.id)) this.SetupId();
    return !isId(this.id);
  }

  GetId(): unknown {
    return this.id;
  }

  GetCid(): string {
    return this.cid;
  }

  SetCid(): void {
    this.cid ??= `c${++lastClientId}`;
  }

  GetCollection(): Collection | null {
    return this.collection;
  }

  /** A model that leaves its collection is still known by the id that it had there. */
  SetCollection(collection: Collection | null): void {
    this.collection = collection;
    if (collection) this.SetupId();
  }

  /** The position in its collection; -1 when it stands in none. */
  GetIndex(): number {
    return this.collection?._localIndexOf(this) ?? -1;
  }

  /** Whether an id, or else a client id, is that of the model. */
  Match(id: unknown, cid: unknown): boolean {
    return areSameIds(this.id, id) || areSameIds(this.cid, cid);
  }

  /** Whether the model has what a query asks for. */
  Contains(query: Query): boolean {
    return matchesQuery(this, this.attributes, query);
  }

  /**
   * Takes over what differs in another model. Gives whether a collection in that order has to be sorted again.
   * @param isFromServer keeps the values that the server doesn't have yet
   */
  Merge(other: Model, comparator: unknown, silent?: boolean, isFromServer = false): boolean {
    const names = Object.keys(other.attributes).filter(
      (name) => other.attributes[name] !== this.get(name) && !(isFromServer && this._unsaved.has(name)),
    );
    if (names.length === 0) return false;
    this._change(() => {
      for (const name of names) {
        this._setPropInternal(name, other.attributes[name], true);
        this._addChange(name, other.attributes[name]);
        this._fireAttrChange(name, { silent });
      }
      this._fireChange({ silent });
    });
    if (typeof comparator !== 'string') return true;
    return comparator.split(',').some((name) => names.includes(name.trim()));
  }

  /**
   * The id follows the attributes, unless the collection has a rule of its own. One that the page or a class has set
   * itself stays until they give another, and so does none.
   */
  SetupId(): void {
    const candidate = readValue(this.collection?.modelId, this.collection, this.attributes);
    const id = isId(candidate) ? candidate : this.get(this.idAttribute);
    if (id === this._readId) return;
    this._readId = id;
    if (id === this.id) return;
    this.id = id;
    this._hasOtherId = true;
    for (const holder of this._holders) holder._updateId(this);
  }

  /** The address of the record on the server. */
  url(): string {
    const id = this.isNew() ? null : encodeId(this.id);
    const root = readValue(this.urlRoot, this) as string | undefined;
    if (root) return id === null ? root : `${root}/${id}`;
    if (!this.collection) throw new URLError();
    const address = (readValue(this.collection.url, this.collection) as string | undefined) ?? '';
    if (id === null || !address) return address;
    return `${address}${address.endsWith('/') ? '' : '/'}${id}`;
  }

  /** Reads the record from the server. */
  fetch(options?: OperationOptions): RequestHandle | undefined {
    return fetchModel(this, options);
  }

  /**
   * Sets attributes, given as a record or as names and values in turn, and sends the record to the server; with the
   * option `patch` only those, or without any, all that the server doesn't have. Gives false when the model would not be
   * valid.
   */
  save(...values: unknown[]): RequestHandle | undefined | false {
    const { attributes, options } = readArguments(values);
    return saveModel(this, attributes, options);
  }

  /** Removes the record from the server, and then the model from its collections. */
  destroy(options?: OperationOptions): RequestHandle | undefined {
    return destroyModel(this, options);
  }

  override _clearChanged(): void {
    super._clearChanged();
    this._hasOtherId = false;
  }

  /** Whether only the page knows the model. */
  _isLocal(): boolean {
    return this.isNew() && !this._isFetched;
  }

  /** Whether losing the model would lose what the server doesn't have. */
  _isUnsaved(): boolean {
    return this._isLocal() || this._unsaved.size > 0;
  }

  /** All that the model announces reaches its holders, silent events too. */
  override TriggerInternal(
    silent: boolean | undefined,
    eventType: string,
    subject?: unknown,
    value?: unknown,
    options?: unknown,
  ): void {
    super.TriggerInternal(silent, eventType, subject, value, options);
    for (const holder of [...this._holders]) {
      holder._modelEvent(eventType, this, value, options, Boolean(silent));
    }
  }
}
ZqObject.createSubclass(Model, ModelAttributes, 'zq.Model');

registerLegacyNamespaceProp('Model', Model);
