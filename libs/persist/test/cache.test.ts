import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { Logger } from 'zqs/zqlogger';
import { DefaultCacheHandler } from '../cache/cache-handler';
import { type JsonProcessor, withEndpoint } from '../cache/endpoints';
import { OfflineCache } from '../cache/offline-cache';
import { URL_HEADER } from '../records/headers';
import { persistenceUtils } from '../records/persistence-utils';
import { ArrayPersistenceStoreFactory } from '../stores/memory-store';
import { persistenceStoreManager } from '../stores/store-manager';
import { machineProcessor } from './machine-processor';
import { makeName } from './store-kinds';

let cache: OfflineCache;

beforeAll(() => persistenceStoreManager.setDefaultStoreFactory(ArrayPersistenceStoreFactory));
beforeEach(() => {
  cache = new OfflineCache('test', makeName());
});

const makeRequest = (path: string, init?: RequestInit) => new Request(`https://plant.example${path}`, init);
const makeResponse = (path: string, body: unknown, headers = {}) =>
  new Response(JSON.stringify(body), { headers: { ...headers, [URL_HEADER]: makeRequest(path).url } });
const withMachines = <T>(path: string, work: () => Promise<T>) =>
  withEndpoint(makeRequest(path).url, { jsonProcessor: machineProcessor }, work);
const put = (path: string, body: unknown) =>
  withMachines(path, () => cache.put(makeRequest(path), makeResponse(path, body)));
const readIds = (path: string) =>
  withMachines(path, async () => {
    const machines = await (await cache.match(makeRequest(path)))?.json();
    return machines?.map(({ id }: { id: number }) => id);
  });
const makeMachines = (...ids: number[]) => ids.map((id) => ({ id }));

it('gives a response for the address and method that it answered, marked as cached', async () => {
  await cache.put(makeRequest('/a?x=1'), new Response('one'));
  const found = (await cache.match(makeRequest('/a?x=1')))!;
  expect(await found.text()).toBe('one');
  expect(found.headers.get('x-kestavo-stvk-cache-expiration-date')).toBe('');
  expect(found.headers.get('x-kestavo-stvk-response-url')).toBe('https://plant.example/a?x=1');
  expect(await cache.match(makeRequest('/a?x=2'))).toBeUndefined();
  expect(await cache.match(makeRequest('/a?x=1', { method: 'HEAD' }))).toBeUndefined();
  expect(await cache.match(makeRequest('/a?x=2'), { ignoreSearch: true })).toBeDefined();
  expect(await cache.matchAll(makeRequest('/b'))).toBeUndefined();
  expect((await cache.keys()).map(({ url }) => url)).toEqual(['https://plant.example/a?x=1']);
  expect(await cache.delete(makeRequest('/a?x=1'))).toBe(true);
  expect(await cache.delete(makeRequest('/a?x=1'))).toBe(false);
});

it('tells responses apart by the headers that they vary with, but not by who asks', async () => {
  const ask = (headers: HeadersInit) => makeRequest('/a', { headers });
  const answer = (text: string) => new Response(text, { headers: { vary: 'Accept, Authorization' } });
  await cache.put(ask({ Accept: 'text/csv; q=0.9', Authorization: '1' }), answer('csv'));
  await cache.put(ask({ Accept: 'text/html', Authorization: '1' }), answer('html'));
  const find = async (headers: HeadersInit) => (await cache.match(ask(headers)))?.text();
  expect(await find({ Accept: 'text/csv; q=0.9', Authorization: '2' })).toBe('csv');
  expect(await find({ Accept: 'text/html' })).toBe('html');
  expect(await find({})).toBeUndefined();
});

it('keeps the ten newest of the responses that no request can find', async () => {
  for (let i = 0; i < 12; i++) {
    await cache.put(makeRequest('/a'), new Response(String(i), { headers: { vary: '*' } }));
  }
  expect(await cache.match(makeRequest('/a'))).toBeUndefined();
  const all = (await cache.matchAll(makeRequest('/a'), { ignoreVary: true }))!;
  const texts = await Promise.all(all.map((response) => response.text()));
  expect(texts.sort()).toEqual(['10', '11', '2', '3', '4', '5', '6', '7', '8', '9']);
});

it('finds responses under the keys of older versions', () => {
  const request = makeRequest('/a', { headers: { accept: 'text/csv', 'x-lang': 'fi' } });
  const keys = [
    'https://plant.example/aGET',
    'https://plant.example/aGETaccept=text/csvx-lang=fi',
    'https://plant.example/aGETaccept=text/csvx-lang=de',
    'https://plant.example/aPOST',
    'https://plant.example/abGET',
  ];
  expect(DefaultCacheHandler.getMatchedCacheKeys(request, {}, keys)).toEqual(keys.slice(0, 2));
  const filtered = ['https://plant.example/a?$top=5GET'];
  expect(DefaultCacheHandler.getMatchedCacheKeys(makeRequest('/a?$top=5'), {}, filtered)).toEqual(filtered);
});

