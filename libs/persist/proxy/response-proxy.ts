import { type CacheStrategy, getHttpCacheHeaderStrategy } from '../cache/cache-strategies';
import { withAcceptedEdits, withWaitingEdits } from '../cache/edits-on-top';
import { type EndpointOptions, withEndpoint } from '../cache/endpoints';
import { type FetchStrategy, getCacheIfOfflineStrategy } from '../cache/fetch-strategies';
import type { InterceptedFetchEvent } from '../interception/fetch-event';
import { persistenceManager } from '../interception/persistence-manager';
import { logger } from '../logger';
import { isReplayRequest } from '../records/replay-mark';
import { asksToSignIn, isCachedResponse } from '../records/response-record';
import { isFulfilled } from '../sync/acceptance';
import { inTime } from '../sync/in-time';
import { takeLiveTurn } from '../sync/write-turns';
import { readIfDone } from './arrived-writes';
import { handleOfflineDelete, handleOfflinePut } from './offline-answers';
import { keepWrite, noteAcceptedWrite } from './write-outcomes';

const PREFIX = 'Stowvane Toolkit DefaultResponseProxy: ';

/** Answers a request, from the server or in its place. */
export type RequestHandler = (request: Request) => Promise<Response>;

/**
 * Handlers for single methods. What they answer without a network with a status of 200 to 299 is logged and sent later.
 * An answer made here while the network seemed to be there has to say so, by "x-kestavo-stvk-cache-expiration-date"
 * with the empty text.
 */
export interface RequestHandlers {
  handleGet: RequestHandler;
  handleHead: RequestHandler;
  /** By default a POST and a PATCH need the server, since they don't say what will be there. */
  handlePost: RequestHandler;
  handlePatch: RequestHandler;
  handlePut: RequestHandler;
  handleDelete: RequestHandler;
  handleOptions: RequestHandler;
}

export interface ResponseProxyOptions extends EndpointOptions {
  /** Where answers to GET and HEAD come from. Default: the server, and the cache without one. */
  fetchStrategy?: FetchStrategy | null;
  /** What becomes of them. Default: what the server's caching headers say. */
  cacheStrategy?: CacheStrategy | null;
  requestHandlerOverride?: { [name in keyof RequestHandlers]?: RequestHandlers[name] | null };
}

type CompleteOptions = EndpointOptions & {
  fetchStrategy: FetchStrategy;
  cacheStrategy: CacheStrategy;
  requestHandlerOverride: RequestHandlers;
};

const HANDLER_NAMES = new Map<string, keyof RequestHandlers>([
  ['GET', 'handleGet'],
  ['HEAD', 'handleHead'],
  ['POST', 'handlePost'],
  ['PATCH', 'handlePatch'],
  ['PUT', 'handlePut'],
  ['DELETE', 'handleDelete'],
  ['OPTIONS', 'handleOptions'],
]);
/** Methods that change nothing on the server. */
const READING = ['GET', 'HEAD', 'OPTIONS'];

/**
 * Looks after the addresses of a scope, so that people go on reading and writing without a network:
 *
 *     persistenceStoreManager.setDefaultStoreFactory(DocumentDbPersistenceStoreFactory);
 *     persistenceManager.init();
 *     const proxy = new DefaultResponseProxy({ jsonProcessor });
 *     persistenceManager.register('/machines').addEventListener('fetch', proxy.getFetchEventListener());
 */
export class DefaultResponseProxy implements RequestHandlers {
  readonly _options: Readonly<CompleteOptions>;

  /** @param options get the defaults of what they lack */
  constructor(options: ResponseProxyOptions = {}) {
    options.fetchStrategy ??= getCacheIfOfflineStrategy();
    options.cacheStrategy ??= getHttpCacheHeaderStrategy();
    // In a record of its own: several proxies may have been given the same handlers.
    const handlers = { ...options.requestHandlerOverride };
    for (const name of HANDLER_NAMES.values()) handlers[name] ??= (request) => this[name](request);
    options.requestHandlerOverride = handlers;
    this._options = options as CompleteOptions;
  }

  /** Gives the listener for "fetch" events of a registration. */
  getFetchEventListener(): (event: InterceptedFetchEvent) => void {
    return (event) => event.respondWith(this.processRequest(event.request));
  }

