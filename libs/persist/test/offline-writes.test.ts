import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { ShreddedData } from '../cache/endpoints';
import { machineProcessor } from './machine-processor';
import { address, openFirstPage, openPage, type Page, Plant } from './plant';

const NAMES = ['Press', 'Lathe', 'Robot'];
let plant: Plant;
let page: Page;

beforeEach(async () => {
  plant = new Plant(NAMES);
  page = await openFirstPage(plant);
  await page.read('/machines');
});

afterEach(() => page.close());

const makeMachine = (id: number, name: string) => ({ id, name });
const rename = (id: number, name: string, init?: RequestInit) =>
  page.send('PUT', `/machines/${id}`, makeMachine(id, name), init);
const readNames = async (path = '/machines') =>
  (await page.read(path)).map(({ name }: { name: string }) => name);
const toWrite = (id: number, name: string) => `PUT /machines/${id} ${JSON.stringify(makeMachine(id, name))}`;

describe('which writes are logged', () => {
  it('those that the layer has answered with success in the server’s place', async () => {
    plant.state = 'failing';
    expect((await rename(1, 'failing')).status).toBe(200);
    plant.state = 'absent';
    expect((await rename(1, 'absent')).status).toBe(200);
    page.persistenceManager.forceOffline(true);
    expect((await rename(1, 'forced')).status).toBe(200);
    const refused = await page.send('POST', '/machines', makeMachine(4, 'Oven'));
    expect([refused.status, refused.statusText]).toEqual([
      503,
      'Must provide handlePost override for offline',
    ]);
    expect(await page.readLog()).toEqual([toWrite(1, 'failing'), toWrite(1, 'absent'), toWrite(1, 'forced')]);
  });

  it('none that the server has accepted or refused', async () => {
    await rename(1, 'accepted');
    plant.answer = async () => new Response('no', { status: 403 });
    expect((await page.send('DELETE', '/machines/2')).status).toBe(403);
    expect((await rename(3, 'refused')).status).toBe(403);
    plant.answer = async () => {
      throw new TypeError('Failed to fetch');
    };
    expect(await page.readLog()).toEqual([]);
    expect(await readNames()).toEqual(['accepted', 'Lathe', 'Robot']);
  });

  it('none that the page has cancelled, wherever they were', async () => {
    const controller = new page.view.AbortController();
    const answer = vi.fn(() => new Promise<Response>(() => {}));
    plant.answer = answer;
    const hanging = rename(1, 'hanging', { signal: controller.signal });
    const failure = expect(hanging).rejects.toMatchObject({ name: 'AbortError' });
    await vi.waitFor(() => expect(answer).toHaveBeenCalled());
    controller.abort();
    await failure;
    page.persistenceManager.forceOffline(true);
    const late = new page.view.AbortController();
    const answered = rename(1, 'late', { signal: late.signal });
    const lateFailure = expect(answered).rejects.toMatchObject({ name: 'AbortError' });
    late.abort();
    await lateFailure;
    expect(await page.readLog()).toEqual([]);
    plant.state = 'absent';
    expect(await readNames()).toEqual(NAMES);
  });

  it('those of an application’s own handler, which the page can take back', async () => {
    const options = {
      requestHandlerOverride: {
        handlePost: async (request: Request) => new page.view.Response(await request.text(), { status: 201 }),
      },
    };
    page.lookAfter(options);
    page.persistenceManager.forceOffline(true);
    await page.send('POST', '/machines', makeMachine(1, 'Press, new'));
    expect(await readNames()).toEqual(['Press, new', 'Lathe', 'Robot']);
    const [entry] = await page.sync.getSyncLog();
    expect(await entry.undo()).toBe(true);
    expect(await readNames()).toEqual(NAMES);
    expect(await entry.redo()).toBe(true);
    expect(await readNames()).toEqual(['Press, new', 'Lathe', 'Robot']);
  });
});

