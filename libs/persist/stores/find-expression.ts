import { isSafePath, type PlainRecord } from 'zqs/zqcore-base';
import { compile, type Selector } from 'zqs/zqrowselector';
import { LOOSE_EQUALITY } from './loose-equality';
import type { StoreRow } from './store';

/** A path into rows for ascending order, or a record of one path with "asc" or "desc". */
export type SortCriterion = string | Record<string, string>;

/** Which rows of a store somebody wants, what of them, and in which order. */
export interface FindExpression {
  selector?: Selector;
  /** Paths into rows, such as "key" and "metadata.url". Without them each result is the row's value. */
  fields?: string[];
  sort?: SortCriterion[];
}

export const walk = (row: unknown, path: string): unknown =>
  path.split('.').reduce<unknown>((value, name) => (value as PlainRecord | null | undefined)?.[name], row);

/** Makes a test once for all the rows that it will see. */
export const compileSelector = (selector: Selector | undefined) => compile(selector, LOOSE_EQUALITY);

/** Whether a row meets a selector. */
export function satisfy(selector: Selector | undefined, row: unknown): boolean {
  return compileSelector(selector)(row);
}

function readCriterion(criterion: SortCriterion): { path: string; factor: number } {
  if (typeof criterion === 'string') return { path: criterion, factor: 1 };
  if (criterion == null || typeof criterion !== 'object') throw new Error('invalid sort criteria.');
  const [entry, ...others] = Object.entries(criterion);
  if (!entry || others.length > 0) throw new Error('invalid sort criteria');
  return { path: entry[0], factor: entry[1].toLowerCase() === 'asc' ? 1 : -1 };
}

/** Texts in the order of their code units, whatever the language: what is sorted must sort alike everywhere. */
function compareValues(value1: unknown, value2: unknown): number {
  if (LOOSE_EQUALITY.isSame(value1, value2)) return 0;
  if (value1 == null || value2 == null) return value1 == null ? -1 : 1;
  return value1 < value2 ? -1 : 1;
}

/** Gives the rows in order. Those without a value come first. */
export function sortRows<R>(rows: R[], sort: SortCriterion[] = []): R[] {
  const criteria = sort.map(readCriterion);
  if (criteria.length === 0) return rows;
  return rows.toSorted((row1, row2) => {
    for (const { path, factor } of criteria) {
      const order = compareValues(walk(row1, path), walk(row2, path));
      if (order !== 0) return order * factor;
    }
    return 0;
  });
}

/** Gives a record of the fields alone, or without fields the row's value. */
export function assembleObject(row: Partial<StoreRow>, fields?: string[]): unknown {
  if (!fields?.length) return row.value;
  const result: PlainRecord = {};
  for (const path of fields) {
    const names = path.split('.');
    if (!isSafePath(names)) continue;
    const last = names.pop()!;
    let [source, target] = [row as PlainRecord, result];
    for (const name of names) {
      target[name] ??= {};
      [source, target] = [source[name] as PlainRecord, target[name] as PlainRecord];
    }
    target[last] = source[last];
  }
  return result;
}

/** Runs a whole expression over rows that are at hand. */
export function findRows<T>(rows: StoreRow[], { selector, fields, sort }: FindExpression): T[] {
  const matches = rows.filter(compileSelector(selector));
  return sortRows(matches, sort).map((row) => assembleObject(row, fields) as T);
}
