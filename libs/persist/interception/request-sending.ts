import { logger } from '../logger';
import type { HeaderRecord } from '../records/headers';

const PREFIX = 'Stowvane Toolkit PersistenceXMLHttpRequest: ';

export const BODILESS_METHODS = ['GET', 'HEAD', 'DELETE'];

/** What pages hand to `send`. */
export type RequestData = Document | XMLHttpRequestBodyInit | null;

/** What a request object says of the request that it is to send. */
interface Sender {
  _method: string;
  _requestHeaders: HeaderRecord;
  _abortController?: AbortController;
  withCredentials: boolean;
  timeout: number;
}

/** Documents go as XML. The type of a blob counts where the page has set no content type. */
function toBody(data: RequestData): BodyInit | null {
  if (!(data instanceof Document)) return data;
  return new Blob([new XMLSerializer().serializeToString(data)], { type: 'application/xml;charset=utf-8' });
}

export function _getRequestInit(
  { _method, _requestHeaders, _abortController, withCredentials }: Sender,
  data: RequestData,
): RequestInit {
  const headers = new Headers();
  for (const [name, value] of Object.entries(_requestHeaders)) headers.append(name, value);
  return {
    method: _method,
    headers,
    mode: 'cors',
    cache: 'default',
    credentials: withCredentials ? 'include' : 'same-origin',
    body: BODILESS_METHODS.includes(_method) ? undefined : toBody(data),
    signal: _abortController?.signal,
  };
}

/** Asks for a response and gives up after the time limit of the request object. */
export function _fetchWithTimeout(
  url: string,
  init: RequestInit,
  { timeout, _abortController }: Sender,
): Promise<Response> {
  logger.log(`${PREFIX}Calling fetchWithTimeout`);
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => {
      logger.log(`${PREFIX}Request Timedout: ${url}`);
      reject(new DOMException('Fetch Timeout', 'TimeoutError'));
      _abortController?.abort();
    }, timeout);
    fetch(url, init)
      .then(resolve, reject)
      .finally(() => clearTimeout(timer));
  });
}
