import { WorkQueue } from 'zqs/zqworkqueue';
import { logger } from '../logger';
import { EXPIRATION_HEADER, RESOURCE_TYPE_HEADER, URL_HEADER } from '../records/headers';
import {
  _cloneResponse,
  isCachedResponse,
  type ResponseRecord,
  responseFromJSON,
} from '../records/response-record';
import { type PersistenceStore, type StoreKey, type StoreRow, toEntryId } from '../stores/store';
import { persistenceStoreManager } from '../stores/store-manager';
import type { RequestMetadata } from './cache-keys';
import { _getJsonProcessor, _getQueryHandler, type NormalizedQuery, type ShreddedData } from './endpoints';

const PREFIX = 'Stowvane Toolkit DefaultCacheHandler: ';

/** The rows of one store, as a record of one member: its name. */
export type ConvertedData = Record<string, StoreRow[]>;

/**
 * Changes of stored resources and of the log that explains them run one after the other. Otherwise what the server said
 * before an edit could end up above the edit.
 */
export const resourceChanges = new WorkQueue();

export const isKey = (key: unknown): key is string | number => key != null && key !== '';

const getOpenStore = (name: string) => persistenceStoreManager.openStore(name);

/** Tells whether somebody splits the responses of the address into resources. */
export const hasShredder = ({ url }: Request): boolean => _getJsonProcessor(url) != null;

/** Splits a response, which stays readable, into its resources. */
export async function shredResponse(
  { url }: Request,
  response: Response,
): Promise<ShreddedData[] | undefined> {
  const processor = _getJsonProcessor(url);
  if (!processor) return undefined;
  const copy = response.clone();
  try {
    return await processor.shredder(
      copy.headers.has(URL_HEADER) ? copy : await _cloneResponse(copy, { url }),
    );
  } catch (error) {
    const { byteLength } = await response.clone().arrayBuffer();
    if (byteLength > 0) throw error;
    return undefined;
  }
}

export const getResourceIds = ({ name, keys = [] }: ShreddedData): string[] =>
  keys.map((key) => toEntryId(name, key));

/** Whether a write has told of all that an answer is made of, and so of its version. */
export function isRewritten(elements: ShreddedData[], writtenIds: Pick<Set<string>, 'has'>): boolean {
  const ids = elements.flatMap(getResourceIds);
  return ids.length > 0 && ids.every((id) => writtenIds.has(id));
}

function convert({ name, resourceIdentifier, keys = [], data = [] }: ShreddedData): ConvertedData {
  const metadata = { lastUpdated: new Date().toUTCString(), resourceIdentifier };
  return { [name]: keys.map((key, i) => ({ key, metadata, value: data[i] })) };
}

export async function constructShreddedData(
  request: Request,
  response: Response,
): Promise<ConvertedData[] | undefined> {
  return (await shredResponse(request, response))?.map(convert);
}

/** Gives nothing for an address that can't be understood: it may ask for anything. */
function normalizeQuery(url: string): NormalizedQuery | undefined {
  try {
    return _getQueryHandler(url)?.normalizeQueryParameter?.(url);
  } catch (error) {
    logger.log(error);
    return undefined;
  }
}

/** Whether a response held all there is of its resources, so that what it lacks is gone. */
export function _isCompleteCollection(
  metadata: RequestMetadata | undefined,
  elements: ShreddedData[],
): boolean {
  if (!metadata || !['GET', 'HEAD'].includes(metadata.method)) return false;
  if (!elements.every(({ resourceType }) => resourceType === 'collection')) return false;
  const { url, baseUrl } = metadata;
  if (url === baseUrl) return true;
  const query = normalizeQuery(url);
  if (!query || query.searchCriteria || query.offset) return false;
  return query.limit < 0 || (elements[0]?.keys?.length ?? 0) < query.limit;
}

