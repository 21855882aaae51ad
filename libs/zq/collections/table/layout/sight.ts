import { clamp, findFirst } from 'zqs/zqcore-base';
import type { RowBody } from '../rows/row-body';
import type { TableRow } from '../rows/row-list';
import type { Table } from '../table';

/** @param moved rows that no longer tell where the others stand */
type RestorePlace = (moved?: ReadonlySet<TableRow>) => void;

/** Knows where the rows stand in the window, also those that have no elements. */
export class Sight {
  /** Leads back to what the user reads. */
  #restorePlace?: RestorePlace;
  /** How far the table was scrolled for that. */
  #scrollTop?: number;
  /** Hears when the table has become higher or lower, as when pictures have loaded. */
  readonly #heights = new ResizeObserver(() => this.update());

  constructor(private readonly table: Table) {}

  connect(): void {
    this.#heights.observe(this.table.element);
  }

  disconnect(): void {
    this.#heights.disconnect();
    this.#restorePlace = undefined;
  }

  /** The part of the window in which rows can be seen: what stays in sight covers the rest. */
  getRoom(): { top: number; bottom: number } {
    const { layout } = this.table;
    const { top, bottom } = layout.getCovered();
    const scroller = layout.getScroller();
    const { scrollerOffsetTop = 0, scrollerOffsetBottom = 0 } =
      this.table.getOption('scrollPolicyOptions') ?? {};
    const start = this.#getEdge() + scroller.clientTop;
    const [covered, coveredBelow] = layout.isScrolledOutside()
      ? [scrollerOffsetTop, scrollerOffsetBottom]
      : [0, 0];
    return {
      top: start + top + covered,
      bottom: start + scroller.clientHeight - bottom - coveredBelow,
    };
  }

  /** The first row that can be seen below the header. */
  findTopRow(): TableRow | undefined {
    return this.findRowAt(this.getRoom().top);
  }

  /** The row at a line in the window, or the first one below it. */
  findRowAt(line: number): TableRow | undefined {
    // A hair below, since the row before may end at the line.
    const isBelow = (element?: HTMLElement) => Number(element?.getBoundingClientRect().bottom) > line + 0.5;
    const bodies = this.#getMovingBodies();
    const body = bodies[findFirst(bodies, ({ element }) => isBelow(element))];
    if (!body) return undefined;
    const made = body.rows.filter((row) => row.made);
    const found = made[findFirst(made, (row) => isBelow(row.made))];
    if (found) return found;
    const { rows, top, rowHeight } = this.#measureMissing(body);
    const place = Math.floor((line - top) / rowHeight);
    return rows[clamp(place, 0, rows.length - 1)];
  }

  /** Where a row begins in the window, or would if it had an element. */
  getTop(row: TableRow): number {
    if (row.made || !row.body) return row.made?.getBoundingClientRect().top ?? 0;
    const { rows, top, rowHeight } = this.#measureMissing(row.body);
    return top + rows.indexOf(row) * rowHeight;
  }

  /** Whole pixels that a row takes on average. Nothing while none can be seen. */
  measureRows(): number | undefined {
    if (!this.table.layout.isSized()) return undefined;
    const rows = this.findTopRow()?.body?.rows.flatMap(({ made }) => made ?? []) ?? [];
    if (rows.length === 0) return undefined;
    const [first, last] = [rows[0], rows[rows.length - 1]].map((row) => row.getBoundingClientRect());
    return Math.round((last.bottom - first.top) / rows.length);
  }

  /**
   * Those of some bodies that can be seen, or are near to that.
   * @param distance in heights of what can be seen
   */
  findNear(bodies: readonly RowBody[], distance: number): readonly RowBody[] {
    const room = this.getRoom();
    // A table that something else scrolls may reach far beyond the window.
    const [top, bottom] = [Math.max(room.top, 0), Math.min(room.bottom, window.innerHeight)];
    if (bottom <= top) return [];
    const margin = (bottom - top) * distance;
    const getBox = ({ element }: RowBody) => element.getBoundingClientRect();
    const first = findFirst(bodies, (body) => getBox(body).bottom > top - margin);
    return bodies.slice(
      first,
      findFirst(bodies, (body) => getBox(body).top > bottom + margin),
    );
  }

  /**
   * To be called before rows change their heights. What it gives takes the user back to what was read, as far as that
   * hasn't moved among the rows. At the very top of the table, what comes there is to be seen.
   */
  holdPlace(): RestorePlace {
    const rows = this.#findSeen();
    // Where rows without an element stand is only guessed.
    const ordered = [...rows.filter(({ made }) => made), ...rows.filter(({ made }) => !made)];
    // The page may move the table as a whole meanwhile.
    const measure = (row: TableRow) => this.getTop(row) - this.#getEdge();
    const seen = ordered.map((row) => ({ row, top: measure(row) }));
    return (moved) => {
      const anchor = seen.find(({ row }) => row.body && !moved?.has(row));
      const shift = anchor ? measure(anchor.row) - anchor.top : 0;
      if (shift !== 0) this.table.layout.getScroller().scrollTop += shift;
      if (anchor) this.notePlace();
    };
  }

  /** To be called when the user has got to another place. What was read there stays where it is. */
  notePlace(): void {
    this.#restorePlace = this.holdPlace();
    this.#scrollTop = this.table.layout.getScroller().scrollTop;
  }

  /** Whether nobody has scrolled since the place was noted. */
  isAtPlace(): boolean {
    return this.#scrollTop === this.table.layout.getScroller().scrollTop;
  }

  /** To be called when rows may have got other heights. Whoever has scrolled meanwhile reads something else. */
  update(): void {
    if (this.isAtPlace()) this.stay();
    else this.notePlace();
  }

  /** Takes the user back to the place that was noted. */
  stay(moved?: ReadonlySet<TableRow>): void {
    this.#restorePlace?.(moved);
    this.notePlace();
  }

  /** Where what scrolls the table begins in the window. */
  #getEdge(): number {
    const scroller = this.table.layout.getScroller();
    return scroller === document.documentElement ? 0 : scroller.getBoundingClientRect().top;
  }

  #findSeen(): TableRow[] {
    const { rows } = this.table;
    const { top, bottom } = this.getRoom();
    const [first] = this.#getMovingBodies();
    const isAtTop = !first || first.element.getBoundingClientRect().top >= top - 0.5;
    const seen: TableRow[] = [];
    let row = isAtTop ? undefined : this.findRowAt(top);
    for (let index = rows.indexOf(row); row && this.getTop(row) < bottom; row = rows.at(++index)) {
      if (!row.isSticky) seen.push(row);
    }
    return seen;
  }

  /** Rows that stay in sight tell nothing of where the table stands. */
  #getMovingBodies(): RowBody[] {
    return this.table.rows.bodies.all.filter((body) => !body.isSticky());
  }

  /** The rows of a body that have no element, and the room that there is for them. */
  #measureMissing({ element, rows }: RowBody): { rows: TableRow[]; top: number; rowHeight: number } {
    const { top, bottom } = element.getBoundingClientRect();
    const start = rows.findLast(({ made }) => made)?.made?.getBoundingClientRect().bottom ?? top;
    const missing = rows.filter(({ made }) => !made);
    return { rows: missing, top: start, rowHeight: (bottom - start) / missing.length || 1 };
  }
}
