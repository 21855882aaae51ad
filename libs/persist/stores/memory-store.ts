import { KeyValuePersistenceStore } from './key-value-store';
import type { EntryMetadata, StoreEntry, StoreKey } from './store';
import { makeStoreFactory } from './store-factory';

/** Keeps its entries for as long as the page lives. */
export class ArrayPersistenceStore extends KeyValuePersistenceStore {
  readonly #entries = new Map<string, StoreEntry>();

  // Copies go in and out, or who changes a record would change the store.

  async getItem(key: StoreKey): Promise<StoreEntry | undefined> {
    return structuredClone(this.#entries.get(String(key)));
  }

  async _insert(key: StoreKey, metadata: EntryMetadata, value: unknown): Promise<void> {
    this.#entries.set(String(key), structuredClone({ metadata, value }));
  }

  async removeByKey(key: StoreKey): Promise<boolean> {
    return this.#entries.delete(String(key));
  }

  async keys(): Promise<string[]> {
    return [...this.#entries.keys()];
  }
}

export const ArrayPersistenceStoreFactory = makeStoreFactory(ArrayPersistenceStore);
