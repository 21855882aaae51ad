import type Database from 'pouchdb-browser';
import type { Stored } from 'pouchdb-browser';
import type { Selector } from 'zqs/zqrowselector';
import { logger } from '../logger';
import { attachBinaries, detachBinaries } from './attachments';
import type { BinaryTraits } from './binaries';
import { assembleObject, compileSelector, type FindExpression, sortRows } from './find-expression';
import {
  type EntryMetadata,
  type NewRow,
  PersistenceStore,
  type StoreKey,
  type StoreOptions,
  type StoreRow,
  VERSION_CONFLICT,
} from './store';
import { makeQueuedStoreFactory } from './store-factory';

const PREFIX = 'Stowvane Toolkit documentDbPersistenceStore: ';

/** An entry as the database keeps it. Its id is the key too. */
interface EntryDocument {
  key: string;
  metadata: EntryMetadata;
  value: unknown;
  /** What the database doesn't keep of attachments. */
  traits?: Record<string, BinaryTraits>;
}

type StoredDocument = Stored<EntryDocument>;

/** Another storage for the database than the browser's own. */
interface Adapter {
  name: string;
  plugin?: object;
}

/** The plug-in for queries gives 25 documents to those who name no number. The browser's stores take none above this. */
const ALL = 2 ** 31 - 1;

/** What the database says of a connection that has ended, and of one that could not be made or has broken off. */
const LOSSES = ['InvalidStateError', 'indexed_db_went_bad'];

const hasStatus = (error: unknown, status: number) => Object(error).status === status;

/** The database keeps documents of its own among ours, such as those of its indexes. */
const isInternal = (id: string) => id.startsWith('_');

// So keys may not begin as the ids of those do.
const toId = (key: StoreKey) => String(key).replace(/^_/, '%5F');
const toKey = (id: string) => id.replace(/^%5F/, '_');

function toDocument({ key, metadata, value }: StoreRow) {
  const detached = detachBinaries(value);
  const document = { _id: toId(key), key: String(key), metadata, value: detached.value };
  const binaries = Object.entries(detached.binaries);
  if (binaries.length === 0) return document;
  const attachments = binaries.map(([path, data]) => [path, { content_type: 'binary', data }]);
  return { ...document, traits: detached.traits, _attachments: Object.fromEntries(attachments) };
}

function restoreBinaries(document: StoredDocument): StoredDocument {
  const { value, traits = {}, _attachments = {} } = document;
  const binaries = Object.entries(_attachments).map(([path, { data }]) => [path, data]);
  return { ...document, value: attachBinaries({ value, traits, binaries: Object.fromEntries(binaries) }) };
}

const writeNumber = (_: string, part: unknown) => (typeof part === 'number' ? String(part) : part);

/** The plug-in for queries compares strictly, and keys are texts here. */
function withTextKeys(selector: Selector): Selector {
  return Object.fromEntries(
    Object.entries(selector).map(([name, member]) => {
      if (name === 'key') return [name, JSON.parse(JSON.stringify(member, writeNumber))];
      return [name, Array.isArray(member) ? member.map(withTextKeys) : member];
    }),
  );
}

/** Keeps each entry as a document of a database in the browser, its binaries as attachments. */
export class DocumentDbPersistenceStore extends PersistenceStore {
  _db!: Database<EntryDocument>;
  _dbOptions?: object;
  /** The paths that the database keeps an index of. It has one of the keys anyway. */
  _index?: string[];

  override async Init(options: StoreOptions = {}): Promise<void> {
    await super.Init(options);
    const { version, index, skipMetadata, adapter, ...others } = options;
    if (Object.keys(others).length > 0) this._dbOptions = others;
    if (adapter) await this.#setAdapter(adapter as Adapter);
    else await this.#open();
    if (index && !Array.isArray(index)) logger.log('index must be an array');
    else this._index = index?.filter((path) => path !== 'key');
    await this.#createIndex();
  }

