import { KeyUtils } from 'zqs/zqcore-base';
import type {
  DataProviderAddOperationEventDetail,
  DataProviderOperationEventDetail,
} from '../contract/data-provider';

/**
 * These find the rows of an event in a list of keys, which has holes where rows were skipped, and change the list with
 * them. Null says that the positions can't be told.
 */

/** Notes the keys of rows that were read. Holes are written out, since engines are slow with lists that lack members. */
export function noteRows<K>(keyList: K[], offset: number, keys: K[]): void {
  while (keyList.length < offset) keyList.push(undefined as K);
  for (const [i, key] of keys.entries()) keyList[offset + i] = key;
}

export function findRows<K>(
  keyList: K[],
  { keys, indexes }: DataProviderOperationEventDetail<K>,
): number[] | null {
  const rows = [...keys].map((key, i) => findRow(keyList, key, indexes?.[i]) ?? indexes?.[i]);
  const hasHoles = keyList.includes(undefined as K);
  return hasHoles && rows.includes(undefined) ? null : rows.filter((row) => row !== undefined);
}

export function removeRows<K>(keyList: K[], detail: DataProviderOperationEventDetail<K>): number[] | null {
  const rows = findRows(keyList, detail);
  for (const row of rows?.toSorted((a, b) => b - a) ?? []) keyList.splice(row, 1);
  return rows;
}

export function addRows<K>(
  keyList: K[],
  { keys, indexes, addBeforeKeys }: DataProviderAddOperationEventDetail<K>,
): number[] | null {
  const rows: number[] = [];
  for (const [i, key] of [...keys].entries()) {
    const row = indexes?.[i] ?? findRow(keyList, addBeforeKeys?.[i]);
    // A known row that comes anew was read before the others made room for it.
    if (row === undefined || findRow(keyList, key) !== undefined) return null;
    if (row <= keyList.length) keyList.splice(row, 0, key);
    rows.push(row);
  }
  return rows;
}

function findRow<K>(keyList: K[], key: K | null | undefined, likelyRow = -1): number | undefined {
  if (key == null) return undefined;
  if (KeyUtils.equals(keyList[likelyRow], key)) return likelyRow;
  const row = keyList.findIndex((known) => KeyUtils.equals(known, key));
  return row < 0 ? undefined : row;
}
