import { findFirst, KeyUtils } from 'zqs/zqcore-base';
import type { RowKeys } from './row-keys';
import type { TableRow } from './table-data-source';

/** A row of a source's own, so that what a page writes into it doesn't reach the application's record. */
export interface StoredRow<D> {
  data: D;
  /** The application's record. */
  original: D;
}

export function storeRow<D>(original: D): StoredRow<D> {
  return { original, data: original == null ? original : ({ ...original } as D) };
}

/** The rows of a source in its current order. */
export class RowStore<K, D> {
  #rows: StoredRow<D>[];

  constructor(
    rows: Iterable<D>,
    readonly keys: RowKeys,
  ) {
    this.#rows = Array.from(rows, storeRow);
    keys.learn(this.#rows[0]?.data);
  }

  get length(): number {
    return this.#rows.length;
  }

  get data(): D[] {
    return this.#rows.map(({ data }) => data);
  }

  get indexes(): number[] {
    return this.#rows.map((_, index) => index);
  }

  at(index: number): TableRow<K, D> | null {
    const row = this.#rows[index];
    return row ? { data: row.data, key: this.keys.read(row.data) as K, index } : null;
  }

  find(key: unknown): TableRow<K, D> | null {
    const index = this.#rows.findIndex(
      ({ data }) => data != null && KeyUtils.equals(this.keys.read(data), key),
    );
    return this.at(index);
  }

  /** The rows that were copied from records, of each as many as it is given times. */
  findCopies(originals: D[]): { row: StoredRow<D>; index: number }[] {
    const wanted = new Map<D, number>();
    for (const original of originals) wanted.set(original, (wanted.get(original) ?? 0) + 1);
    return this.#rows.flatMap((row, index) => {
      const count = wanted.get(row.original) ?? 0;
      if (count > 0) wanted.set(row.original, count - 1);
      return count > 0 ? { row, index } : [];
    });
  }

  /** Where rows stand now, the first one first. */
  locate(rows: ReadonlySet<StoredRow<D>>): TableRow<K, D>[] {
    return this.#rows.flatMap((row, index) => (rows.has(row) ? (this.at(index) as TableRow<K, D>) : []));
  }

  insert(index: number, row: StoredRow<D>): void {
    this.#rows.splice(index, 0, row);
  }

  remove(index: number): StoredRow<D> {
    return this.#rows.splice(index, 1)[0];
  }

  /** Where a row belongs in an order that the others are in; behind its equals. */
  findPlace(data: D, compare: (row1: D, row2: D) => number): number {
    return findFirst(this.#rows, (row) => compare(row.data, data) > 0);
  }

  /** Changes nothing when the comparison fails. */
  sort(compare: (row1: D, row2: D) => number): void {
    this.#rows = this.#rows.toSorted((row1, row2) => compare(row1.data, row2.data));
  }
}
