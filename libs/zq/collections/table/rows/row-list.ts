import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import ZqMap from 'zqs/zqmap';
import { RowBodies } from './row-bodies';
import type { RowBody } from './row-body';

type RowElement = HTMLTableRowElement;

/** A row that is in the table. */
export class TableRow<K = unknown, D = unknown> implements KeyedItem<K, D> {
  readonly key: K;
  data: D;
  metadata: KeyedItem<K, D>['metadata'];
  /** Its element, unless it is far from what can be seen. Whoever goes over all rows asks for this one. */
  made?: RowElement;
  /** The fields as the row shows them, since applications may change their records in place. */
  shown?: object;
  /** Whether it stays in sight. Then it always has an element. */
  isSticky = false;
  /** What the row is in, while it is in the table. */
  body?: RowBody;

  /** @param makeElement gives a row its element, and those around it theirs */
  constructor(
    { key, data, metadata }: KeyedItem<K, D>,
    private readonly makeElement: (row: TableRow) => RowElement,
  ) {
    this.key = key;
    this.data = data;
    this.metadata = metadata;
  }

  /** Whoever asks for it gets one, however far away the row is. */
  get element(): RowElement {
    return this.made ?? this.makeElement(this as TableRow);
  }
}

/** The rows of a table in their order. None is ever searched for in the page. */
export class RowList {
  /** What the rows are in. */
  readonly bodies = new RowBodies();
  /** Counts what happens to the rows: they come, go, move and get other data. */
  changeCount = 0;
  /** How many rows stand before those that come next. Behind them may be rows that only events have told of. */
  #frontier = 0;
  readonly #byKey = new ZqMap<unknown, TableRow>();
  readonly #byElement = new WeakMap<Element, TableRow>();

  get size(): number {
    return this.#byKey.size;
  }

  /** How many rows were fetched. Others may stand behind them. */
  get fetchedCount(): number {
    return this.#frontier;
  }

  *[Symbol.iterator](): Generator<TableRow, void> {
    for (const { rows } of this.bodies.all) yield* rows;
  }

  /** The rows that have an element. */
  *made(): Generator<TableRow & { made: RowElement }, void> {
    for (const { rows, missing } of this.bodies.all) {
      if (missing === rows.length) continue;
      for (const row of rows) if (row.made) yield row as TableRow & { made: RowElement };
    }
  }

  at(index: number): TableRow | undefined {
    return this.bodies.at(index);
  }

  get(key: unknown): TableRow | undefined {
    return this.#byKey.get(key);
  }

  has(key: unknown): boolean {
    return this.#byKey.has(key);
  }

  /** Whether the row was fetched, and not only told of by an event. */
  hasFetched(key: unknown): boolean {
    const index = this.indexOf(this.get(key));
    return index >= 0 && index < this.#frontier;
  }

  /** -1 for a row that has gone. */
  indexOf(row: TableRow | undefined): number {
    return row ? this.bodies.indexOf(row) : -1;
  }

  /** Where the row with a key is now, or the place that it had, for one that has gone. */
  findPlace(key: unknown, old: number): number {
    const index = this.indexOf(this.get(key));
    return index < 0 ? old : index;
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

  /**
   * Puts in a new row, or takes one to another place.
   * @param wasFetched whether the row has only been taken out for the moment, and stood among those that were fetched
   */
  place(row: TableRow, index: number, wasFetched = false): void {
    const old = this.indexOf(row);
    if (old === index) return;
    this.changeCount++;
    this.bodies.lift(row);
    if (old >= 0 && old < this.#frontier) this.#frontier--;
    this.bodies.insert(row, index);
    if (index < this.#frontier || (wasFetched && index === this.#frontier)) this.#frontier++;
    this.#byKey.set(row.key, row);
  }

  /**
   * To be called before rows are placed one behind the other. When they are in another order by now, those without an
   * element leave their places first: then nobody has to count the rows anew for each of them.
   */
  loosen(rows: readonly TableRow[]): void {
    let last = -1;
    const isInOrder = rows.every((row) => {
      const previous = last;
      last = this.indexOf(row);
      return last > previous;
    });
    if (isInOrder) return;
    this.#frontier -= this.bodies.remove(new Set(rows.filter(({ made }) => !made)), this.#frontier);
  }

  /** Notes whether a row stays in sight. Its place remains the same. */
  setSticky(row: TableRow, isSticky: boolean): void {
    if (row.isSticky === isSticky) return;
    const index = this.indexOf(row);
    this.bodies.lift(row);
    row.isSticky = isSticky;
    this.bodies.insert(row, index);
    this.bodies.makeRoom();
  }

  /** Begins to fetch behind a row, or with the first one. */
  goOnBehind(index: number): void {
    this.#frontier = index + 1;
  }

  /** Notes that a row has got an element, or another one. */
  setElement(row: TableRow, element: RowElement): void {
    row.made = element;
    this.#byElement.set(element, row);
  }

  /** The elements of the rows stay in the page until they are placed again, or taken out. */
  remove(rows: ReadonlySet<TableRow>): void {
    if (rows.size === 0) return;
    this.changeCount++;
    this.#frontier -= this.bodies.remove(rows, this.#frontier);
    for (const row of rows) this.#byKey.delete(row.key);
  }
}
