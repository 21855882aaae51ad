import { logger } from '../logger';
import { getContentType, URL_HEADER } from '../records/headers';
import { requestFromJSON } from '../records/request-record';
import { asksToSignIn } from '../records/response-record';
import { type PersistenceStore, type StoreKey, type StoreOptions, toEntryId } from '../stores/store';
import { persistenceStoreManager } from '../stores/store-manager';
import { readAbstract, selectUnshared, writeAbstract } from './body-abstract';
import { type CacheEntry, DefaultCacheHandler } from './cache-handler';
import { extractBaseUrl, type LookupOptions, readVary } from './cache-keys';
import { type EndpointOptions, type ShreddedData, withEndpoint } from './endpoints';
import { getResourceIds, isRewritten, readAll, resourceChanges } from './entity-rows';

const PREFIX = 'Stowvane Toolkit OfflineCache: ';

const STORE_OPTIONS: StoreOptions = {
  index: ['metadata.baseUrl', 'metadata.url', 'metadata.created'],
  skipMetadata: true,
};

/** How many responses of an address stay whose `Vary` header says that no request will find them. */
const LONE_RESPONSES = 10;

type FoundEntry = Pick<CacheEntry, 'key' | 'value'>;

export interface InternalMatch {
  key: StoreKey;
  resourceType: 'single' | 'collection' | 'unknown';
}

/** All there is of some resources, as far as responses of an address have told. */
export interface StoredCollection {
  /** Whether the server still says so, as far as that is known. */
  isCurrent: boolean;
  ids: Set<string>;
}

/** What a stored response is made of. */
interface Content {
  key: StoreKey;
  baseUrl: string;
  elements: ShreddedData[];
}

const isList = ({ resourceType }: ShreddedData) => resourceType === 'collection';

/** Whether a response is for everybody who sends what this request sends. */
function passesVaryCheck(request: Request, { requestData, responseData }: CacheEntry['value']): boolean {
  const { vary } = responseData.headers;
  if (!vary) return true;
  logger.log(`${PREFIX}Processing HTTP Vary header`);
  if (vary.trim() === '*') return false;
  return readVary(vary.toLowerCase()).every((name) => {
    const [live, cached] = [request.headers.get(name) || '', requestData.headers[name] || ''];
    logger.log(`${PREFIX}HTTP Vary header name: ${name}`);
    logger.log(`${PREFIX}Request HTTP Vary header value: ${live}`);
    logger.log(`${PREFIX}Cached HTTP Vary header value: ${cached}`);
    return live === cached;
  });
}

function selectVarying(entries: FoundEntry[], request: Request, { ignoreVary }: LookupOptions): FoundEntry[] {
  return ignoreVary ? entries : entries.filter(({ value }) => passesVaryCheck(request, value));
}

/**
 * Keeps responses with the requests that they answer. Its operations log what fails and never reject: who finds nothing
 * here asks the server.
 */
export class OfflineCache {
  readonly _shreddedNamesStoreName: string;
  /** The keys that this cache knows of. They make searches fast; the store has the last word. */
  _cacheKeys: StoreKey[] = [];
  _createStorePromise?: Promise<PersistenceStore>;
  readonly #puts = new Set<Promise<void>>();
  /** The number of the latest response for each key. Earlier ones that are still being stored are out of date. */
  readonly #latest = new Map<StoreKey, number>();
  #lastPut = 0;
  /** The responses that are no lists of resources, by key. Reading hundreds of them for each list would take long. */
  readonly #noLists = new Map<string, Content>();

  /** @param handleResourcesStored is called when the cache opens and when a response has brought resources along */
  constructor(
    readonly _name: string,
    readonly _storeName: string,
    private readonly handleResourcesStored?: () => Promise<void>,
  ) {
    if (!_name) throw new TypeError('A name must be provided to create an OfflineCache!');
    if (!_storeName) throw new TypeError('A persistence store must be provided to create an OfflineCache!');
    this._shreddedNamesStoreName = `${_storeName}_OPT_INT_SHRED_STORE_NAMES_`;
  }