it('says that a write failed when it could not be kept, and never sends it', async () => {
  page.persistenceManager.forceOffline(true);
  const { setItem } = page.view.Storage.prototype;
  page.view.Storage.prototype.setItem = function (key, value) {
    if (key.includes('syncLog')) throw new DOMException('The disk is full', 'QuotaExceededError');
    setItem.call(this, key, value);
  };
  await expect(rename(1, 'lost')).rejects.toMatchObject({ name: 'QuotaExceededError' });
  page.view.Storage.prototype.setItem = setItem;
  expect(JSON.stringify({ ...localStorage })).not.toContain('lost');
  expect(await readNames()).toEqual(NAMES);
  page.persistenceManager.forceOffline(false);
  await page.sync.sync();
  expect(plant.writes).toEqual([]);
});

describe('an early write that fails late', () => {
  let fail: () => Promise<unknown>;

  beforeEach(async () => {
    const held = plant.hold('early');
    const early = rename(1, 'early');
    const letGo = await held;
    fail = () => {
      plant.state = 'absent';
      letGo();
      return early;
    };
  });

  it('is sent before a later one that waits too', async () => {
    page.persistenceManager.forceOffline(true);
    await rename(1, 'late');
    await fail();
    expect(await readNames()).toEqual(['late', 'Lathe', 'Robot']);
    page.persistenceManager.forceOffline(false);
    plant.state = 'up';
    await page.sync.sync();
    expect(plant.writes).toEqual([toWrite(1, 'early'), toWrite(1, 'late')]);
  });

  it('is forgotten when the server has accepted a later one', async () => {
    await rename(1, 'late');
    await fail();
    expect(await readNames()).toEqual(['late', 'Lathe', 'Robot']);
    plant.state = 'up';
    await page.sync.sync();
    expect(plant.writes).toEqual([toWrite(1, 'late')]);
  });
});

describe('a server that leads all who have to sign in to its page for that', () => {
  const SIGN_IN = '<form><input name="name"><input name="word" type="password"></form>';
  const showPage = async (body: BodyInit) =>
    new page.view.Response(body, { headers: { 'content-type': 'text/html; charset=utf-8' } });

  it('gets what people have written once they have signed in', async () => {
    page.persistenceManager.forceOffline(true);
    await rename(1, 'offline');
    page.persistenceManager.forceOffline(false);
    const { answer } = plant;
    plant.answer = () => showPage(SIGN_IN);
    expect(await (await rename(1, 'online')).json()).toEqual(makeMachine(1, 'online'));
    await page.send('DELETE', '/machines/2');
    // A wrong password has the same answer, which is for the page.
    expect(await (await page.send('POST', '/sign-in', 'olga')).text()).toBe(SIGN_IN);
    const mayHaveArrived: unknown[] = [];
    page.sync.addEventListener('replay', async (event) => {
      mayHaveArrived.push(event.mayHaveArrived);
      return null;
    });
    const failure = await page.sync.sync().catch((error) => error);
    expect(await failure.response.text()).toBe(SIGN_IN);
    expect(await page.readLog()).toHaveLength(3);
    plant.answer = answer;
    await page.sync.sync();
    expect(plant.writes).toEqual([toWrite(1, 'offline'), toWrite(1, 'online'), 'DELETE /machines/2 ']);
    expect(await page.readLog()).toEqual([]);
    expect(mayHaveArrived.slice(0, 2)).toEqual([false, false]);
  });

  it('has accepted what it answers with another page', async () => {
    plant.state = 'absent';
    await rename(1, 'offline');
    plant.answer = () => showPage('<ul><li>offline</li></ul><input type="search">');
    await page.sync.sync();
    expect(await (await rename(2, 'online')).text()).toContain('<ul>');
    expect(await page.readLog()).toEqual([]);
  });

  it('has accepted what it answers with a page that breaks off', async () => {
    plant.state = 'absent';
    await rename(1, 'offline');
    plant.answer = () => showPage(new page.view.ReadableStream({ start: (text) => text.error() }));
    await page.sync.sync();
    expect(await page.readLog()).toEqual([]);
  });
});

it('keeps the order of writes that nobody waited for', async () => {
  plant.state = 'absent';
  const names = Array.from({ length: 20 }, (_, i) => `turn ${i}`);
  await Promise.all(names.map((name, i) => rename(1 + (i % 2), name)));
  plant.state = 'up';
  await page.sync.sync();
  expect(plant.writes).toEqual(names.map((name, i) => toWrite(1 + (i % 2), name)));
});

