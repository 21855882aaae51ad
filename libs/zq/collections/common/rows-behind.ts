import {
  type DataProvider,
  type FetchListIterator,
  type FetchListParameters,
  toBlock,
} from 'zqs/zqdataprovider';
import { iterateOverOthers } from './fetched-block';

/** The rows that a collection has read so far. */
export interface FetchedRows<K = unknown> {
  countFetched(): number;
  /** Whether the collection still has to take in what has become of them. */
  areOutdated(): boolean;
  hasFetched(key: K): boolean;
  /** Whether it has been told that a row leaves its place. */
  isLeaving(key: K): boolean;
}

/** Rows in a block, when nobody says how many. */
const DEFAULT_SIZE = 25;

/**
 * Gives what follows the rows of a collection, in blocks of a size, without reading those before them. Nothing where the
 * provider would have to read them all the same, or tells only of rows that an iteration has given.
 */
export function iterateBehind<K, D>(
  provider: DataProvider<K, D>,
  rows: FetchedRows<K>,
  parameters: FetchListParameters<D>,
): FetchListIterator<K, D> | undefined {
  if (provider.getCapability?.('fetchByOffset')?.implementation !== 'randomAccess') return undefined;
  if (provider.getCapability('eventFiltering')?.type === 'iterator') return undefined;
  const { size = DEFAULT_SIZE } = parameters;
  const next = async () => {
    // A row that was fetched before shows that none is left out: some may have gone without anybody being told.
    let offset = Math.max(rows.countFetched() - 1, 0);
    for (;;) {
      const { results, done } = await provider.fetchByOffset({ ...parameters, offset, size: size + 1 });
      const others = results.filter(({ metadata }) => !rows.hasFetched(metadata.key));
      const [first] = results;
      const isKnown = first && first !== others[0] && !rows.isLeaving(first.metadata.key);
      if (offset > 0 && !isKnown) {
        offset = Math.max(offset - size, 0);
      } else if (others.length > 0 || done || results.length === 0) {
        return { value: toBlock(others, parameters), done };
      } else offset += size;
      // The next answer would be newer than the rows that it is compared with.
      if (rows.areOutdated()) return { value: toBlock<K, D>([], parameters), done: false };
    }
  };
  return { next };
}

/**
 * Gives what follows the rows of a collection when the iteration that they came from can't go on. One request is enough:
 * where it has to bring all rows before the next ones, too, further blocks are as large.
 */
export function iterateAnew<K, D>(
  provider: DataProvider<K, D>,
  rows: FetchedRows<K>,
  parameters: FetchListParameters<D>,
): FetchListIterator<K, D> {
  const { size = DEFAULT_SIZE } = parameters;
  return (
    iterateBehind(provider, rows, parameters) ??
    iterateOverOthers(
      () => provider.fetchFirst({ ...parameters, size: rows.countFetched() + size }),
      (key) => rows.hasFetched(key),
      () => rows.areOutdated(),
    )
  );
}
