import { constructShreddedData } from '../cache/entity-rows';
import { persistenceManager } from '../interception/persistence-manager';
import { logger } from '../logger';
import type { BodyRecord } from '../records/body-record';
import { EXPIRATION_HEADER, MADE_TAG_HEADER, makeTag, URL_HEADER } from '../records/headers';
import { requestToJSON } from '../records/request-record';
import { type ResponseRecord, responseFromJSON, setResponsePayload } from '../records/response-record';
import { persistenceStoreManager } from '../stores/store-manager';

const PREFIX = 'Stowvane Toolkit DefaultResponseProxy: ';

const JSON_TYPE = 'application/json';

/** Only what is JSON is called that: older code takes JSON that it can't read for a failed write. */
function getAnswerType(sentType: string, { text, arrayBuffer }: BodyRecord = {}): string | undefined {
  if (!text) return arrayBuffer && sentType;
  try {
    JSON.parse(text);
    return JSON_TYPE;
  } catch {
    return sentType;
  }
}

/** Makes the record of an answer that gives back what the request has sent. */
async function toAnswerRecord(request: Request): Promise<ResponseRecord> {
  const { url, headers, body } = await requestToJSON(request);
  const { 'content-type': sentType = '', ...others } = headers;
  const type = getAnswerType(sentType, body);
  const added = { ...(type && { 'content-type': type }), [EXPIRATION_HEADER]: '', [URL_HEADER]: url };
  return { status: 200, statusText: 'OK', headers: { ...others, ...added }, body };
}

/** Answers a PUT in the server's place: the resource is now what the request says. */
export async function handleOfflinePut(request: Request): Promise<Response> {
  logger.log(`${PREFIX}Processing offline logic for default PUT Handler`);
  const record = await toAnswerRecord(request);
  const { 'if-match': match, 'if-none-match': noneMatch, ...headers } = record.headers;
  if (!match && !noneMatch) return responseFromJSON(record);
  logger.log(`${PREFIX}Generating ETag for offline Response for default PUT Handler`);
  const tag = makeTag();
  return responseFromJSON({ ...record, headers: { ...headers, etag: tag, [MADE_TAG_HEADER]: tag } });
}

/** The last part of an address names the resource. */
export function getItemId(url: string): string {
  const id = new URL(url).pathname.split('/').findLast((part) => part !== '') ?? '';
  try {
    return decodeURIComponent(id);
  } catch {
    return id;
  }
}

/** Answers a DELETE in the server's place, with the resource where it is known. */
export async function handleOfflineDelete(request: Request): Promise<Response> {
  logger.log(`${PREFIX}Processing offline logic for default DELETE Handler`);
  const answer = await responseFromJSON(await toAnswerRecord(request));
  await persistenceManager.getCache()._whenStored();
  const [element] = (await constructShreddedData(request, answer)) ?? [];
  if (!element) return answer;
  const store = await persistenceStoreManager.openStore(Object.keys(element)[0]);
  const value = await store.findByKey(getItemId(request.url));
  if (value == null) return answer;
  const found = await setResponsePayload(answer, value);
  if (!found.headers.has('content-type')) found.headers.set('content-type', JSON_TYPE);
  return found;
}
