import { persistenceManager } from '../interception/persistence-manager';
import { logger } from '../logger';
import { EXPIRATION_HEADER } from '../records/headers';
import { _cloneResponse, isCachedResponse } from '../records/response-record';
import { withAcceptedEdits } from './edits-on-top';
import { type EndpointOptions, withEndpoint } from './endpoints';

const PREFIX = 'Stowvane Toolkit cacheStrategies: ';
const PARTIAL_CONTENT = 206;

/** Decides what becomes of the answer to a reading request: whether it is stored, and whether it is too old. */
export type CacheStrategy = (
  request: Request,
  response: Response,
  options?: EndpointOptions,
) => Promise<Response>;

/** Gives the value of a directive, or true when it has none. */
function getCacheControlDirective(headers: Headers, name: string): string | true | undefined {
  const items = headers.get('Cache-Control')?.split(',') ?? [];
  const item = items.map((text) => text.trim()).find((text) => text.startsWith(name));
  if (item == null) return undefined;
  return item.includes('=') ? item.split('=')[1].trim() : true;
}

function setExpiration({ headers }: Response, date: string, source: string): void {
  headers.set(EXPIRATION_HEADER, date);
  logger.log(`${PREFIX}Set ${EXPIRATION_HEADER} header based on HTTP ${source} header`);
}

function handleExpires(response: Response): void {
  const expires = response.headers.get('Expires');
  if (expires && !response.headers.get(EXPIRATION_HEADER)) setExpiration(response, expires, 'Expires');
}

function handleMaxAge(request: Request, response: Response): void {
  const maxAge = getCacheControlDirective(response.headers, 'max-age');
  if (maxAge == null) return;
  const start = new Date(request.headers.get('Date') ?? Date.now()).getTime();
  setExpiration(response, new Date(start + Number(maxAge) * 1000).toUTCString(), 'max-age');
}

/** Servers write a plain number, such as 0, for an answer that has never been new. Time makes it no worse. */
const isNeverNew = ({ headers }: Response) => /^-?\d+$/.test(headers.get(EXPIRATION_HEADER) ?? '');

/** The date names a whole second, which has to be over. */
function hasExpired(response: Response): boolean {
  const date = response.headers.get(EXPIRATION_HEADER) ?? '';
  return isNeverNew(response) || Date.parse(date) + 1000 <= Date.now();
}

export const forbidsStoring = ({ headers }: Response): boolean =>
  getCacheControlDirective(headers, 'no-store') != null;

function isNoCache(request: Request, { headers }: Response): boolean {
  if (getCacheControlDirective(headers, 'no-cache')) {
    logger.log(`${PREFIX}Has HTTP no-cache header`);
    return true;
  }
  if (request.headers.get('Pragma')?.trim() !== 'no-cache') return false;
  logger.log(`${PREFIX}Has HTTP Pragma no-cache header`);
  return true;
}

/** Asks the server for a newer answer than the cached one. */
async function revalidate(request: Request, cached: Response, mustRevalidate: boolean): Promise<Response> {
  if (persistenceManager.isOnline()) {
    try {
      const ask = async () =>
        _cloneResponse(await persistenceManager.browserFetch(request), { url: request.url });
      const response = await withAcceptedEdits(request, ask);
      if (response.status < 500) return response;
    } catch (error) {
      request.signal.throwIfAborted();
      logger.log(error);
    }
  }
  return mustRevalidate
    ? new Response(null, { status: 504, statusText: 'Cached response has expired' })
    : cached;
}

async function refresh(request: Request, response: Response): Promise<Response> {
  handleExpires(response);
  handleMaxAge(request, response);
  if (getCacheControlDirective(response.headers, 'must-revalidate') && hasExpired(response)) {
    logger.log(`${PREFIX}Handling revalidation HTTP must-revalidate header`);
    return revalidate(request, response, !isNeverNew(response));
  }
  return isNoCache(request, response) ? revalidate(request, response, false) : response;
}

/** Stores whole answers of the server. Who has asked for them doesn't wait for the disk. */
function store(request: Request, response: Response, options: EndpointOptions): Response {
  const isWhole = response.ok && response.status !== PARTIAL_CONTENT;
  if (!isWhole || isCachedResponse(response) || !['GET', 'HEAD'].includes(request.method)) return response;
  const clone = response.clone();
  withEndpoint(request.url, options, async () => {
    await persistenceManager.getCache().put(request, response);
    logger.log(`${PREFIX}Cached Request/Response`);
  });
  return clone;
}

/** Follows what the server's headers say of caching. */
export function getHttpCacheHeaderStrategy(): CacheStrategy {
  return async (request, response, options = {}) => {
    const current = isCachedResponse(response) ? await refresh(request, response) : response;
    if (!forbidsStoring(current)) return store(request, current, options);
    logger.log(`${PREFIX}Has HTTP no-store header`);
    if (isCachedResponse(current)) current.headers.delete(EXPIRATION_HEADER);
    return current;
  };
}
