import { pressKept } from 'zqs/zqpressagain';
import { getPressedKey } from 'zqs/zqpressedkey';
import type { Table } from '../table';

/** They lead to other rows. */
const LEAVING_KEYS = /^(Arrow|Page|Home|End)/;

/** Keeps what users type for a field that is still on its way, as while the page saves the row before. */
export class EarlyKeys {
  #keys?: KeyboardEvent[];
  #isForNewRow = false;

  constructor(private readonly table: Table) {}

  /** Whether the key waits. Controls that users have gone to meanwhile get theirs at once. */
  keep(event: KeyboardEvent): boolean {
    const { element, editing } = this.table;
    if (!this.#keys || event.target !== element) return false;
    const canLeave = this.#keys.length === 0 && !editing.isOn() && !editing.isPending();
    if (canLeave && LEAVING_KEYS.test(getPressedKey(event))) {
      this.forget();
      return false;
    }
    // Who presses Enter once more has seen nothing happen, and wants no empty row.
    const isAgain = this.#isForNewRow && this.#keys.length === 0 && getPressedKey(event) === 'Enter';
    if (!isAgain) this.#keys.push(event);
    return true;
  }

  /** The user goes elsewhere in the table, where keys act at once. */
  forget(): void {
    this.#keys = undefined;
  }

  /** @param way gives whether it has led to the field */
  async keepUntil(way: Promise<boolean>, isForNewRow = false): Promise<void> {
    const { tasks, element } = this.table;
    const endTask = tasks.start('is keeping what is typed for a field');
    const keys: KeyboardEvent[] = [];
    this.#keys = keys;
    this.#isForNewRow = isForNewRow;
    try {
      const isThere = await way;
      // The user may have gone on to yet another field.
      if (this.#keys !== keys) return;
      this.#keys = undefined;
      if (isThere && document.activeElement !== element) for (const key of keys) pressKept(key);
    } finally {
      endTask();
    }
  }
}
