import type { BinaryTraits } from './binaries';
import { readFile, removeFile, renameFile, writeFile } from './device-files';
import type { EntryMetadata, StoreKey } from './store';

/** Where an entry's value is, and what is noted about it. */
export interface FileRecord {
  filename: string;
  metadata: EntryMetadata;
  /** For values that are binary as a whole. */
  traits?: BinaryTraits;
}

/** Tells which file holds which entry of a store. It is itself a file, beside the store's directory. */
export class FileIndex {
  #records = new Map<string, FileRecord>();

  constructor(
    private readonly parent: FileSystemDirectoryEntry,
    private readonly filename: string,
  ) {}

  async load(): Promise<void> {
    const content = await readFile(this.parent, this.filename);
    if (content) this.#records = new Map(JSON.parse(await content.text()));
  }

  get(key: StoreKey): FileRecord | undefined {
    return this.#records.get(String(key));
  }

  keys(): string[] {
    return [...this.#records.keys()];
  }

  /** Notes what keys have now. Where that can't be written, all is as before. */
  async change(changes: [StoreKey, FileRecord | undefined][]): Promise<void> {
    const records = new Map(this.#records);
    for (const [key, record] of changes) {
      if (record) records.set(String(key), record);
      else records.delete(String(key));
    }
    await this.#save(records);
    this.#records = records;
  }

  /** Gives those of the files that no entry is in. */
  selectUnused(filenames: string[]): string[] {
    const used = new Set(Array.from(this.#records.values(), ({ filename }) => filename));
    return filenames.filter((filename) => !used.has(filename));
  }

  /** The old index stands until the new one is whole. */
  async #save(records: Map<string, FileRecord>): Promise<void> {
    const draft = `${this.filename}.new`;
    await removeFile(this.parent, draft);
    await writeFile(this.parent, draft, new Blob([JSON.stringify([...records])]));
    await renameFile(this.parent, draft, this.filename);
  }
}
