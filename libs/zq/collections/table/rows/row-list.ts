import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import ZqMap from 'zqs/zqmap';

/** A row that is in the table. */
export interface TableRow<K = unknown, D = unknown> extends KeyedItem<K, D> {
  element: HTMLTableRowElement;
  /** The fields as the row shows them, since applications may change their records in place. */
  shown?: object;
}

/** The rows of a table in their order. None is ever searched for in the page. */
export class RowList {
  #rows: TableRow[] = [];
  /** How many rows stand before those that come next. Behind them may be rows that only events have told of. */
  #frontier = 0;
  readonly #byKey = new ZqMap<unknown, TableRow>();
  readonly #byElement = new WeakMap<Element, TableRow>();

  get size(): number {
    return this.#rows.length;
  }

  [Symbol.iterator](): Iterator<TableRow> {
    return this.#rows[Symbol.iterator]();
  }

  at(index: number): TableRow | undefined {
    return this.#rows[index];
  }

  get(key: unknown): TableRow | undefined {
    return this.#byKey.get(key);
  }

  has(key: unknown): boolean {
    return this.#byKey.has(key);
  }

  /** -1 for a row that has gone. */
  indexOf(row: TableRow | undefined): number {
    return row ? this.#rows.indexOf(row) : -1;
  }

  /** The row that a node is in, also through a table inside of it. */
  find(node: Node | null): TableRow | undefined {
    let element = node instanceof Element ? node : node?.parentElement;
    while (element) {
      const row = this.#byElement.get(element);
      if (row) return row;
      element = element.parentElement;
    }
    return undefined;
  }

  /** Puts in a new row, or takes one to another place. */
  place(row: TableRow, index: number): void {
    if (this.#rows[index] === row) return;
    const old = this.#byKey.get(row.key) === row ? this.#rows.indexOf(row) : -1;
    if (old >= 0) this.#rows.splice(old, 1);
    if (old >= 0 && old < this.#frontier) this.#frontier--;
    this.#rows.splice(index, 0, row);
    if (index < this.#frontier) this.#frontier++;
    this.#byKey.set(row.key, row);
    this.#byElement.set(row.element, row);
  }

  /** Where the next row goes that is fetched, whether or not an event has told of it before. */
  getNextPlace(key: unknown): number {
    const known = this.indexOf(this.get(key));
    return known >= 0 && known < this.#frontier ? this.#frontier - 1 : this.#frontier;
  }

  /** Begins to fetch behind a row, or with the first one. */
  goOnBehind(index: number): void {
    this.#frontier = index + 1;
  }

  /** Notes that a row has got another element. */
  setElement(row: TableRow, element: HTMLTableRowElement): void {
    row.element = element;
    this.#byElement.set(element, row);
  }

  remove(rows: ReadonlySet<TableRow>): void {
    if (rows.size === 0) return;
    const before = this.#rows.slice(0, this.#frontier).filter((row) => rows.has(row));
    this.#frontier -= before.length;
    this.#rows = this.#rows.filter((row) => !rows.has(row));
    for (const row of rows) this.#byKey.delete(row.key);
  }
}
