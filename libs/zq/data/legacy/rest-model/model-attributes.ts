import { CollectionUtils, type PageData, ZqObject } from 'zqs/zqcore-base';
import { Events, EventType } from './events';
import type { OperationOptions } from './request-options';

export type Attributes = Record<string, PageData>;

const MAXIMUM_DEPTH = 10_000;

/** Copies attributes, their nested records too, over a base, which it gives. Absent values leave the base as it is. */
export function cloneAttributes(source: object | null | undefined, base: Attributes = {}): Attributes {
  const values = Object.entries(source ?? {}).filter(
    ([name, value]) => value !== undefined || !Object.hasOwn(base, name),
  );
  return CollectionUtils.copyInto(base, Object.fromEntries(values), null, true, MAXIMUM_DEPTH);
}

/** The attributes of a model. They announce their changes. */
export abstract class ModelAttributes extends Events {
  declare attributes: Attributes;
  /** What the latest validation found; empty when all was well. */
  declare validationError?: unknown;
  declare _changed: Map<string, unknown>;
  /** Whether changes are being announced, during which further ones belong to the same change. */
  declare _isChanging: boolean;
  /** The values that the server doesn't have. A removed attribute counts as undefined. */
  declare _unsaved: Map<string, unknown>;

  override Init(..._parameters: unknown[]): void {
    super.Init();
    this.attributes = {};
    this._changed = new Map();
    this._isChanging = false;
    this._unsaved = new Map();
  }

  /** An error, of whatever kind, for attributes that a model must not have. */
  validate?(attributes: Attributes, options: OperationOptions): unknown;

  /** Called after each change of the attributes. */
  abstract SetupId(): void;

  get(name: string): PageData {
    return this.has(name) ? this.attributes[name] : undefined;
  }

  has(name: string): boolean {
    return Object.hasOwn(this.attributes, name);
  }

  /** Gives false when the model would not be valid then. */
  set(name: string, value: unknown, options?: OperationOptions): this | false;
  set(attributes: Attributes | null, options?: OperationOptions): this | false;
  set(name: string | Attributes | null, value?: unknown, given?: OperationOptions): this | false {
    const isName = typeof name === 'string';
    const attributes = isName ? { [name]: value } : (name ?? {});
    const options = (isName ? given : (value as OperationOptions)) ?? {};
    if (!options.unset) return this._setProp(attributes, options) ? this : false;
    for (const attribute of Object.keys(attributes)) this.unset(attribute);
    return this;
  }

  /** Removes an attribute. Gives false when the model would not be valid then. */
  unset(name: string, options: OperationOptions = {}): this | false {
    if (!this.has(name)) return this;
    if (!this._checkValid(this.omit(name), options)) return false;
    this._change(() => {
      this._remove(name);
      this.SetupId();
      this._fireAttrChange(name, options);
      this._fireChange(options);
    });
    return this;
  }

  /** Removes all attributes. Gives false when the model would not be valid then. */
  clear(options: OperationOptions = {}): this | false {
    if (!this._checkValid({}, options)) return false;
    this._change(() => {
      for (const name of Object.keys(this.attributes)) {
        this._remove(name);
        this.TriggerInternal(options.silent, `${EventType.CHANGE}:${name}`, this);
      }
      this.SetupId();
      this._fireChange(options);
    });
    return this;
  }

  /** Whether the latest change has changed anything. */
  hasChanged(): boolean {
    return this._changed.size > 0;
  }

  /** The attributes that the latest change has changed. */
  changedAttributes(): Attributes {
    return Object.fromEntries(this._changed);
  }

  pairs(): [string, unknown][] {
    return Object.entries(this.attributes);
  }

  /** The attributes but some. */
  omit(...names: (string | string[])[]): Attributes {
    const omitted = names.flat();
    return Object.fromEntries(this.pairs().filter(([name]) => !omitted.includes(name)));
  }

  /** Some of the attributes. */
  pick(...names: (string | string[])[]): Attributes {
    const held = names.flat().filter((name) => this.has(name));
    return Object.fromEntries(held.map((name) => [name, this.attributes[name]]));
  }

  toJSON(): Attributes {
    const copy = (value: unknown) => (Array.isArray(value) ? [...value] : value);
    return Object.fromEntries(this.pairs().map(([name, value]) => [name, copy(value)]));
  }

  /** @param isFromServer whether the server has the attributes already */
  _setProp(attributes: Attributes, options: OperationOptions, isFromServer = false): boolean {
    if (!this._checkValid(this._attrUnion(attributes), options)) return false;
    this._change(() => {
      const names = Object.keys(attributes).filter((name) => this._setPropInternal(name, attributes[name]));
      for (const name of names) {
        this._addChange(name, attributes[name]);
        if (!isFromServer) this._unsaved.set(name, attributes[name]);
      }
      for (const name of names) this._fireAttrChange(name, options);
      if (names.length > 0) this._fireChange(options);
    });
    return true;
  }

  /** Makes and announces a change. What listeners change meanwhile belongs to it. */
  _change(change: () => void): void {
    const isOutermost = !this._isChanging;
    if (isOutermost) this._clearChanged();
    this._isChanging = true;
    try {
      change();
    } finally {
      this._isChanging = !isOutermost;
    }
  }

  /** Gives whether the value differs from the one before. */
  _setPropInternal(name: string, value: unknown, force = false): boolean {
    const differs = !ZqObject.__innerEquals(this.get(name), value);
    if (differs || force || !this.has(name)) {
      this._store(name, value);
      this.SetupId();
    }
    return differs;
  }

  /** @param save whether the attributes are about to be saved, which validates them unless told otherwise */
  _checkValid(attributes: Attributes, options: OperationOptions, save = false): boolean {
    if (!this.validate || !this._isValidateSet(options, save)) return true;
    this.validationError = this.validate(attributes, options);
    if (!this.validationError) return true;
    this.TriggerInternal(false, EventType.INVALID, this, this.validationError, options);
    return false;
  }

  _isValidateSet({ validate }: OperationOptions, save: boolean): boolean {
    return save ? validate !== false : Boolean(validate);
  }

  _attrUnion(attributes: Attributes | null): Attributes {
    return { ...this.attributes, ...attributes };
  }

  _fireAttrChange(name: string, options: OperationOptions): void {
    const eventType = `${EventType.CHANGE}:${name}`;
    this.TriggerInternal(options.silent, eventType, this, this.get(name), options);
  }

  _fireChange(options: OperationOptions): void {
    this.TriggerInternal(options.silent, EventType.CHANGE, this, null, options);
  }

  _addChange(name: string, value: unknown): void {
    this._changed.set(name, value);
  }

  _clearChanged(): void {
    this._changed.clear();
  }

  _store(name: string, value: unknown): void {
    // A server may send this name, by which a record would change what it inherits.
    if (name !== '__proto__') this.attributes[name] = value;
  }

  _remove(name: string): void {
    delete this.attributes[name];
    this._addChange(name, undefined);
    this._unsaved.set(name, undefined);
  }
}