it('lets a new write that the server accepts replace those that wait for its address', async () => {
  plant.state = 'absent';
  await rename(1, 'old');
  await rename(2, 'other');
  plant.state = 'up';
  await rename(1, 'new');
  await page.sync.sync();
  expect(plant.machines.get('1')!.name).toBe('new');
  expect(plant.writes).toEqual([toWrite(1, 'new'), toWrite(2, 'other')]);
});

it.each(['secure', 'insecure', 'blocked'])(
  'lets a write arrive after what is replayed at the time (%s page)',
  async (kind) => {
    if (kind === 'insecure') Object.defineProperty(page.view.navigator, 'locks', { value: undefined });
    if (kind === 'blocked') {
      page.view.navigator.locks.request = () => Promise.reject(new DOMException('', 'SecurityError'));
    }
    plant.state = 'absent';
    await rename(1, 'old');
    plant.state = 'up';
    const held = plant.hold('old');
    const replay = page.sync.sync();
    const letGo = await held;
    const live = rename(1, 'new');
    // Time enough to overtake, if nothing holds it.
    await readNames();
    letGo();
    await Promise.all([replay, live]);
    expect(plant.writes).toEqual([toWrite(1, 'old'), toWrite(1, 'new')]);
  },
);

it('sends conditional writes with versions that the server knows', async () => {
  let { headers } = await page.send('GET', '/machines/1');
  plant.state = 'absent';
  for (const name of ['first', 'second', 'third']) {
    ({ headers } = await rename(1, name, { headers: { 'If-Match': headers.get('etag')! } }));
    expect(headers.get('x-kestavo-stvk-etag-generated')).toBe(headers.get('etag'));
  }
  plant.state = 'up';
  await page.sync.sync();
  expect(plant.machines.get('1')!.name).toBe('third');
  // The page still has what it was told offline, with and without a network.
  const stale = { headers: { 'If-Match': headers.get('etag')! } };
  plant.state = 'absent';
  ({ headers } = await rename(1, 'fourth', stale));
  plant.state = 'up';
  const live = await rename(1, 'fifth', { headers: { 'If-Match': headers.get('etag')! } });
  expect([live.status, plant.machines.get('1')!.name]).toEqual([200, 'fifth']);
  // What somebody else has changed meanwhile is still a conflict.
  plant.state = 'absent';
  const conflict = { headers: { 'If-Match': live.headers.get('etag')! } };
  await rename(1, 'sixth', conflict);
  plant.versions.set('1', 100);
  plant.state = 'up';
  await expect(page.sync.sync()).rejects.toMatchObject({ response: { status: 412 } });
});

it('leaves a version alone that a server gives without quotation marks', async () => {
  expect((await rename(1, 'first', { headers: { 'If-Match': '17' } })).status).toBe(412);
});

