const TARGET_SIZE = 1000;
/** How far a cache grows over its target size before it forgets what is over at once. */
const BUFFER_FRACTION = 0.25;

/** Remembers a limited number of values and forgets those that were not asked for longest. */
export class Cache<V> {
  /** For tuning the size. */
  hits = 0;
  misses = 0;
  /** The key used longest ago stands first. */
  readonly #values = new Map<string, V>();
  readonly #maximumSize: number;

  constructor(private readonly targetSize = TARGET_SIZE) {
    this.#maximumSize = Math.ceil(targetSize * (1 + BUFFER_FRACTION));
  }

  get(key: string): V | undefined {
    const value = this.#values.get(key);
    if (value === undefined) {
      this.misses++;
      return undefined;
    }
    this.hits++;
    this.#values.delete(key);
    this.#values.set(key, value);
    return value;
  }

  put(key: string, value: V): void {
    this.#values.delete(key);
    this.#values.set(key, value);
    if (this.#values.size > this.#maximumSize) this.#evict();
  }

  values(): Iterable<V> {
    return this.#values.values();
  }

  #evict(): void {
    let surplus = this.#maximumSize - this.targetSize;
    for (const key of this.#values.keys()) {
      if (surplus-- <= 0) return;
      this.#values.delete(key);
    }
  }
}
