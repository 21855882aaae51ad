/** The rows that a collection gets from its owner, and what can be told from them. */
import { clamp, KeyUtils } from 'zqs/zqcore-base';
import type { SelectionRange } from '../selection/use-selection';

export interface ItemMetadata<K> {
  key: K;
  /** Whether the item is offered as a suggestion. Only those count that stand before all others. */
  suggestion?: boolean;
}

export interface Item<K = unknown, D = unknown> {
  data: D;
  metadata: ItemMetadata<K>;
}

/** The part of a collection that its owner has loaded. */
export interface DataState<K = unknown, D = unknown> {
  /** The place of the first item held in the whole collection. */
  offset: number;
  data: readonly Item<K, D>[];
  /** How many items the whole collection has. */
  totalSize: number;
  /** With "atLeast" there may be more than `totalSize`. */
  sizePrecision?: 'exact' | 'atLeast';
}

/** A stretch of the whole collection. */
export interface Range {
  offset: number;
  count: number;
}

export interface Gridlines {
  /** Lines between the rows. */
  item?: 'visible' | 'hidden';
  /** A line above the first row. */
  top?: 'visible' | 'hidden';
  /** A line below the last row, where there are lines between the rows. */
  bottom?: 'visible' | 'hidden';
}

export function isDataStateValid(dataState?: DataState | null): boolean {
  return Boolean(dataState?.data) && dataState!.offset >= 0 && dataState!.totalSize >= 0;
}

export function getItem<K, D>(dataState: DataState<K, D> | null, index: number): Item<K, D> | undefined {
  return dataState?.data[index - dataState.offset];
}

/**
 * The place of a key in the whole collection; -1 for a key that isn't held.
 * @param hint where it was last, so that the search is short in a collection of any size
 */
export function findIndex<K>(dataState: DataState<K> | null, key: K, hint = 0): number {
  if (!dataState) return -1;
  const { data, offset } = dataState;
  const has = (place: number) => place in data && KeyUtils.equals(data[place].metadata.key, key);
  const start = clamp(hint - offset, 0, data.length);
  for (let distance = 0; distance <= Math.max(start, data.length - start); distance++) {
    if (has(start + distance)) return offset + start + distance;
    if (has(start - distance)) return offset + start - distance;
  }
  return -1;
}

/** Fits a data state to a range that begins later. */
export function adjustDataState<K, D>(dataState: DataState<K, D>, range?: Range | null): DataState<K, D> {
  if (!range) return dataState;
  const offset = Math.min(range.offset, dataState.offset + dataState.totalSize);
  const difference = offset - dataState.offset;
  if (difference <= 0) return dataState;
  return { ...dataState, offset, data: dataState.data.slice(difference, difference + range.count) };
}

/**
 * The keys from one end of a selection to the other, whichever comes first; or the range that must be loaded to tell.
 */
export function handleSelectionRange<K>(
  { value: { start, end } }: { value: SelectionRange<K> },
  dataState: DataState<K>,
): K[] | Range {
  const keys = dataState.data.map(({ metadata }) => metadata.key);
  const places = [start, end].map((key) => keys.findIndex((held) => KeyUtils.equals(held, key)));
  const [first, last] = places.sort((a, b) => a - b);
  return first === -1 ? { offset: 0, count: dataState.totalSize } : keys.slice(first, last + 1);
}

/** Which rows are suggestions, by their keys, and which is the last. Nothing when there are none. */
export function findSuggestions<K>({ data }: DataState<K>): Map<K, true | 'end'> | undefined {
  const firstOther = data.findIndex(({ metadata }) => !metadata.suggestion);
  const suggested = firstOther === -1 ? data : data.slice(0, firstOther);
  if (suggested.length === 0) return undefined;
  return new Map(
    suggested.map(({ metadata }, index) => [metadata.key, index < suggested.length - 1 || 'end']),
  );
}

/** Whether there is a line below a row. */
export function showGridline(
  index: number,
  gridlines: Gridlines | undefined,
  dataState: Pick<DataState, 'totalSize'> | null,
): boolean {
  const isLast = index + 1 === dataState?.totalSize;
  return gridlines?.item === 'visible' && (!isLast || gridlines.bottom === 'visible');
}
