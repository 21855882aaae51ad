import { expect, it } from 'vitest';
import { openFirstPage, openPage, Plant } from './plant';

/** Makes whole numbers below a limit that look random but are the same each time. */
function makeRandom(seed: number): (limit: number) => number {
  let state = seed;
  return (limit) => {
    state = (state * 48271) % 2147483647;
    return state % limit;
  };
}

const MACHINES = 6;
const STEPS = 100;

it.each([7, 77])(
  'whatever the network does, each write arrives once and the last one stays (%i)',
  async (seed) => {
    const random = makeRandom(seed);
    const plant = new Plant(Array.from({ length: MACHINES }, (_, i) => `machine ${i}`));
    let page = await openFirstPage(plant);
    await page.read('/machines');
    const names = new Map(Array.from(plant.machines, ([id, { name }]) => [id, name]));

    const save = async (step: number) => {
      const id = String(1 + random(MACHINES));
      const name = `step ${step}`;
      names.set(id, name);
      expect((await page.send('PUT', `/machines/${id}`, { id: Number(id), name })).ok).toBe(true);
    };
    const remove = async () => {
      const id = [...names.keys()][random(names.size)];
      if (!id || !names.delete(id)) return;
      expect((await page.send('DELETE', `/machines/${id}`)).ok).toBe(true);
    };
    const reopen = async () => {
      page.close();
      page = await openPage(plant);
      page.lookAfter();
    };
    const look = async () => {
      const machines: { id: number; name: string }[] = await page.read('/machines');
      // The server doesn't know yet what waits. Without it, a list lacks what came since it was read.
      if (plant.state === 'up') return;
      for (const { id, name } of machines) expect(name).toBe(names.get(String(id)));
    };
    const change = () => {
      plant.state = (['up', 'absent', 'failing'] as const)[random(3)];
      page.persistenceManager.forceOffline(random(4) === 0);
    };

    for (let step = 0; step < STEPS; step++) {
      const turn = random(40);
      if (turn < 19) await save(step);
      else if (turn < 23) await Promise.all([save(step), save(step + 0.5)]);
      else if (turn < 25) await remove();
      else if (turn < 29) change();
      else if (turn < 30) await reopen();
      else if (turn < 34) await page.sync.sync().catch(() => {});
      else await look();
    }

    plant.state = 'up';
    page.persistenceManager.forceOffline(false);
    await page.sync.sync();
    expect(await page.readLog()).toEqual([]);
    expect(new Map(Array.from(plant.machines, ([id, { name }]) => [id, name]))).toEqual(names);
    const saves = plant.writes.filter((write) => write.startsWith('PUT'));
    expect(new Set(saves).size).toBe(saves.length);
    page.close();
  },
);
