import { WorkQueue } from 'zqs/zqworkqueue';
import { constructMetadata, type RequestMetadata } from '../cache/cache-keys';
import { takeTime } from '../cache/clock';
import { isMadeTag } from '../records/headers';
import { type RequestRecord, requestFromJSON, requestToJSON } from '../records/request-record';
import type { PersistenceStore } from '../stores/store';
import { persistenceStoreManager } from '../stores/store-manager';
import { getResourceIds, type UndoRedoRecord } from './undo-redo';

const LOG_STORE = 'systemCache-syncLog';
const UNDO_STORE = 'systemCache-undoRedo';

/** One request that waits for the server. Ids are texts in the order of the requests. */
export interface LogRow {
  key: string;
  metadata: RequestMetadata;
  value: RequestRecord;
}

const REPLACED = ['PUT', 'PATCH', 'DELETE'];

/** Ids between two whole milliseconds, for pages that have logged something in the same one. */
const ID_STEP = 0.001;

/** Runs work while no other page does work of that name. Pages of insecure addresses can't know of each other. */
export function runAlone<T>(name: string, work: () => Promise<T>): Promise<T> {
  return navigator.locks ? navigator.locks.request(`persist/${name}`, work) : work();
}

/** What was written without a network, and how to take it back. */
export class SyncLog {
  #lastKey?: Promise<number>;
  /** Which resources each request has changed, as far as somebody has asked. */
  readonly #resourceIds = new Map<string, string[]>();
  /** The versions that the server has made of what it was sent from here. */
  readonly #replayedTags = new Map<string, string | null>();
  /** What reads a request to change it must not bring back one that has left meanwhile. */
  readonly #changes = new WorkQueue();

  #openLog(): Promise<PersistenceStore> {
    return persistenceStoreManager.openStore(LOG_STORE, { skipMetadata: true });
  }

  #openUndo(): Promise<PersistenceStore> {
    return persistenceStoreManager.openStore(UNDO_STORE, { skipMetadata: true });
  }

  /** Gives a new place at the end of the log, also when the clock has been set back since the last visit. */
  async takePlace(): Promise<number> {
    this.#lastKey ??= this.keys().then((keys) => Number(keys.at(-1) ?? 0));
    try {
      return takeTime(await this.#lastKey);
    } catch {
      // The server may still take the write that wants a place.
      this.#lastKey = undefined;
      return takeTime();
    }
  }

  /**
   * Adds a request, whose body is read for it, and gives its id.
   * @param place where it belongs; somebody may have asked for it before what is logged already
   */
  async add(request: Request, undoRedo: UndoRedoRecord[], place: number): Promise<string> {
    const value = await requestToJSON(request, { _noClone: true });
    const [log, undo] = await Promise.all([this.#openLog(), this.#openUndo()]);
    return runAlone('sync-log', async () => {
      const taken = new Set(await log.keys());
      let created = place;
      while (taken.has(String(created))) created += ID_STEP;
      const [id, metadata] = [String(created), constructMetadata(request, created)];
      // The request goes last: where anything fails, nobody sends what its writer has to write again.
      if (undoRedo.length > 0) await undo.upsert(id, metadata, undoRedo);
      await log.upsert(id, metadata, value);
      return id;
    });
  }

  async read(): Promise<LogRow[]> {
    const rows = await (await this.#openLog()).find<LogRow>({ fields: ['key', 'metadata', 'value'] });
    // Not every kind of store sorts.
    return rows.sort((row1, row2) => (row1.key < row2.key ? -1 : 1));
  }

  async readRequest(id: string): Promise<Request | undefined> {
    return requestFromJSON(await (await this.#openLog()).findByKey<RequestRecord>(id));
  }

  /** Gives the ids of all requests in their order. */
  async keys(): Promise<string[]> {
    return (await (await this.#openLog()).keys()).sort();
  }

  async readUndoRedo(id: string): Promise<UndoRedoRecord[]> {
    const records = await (await this.#openUndo()).findByKey<UndoRedoRecord | UndoRedoRecord[]>(id);
    return [records ?? []].flat();
  }

  async readResourceIds(id: string): Promise<string[]> {
    const known = this.#resourceIds.get(id) ?? getResourceIds(await this.readUndoRedo(id));
    this.#resourceIds.set(id, known);
    return known;
  }

  /**
   * Lets later writes of an address expect the version that an accepted one has made. What they expect now may be a
   * version that only ever was here.
   * @param tag absent where the server doesn't show it: then they expect none
   */
  passOnTag(url: string, tag: string | null): Promise<void> {
    // Servers match no weak tag.
    const usableTag = tag?.startsWith('W/') ? null : tag;
    this.#replayedTags.set(url, usableTag);
    const condition = usableTag ? { 'if-match': usableTag } : {};
    return this.#changes.run(async () => {
      const store = await this.#openLog();
      for (const { key, metadata, value } of await this.read()) {
        const { 'if-match': expected, ...headers } = value.headers;
        if (value.url !== url || !expected || expected === '*') continue;
        await store.upsert(key, metadata, { ...value, headers: { ...headers, ...condition } });
      }
    });
  }

  /** Gives the version of an address that the server had when the edits began that a page knows of. */
  async findServerTag(url: string): Promise<string | null> {
    for (const { value } of await this.read()) {
      const { 'if-match': expected } = value.headers;
      if (value.url === url && expected && !isMadeTag(expected)) return expected;
    }
    return this.#replayedTags.get(url) ?? null;
  }

  /** Forgets what a later write has replaced as a whole. */
  async removeReplaced(url: string, place: number): Promise<void> {
    const store = await this.#openLog();
    for (const { key, metadata } of await store.find<LogRow>({ fields: ['key', 'metadata'] })) {
      const isReplaced = metadata.url === url && REPLACED.includes(metadata.method) && Number(key) < place;
      if (isReplaced) await this.remove(key);
    }
  }

  /** Puts another request in the place of one. */
  write(id: string, metadata: RequestMetadata, value: RequestRecord): Promise<void> {
    return this.#changes.run(async () => (await this.#openLog()).upsert(id, metadata, value));
  }

  remove(id: string): Promise<void> {
    return this.#changes.run(async () => {
      const [log, undo] = await Promise.all([this.#openLog(), this.#openUndo()]);
      await Promise.all([log.removeByKey(id), undo.removeByKey(id)]);
      this.#resourceIds.delete(id);
    });
  }
}
