import { constructMetadata } from '../cache/cache-keys';
import { resourceChanges } from '../cache/entity-rows';
import { isInScope, type Scope } from '../interception/scope';
import { logger } from '../logger';
import { isMadeTag } from '../records/headers';
import { requestFromJSON, requestToJSON } from '../records/request-record';
import { toEntryId } from '../stores/store';
import { Replay, type SyncEvent } from './replay';
import { SyncLog } from './sync-log';
import { applyUndoRedo, selectResources, type UndoRedoRecord } from './undo-redo';

const PREFIX = 'Stowvane Toolkit PersistenceSyncManager: ';

export interface SyncLogEntry {
  requestId: string;
  request: Request;
  /** Takes the write back from the stored resources. Tells whether it had changed any. */
  undo(): Promise<boolean>;
  redo(): Promise<boolean>;
}

/** May answer "replay" with the request to send, such as one with the credentials that the log doesn't keep. */
export type SyncListener = (event: SyncEvent) => Promise<Request | null | undefined>;

interface ListenerEntry {
  type: string;
  listener: SyncListener;
  scope?: Scope;
}

interface InsertOptions {
  undoRedoDataArray?: (UndoRedoRecord | null)[];
  /** The request's place in the log, from `_takePlace`. Default: its end. */
  place?: number;
  /** Whether it went out already, and nobody knows whether it has arrived. Default: false. */
  mayHaveArrived?: boolean;
}

/** Keeps the requests that were answered without the server, and sends them when there is a network again. */
export class PersistenceSyncManager {
  _eventListeners: ListenerEntry[] = [];
  _readingSyncLog?: Promise<SyncLogEntry[]>;
  readonly #log = new SyncLog();
  readonly #replay: Replay;

  /** @param noteStores hears of the stores that edits are about to be written to */
  constructor(
    isOnline: () => boolean,
    private readonly noteStores: (names: string[]) => Promise<void>,
  ) {
    this.#replay = new Replay(this.#log, isOnline, (event) =>
      this._callEventListener(event, this.#findListeners(event)),
    );
  }

  /** Gives a request its place among others before anything is known of its fate. */
  _takePlace(): Promise<number> {
    return this.#log.takePlace();
  }

  /**
   * Logs a request, whose body is read for it, and gives the id that it has in the log. It gives none for one that the
   * server needn't hear of, having accepted a later one.
   */
  async insertRequest(request: Request, options: InsertOptions = {}): Promise<string | undefined> {
    logger.log(`${PREFIX}insertRequest() for Request with url: ${request.url}`);
    const { undoRedoDataArray = [], place = await this._takePlace(), mayHaveArrived = false } = options;
    const undoRedo = undoRedoDataArray.filter((record) => record != null);
    return this.#log.add(request, undoRedo, place, mayHaveArrived);
  }

  /** Takes a request out of the log and gives it. What it has done to the stored resources stays. */
  async removeRequest(requestId: string): Promise<Request | undefined> {
    logger.log(`${PREFIX}removeRequest() for Request with requestId: ${requestId}`);
    const request = await this.#log.readRequest(requestId);
    if (!request) return undefined;
    try {
      await this.#log.remove(requestId);
      return request;
    } catch {
      logger.log(`${PREFIX}removeRequest() error for Request with requestId: ${requestId}`);
      return undefined;
    }
  }

  /** Puts another request in the place of one in the log. */
  async updateRequest(requestId: string, request: Request): Promise<void> {
    logger.log(`${PREFIX}updateRequest() for Request with requestId: ${requestId}`);
    await this.#log.write(requestId, constructMetadata(request), await requestToJSON(request));
  }

