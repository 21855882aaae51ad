import {
  type DataProvider,
  type FetchListIterator,
  type FetchListParameters,
  toBlock,
} from 'zqs/zqdataprovider';

/** The rows that a table has read so far. */
export interface FetchedRows {
  readonly fetchedCount: number;
  /** Whether the table still has to take in what has become of them. */
  readonly areOutdated: boolean;
  hasFetched(key: unknown): boolean;
  /** Whether it has been told that a row leaves its place. */
  isLeaving(key: unknown): boolean;
}

/**
 * Gives what follows the rows of a table, in blocks of a size, without reading those before them. Nothing where the
 * provider would have to read them all the same, or tells only of rows that an iteration has given.
 */
export function iterateBehind(
  provider: DataProvider,
  rows: FetchedRows,
  parameters: FetchListParameters & { size: number },
): FetchListIterator | undefined {
  if (provider.getCapability?.('fetchByOffset')?.implementation !== 'randomAccess') return undefined;
  if (provider.getCapability('eventFiltering')?.type === 'iterator') return undefined;
  const { size } = parameters;
  const next = async () => {
    // A row that was fetched before shows that none is left out: some may have gone without anybody being told.
    let offset = Math.max(rows.fetchedCount - 1, 0);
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
      if (rows.areOutdated) return { value: toBlock([], parameters), done: false };
    }
  };
  return { next };
}
