import type { FindExpression } from './find-expression';

/** Keys count as texts: 5 and "5" name the same entry. */
export type StoreKey = string | number;

/** Names an entry among those of all stores. */
export const toEntryId = (storeName: string, key: StoreKey): string =>
  JSON.stringify([storeName, String(key)]);

/** What a caller notes about an entry, and may search and sort by. */
export interface EntryMetadata {
  /** The entry's version, for `upsert` to compare. */
  versionIdentifier?: string;
  [name: string]: unknown;
}

export interface StoreEntry {
  metadata: EntryMetadata;
  value: unknown;
}

export interface StoreRow extends StoreEntry {
  key: StoreKey;
}

export interface NewRow extends StoreRow {
  /** The row is only written when the entry still has this version. (The name is misspelt for good.) */
  expectedVersionIndentifier?: string;
}

export interface StoreOptions {
  /** Each version of a name is a store of its own. Default: "0". */
  version?: string;
  /** Paths into rows that a store may keep an index of. */
  index?: string[];
  /** Leaves the store out of the list of known stores. */
  skipMetadata?: boolean;
  /** What only one kind of store knows. */
  [name: string]: unknown;
}

/** Why an entry was not written: somebody else has changed it since the caller read it. */
export const VERSION_CONFLICT = { status: 409 };

/** A named and versioned store of entries. It can be used once `Init` has completed. */
export abstract class PersistenceStore {
  _version = '0';

  constructor(readonly _name: string) {}

  async Init(options?: StoreOptions): Promise<void> {
    this._version = String(options?.version || '0');
  }

  /** Runs one whole operation. Kinds of store that may lose their storage meanwhile get it back here. */
  _operate<T>(operation: () => Promise<T>): Promise<T> {
    return operation();
  }

  /**
   * Writes an entry.
   * @param expectedVersionIdentifier the `versionIdentifier` that an existing entry must have. Otherwise the promise
   * rejects with a record whose `status` is 409.
   */
  abstract upsert(
    key: StoreKey,
    metadata: EntryMetadata,
    value: unknown,
    expectedVersionIdentifier?: string,
  ): Promise<void>;

  abstract upsertAll(rows: NewRow[]): Promise<void>;

  /** Gives the values of all rows that the expression selects, or the fields of the rows that it names. */
  abstract find<T = unknown>(expression?: FindExpression): Promise<T[]>;

  abstract findByKey<T = unknown>(key: StoreKey): Promise<T | undefined>;

  /** Gives the values of many keys, in their order, with nothing for those that have no entry. */
  findAllByKey<T = unknown>(keys: StoreKey[]): Promise<(T | undefined)[]> {
    return Promise.all(keys.map((key) => this.findByKey<T>(key)));
  }

  /** Tells whether there was an entry to remove. */
  abstract removeByKey(key: StoreKey): Promise<boolean>;

  /** Removes what the expression selects, without one everything. */
  abstract delete(expression?: FindExpression): Promise<void>;

  abstract keys(): Promise<string[]>;

  /** Moves an entry, over what the new key held. */
  abstract updateKey(currentKey: StoreKey, newKey: StoreKey): Promise<void>;
}
