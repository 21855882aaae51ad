import { findFirst } from 'zqs/zqcore-base';
import { TABLE_CLASSES } from '../table-names';
import { moveBefore, ROWS_IN_BODY, RowBody } from './row-body';
import type { TableRow } from './row-list';

/**
 * The rows of a table in their order and in the page. A long table has several bodies, so that the browser can pass
 * over whole ones that are far away.
 */
export class RowBodies {
  #end?: HTMLElement;
  #bodies: RowBody[] = [];
  /** How many bodies know their places. */
  #counted = 0;
  /** Bodies whose rows need more room in the page, or less. */
  readonly #changed = new Set<RowBody>();
  /** Bodies that have lost all their rows, while elements in them are still on their way to others. */
  readonly #left = new Set<Element>();
  /**
   * Hears when full bodies have been laid out. The browser remembers their heights at the same moment, and needs them
   * while nobody sees the rows.
   */
  readonly #layouts = new ResizeObserver((entries) => {
    const widths = this.#widthCount;
    for (const { target, contentRect } of entries) {
      if (contentRect.height === 0) continue;
      this.#layouts.unobserve(target);
      requestAnimationFrame(() => {
        if (widths === this.#widthCount) target.classList.add(TABLE_CLASSES.fullBody);
      });
    }
  });
  /** Counts the layouts in which columns had other widths, and rows other heights. */
  #widthCount = 0;

  /** @param end comes behind the rows */
  attach(end: HTMLElement): void {
    this.#end = end;
    this.#add(0);
  }

  get all(): readonly RowBody[] {
    return this.#bodies;
  }

  at(index: number): TableRow | undefined {
    const body = index >= 0 ? this.#findBodyAt(index) : undefined;
    return body?.rows[index - body.start];
  }

  indexOf(row: TableRow): number {
    if (!row.body) return -1;
    this.#count(row.body);
    return row.body.start + row.body.rows.indexOf(row);
  }

  /** Puts in a row that has no place. */
  insert(row: TableRow, index: number): void {
    const previous = this.at(index - 1);
    const before = previous?.body ?? this.#bodies[0];
    const offset = previous ? before.rows.indexOf(previous) + 1 : 0;
    const isAtEnd = offset === before.rows.length;
    if (before.suits(row) && (before.hasRoom() || !isAtEnd)) {
      this.#insertInto(before, row, offset);
      return;
    }
    if (offset > 0 && !isAtEnd) this.#split(before, offset);
    const place = this.#count(before) + (offset > 0 ? 1 : 0);
    const next = offset > 0 ? this.#bodies[place] : undefined;
    this.#insertInto(next?.suits(row) && next.hasRoom() ? next : this.#add(place), row, 0);
    if (before.missing === 0) this.watch(before);
  }

  /** To be called when rows have got places: gives those without an element their room in the page. */
  makeRoom(): void {
    for (const body of this.#changed) body.makeRoom();
    this.#changed.clear();
  }

  /** Takes out a row that is about to get another place. */
  lift(row: TableRow): void {
    const { body } = row;
    if (!body) return;
    this.#counted = Math.min(this.#counted, this.#count(body) + 1);
    body.rows.splice(body.rows.indexOf(row), 1);
    if (!row.made) body.missing--;
    this.#changed.add(body);
    row.body = undefined;
    if (body.rows.length === 0) this.#dropEmptied();
  }

  /**
   * Takes rows out of the order. Their elements stay in the page until they are placed anew or taken out.
   * @returns how many of them stood before an index
   */
  remove(rows: ReadonlySet<TableRow>, end: number): number {
    const bodies = new Set<RowBody>();
    for (const { body } of rows) if (body) bodies.add(body);
    let [count, isEmptied] = [0, false];
    for (const body of bodies) {
      this.#count(body);
      const stays = (row: TableRow) => !rows.has(row);
      count += body.rows.length - body.rows.filter((row, i) => body.start + i >= end || stays(row)).length;
      body.rows = body.rows.filter(stays);
      body.countMissing();
      isEmptied ||= body.rows.length === 0;
    }
    for (const { place } of bodies) this.#counted = Math.min(this.#counted, place + 1);
    for (const row of rows) row.body = undefined;
    if (isEmptied) this.#dropEmptied();
    return count;
  }

  #dropEmptied(): void {
    const emptied = this.#bodies.filter(({ rows }) => rows.length === 0);
    this.#bodies = this.#bodies.filter(({ rows }) => rows.length > 0);
    this.#counted = 0;
    for (const { element } of emptied) {
      this.#left.add(element);
      this.#dropIfLeft(element);
    }
    if (this.#bodies.length === 0) this.#add(0);
  }

  /** @param takeOut removes the element of a row that has gone */
  drop(element: HTMLElement, takeOut: () => void): void {
    const body = element.parentElement;
    takeOut();
    this.#dropIfLeft(body);
  }

  /** Lets the browser pass over a body while nobody sees it, as soon as its height is known. */
  watch({ element }: RowBody): void {
    if (element !== this.#bodies.at(-1)?.element && !element.classList.contains(TABLE_CLASSES.fullBody))
      this.#layouts.observe(element);
  }

  /** To be called when columns have got other widths: what the browser remembers of rows out of sight is outdated. */
  forgetHeights(): void {
    this.#widthCount++;
    for (const body of this.#bodies) {
      if (body.missing === body.rows.length) continue;
      body.element.classList.remove(TABLE_CLASSES.fullBody);
      this.watch(body);
    }
  }

  /** Takes a body out of the page that has lost its rows, once the last of their elements has gone. */
  #dropIfLeft(body: Element | null): void {
    if (!body || body.childElementCount > 0 || !this.#left.delete(body)) return;
    body.remove();
  }

  #insertInto(body: RowBody, row: TableRow, offset: number): void {
    const old = row.made?.parentElement ?? null;
    row.body = body;
    body.rows.splice(offset, 0, row);
    body.show(row, offset);
    if (!row.made) body.missing++;
    if (!row.made || row.isSticky) this.#changed.add(body);
    if (old !== body.element) this.#dropIfLeft(old);
    this.#counted = Math.min(this.#counted, body.place + 1);
    // Right behind the row, where the next ones mostly come.
    if (body.rows.length > 2 * ROWS_IN_BODY) this.#split(body, offset + 1);
  }

  /** Gives the rows from an offset on a body of their own. */
  #split(body: RowBody, offset: number): void {
    const next = this.#add(this.#count(body) + 1);
    next.rows = body.rows.splice(offset);
    for (const row of next.rows) {
      row.body = next;
      if (row.made) moveBefore(next.element, row.made, null);
    }
    next.countMissing();
    body.countMissing();
  }

  #add(place: number): RowBody {
    const body = new RowBody();
    body.place = place;
    (this.#bodies[place]?.element ?? this.#end)?.before(body.element);
    this.#bodies.splice(place, 0, body);
    this.#counted = Math.min(this.#counted, place);
    return body;
  }

  /** Counts the rows as far as a body. Gives its place. */
  #count(body: RowBody): number {
    while (this.#bodies[body.place] !== body || body.place >= this.#counted) this.#countNext();
    return body.place;
  }

  #countNext(): void {
    const place = this.#counted++;
    const previous = this.#bodies[place - 1];
    const start = previous ? previous.start + previous.rows.length : 0;
    this.#bodies[place].place = place;
    this.#bodies[place].start = start;
  }

  #findBodyAt(index: number): RowBody | undefined {
    const isBehind = ({ start, rows }: RowBody) => start + rows.length <= index;
    let last = this.#bodies[this.#counted - 1];
    while (this.#counted < this.#bodies.length && (!last || isBehind(last))) {
      this.#countNext();
      last = this.#bodies[this.#counted - 1];
    }
    // Rows mostly come one behind the other.
    if (last.start <= index) return isBehind(last) ? undefined : last;
    return this.#bodies[findFirst(this.#bodies, (body) => !isBehind(body), this.#counted)];
  }
}
