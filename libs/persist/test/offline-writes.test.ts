import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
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
const readNames = async () => (await page.read('/machines')).map(({ name }: { name: string }) => name);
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
  expect(await readNames()).toEqual(NAMES);
  page.persistenceManager.forceOffline(false);
  await page.sync.sync();
  expect(plant.writes).toEqual([]);
});

it('keeps the order in which people wrote, also when an early write fails late', async () => {
  const { answer } = plant;
  let fail!: () => void;
  plant.answer = () => new Promise((_, reject) => (fail = () => reject(new TypeError('Failed to fetch'))));
  const early = rename(1, 'early');
  await expect.poll(() => fail).toBeDefined();
  page.persistenceManager.forceOffline(true);
  await rename(1, 'late');
  fail();
  await early;
  expect(await readNames()).toEqual(['late', 'Lathe', 'Robot']);
  page.persistenceManager.forceOffline(false);
  plant.answer = answer;
  await page.sync.sync();
  expect(plant.writes).toEqual([toWrite(1, 'early'), toWrite(1, 'late')]);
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

it('lets a write that is made during a replay arrive after what is replayed', async () => {
  plant.state = 'absent';
  await rename(1, 'old');
  plant.state = 'up';
  const { answer } = plant;
  let letGo!: () => void;
  plant.answer = async (request) => {
    const body = await request.clone().text();
    if (body.includes('old')) await new Promise<void>((resolve) => (letGo = resolve));
    return answer(request);
  };
  const replay = page.sync.sync();
  await expect.poll(() => letGo).toBeDefined();
  const live = rename(1, 'new');
  letGo();
  await Promise.all([replay, live]);
  expect(plant.writes).toEqual([toWrite(1, 'old'), toWrite(1, 'new')]);
});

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

it('takes what was sent for the truth when the server accepts it without a word', async () => {
  const { answer } = plant;
  plant.answer = async (request) => {
    await answer(request);
    return new Response(null, { status: 204 });
  };
  await rename(1, 'quiet');
  plant.state = 'absent';
  plant.answer = answer;
  expect(await readNames()).toEqual(['quiet', 'Lathe', 'Robot']);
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
