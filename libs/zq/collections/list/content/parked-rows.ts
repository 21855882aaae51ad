import { clamp, KeyUtils } from 'zqs/zqcore-base';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';

const PARKED_ROWS = Symbol('parkedRows');
/** The most rows that are added to others, since they are looked for one by one. */
const MAXIMUM_ROWS = 1000;

/** Rows far from what can be seen. One empty element, as high as they are, stands in the list for them. */
export class ParkedRows<K = unknown, D = unknown> {
  readonly element = document.createElement('li');

  /** @param rowHeight pixels that each row takes in the list, on average */
  constructor(
    readonly rows: KeyedItem<K, D>[],
    readonly rowHeight: number,
  ) {
    this.element.className = 'zq-listview-parked-rows';
    this.element.setAttribute('role', 'presentation');
    this.element.style.setProperty('--zq-listview-row-height', `${rowHeight}px`);
    Object.assign(this.element, { [PARKED_ROWS]: this });
    this.adjustHeight();
  }

  static of(element: Element): ParkedRows | undefined {
    return (element as { [PARKED_ROWS]?: ParkedRows })[PARKED_ROWS];
  }

  isFull(): boolean {
    return this.rows.length >= MAXIMUM_ROWS;
  }

  find(key: K): number {
    return this.rows.findIndex((row) => KeyUtils.equals(row.key, key));
  }

  /** The place of the row that stands at a line in the window, or of the one that is nearest to it. */
  findAt(line: number): number {
    const place = Math.floor((line - this.element.getBoundingClientRect().top) / this.rowHeight);
    return clamp(place, 0, this.rows.length - 1);
  }

  /** Adds a row at the end. Who adds many calls `adjustHeight` after the last one. */
  append(row: KeyedItem<K, D>): void {
    this.rows.push(row);
  }

  insert(row: KeyedItem<K, D>, place: number): void {
    this.rows.splice(place, 0, row);
    this.adjustHeight();
  }

  replace(row: KeyedItem<K, D>): void {
    this.rows[this.find(row.key)] = row;
  }

  remove(key: K): void {
    this.rows.splice(this.find(key), 1);
    this.adjustHeight();
    if (this.rows.length === 0) this.element.remove();
  }

  /** Gives the rows from a place on away. */
  cut(place: number): KeyedItem<K, D>[] {
    const rows = this.rows.splice(place);
    this.adjustHeight();
    return rows;
  }

  adjustHeight(): void {
    this.element.style.height = `${this.rows.length * this.rowHeight}px`;
  }
}