  /** Answers a request, and keeps what has to be kept of it. */
  processRequest(request: Request): Promise<Response> {
    return withEndpoint(request.url, this._options, () => {
      const handler = this._getRequestHandler(request);
      if (!handler) return persistenceManager.browserFetch(request);
      if (READING.includes(request.method)) return this.#read(request, handler);
      return this.#write(request, handler);
    });
  }

  _getRequestHandler(request: Request): RequestHandler | undefined {
    if (isReplayRequest(request)) return (replayed) => this.handleSyncReplay(replayed);
    const name = HANDLER_NAMES.get(request.method);
    return name && this._options.requestHandlerOverride[name];
  }

  async #read(request: Request, handler: RequestHandler): Promise<Response> {
    const answer = await withAcceptedEdits(request, () => handler(request.clone()));
    request.signal.throwIfAborted();
    if (request.method === 'OPTIONS') return answer;
    try {
      return await withWaitingEdits(
        request,
        await this._options.cacheStrategy(request, answer, this._options),
      );
    } catch (error) {
      if (isCachedResponse(answer) || answer.bodyUsed) throw error;
      logger.log(error);
      return answer;
    }
  }

  async #write(request: Request, handler: RequestHandler): Promise<Response> {
    const syncManager = persistenceManager.getSyncManager();
    const place = await syncManager._takePlace();
    // Who replays has taken a turn for it.
    if (isReplayRequest(request)) return this.#writeNow(request, handler, place);
    return takeLiveTurn(request.url, async () =>
      this.#writeNow(await syncManager._expectServerVersion(request), handler, place),
    );
  }

  async #writeNow(request: Request, handler: RequestHandler, place: number): Promise<Response> {
    // Asked in the same moment as the handler asks, since the network comes and goes.
    const isOffline = !persistenceManager.isOnline();
    const answer = await handler(request.clone());
    if (!isReplayRequest(request) && (isOffline || isCachedResponse(answer))) {
      if (answer.ok) await keepWrite(request, answer, place, !isOffline);
    } else if (isFulfilled(request, answer)) {
      const noting = inTime(noteAcceptedWrite(request, answer, place), `Storing what ${request.url} is now`);
      await noting.catch((error) => logger.log(error));
    }
    return answer;
  }

  handleGet(request: Request): Promise<Response> {
    return this._options.fetchStrategy(request, this._options);
  }

  handleHead(request: Request): Promise<Response> {
    return this._options.fetchStrategy(request, this._options);
  }

  handleOptions(request: Request): Promise<Response> {
    return persistenceManager.browserFetch(request);
  }

  handlePost(request: Request): Promise<Response> {
    return handleWithErrorIfOffline(request);
  }

  handlePatch(request: Request): Promise<Response> {
    return handleWithErrorIfOffline(request);
  }

  handlePut(request: Request): Promise<Response> {
    return handleWithOfflineAnswer(request, handleOfflinePut);
  }

  handleDelete(request: Request): Promise<Response> {
    return handleWithOfflineAnswer(request, handleOfflineDelete);
  }

  /** Only the server's own answer counts for a request from the log. */
  async handleSyncReplay(request: Request): Promise<Response> {
    const answer = await persistenceManager.browserFetch(request.clone());
    // It may be the request's own change, whose answer was lost, that the server no longer has the expected version.
    return (answer.status === 412 && (await readIfDone(request))) || answer;
  }
}

async function handleWithErrorIfOffline(request: Request): Promise<Response> {
  if (persistenceManager.isOnline()) return persistenceManager.browserFetch(request);
  return new Response(null, { status: 503, statusText: 'Must provide handlePost override for offline' });
}

/** Asks the server, and answers in its place where there is none or where it fails. */
async function handleWithOfflineAnswer(request: Request, answerOffline: RequestHandler): Promise<Response> {
  logger.log(`${PREFIX}Processing Request with default ${request.method} Handler`);
  if (!persistenceManager.isOnline()) return answerOffline(request);
  try {
    const response = await persistenceManager.browserFetch(request.clone());
    if (response.ok) logger.log(`${PREFIX}Response is ok for default ${request.method} Handler`);
    if (response.status < 500 && !(await asksToSignIn(response))) return response;
  } catch (error) {
    request.signal.throwIfAborted();
    logger.log(error);
  }
  return answerOffline(request);
}
