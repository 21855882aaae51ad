/*
 * Turns entries into text and back, and does the item work on which the inherited operations can
 * build. Nothing is held in memory, so each read parses a fresh copy.
 */
import { fromText, toText } from './binary-json';
import { KeyValuePersistenceStore } from './key-value-store';
import type { EntryMetadata, StoreEntry, StoreKey } from './store';
import { makeQueuedStoreFactory } from './store-factory';

/** Keeps each entry as an item of local storage, under the JSON text of store, version and key. */
export class LocalPersistenceStore extends KeyValuePersistenceStore {
  #toItemKey(key: StoreKey): string {
    return JSON.stringify([this._name, this._version, String(key)]);
  }

  async getItem(key: StoreKey): Promise<StoreEntry | undefined> {
    const text = localStorage.getItem(this.#toItemKey(key));
    return text == null ? undefined : (fromText(text) as StoreEntry);
  }

  async _insert(key: StoreKey, metadata: EntryMetadata, value: unknown): Promise<void> {
    // The text is awaited before the item is set, so without the queue of the factory below a
    // later operation could overtake this write.
    localStorage.setItem(this.#toItemKey(key), (await toText({ metadata, value }))!);
  }

  async removeByKey(key: StoreKey): Promise<boolean> {
    const itemKey = this.#toItemKey(key);
    // Looked up first, since removeItem doesn't tell whether there was an item.
    const isThere = localStorage.getItem(itemKey) != null;
    localStorage.removeItem(itemKey);
    return isThere;
  }

  async keys(): Promise<string[]> {
    // Store "notes" in version "0" gives ["notes","0", which begins ["notes","0","5"] but no item
    // of version "01".
    const start = `${JSON.stringify([this._name, this._version]).slice(0, -1)},`;
    return Object.keys(localStorage)
      .filter((itemKey) => itemKey.startsWith(start))
      .map((itemKey) => JSON.parse(itemKey)[2]);
  }
}

export const LocalPersistenceStoreFactory = makeQueuedStoreFactory(LocalPersistenceStore);
