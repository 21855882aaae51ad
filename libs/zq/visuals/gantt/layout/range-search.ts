import { findFirst } from 'zqs/zqcore-base';

interface Spanned {
  overallStartTime: number;
  overallEndTime: number;
}

/** The rows that meet a part of the content, from the one that holds `yMin` to one that only begins at `yMax`. */
export function findRowIndRange(
  rows: readonly { y: number }[],
  yMin: number,
  yMax: number,
): { minRowInd: number; maxRowInd: number } {
  const behind = findFirst(rows, ({ y }) => y > yMin);
  const start = rows[Math.max(behind - 1, 0)]?.y;
  const minRowInd = findFirst(rows, ({ y }) => y >= start);
  const maxRowInd = findFirst(rows, ({ y }) => y > yMax) - 1;
  return { minRowInd, maxRowInd: rows.length > 0 ? Math.max(maxRowInd, minRowInd) : -1 };
}

/** For each task the latest end up to there, by which a search can leave out all that is over. */
export function getLatestEnds(tasks: readonly Spanned[]): number[] {
  let latest = Number.NEGATIVE_INFINITY;
  return tasks.map(({ overallEndTime }) => {
    latest = Math.max(latest, overallEndTime);
    return latest;
  });
}

/**
 * The tasks that meet a range of time, as they come.
 * @param tasks in the order of their starts
 * @param latestEnds of `getLatestEnds`
 */
export function findInRange<T extends Spanned>(
  tasks: readonly T[],
  latestEnds: readonly number[],
  start: number,
  end: number,
): T[] {
  const first = findFirst(latestEnds, (latestEnd) => latestEnd >= start);
  const behind = findFirst(tasks, ({ overallStartTime }) => overallStartTime > end);
  return tasks.slice(first, behind).filter(({ overallEndTime }) => overallEndTime >= start);
}
