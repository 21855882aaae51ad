import { KeyUtils } from 'zqs/zqcore-base';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';

const PARKED_ROWS = Symbol('parkedRows');

/** Rows far from what can be seen. One empty element, as high as they were, stands in the list for them. */
export class ParkedRows<K = unknown, D = unknown> {
  readonly element = document.createElement('li');
  readonly #rowHeight: number;

  /** @param height pixels that the rows take in the list */
  constructor(
    readonly rows: KeyedItem<K, D>[],
    height: number,
  ) {
    this.#rowHeight = height / rows.length;
    this.element.className = 'zq-listview-parked-rows';
    this.element.setAttribute('role', 'presentation');
    this.element.style.setProperty('--zq-listview-row-height', `${this.#rowHeight}px`);
    Object.assign(this.element, { [PARKED_ROWS]: this });
    this.#adjustHeight();
  }

  static of(element: Element): ParkedRows | undefined {
    return (element as { [PARKED_ROWS]?: ParkedRows })[PARKED_ROWS];
  }

  find(key: K): number {
    return this.rows.findIndex((row) => KeyUtils.equals(row.key, key));
  }

  insert(row: KeyedItem<K, D>, place: number): void {
    this.rows.splice(place, 0, row);
    this.#adjustHeight();
  }

  replace(row: KeyedItem<K, D>): void {
    this.rows[this.find(row.key)] = row;
  }

  remove(key: K): void {
    this.rows.splice(this.find(key), 1);
    this.#adjustHeight();
    if (this.rows.length === 0) this.element.remove();
  }

  #adjustHeight(): void {
    this.element.style.height = `${this.rows.length * this.#rowHeight}px`;
  }
}
