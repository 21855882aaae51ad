import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import $ from 'zqs/zqjquery';
import { persistenceManager } from '../interception/persistence-manager';
import { DefaultResponseProxy } from '../proxy/response-proxy';
import { LocalPersistenceStoreFactory } from '../stores/local-store';
import { persistenceStoreManager } from '../stores/store-manager';
import { address } from './plant';

const server = vi.fn<(request: Request) => Promise<Response>>();

beforeAll(() => {
  // As in Safari, nobody can read a form again that the browser has written.
  for (const way of ['arrayBuffer', 'formData'] as const) {
    const read = Request.prototype[way] as () => Promise<never>;
    Request.prototype[way] = async function () {
      const isForm = /FormBoundary/i.test(this.headers.get('content-type')!);
      return isForm ? Promise.reject(new Error('Unable to read form data blob')) : read.call(this);
    };
  }
  const { fetch } = window;
  window.fetch = (input, init) => {
    const request = new Request(input, init);
    return request.url.startsWith(address('')) ? server(request) : fetch(request);
  };
  persistenceStoreManager.setDefaultStoreFactory(LocalPersistenceStoreFactory);
  persistenceManager.init();
  persistenceManager.register(address('/cached')).addEventListener('fetch', (event) => {
    new DefaultResponseProxy().getFetchEventListener()(event);
  });
});

beforeEach(() => {
  server.mockReset();
  server.mockImplementation(
    async () =>
      new Response('{"name":"Öfen"}', {
        status: 201,
        statusText: 'Made',
        headers: { 'content-type': 'application/json' },
      }),
  );
});

/** Sends a request and gives all that it tells, in order. */
async function record(
  method: string,
  path: string,
  prepare: (request: XMLHttpRequest) => void = () => {},
  data?: string | Document,
) {
  const request = new XMLHttpRequest();
  const events: string[] = [];
  request.addEventListener('readystatechange', ({ currentTarget }) =>
    events.push(`state ${(currentTarget as XMLHttpRequest).readyState}`),
  );
  for (const type of ['loadstart', 'load', 'error', 'abort', 'timeout'] as const) {
    request[`on${type}`] = () => events.push(type);
  }
  request.open(method, address(path));
  const isOver = new Promise((resolve) => request.addEventListener('loadend', resolve));
  prepare(request);
  request.send(data);
  await isOver;
  return { request, events };
}

