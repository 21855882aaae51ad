import ko from 'knockout';
import ZqMap from 'zqs/zqmap';
import { type KeyAttributes, readKey, readPath } from './row-access';

/** Finds the rows of a whole tree by their keys, without walking it again for each. */
export class TreeRows<K, D> {
  readonly #rows = new ZqMap<K, D>();

  constructor(
    rows: D[],
    private readonly keyAttributes: KeyAttributes | undefined,
    private readonly childrenAttribute: string,
  ) {
    this.add(rows);
  }

  get(key: K): D | undefined {
    return this.#rows.get(key);
  }

  /** The list of a row's children; absent for a leaf. */
  getChildren(row: D): D[] | ko.ObservableArray<D> | undefined {
    return readPath(row, this.childrenAttribute) as D[] | ko.ObservableArray<D> | undefined;
  }

  /** Takes in rows with all that is below them. */
  add(rows: Iterable<D>): void {
    for (const row of this.#walk(rows)) this.#rows.set(this.#getKey(row), row);
  }

  remove(rows: Iterable<D>): void {
    for (const row of this.#walk(rows)) this.#rows.delete(this.#getKey(row));
  }

  #getKey(row: D): K {
    return readKey(row, this.keyAttributes) as K;
  }

  *#walk(rows: Iterable<D>): Generator<D> {
    const waiting = [...rows];
    for (let row = waiting.pop(); row !== undefined; row = waiting.pop()) {
      yield row;
      for (const child of ko.unwrap<D[] | undefined>(this.getChildren(row)) ?? []) waiting.push(child);
    }
  }
}
