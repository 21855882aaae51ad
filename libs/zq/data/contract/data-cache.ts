import type { Item } from './data-provider';

/** The items of a provider that have been read, by their positions. */
export class DataCache<K = unknown, D = unknown> {
  #items: Item<K, D>[] = [];
  /** True once the item after the last one is known not to exist. */
  isDone = false;

  addItems(items: Item<K, D>[]): void {
    for (const item of items) this.#items.push(item);
  }

  getItems(offset: number, size: number): Item<K, D>[] {
    return size < 0 ? this.#items.slice(offset) : this.#items.slice(offset, offset + size);
  }

  getSize(): number {
    return this.#items.length;
  }

  reset(): void {
    this.#items = [];
    this.isDone = false;
  }
}
