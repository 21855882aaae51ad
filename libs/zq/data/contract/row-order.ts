import ZqMap from 'zqs/zqmap';

interface Row<K> {
  key: K;
  previous?: Row<K>;
  next?: Row<K>;
}

/** The keys of rows in their order. Changes cost the same however many there are. */
export class RowOrder<K> {
  #first?: Row<K>;
  #last?: Row<K>;
  readonly #rows = new ZqMap<K, Row<K>>();

  has(key: K): boolean {
    return this.#rows.has(key);
  }

  /** Puts a key before another one, or at the end. One that is there already moves. */
  insert(key: K, before?: K | null): void {
    if (before === key) return;
    this.delete(key);
    const next = before == null ? undefined : this.#rows.get(before);
    const row: Row<K> = { key, next, previous: next ? next.previous : this.#last };
    if (row.previous) row.previous.next = row;
    else this.#first = row;
    if (next) next.previous = row;
    else this.#last = row;
    this.#rows.set(key, row);
  }

  delete(key: K): void {
    const row = this.#rows.get(key);
    if (!row) return;
    if (row.previous) row.previous.next = row.next;
    else this.#first = row.next;
    if (row.next) row.next.previous = row.previous;
    else this.#last = row.previous;
    this.#rows.delete(key);
  }

  /** The keys from one on; all when it is absent. */
  *from(key?: K): Generator<K> {
    for (let row = key === undefined ? this.#first : this.#rows.get(key); row; row = row.next) yield row.key;
  }
}
