import { findOldPlaces } from './array-changes';
import type { FetchListParameters, FetchListResult, Item } from './data-provider';
import { toBlock } from './iteration';

/** What an iteration reads from. */
export interface ItemSource<K, D> {
  /** Changes with every change of the rows. */
  readonly version: number;
  /** Gives the items in the wanted order as they are at the moment, in a list that doesn't change any more. */
  select(params: FetchListParameters<D>): Item<K, D>[];
}

type Result<K, D> = IteratorResult<FetchListResult<K, D>, FetchListResult<K, D>>;

/**
 * Reads blocks from rows that may change meanwhile: each row that keeps its order comes exactly once. Rows that are
 * put in before the place of the iteration are left to the events that announce them.
 */
export class ArrayIteration<K, D> {
  #version?: number;
  #items: Item<K, D>[] = [];
  #offset = 0;

  constructor(
    private readonly source: ItemSource<K, D>,
    private readonly params: FetchListParameters<D>,
  ) {}

  next(): Result<K, D> {
    this.#followChanges();
    const { size = -1 } = this.params;
    const end = size > 0 ? this.#offset + size : this.#items.length;
    const items = this.#items.slice(this.#offset, end);
    this.#offset += items.length;
    return { value: toBlock(items, this.params), done: items.length === 0 } as Result<K, D>;
  }

  #followChanges(): void {
    const { source } = this;
    if (source.version === this.#version) return;
    const before = this.#items;
    this.#version = source.version;
    this.#items = source.select(this.params);
    let start = 0;
    while (start < this.#offset && before[start] === this.#items[start]) start++;
    if (start === this.#offset) return;
    // The place is behind the last row given that has not moved.
    const given = this.#offset - start;
    const places = findOldPlaces(before.slice(start), this.#items.slice(start));
    this.#offset = start + places.findLastIndex((place) => place >= 0 && place < given) + 1;
  }
}
