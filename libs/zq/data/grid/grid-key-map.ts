import { KeyUtils } from 'zqs/zqcore-base';
import { insertAll, noteRows } from '../providers/row-positions';

/** Gives the rows or columns of a grid keys that go with them wherever they move. */
export class DataGridProviderDataGridDataSourceKeyMap {
  #keys: unknown[] = [];
  #lastKey = 0;

  /** @param prefix begins the keys that are made up */
  constructor(private readonly prefix: string) {}

  /** The key of a header: of its row or column on the innermost level, of its own on the others. */
  get(index: number, level: number, levelCount: number, depth: number): unknown {
    const key = this.getAt(index);
    return level + depth >= levelCount ? key : `${key}/${level}`;
  }

  getAt(index: number): unknown {
    if (this.#keys[index] === undefined) noteRows(this.#keys, index, [`${this.prefix}${++this.#lastKey}`]);
    return this.#keys[index];
  }

  find(key: unknown): number {
    return key == null ? -1 : this.#keys.findIndex((known) => KeyUtils.equals(known, key));
  }

  /** Takes in the key that the data itself has for a row. */
  learn(index: number, key: unknown): void {
    noteRows(this.#keys, index, [key]);
  }

  /** @param known the keys that the data itself has for the rows */
  insert(index: number, count: number, known: unknown[] = new Array(count).fill(undefined)): void {
    if (index < this.#keys.length) insertAll(this.#keys, index, known);
    else if (known[0] !== undefined) noteRows(this.#keys, index, known);
  }

  remove(index: number, count: number): void {
    this.#keys.splice(index, count);
  }

  clear(): void {
    this.#keys = [];
  }
}
