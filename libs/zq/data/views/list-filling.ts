import { catchUp } from './flat-mutations';
import type { FlatRow, RowSource } from './flat-row';
import type { FlatRows } from './flat-rows';
import type { FetchedRows } from './level-reader';

/**
 * Does something with a list as soon as it has a number of rows, or all. While rows are on their way, others use and
 * change the list.
 * @param getCount is asked anew whenever the list has changed, or rows have come that were fetched for this
 * @param size how many rows to fetch at least, if any are missing; -1 for all
 * @param followChange gets rows that have come late or changed, below which others may have to be shown
 */
export async function runWhenFilled<K, D, T>(
  list: FlatRows<K, D>,
  source: RowSource<K, D>,
  getCount: (hasFetched: boolean) => number,
  size: number,
  work: () => T,
  followChange: (rows: FlatRow<K, D>[]) => void = () => {},
): Promise<T> {
  let rows: FetchedRows<K, D> | undefined;
  for (;;) {
    const step = await list.queue.run(() => {
      const count = getCount(rows !== undefined);
      if (rows) followChange(takeIn(list, source, count, rows));
      if (list.fill(count)) return { result: work() };
      // What the list takes in during a fetch is brought into the fetched rows, too.
      if (list.isBehind) return { fetched: undefined };
      return { fetched: list.fetch(size < 0 ? size : Math.max(size, count - list.length)) };
    });
    if ('result' in step) return step.result as T;
    rows = await step.fetched;
  }
}

function takeIn<K, D>(
  list: FlatRows<K, D>,
  source: RowSource<K, D>,
  count: number,
  rows: FetchedRows<K, D>,
): FlatRow<K, D>[] {
  const { length } = list;
  const parent = list.accept(rows);
  list.fill(count);
  if (parent === undefined || rows.missedChanges.length === 0) return [];
  // Nobody has been given the new rows yet, so nobody has to hear of it.
  const newRows = list.slice(length, list.length);
  return catchUp(list, source, [parent], newRows, rows.missedChanges).flatMap((change) => change.rows);
}