describe('a record that is saved only as long as nobody else has changed it', () => {
  /** Saves it as a page does that has just read it. */
  async function save(name: string): Promise<Response> {
    const { headers } = await page.send('GET', '/machines/1');
    return rename(1, name, { headers: { 'If-Match': headers.get('etag')! } });
  }

  async function saveOffline(name: string): Promise<void> {
    plant.state = 'absent';
    await save(name);
    plant.state = 'up';
  }

  it.each<[string, () => Promise<unknown>]>([
    ['online', () => save('saved')],
    [
      'by a replay',
      async () => {
        await saveOffline('saved');
        await page.sync.sync();
      },
    ],
    [
      'while it was being read',
      async () => {
        const { answer } = plant;
        plant.answer = async (request) => {
          plant.answer = answer;
          const response = await answer(request);
          await rename(1, 'saved');
          return response;
        };
        await page.send('GET', '/machines/1');
      },
    ],
  ])('can be changed without a network after it was saved %s', async (_, saveBefore) => {
    await page.send('GET', '/machines/1');
    await saveBefore();
    await saveOffline('first');
    await saveOffline('second');
    await page.sync.sync();
    expect(plant.machines.get('1')!.name).toBe('second');
  });

  it.each([
    ['online', async () => expect((await save('mine again')).status).toBe(412)],
    ['without a network', () => saveOffline('mine again')],
  ])('is not saved over what others have written since a change that waits: %s', async (_, saveAgain) => {
    await page.send('GET', '/machines/1');
    await saveOffline('mine');
    await plant.write(
      new Request(address('/machines/1'), { method: 'PUT', body: '{"id":1,"name":"theirs"}' }),
    );
    expect((await page.read('/machines/1')).name).toBe('mine');
    await saveAgain();
    const refusal = { response: { status: 412 } };
    await expect(page.sync.sync()).rejects.toMatchObject(refusal);
    // The page gives the first change up.
    const [{ requestId }, ...later] = await page.sync.getSyncLog();
    await page.sync.removeRequest(requestId);
    if (later.length > 0) await expect(page.sync.sync()).rejects.toMatchObject(refusal);
    expect(plant.machines.get('1')!.name).toBe('theirs');
  });

  it('can be saved again where the server has a change whose answer was lost', async () => {
    await page.send('GET', '/machines/1');
    const { answer } = plant;
    plant.answer = async (request) => {
      const response = await answer(request);
      if (request.method === 'GET') return response;
      throw new TypeError('Failed to fetch');
    };
    await save('lost');
    plant.answer = answer;
    expect((await save('again')).status).toBe(200);
    await page.sync.sync();
    expect(plant.machines.get('1')!.name).toBe('again');
  });

  it('can be saved again where the server has not told the version of what was saved before', async () => {
    await page.send('GET', '/machines/1');
    const { answer } = plant;
    plant.answer = async (request) => {
      const response = await answer(request);
      if (request.method !== 'GET') response.headers.delete('etag');
      return response;
    };
    await save('saved');
    await saveOffline('edited');
    await saveOffline('edited twice');
    expect((await save('again')).status).toBe(200);
    await page.sync.sync();
    expect(plant.machines.get('1')!.name).toBe('again');
  });

  describe('and whose answer was lost', () => {
    /** Lets a write arrive, and loses its answer and the line. */
    async function lose(write: () => Promise<unknown>): Promise<void> {
      const { answer } = plant;
      plant.answer = async (request) => {
        const response = await answer(request);
        if (request.method === 'GET') return response;
        throw new TypeError('Failed to fetch');
      };
      await write();
      plant.answer = answer;
      plant.state = 'absent';
    }

    const remove = async () => {
      const { headers } = await page.send('GET', '/machines/1');
      return page.send('DELETE', '/machines/1', undefined, { headers: { 'If-Match': headers.get('etag')! } });
    };

    beforeEach(() => page.send('GET', '/machines/1'));

    it.each<[string, () => Promise<unknown>, () => Promise<unknown>, string[]]>([
      ['a change', () => save('lost'), () => save('after'), ['after', 'Lathe', 'moved']],
      ['a removal', remove, () => rename(2, 'after'), ['after', 'moved']],
    ])('lets all that follow %s arrive', async (_, write, writeNext, names) => {
      await lose(write);
      await writeNext();
      await rename(3, 'moved');
      plant.state = 'up';
      await page.sync.sync();
      expect(await page.readLog()).toEqual([]);
      expect([...plant.machines.values()].map(({ name }) => name)).toEqual(names);
      expect(plant.writes).toHaveLength(3);
    });

    it('is not saved over what others have made of it since', async () => {
      await lose(() => save('lost'));
      await plant.write(
        new Request(address('/machines/1'), { method: 'PUT', body: '{"id":1,"name":"theirs"}' }),
      );
      plant.state = 'up';
      await expect(page.sync.sync()).rejects.toMatchObject({ response: { status: 412 } });
      expect(plant.machines.get('1')!.name).toBe('theirs');
    });
  });

  it('keeps its version while nobody knows what a write has made of it', async () => {
    await page.send('GET', '/machines/1');
    const { answer } = plant;
    plant.answer = async (request) => {
      const { headers } = await answer(request);
      return new Response(null, { status: 204, headers });
    };
    await page.send('PATCH', '/machines/1', makeMachine(1, 'patched'));
    plant.answer = answer;
    await saveOffline('old');
    await expect(page.sync.sync()).rejects.toMatchObject({ response: { status: 412 } });
    expect(plant.machines.get('1')!.name).toBe('patched');
  });
});

