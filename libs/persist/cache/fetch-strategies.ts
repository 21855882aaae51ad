import { persistenceManager } from '../interception/persistence-manager';
import { logger } from '../logger';
import { _cloneResponse } from '../records/response-record';
import { withAcceptedEdits, withWaitingEdits } from './edits-on-top';
import { type EndpointOptions, withEndpoint } from './endpoints';

const PREFIX = 'Stowvane Toolkit fetchStrategies: ';

/** Decides where the answer to a reading request comes from. */
export type FetchStrategy = (request: Request, options?: EndpointOptions) => Promise<Response>;

/**
 * Gets what the server says, with the edits on top that wait for it, after somebody had an answer from here already: for
 * example to put it into the cache.
 */
export type ServerResponseCallback = (request: Request, response: Response) => unknown;

/**
 * Asks the server as long as there is one that can answer, and the cache otherwise. Redirects and errors of the request
 * itself are answers too.
 */
export function getCacheIfOfflineStrategy(): FetchStrategy {
  return async (request, options = {}) => {
    logger.log(`${PREFIX}Processing CacheIfOfflineStrategy`);
    if (!persistenceManager.isOnline()) return fetchFromCacheOrServerIfEmpty(request, options);
    try {
      const response = await persistenceManager.browserFetch(request);
      if (response.ok) return _cloneResponse(response, { url: request.url });
      logger.log(`${PREFIX}Response is not ok`);
      if (response.status < 500) return response;
    } catch (error) {
      request.signal.throwIfAborted();
      logger.log(error);
    }
    return fetchFromCacheOrServerIfEmpty(request, options);
  };
}

/** Asks the cache first, and the server only for what isn't there. */
export function getCacheFirstStrategy({
  serverResponseCallback,
}: {
  serverResponseCallback?: ServerResponseCallback;
} = {}): FetchStrategy {
  return (request, options = {}) => fetchFromCacheOrServerIfEmpty(request, options, serverResponseCallback);
}

async function answerQuery(request: Request, options: EndpointOptions): Promise<Response | undefined> {
  logger.log(`${PREFIX}Process queryParams for Request`);
  try {
    return await options.queryHandler?.(request, options);
  } catch (error) {
    logger.log(error);
    return undefined;
  }
}

async function fetchFromCacheOrServerIfEmpty(
  request: Request,
  options: EndpointOptions,
  callback?: ServerResponseCallback,
): Promise<Response> {
  const found = await answerQuery(request, options);
  const cached = found ? found.clone() : await persistenceManager.getCache().match(request);
  if (cached) {
    logger.log(`${PREFIX}Cached Response is not null`);
    if (callback) tellLater(callback, request, options, () => fetchForCallback(request));
    return cached;
  }
  logger.log(`${PREFIX}Cached Response is null`);
  try {
    const response = await persistenceManager.browserFetch(request);
    const answer = response.clone();
    if (callback) tellLater(callback, request, options, async () => response);
    return answer;
  } catch {
    request.signal.throwIfAborted();
    return new Response(null, { status: 503, statusText: 'No cached response exists' });
  }
}

async function fetchForCallback(request: Request): Promise<Response> {
  logger.log(`${PREFIX}Fetch for ServerResponseCallback`);
  return _cloneResponse(await persistenceManager.browserFetch(request), { url: request.url });
}

/** Nobody waits for this, so nobody hears of its failure. */
function tellLater(
  callback: ServerResponseCallback,
  request: Request,
  options: EndpointOptions,
  getResponse: () => Promise<Response>,
): void {
  const tell = async () => {
    const response = await withAcceptedEdits(request, getResponse);
    return callback(request, await withWaitingEdits(request, response));
  };
  setTimeout(() => withEndpoint(request.url, options, tell).catch((error) => logger.log(error)));
}
