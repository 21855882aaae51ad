import ZqSet from 'zqs/zqset';

/** Stands for no key. */
export const NOT_A_KEY: object = Object.freeze({});

/** The held key that equals the given one by value, which may be another object; `NOT_A_KEY` when there is none. */
export function findKey<K>(keys: ZqSet<K>, key: K): K | object {
  return keys.has(key) ? keys.resolve(key) : NOT_A_KEY;
}

/** Finds an application's own keys by equal ones. */
export class KeyLookupSet<K = unknown> {
  readonly NOT_A_KEY = NOT_A_KEY;
  readonly #keys: ZqSet<K>;

  constructor(keys?: Iterable<K> | null) {
    this.#keys = new ZqSet(keys);
  }

  has(key: K): boolean {
    return this.#keys.has(key);
  }

  get(key: K): K | object {
    return findKey(this.#keys, key);
  }
}

/** Known by this name to the visualizations. */
export { KeyLookupSet as KeySetImpl };

export default KeyLookupSet;