/** Removes from a store what neither some elements nor other responses need. The latter are only read where it has more. */
async function removeUnnamed(
  storeName: string,
  elements: ShreddedData[],
  findNeeded: () => Promise<ShreddedData[]>,
): Promise<void> {
  const store = await getOpenStore(storeName);
  const stored = await store.keys();
  const getKeys = (lists: ShreddedData[]) =>
    new Set(lists.flatMap(({ name, keys = [] }) => (name === storeName ? keys.map(String) : [])));
  const hasMoreThan = (keys: Set<string>) => stored.some((key) => !keys.has(String(key)));
  if (!hasMoreThan(getKeys(elements))) return;
  const named = getKeys([...elements, ...(await findNeeded())]);
  if (hasMoreThan(named)) await store.delete({ selector: { key: { $nin: [...named] } } });
}

/**
 * Writes the resources of a response, and removes those that it would have if they still were there.
 * @param findNeeded gives what other responses need, which stays
 */
export async function cacheShreddedData(
  elements: ShreddedData[],
  metadata?: RequestMetadata,
  findNeeded: () => Promise<ShreddedData[]> = async () => [],
): Promise<void> {
  logger.log(`${PREFIX}cacheShreddedData()`);
  const stores = elements.map(convert).flatMap((element) => Object.entries(element));
  await Promise.all(
    stores.map(async ([name, rows]) => {
      const written = rows.filter(({ key }) => isKey(key));
      if (written.length === 0) return;
      logger.log(`${PREFIX}Updating store with shredded data`);
      await (await getOpenStore(name)).upsertAll(written);
    }),
  );
  if (!_isCompleteCollection(metadata, elements)) return;
  await Promise.all(elements.map(({ name }) => removeUnnamed(name, elements, findNeeded)));
}

export async function deleteShreddedData(elements: ShreddedData[]): Promise<void> {
  await Promise.all(
    elements.map(async ({ name, keys = [] }) => {
      if (!name || keys.length === 0) return;
      const store = await getOpenStore(name);
      await store.delete({ selector: { $or: keys.map((key) => ({ key: { $eq: String(key) } })) } });
    }),
  );
}

/**
 * Gives an element the values that its resources have now, in the order of its keys. Those that are gone leave no gap in a
 * list.
 */
export function fillElement(element: ShreddedData, values: unknown[]): ShreddedData {
  if (element.resourceType === 'single' && values.length === 1) return { ...element, data: values };
  const isThere = (_: unknown, i: number) => values[i] !== undefined;
  return { ...element, keys: element.keys?.filter(isThere), data: values.filter(isThere) };
}

/** Reads many entries at once. Stores that applications bring along may only read one by one. */
export const readAll = <T>(store: PersistenceStore, keys: StoreKey[]): Promise<(T | undefined)[]> =>
  store.findAllByKey?.<T>(keys) ?? Promise.all(keys.map((key) => store.findByKey<T>(key)));

async function readElement(element: ShreddedData): Promise<ShreddedData> {
  return fillElement(element, await readAll(await getOpenStore(element.name), element.keys ?? []));
}

/** Builds a response from its record and marks it as one that the server didn't send now. */
export async function constructResponse(record: ResponseRecord): Promise<Response> {
  logger.log(`${PREFIX}constructResponse()`);
  const response = await responseFromJSON(record);
  if (!isCachedResponse(response)) response.headers.set(EXPIRATION_HEADER, '');
  return response;
}

/** Gives a response the body that resources make. A photo that somebody has replaced may be of another type. */
export async function unshred(url: string, elements: ShreddedData[], response: Response): Promise<Response> {
  const [{ resourceType, data: [value] = [] }] = elements;
  const type = resourceType === 'single' && value instanceof Blob && value.type;
  if (type) response.headers.set('content-type', type);
  return _getJsonProcessor(url)?.unshredder(elements, response) ?? response;
}

/** Gives a response the body that the stored resources make now. */
export async function fillResponseBodyWithShreddedData(
  { url }: Request,
  elements: ShreddedData[] | undefined,
  response: Response,
): Promise<Response> {
  logger.log(`${PREFIX}fillResponseBodyWithShreddedData()`);
  if (url && !response.headers.has(URL_HEADER)) response.headers.set(URL_HEADER, url);
  if (elements?.length === 1 && elements[0].resourceType === 'single') {
    response.headers.set(RESOURCE_TYPE_HEADER, 'single');
  }
  if (!_getJsonProcessor(url) || !elements?.length) return response;
  return unshred(url, await resourceChanges.run(() => Promise.all(elements.map(readElement))), response);
}
