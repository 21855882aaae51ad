import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import type { Item } from '../contract/data-provider';

export type EditOperation = 'add' | 'update' | 'remove';

/** How far the server is with an edit. One that failed is "unsubmitted" again. */
export type EditStatus = 'unsubmitted' | 'submitting' | 'submitted';

export interface EditItem<K = unknown, D = unknown> {
  readonly operation: EditOperation;
  readonly item: Item<K, D>;
  /** Why the server refused it, when it did. */
  error?: unknown;
}

type Edits<K, D> = Map<K, EditItem<K, D>>;

/** What remains to be done after two edits of one row; null when nothing does. Others don't follow each other. */
const COMBINED: Partial<Record<string, EditOperation | null>> = {
  'add update': 'add',
  'add remove': null,
  'update update': 'update',
  'update remove': 'remove',
  'remove add': 'update',
};

/**
 * The edits of rows that the server doesn't have yet. A row can have two: one that is being submitted, and what the
 * user did since.
 */
export class EditBuffer<K, D> {
  readonly #unsubmitted: Edits<K, D> = new ZqMap();
  readonly #submitting: Edits<K, D> = new ZqMap();
  /** The rows that only the buffer has, in the order in which they came. */
  readonly #addedKeys = new ZqSet<K>();

  getUnsubmittedItems(): Edits<K, D> {
    return this.#unsubmitted;
  }

  getSubmittingItems(): Edits<K, D> {
    return this.#submitting;
  }

  /** The edit that stands for a row. */
  getItem(key: K): EditItem<K, D> | undefined {
    return this.#unsubmitted.get(key) ?? this.#submitting.get(key);
  }

  isEmpty(): boolean {
    return this.#unsubmitted.size === 0 && this.#submitting.size === 0;
  }

  /** Whether each row of the wrapped provider shows in its place. */
  hasOnlyUpdates(): boolean {
    return this.#countOperations('update') === this.#unsubmitted.size + this.#submitting.size;
  }

  countRemoved(): number {
    return this.#countOperations('remove');
  }

  isRemoved(key: K): boolean {
    return this.getItem(key)?.operation === 'remove';
  }

  isAdded(key: K): boolean {
    return this.#addedKeys.has(key);
  }

  /** The added rows as they are now, the newest first. */
  getAddedItems(): Item<K, D>[] {
    const items = [...this.#addedKeys].map((key) => this.getItem(key)!);
    return items
      .filter(({ operation }) => operation !== 'remove')
      .map(({ item }) => item)
      .reverse();
  }

  addItem(item: Item<K, D>): void {
    this.#edit('add', item);
  }

  updateItem(item: Item<K, D>): void {
    this.#edit('update', item);
  }

  removeItem(item: Item<K, D>): void {
    if (!this.isRemoved(item.metadata.key)) this.#edit('remove', item);
  }

  /** Takes back what was still to be done for a row. */
  forgetUnsubmitted(key: K): void {
    this.#unsubmitted.delete(key);
    this.#followAddition(key);
  }

  /** The updated rows of the wrapped provider as they are now, by their keys. */
  getUpdatedItems(): Map<K, Item<K, D>> {
    const keys = [...this.#submitting.keys(), ...this.#unsubmitted.keys()];
    const items = new ZqMap<K, Item<K, D>>();
    for (const key of keys) {
      const edit = this.getItem(key);
      if (edit?.operation === 'update' && !this.isAdded(key)) items.set(key, edit.item);
    }
    return items;
  }

  /** Must be told "submitting" before the row is edited again. */
  setItemStatus(editItem: EditItem<K, D>, status: EditStatus, error?: unknown): void {
    const { key } = editItem.item.metadata;
    if (this.#unsubmitted.get(key) === editItem) this.#unsubmitted.delete(key);
    this.#submitting.delete(key);
    editItem.error = error;
    if (status === 'submitting') this.#submitting.set(key, editItem);
    if (status === 'unsubmitted') this.#putBack(editItem);
    this.#followAddition(key);
  }

  /** How many rows the edits add to those of the wrapped provider. */
  getSizeChange(): number {
    return this.#countOperations('add') - this.#countOperations('remove');
  }

  #countOperations(wanted: EditOperation): number {
    const edits = [...this.#submitting.values(), ...this.#unsubmitted.values()];
    return edits.filter(({ operation }) => operation === wanted).length;
  }

  #edit(operation: EditOperation, item: Item<K, D>): void {
    const { key } = item.metadata;
    const earlier = this.getItem(key);
    const combined = earlier ? COMBINED[`${earlier.operation} ${operation}`] : operation;
    if (combined === undefined) {
      throw new Error(`Can't ${operation} the row ${JSON.stringify(key)} after "${earlier?.operation}"`);
    }
    // What is being submitted stays as it is.
    this.#keep(key, this.#unsubmitted.has(key) ? combined : operation, item);
    this.#followAddition(key);
  }

  /** An edit that failed is still to be done, together with what the user did since. */
  #putBack(failed: EditItem<K, D>): void {
    const { key } = failed.item.metadata;
    const later = this.#unsubmitted.get(key);
    if (later) this.#keep(key, COMBINED[`${failed.operation} ${later.operation}`] ?? null, later.item);
    else this.#unsubmitted.set(key, failed);
  }

  #followAddition(key: K): void {
    const isAdded = [this.#unsubmitted, this.#submitting].some(
      (edits) => edits.get(key)?.operation === 'add',
    );
    if (isAdded) this.#addedKeys.add(key);
    else this.#addedKeys.delete(key);
  }

  #keep(key: K, operation: EditOperation | null, item: Item<K, D>): void {
    if (operation) this.#unsubmitted.set(key, { operation, item });
    else this.#unsubmitted.delete(key);
  }
}
