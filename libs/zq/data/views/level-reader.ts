import ZqSet from 'zqs/zqset';
import type { DataProvider, FetchListIterator, Item } from '../contract/data-provider';
import type { Criteria } from '../contract/fetch-criteria';
import { toItems } from '../contract/iteration';
import { findOldPlaces } from '../providers/array-changes';

/** Reads the rows of one level of a tree one by one, fetching them in blocks. */
export class LevelReader<K, D> {
  /** Whether all rows have been fetched. */
  isDone = false;
  /** Fetched rows that nobody has taken yet, the next one last. */
  #ahead: Item<K, D>[] = [];
  #iterator?: FetchListIterator<K, D>;

  /**
   * @param getTaken gives the rows of the level that were taken before and are still there
   * @param isStarted whether there are any from the start
   */
  constructor(
    private readonly provider: DataProvider<K, D>,
    private readonly criteria: Criteria<D>,
    private readonly getTaken: () => Item<K, D>[],
    private isStarted: boolean,
  ) {}

  take(): Item<K, D> | undefined {
    const item = this.#ahead.pop();
    this.isStarted ||= item !== undefined;
    return item;
  }

  /** @param size rows in a block; -1 for all */
  async fetch(size: number): Promise<void> {
    try {
      const items = this.#iterator ? await this.#readBlock(this.#iterator) : await this.#begin(size);
      this.#ahead = items.reverse();
    } catch (error) {
      // The old iteration may give nothing any more. The next fetch begins another one.
      this.#iterator = undefined;
      throw error;
    }
  }

  /** Begins anew when the fetched rows may no longer be those that come next. */
  restart(): void {
    if (this.#ahead.length === 0 && !this.isDone) return;
    this.#ahead = [];
    this.#iterator = undefined;
    this.isDone = false;
  }

  /**
   * Goes on behind the last row taken that still has its place: changes before it are told by events. The rows taken
   * come once more, so that whoever holds them knows that they were still there.
   */
  async #begin(size: number): Promise<Item<K, D>[]> {
    const taken = this.isStarted ? this.getTaken() : [];
    const iterator = this.provider
      .fetchFirst({ ...this.criteria, size: size < 0 ? size : size + taken.length })
      [Symbol.asyncIterator]();
    let items = await this.#readBlock(iterator);
    while (items.length <= taken.length && !this.isDone)
      items = items.concat(await this.#readBlock(iterator));
    this.#iterator = iterator;
    if (taken.length === 0) return items;
    const lastTaken = findOldPlaces(taken, items).findLastIndex((place) => place >= 0);
    const takenKeys = new ZqSet(taken.map(({ metadata }) => metadata.key));
    return items.filter(({ metadata }, i) => i > lastTaken || takenKeys.has(metadata.key));
  }

  async #readBlock(iterator: FetchListIterator<K, D>): Promise<Item<K, D>[]> {
    const { value, done } = await iterator.next();
    this.isDone = Boolean(done);
    return toItems(value);
  }
}