  /** Gives the log in the order in which the requests were made. */
  getSyncLog(): Promise<SyncLogEntry[]> {
    logger.log(`${PREFIX}getSyncLog()`);
    this._readingSyncLog ??= this.#readEntries().finally(() => {
      this._readingSyncLog = undefined;
    });
    return this._readingSyncLog;
  }

  async #readEntries(): Promise<SyncLogEntry[]> {
    const rows = await this.#log.read();
    return Promise.all(
      rows.map(async ({ key, value }) => ({
        requestId: key,
        request: (await requestFromJSON(value))!,
        undo: () => resourceChanges.run(() => this.#apply(key, 'undo')),
        redo: () => resourceChanges.run(() => this.#apply(key, 'redo')),
      })),
    );
  }

  async #apply(requestId: string, direction: 'undo' | 'redo'): Promise<boolean> {
    const records = await this.#log.readUndoRedo(requestId);
    await this.#write(records, direction);
    return records.length > 0;
  }

  async #write(records: UndoRedoRecord[], direction: 'undo' | 'redo'): Promise<void> {
    await this.noteStores(records.map(({ storeName }) => storeName));
    await applyUndoRedo(records, direction);
  }

  /**
   * Puts the last of the edits that wait above what the stored resources are now. The caller has its turn among the
   * changes of these.
   * @param isWanted tells whose edits count, by their ids in the log
   * @param resourceIds the resources that may have changed. Default: all
   */
  async _redoLog(isWanted: (requestId: string) => boolean, resourceIds?: string[]): Promise<void> {
    if (await this.#log.isEmpty()) return;
    for await (const records of this.#readLastEdits(isWanted, resourceIds))
      await this.#write(records, 'redo');
  }

  /** Gives what the edits that wait have made of some resources: their values by id, null for those that are removed. */
  async _readEdits(resourceIds: string[]): Promise<Map<string, unknown>> {
    const values = new Map<string, unknown>();
    for await (const records of this.#readLastEdits(() => true, resourceIds)) {
      for (const { storeName, undoRedoData } of records) {
        for (const { key, redo = null } of undoRedoData) values.set(toEntryId(storeName, key), redo);
      }
    }
    return values;
  }

  /** Gives what some resources were when the edits began that wait: their values by id, null for new ones. */
  async _readOriginals(resourceIds: string[]): Promise<Map<string, unknown>> {
    const values = new Map<string, unknown>();
    for (const requestId of await this.#log.keys()) {
      const changed = await this.#log.readResourceIds(requestId);
      if (!changed.some((id) => resourceIds.includes(id) && !values.has(id))) continue;
      for (const { storeName, undoRedoData } of await this.#log.readUndoRedo(requestId)) {
        for (const { key, undo = null } of undoRedoData) {
          const id = toEntryId(storeName, key);
          if (!values.has(id)) values.set(id, undo);
        }
      }
    }
    return values;
  }

  /** Tells whether no request waits, mostly without the disk. */
  _isLogEmpty(): Promise<boolean> {
    return this.#log.isEmpty();
  }

  /** Gives the last edit of each resource, request by request, since there may be many photos among them. */
  async *#readLastEdits(
    isWanted: (requestId: string) => boolean,
    resourceIds?: string[],
  ): AsyncGenerator<UndoRedoRecord[]> {
    const changed = resourceIds && new Set(resourceIds);
    const lastEdits = new Map<string, string>();
    for (const requestId of (await this.#log.keys()).filter(isWanted)) {
      for (const resourceId of await this.#log.readResourceIds(requestId)) {
        if (!changed || changed.has(resourceId)) lastEdits.set(resourceId, requestId);
      }
    }
    for (const requestId of new Set(lastEdits.values())) {
      const records = await this.#log.readUndoRedo(requestId);
      const isLast = (resourceId: string) => lastEdits.get(resourceId) === requestId;
      yield selectResources(records, isLast);
    }
  }

  /**
   * Gives a write that expects a version which was made up here, without a network, the one that the server knows. Pages
   * hold on to what an answer has told them.
   */
  async _expectServerVersion(request: Request): Promise<Request> {
    if (!isMadeTag(request.headers.get('if-match') ?? '')) return request;
    const headers = new Headers(request.headers);
    const tag = await this.#log.findServerTag(request.url);
    if (tag) headers.set('if-match', tag);
    else headers.delete('if-match');
    return new Request(request, { headers });
  }

  /** Gives the version of an address that the writes expect which wait for it, if they do. */
  async _findExpectedTag(url: string): Promise<string | undefined> {
    const tag = (await this.#log.isEmpty()) ? undefined : await this.#log.findExpectedTag(url);
    return tag === '*' ? undefined : tag;
  }

  /** Forgets older writes of an address that the server has accepted a whole new state of. */
  _removeReplaced(url: string, place: number): Promise<void> {
    return this.#log.removeReplaced(url, place);
  }

  /** @param scope a pattern that has to be found in a request's address. Default: all addresses */
  addEventListener(type: string, listener: SyncListener, scope?: Scope): void {
    this._eventListeners.push({ type: type.toLowerCase(), listener, scope });
  }

  removeEventListener(type: string, listener: SyncListener, scope?: Scope): void {
    logger.log(`${PREFIX}removeEventListener() for type: ${type} and scope: ${scope}`);
    this._eventListeners = this._eventListeners.filter(
      (entry) => entry.type !== type.toLowerCase() || entry.listener !== listener || entry.scope !== scope,
    );
  }

  #findListeners({ type, request }: SyncEvent): ListenerEntry[] {
    return this._eventListeners.filter(
      ({ type: wanted, scope }) => wanted === type && (scope == null || isInScope(request.url, scope)),
    );
  }

  /** Asks listeners one after the other until one gives an answer. */
  async _callEventListener(event: SyncEvent, entries: ListenerEntry[]): Promise<Request | null> {
    for (const { listener } of entries) {
      const answer = await listener(event);
      if (answer != null) return answer;
    }
    return null;
  }

  /**
   * Sends what is in the log: first what writes, in its order, then what reads. Each request leaves the log when the
   * server has accepted it, a DELETE also when there is nothing to remove. The first that it doesn't accept ends the run,
   * and the promise rejects with a `ReplayError`. A sign-in page is no acceptance: call this again once people have
   * signed in. Call it as soon as there is a network: a PATCH or POST that the server gets before what waits for its
   * address may be undone by that.
   *
   * Where an answer is lost, the request is sent again, and a POST then counts twice. The event "replay" says by
   * `mayHaveArrived` when that may be: a listener can ask the server, and take the request out by `removeRequest` if it
   * has arrived. Then it isn't sent.
   *
   * The log keeps no credentials. Where the server wants them in headers, answer the event "replay" with a request that
   * has them. When the user changes, remove what another one has written before you call this.
   */
  sync(): Promise<void> {
    return this.#replay.run();
  }
}