  _getStore(): Promise<PersistenceStore> {
    this._createStorePromise ??= this.#openStore().catch((error) => {
      this._createStorePromise = undefined;
      throw error;
    });
    return this._createStorePromise;
  }

  async #openStore(): Promise<PersistenceStore> {
    const store = await persistenceStoreManager.openStore(this._storeName, STORE_OPTIONS);
    this._cacheKeys = await store.keys();
    // The last visit may have ended after an edit was logged and before it showed.
    await resourceChanges.run(async () => this.handleResourcesStored?.());
    return store;
  }

  /** Lists the stores that responses of this cache have brought resources into. */
  _getShreddedNamesStore(): Promise<PersistenceStore> {
    return persistenceStoreManager.openStore(this._shreddedNamesStoreName, STORE_OPTIONS);
  }

  /** Does the work on all that came until now, or logs why it fails and gives what stands for nothing. */
  async #attempt<T, N>(work: () => Promise<T>, nothing: N, description: string): Promise<T | N> {
    try {
      await this._whenStored();
      return await work();
    } catch (error) {
      logger.log(description);
      logger.log(error);
      return nothing;
    }
  }

  /** Resolves when all responses that came until now are stored. */
  async _whenStored(): Promise<void> {
    await Promise.all(this.#puts);
  }

  async #search(request: Request, options?: LookupOptions): Promise<FoundEntry[]> {
    const store = await this._getStore();
    const criteria = DefaultCacheHandler.constructSearchCriteria(request, options);
    return store.find<FoundEntry>({ ...criteria, fields: ['key', 'value'] });
  }

  async #selectEntries(request: Request, options: LookupOptions): Promise<FoundEntry[]> {
    return selectVarying(await this.#search(request, options), request, options);
  }

  async #findEntries(request: Request, options: LookupOptions = {}): Promise<FoundEntry[]> {
    const store = await this._getStore();
    const keys = DefaultCacheHandler.getMatchedCacheKeys(request, options, this._cacheKeys);
    const values = await Promise.all(keys.map((key) => store.findByKey<CacheEntry['value']>(key)));
    const known = values.flatMap((value, i) => (value ? { key: keys[i], value } : []));
    const entries = selectVarying(known, request, options);
    return entries.length > 0 ? entries : this.#selectEntries(request, options);
  }

  async #toResponse(request: Request, { value }: FoundEntry, options: LookupOptions = {}): Promise<Response> {
    logger.log(`${PREFIX}Converting cached entry to Response object`);
    const response = await DefaultCacheHandler.constructResponse(value.responseData);
    if (request.url && !response.headers.has(URL_HEADER)) response.headers.set(URL_HEADER, request.url);
    if (value.isOutdated) response.headers.append('cache-control', 'no-cache');
    const elements = options.ignoreBody ? undefined : readAbstract(value);
    return elements
      ? DefaultCacheHandler.fillResponseBodyWithShreddedData(request, elements, response)
      : response;
  }

  /** Gives the first response that the cache has for a request. */
  match(request: Request, options?: LookupOptions): Promise<Response | undefined> {
    const find = async () => {
      const [entry] = await this.#findEntries(request, options);
      return entry && this.#toResponse(request, entry, options);
    };
    return this.#attempt(find, undefined, `error finding match for request with url: ${request.url}`);
  }

  matchAll(request: Request, options?: LookupOptions): Promise<Response[] | undefined> {
    logger.log(`${PREFIX}matchAll() for Request with url: ${request.url}`);
    const find = async () => {
      const entries = await this.#findEntries(request, options);
      if (entries.length === 0) return undefined;
      return Promise.all(entries.map((entry) => this.#toResponse(request, entry, options)));
    };
    return this.#attempt(find, undefined, `error finding all matches for request with url: ${request.url}`);
  }

  _internalMatch(request: Request, options?: LookupOptions): Promise<InternalMatch | undefined> {
    const find = async (): Promise<InternalMatch | undefined> => {
      const [entry] = await this.#findEntries(request, options);
      if (!entry) return undefined;
      const elements = readAbstract(entry.value);
      if (!elements) return { key: entry.key, resourceType: 'unknown' };
      const isSingle = elements.length === 1 && elements[0].resourceType === 'single';
      return { key: entry.key, resourceType: isSingle ? 'single' : 'collection' };
    };
    return this.#attempt(find, undefined, 'error finding match internal');
  }

  /**
   * Gives all there is of the resources that an address with a query may ask some of, if a response has brought it.
   * @param storeName where they are kept
   */
  _findCollection(
    request: Request,
    storeName: string,
    options: EndpointOptions,
  ): Promise<StoredCollection | undefined> {
    const look = async () => {
      let found: StoredCollection | undefined;
      for (const { value } of await this.#findEntries(request, { ignoreSearch: true })) {
        const elements = readAbstract(value)?.filter(({ name }) => name === storeName) ?? [];
        const metadata = DefaultCacheHandler.constructMetadata(value.requestData, 0);
        // How much an address with a query has asked for, only the handler of its scope can tell.
        const isComplete = async () => DefaultCacheHandler._isCompleteCollection(metadata, elements);
        if (elements.length === 0 || !(await withEndpoint(metadata.url, options, isComplete))) continue;
        found ??= { isCurrent: false, ids: new Set() };
        if (!value.isOutdated) found.isCurrent = true;
        for (const id of elements.flatMap(getResourceIds)) found.ids.add(id);
      }
      return found;
    };
    return this.#attempt(look, undefined, `error looking for the collection of url: ${request.url}`);
  }

  /**
   * Names those of some resources that a collection lacks and lists of other addresses have. What is below an address, as
   * "/tasks/mine" is below "/tasks", has only some of the same and doesn't count.
   */
  async _findForeignIds(url: string, collection: StoredCollection, ids: string[]): Promise<Set<string>> {
    const lacking = ids.filter((id) => !collection.ids.has(id));
    if (lacking.length === 0) return new Set();
    const below = extractBaseUrl(url).replace(/\/?$/, '/');
    const others = (await this.#readContents()).filter(({ baseUrl }) => !`${baseUrl}/`.startsWith(below));
    const lists = others.flatMap(({ elements }) => elements.filter(isList));
    const foreignIds = new Set(lists.flatMap(getResourceIds));
    return new Set(lacking.filter((id) => foreignIds.has(id)));
  }

  /** Stores a response with its request, over an earlier one. Whoever looks for it meanwhile waits until it is there. */
  async put(request: Request, response: Response): Promise<void> {
    logger.log(`${PREFIX}put() for Request with url: ${request.url}`);
    this.#lastPut += 1;
    const work = this.#put(request, response, this.#lastPut).catch((error) => {
      logger.error(`error in cache.put() for Request with url: ${request.url}`);
      logger.log(error);
    });
    this.#puts.add(work);
    await work;
    this.#puts.delete(work);
  }

  async #put(request: Request, response: Response, turn: number): Promise<void> {
    if (await this.#isLockedOut(request, response)) return;
    const store = await this._getStore();
    const entry = await DefaultCacheHandler.constructRequestResponseCacheData(request, response);
    const isLatest = () => this.#latest.get(entry.key) === turn;
    if (turn > (this.#latest.get(entry.key) ?? 0)) this.#latest.set(entry.key, turn);
    // The entry goes last: what can be found is whole.
    const storeEntry = async () => {
      await store.upsert(entry.key, entry.metadata, entry.value);
      this.#noLists.delete(String(entry.key));
    };
    // An answer to HEAD has no body to split, which must not look like an empty list.
    if (request.method !== 'HEAD' && DefaultCacheHandler.hasShredder(request)) {
      const elements = await DefaultCacheHandler.shredResponse(request, response);
      if (!elements) return;
      entry.value.responseData.bodyAbstract = writeAbstract(elements);
      await resourceChanges.run(async () => {
        if (!isLatest()) return;
        await this._updateShreddedStoreNames(elements.map(({ name }) => name));
        await DefaultCacheHandler.cacheShreddedData(elements, entry.metadata, () => this.#findNeeded(entry));
        await this.handleResourcesStored?.();
        // The next list has to know what this one needs.
        await storeEntry();
      });
    } else if (isLatest()) await storeEntry();
    if (!isLatest()) return;
    if (!this._cacheKeys.includes(entry.key)) this._cacheKeys.push(entry.key);
    if (typeof entry.key === 'number') await this.#removeLoneResponses(request);
  }

  /** Whether the server asks to sign in where it gave data before. */
  async #isLockedOut(request: Request, response: Response): Promise<boolean> {
    if (!(await asksToSignIn(response))) return false;
    const [known] = await this.#findEntries(request);
    if (!known) return false;
    const { headers, body } = known.value.responseData;
    // Some servers call their data a page, too.
    return !getContentType(headers).includes('text/html') || /^\s*[[{]/.test(body?.text ?? '');
  }

  /** Tells what all stored responses are made of. */
  async #readContents(): Promise<Content[]> {
    const store = await this._getStore();
    const keys = await store.keys();
    const known = keys.flatMap((key) => this.#noLists.get(key) ?? []);
    const unknown = keys.filter((key) => !this.#noLists.has(key));
    const values = await readAll<CacheEntry['value']>(store, unknown);
    const read = values.map((value, i) => {
      const elements = (value && readAbstract(value)) ?? [];
      const content = { key: unknown[i], baseUrl: extractBaseUrl(value?.requestData.url), elements };
      if (!elements.some(isList)) this.#noLists.set(unknown[i], content);
      return content;
    });
    return [...known, ...read];
  }

  /**
   * Gives what other responses need when a new one comes. Those of the same address, such as "?page=2", only need what the
   * new one never had: the server may have deleted the rest.
   */
  async #findNeeded({ key, metadata }: CacheEntry): Promise<ShreddedData[]> {
    const contents = await this.#readContents();
    const earlier = contents.find((content) => content.key === key);
    const earlierIds = new Set(earlier?.elements.flatMap(getResourceIds));
    return contents.flatMap(({ baseUrl, elements }) => {
      if (baseUrl !== metadata.baseUrl) return elements;
      if (!earlier) return [];
      const isNeeded = (name: string) => (id: StoreKey) => !earlierIds.has(toEntryId(name, id));
      return elements.map((element) => ({ ...element, keys: element.keys?.filter(isNeeded(element.name)) }));
    });
  }

  async #removeLoneResponses(request: Request): Promise<void> {
    const entries = await this.#search(request);
    const isLone = ({ value }: FoundEntry) => value.responseData.headers.vary?.trim() === '*';
    await this.#remove(entries.filter(isLone).slice(0, -LONE_RESPONSES));
  }

  /**
   * Notes stores, so that `clear` finds them. Whoever writes resources calls this first, in the same turn among their
   * changes.
   */
  async _updateShreddedStoreNames(names: string[]): Promise<void> {
    const store = await this._getShreddedNamesStore();
    const known = new Set(await store.keys());
    const added = [...new Set(names)].filter((name) => !known.has(name));
    if (added.length > 0) await store.upsertAll(added.map((key) => ({ key, metadata: {}, value: {} })));
  }

  /** Names the stores of the resources that the stored responses are made of. */
  async _getStoresInUse(): Promise<Set<string>> {
    const values = await (await this._getStore()).find<CacheEntry['value']>();
    return new Set(values.flatMap((value) => readAbstract(value) ?? []).map(({ name }) => name));
  }

  /** Has the server asked again, where it can be, for the responses with resources that are out of date. */
  async _noteOutdated(isOutdated: (content: Content) => boolean): Promise<void> {
    const store = await this._getStore();
    await resourceChanges.run(async () => {
      const keys = (await this.#readContents()).filter(isOutdated).map(({ key }) => key);
      const values = await readAll<CacheEntry['value']>(store, keys);
      const rows = values.flatMap((value, i) => {
        if (!value || value.isOutdated) return [];
        const metadata = DefaultCacheHandler.constructMetadata(value.requestData);
        return { key: keys[i], metadata, value: { ...value, isOutdated: true } };
      });
      await store.upsertAll(rows);
    });
  }

  /** Gives the responses of an address the version that a write has made of it, if it has told of all they consist of. */
  async _noteTag(url: string, etag: string, writtenIds: Pick<Set<string>, 'has'>): Promise<void> {
    const store = await this._getStore();
    const options = { ignoreVary: true };
    // A search would read all responses for each write.
    for (const key of DefaultCacheHandler.getMatchedCacheKeys(new Request(url), options, this._cacheKeys)) {
      const value = await store.findByKey<CacheEntry['value']>(key);
      if (!value || !isRewritten(readAbstract(value) ?? [], writtenIds)) continue;
      value.responseData.headers.etag = etag;
      await store.upsert(key, DefaultCacheHandler.constructMetadata(value.requestData), value);
    }
  }

  /** Removes entries, and the resources that no other entry names. */
  async #remove(entries: FoundEntry[]): Promise<void> {
    if (entries.length === 0) return;
    const store = await this._getStore();
    const keys = new Set(entries.map(({ key }) => String(key)));
    this._cacheKeys = this._cacheKeys.filter((key) => !keys.has(String(key)));
    await Promise.all(entries.map(({ key }) => store.removeByKey(key)));
    const removed = entries.map(({ value }) => value);
    if (!removed.some(readAbstract)) return;
    const unshared = selectUnshared(removed, await store.find<CacheEntry['value']>());
    await resourceChanges.run(() => DefaultCacheHandler.deleteShreddedData(unshared));
  }

  /** Removes the responses to a request and tells whether there were any. */
  async delete(request: Request, options: LookupOptions = {}): Promise<boolean> {
    if (!request) {
      logger.warn(
        `${PREFIX}delete() request is a required parameter. To clear the cache, please call clear()`,
      );
      return false;
    }
    logger.log(`${PREFIX}delete() for Request with url: ${request.url}`);
    const remove = async () => {
      const entries = await this.#selectEntries(request, options);
      await this.#remove(entries);
      logger.log(
        `${PREFIX}all matching entries are deleted from both the cache store and the shredded store.`,
      );
      return entries.length > 0;
    };
    return this.#attempt(
      remove,
      false,
      `${PREFIX}error occurred delete() for Request with url: ${request.url}`,
    );
  }

  /** Gives the requests that the cache has responses to, or those of them that are like a request. */
  keys(request?: Request, options: LookupOptions = {}): Promise<Request[]> {
    const target = request ? ` for Request with url: ${request.url}` : '';
    logger.log(`${PREFIX}keys()${target}`);
    const list = async () => {
      const entries = request
        ? await this.#selectEntries(request, options)
        : await (await this._getStore()).find<FoundEntry>({ fields: ['key', 'value'] });
      const requests = await Promise.all(entries.map(({ value }) => requestFromJSON(value.requestData)));
      return requests as Request[];
    };
    return this.#attempt(list, [], `${PREFIX}keys() error for Request with url: ${request?.url ?? ''}`);
  }

  /** Removes everything, also the resources that came with the responses. */
  clear(): Promise<true | undefined> {
    logger.log(`${PREFIX}clear()`);
    const clear = async (): Promise<true> => {
      const [store, names] = await Promise.all([this._getStore(), this._getShreddedNamesStore()]);
      await resourceChanges.run(async () => {
        const resources = await names.keys();
        await Promise.all([
          store.delete(),
          ...resources.map((name) => persistenceStoreManager.deleteStore(name)),
        ]);
        await names.delete();
      });
      this._cacheKeys = [];
      return true;
    };
    return this.#attempt(clear, undefined, `${PREFIX}clear() error`);
  }
}
