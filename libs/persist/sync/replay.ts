import { logger } from '../logger';
import { markReplay } from '../records/replay-mark';
import { asksToSignIn, isCachedResponse } from '../records/response-record';
import { isFulfilled } from './acceptance';
import { runAlone } from './page-locks';
import type { SyncLog } from './sync-log';
import { takeReplayTurn } from './write-turns';

/** "replay" comes before a logged request is sent, "replayed" after the server has accepted it. */
export interface SyncEvent {
  type: 'replay' | 'replayed';
  requestId: string;
  request: Request;
  /**
   * With "replay": whether the request went out before, and nobody knows what has become of it. A listener that finds it
   * done takes it out of the log, and it isn't sent.
   */
  mayHaveArrived?: boolean;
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
  request: Pick<Request, 'url' | 'method'>;
}

const isReading = ({ request }: LoggedRequest) => request.method === 'GET' || request.method === 'HEAD';

/** Puts what reads after all that writes, so that it reads the result. */
export function _reorderSyncLog<E extends LoggedRequest>(entries: E[]): E[] {
  return [...entries.filter((entry) => !isReading(entry)), ...entries.filter(isReading)];
}

/** Whether the server has read a request and wants nothing of it. Other failures may come from those in between. */
const isRefused = ({ status }: Response) => status >= 400 && status < 500;

const isAccepted = async (request: Request, response: Response) =>
  isFulfilled(request, response) && !isCachedResponse(response) && !(await asksToSignIn(response));

/** Sends the requests of the log one after the other, each once. */
export class Replay {
  #run?: Promise<void>;
  /** What the server has accepted while the store failed to forget it. */
  readonly #accepted = new Map<string, number>();

  constructor(
    private readonly log: SyncLog,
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
    let rows = await this.log.list();
    // Who calls during a run may have written something since that began.
    while (rows.length > 0) {
      const entries = rows.map(({ key, metadata }) => ({ requestId: key, request: metadata }));
      for (const entry of _reorderSyncLog(entries)) await this.#replay(entry);
      rows = await this.log.list();
    }
  }

  async #replay({ requestId, request: { url } }: LoggedRequest): Promise<void> {
    const event = await takeReplayTurn(url, () => this.#settle(requestId));
    // Only now, or a listener that writes to the same address would wait for itself.
    if (event) await this.askListeners(event);
  }

  /** Gives what listeners have to hear. */
  async #settle(requestId: string): Promise<SyncEvent | undefined> {
    const version = this.log.getVersion(requestId);
    // A later edit or another page may have taken it out of the log, or changed it.
    const request = await this.log.readRequest(requestId);
    if (!request) return undefined;
    let response: Response | undefined;
    try {
      if (this.#accepted.get(requestId) !== version) response = await this.#send(requestId, request.clone());
      if (response && !(await isAccepted(request, response))) throw new Error(response.statusText);
      this.#accepted.set(requestId, version);
      // What somebody has made of it meanwhile has yet to be sent.
      if (this.log.getVersion(requestId) === version) await this.log.remove(requestId);
      this.#accepted.delete(requestId);
      if (!response) return undefined;
      await this.log.passOnTag(request.url, response.headers.get('etag'));
      return { type: 'replayed', requestId, request, response };
    } catch (cause) {
      throw new ReplayError(requestId, request, response, { cause });
    }
  }

  /** Gives the server's answer, or none where a listener has taken the request out of the log. */
  async #send(requestId: string, request: Request): Promise<Response | undefined> {
    if (!this.isOnline()) throw new Error('There is no network.');
    const mayHaveArrived = await this.log.mayHaveArrived(requestId);
    const answer = await this.askListeners({ type: 'replay', requestId, request, mayHaveArrived });
    if (!(await this.log.keys()).includes(requestId)) return undefined;
    // A full disk must not keep back what makes room on it.
    await this.log.noteSent(requestId).catch((error) => logger.log(error));
    const response = await fetch(markReplay(answer ?? request, requestId));
    // Who has to sign in has sent nothing now, but maybe before.
    const isUnsent = isRefused(response) || (!mayHaveArrived && (await asksToSignIn(response)));
    if (isUnsent) await this.log.forgetSent(requestId);
    return response;
  }
}
