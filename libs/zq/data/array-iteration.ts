import type { FetchListParameters, FetchListResult, Item } from './data-provider';

/** What an iteration reads from: the items in the wanted order, as they are at the moment. */
export interface ItemSource<K, D> {
  /** Changes with every change of the rows. */
  readonly version: number;
  select(params: FetchListParameters<D>): Item<K, D>[];
  /** Whether there is still a row with the key. */
  has(key: K): boolean;
  isSameKey(key1: K, key2: K): boolean;
}

type Result<K, D> = IteratorResult<FetchListResult<K, D>, FetchListResult<K, D>>;

/**
 * Reads blocks from rows that may change meanwhile: each row that is there throughout comes exactly once. Rows that
 * are put in before the place of the iteration are left to the events that announce them.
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
    const value = {
      fetchParameters: this.params,
      data: items.map(({ data }) => data),
      metadata: items.map(({ metadata }) => metadata),
    };
    return { value, done: items.length === 0 } as Result<K, D>;
  }

  #followChanges(): void {
    const { source } = this;
    if (source.version === this.#version) return;
    const delivered = this.#items.slice(0, this.#offset);
    this.#version = source.version;
    this.#items = source.select(this.params);
    // The place is behind the last delivered row that is still there.
    const last = delivered.findLast(({ metadata }) => source.has(metadata.key));
    const isLast = ({ metadata }: Item<K, D>) => source.isSameKey(metadata.key, last?.metadata.key as K);
    this.#offset = last ? this.#items.findIndex(isLast) + 1 : 0;
  }
}
