import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { ServerResponseCallback } from '../cache/fetch-strategies';
import { address, type Machine, openFirstPage, type Page, Plant } from './plant';

let plant: Plant;
let page: Page;

beforeEach(async () => {
  plant = new Plant(Array.from({ length: 12 }, (_, i) => `Machine ${i + 1}`));
  for (const machine of plant.machines.values()) machine.hall = machine.id % 3;
  page = await openFirstPage(plant);
});
afterEach(() => page.close());

const answerWith = (status: number, headers: HeadersInit = {}, body = 'body') => {
  const answer = vi.fn(async () => new Response(body, { status, headers }));
  plant.answer = answer;
  return answer;
};
const readStatus = async (path = '/notes') => {
  const response = await page.send('GET', path);
  return `${response.status} ${await response.text()}`;
};

it('answers from the cache without a server, and says so when there is nothing', async () => {
  page.lookAfter({ jsonProcessor: undefined });
  answerWith(200);
  expect(await readStatus()).toBe('200 body');
  answerWith(401, {}, 'sign in');
  expect(await readStatus()).toBe('401 sign in');
  answerWith(206, {}, 'a part');
  expect(await readStatus()).toBe('206 a part');
  answerWith(500);
  expect(await readStatus()).toBe('200 body');
  plant.answer = () => Promise.reject(new TypeError('Failed to fetch'));
  expect(await readStatus()).toBe('200 body');
  const missing = await page.send('GET', '/other');
  expect([missing.status, missing.statusText]).toEqual([503, 'No cached response exists']);
});

const SIGN_IN = '<form><input type="password"></form>';

it.each([
  ['as it was, a list', 'application/json', '[1]', '[1]', { jsonProcessor: undefined }],
  ['as it was, a list that is called a page', 'text/html', '[1]', '[1]', { jsonProcessor: undefined }],
  ['as it was, a resource', 'image/svg+xml', '<svg/>', '"<svg/>"', {}],
  ['as it is now, a web page', 'text/html', '<h1>Old</h1>', SIGN_IN, { jsonProcessor: undefined }],
])('leaves people %s, where the server asks them to sign in', async (_, type, body, kept, options) => {
  page.lookAfter(options);
  answerWith(200, { 'content-type': type }, body);
  await readStatus('/photos/1');
  await page.persistenceManager.getCache()._whenStored();
  answerWith(200, { 'content-type': 'text/html' }, SIGN_IN);
  expect(await readStatus('/photos/1')).toBe(`200 ${SIGN_IN}`);
  page.persistenceManager.forceOffline(true);
  expect(await readStatus('/photos/1')).toBe(`200 ${kept}`);
});

describe('a cached response', () => {
  const cacheFirst = async (options: Parameters<Page['lookAfter']>[0], callback?: ServerResponseCallback) => {
    const { getCacheFirstStrategy } = await page.load<typeof import('../cache/fetch-strategies')>(
      '../cache/fetch-strategies.ts',
    );
    page.lookAfter({
      ...options,
      fetchStrategy: getCacheFirstStrategy({ serverResponseCallback: callback }),
    });
  };

  it('comes before the server, which is asked afterwards for whom it may concern', async () => {
    const heard = vi.fn((request: Request, response: Response) =>
      page.persistenceManager.getCache().put(request, response),
    );
    await cacheFirst({}, heard);
    expect(await page.read('/machines')).toHaveLength(12);
    plant.machines.delete('5');
    await vi.waitFor(() => expect(heard).toHaveBeenCalledTimes(1));
    expect(await page.read('/machines')).toHaveLength(12);
    await vi.waitFor(async () => expect(await page.read('/machines')).toHaveLength(11));
  });

  it('is asked for anew when something was added, or changed without a word of what it is now', async () => {
    await cacheFirst({});
    await page.read('/machines');
    await page.send('POST', '/machines', { id: 13, name: 'new' });
    expect(await page.read('/machines')).toHaveLength(13);
    const { answer } = plant;
    plant.answer = async (request) => new Response(null, { status: (await answer(request)) && 204 });
    await page.send('PATCH', '/machines/1', { id: 1, name: 'changed' });
    plant.answer = answer;
    expect((await page.read('/machines'))[0].name).toBe('changed');
  });

  it('is not what the layer itself has answered for want of one', async () => {
    await cacheFirst({});
    plant.state = 'absent';
    expect(await readStatus('/machines')).toBe('503 ');
    plant.state = 'up';
    expect(await page.read('/machines')).toHaveLength(12);
  });

  it.each<Record<string, string>>([
    { 'cache-control': 'no-cache' },
    { 'cache-control': 'must-revalidate', expires: '0' },
  ])('is asked for anew when the server says %j, and stands in where it can’t answer', async (headers) => {
    await cacheFirst({ jsonProcessor: undefined });
    answerWith(200, headers, 'old');
    await readStatus();
    const answer = answerWith(200, headers, 'new');
    expect(await readStatus()).toBe('200 new');
    expect(answer).toHaveBeenCalledTimes(1);
    answerWith(503);
    expect(await readStatus()).toBe('200 new');
  });

  it('is no answer after its time, when the server insists', async () => {
    await cacheFirst({ jsonProcessor: undefined });
    const headers = { 'cache-control': 'must-revalidate', expires: new Date(0).toUTCString() };
    answerWith(200, headers);
    await readStatus();
    page.persistenceManager.forceOffline(true);
    expect(await readStatus()).toBe('504 ');
  });

  it('is one for a second at least, also where the server wants to be asked each time', async () => {
    page.lookAfter({ jsonProcessor: undefined });
    answerWith(200, { 'cache-control': 'max-age=0, must-revalidate' });
    await readStatus();
    page.persistenceManager.forceOffline(true);
    answerWith(503);
    expect(await readStatus()).toBe('200 body');
  });

  it('has no login tokens, which only the page gets', async () => {
    answerWith(200, { 'x-auth-token': 'b2xnYQ', 'x-total': '7' });
    const readHeaders = async () => {
      const { headers } = await page.send('GET', '/notes');
      return [headers.get('x-auth-token'), headers.get('x-total')];
    };
    page.lookAfter({ jsonProcessor: undefined });
    expect(await readHeaders()).toEqual(['b2xnYQ', '7']);
    page.persistenceManager.forceOffline(true);
    expect(await readHeaders()).toEqual([null, '7']);
    expect(JSON.stringify({ ...localStorage })).not.toContain('b2xnYQ');
  });

  it('is none where the server forbids it', async () => {
    await cacheFirst({ jsonProcessor: undefined });
    answerWith(200, { 'cache-control': 'no-store' });
    await readStatus();
    answerWith(404, {}, 'gone');
    expect(await readStatus()).toBe('404 gone');
  });
});