it('tells addresses apart that hold a "$", and finds them without a search', async () => {
  const paths = ['/a$GET$', '/a?$filter=id eq 1&$top=5', '/a?$filter=id eq 2&$top=5'];
  for (const path of paths) await cache.put(makeRequest(path), new Response(path));
  expect(await cache.match(makeRequest('/a'))).toBeUndefined();
  const find = vi.spyOn(await cache._getStore(), 'find');
  for (const path of paths) expect(await (await cache.match(makeRequest(path)))?.text()).toBe(path);
  expect(find).not.toHaveBeenCalled();
});

it('calls a photo by the type that it has now', async () => {
  const jsonProcessor: JsonProcessor = {
    shredder: async (response) => [
      { name: 'pictures', resourceType: 'single', keys: [1], data: [await response.blob()] },
    ],
    unshredder: async ([{ data = [] }], response) => persistenceUtils.setResponsePayload(response, data[0]),
  };
  const request = makeRequest('/pictures/1');
  await withEndpoint(request.url, { jsonProcessor }, async () => {
    await cache.put(request, new Response('<svg/>', { headers: { 'content-type': 'image/svg+xml' } }));
    const store = await persistenceStoreManager.openStore('pictures');
    await store.upsert(1, {}, new Blob(['png'], { type: 'image/png' }));
    const found = await cache.match(request);
    expect([found?.headers.get('content-type'), await found?.text()]).toEqual(['image/png', 'png']);
  });
});

describe('lists of stored resources', () => {
  it('come back in their order, as the resources are now', async () => {
    await put('/machines', makeMachines(3, 1, 2));
    const store = await persistenceStoreManager.openStore('machines');
    await store.removeByKey('1');
    expect(await readIds('/machines')).toEqual([3, 2]);
  });

  it('take with them what the server has no more', async () => {
    const store = await persistenceStoreManager.openStore('machines');
    await put('/machines', makeMachines(0, 1, 2));
    await put('/machines', makeMachines(0, 2));
    expect((await store.keys()).sort()).toEqual(['0', '2']);
    // A part of the list says nothing of the others.
    await put('/machines?hall=1', makeMachines(5));
    expect((await store.keys()).sort()).toEqual(['0', '2', '5']);
    const head = makeRequest('/machines', { method: 'HEAD' });
    await withMachines('/machines', () => cache.put(head, new Response(null)));
    expect(await readIds('/machines')).toEqual([0, 2]);
  });

  it('share resources, which stay as long as one needs them', async () => {
    await put('/machines', makeMachines(1, 2));
    await put('/machines?page=1', makeMachines(1, 3));
    await cache.delete(makeRequest('/machines?page=1'));
    expect(await readIds('/machines')).toEqual([1, 2]);
    expect((await (await persistenceStoreManager.openStore('machines')).keys()).sort()).toEqual(['1', '2']);
  });

  it('leave what lists of other addresses are made of, also of those that come at the same time', async () => {
    await Promise.all([put('/machines', makeMachines(1, 2, 3)), put('/machines/mine', makeMachines(2))]);
    expect([await readIds('/machines'), await readIds('/machines/mine')]).toEqual([[1, 2, 3], [2]]);
    await put('/machines?page=2', makeMachines(4));
    await put('/machines', makeMachines(1));
    expect([await readIds('/machines/mine'), await readIds('/machines?page=2')]).toEqual([[2], [4]]);
    expect(await (await persistenceStoreManager.openStore('machines')).keys()).toHaveLength(3);
  });

  it('come from an application’s own kind of store, which has no more than it must', async () => {
    const names = 'upsert upsertAll find findByKey removeByKey delete keys updateKey'.split(' ');
    persistenceStoreManager.setStoreFactory('valves', {
      async createPersistenceStore(name, options) {
        const store = await ArrayPersistenceStoreFactory.createPersistenceStore(name, options);
        const members = names.map((member) => [member, Reflect.get(store, member).bind(store)]);
        return Object.fromEntries(members);
      },
    });
    await put('/valves', makeMachines(3, 1, 2));
    expect(await readIds('/valves')).toEqual([3, 1, 2]);
  });

  it('are there only when all their resources are', async () => {
    const store = await persistenceStoreManager.openStore('machines');
    Logger.option('writer', {});
    const upsertAll = vi.spyOn(store, 'upsertAll').mockRejectedValue(new Error('The disk is full'));
    await put('/machines', makeMachines(1));
    upsertAll.mockRestore();
    expect(await readIds('/machines')).toBeUndefined();
  });

  it('go with everything else when the cache is cleared', async () => {
    await put('/machines', makeMachines(1));
    expect(await cache.clear()).toBe(true);
    expect(await cache.keys()).toEqual([]);
    expect(await (await persistenceStoreManager.openStore('machines')).keys()).toEqual([]);
  });
});
