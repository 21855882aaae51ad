import ZqSet from 'zqs/zqset';

/** Stands for no key. */
export const NOT_A_KEY: object = Object.freeze({});

/** Finds the key of a list that equals a given one by value, which may be another object. */
export class KeyLookupSet<K = unknown> {
  readonly NOT_A_KEY = NOT_A_KEY;
  readonly #keys: ZqSet<K>;

  constructor(keys?: Iterable<K> | null) {
    this.#keys = new ZqSet(keys);
  }

  has(key: K): boolean {
    return this.#keys.has(key);
  }

  /** The key of the list, or `NOT_A_KEY`. */
  get(key: K): K | object {
    return this.#keys.has(key) ? this.#keys.resolve(key) : NOT_A_KEY;
  }
}