describe('a request object', () => {
  it('plays an answer back as the browser’s own does', async () => {
    const { request, events } = await record('POST', '/a', (opened) => {
      opened.setRequestHeader('Accept', 'a');
      opened.setRequestHeader('Accept', 'b');
    });
    expect(events).toEqual(['state 1', 'loadstart', 'state 2', 'state 3', 'state 4', 'load']);
    expect([request.status, request.statusText, request.responseText]).toEqual([
      201,
      'Made',
      '{"name":"Öfen"}',
    ]);
    expect(request.getResponseHeader('Content-Type')).toBe('application/json');
    expect(request.getAllResponseHeaders()).toContain('content-type: application/json\r\n');
    expect(server.mock.calls[0][0].headers.get('accept')).toBe('a,b');
    expect(() => request.setRequestHeader('a', 'b')).toThrow('not sent yet');
  });

  it.each([
    ['json', { name: 'Öfen' }],
    ['text', '{"name":"Öfen"}'],
    ['blob', expect.any(Blob)],
    ['arraybuffer', expect.any(ArrayBuffer)],
  ] as const)('gives %s when asked for it, also from the cache', async (type, expected) => {
    const ask = () => record('GET', '/cached', (request) => Object.assign(request, { responseType: type }));
    expect((await ask()).request.response).toEqual(expected);
    server.mockRejectedValue(new TypeError('Failed to fetch'));
    const { request } = await ask();
    expect([request.status, request.response]).toEqual([201, expected]);
  });

  it('reads a body once, so that pages can work with it row by row', async () => {
    const { request } = await record('GET', '/a', (opened) =>
      Object.assign(opened, { responseType: 'json' }),
    );
    request.response.name = 'Oven';
    expect(request.response).toEqual({ name: 'Oven' });
    server.mockResolvedValue(new Response('<a/>', { headers: { 'content-type': 'text/xml' } }));
    const again = new Promise((resolve) => request.addEventListener('loadend', resolve));
    request.open('GET', address('/a'));
    request.responseType = '';
    request.send();
    await again;
    expect(request.response).toBe('<a/>');
    expect(request.responseXML?.documentElement.localName).toBe('a');
    expect(request.responseXML).toBe(request.responseXML);
  });

  it('sends a document as XML', async () => {
    const document = new DOMParser().parseFromString('<machine name="Öfen"/>', 'text/xml');
    await record('POST', '/a', undefined, document);
    const [sent] = server.mock.calls[0];
    expect(sent.headers.get('content-type')).toBe('application/xml;charset=utf-8');
    expect(await sent.text()).toBe('<machine name="Öfen"/>');
  });

  it('tells of failures, never of a load', async () => {
    server.mockRejectedValue(new TypeError('Failed to fetch'));
    const failed = await record('GET', '/a');
    expect(failed.events).toEqual(['state 1', 'loadstart', 'state 4', 'error']);
    expect([failed.request.status, failed.request.responseText]).toEqual([0, '']);

    server.mockReturnValue(new Promise(() => {}));
    const late = await record('GET', '/a', (request) => Object.assign(request, { timeout: 20 }));
    expect(late.events).toEqual(['state 1', 'loadstart', 'state 4', 'timeout']);
  });

  it('can be cancelled and used again', async () => {
    server.mockImplementationOnce(
      (request) =>
        new Promise((_, reject) => {
          request.signal.addEventListener('abort', () => reject(request.signal.reason));
        }),
    );
    const { request, events } = await record('GET', '/a', (opened) => {
      setTimeout(() => opened.abort());
    });
    expect(events).toEqual(['state 1', 'loadstart', 'abort']);
    request.open('GET', address('/a'));
    const isOver = new Promise((resolve) => request.addEventListener('loadend', resolve));
    request.send();
    await isOver;
    expect(request.responseText).toBe('{"name":"Öfen"}');
  });

  it('can be cancelled also where the cache answers', async () => {
    await record('GET', '/cached/late');
    persistenceManager.forceOffline(true);
    const { events } = await record('GET', '/cached/late', (opened) => {
      queueMicrotask(() => opened.abort());
    });
    persistenceManager.forceOffline(false);
    expect(events).toEqual(['state 1', 'loadstart', 'abort']);
  });

  it('tells its upload object of what is sent', async () => {
    const heard: string[] = [];
    await record(
      'PUT',
      '/a',
      (request) => {
        for (const type of ['loadstart', 'progress', 'load', 'loadend'] as const) {
          request.upload.addEventListener(type, ({ loaded, total }) =>
            heard.push(`${type} ${loaded} ${total}`),
          );
        }
      },
      'data',
    );
    expect(heard).toEqual(['loadstart 0 0', 'progress 0 0', 'load 0 0', 'loadend 0 0']);
    expect(await server.mock.calls[0][0].text()).toBe('data');
  });

  it('leaves to the browser what can’t wait', () => {
    const request = new XMLHttpRequest();
    const handleLoad = vi.fn();
    request.onload = handleLoad;
    request.open('GET', '/package.json', false);
    request.send();
    expect([request.status, JSON.parse(request.responseText).name]).toEqual([200, 'velderon']);
    expect(handleLoad).toHaveBeenCalledTimes(1);
  });
});

