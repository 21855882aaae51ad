import type { PlainRecord } from 'zqs/zqcore-base';
import { logger } from '../logger';
import { type BodyRecord, toBody, toBodyRecord } from './body-record';
import { EXPIRATION_HEADER, getContentType, type HeaderRecord, URL_HEADER } from './headers';
import { copyProperties, type RecordOptions, toHeaderRecord } from './request-record';

const PREFIX = 'Stowvane Toolkit persistenceUtils: ';

/** The stored form of a response. */
export interface ResponseRecord extends PlainRecord {
  status: number;
  statusText: string;
  headers: HeaderRecord;
  body?: BodyRecord;
}

interface ResponseOptions extends RecordOptions {
  /** Leaves the body out. */
  excludeBody?: boolean;
}

const SKIPPED = ['body', 'headers'];
/** Answers that have no body by definition. The browser refuses to make them with one. */
const EMPTY_STATUSES = [204, 205, 304];

/** Whether the content type names a text. */
export function _isTextPayload(headers: Headers, countsJson = false): boolean {
  const type = getContentType(headers);
  return type.includes('text/') || (countsJson && /application\/.*json/.test(type));
}

export async function responseToJSON(
  response: Response,
  options: ResponseOptions = {},
): Promise<ResponseRecord> {
  logger.log(`${PREFIX}responseToJSON()`);
  const { _noClone, excludeBody } = options;
  const source = _noClone || excludeBody ? response : response.clone();
  const record = {
    ...copyProperties(source, SKIPPED),
    headers: toHeaderRecord(source.headers),
  } as ResponseRecord;
  if (excludeBody) return record;
  return { ...record, body: toBodyRecord(await source.arrayBuffer(), _isTextPayload(source.headers, true)) };
}

export async function responseFromJSON({
  status,
  statusText,
  headers,
  body,
}: ResponseRecord): Promise<Response> {
  logger.log(`${PREFIX}responseFromJSON()`);
  return new Response(EMPTY_STATUSES.includes(status) ? null : toBody(body), { status, statusText, headers });
}

/** Gives the response with another body: bytes as they are, anything else as its JSON text. */
export async function setResponsePayload(response: Response, payload: unknown): Promise<Response> {
  logger.log(`${PREFIX}setResponsePayload()`);
  const record = await responseToJSON(response, { excludeBody: true });
  if (payload instanceof ArrayBuffer) record.body = { arrayBuffer: payload };
  else if (payload instanceof Blob) record.body = { blob: payload };
  else record.body = { text: JSON.stringify(payload) };
  return responseFromJSON(record);
}

/** Reads a response into a new one that tells which address it answers. */
export async function _cloneResponse(response: Response, options: { url?: string } = {}): Promise<Response> {
  const clone = await responseFromJSON(await responseToJSON(response, { _noClone: true }));
  if (options.url && !clone.headers.has(URL_HEADER)) clone.headers.set(URL_HEADER, options.url);
  return clone;
}

/** Whether this layer has made the response, and not the server. */
export function isCachedResponse(response: Response): boolean {
  return response.headers.has(EXPIRATION_HEADER);
}

/** Whether the server has led on to its sign-in page, as many do once the session has ended, and calls that a success. */
export async function asksToSignIn(response: Response): Promise<boolean> {
  const isPage = response.ok && getContentType(response.headers).includes('text/html');
  // Who has read it already knows what it says.
  if (!isPage || response.bodyUsed) return false;
  // Long ones may break off. The server has read the request by then, and a POST that is sent again counts twice.
  const text = await response
    .clone()
    .text()
    .catch(() => '');
  return /<input\b[^>]*\btype=["']?password\b/i.test(text);
}
