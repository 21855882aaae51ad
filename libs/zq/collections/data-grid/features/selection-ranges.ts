import { KeyUtils } from 'zqs/zqcore-base';
import type { GridAxis, GridIndexes } from 'zqs/zqgriddatasource';
import type { SelectionRange } from '../element/grid-options';

/** Infinity stands for the last row or column, however many there are. */
export type Side = [first: number, last: number];

/** The rows and columns of a range. */
export interface Rectangle {
  rows: Side;
  columns: Side;
}

export const ALL: Side = [0, Number.POSITIVE_INFINITY];

export const isAll = ([first, last]: Side) => first === 0 && !Number.isFinite(last);

export const getStart = ({ rows, columns }: Rectangle): GridIndexes => ({ row: rows[0], column: columns[0] });

const toEnd = (index: number | undefined, fallback: number) =>
  index === undefined ? fallback : index < 0 ? Number.POSITIVE_INFINITY : index;

/** Ranges of whole rows have no columns. */
export function toRectangle({ startIndex, endIndex = startIndex }: SelectionRange): Rectangle {
  const { row = 0, column } = startIndex;
  const lastColumn = column === undefined ? Number.POSITIVE_INFINITY : toEnd(endIndex.column, column);
  return { rows: [row, toEnd(endIndex.row, row)], columns: [column ?? 0, lastColumn] };
}

const toIndex = (end: number) => (Number.isFinite(end) ? end : -1);

/** @param isRowMode whether whole rows are selected, which then have no columns */
export function toRange({ rows, columns }: Rectangle, isRowMode: boolean): SelectionRange {
  return {
    startIndex: isRowMode ? { row: rows[0] } : { row: rows[0], column: columns[0] },
    endIndex: isRowMode ? { row: toIndex(rows[1]) } : { row: toIndex(rows[1]), column: toIndex(columns[1]) },
  };
}

/** Of whole rows or columns, the first cells. */
export function toFirstCells({ rows, columns }: Rectangle): Rectangle {
  const getFirst = (side: Side): Side => (isAll(side) ? [0, 0] : side);
  return { rows: getFirst(rows), columns: getFirst(columns) };
}

export function span(place: GridIndexes, other: GridIndexes): Rectangle {
  const toSides = ({ row, column }: GridIndexes): Rectangle => ({
    rows: [row, row],
    columns: [column, column],
  });
  return unite(toSides(place), toSides(other));
}

/** What holds both of them. */
export function unite(one: Rectangle, other: Rectangle): Rectangle {
  const uniteSides = (side: Side, second: Side): Side => [
    Math.min(side[0], second[0]),
    Math.max(side[1], second[1]),
  ];
  return { rows: uniteSides(one.rows, other.rows), columns: uniteSides(one.columns, other.columns) };
}

const isWithin = ([first, last]: Side, index: number) => index >= first && index <= last;

export function isInside({ rows, columns }: Rectangle, { row, column }: GridIndexes): boolean {
  return isWithin(rows, row) && isWithin(columns, column);
}

export function covers(outer: Rectangle, inner: Rectangle): boolean {
  return (['rows', 'columns'] as const).every(
    (side) => outer[side][0] <= inner[side][0] && outer[side][1] >= inner[side][1],
  );
}

function doOverlap(one: Rectangle, other: Rectangle): boolean {
  return (['rows', 'columns'] as const).every(
    (side) => one[side][0] <= other[side][1] && other[side][0] <= one[side][1],
  );
}

/** What is left of a rectangle without another one: up to four pieces. */
export function cut(one: Rectangle, hole: Rectangle): Rectangle[] {
  if (!doOverlap(one, hole)) return [one];
  const { rows, columns } = one;
  const middle: [number, number] = [Math.max(rows[0], hole.rows[0]), Math.min(rows[1], hole.rows[1])];
  const pieces: Rectangle[] = [
    { rows: [rows[0], hole.rows[0] - 1], columns },
    { rows: middle, columns: [columns[0], hole.columns[0] - 1] },
    { rows: middle, columns: [hole.columns[1] + 1, columns[1]] },
    { rows: [hole.rows[1] + 1, rows[1]], columns },
  ];
  // Nothing lies behind the last row or column, however many there are.
  const hasLength = ([first, last]: Side) => first <= last && Number.isFinite(first);
  return pieces.filter((piece) => hasLength(piece.rows) && hasLength(piece.columns));
}

/** Whether two selections mark the same cells in the same pieces, in whatever order. */
export function areSame(ranges: SelectionRange[], others: SelectionRange[]): boolean {
  return (
    ranges.length === others.length &&
    ranges.every((range) => others.some((other) => KeyUtils.equals(toRectangle(range), toRectangle(other))))
  );
}

/**
 * Keeps a place on the same cell when a row or column comes or goes.
 * @param isEnd whether the cell before takes over when its own has gone, and not the next one
 */
export function followPlace(
  place: GridIndexes,
  axis: GridAxis,
  operation: 'insert' | 'delete',
  index: number,
  isEnd: boolean,
): GridIndexes {
  const own = place[axis];
  if (operation === 'insert') return index > own ? place : { ...place, [axis]: own + 1 };
  return index < own || (isEnd && index === own) ? { ...place, [axis]: own - 1 } : place;
}

/** The same for a rectangle, which ends before the cell that comes next when its last one has gone. */
export function followRectangle(
  rectangle: Rectangle,
  axis: GridAxis,
  operation: 'insert' | 'delete',
  index: number,
  isEnd: boolean,
): Rectangle {
  const side = axis === 'row' ? 'rows' : 'columns';
  const [first, last] = rectangle[side];
  if (isAll(rectangle[side])) return rectangle;
  const move = (place: number, isLast: boolean) =>
    followPlace({ row: place, column: place }, axis, operation, index, isLast)[axis];
  const isLong = last > first;
  return { ...rectangle, [side]: [move(first, isEnd && !isLong), move(last, isEnd || isLong)] };
}

/** Keeps ranges on the same cells when a row or column comes or goes. One that has lost its last is left out. */
export function follow(
  ranges: SelectionRange[],
  axis: GridAxis,
  operation: 'insert' | 'delete',
  index: number,
): SelectionRange[] {
  return ranges.flatMap((range) => {
    const { startIndex, endIndex = startIndex, startKey, endKey } = range;
    const [start, end] = [startIndex[axis], endIndex[axis]];
    const isWhole = start === undefined || (start === 0 && end === -1);
    if (isWhole || end === undefined) return range;
    const isInsert = operation === 'insert';
    const change = isInsert ? 1 : -1;
    const hasEnd = end >= 0;
    if (hasEnd && index > end) return range;
    if (!isInsert && start === end && index === start) return [];
    const isBefore = isInsert ? index <= start : index < start;
    const newEnd = hasEnd ? end + change : end;
    // The key of an end that has gone is no longer true. The grid looks for the new one.
    const lostStart = !isInsert && index === start;
    const lostEnd = !isInsert && index === end;
    return {
      startIndex: { ...startIndex, [axis]: isBefore ? start + change : start },
      endIndex: { ...endIndex, [axis]: newEnd },
      ...(startKey && { startKey: lostStart ? { ...startKey, [axis]: undefined } : startKey }),
      ...(endKey && { endKey: lostEnd ? { ...endKey, [axis]: undefined } : endKey }),
    };
  });
}