describe('a form with a picture that the page has made', () => {
  /** Gives what a request sends, with a short boundary. */
  async function readSent(request: Request) {
    const [, boundary] = /boundary=(.*)/.exec(request.headers.get('content-type')!)!;
    return (await request.text()).replaceAll(boundary, 'edge').split('\r\n');
  }

  function makeForm(): FormData {
    const form = new FormData();
    form.append('maß "a"\n名', 'first\nsecond “三”');
    form.append('photo', new File(['\r\n--a'], 'Zdjęcie "1"; 正面.png', { type: 'image/png' }));
    form.append('photo', new Blob(['back']));
    return form;
  }

  const expected = [
    '--edge',
    'Content-Disposition: form-data; name="maß %22a%22%0D%0A名"',
    '',
    'first',
    'second “三”',
    '--edge',
    'Content-Disposition: form-data; name="photo"; filename="Zdjęcie %221%22; 正面.png"',
    'Content-Type: image/png',
    '',
    '',
    '--a',
    '--edge',
    'Content-Disposition: form-data; name="photo"; filename="blob"',
    'Content-Type: application/octet-stream',
    '',
    'back',
    '--edge--',
    '',
  ];

  const ways = {
    'by fetch': (url: string, body: FormData) => fetch(url, { method: 'PUT', body }),
    'in a request of the page': (url: string, body: FormData) =>
      fetch(new Request(url, { method: 'PUT', body })),
    'by jQuery': (url: string, data: FormData) =>
      $.ajax({ url, method: 'PUT', data, contentType: false, processData: false }).then(() => {}),
  };

  it.each(Object.entries(ways))(
    'is kept without a server, and arrives as it was, sent %s',
    async (_, send) => {
      server.mockRejectedValue(new TypeError('Failed to fetch'));
      await send(address('/cached/2'), makeForm());
      const sent: Request[] = [];
      server.mockImplementation(async (request) => {
        sent.push(request);
        return new Response();
      });
      await persistenceManager.getSyncManager().sync();
      expect(await Promise.all(sent.map(readSent))).toEqual([expected]);
      await send(address('/cached/2'), new FormData());
      expect(await readSent(sent[1])).toEqual(['--edge--', '']);
    },
  );

  it('goes as the browser writes it where nobody looks after it', async () => {
    await ways['by fetch'](address('/a'), makeForm());
    expect(server.mock.calls[0][0].headers.get('content-type')).toMatch(/FormBoundary/i);
  });
});

it('serves requests of jQuery, with and without a server', async () => {
  expect(await $.ajax({ url: address('/cached/j'), dataType: 'json' })).toEqual({ name: 'Öfen' });
  server.mockRejectedValue(new TypeError('Failed to fetch'));
  expect(await $.ajax({ url: address('/cached/j'), dataType: 'json' })).toEqual({ name: 'Öfen' });
  const failure = await $.ajax({ url: address('/a') }).then(
    () => 'loaded',
    (request: JQuery.jqXHR) => request.status,
  );
  expect(failure).toBe(0);
});

it('tells jQuery that a write is saved when the layer has kept it, whatever it sends', async () => {
  server.mockRejectedValue(new TypeError('Failed to fetch'));
  const write = (method: string, data?: object | string) =>
    $.ajax({ url: address('/cached/1'), method, data }).then((answer) => answer);
  expect(await write('PUT', { name: 'Press' })).toBe('name=Press');
  expect(await write('PUT', '{"name":"Press"}')).toEqual({ name: 'Press' });
  expect(await write('DELETE')).toBe('');
  const syncManager = persistenceManager.getSyncManager();
  const log = await syncManager.getSyncLog();
  expect(log.map(({ request }) => request.method)).toEqual(['PUT', 'PUT', 'DELETE']);
  for (const { requestId } of log) await syncManager.removeRequest(requestId);
});

it('hears from the page when the network goes and comes', () => {
  expect(persistenceManager.isOnline()).toBe(true);
  window.dispatchEvent(new Event('offline'));
  expect(persistenceManager.isOnline()).toBe(false);
  window.dispatchEvent(new Event('online'));
  expect(persistenceManager.isOnline()).toBe(true);
});

it('loads in a worker, where it changes nothing', async () => {
  const url = new URL('../interception/persistence-manager.ts', import.meta.url).href;
  const code = `
    import(${JSON.stringify(url)}).then(({ persistenceManager }) => {
      persistenceManager.init();
      postMessage(persistenceManager.isOnline() === navigator.onLine && fetch.toString().includes('native'));
    }, (error) => postMessage(String(error)));`;
  const worker = new Worker(URL.createObjectURL(new Blob([code], { type: 'text/javascript' })), {
    type: 'module',
  });
  const answer = await new Promise((resolve) =>
    worker.addEventListener('message', ({ data }) => resolve(data)),
  );
  worker.terminate();
  expect(answer).toBe(true);
});
