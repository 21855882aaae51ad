import { KeyUtils } from 'zqs/zqcore-base';
import ZqMap from 'zqs/zqmap';
import type {
  DataProviderAddOperationEventDetail,
  DataProviderOperationEventDetail,
} from '../contract/data-provider';

/**
 * These find the rows of an event in a list of keys, which has holes where rows were skipped, and change the list with
 * them. Null says that the positions can't be told.
 */

/** Up to so many keys are searched for one by one. For more, an index of the list is made. */
const FEW = 8;

/** Notes the keys of rows that were read. Holes are written out, since engines are slow with lists that lack members. */
export function noteRows<K>(keyList: K[], offset: number, keys: K[]): void {
  while (keyList.length < offset) keyList.push(undefined as K);
  for (const [i, key] of keys.entries()) keyList[offset + i] = key;
}

/** The rows of an event in its order; undefined for those that neither the list nor the event knows. */
export function locateRows<K>(
  keyList: K[],
  { keys, indexes }: DataProviderOperationEventDetail<K>,
): (number | undefined)[] {
  const find = makeSearch(keyList, keys.size);
  return [...keys].map((key, i) => {
    const row = indexes?.[i];
    return row !== undefined && KeyUtils.equals(keyList[row], key) ? row : (find(key) ?? row);
  });
}

/** Rows that nobody has read yet are left out. */
export function findRows<K>(keyList: K[], detail: DataProviderOperationEventDetail<K>): number[] | null {
  const rows = locateRows(keyList, detail);
  const known = rows.filter((row) => row !== undefined);
  return known.length < rows.length && keyList.includes(undefined as K) ? null : known;
}

/** A row that isn't known may just be on its way to the reader, so that nobody knows what its removal moves. */
export function removeRows<K>(keyList: K[], detail: DataProviderOperationEventDetail<K>): number[] | null {
  const rows = locateRows(keyList, detail);
  if (rows.includes(undefined)) return null;
  const ascending = (rows as number[]).toSorted((a, b) => a - b);
  for (const [start, end] of divideRows(ascending).reverse()) keyList.splice(ascending[start], end - start);
  return rows as number[];
}

export function addRows<K>(
  keyList: K[],
  { keys, indexes, addBeforeKeys }: DataProviderAddOperationEventDetail<K>,
): number[] | null {
  const added = [...keys];
  const find = makeSearch(keyList, added.length);
  // A known row that comes anew was read before the others made room for it.
  if (added.some((key) => find(key) !== undefined)) return null;
  const rows = indexes ?? placeBefore(keyList, added, addBeforeKeys ?? []);
  if (!rows) return null;
  for (const [start, end] of divideRows(rows)) {
    if (rows[start] <= keyList.length) insertAll(keyList, rows[start], added.slice(start, end));
  }
  return rows;
}

/** Finds where rows go that an event puts before others, which it may have brought itself. */
function placeBefore<K>(keyList: K[], added: K[], followers: (K | null)[]): number[] | null {
  const list = [...keyList];
  const rows: number[] = [];
  for (const [i, key] of added.entries()) {
    const follower = followers[i];
    if (follower == null) return null;
    const isNext = i > 0 && KeyUtils.equals(follower, followers[i - 1]);
    const row = isNext ? rows[i - 1] + 1 : makeSearch(list, 1)(follower);
    if (row === undefined) return null;
    list.splice(row, 0, key);
    rows.push(row);
  }
  return rows;
}

/** The stretches of a list whose rows stand one behind the other, as places in the list. */
export function divideRows(rows: number[]): [start: number, end: number][] {
  const stretches: [number, number][] = [];
  for (let start = 0; start < rows.length; ) {
    let end = start + 1;
    while (rows[end] === rows[end - 1] + 1) end++;
    stretches.push([start, end]);
    start = end;
  }
  return stretches;
}

/** Also for more members than a call can pass on. */
export function insertAll<T>(list: T[], index: number, members: T[]): void {
  const rest = list.splice(index);
  for (const member of members) list.push(member);
  for (const member of rest) list.push(member);
}

/** Gives a search in the list as it is. */
function makeSearch<K>(keyList: K[], count: number): (key: K) => number | undefined {
  if (count <= FEW) {
    return (key) => {
      const row = key == null ? -1 : keyList.findIndex((known) => KeyUtils.equals(known, key));
      return row < 0 ? undefined : row;
    };
  }
  const rows = new ZqMap<K, number>();
  for (const [row, key] of keyList.entries()) if (key != null && !rows.has(key)) rows.set(key, row);
  return (key) => rows.get(key);
}
