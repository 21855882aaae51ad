import { Logger } from 'zqs/zqlogger';
import type { DataProviderMutationEventDetail, Item, ItemMetadata } from '../contract/data-provider';

/** The rows of a stretch of a provider's order. Where a row was dropped, its slot is empty. */
export interface Cache<K = unknown, D = unknown> {
  data: (D | null)[];
  metadata: (ItemMetadata<K> | null)[];
  /** Whether the provider has no row behind the last one. */
  done: boolean;
  /** The offset of the first slot in the provider. */
  startIndex: number;
}

export const CacheStatus = { READY: 0, FETCHING: 1, PURGED: 2 } as const;
export type CacheStatus = (typeof CacheStatus)[keyof typeof CacheStatus];

const STATUS_WORDS = ['ready', 'fetching', 'purged'];

/** A block that an iteration has given. Positions are those in the window; the end is included. */
export interface CacheEntry {
  start: number;
  end: number;
  /** How many requests in a row left it aside. */
  miss: number;
  status: CacheStatus;
}

/** Reads and changes a cache. What it is given as offsets are positions in the provider. */
export class CacheWindow<K, D> {
  constructor(
    readonly cache: Cache<K, D>,
    readonly entries: CacheEntry[],
  ) {}

  /** The offset behind the last slot. */
  get end(): number {
    return this.cache.startIndex + this.cache.data.length;
  }

  append(items: Item<K, D>[], done: boolean): void {
    const start = this.cache.data.length;
    for (const { data, metadata } of items) {
      this.cache.data.push(data);
      this.cache.metadata.push(metadata);
    }
    this.cache.done = done;
    const end = start + items.length - 1;
    if (end >= start) this.entries.push({ start, end, miss: 0, status: CacheStatus.READY });
  }

  /** The rows from one offset up to another; null unless all are there. */
  getItems(start: number, end: number): Item<K, D>[] | null {
    const { data, metadata, startIndex } = this.cache;
    if (start < startIndex || end > this.end) return null;
    const items: Item<K, D>[] = [];
    for (let i = start - startIndex; i < end - startIndex; i++) {
      const [row, record] = [data[i], metadata[i]];
      if (row == null || record == null) return null;
      items.push({ data: row, metadata: record });
    }
    return items;
  }

  /** Fills the slots from an offset on. */
  putItems(start: number, items: Item<K, D>[]): void {
    const { data, metadata, startIndex } = this.cache;
    items.forEach((item, i) => {
      const position = start - startIndex + i;
      if (!(position in data)) return;
      data[position] = item.data;
      metadata[position] = item.metadata;
    });
    for (const entry of this.entries) {
      if (entry.status === CacheStatus.READY || data.slice(entry.start, entry.end + 1).includes(null))
        continue;
      entry.miss = 0;
      this.setStatus(entry, CacheStatus.READY);
    }
  }

  findEntry(offset: number): CacheEntry | undefined {
    const position = offset - this.cache.startIndex;
    return this.entries.find(({ start, end }) => start <= position && position <= end);
  }

  /** Lets the blocks age that a request for some rows leaves aside. */
  countMisses(start: number, end: number): void {
    const [first, last] = [start - this.cache.startIndex, end - 1 - this.cache.startIndex];
    for (const entry of this.entries) {
      if (entry.status === CacheStatus.PURGED) continue;
      const isOutside = entry.start > last || entry.end < first;
      entry.miss = isOutside ? entry.miss + 1 : 0;
    }
  }

  /** Drops the rows of a block. Their slots stay. */
  purge(entry: CacheEntry): void {
    this.cache.data.fill(null, entry.start, entry.end + 1);
    this.cache.metadata.fill(null, entry.start, entry.end + 1);
    this.setStatus(entry, CacheStatus.PURGED);
  }

  setStatus(entry: CacheEntry, status: CacheStatus): void {
    entry.status = status;
    Logger.info(() => `cache block ${entry.start} to ${entry.end}: ${STATUS_WORDS[status] ?? 'unknown'}`);
  }

  /** Follows a change of the provider. A part that tells no positions changes nothing. */
  follow({ remove, add, update }: DataProviderMutationEventDetail<K, D>): void {
    if (remove) Logger.info('handling remove mutation event');
    // From the highest down, so that each still has its position.
    for (const index of (remove?.indexes ?? []).toSorted((index1, index2) => index2 - index1))
      this.#remove(index);
    if (add) Logger.info('handling add mutation event');
    add?.indexes?.forEach((index, i) => {
      this.#insert(index, add.data?.[i] ?? null, add.metadata?.[i] ?? null);
    });
    update?.indexes?.forEach((index, i) => {
      const position = index - this.cache.startIndex;
      if (!(position in this.cache.data)) return;
      this.cache.data[position] = update.data?.[i] ?? null;
      if (update.metadata) this.cache.metadata[position] = update.metadata[i];
    });
  }

  #remove(index: number): void {
    const { cache } = this;
    if (index >= this.end) return;
    if (index < cache.startIndex) {
      cache.startIndex--;
      return;
    }
    const position = index - cache.startIndex;
    cache.data.splice(position, 1);
    cache.metadata.splice(position, 1);
    for (const entry of this.entries) {
      if (position < entry.start) entry.start--;
      if (position <= entry.end) entry.end--;
    }
  }

  #insert(index: number, row: D | null, record: ItemMetadata<K> | null): void {
    const { cache } = this;
    if (index >= this.end) {
      cache.done = false;
      return;
    }
    if (index < cache.startIndex) {
      cache.startIndex++;
      return;
    }
    const position = index - cache.startIndex;
    cache.data.splice(position, 0, row);
    cache.metadata.splice(position, 0, record);
    for (const entry of this.entries) {
      if (position <= entry.start) entry.start++;
      if (position <= entry.end) entry.end++;
    }
  }
}
