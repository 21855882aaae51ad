/*
 * Builds lookups, queries, checked writes and bulk deletion on four operations of a subclass:
 * getItem, _insert, removeByKey and keys. Queries load every entry and select in memory, and
 * deletion by expression runs such a query first to learn the keys. Writes pass a version check
 * before they reach _insert or _insertAll. Subclasses may override the bulk steps, which by
 * default repeat the single ones side by side.
 */
import { logger } from '../logger';
import { type FindExpression, findRows } from './find-expression';
import {
  type EntryMetadata,
  type NewRow,
  PersistenceStore,
  type StoreEntry,
  type StoreKey,
  type StoreRow,
  VERSION_CONFLICT,
} from './store';

const PREFIX = 'Stowvane Toolkit keyValuePersistenceStore called by subclass: ';

/** Builds a whole store on what reads, writes, removes and lists single entries. */
export abstract class KeyValuePersistenceStore extends PersistenceStore {
  abstract getItem(key: StoreKey): Promise<StoreEntry | undefined>;

  /** Writes an entry over what the key holds. */
  abstract _insert(key: StoreKey, metadata: EntryMetadata, value: unknown): Promise<void>;

  /** Kinds of store that can write many rows better than one by one do so here. */
  async _insertAll(rows: StoreRow[]): Promise<void> {
    await Promise.all(rows.map(({ key, metadata, value }) => this._insert(key, metadata, value)));
  }

  /** Tells for each entry whether there was one. */
  _removeAll(keys: StoreKey[]): Promise<boolean[]> {
    return Promise.all(keys.map((key) => this.removeByKey(key)));
  }

  async findByKey<T>(key: StoreKey): Promise<T | undefined> {
    logger.log(`${PREFIX}findByKey() with key: ${key}`);
    return (await this.getItem(key))?.value as T | undefined;
  }

  async find<T>(expression: FindExpression = {}): Promise<T[]> {
    logger.log(`${PREFIX}find() with expression: ${JSON.stringify(expression)}`);
    return findRows(await this.#readRows(), expression);
  }

  async #readRows(): Promise<StoreRow[]> {
    const keys = (await this.keys()).filter((key) => key !== '');
    const entries = await Promise.all(keys.map((key) => this.getItem(key)));
    // An entry that went away after the keys were listed is dropped here. Positions still match,
    // since flattening comes after the index is used.
    return entries.flatMap((entry, i) => (entry ? { key: keys[i], ...entry } : []));
  }

  async upsert(key: StoreKey, metadata: EntryMetadata, value: unknown, expected?: string): Promise<void> {
    logger.log(`${PREFIX}upsert() for key: ${key}`);
    if (await this.#mayWrite(key, metadata, expected)) await this._insert(key, metadata, value);
  }

  /** Rejects on a version conflict. An entry that has the new version already needs no writing. */
  async #mayWrite(key: StoreKey, metadata: EntryMetadata, expected: string | undefined): Promise<boolean> {
    // Without an expected version nothing is read and the write goes ahead. It also does when the
    // key holds no entry yet.
    const existing = expected ? await this.getItem(key) : undefined;
    if (!existing) return true;
    const { versionIdentifier } = existing.metadata;
    if (versionIdentifier !== expected) throw VERSION_CONFLICT;
    // With "3" stored and expected, a new "4" is written and another "3" is skipped, even if its
    // value differs. Expecting "2" would have thrown above.
    return metadata.versionIdentifier !== versionIdentifier;
  }

  async upsertAll(rows: NewRow[]): Promise<void> {
    logger.log(`${PREFIX}upsertAll()`);
    const checks = await Promise.allSettled(
      rows.map((row) => this.#mayWrite(row.key, row.metadata, row.expectedVersionIndentifier)),
    );
    // A rejected check has no value, so its row drops out like one that needs no writing. If the
    // second of three rows conflicts, the other two are still written before the conflict is
    // thrown.
    await this._insertAll(rows.filter((_, i) => (checks[i] as PromiseFulfilledResult<boolean>).value));
    const failure = checks.find((check) => check.status === 'rejected');
    if (failure) throw failure.reason;
  }

  async delete(expression?: FindExpression): Promise<void> {
    if (!expression) return this.deleteAll();
    // Naming a field gives records with the key, where the default would give bare values.
    const rows = await this.find<StoreRow>({ selector: expression.selector, fields: ['key'] });
    await this._removeAll(rows.map(({ key }) => key));
  }

  async deleteAll(): Promise<void> {
    logger.log(`${PREFIX}deleteAll()`);
    await this._removeAll(await this.keys());
  }

  async updateKey(currentKey: StoreKey, newKey: StoreKey): Promise<void> {
    logger.log(`${PREFIX}updateKey() with currentKey: ${currentKey}, and new key: ${newKey}`);
    const entry = await this.getItem(currentKey);
    if (!entry) throw 'No existing key found to update';
    // Going on with equal keys, such as 1 and "1", would remove the entry just written.
    if (String(currentKey) === String(newKey)) return;
    await this._insert(newKey, entry.metadata, entry.value);
    await this.removeByKey(currentKey);
  }
}
