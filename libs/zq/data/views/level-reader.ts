import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import type { DataProvider, FetchListIterator, FetchListParameters, Item } from '../contract/data-provider';
import { toItems } from '../contract/iteration';
import { findOldPlaces } from '../providers/array-changes';
import type { RowChange } from './flat-mutations';

interface Block<K, D> {
  items: Item<K, D>[];
  /** Whether no rows follow. */
  isLast: boolean;
}

/** Rows that have come, with the changes that were told meanwhile and are still to be brought into them. */
export interface FetchedRows<K, D> extends Block<K, D> {
  /** The rows of the level that had been taken before, if the iteration begins with them. */
  taken?: Item<K, D>[];
  missedChanges: RowChange<K, D>[];
}

/** Reads the rows of one level of a tree one by one, fetching them in blocks. */
export class LevelReader<K, D> {
  /** While rows are on their way, what is told of those that the list lacks. */
  missedChanges?: RowChange<K, D>[];
  /** Whether all rows have been fetched. */
  #isDone = false;
  /** Fetched rows that nobody has taken yet, the next one last. */
  #ahead: Item<K, D>[] = [];
  #iterator?: FetchListIterator<K, D>;
  /** How many rows the iterator gives at a time; -1 for all. */
  #blockSize = 0;
  /** What is under way, or waits to be accepted. */
  #fetch?: Promise<FetchedRows<K, D>>;
  #fetched?: FetchedRows<K, D>;

  /** @param isStarted whether rows were taken before */
  constructor(
    private readonly provider: DataProvider<K, D>,
    private readonly params: FetchListParameters<D>,
    private isStarted: boolean,
  ) {}

  /** Whether no rows are left to be taken. */
  get isExhausted(): boolean {
    return this.#isDone && this.#ahead.length === 0;
  }

  take(): Item<K, D> | undefined {
    const item = this.#ahead.pop();
    this.isStarted ||= item !== undefined;
    return item;
  }

  /**
   * Fetches the next rows, or waits for those that are on their way.
   * @param size how many are wanted; -1 for all
   * @param getTaken gives the rows of the level that were taken before and are still there
   */
  fetch(size: number, getTaken: () => Item<K, D>[]): Promise<FetchedRows<K, D>> {
    if (this.#fetch) return this.#fetch;
    const missedChanges: RowChange<K, D>[] = [];
    this.missedChanges = missedChanges;
    const fetchRows = async () => {
      const taken = this.#canGoOn(size) ? undefined : this.isStarted ? getTaken() : [];
      const block = taken ? await this.#begin(size, taken) : await readBlock(this.#iterator!);
      this.#fetched = { ...block, taken, missedChanges };
      return this.#fetched;
    };
    this.#fetch = fetchRows();
    this.#fetch.catch(() => {
      // The old iteration may give nothing any more. The next fetch begins another one.
      this.#iterator = undefined;
      this.#fetch = undefined;
      this.missedChanges = undefined;
    });
    return this.#fetch;
  }

  /**
   * Lets the rows be taken, if they are those that were fetched last. Gives whether they are.
   * @param movingKeys those of the rows taken that may have another place by now
   */
  accept(rows: FetchedRows<K, D>, getTaken: () => Item<K, D>[], movingKeys: Set<K>): boolean {
    if (rows !== this.#fetched) return false;
    this.#fetch = undefined;
    this.#fetched = undefined;
    this.missedChanges = undefined;
    const { items, isCut } = dropTaken(rows, getTaken, movingKeys);
    this.#ahead = items.toReversed();
    this.#isDone = rows.isLast && !isCut;
    if (isCut) this.#iterator = undefined;
    return true;
  }

  /**
   * Begins anew when the fetched rows may no longer be those that come next.
   * @param hasGaps whether it does so even if it has none
   */
  restart(hasGaps: boolean): void {
    if (!hasGaps && this.#ahead.length === 0 && !this.#isDone) return;
    this.#ahead = [];
    this.#iterator = undefined;
    this.#isDone = false;
  }

  /** Who wants more than two blocks gets them sooner by one request, which brings the rows taken once more. */
  #canGoOn(size: number): boolean {
    if (!this.#iterator) return false;
    return this.#blockSize < 0 || (size >= 0 && size <= 2 * this.#blockSize);
  }

  async #begin(size: number, taken: Item<K, D>[]): Promise<Block<K, D>> {
    this.#blockSize = size < 0 ? size : size + taken.length;
    const iterator = this.provider
      .fetchFirst({ ...this.params, size: this.#blockSize })
      [Symbol.asyncIterator]();
    let { items, isLast } = await readBlock(iterator);
    while (items.length <= taken.length && !isLast) {
      const block = await readBlock(iterator);
      items = items.concat(block.items);
      isLast = block.isLast;
    }
    this.#iterator = iterator;
    return { items, isLast };
  }
}

/**
 * Gives the rows behind the last one taken that still has its place: changes before it are told by events. They are cut
 * off at a row that has gone meanwhile, since it may stand in its old place or in a new one.
 */
function dropTaken<K, D>(
  { items: fetched, taken: takenBefore, missedChanges }: FetchedRows<K, D>,
  getTaken: () => Item<K, D>[],
  movingKeys: Set<K>,
): { items: Item<K, D>[]; isCut: boolean } {
  if (!takenBefore?.length) return { items: fetched, isCut: false };
  const taken = getTaken();
  const takenKeys = new ZqSet(taken.map(({ metadata }) => metadata.key));
  // A row that has moved behind the others between two blocks has come twice.
  const places = new ZqMap<K, number>();
  for (const [i, { metadata }] of fetched.entries())
    if (!takenKeys.has(metadata.key) || !places.has(metadata.key)) places.set(metadata.key, i);
  const items = fetched.filter(({ metadata }, i) => places.get(metadata.key) === i);
  const goneKeys = new ZqSet(takenBefore.map(({ metadata }) => metadata.key));
  for (const { metadata } of taken) goneKeys.delete(metadata.key);
  const movedKeys = new ZqSet(missedChanges.flatMap(({ detail }) => [...(detail.add?.keys ?? [])]));
  const staying = taken.filter(({ metadata: { key } }) => !movedKeys.has(key) && !movingKeys.has(key));
  const start = findOldPlaces(staying, items).findLastIndex((place) => place >= 0) + 1;
  const end = items.findIndex(({ metadata }, i) => i >= start && goneKeys.has(metadata.key));
  return { items: items.slice(start, end < 0 ? undefined : end), isCut: end >= 0 };
}

async function readBlock<K, D>(iterator: FetchListIterator<K, D>): Promise<Block<K, D>> {
  const { value, done } = await iterator.next();
  return { items: toItems(value), isLast: Boolean(done) };
}
