import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import { IdleWork } from 'zqs/zqidlework';
import type { Table } from '../table';
import type { RowBody } from './row-body';
import { TableRow } from './row-list';

/** In shorter tables all rows have elements, so that the browser finds and prints them. */
const SHORT = 500;
/** Pixels of a row while none can be measured. */
const ROW_HEIGHT = 40;
/** Rows get their elements when they are nearer to what can be seen, in heights of that. */
const DISTANCE = 1;
/** Rows that are made at once while nobody sees them yet, since each time costs a layout. */
const PORTION = 10;
const MARGIN = `${DISTANCE * 100}% 0px`;

const getMissing = (bodies: Iterable<RowBody>) =>
  [...bodies].flatMap(({ rows }) => rows.filter(({ made }) => !made));

/** Gives rows their elements, those of a long table only once somebody may see them or asks for them. */
export class FarRows {
  readonly #bodies = new WeakMap<Element, RowBody>();
  /** Bodies with rows that people may see soon. */
  readonly #near = new Set<RowBody>();
  readonly #rendering = new IdleWork();
  #observer?: IntersectionObserver;
  #rowHeight?: number;

  constructor(private readonly table: Table) {}

  connect(): void {
    // Whatever scrolls the table, and also what scrolls around that.
    const margins = { rootMargin: MARGIN, scrollMargin: MARGIN };
    this.#observer = new IntersectionObserver((entries) => this.#follow(entries), margins);
  }

  disconnect(): void {
    this.#observer?.disconnect();
    this.#near.clear();
    this.#rendering.cancel();
  }

  /** Pixels that a row takes which nobody has seen: as many as others do. */
  getRowHeight(): number {
    this.#rowHeight ??= this.#measureRowHeight();
    return this.#rowHeight ?? ROW_HEIGHT;
  }

  /** In columns of other widths, texts take more lines or fewer. */
  forgetRowHeight(): void {
    this.#rowHeight = undefined;
  }

  /** A row that gets its element when it is needed. */
  create(item: KeyedItem): TableRow {
    const row = new TableRow(item, (wanted) => this.#makeAround(wanted));
    row.isSticky = this.table.askRow('rowSticky', item) === 'on';
    return row;
  }

  /** The rows without an element that need one now. */
  findNeeded(distance = DISTANCE): TableRow[] {
    const { rows, sight } = this.table;
    const far = rows.bodies.all.filter(({ missing }) => missing > 0);
    if (far.length === 0 || rows.size <= SHORT) return getMissing(far);
    this.getRowHeight();
    const others = far.filter((body) => !body.isSticky());
    return getMissing([...far.filter((body) => body.isSticky()), ...sight.findNear(others, distance)]);
  }

  makeRow(row: TableRow): void {
    const { rows, rendering } = this.table;
    const { body } = row;
    if (row.made || !body) return;
    rendering.make(row, rows.indexOf(row));
    body.show(row, body.rows.indexOf(row));
    body.missing--;
    body.makeRoom();
    if (body.missing > 0) return;
    this.#near.delete(body);
    this.#observer?.unobserve(body.element);
    rows.bodies.watch(body);
  }

  /** Makes the rows that can be seen. Those around them follow in the time that the page has left. */
  makeVisible(): void {
    this.#make(this.findNeeded(0));
  }

  /** To be called when rows have come or gone. */
  update(): void {
    this.makeVisible();
    for (const body of this.table.rows.bodies.all) {
      if (body.missing === 0) continue;
      this.#bodies.set(body.element, body);
      this.#observer?.observe(body.element);
    }
  }

  #follow(entries: IntersectionObserverEntry[]): void {
    for (const { isIntersecting, target } of entries) {
      const body = this.#bodies.get(target);
      if (body && isIntersecting) this.#near.add(body);
      else if (body) this.#near.delete(body);
    }
    this.makeVisible();
    const rows = getMissing(this.#near);
    const portions = Array.from({ length: Math.ceil(rows.length / PORTION) }, (_, i) =>
      rows.slice(i * PORTION, (i + 1) * PORTION),
    );
    this.#rendering.run(portions, (portion) => {
      // Others that are being made meanwhile may have moved what is read.
      this.table.sight.update();
      this.#make(portion);
    });
  }

  #measureRowHeight(): number | undefined {
    const { element, sight } = this.table;
    const height = sight.measureRows();
    if (height === undefined) return undefined;
    const restorePlace = sight.holdPlace();
    element.style.setProperty('--zq-table-row-height', `${height}px`);
    restorePlace();
    return height;
  }

  #makeAround(row: TableRow): HTMLTableRowElement {
    if (row.body) this.#make(getMissing([row.body]));
    else this.table.rendering.make(row, -1);
    return row.made as HTMLTableRowElement;
  }

  #make(rows: readonly TableRow[]): void {
    if (rows.length === 0) return;
    // They may be higher or lower than it was thought.
    const restorePlace = this.table.sight.holdPlace();
    for (const row of rows) this.makeRow(row);
    restorePlace();
  }
}
