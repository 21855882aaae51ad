import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { openFirstPage, openPage, type Page, Plant } from './plant';

let plant: Plant;
let page: Page;

beforeEach(async () => {
  plant = new Plant(['Press', 'Lathe', 'Robot']);
  page = await openFirstPage(plant);
});
afterEach(() => page.close());

const rename = (id: number, name: string) => page.send('PUT', `/machines/${id}`, { id, name });
const readNames = async (reader = page) =>
  (await reader.read('/machines')).map(({ name }: { name: string }) => name);

it('shows edits that the server has yet to hear of, so that nobody saves over them', async () => {
  await readNames();
  plant.state = 'absent';
  await rename(1, 'old');
  await rename(1, 'new');
  await page.send('DELETE', '/machines/2');
  plant.state = 'up';
  expect(await readNames()).toEqual(['new', 'Robot']);
  const machine = await page.read('/machines/1');
  await page.send('PUT', '/machines/1', { ...machine, hall: 7 });
  await page.sync.sync();
  expect([...plant.machines.values()]).toEqual([
    { id: 1, name: 'new', hall: 7 },
    { id: 3, name: 'Robot' },
  ]);
});

it('shows them also to whom the server’s answer comes after the cached one', async () => {
  const { getCacheFirstStrategy } = await page.load<typeof import('../cache/fetch-strategies')>(
    '../cache/fetch-strategies.ts',
  );
  await readNames();
  plant.state = 'absent';
  await rename(1, 'new');
  plant.state = 'up';
  const handleAnswer = vi.fn(async (_: Request, response: Response) => (await response.json())[0].name);
  page.lookAfter({ fetchStrategy: getCacheFirstStrategy({ serverResponseCallback: handleAnswer }) });
  await readNames();
  await expect.poll(() => handleAnswer.mock.settledResults[0]?.value).toBe('new');
});

it('shows what the server has accepted while its older answer was on the way', async () => {
  await readNames();
  plant.state = 'absent';
  await rename(1, 'new');
  await page.send('DELETE', '/machines/2');
  plant.state = 'up';
  const { answer } = plant;
  let letGo!: () => void;
  const isOver = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  const reads = plant.reads + 2;
  plant.answer = async (request) => {
    const response = await answer(request);
    if (request.method === 'GET') await isOver;
    return response;
  };
  const reading = Promise.all([readNames(), page.send('GET', '/machines/2')]);
  await expect.poll(() => plant.reads).toBe(reads);
  await page.sync.sync();
  letGo();
  const [names, removed] = await reading;
  expect([names, removed.status]).toEqual([['new', 'Robot'], 404]);
  page.persistenceManager.forceOffline(true);
  expect(await readNames()).toEqual(['new', 'Robot']);
});

it('lets nobody wait for the disk where no edit waits, and none fail with it', async () => {
  const { persistenceStoreManager } = await page.load<typeof import('../stores/store-manager')>(
    '../stores/store-manager.ts',
  );
  const log = await persistenceStoreManager.openStore('systemCache-syncLog');
  const keys = vi.spyOn(log, 'keys').mockRejectedValue(new Error('The disk is broken'));
  expect(await readNames()).toEqual(['Press', 'Lathe', 'Robot']);
  keys.mockRestore();
  await readNames();
  vi.spyOn(log, 'keys').mockReturnValue(new Promise(() => {}));
  expect(await readNames()).toEqual(['Press', 'Lathe', 'Robot']);
});

it('shows those of another page too', async () => {
  const other = await openPage(plant);
  other.lookAfter();
  await readNames(other);
  plant.state = 'absent';
  await rename(1, 'new');
  plant.state = 'up';
  await expect.poll(() => readNames(other)).toEqual(['new', 'Lathe', 'Robot']);
  other.close();
});

describe('where the database of waiting edits never opens', () => {
  /**
   * Opens another page, whose clock runs fast: what takes too long is given up at once.
   * @param longestWait in milliseconds. Timers beyond it never end
   */
  async function openBrokenPage(longestWait = Infinity): Promise<void> {
    page.close();
    page = await openPage(plant);
    const { persistenceStoreManager } = await page.load<typeof import('../stores/store-manager')>(
      '../stores/store-manager.ts',
    );
    const createPersistenceStore = () => new Promise<never>(() => {});
    persistenceStoreManager.setStoreFactory('systemCache-syncLog', { createPersistenceStore });
    const { setTimeout } = page.view;
    const setTimer = (work: () => void, time = 0) =>
      time > longestWait ? 0 : setTimeout(work, Math.min(time, 100));
    page.view.setTimeout = setTimer as typeof setTimeout;
    page.lookAfter();
  }

  it('people read and write online without what waits there, and the log says so', async () => {
    await readNames();
    plant.state = 'absent';
    await rename(1, 'waiting');
    plant.state = 'up';
    await openBrokenPage();
    const { logger } = await page.load<typeof import('../logger')>('../logger.ts');
    const logError = vi.spyOn(logger, 'error').mockImplementation(() => {});
    expect(await readNames()).toEqual(['Press', 'Lathe', 'Robot']);
    expect(logError).toHaveBeenCalledWith(expect.stringContaining('systemCache-syncLog'));
    await rename(2, 'accepted');
    expect(await readNames()).toEqual(['Press', 'accepted', 'Robot']);
    page.persistenceManager.forceOffline(true);
    await expect(rename(3, 'not kept')).rejects.toThrow('systemCache-syncLog');
  });

  it.each([
    ['when nothing was left there', () => readNames()],
    [
      'for a second time where it has never opened',
      async () => {
        localStorage.clear();
        await openBrokenPage();
        await readNames();
      },
    ],
  ])('nobody waits for it %s', async (_, begin) => {
    await begin();
    await openBrokenPage(1000);
    await rename(2, 'accepted');
    expect(await readNames()).toEqual(['Press', 'accepted', 'Robot']);
  });
});
