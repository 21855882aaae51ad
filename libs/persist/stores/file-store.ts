import { logger } from '../logger';
import { type Binary, getTraits, isBinary, makeBlob } from './binaries';
import { fromText, toText } from './binary-json';
import { listFiles, openDirectory, openRoot, readFile, removeFile, writeFile } from './device-files';
import { FileIndex, type FileRecord } from './file-index';
import { KeyValuePersistenceStore } from './key-value-store';
import type { EntryMetadata, StoreEntry, StoreKey, StoreOptions, StoreRow } from './store';
import { makeQueuedStoreFactory } from './store-factory';

const PREFIX = 'Stowvane Toolkit fileSystemPersistenceStore: ';
const FILE_NAMES = 100_000_000;

/** Writes a text so that it can neither lead out of its directory nor hold what file systems refuse. */
function toFileName(text: string): string {
  return encodeURIComponent(text).replace(/[^\w%-]/g, (sign) => `%${sign.charCodeAt(0).toString(16)}`);
}

/**
 * Keeps each entry as a file in the store's directory on the device. Only one page at a time may have the store open, as is
 * the way of applications on phones: it remembers which files there are.
 */
export class FileSystemPersistenceStore extends KeyValuePersistenceStore {
  _directoryName = '';
  _directory!: FileSystemDirectoryEntry;
  #index!: FileIndex;
  /** The names of all files in the directory. Listing them for each write would take longer than the write. */
  #filenames = new Set<string>();

  override async Init(options?: StoreOptions): Promise<void> {
    await super.Init(options);
    this._directoryName = `${toFileName(this._name)}.${toFileName(this._version)}`;
    const root = await openRoot();
    this._directory = await openDirectory(root, this._directoryName);
    this.#index = new FileIndex(root, `${this._directoryName}.index`);
    await this.#index.load();
    this.#filenames = new Set(await listFiles(this._directory));
  }

  async keys(): Promise<string[]> {
    return this.#index.keys();
  }

  async getItem(key: StoreKey): Promise<StoreEntry | undefined> {
    logger.log(`${PREFIX}getItem() with key: ${key}`);
    const record = this.#index.get(key);
    const content = record && (await readFile(this._directory, record.filename));
    if (!content) return undefined;
    const { metadata, traits } = record;
    if (traits) return { metadata: { ...metadata }, value: makeBlob(content, traits) };
    const text = await content.text();
    return { metadata: { ...metadata }, value: text ? fromText(text) : undefined };
  }

  _insert(key: StoreKey, metadata: EntryMetadata, value: unknown): Promise<void> {
    return this._insertAll([{ key, metadata, value }]);
  }

  /** The old files go last, so that a full disk costs nothing that was there. */
  override async _insertAll(rows: StoreRow[]): Promise<void> {
    const old = rows.flatMap(({ key }) => this.#index.get(key)?.filename ?? []);
    const drafts = rows.map((row) => ({ row, filename: this.#drawFilename() }));
    try {
      const writes = drafts.map(({ row, filename }) => this.#write(row, filename));
      // None may go on while its file is taken away below.
      await Promise.allSettled(writes);
      const records = await Promise.all(writes);
      await this.#index.change(rows.map(({ key }, i) => [key, records[i]]));
    } finally {
      await this.#removeUnused([...old, ...drafts.map(({ filename }) => filename)]);
    }
  }

  #drawFilename(): string {
    for (;;) {
      const filename = `${Math.floor(Math.random() * FILE_NAMES)}.pds`;
      if (this.#filenames.has(filename)) continue;
      this.#filenames.add(filename);
      return filename;
    }
  }

  async #write({ metadata, value }: StoreRow, filename: string): Promise<FileRecord> {
    const binary: Binary | undefined = isBinary(value) ? value : undefined;
    await writeFile(this._directory, filename, new Blob([binary ?? (await toText(value)) ?? '']));
    const record = { filename, metadata: { ...metadata, data_type: binary ? 'Blob' : 'JSON' } };
    return binary ? { ...record, traits: getTraits(binary) } : record;
  }

  /** Tells for each file whether it was removed. */
  #removeFiles(filenames: string[]): Promise<boolean[]> {
    return Promise.all(
      filenames.map((filename) => {
        this.#filenames.delete(filename);
        return removeFile(this._directory, filename);
      }),
    );
  }

  #removeUnused(filenames: string[]): Promise<boolean[]> {
    return this.#removeFiles(this.#index.selectUnused(filenames));
  }

  async removeByKey(key: StoreKey): Promise<boolean> {
    logger.log(`${PREFIX}removeByKey() with key: ${key}`);
    const [isRemoved = false] = await this._removeAll([key]);
    return isRemoved;
  }

  /** Here the files go first: on a full disk there is no room for a new index yet, and an entry without a file is none. */
  override async _removeAll(keys: StoreKey[]): Promise<boolean[]> {
    const known = keys.filter((key) => this.#index.get(key));
    if (known.length === 0) return [];
    const results = await this.#removeFiles(known.map((key) => this.#index.get(key)!.filename));
    await this.#index.change(known.map((key) => [key, undefined]));
    return results;
  }

  /** Also removes files that an interrupted write has left behind. */
  override async deleteAll(): Promise<void> {
    logger.log(`${PREFIX}deleteAll()`);
    await this.#removeFiles(await listFiles(this._directory));
    await this.#index.change(this.#index.keys().map((key) => [key, undefined]));
  }

  override async updateKey(currentKey: StoreKey, newKey: StoreKey): Promise<void> {
    const text = `updateKey() with currentKey: ${currentKey}, and new key: ${newKey}`;
    logger.log(`Stowvane Toolkit FileSystemPersistenceStore: ${text}`);
    const [record, replaced] = [this.#index.get(currentKey), this.#index.get(newKey)];
    if (!record) throw 'No existing key found to update';
    if (String(currentKey) === String(newKey)) return;
    await this.#index.change([
      [newKey, record],
      [currentKey, undefined],
    ]);
    if (replaced) await this.#removeUnused([replaced.filename]);
  }
}

export const FileSystemPersistenceStoreFactory = makeQueuedStoreFactory(FileSystemPersistenceStore);