  async #setAdapter({ name, plugin }: Adapter): Promise<void> {
    try {
      if (plugin) (await import('./document-database')).default.plugin(plugin);
      this._dbOptions = { ...this._dbOptions, adapter: name };
      await this.#open();
    } catch (error) {
      logger.log(`Error creating DocumentDb instance with adapter ${name}: ${Object(error).message}`);
      logger.log('Please make sure the needed plugin and adapter are installed.');
      throw error;
    }
  }

  async #open(): Promise<void> {
    // Only the first store of this kind loads the database.
    const { default: PouchDB } = await import('./document-database');
    // Otherwise each version of an entry that ever was would stay on the disk.
    const options = { auto_compaction: true, ...this._dbOptions };
    this._db = new PouchDB<EntryDocument>(this._name + this._version, options);
  }

  async #reopen(): Promise<void> {
    await this.#open();
    await this.#createIndex();
  }

  /** Connections end when another page empties the store, and when a phone has had the page in the background. */
  override async _operate<T>(operation: () => Promise<T>): Promise<T> {
    try {
      return await operation();
    } catch (error) {
      if (!LOSSES.includes(Object(error).name)) throw error;
      // Otherwise the database would go on with a connection that has ended. One that was never made can't be closed.
      await this._db.close().catch(() => {});
      await this.#reopen();
      return operation();
    }
  }

  async #createIndex(): Promise<void> {
    if (!this._index?.length || !this._db.createIndex) return;
    const name = this._name + this._index.join(',').replace(',', '').replace('.', '');
    try {
      await this._db.createIndex({ index: { fields: this._index, name } });
    } catch (error) {
      logger.error(`creating index on ${this._index.join(',')} failed with error ${error}`);
    }
  }

  async #read(key: StoreKey, options = {}): Promise<StoredDocument | undefined> {
    if (key === '') return undefined;
    try {
      return await this._db.get(toId(key), options);
    } catch (error) {
      if (hasStatus(error, 404)) return undefined;
      throw error;
    }
  }

  async #readWhole(key: StoreKey): Promise<StoredDocument | undefined> {
    const document = await this.#read(key, { attachments: true, binary: true });
    return document && restoreBinaries(document);
  }

  async upsert(key: StoreKey, metadata: EntryMetadata, value: unknown, expected?: string): Promise<void> {
    logger.log(`${PREFIX}upsert() for key: ${key}`);
    const document = toDocument({ key, metadata, value });
    for (;;) {
      const existing = await this.#read(key);
      if (existing && expected && existing.metadata.versionIdentifier !== expected) throw VERSION_CONFLICT;
      const [result] = await this._db.bulkDocs([existing ? { ...document, _rev: existing._rev } : document]);
      if (!('error' in result)) return;
      // Another page has written the entry meanwhile: ours is the later edit.
      if (!hasStatus(result, 409)) throw result;
    }
  }

  async upsertAll(rows: NewRow[]): Promise<void> {
    logger.log(`${PREFIX}upsertAll()`);
    let documents = rows.map(toDocument);
    while (documents.length > 0) {
      const { rows: existing } = await this._db.allDocs({ keys: documents.map(({ _id }) => _id) });
      const results = await this._db.bulkDocs(
        documents.map((document, i) => {
          const known = existing[i].value;
          return known && !known.deleted ? { ...document, _rev: known.rev } : document;
        }),
      );
      const failure = results.find((result) => 'error' in result && !hasStatus(result, 409));
      if (failure) throw failure;
      documents = documents.filter((_, i) => 'error' in results[i]);
    }
  }

  async findByKey<T>(key: StoreKey): Promise<T | undefined> {
    logger.log(`${PREFIX}findByKey() for key: ${key}`);
    return (await this.#readWhole(key))?.value as T | undefined;
  }

  /** One look into the database takes a fraction of the time that one for each key would. */
  override async findAllByKey<T>(keys: StoreKey[]): Promise<(T | undefined)[]> {
    const { rows } = await this._db.allDocs({ keys: keys.map(toId), include_docs: true });
    return Promise.all(
      rows.map(async ({ doc }) => {
        const document = doc?._attachments ? await this.#readWhole(doc._id) : doc;
        return document?.value as T | undefined;
      }),
    );
  }

  async find<T>(expression: FindExpression = {}): Promise<T[]> {
    logger.log(`${PREFIX}find() for expression: ${JSON.stringify(expression)}`);
    const documents = await (this._db.find ? this.#query(expression) : this.#search(expression));
    const { fields } = expression;
    const hasValue = !fields?.length || fields.some((path) => /^value(\.|$)/.test(path));
    return Promise.all(
      documents.map(async (document) => {
        const isWhole = !hasValue || !document._attachments;
        return assembleObject(
          isWhole ? document : ((await this.#readWhole(document._id)) ?? document),
          fields,
        ) as T;
      }),
    );
  }

  /** Lets the database select. It gives the documents in its own order. */
  async #query({ selector, fields = [] }: FindExpression): Promise<StoredDocument[]> {
    const wanted = [...fields];
    if (fields.includes('key') && !fields.includes('_id')) wanted.push('_id');
    if (fields.some((path) => /^value(\.|$)/.test(path))) wanted.push('_id', '_attachments');
    const request = { selector: selector ? withTextKeys(selector) : { _id: { $gt: null } }, limit: ALL };
    const { docs } = await this._db.find!(
      fields.length > 0 ? { ...request, fields: [...new Set(wanted)] } : request,
    );
    return docs;
  }

  async #search({ selector, sort }: FindExpression): Promise<StoredDocument[]> {
    const { rows } = await this._db.allDocs({ include_docs: true });
    const documents = rows.flatMap(({ id, doc }) => (doc && !isInternal(id) ? doc : []));
    return sortRows(documents.filter(compileSelector(selector)), sort);
  }

  async removeByKey(key: StoreKey): Promise<boolean> {
    logger.log(`${PREFIX}removeByKey() for key: ${key}`);
    const document = await this.#read(key);
    if (!document) return false;
    await this.#removeDocuments([document]);
    return true;
  }

  /** Removes documents also when another page has just written them. */
  async #removeDocuments(documents: { _id: string; _rev: string }[]): Promise<void> {
    const deletions = documents.map(({ _id, _rev }) => ({ _id, _rev, _deleted: true }));
    const results = await this._db.bulkDocs(deletions);
    const failure = results.find((result) => 'error' in result && !hasStatus(result, 409));
    if (failure) throw failure;
    for (const [i, result] of results.entries())
      if ('error' in result) await this.removeByKey(documents[i]._id);
  }

  async delete(expression?: FindExpression): Promise<void> {
    logger.log(`${PREFIX}delete() for expression: ${JSON.stringify(expression)}`);
    if (expression) {
      const { selector } = expression;
      await this.#removeDocuments(await this.find<StoredDocument>({ selector, fields: ['_id', '_rev'] }));
      return;
    }
    await this._db.destroy();
    await this.#reopen();
  }

  async keys(): Promise<string[]> {
    logger.log(`${PREFIX}keys()`);
    const { rows } = await this._db.allDocs();
    return rows.flatMap(({ id }) => (isInternal(id) ? [] : toKey(id)));
  }

  async updateKey(currentKey: StoreKey, newKey: StoreKey): Promise<void> {
    const text = `updateKey() with currentKey: ${currentKey}, and new key: ${newKey}`;
    logger.log(`Stowvane Toolkit DocumentDbPersistenceStore: ${text}`);
    const document = await this.#readWhole(currentKey);
    if (!document) return logger.error(`store: ${this._name} error updating key`);
    if (String(currentKey) === String(newKey)) return;
    await this.upsert(newKey, document.metadata, document.value);
    await this.removeByKey(currentKey);
  }
}

export const DocumentDbPersistenceStoreFactory = makeQueuedStoreFactory(DocumentDbPersistenceStore);
