import type { Selector } from 'zqs/zqrowselector';
import { constructMetadata, type RequestMetadata } from '../cache/cache-keys';
import { takeTime } from '../cache/clock';
import { isMadeTag } from '../records/headers';
import { type RequestRecord, requestFromJSON, requestToJSON } from '../records/request-record';
import type { PersistenceStore } from '../stores/store';
import { persistenceStoreManager } from '../stores/store-manager';
import { isNotedEmpty, isNotedFilled, noteEmpty } from './empty-note';
import { inTime } from './in-time';
import { runAlone } from './page-locks';
import { getResourceIds, type UndoRedoRecord } from './undo-redo';

const LOG_STORE = 'systemCache-syncLog';
const UNDO_STORE = 'systemCache-undoRedo';
const SENT_STORE = 'systemCache-sentRequests';

/** One request that waits for the server. Ids are texts in the order of the requests. */
export interface LogRow {
  key: string;
  metadata: RequestMetadata;
  value: RequestRecord;
}

const REPLACED = ['PUT', 'PATCH', 'DELETE'];

/** Ids between two whole milliseconds, for pages that have logged something in the same one. */
const ID_STEP = 0.001;

/** What reads a request to change it must not bring back one that has left meanwhile. */
const changeLog = <T>(work: () => Promise<T>) => runAlone('sync-log', work);

/** What was written without a network, and how to take it back. */
export class SyncLog {
  #lastKey?: Promise<number>;
  /** Which resources each request has changed, as far as somebody has asked. */
  readonly #resourceIds = new Map<string, string[]>();
  /** The versions that the server has made of what it was sent from here. */
  readonly #replayedTags = new Map<string, string | null>();
  /** Up to which place the server knows better than the writes of an address, having accepted a whole new state. */
  readonly #replacedUntil = new Map<string, number>();
  /** How often somebody has put another request in the place of one. */
  readonly #versions = new Map<string, number>();
  readonly #stores = new Map<string, Promise<PersistenceStore>>();
  /** Whether something may wait that this page has added. Not every kind of store is shared with others. */
  #hasAdded = false;