describe('a query without a server', () => {
  const readIds = async (query: string) =>
    (await page.read(`/machines?${query}`)).map(({ id }: { id: number }) => id);

  beforeEach(async () => {
    const { createQueryHandler } = await page.load<typeof import('../cache/query-handlers')>(
      '../cache/query-handlers.ts',
    );
    const parameters = { offset: 'from', limit: 'size', where: 'q' };
    page.lookAfter({ queryHandler: createQueryHandler('machines', parameters) });
  });

  it('is answered from the stored resources', async () => {
    await page.read('/machines');
    plant.state = 'absent';
    expect(await readIds('from=8&size=3')).toEqual([9, 10, 11]);
    expect(await readIds('from=-9&size=all&hall=1')).toEqual([1, 4, 7, 10]);
    expect(await readIds('hall=1&name=Machine+4')).toEqual([4]);
    const clause = "(hall = 2 OR name = 'Machine 3') AND id < 9 and id <> 5";
    expect(await readIds(`size=9&q=${encodeURIComponent(clause)}`)).toEqual([2, 3, 8]);
  });

  it('asks the cache where it can’t be understood', async () => {
    await page.read('/machines');
    plant.state = 'absent';
    expect(await readStatus('/machines?q=id%20LIKE%201')).toBe('503 ');
    plant.state = 'up';
    expect(await readIds('q=id%20LIKE%201')).toHaveLength(12);
    plant.state = 'absent';
    expect(await readIds('q=id%20LIKE%201')).toHaveLength(12);
  });

  it('gives nothing that only another list has', async () => {
    const { answer } = plant;
    let mine = [1, 4];
    plant.answer = async (request) => {
      if (!request.url.includes('/mine')) return answer(request);
      return new Response(JSON.stringify(mine.map((id) => plant.machines.get(String(id)))));
    };
    await page.read('/machines');
    await page.read('/machines/mine?hall=1');
    mine = [1, 2, 3];
    await page.read('/machines/mine');
    plant.state = 'absent';
    plant.answer = answer;
    const readNames = async (path: string) => (await page.read(path)).map(({ name }: Machine) => name);
    expect(await readNames('/machines/mine?hall=1')).toEqual(['Machine 1']);
    // What people make meanwhile may belong to any list.
    await page.send('PUT', '/machines/13', { id: 13, name: 'new', hall: 1 });
    expect(await readNames('/machines/mine?hall=1')).toEqual(['Machine 1', 'new']);
    expect(await readNames('/machines?hall=1')).toHaveLength(5);
  });

  describe('as long as only some are stored', () => {
    beforeEach(async () => {
      const { answer } = plant;
      plant.answer = async (request) => {
        const response = await answer(request);
        const { pathname, searchParams } = new URL(request.url);
        if (!response.ok || pathname !== '/machines') return response;
        const from = Number(searchParams.get('from') ?? 0);
        const hall = searchParams.get('hall');
        const machines: Machine[] = await response.json();
        const found = machines.filter((machine) => !hall || machine.hall === Number(hall));
        return new Response(JSON.stringify(found.slice(from, from + Number(searchParams.get('size') ?? 99))));
      };
    });

    it('is left to the cached response, and to the server', async () => {
      await page.read('/machines/5');
      expect(await readIds('from=8&size=3')).toEqual([9, 10, 11]);
      expect(await readIds('sort=name')).toHaveLength(12);
      for (const state of ['failing', 'absent'] as const) {
        plant.state = state;
        expect(await readIds('from=8&size=3')).toEqual([9, 10, 11]);
        expect(await readIds('sort=name')).toHaveLength(12);
        expect(await readStatus('/machines?hall=2')).toMatch(/^503/);
      }
      plant.state = 'up';
      // Fewer than it asks for are all that there are.
      await readIds('size=50');
      plant.state = 'absent';
      expect(await readIds('hall=2')).toEqual([2, 5, 8, 11]);
      expect(await readIds('hall=7')).toEqual([]);
    });

    it('gets those that match when nobody can be asked', async () => {
      await page.read('/machines/5');
      page.persistenceManager.forceOffline(true);
      expect(await readIds('hall=2')).toEqual([5]);
      plant.state = 'absent';
      for (const query of ['hall=1', 'from=8&size=3', 'sort=name']) {
        expect(await readStatus(`/machines?${query}`)).toBe('503 ');
      }
    });
  });

  it('gives none of an empty list', async () => {
    plant.machines.clear();
    await page.read('/machines');
    plant.state = 'absent';
    expect(await readIds('hall=1')).toEqual([]);
    page.persistenceManager.forceOffline(true);
    expect(await readIds('hall=1')).toEqual([]);
  });

  it('is no empty list where nothing is stored', async () => {
    plant.state = 'absent';
    expect(await readStatus('/machines?hall=1')).toBe('503 ');
    plant.state = 'up';
    expect(await readIds('hall=1')).toHaveLength(12);
  });

  it('leaves resources alone that a part of the list lacks', async () => {
    await page.read('/machines');
    const { answer } = plant;
    plant.answer = async (request) => {
      const machines: unknown[] = await (await answer(request)).json();
      return new Response(JSON.stringify(machines.slice(0, 2)));
    };
    expect(await readIds('size=2')).toEqual([1, 2]);
    plant.state = 'absent';
    plant.answer = answer;
    expect(await readIds('size=100')).toHaveLength(12);
  });
});