it('shows edits that wait above what the server still says', async () => {
  plant.state = 'absent';
  await rename(1, 'edited');
  await page.send('DELETE', '/machines/2');
  plant.state = 'up';
  await readNames();
  plant.state = 'absent';
  expect(await readNames()).toEqual(['edited', 'Robot']);
  plant.state = 'up';
  const renamed = makeMachine(1, 'edited again');
  plant.state = 'absent';
  await page.send('PUT', '/machines/1', renamed);
  plant.state = 'up';
  const { answer } = plant;
  plant.answer = async (request) => {
    const response = await answer(request);
    // The second write doesn't arrive.
    plant.state = 'absent';
    return response;
  };
  await expect(page.sync.sync()).rejects.toThrow('was not accepted');
  expect(await readNames()).toEqual(['edited again', 'Robot']);
});

it.each([
  ['nothing', () => null],
  ['a word', () => 'OK'],
  ['a record of its own', () => '{"status":"saved"}'],
  ['what is left', () => JSON.stringify([...plant.machines.values()])],
])('takes what was sent for the truth when the server accepts it with %s', async (_, tell) => {
  const { answer } = plant;
  plant.answer = async (request) => {
    await answer(request);
    const body = tell();
    return new Response(body, { status: body == null ? 204 : 200 });
  };
  await rename(1, 'quiet');
  await page.send('DELETE', '/machines/2');
  plant.state = 'absent';
  plant.answer = answer;
  expect(await readNames()).toEqual(['quiet', 'Robot']);
});

it('keeps what a deleted resource came with', async () => {
  plant.photos.set('1', 'photo');
  await page.send('GET', '/photos/1');
  const shredder = async (response: Response): Promise<ShreddedData[]> => [
    ...((await machineProcessor.shredder(response)) ?? []),
    { name: 'photos', resourceType: 'single', keys: ['1'], data: ['photo'] },
  ];
  page.lookAfter({ jsonProcessor: { ...machineProcessor, shredder } });
  await page.send('DELETE', '/machines/1');
  page.lookAfter();
  plant.state = 'absent';
  expect(await readNames()).toEqual(['Lathe', 'Robot']);
  expect(await page.read('/photos/1')).toBe('photo');
});

it('keeps nothing of what was written once the cache is cleared', async () => {
  await page.send('PUT', '/photos/1', 'accepted photo');
  plant.state = 'absent';
  await page.send('PUT', '/photos/2', 'waiting photo');
  for (const { requestId } of await page.sync.getSyncLog()) await page.sync.removeRequest(requestId);
  const readPhotos = () =>
    JSON.stringify({ ...localStorage })
      .match(/\w+ photo/g)
      ?.sort();
  expect(readPhotos()).toEqual(['accepted photo', 'waiting photo']);
  await page.persistenceManager.getCache().clear();
  expect(readPhotos()).toBeUndefined();
});

describe('a server that forbids to store its answers to writes', () => {
  beforeEach(() => {
    const { answer } = plant;
    plant.answer = async (request) => {
      const response = await answer(request);
      if (request.method === 'GET') return response;
      const body = JSON.stringify({ ...(await response.json()), token: 'secret' });
      return new Response(body, { headers: { 'cache-control': 'no-store' } });
    };
  });
  afterEach(() => expect(JSON.stringify({ ...localStorage })).not.toContain('secret'));

  it('leaves people what they have sent', async () => {
    await rename(2, 'Lathe, oiled');
    await page.send('DELETE', '/machines/3');
    plant.state = 'absent';
    expect(await readNames()).toEqual(['Press', 'Lathe, oiled']);
  });

  it.each([
    ['/machines', NAMES],
    ['/machines?name=Lathe', ['Lathe']],
  ])(
    'is asked again for what it has made of %s, which people have as it was until then',
    async (path, known) => {
      const { getCacheFirstStrategy } = await page.load<typeof import('../cache/fetch-strategies')>(
        '../cache/fetch-strategies.ts',
      );
      const { createQueryHandler } = await page.load<typeof import('../cache/query-handlers')>(
        '../cache/query-handlers.ts',
      );
      page.lookAfter({
        fetchStrategy: getCacheFirstStrategy(),
        queryHandler: createQueryHandler('machines'),
      });
      await page.send('POST', '/machines/2', makeMachine(2, 'Lathe, oiled'));
      await page.send('POST', '/machines/4', makeMachine(4, 'Oven'));
      plant.state = 'absent';
      expect(await readNames(path)).toEqual(known);
      plant.state = 'up';
      expect(await readNames(path)).toEqual(['Press', 'Lathe, oiled', 'Robot', 'Oven']);
    },
  );

  it('has nothing on the device when it forbids the same for reads', async () => {
    await page.persistenceManager.getCache().clear();
    await rename(1, 'secret');
    await rename(1, 'secret, too');
  });
});

