import {
  type DataProvider,
  type FetchListIterable,
  type FetchListIterator,
  type FetchListParameters,
  type ItemMetadata,
  toBlock,
  toItems,
  waitUnlessAborted,
} from 'zqs/zqdataprovider';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';

/** A block of rows as collections get it. */
export interface FetchedBlock<K = unknown, D = unknown> {
  data: D[];
  metadata: ItemMetadata<K>[];
  /** What the provider says it has done, such as the order that the rows have. */
  fetchParameters?: FetchListParameters<D>;
  /** No row follows. */
  done: boolean;
  /** The collection holds as many rows as it may. */
  maxCountReached: boolean;
  /** The user had turned the mouse wheel when the block was asked for. */
  isMouseWheel?: boolean;
}

/**
 * Reads the next block for a collection that has some rows already.
 * @param maxCount the most rows that the collection may hold; more are left out
 */
export async function readBlock<K, D>(
  iterator: FetchListIterator<K, D>,
  rowCount: number,
  maxCount = Number.POSITIVE_INFINITY,
): Promise<FetchedBlock<K, D>> {
  const room = Math.max(maxCount - rowCount, 0);
  // Rows that events told of may have filled the collection.
  if (room === 0) return { data: [], metadata: [], done: false, maxCountReached: true };
  // The result that says "done" may hold rows, and it may hold nothing at all.
  const { value, done = false } = await iterator.next();
  const data = value?.data.slice(0, room) ?? [];
  const metadata = value?.metadata.slice(0, room) ?? [];
  const { fetchParameters } = value ?? {};
  return { data, metadata, fetchParameters, done, maxCountReached: rowCount + data.length >= maxCount };
}

/** Makes one block of several that follow each other. */
export function joinBlocks<K, D>(blocks: FetchedBlock<K, D>[]): FetchedBlock<K, D> {
  return {
    ...(blocks.at(-1) as FetchedBlock<K, D>),
    data: blocks.flatMap(({ data }) => data),
    metadata: blocks.flatMap(({ metadata }) => metadata),
  };
}

/** The rows of a block, each with its key. */
export function toRows<K, D>({
  data,
  metadata,
}: Pick<FetchedBlock<K, D>, 'data' | 'metadata'>): KeyedItem<K, D>[] {
  return data.map((row, i) => ({ key: metadata[i].key, data: row, metadata: metadata[i] }));
}

/** Fetches rows from the first one on. The iteration ends at once, without further rows, when nobody wants them. */
export function fetchUntilAborted<K, D>(
  provider: Pick<DataProvider<K, D>, 'fetchFirst'>,
  parameters: FetchListParameters<D> & { signal: AbortSignal },
): FetchListIterable<K, D> {
  const iterator = provider.fetchFirst(parameters)[Symbol.asyncIterator]();
  return { [Symbol.asyncIterator]: () => iterateUntilAborted(iterator, parameters) };
}

/** Does the same for an iteration that has begun already. */
export function iterateUntilAborted<K, D>(
  iterator: FetchListIterator<K, D>,
  parameters: FetchListParameters<D> & { signal: AbortSignal },
): FetchListIterator<K, D> {
  const next = async () => {
    const result = await waitUnlessAborted(iterator.next(), parameters.signal);
    return result ?? { value: toBlock<K, D>([], parameters), done: true };
  };
  return { next };
}

/**
 * Gives the rows that a collection lacks.
 * @param fetch begins an iteration over all rows, once the first of them are asked for
 * @param isOutdated whether the collection still has to take in what has become of its rows. It does so before it is
 *   compared with another block
 */
export function iterateOverOthers<K, D>(
  fetch: () => FetchListIterable<K, D>,
  isThere: (key: K) => boolean,
  isOutdated: () => boolean,
): FetchListIterator<K, D> {
  let iterator: FetchListIterator<K, D> | undefined;
  return {
    async next() {
      iterator ??= fetch()[Symbol.asyncIterator]();
      for (;;) {
        const { value, done } = await iterator.next();
        const items = toItems(value).filter(({ metadata }) => !isThere(metadata.key));
        if (items.length > 0 || done || isOutdated())
          return { value: toBlock(items, value?.fetchParameters), done };
      }
    },
  };
}
