import { KeyIndex } from './key-index';

/** A map whose keys are compared by value, as data keys are. Don't change a key while it is in the map. */
export default class ZqMap<K, V> extends Map<K, V> {
  readonly #index = new KeyIndex<K>();

  constructor(initial?: Iterable<readonly [K, V]> | null) {
    super();
    for (const [key, value] of initial ?? []) this.set(key, value);
  }

  override get(key: K): V | undefined {
    return super.get(this.#index.resolve(key));
  }

  override has(key: K): boolean {
    return super.has(this.#index.resolve(key));
  }

  override set(key: K, value: V): this {
    const held = this.#index.resolve(key);
    this.#index.add(held);
    return super.set(held, value);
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
