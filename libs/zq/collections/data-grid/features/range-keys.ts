import { KeyUtils } from 'zqs/zqcore-base';
import type { GridIndexes } from 'zqs/zqgriddatasource';
import type { SelectionRange } from '../element/grid-options';
import type { LumoDataGrid } from '../engine/data-grid-engine';
import { findIndexes, findKeys } from '../engine/scrolling';
import { covers } from '../engine/spans';

/** Gives a range the keys of its corners. */
export async function complete(grid: LumoDataGrid, range: SelectionRange): Promise<SelectionRange> {
  return addKnownKeys(grid, range) ?? addKeys(grid, range);
}

/** The same at once; null when the data has to be asked. */
export function addKnownKeys(grid: LumoDataGrid, range: SelectionRange): SelectionRange | null {
  const { startIndex, endIndex = startIndex, startKey, endKey } = range;
  const isComplete = [startKey, endKey].every((keys) => keys && !Object.values(keys).includes(undefined));
  if (isComplete) return range;
  const loaded = grid.getLoaded();
  const isKnown = [startIndex, endIndex].every(({ row = -1, column = -1 }) =>
    [
      { index: row, all: loaded.row },
      { index: column, all: loaded.column },
    ].every(({ index, all }) => index < 0 || covers(all, { start: index, end: index + 1 })),
  );
  if (!isKnown) return null;
  const { cells } = grid;
  const read = ({ row, column }: Partial<GridIndexes>) => ({
    ...(row !== undefined && { row: cells.getRow(row)?.key ?? null }),
    ...(column !== undefined && { column: cells.getColumn(column)?.key ?? null }),
  });
  return { startIndex, endIndex, startKey: read(startIndex), endKey: read(endIndex) };
}

/** The same by the data. */
export async function addKeys(
  grid: LumoDataGrid,
  { startIndex, endIndex = startIndex }: SelectionRange,
): Promise<SelectionRange> {
  const read = async (indexes: Partial<GridIndexes>) => {
    const { row, column } = await findKeys(grid, indexes);
    return { row, ...(indexes.column !== undefined && { column }) };
  };
  const [startKey, endKey] = await Promise.all([read(startIndex), read(endIndex)]);
  return { startIndex, endIndex, startKey, endKey };
}

/** The range where its rows stand by now; null when they don't stand together as before. */
export async function findMoved(
  grid: LumoDataGrid,
  { startIndex, endIndex = startIndex, startKey, endKey }: SelectionRange,
): Promise<SelectionRange | null> {
  const { row: first = 0 } = startIndex;
  const { row: last = first } = endIndex;
  const range = { startIndex, endIndex, startKey, endKey };
  if (last < 0) return range;
  const find = async (row: unknown) => (await findIndexes(grid, { row: row ?? null, column: null })).row;
  const [start, end] = await Promise.all([find(startKey?.row), find(endKey?.row)]);
  if (start < 0 || end - start !== last - first) return null;
  return { ...range, startIndex: { ...startIndex, row: start }, endIndex: { ...endIndex, row: end } };
}

/**
 * Whether the ends of a range are still the rows that its keys name. Whole columns are always right. Sources can tell
 * which row stands at a place, but often not where a row stands.
 */
export async function isInPlace(
  grid: LumoDataGrid,
  { startIndex, endIndex = startIndex, startKey, endKey }: SelectionRange,
): Promise<boolean> {
  const isWholeColumn = startIndex.row === 0 && endIndex.row === -1;
  if (isWholeColumn || startKey?.row == null) return isWholeColumn;
  const isAt = async (row: number | undefined, key: unknown) =>
    key == null || KeyUtils.equals((await findKeys(grid, { row })).row, key);
  return (await isAt(startIndex.row, startKey.row)) && isAt(endIndex.row, endKey?.row);
}
