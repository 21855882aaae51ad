import { KeyIndex } from './key-index';

/** A set whose members are compared by value, as data keys are. Don't change a member while it is in the set. */
export default class ZqSet<K> extends Set<K> {
  readonly #index = new KeyIndex<K>();

  constructor(initial?: Iterable<K> | null) {
    super();
    for (const key of initial ?? []) this.add(key);
  }

  /** The member that equals the given one, which may be another object; the given one when there is none. */
  resolve(key: K): K {
    return this.#index.resolve(key);
  }

  override has(key: K): boolean {
    return super.has(this.#index.resolve(key));
  }

  override add(key: K): this {
    const held = this.#index.resolve(key);
    this.#index.add(held);
    return super.add(held);
  }

  override delete(key: K): boolean {
    const held = this.#index.resolve(key);
    this.#index.delete(held);
    return super.delete(held);
  }

  override clear(): void {
    this.#index.clear();
    super.clear();
  }
}

/** The keys with some added: a copy, or the same set when it has them all. */
export function withKeys<K>(held: Set<K>, keys: Iterable<K>): Set<K> {
  const missing = [...keys].filter((key) => !held.has(key));
  if (missing.length === 0) return held;
  const copy = new ZqSet(held);
  for (const key of missing) copy.add(key);
  return copy;
}

/** The keys with some removed: a copy, or the same set when it has none of them. */
export function withoutKeys<K>(held: Set<K>, keys: Iterable<K>): Set<K> {
  const present = [...keys].filter((key) => held.has(key));
  if (present.length === 0) return held;
  const copy = new ZqSet(held);
  for (const key of present) copy.delete(key);
  return copy;
}
