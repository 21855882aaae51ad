import ZqSet, { withKeys, withoutKeys } from 'zqs/zqset';
import type { Keys } from './key-sets';
import { findKey, NOT_A_KEY } from './zqkeysetimpl';

/** The base of the older key sets. They never change either: operations give the set that results. */
abstract class ExpandKeySet<K> {
  readonly NOT_A_KEY = NOT_A_KEY;
  _keys: ZqSet<K>;

  constructor(keys?: Keys<K> | null) {
    this._keys = new ZqSet(keys);
  }

  abstract has(key: K): boolean;

  /** The held key that equals the given one, or `NOT_A_KEY`. */
  get(key: K): K | object {
    return findKey(this._keys, key);
  }

  Clone(): this {
    return this.replaceKeys(new ZqSet(this._keys));
  }

  protected hold(keys: Keys<K>): this {
    const held = withKeys(
      this._keys,
      [...keys].filter((key) => key !== NOT_A_KEY),
    );
    return held === this._keys ? this : this.replaceKeys(held as ZqSet<K>);
  }

  protected release(keys: Keys<K>): this {
    const held = withoutKeys(this._keys, keys);
    return held === this._keys ? this : this.replaceKeys(held as ZqSet<K>);
  }

  private replaceKeys(keys: ZqSet<K>): this {
    return Object.assign(Object.create(Object.getPrototypeOf(this)), this, { _keys: keys });
  }
}

/** The keys of the expanded rows. */
export class ExpandedKeySet<K = unknown> extends ExpandKeySet<K> {
  has(key: K): boolean {
    return this._keys.has(key);
  }

  add(keys: Keys<K>): ExpandedKeySet<K> {
    return this.hold(keys);
  }

  delete(keys: Keys<K>): ExpandedKeySet<K> {
    return this.release(keys);
  }

  addAll(): ExpandAllKeySet<K> {
    return new ExpandAllKeySet();
  }

  clear(): ExpandedKeySet<K> {
    return this._keys.size === 0 ? this : new ExpandedKeySet();
  }
}

/** All rows are expanded but those whose keys it holds. */
export class ExpandAllKeySet<K = unknown> extends ExpandKeySet<K> {
  has(key: K): boolean {
    return !this._keys.has(key);
  }

  add(keys: Keys<K>): ExpandAllKeySet<K> {
    return this.release(keys);
  }

  delete(keys: Keys<K>): ExpandAllKeySet<K> {
    return this.hold(keys);
  }

  addAll(): ExpandAllKeySet<K> {
    return this._keys.size === 0 ? this : new ExpandAllKeySet();
  }

  clear(): ExpandedKeySet<K> {
    return new ExpandedKeySet();
  }
}