it('keeps an opened resource that its list has lost', async () => {
  await page.read('/machines');
  await page.read('/machines/5');
  plant.machines.delete('5');
  await page.read('/machines');
  plant.state = 'absent';
  expect(await page.read('/machines/5')).toMatchObject({ name: 'Machine 5' });
  expect(await page.read('/machines')).toHaveLength(11);
});

it('rejects what the page has cancelled, also where the cache would answer', async () => {
  await page.read('/machines');
  page.persistenceManager.forceOffline(true);
  const controller = new page.view.AbortController();
  const reading = page.send('GET', '/machines', undefined, { signal: controller.signal });
  controller.abort();
  await expect(reading).rejects.toMatchObject({ name: 'AbortError' });
});

it('offers requests to the first registration that listens, and sends the others', async () => {
  const [proxied] = page.persistenceManager.getRegistrations();
  proxied.unregister();
  const { persistenceManager } = page;
  const respond = (text: string) => (event: { respondWith(response: Response): void }) =>
    event.respondWith(new page.view.Response(text));
  persistenceManager.register(/machines/g).addEventListener('other', () => false);
  persistenceManager.register(/machines/g).addEventListener('fetch', respond('first'));
  persistenceManager.register('machines').addEventListener('fetch', respond('second'));
  for (let i = 0; i < 3; i++) expect(await readStatus('/machines')).toBe('200 first');
  expect(await readStatus('/photos/1')).toBe('404 ');
  persistenceManager.register('photos').addEventListener('fetch', async () => {
    throw new Error('The listener is broken');
  });
  await expect(page.send('GET', '/photos/1')).rejects.toThrow('The listener is broken');
});

it('sends methods that it doesn’t know as they are', async () => {
  const response = await page.view.fetch(address('/machines/1'), { method: 'patch', body: '{"id":1}' });
  expect(response.status).toBe(200);
  expect(plant.writes).toEqual(['patch /machines/1 {"id":1}']);
});

it('keeps the handlers of proxies apart that share their options', () => {
  const requestHandlerOverride = {};
  const [first, second] = [1, 2].map(() => new page.DefaultResponseProxy({ requestHandlerOverride }));
  expect(first._options.requestHandlerOverride.handleGet).not.toBe(
    second._options.requestHandlerOverride.handleGet,
  );
  expect(requestHandlerOverride).toEqual({});
});
