import { compareValues } from './equality';

const MAXIMUM_DEPTH = 3;

/**
 * A text that is the same for all keys that compare equal. Different keys may share one: it only narrows the
 * search, so it looks no deeper than keys usually go, which also ends it on cycles.
 */
function hashKey(key: unknown, depth = 0): string {
  if (typeof key !== 'object' || key === null) return `${typeof key}:${String(key)}`;
  if (depth === MAXIMUM_DEPTH) return '…';
  if (Array.isArray(key)) return `[${key.map((part) => hashKey(part, depth + 1)).join()}]`;
  if (key instanceof Set || key instanceof Map) return `${key.constructor.name}(${key.size})`;
  const names = Object.keys(key).sort();
  if (names.length === 0) return JSON.stringify(key);
  return `{${names.map((name) => `${name}=${hashKey((key as Record<string, unknown>)[name], depth + 1)}`).join()}}`;
}

/**
 * Finds the key of a collection that equals a given one by value, without walking the collection. Primitive
 * keys stand for themselves and are not kept here.
 */
export class KeyIndex<K> {
  readonly #buckets = new Map<string, K[]>();

  /** The key held for the given one; the given one itself when there is none. */
  resolve(key: K): K {
    if (typeof key !== 'object' || key === null) return key;
    return this.#buckets.get(hashKey(key))?.find((held) => compareValues(held, key)) ?? key;
  }

  /** Only for keys that `resolve` gives back as they are. */
  add(key: K): void {
    if (typeof key !== 'object' || key === null) return;
    const hash = hashKey(key);
    const bucket = this.#buckets.get(hash);
    if (!bucket) this.#buckets.set(hash, [key]);
    else if (!bucket.includes(key)) bucket.push(key);
  }

  delete(key: K): void {
    if (typeof key !== 'object' || key === null) return;
    const hash = hashKey(key);
    const bucket = this.#buckets.get(hash);
    if (!bucket) return;
    const rest = bucket.filter((held) => held !== key);
    if (rest.length > 0) this.#buckets.set(hash, rest);
    else this.#buckets.delete(hash);
  }

  clear(): void {
    this.#buckets.clear();
  }
}
