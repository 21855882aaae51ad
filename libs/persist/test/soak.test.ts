import { expect, it } from 'vitest';
import { openFirstPage, openPage, type Page, Plant } from './plant';

/** Makes whole numbers below a limit that look random but are the same each time. */
function makeRandom(seed: number): (limit: number) => number {
  let state = seed;
  return (limit) => {
    state = (state * 48271) % 2147483647;
    return state % limit;
  };
}

const MACHINES = 6;
/** Milliseconds. A machine that is busy with other things takes many times as long for so many steps. */
const TIME_LIMIT = 300_000;

it.each([
  ['local storage', 7, 100],
  // Each write of this one goes through several transactions, and what has piled up is read anew for each request.
  ['document database', 77, 50],
] as const)(
  'whatever the network does, the last write of two pages stays (%s)',
  async (kind, seed, steps) => {
    const random = makeRandom(seed);
    const plant = new Plant(Array.from({ length: MACHINES }, (_, i) => `machine ${i}`));
    const { answer } = plant;
    let losesAnswers = false;
    plant.answer = async (request) => {
      const response = await answer(request);
      if (losesAnswers && random(2) === 0) throw new TypeError('Failed to fetch');
      return response;
    };
    const pages = [await openFirstPage(plant, kind), await openPage(plant, kind)];
    pages[1].lookAfter();
    await Promise.all(pages.map((page) => page.read('/machines')));
    const readNames = () => new Map(Array.from(plant.machines, ([id, { name }]) => [id, name]));
    const names = readNames();

    const save = async (page: Page, step: number) => {
      const id = String(1 + random(MACHINES));
      const name = `step ${step}`;
      names.set(id, name);
      expect((await page.send('PUT', `/machines/${id}`, { id: Number(id), name })).ok).toBe(true);
    };
    const remove = async (page: Page) => {
      const id = [...names.keys()][random(names.size)];
      if (!id || !names.delete(id)) return;
      // The server may not have heard of it yet, or may have removed it when its answer was lost.
      expect([200, 404]).toContain((await page.send('DELETE', `/machines/${id}`)).status);
    };
    const reopen = async (page: Page) => {
      const at = pages.indexOf(page);
      page.close();
      pages[at] = await openPage(plant, kind);
      pages[at].lookAfter();
    };
    const look = async (page: Page) => {
      const machines: { id: number; name: string }[] = await page.read('/machines');
      // The server doesn't know yet what waits. Without it, a list lacks what came since it was read.
      if (plant.state === 'up') return;
      for (const { id, name } of machines) expect(name).toBe(names.get(String(id)));
    };
    const change = (page: Page) => {
      plant.state = (['up', 'absent', 'failing'] as const)[random(3)];
      losesAnswers = random(2) === 0;
      page.persistenceManager.forceOffline(random(4) === 0);
    };

    for (let step = 0; step < steps; step++) {
      const page = pages[random(2)];
      const turn = random(40);
      if (turn < 19) await save(page, step);
      else if (turn < 23) await Promise.all([save(page, step), save(page, step + 0.5)]);
      else if (turn < 25) await remove(page);
      else if (turn < 29) change(page);
      else if (turn < 30) await reopen(page);
      else if (turn < 34) page.sync.sync().catch(() => {});
      else await look(page);
    }

    plant.state = 'up';
    losesAnswers = false;
    for (const page of pages) page.persistenceManager.forceOffline(false);
    await Promise.all(pages.map((page) => page.sync.sync()));
    expect(await pages[0].readLog()).toEqual([]);
    expect(readNames()).toEqual(names);
    for (const page of pages) page.close();
  },
  TIME_LIMIT,
);
