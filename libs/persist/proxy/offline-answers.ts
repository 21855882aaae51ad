import { constructShreddedData } from '../cache/entity-rows';
import { persistenceManager } from '../interception/persistence-manager';
import { logger } from '../logger';
import { EXPIRATION_HEADER, MADE_TAG_HEADER, makeTag, URL_HEADER } from '../records/headers';
import { requestToJSON } from '../records/request-record';
import { type ResponseRecord, responseFromJSON, setResponsePayload } from '../records/response-record';
import { persistenceStoreManager } from '../stores/store-manager';

const PREFIX = 'Stowvane Toolkit DefaultResponseProxy: ';

/** Makes the record of an answer that gives back what the request has sent. */
async function toAnswerRecord(request: Request): Promise<ResponseRecord> {
  const { url, headers, body } = await requestToJSON(request);
  const added = { 'content-type': 'application/json', [EXPIRATION_HEADER]: '', [URL_HEADER]: url };
  return { status: 200, statusText: 'OK', headers: { ...headers, ...added }, body };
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
  return value == null ? answer : setResponsePayload(answer, value);
}
