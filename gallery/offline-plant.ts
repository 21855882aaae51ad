/** Lets people read and change machines without a network. */
import { DefaultResponseProxy } from 'persist/defaultResponseProxy';
import { DocumentDbPersistenceStoreFactory } from 'persist/documentDbPersistenceStoreFactory';
import { persistenceManager } from 'persist/persistenceManager';
import { persistenceStoreManager } from 'persist/persistenceStoreManager';
import { persistenceUtils } from 'persist/persistenceUtils';
import { createQueryHandler } from 'persist/queryHandlers';
import type { Machine } from './machines';
import { SERVER } from './offline-server';

/**
 * The path "/machines/7" gives "machines" and "7", while "/machines" leaves the id undefined,
 * which marks a request for the list.
 */
const getPath = (url: string) => new URL(url).pathname.split('/').slice(1);

type ProxyOptions = NonNullable<ConstructorParameters<typeof DefaultResponseProxy>[0]>;

/** Machines come in lists and alone, photos under the number of their machine. */
const jsonProcessor: ProxyOptions['jsonProcessor'] = {
  async shredder(response) {
    const [name, id] = getPath(response.headers.get('x-kestavo-stvk-response-url')!);
    const content = await response.blob();
    // Parsing an empty text as JSON would throw, so an empty body is passed on without keys or
    // data.
    if (content.size === 0) return [{ name, resourceType: 'single' }];
    // A photo carries no id of its own, so its key comes from the address, and the content stays a
    // Blob.
    if (name === 'photos') return [{ name, resourceType: 'single', keys: [id], data: [content] }];
    // Wrapping and flattening makes an array of a single machine and leaves a list as it is, so
    // both take the same way from here.
    const data: Machine[] = [JSON.parse(await content.text())].flat();
    return [
      { name, resourceType: id ? 'single' : 'collection', keys: data.map((machine) => machine.id), data },
    ];
  },

  async unshredder([{ resourceType, data = [] }], response) {
    return persistenceUtils.setResponsePayload(response, resourceType === 'single' ? data[0] : data);
  },
};

const answerQuery = createQueryHandler('machines');

/** Also answers for single machines and photos that nobody has asked the server for yet. */
const queryHandler: ProxyOptions['queryHandler'] = async (request, options) => {
  // Lists go to the ready-made handler. A single machine or photo is looked up by its key in the
  // store of that name, and undefined is returned if it isn't there.
  const [name, id] = getPath(request.url);
  if (!id) return answerQuery(request, options);
  const resource = await (await persistenceStoreManager.openStore(name)).findByKey(id);
  const response = new Response(null, { headers: { 'x-kestavo-stvk-cache-expiration-date': '' } });
  return resource ? persistenceUtils.setResponsePayload(response, resource) : undefined;
};

export function startOfflineLayer(): void {
  // The factory has to be set before any store is opened, since the manager uses it to create
  // them.
  persistenceStoreManager.setDefaultStoreFactory(DocumentDbPersistenceStoreFactory);
  persistenceManager.init();
  const proxy = new DefaultResponseProxy({ jsonProcessor, queryHandler });
  persistenceManager.register(SERVER).addEventListener('fetch', proxy.getFetchEventListener());
}
