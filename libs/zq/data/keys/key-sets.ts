import { KeyUtils } from 'zqs/zqcore-base';
import ZqSet, { withKeys, withoutKeys } from 'zqs/zqset';

/** Keys as a component hands them over: a list or a set. */
export type Keys<K = unknown> = Iterable<K>;

/**
 * Which keys are selected or expanded. A key set never changes: its operations give the set that results, or the
 * same one when nothing would change. Keys are compared by value.
 */
export abstract class KeySet<K = unknown> {
  abstract add(keys: Keys<K>): KeySet<K>;
  abstract addAll(): KeySet<K>;
  abstract clear(): KeySet<K>;
  abstract delete(keys: Keys<K>): KeySet<K>;
  abstract has(key: K): boolean;
  /** Whether the set stands for all keys but some, those included that nobody has fetched yet. */
  abstract isAddAll(): boolean;
}

/** The keys that are listed. */
export class KeySetImpl<K = unknown> extends KeySet<K> {
  keys: { readonly all: false; readonly keys: Set<K> };

  constructor(keys?: Keys<K> | null) {
    super();
    this.keys = { all: false, keys: new ZqSet(keys) };
  }

  add(keys: Keys<K>): KeySetImpl<K> {
    return this.#replaceBy(withKeys(this.keys.keys, keys));
  }

  addAll(): KeySet<K> {
    return new AllKeySetImpl();
  }

  clear(): KeySetImpl<K> {
    return this.keys.keys.size === 0 ? this : new KeySetImpl();
  }

  delete(keys: Keys<K>): KeySetImpl<K> {
    return this.#replaceBy(withoutKeys(this.keys.keys, keys));
  }

  has(key: K): boolean {
    return this.keys.keys.has(key);
  }

  isAddAll(): false {
    return false;
  }

  values(): Set<K> {
    return new ZqSet(this.keys.keys);
  }

  #replaceBy(keys: Set<K>): KeySetImpl<K> {
    if (keys === this.keys.keys) return this;
    const result = new KeySetImpl<K>();
    // A copy already.
    result.keys = { all: false, keys };
    return result;
  }
}

/** All keys but those that are listed. */
export class AllKeySetImpl<K = unknown> extends KeySet<K> {
  keys: { readonly all: true; readonly deletedKeys: Set<K> };

  constructor(deletedKeys?: Keys<K> | null) {
    super();
    this.keys = { all: true, deletedKeys: new ZqSet(deletedKeys) };
  }

  add(keys: Keys<K>): AllKeySetImpl<K> {
    return this.#replaceBy(withoutKeys(this.keys.deletedKeys, keys));
  }

  addAll(): AllKeySetImpl<K> {
    return this.keys.deletedKeys.size === 0 ? this : new AllKeySetImpl();
  }

  clear(): KeySet<K> {
    return new KeySetImpl();
  }

  delete(keys: Keys<K>): AllKeySetImpl<K> {
    return this.#replaceBy(withKeys(this.keys.deletedKeys, keys));
  }

  has(key: K): boolean {
    return !this.keys.deletedKeys.has(key);
  }

  isAddAll(): true {
    return true;
  }

  deletedValues(): Set<K> {
    return new ZqSet(this.keys.deletedKeys);
  }

  #replaceBy(deletedKeys: Set<K>): AllKeySetImpl<K> {
    if (deletedKeys === this.keys.deletedKeys) return this;
    const result = new AllKeySetImpl<K>();
    result.keys = { all: true, deletedKeys };
    return result;
  }
}

/** The keys of a set as a list. With `inverted` the list holds those that are left out of all. */
export interface KeyArray<K = unknown> extends Array<K> {
  inverted: boolean;
}

export const KeySetUtils = {
  toArray<K>(keySet: KeySet<K>): KeyArray<K> {
    const { keys } = keySet as KeySetImpl<K> | AllKeySetImpl<K>;
    return Object.assign([...(keys.all ? keys.deletedKeys : keys.keys)], { inverted: keySet.isAddAll() });
  },

  /** The way back. A plain list holds the keys themselves. */
  toKeySet<K>(keys: K[] | KeyArray<K> | null | undefined): KeySet<K> {
    return isInverted(keys) ? new AllKeySetImpl(keys) : new KeySetImpl(keys);
  },
};

function isInverted(keys: unknown[] | KeyArray | null | undefined): boolean {
  return Boolean((keys as KeyArray | null | undefined)?.inverted);
}

/** Whether two lists of keys, each perhaps of those left out of all, say the same. */
export function areKeyArraysEqual(keys1?: unknown[] | null, keys2?: unknown[] | null): boolean {
  return isInverted(keys1) === isInverted(keys2) && KeyUtils.equals([...(keys1 ?? [])], [...(keys2 ?? [])]);
}

/** Whether two key sets hold the same keys in the same order. */
export function areKeySetsEqual(keySet1: KeySet, keySet2: KeySet): boolean {
  if (keySet1 === keySet2) return true;
  const [keys1, keys2] = [KeySetUtils.toArray(keySet1), KeySetUtils.toArray(keySet2)];
  return keys1.inverted === keys2.inverted && KeyUtils.equals(keys1, keys2);
}
