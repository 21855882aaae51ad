import { markReplay } from '../records/replay-mark';
import { requestFromJSON } from '../records/request-record';
import { isCachedResponse } from '../records/response-record';
import { runAlone, type SyncLog } from './sync-log';
import type { WriteTurns } from './write-turns';

/** "replay" comes before a logged request is sent, "replayed" after the server has accepted it. */
export interface SyncEvent {
  type: 'replay' | 'replayed';
  requestId: string;
  request: Request;
  /** The server's answer, with "replayed". */
  response?: Response;
}

/** Why a replay has ended early. What it has not sent is still in the log. */
export class ReplayError extends Error {
  override readonly name = 'ReplayError';

  constructor(
    readonly requestId: string,
    readonly request: Request,
    /** The server's answer. Absent when there was none. */
    readonly response?: Response,
    options?: ErrorOptions,
  ) {
    super(`${request.method} ${request.url} was not accepted: ${response?.status ?? 'no answer'}`, options);
  }
}

interface LoggedRequest {
  requestId: string;
  request: Request;
}

const isReading = ({ request }: LoggedRequest) => request.method === 'GET' || request.method === 'HEAD';

/** Puts what reads after all that writes, so that it reads the result. */
export function _reorderSyncLog<E extends LoggedRequest>(entries: E[]): E[] {
  return [...entries.filter((entry) => !isReading(entry)), ...entries.filter(isReading)];
}

/** Sends the requests of the log one after the other, each once. */
export class Replay {
  #run?: Promise<void>;
  /** What the server has accepted while the store failed to forget it. */
  readonly #accepted = new Set<string>();

  constructor(
    private readonly log: SyncLog,
    private readonly turns: WriteTurns,
    private readonly isOnline: () => boolean,
    private readonly askListeners: (event: SyncEvent) => Promise<Request | null | undefined>,
  ) {}

  /** Whoever calls during a run waits for that one. */
  run(): Promise<void> {
    this.#run ??= runAlone('replay', () => this.#sendAll()).finally(() => {
      this.#run = undefined;
    });
    return this.#run;
  }

  async #sendAll(): Promise<void> {
    const rows = await this.log.read();
    const requests = rows.map(async ({ key, value }) => ({
      requestId: key,
      request: (await requestFromJSON(value))!,
    }));
    for (const entry of _reorderSyncLog(await Promise.all(requests))) {
      await this.turns.replay(entry.request.url, () => this.#settle(entry));
    }
  }

  async #settle({ requestId, request }: LoggedRequest): Promise<void> {
    // A later edit or another page may have taken it out of the log, or changed it.
    const current = await this.log.readRequest(requestId);
    if (!current) return;
    let response: Response | undefined;
    try {
      if (!this.#accepted.has(requestId)) response = await this.#send(requestId, current);
      if (response && (!response.ok || isCachedResponse(response))) throw new Error(response.statusText);
      this.#accepted.add(requestId);
      await this.log.remove(requestId);
      this.#accepted.delete(requestId);
      if (!response) return;
      await this.log.passOnTag(request.url, response.headers.get('etag'));
      await this.askListeners({ type: 'replayed', requestId, request, response });
    } catch (cause) {
      throw new ReplayError(requestId, request, response, { cause });
    }
  }

  async #send(requestId: string, request: Request): Promise<Response> {
    if (!this.isOnline()) throw new Error('There is no network.');
    const answer = await this.askListeners({ type: 'replay', requestId, request });
    return fetch(markReplay(answer ?? request, requestId));
  }
}