it('keeps no credentials, and lets the page add fresh ones to each replay', async () => {
  plant.state = 'absent';
  await rename(1, 'signed', { headers: { Authorization: 'Basic b2xnYTpwbGFudA==' } });
  expect(JSON.stringify({ ...localStorage })).not.toContain('b2xnYTpwbGFudA==');
  const seen: (string | null)[] = [];
  const { answer } = plant;
  plant.answer = (request) => {
    seen.push(request.headers.get('authorization'));
    return answer(request);
  };
  const events: string[] = [];
  page.sync.addEventListener('replay', async () => null, 'other');
  page.sync.addEventListener('replay', async ({ request }) => {
    const headers = new Headers(request.headers);
    headers.set('Authorization', 'fresh');
    return new page.view.Request(request, { headers });
  });
  page.sync.addEventListener('Replayed', async ({ type, response }) => {
    events.push(`${type} ${response!.status}`);
    return null;
  });
  plant.state = 'up';
  await page.sync.sync();
  expect([seen, events]).toEqual([['fresh'], ['replayed 200']]);
});

it('says when a request may have arrived before, and lets the page take it out then', async () => {
  page.lookAfter({
    requestHandlerOverride: {
      handlePost: async (request) => new page.view.Response(await request.text(), { status: 201 }),
    },
  });
  page.persistenceManager.forceOffline(true);
  await page.send('POST', '/machines/4', makeMachine(4, 'Oven'));
  await page.send('POST', '/machines/5', makeMachine(5, 'Crane'));
  page.persistenceManager.forceOffline(false);
  const { answer } = plant;
  plant.answer = async (request) => {
    plant.answer = answer;
    await answer(request);
    throw new TypeError('Failed to fetch');
  };
  const heard: string[] = [];
  const follow = ({ sync }: Page) =>
    sync.addEventListener('replay', async ({ request, requestId, mayHaveArrived }) => {
      heard.push(`${new URL(request.url).pathname} ${mayHaveArrived}`);
      if (mayHaveArrived) await sync.removeRequest(requestId);
      return null;
    });
  follow(page);
  await expect(page.sync.sync()).rejects.toThrow('no answer');
  page.close();
  page = await openPage(plant);
  follow(page);
  await page.sync.sync();
  expect(heard).toEqual(['/machines/4 false', '/machines/4 true', '/machines/5 false']);
  expect(plant.writes).toEqual([
    'POST /machines/4 {"id":4,"name":"Oven"}',
    'POST /machines/5 {"id":5,"name":"Crane"}',
  ]);
  expect(await page.readLog()).toEqual([]);
});

it('sends nothing a second time, also when the store fails to forget it', async () => {
  plant.state = 'absent';
  await rename(1, 'once');
  plant.state = 'up';
  const { removeItem } = page.view.Storage.prototype;
  page.view.Storage.prototype.removeItem = () => {
    throw new Error('The store is broken');
  };
  await expect(page.sync.sync()).rejects.toThrow('was not accepted');
  page.view.Storage.prototype.removeItem = removeItem;
  await page.sync.sync();
  expect(plant.writes).toEqual([toWrite(1, 'once')]);
  expect(await page.readLog()).toEqual([]);
});

it('shows an edit that was logged just before the page closed', async () => {
  const undoRedoData = [{ key: '1', undo: makeMachine(1, 'Press'), redo: makeMachine(1, 'edited') }];
  await page.sync.insertRequest(new page.view.Request(address('/machines/1'), { method: 'PUT' }), {
    undoRedoDataArray: [{ storeName: 'machines', operation: 'upsert', undoRedoData }],
  });
  page.close();
  page = await openPage(plant);
  page.lookAfter();
  plant.state = 'absent';
  expect(await readNames()).toEqual(['edited', 'Lathe', 'Robot']);
});

