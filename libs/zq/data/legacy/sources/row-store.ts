import { KeyUtils } from 'zqs/zqcore-base';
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

  /** The row that was copied from a record. */
  findCopy(original: D): StoredRow<D> | undefined {
    return this.#rows.find((row) => row.original === original);
  }

  indexOf(row: StoredRow<D>): number {
    return this.#rows.indexOf(row);
  }

  insert(index: number, row: StoredRow<D>): void {
    this.#rows.splice(index, 0, row);
  }

  remove(index: number): StoredRow<D> {
    return this.#rows.splice(index, 1)[0];
  }

  /** Where a row belongs in an order that the others are in; behind its equals. */
  findPlace(data: D, compare: (row1: D, row2: D) => number): number {
    const index = this.#rows.findIndex((row) => compare(row.data, data) > 0);
    return index < 0 ? this.length : index;
  }

  /** Changes nothing when the comparison fails. */
  sort(compare: (row1: D, row2: D) => number): void {
    this.#rows = this.#rows.toSorted((row1, row2) => compare(row1.data, row2.data));
  }
}
