import { constructMetadata } from '../cache/cache-keys';
import { resourceChanges } from '../cache/entity-rows';
import { isInScope, type Scope } from '../interception/scope';
import { logger } from '../logger';
import { isMadeTag } from '../records/headers';
import { requestFromJSON, requestToJSON } from '../records/request-record';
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
}

/** Keeps the requests that were answered without the server, and sends them when there is a network again. */
export class PersistenceSyncManager {
  _eventListeners: ListenerEntry[] = [];
  _readingSyncLog?: Promise<SyncLogEntry[]>;
  readonly #log = new SyncLog();
  readonly #replay: Replay;

  constructor(isOnline: () => boolean) {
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
    const { undoRedoDataArray = [], place = await this._takePlace() } = options;
    const undoRedo = undoRedoDataArray.filter((record) => record != null);
    return this.#log.add(request, undoRedo, place);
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
    await applyUndoRedo(records, direction);
    return records.length > 0;
  }

  /**
   * Puts the last of the edits that wait above what the stored resources are now. The caller has its turn among the
   * changes of these.
   * @param isWanted tells whose edits count, by their ids in the log
   * @param resourceIds the resources that may have changed. Default: all
   */
  async _redoLog(isWanted: (requestId: string) => boolean, resourceIds?: string[]): Promise<void> {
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
      await applyUndoRedo(selectResources(records, isLast), 'redo');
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
   * server has accepted it, a DELETE also when there is nothing to remove. The first that it doesn't accept ends the run, and the promise rejects with a `ReplayError`.
   * Call it as soon as there is a network: a PATCH or POST that the server gets before what waits for its address may be
   * undone by that.
   *
   * The log keeps no credentials. Where the server wants them in headers, answer the event "replay" with a request that
   * has them. When the user changes, remove what another one has written before you call this.
   */
  sync(): Promise<void> {
    return this.#replay.run();
  }
}