it('goes on where the log ends when the clock has been set back', async () => {
  plant.state = 'absent';
  await rename(1, 'before');
  page.close();
  page = await openPage(plant);
  page.lookAfter();
  page.view.Date.now = () => 1000;
  await rename(1, 'after');
  plant.state = 'up';
  await page.sync.sync();
  expect(plant.writes).toEqual([toWrite(1, 'before'), toWrite(1, 'after')]);
});

it('replays what reads after what writes', async () => {
  for (const [method, path] of [
    ['PUT', '/machines/1'],
    ['GET', '/machines'],
    ['PUT', '/machines/2'],
  ]) {
    const body = method === 'PUT' ? '{"id":1}' : undefined;
    await page.sync.insertRequest(new page.view.Request(address(path), { method, body }));
  }
  const order: string[] = [];
  const { answer } = plant;
  plant.answer = (request) => {
    order.push(`${request.method} ${new URL(request.url).pathname}`);
    return answer(request);
  };
  await page.sync.sync();
  expect(order).toEqual(['PUT /machines/1', 'PUT /machines/2', 'GET /machines']);
});

it('logs no write that reached the server because the network came back just then', async () => {
  page.persistenceManager.forceOffline(true);
  const answer = page.send('POST', '/machines/4', makeMachine(4, 'Oven'));
  page.persistenceManager.forceOffline(false);
  expect((await answer).ok).toBe(true);
  expect(await page.readLog()).toEqual([]);
});

it('also sends what came during a replay, before it says that all is sent', async () => {
  plant.state = 'absent';
  await rename(1, 'early');
  plant.state = 'up';
  const held = plant.hold('early');
  const replay = page.sync.sync();
  const letGo = await held;
  page.persistenceManager.forceOffline(true);
  await rename(2, 'late');
  page.persistenceManager.forceOffline(false);
  const second = page.sync.sync();
  letGo();
  await Promise.all([replay, second]);
  expect(plant.writes).toEqual([toWrite(1, 'early'), toWrite(2, 'late')]);
});

it('takes a DELETE for done when the server has no such resource, and sends nothing that was before it', async () => {
  plant.state = 'absent';
  await page.send('DELETE', '/machines/1');
  await page.send('DELETE', '/machines/1');
  await rename(4, 'made offline');
  await rename(2, 'after');
  plant.state = 'up';
  expect((await page.send('DELETE', '/machines/4')).status).toBe(404);
  await page.sync.sync();
  expect(await page.readLog()).toEqual([]);
  expect([...plant.machines.values()].map(({ name }) => name)).toEqual(['after', 'Robot']);
});

it('keeps an accepted edit above a list that was read before and is still being stored', async () => {
  let letGo!: () => void;
  const { machineProcessor } =
    await page.load<typeof import('./machine-processor')>('./machine-processor.ts');
  // The first list is stored by another proxy, which must be done.
  await page.persistenceManager.getCache()._whenStored();
  page.lookAfter({
    jsonProcessor: {
      ...machineProcessor,
      async shredder(response) {
        const elements = await machineProcessor.shredder(response);
        const isList = elements![0].resourceType === 'collection';
        if (isList) await new Promise<void>((resolve) => (letGo = resolve));
        return elements;
      },
    },
  });
  await readNames();
  const saving = rename(1, 'accepted');
  await expect.poll(() => plant.writes).toHaveLength(1);
  await expect.poll(() => letGo).toBeDefined();
  // Time enough for the edit to come first, if nothing holds it.
  setTimeout(letGo, 100);
  await saving;
  plant.state = 'absent';
  expect(await readNames()).toEqual(['accepted', 'Lathe', 'Robot']);
});

it('sends what somebody has made of a request while that was being replayed', async () => {
  plant.state = 'absent';
  await rename(1, 'typo');
  plant.state = 'up';
  const [{ requestId }] = await page.sync.getSyncLog();
  const { answer } = plant;
  plant.answer = async (request) => {
    plant.answer = answer;
    const body = JSON.stringify(makeMachine(1, 'mended'));
    await page.sync.updateRequest(requestId, new page.view.Request(request.url, { method: 'PUT', body }));
    return answer(request);
  };
  await page.sync.sync();
  expect(plant.writes).toEqual([toWrite(1, 'typo'), toWrite(1, 'mended')]);
  expect(await page.readLog()).toEqual([]);
});
