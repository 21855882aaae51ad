/**
 * Holds values under one, two or three keys in separate stores, where writing adds the inner maps
 * it needs and reading adds none.
 */
type Key = string | number | boolean | null | undefined;

/** Keeps what a component has worked out until its owner clears it. What was never put in reads as `undefined`. */
export class BaseComponentCache {
  readonly #entries = new Map<Key, unknown>();
  readonly #maps = new Map<Key, Map<Key, unknown>>();
  readonly #maps2D = new Map<Key, Map<Key, Map<Key, unknown>>>();

  getFromCache(key: Key): unknown {
    return this.#entries.get(key);
  }

  /**
   * Putting in `undefined` makes a key read as if never set, which is how `removeEmptyText`
   * withdraws its entry.
   */
  putToCache(key: Key, value: unknown): void {
    this.#entries.set(key, value);
  }

  getFromCachedMap(key: Key, mapKey: Key): unknown {
    return this.#maps.get(key)?.get(mapKey);
  }

  putToCachedMap(key: Key, mapKey: Key, value: unknown): void {
    getOrAdd(this.#maps, key).set(mapKey, value);
  }

  getFromCachedMap2D(key: Key, firstKey: Key, secondKey: Key): unknown {
    return this.#maps2D.get(key)?.get(firstKey)?.get(secondKey);
  }

  /**
   * With keys 'a', 1 and 2, the inner call finds the map of 'a', the outer one that of 1, and 2 is
   * set there.
   */
  putToCachedMap2D(key: Key, firstKey: Key, secondKey: Key, value: unknown): void {
    getOrAdd(getOrAdd(this.#maps2D, key), firstKey).set(secondKey, value);
  }

  clearCache(): void {
    this.#entries.clear();
    this.#maps.clear();
    this.#maps2D.clear();
  }
}

function getOrAdd<V>(maps: Map<Key, Map<Key, V>>, key: Key): Map<Key, V> {
  let map = maps.get(key);
  if (!map) {
    map = new Map();
    maps.set(key, map);
  }
  return map;
}
