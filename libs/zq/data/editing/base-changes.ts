import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import type { DataProviderMutationEventDetail } from '../contract/data-provider';
import { describeEventRows, type EventRow, readEventRows } from '../contract/event-rows';
import type { EditBuffer } from './edit-buffer';
import type { MergedReaders } from './merged-iteration';

type Detail<K, D> = DataProviderMutationEventDetail<K, D>;

/** Finds out what changes of the wrapped provider mean for those who see its rows with the edits in them. */
export class BaseChanges<K, D> {
  /** The generated keys of added rows, by the keys that the server has given them. */
  readonly generatedKeyMap = new ZqMap<K, K>();
  /** What was told of rows while edits were being submitted. It shows once they are done. */
  readonly #heldBack = new ZqMap<K, Detail<K, D>>();

  constructor(
    private readonly edits: EditBuffer<K, D>,
    private readonly readers: MergedReaders<K, D>,
  ) {}

  /**
   * The change that shows.
   * @param shift how far the edits move all rows; absent when they move some of them, so that no positions can be told
   */
  merge({ remove, add, update }: Detail<K, D>, shift?: number): Detail<K, D> {
    const removed = readEventRows(remove).filter(({ key }) => this.#remove(key));
    const added: EventRow<K, D>[] = [];
    const changed = readEventRows(update);
    for (const row of readEventRows(add)) {
      const { key } = row;
      if (this.edits.isAdded(key)) {
        this.#holdBack(key, { update: describeEventRows([row]) });
      } else if (this.readers.latest?.order.has(key)) {
        changed.push(row);
      } else {
        const generatedKey = this.#takeGeneratedKey(key, removed);
        this.#holdBackAddition(key, [row]);
        const placed = this.#place(row, generatedKey);
        if (!this.edits.isRemoved(key)) added.push(placed);
      }
    }
    for (const key of remove?.keys ?? []) {
      const generatedKey = this.#takeGeneratedKey(key, removed);
      if (generatedKey !== undefined) for (const reader of this.readers) reader.delete(generatedKey);
    }
    const updated: EventRow<K, D>[] = [];
    for (const row of changed) {
      const isEdited = this.edits.getItem(row.key) !== undefined;
      const [held] = readEventRows(this.#heldBack.get(row.key)?.add);
      if (held) this.#holdBackAddition(row.key, [{ ...held, data: row.data, metadata: row.metadata }]);
      else if (isEdited) this.#holdBack(row.key, { update: describeEventRows([row]) });
      if (!isEdited) updated.push(row);
    }
    return {
      ...(removed.length > 0 && { remove: describePlaced(removed, shift) }),
      ...(added.length > 0 && { add: describePlaced(added, shift) }),
      ...(updated.length > 0 && { update: describePlaced(updated, shift) }),
    };
  }

  /**
   * Gives what was held back of a row whose edit is done.
   * @param hasNewKey whether the server has just given the key; only that tells which addition an added row is
   */
  release(key: K, hasNewKey: boolean): Detail<K, D> | undefined {
    const held = this.#heldBack.get(key);
    const detail = held?.add && !hasNewKey ? undefined : held;
    if (detail) this.#heldBack.delete(key);
    if (this.edits.getSubmittingItems().size === 0) this.#heldBack.clear();
    return detail;
  }

  /** Forgets what no longer matters once all rows are read anew. */
  reset(): void {
    this.generatedKeyMap.clear();
    this.#heldBack.clear();
  }

  /** Whether the row has been showing. What the user has added under its key stays. */
  #remove(key: K): boolean {
    if (this.edits.isAdded(key)) {
      this.#holdBack(key, { remove: { keys: new ZqSet([key]) } });
      return false;
    }
    if (this.#heldBack.get(key)?.add) this.#holdBackAddition(key, []);
    const isShown = !this.edits.isRemoved(key);
    for (const reader of this.readers) reader.delete(key);
    return isShown;
  }

  /** Takes a row from the screen that shows under a generated key, and gives that key. */
  #takeGeneratedKey(key: K, removed: EventRow<K, D>[]): K | undefined {
    const generatedKey = this.generatedKeyMap.get(key);
    this.generatedKeyMap.delete(key);
    if (generatedKey !== undefined) removed.push({ key: generatedKey, metadata: { key: generatedKey } });
    return generatedKey;
  }

  /**
   * An added row may turn out to be one that is being submitted, and then moves to the place of that.
   * @param rows the row as it is now; none when it has gone since
   */
  #holdBackAddition(key: K, rows: EventRow<K, D>[]): void {
    this.#holdBack(key, { remove: { keys: new ZqSet([key]) }, add: describeEventRows(rows) });
  }

  #holdBack(key: K, detail: Detail<K, D>): void {
    if (this.edits.getSubmittingItems().size > 0) this.#heldBack.set(key, detail);
  }

  /** Puts an added row in the place of the one that it replaces, or where the event says. */
  #place(row: EventRow<K, D>, replacedKey: K | undefined): EventRow<K, D> {
    const { key, index } = row;
    const { latest } = this.readers;
    const follower = row.before === undefined ? latest?.findKeyAt(index) : row.before;
    for (const reader of this.readers) {
      if (replacedKey !== undefined) reader.replace(replacedKey, key);
      else if (follower != null && reader.order.has(follower)) reader.put(key, follower);
    }
    const before = latest?.order.has(key) ? latest.findShownKey(key, 1) : row.before;
    return { ...row, before, data: this.edits.getItem(key)?.item.data ?? row.data };
  }
}

function describePlaced<K, D>(rows: EventRow<K, D>[], shift = Number.NaN) {
  const indexes = rows.map(({ index = Number.NaN }) => index + shift);
  return { ...describeEventRows(rows), ...(!indexes.some(Number.isNaN) && { indexes }) };
}