  #openLog(): Promise<PersistenceStore> {
    return this.#open(LOG_STORE);
  }

  #openUndo(): Promise<PersistenceStore> {
    return this.#open(UNDO_STORE);
  }

  /** Names the requests that may have reached the server. Noting that among their bodies would write these anew. */
  #openSent(): Promise<PersistenceStore> {
    return this.#open(SENT_STORE);
  }

  /** Opens a store in time or not at all. One that opens later is there for whoever asks then. */
  #open(name: string): Promise<PersistenceStore> {
    const known = this.#stores.get(name);
    if (known) return known;
    const opening = this.#openWhole(name);
    const store = inTime(opening, `Opening ${name}`);
    this.#stores.set(name, store);
    opening.then(
      () => this.#stores.set(name, opening),
      () => this.#stores.delete(name),
    );
    return store;
  }

  async #openWhole(name: string): Promise<PersistenceStore> {
    const store = await persistenceStoreManager.openStore(name, { skipMetadata: true });
    // Databases only open for the first who reads them.
    const keys = await store.keys();
    // Somebody may have taken it for empty, since it took too long to open.
    if (name === LOG_STORE && keys.length > 0) noteEmpty(false);
    return store;
  }

  /** Tells whether nothing waits. Once that is so, nobody reads the disk for it before a page adds something. */
  async isEmpty(): Promise<boolean> {
    if (!this.#hasAdded && isNotedEmpty()) return true;
    try {
      await this.#openLog();
    } catch (error) {
      if (this.#hasAdded || isNotedFilled()) throw error;
      // What has never opened holds nothing, and no other page has to wait for it.
      noteEmpty(true);
      return true;
    }
    if ((await this.keys()).length > 0) return false;
    // Another page may add something right now.
    return changeLog(async () => {
      const isEmpty = (await this.keys()).length === 0;
      if (isEmpty) {
        this.#hasAdded = false;
        noteEmpty(true);
      }
      return isEmpty;
    });
  }

  #noteAddition(): void {
    this.#hasAdded = true;
    noteEmpty(false);
  }

  async #findLastKey(): Promise<number> {
    return (await this.isEmpty()) ? 0 : Number((await this.keys()).at(-1) ?? 0);
  }

  /** Gives a new place at the end of the log, also when the clock has been set back since the last visit. */
  async takePlace(): Promise<number> {
    this.#lastKey ??= this.#findLastKey();
    try {
      return takeTime(await this.#lastKey);
    } catch {
      // The server may still take the write that wants a place.
      this.#lastKey = undefined;
      return takeTime();
    }
  }

  /**
   * Adds a request, whose body is read for it, and gives its id. One that a later write has replaced already isn't added.
   * @param place where it belongs; somebody may have asked for it before what is logged already
   * @param mayHaveArrived whether the server may have got it already
   */
  async add(
    request: Request,
    undoRedo: UndoRedoRecord[],
    place: number,
    mayHaveArrived: boolean,
  ): Promise<string | undefined> {
    const value = await requestToJSON(request, { _noClone: true });
    const [log, undo] = await Promise.all([this.#openLog(), this.#openUndo()]);
    return changeLog(async () => {
      this.#noteAddition();
      if (this.#isReplaced(request, place)) return undefined;
      const taken = new Set(await log.keys());
      let created = place;
      while (taken.has(String(created))) created += ID_STEP;
      const [id, metadata] = [String(created), constructMetadata(request, created)];
      try {
        // The request goes last: where anything fails, nobody sends what its writer has to write again.
        if (undoRedo.length > 0) await undo.upsert(id, metadata, undoRedo);
        if (mayHaveArrived) await this.noteSent(id);
        await log.upsert(id, metadata, value);
      } catch (error) {
        await this.#remove(id);
        throw error;
      }
      return id;
    });
  }

  async #find<R extends Pick<LogRow, 'key'>>(
    fields: (keyof R & string)[],
    selector?: Selector,
  ): Promise<R[]> {
    const rows = await (await this.#openLog()).find<R>({ selector, fields });
    // Not every kind of store sorts.
    return rows.sort((row1, row2) => (row1.key < row2.key ? -1 : 1));
  }

  /** Gives the requests of the log, or of one address, in their order. */
  read(url?: string): Promise<LogRow[]> {
    return this.#find(['key', 'metadata', 'value'], url == null ? undefined : { 'metadata.url': url });
  }

  /** Tells what requests there are without reading their bodies, among which there may be many photos. */
  list(): Promise<Omit<LogRow, 'value'>[]> {
    return this.#find(['key', 'metadata']);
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
    return changeLog(async () => {
      const store = await this.#openLog();
      for (const { key, metadata, value } of await this.read(url)) {
        const { 'if-match': expected, ...headers } = value.headers;
        if (!expected || expected === '*') continue;
        await store.upsert(key, metadata, { ...value, headers: { ...headers, ...condition } });
      }
    });
  }

  /** Gives the version of an address that the server had when the edits began that wait for it. */
  async findExpectedTag(url: string): Promise<string | undefined> {
    const tags = (await this.read(url)).map(({ value }) => value.headers['if-match']);
    return tags.find((tag) => tag && !isMadeTag(tag));
  }

  /** Gives the version of an address that the server had when the edits began that a page knows of. */
  async findServerTag(url: string): Promise<string | null> {
    return (await this.findExpectedTag(url)) ?? this.#replayedTags.get(url) ?? null;
  }

  #isReplaced({ url, method }: Pick<Request, 'url' | 'method'>, place: number): boolean {
    return REPLACED.includes(method) && place < (this.#replacedUntil.get(url) ?? 0);
  }

  /** Forgets what a later write has replaced as a whole, also where that is yet to come: it may have failed late. */
  async removeReplaced(url: string, place: number): Promise<void> {
    this.#replacedUntil.set(url, Math.max(place, this.#replacedUntil.get(url) ?? 0));
    if (await this.isEmpty()) return;
    await changeLog(async () => {
      const replaced = (await this.list()).filter(({ key, metadata }) =>
        this.#isReplaced(metadata, Number(key)),
      );
      for (const { key } of replaced) await this.#remove(key);
    });
  }

  /** Puts another request in the place of one. */
  write(id: string, metadata: RequestMetadata, value: RequestRecord): Promise<void> {
    this.#versions.set(id, this.getVersion(id) + 1);
    return changeLog(async () => {
      this.#noteAddition();
      await (await this.#openLog()).upsert(id, metadata, value);
    });
  }

  /** Notes that a request goes out: until the server's answer is here, nobody knows whether it has arrived. */
  async noteSent(id: string): Promise<void> {
    await (await this.#openSent()).upsert(id, {}, {});
  }

  async mayHaveArrived(id: string): Promise<boolean> {
    return (await (await this.#openSent()).findByKey(id)) != null;
  }

  /** Forgets that a request went out, since it is known what the server has made of it. */
  async forgetSent(id: string): Promise<void> {
    await (await this.#openSent()).removeByKey(id);
  }

  /** Tells requests apart that have been in the same place. */
  getVersion(id: string): number {
    return this.#versions.get(id) ?? 0;
  }

  remove(id: string): Promise<void> {
    return changeLog(() => this.#remove(id));
  }

  async #remove(id: string): Promise<void> {
    const [log, undo] = await Promise.all([this.#openLog(), this.#openUndo()]);
    await Promise.all([log.removeByKey(id), undo.removeByKey(id)]);
    await this.forgetSent(id);
    this.#resourceIds.delete(id);
    this.#versions.delete(id);
  }
}
