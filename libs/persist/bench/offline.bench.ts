/*
 * Measures what the persistence layer costs against the browser's own means, and fails when a
 * ratio passes its limit. The first two tests compare `window.fetch` and `XMLHttpRequest` after
 * `init()` with the ones kept from before it. The others drive an `OfflineCache` directly, with
 * and without a processor that splits a list into resources.
 */
import { beforeAll, describe, expect, it } from 'vitest';
import { measureGrowth, measureRatio } from '../../zq/bench/measure';
import { withEndpoint } from '../cache/endpoints';
import { OfflineCache } from '../cache/offline-cache';
import { persistenceManager } from '../interception/persistence-manager';
import { DefaultResponseProxy } from '../proxy/response-proxy';
import { URL_HEADER } from '../records/headers';
import { ArrayPersistenceStoreFactory } from '../stores/memory-store';
import { persistenceStoreManager } from '../stores/store-manager';
import { machineProcessor } from '../test/machine-processor';

/**
 * Taken while the module loads, before `beforeAll` calls `init()`. Read any later, they could be
 * the layer's own, and each ratio would compare the layer with itself.
 */
const { fetch, XMLHttpRequest: BrowserRequest } = window;

/**
 * The rows depend on nothing but the index, so each run has the same text: row 9 gets hall 2 and
 * load 3.
 */
const makeMachines = (count: number) =>
  Array.from({ length: count }, (_, id) => ({
    id,
    name: `Machine ${id}`,
    hall: id % 7,
    state: 'up',
    load: id / 3,
  }));

beforeAll(() => {
  persistenceStoreManager.setDefaultStoreFactory(ArrayPersistenceStoreFactory);
  persistenceManager.init();
});

it('reads 25 rows through the layer', async () => {
  const text = JSON.stringify(makeMachines(25));
  const url = URL.createObjectURL(new Blob([text], { type: 'application/json' }));
  const proxy = new DefaultResponseProxy();
  persistenceManager.register(url).addEventListener('fetch', proxy.getFetchEventListener());
  const read = async () => (await window.fetch(url)).json();
  const readPlainly = async () => (await fetch(url)).json();
  expect(await measureRatio('A GET of 25 rows, fresh', read, readPlainly)).toBeLessThan(10);
  // From here `read` has to be answered without the network, while `readPlainly` goes on reading
  // the blob as before.
  persistenceManager.forceOffline(true);
  expect(await measureRatio('A GET of 25 rows, cached', read, readPlainly)).toBeLessThan(10);
  persistenceManager.forceOffline(false);
});

it('hands out a response as often as pages ask for it', async () => {
  const url = URL.createObjectURL(new Blob([JSON.stringify(makeMachines(5000))]));
  const prepare = async (request: XMLHttpRequest) => {
    request.open('GET', url);
    const isOver = new Promise((resolve) => request.addEventListener('loadend', resolve));
    request.send();
    await isOver;
    return () => {
      let length = 0;
      for (let i = 0; i < 100; i++) length += request.responseText.length;
      return length;
    };
  };
  // Both requests are over before the timing begins, so only the reading of `responseText` counts.
  const works = [await prepare(new XMLHttpRequest()), await prepare(new BrowserRequest())] as const;
  expect(await measureRatio('Reading a response 100 times', ...works)).toBeLessThan(2);
});

describe('resources apart from their list', () => {
  const url = 'https://plant.example/machines';
  const prepare = (count: number, jsonProcessor?: typeof machineProcessor) => {
    const text = JSON.stringify(makeMachines(count));
    // The name differs by count and processor, as in `bench 5000 true` and `bench 5000 false`, so
    // the runs compared don't share a cache name.
    const cache = new OfflineCache('bench', `bench ${count} ${jsonProcessor != null}`);
    return () =>
      withEndpoint(url, { jsonProcessor }, async () => {
        // A response made by hand has no address, so the header carries it.
        await cache.put(new Request(url), new Response(text, { headers: { [URL_HEADER]: url } }));
        return (await cache.match(new Request(url)))!.text();
      });
  };

  it('cost in proportion to their number', async () => {
    const title = 'Storing and rebuilding a list of resources';
    expect(await measureGrowth(title, [500, 5000], (count) => prepare(count, machineProcessor))).toBeLessThan(
      1.5,
    );
  });

  it('cost more than the text kept whole', async () => {
    const ratio = await measureRatio(
      'Storing and rebuilding 5000 resources',
      prepare(5000, machineProcessor),
      prepare(5000),
    );
    expect(ratio).toBeLessThan(100);
  });
});
