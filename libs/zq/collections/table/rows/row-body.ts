import { CONTEXT_ATTR } from 'zqs/zqattributes';
import { Components } from 'zqs/zqcomponentcore';
import { TABLE_CLASSES } from '../table-names';
import type { TableRow } from './row-list';

/** A body with more rows than this takes in no further ones at its ends. */
export const ROWS_IN_BODY = 50;

/** Takes an element elsewhere in the page with the focus and the texts that are typed in it. */
export function moveBefore(parent: Element, element: HTMLElement, next: Element | null): void {
  if (parent.isConnected && element.isConnected) parent.moveBefore(element, next);
  else parent.insertBefore(element, next);
}

/**
 * Some rows that stand one below the other, and the element that they are in. A row that stays in sight is alone there,
 * since it does so within the whole table.
 */
export class RowBody {
  readonly element = document.createElement('tbody');
  rows: TableRow[] = [];
  /** How many of the rows have no element. There is room for them below the others. */
  missing = 0;
  /** Its place among the bodies and that of its first row among all, as far as `RowBodies` has counted. */
  place = 0;
  start = 0;

  constructor() {
    this.element.className = TABLE_CLASSES.body;
    this.element.setAttribute(CONTEXT_ATTR, '');
    this.element.setAttribute(Components._ZQ_CONTAINER_ATTR, 'zqTable');
  }

  isSticky(): boolean {
    return this.rows[0]?.isSticky ?? false;
  }

  suits(row: TableRow): boolean {
    return this.rows.length === 0 || !(row.isSticky || this.isSticky());
  }

  hasRoom(): boolean {
    return this.rows.length < ROWS_IN_BODY;
  }

  /** Puts the element of a row before that of the next one. */
  show(row: TableRow, offset: number): void {
    if (!row.made) return;
    let next = offset + 1;
    while (next < this.rows.length && !this.rows[next].made) next++;
    const nextElement = this.rows[next]?.made ?? null;
    if (row.made.parentElement === this.element && row.made.nextElementSibling === nextElement) return;
    moveBefore(this.element, row.made, nextElement);
  }

  countMissing(): void {
    this.missing = this.rows.filter(({ made }) => !made).length;
    this.makeRoom();
  }

  makeRoom(): void {
    const { classList, style } = this.element;
    style.paddingBlockEnd = this.missing > 0 ? `calc(${this.missing} * var(--zq-table-row-height))` : '';
    if (this.isSticky() !== classList.contains(TABLE_CLASSES.stickyBody))
      classList.toggle(TABLE_CLASSES.stickyBody);
    // The browser would remember the height of rows that have gone.
    if (this.missing === this.rows.length) classList.remove(TABLE_CLASSES.fullBody);
  }
}
