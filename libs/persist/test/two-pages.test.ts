/*
 * Lets two pages work on the same plant and checks that neither spoils what the other does.
 * `openTwo` opens them in a fixed order and puts them into the shared list, which is emptied after
 * each test. The tests switch the plant between `up` and `absent` to decide which edits have to
 * wait in the log.
 */
import { afterEach, describe, expect, it } from 'vitest';
import { openFirstPage, openPage, type Page, Plant } from './plant';

const pages: Page[] = [];
afterEach(() => {
  // `splice` empties the list as it hands out the pages, so `pages[1]` in the next test is that
  // test's own second page.
  for (const page of pages.splice(0)) page.close();
});

async function openTwo(plant: Plant, kind?: Parameters<typeof openPage>[1]): Promise<Page[]> {
  pages.push(await openFirstPage(plant, kind));
  pages.push(await openPage(plant, kind));
  pages[1].lookAfter();
  return pages;
}

const makeMachine = (name: string) => ({ id: 1, name });

it('lets an edit in one page arrive after what another one replays', async () => {
  const plant = new Plant(['Press']);
  const [first, second] = await openTwo(plant);
  plant.state = 'absent';
  await first.send('PUT', '/machines/1', makeMachine('old'));
  plant.state = 'up';
  // The hold is set before the replay starts and awaited afterwards, so the replayed edit can't
  // slip through.
  const held = plant.hold('old');
  const replay = first.sync.sync();
  const letGo = await held;
  const live = second.send('PUT', '/machines/1', makeMachine('new'));
  // Time enough to overtake, if nothing holds it.
  await second.read('/machines');
  letGo();
  await Promise.all([replay, live]);
  // Had the live edit overtaken the held one, `old` would have arrived last and stayed.
  expect(plant.machines.get('1')!.name).toBe('new');
  expect(await first.readLog()).toEqual([]);
});

describe.each(['local storage', 'document database'] as const)('with stores in the %s', (kind) => {
  it('goes on after another page has cleared the cache', async () => {
    const plant = new Plant(['Press']);
    const [first, second] = await openTwo(plant, kind);
    await second.read('/machines');
    // Clearing has to meet a cache that is already stored, or a late write could fill it again.
    await second.persistenceManager.getCache()._whenStored();
    await first.persistenceManager.getCache().clear();
    await second.read('/machines');
    plant.state = 'absent';
    expect((await second.send('PUT', '/machines/1', makeMachine('edited'))).ok).toBe(true);
    expect(await second.read('/machines')).toEqual([makeMachine('edited')]);
    // The second page made the edit, and the first one finds it waiting in the log they share.
    expect(await first.readLog()).toEqual(['PUT /machines/1 {"id":1,"name":"edited"}']);
  });
});
