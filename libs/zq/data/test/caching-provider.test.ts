/*
 * Runs the shared provider contract against CachingDataProvider, once over a plain array and once
 * over a flattened view of groups, then checks its block cache directly. cacheRows reads two
 * blocks through one iterator and hands out that iterator with the provider and a spy on the
 * source. The tests tell an answer from the cache from one of the source by counting calls of
 * fetchByOffset, as iteration goes through fetchFirst instead.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import CachingDataProvider, { CacheEvictionStrategy, CacheStatus } from 'zqs/zqcachingdataprovider';
import { DataProviderMutationEvent } from 'zqs/zqdataprovider';
import { FlattenedTreeDataProviderView } from 'zqs/zqflattenedtreedataproviderview';
import { GroupingDataProvider } from 'zqs/zqgroupingdataprovider';
import { whenReady } from '../../test/page';
import { expectContract, makeRows, readAll, type TestRow } from './contract';

expectContract({
  title: 'CachingDataProvider',
  make: (rows) => new CachingDataProvider(new ArrayDataProvider<unknown, TestRow>(rows)),
});
expectContract({
  title: 'CachingDataProvider over a flat view of groups',
  // Reads everything before the contract starts, so its checks meet a cache that is already
  // filled.
  make: async (rows) => {
    const groups = new GroupingDataProvider(new ArrayDataProvider<unknown, TestRow>(rows), () => []);
    const provider = new CachingDataProvider(new FlattenedTreeDataProviderView(groups));
    await readAll(provider);
    return provider as CachingDataProvider<unknown, TestRow>;
  },
  without: ['mutation'],
});

/** A provider whose cache holds the rows 1 to 50 in blocks of 25. */
async function cacheRows(count = 60) {
  const rows = ko.observableArray(makeRows(count));
  const source = new ArrayDataProvider<number, TestRow>(rows);
  // The spy still calls the real method and only counts. It is in place before the provider gets
  // the source.
  const fetchByOffset = vi.spyOn(source, 'fetchByOffset');
  const provider = new CachingDataProvider(source);
  const iterator = provider.fetchFirst({ size: 25 })[Symbol.asyncIterator]();
  await iterator.next();
  await iterator.next();
  const readIds = async (offset: number, size: number) =>
    (await provider.fetchByOffset({ offset, size })).results.map(({ data }) => data.id);
  return { rows, source, provider, fetchByOffset, iterator, readIds };
}

it('answers from the blocks of the latest iteration, and ages those left aside', async () => {
  const { provider, fetchByOffset, iterator, readIds } = await cacheRows();
  expect(provider.cacheQueue).toMatchObject([
    { start: 0, end: 24 },
    { start: 25, end: 49 },
  ]);
  expect(await readIds(0, 3)).toEqual([1, 2, 3]);
  // The read of offsets 0 to 2 touched only the first block, so the second one counts a miss.
  expect(provider.cacheQueue.map(({ miss }) => miss)).toEqual([0, 1]);
  expect(fetchByOffset).not.toHaveBeenCalled();
  // Offsets 48 to 51 run past the cached end at 49, so the source has to be asked once.
  expect(await readIds(48, 4)).toEqual([49, 50, 51, 52]);
  expect(fetchByOffset).toHaveBeenCalledOnce();

  // A second iteration in blocks of 10 caches all 60 rows. The older iterator then gives its third
  // block, which must not lengthen the cache.
  await readAll(provider, { size: 10 });
  await iterator.next();
  expect(provider.cache.data).toHaveLength(60);
  expect((await provider.fetchByOffset({ offset: 55 })).done).toBe(true);
  expect(fetchByOffset).toHaveBeenCalledOnce();
});

it('follows the changes of its source', async () => {
  const { rows, fetchByOffset, readIds } = await cacheRows();
  const [first, second, third, ...others] = rows();
  // One write drops row 1, renames row 3 and puts 70 in the place of row 4, so the ids begin 2, 3,
  // 70, 5, 6.
  rows([second, { ...third, name: 'changed' }, { id: 70, name: 'new' }, ...others.slice(1)]);
  expect(await readIds(0, 5)).toEqual([2, 3, 70, 5, 6]);
  rows.unshift(first);
  expect(await readIds(0, 3)).toEqual([1, 2, 3]);
  rows.splice(1, 3);
  expect(await readIds(0, 3)).toEqual([1, 5, 6]);
  expect(fetchByOffset).not.toHaveBeenCalled();
});

it('leaves out a block that was under way while rows changed', async () => {
  const { rows, iterator, readIds } = await cacheRows();
  const reading = iterator.next();
  // Row 51 goes while the block from offset 50 is under way. Kept as it was asked for, that block
  // could show 51 after 50 instead of 52.
  rows.splice(50, 1);
  await reading;
  expect(await readIds(49, 3)).toEqual([50, 52, 53]);
});

it('asks its source again after a change whose place it was not told', async () => {
  const { source, provider, fetchByOffset, readIds } = await cacheRows();
  // The event names a key but no index. The cached rows stay in place, yet the next read may not
  // rely on them.
  source.dispatchEvent(new DataProviderMutationEvent({ add: { keys: new Set([99]) } }));
  expect(provider.cache.data).toHaveLength(50);
  await readIds(0, 3);
  expect(fetchByOffset).toHaveBeenCalledOnce();
});

it('drops blocks that nobody reads, and fetches them when a reader comes near', async () => {
  const { provider, fetchByOffset, readIds } = await cacheRows();
  provider.strategy = CacheEvictionStrategy.LRU;
  // Each read stays within the second block, so the first gains one miss per turn until it reaches
  // the threshold.
  for (let i = 0; i < provider.CACHE_MISS_THRESHOLD; i++) await readIds(30, 5);
  expect(provider.cacheQueue[0].status).toBe(CacheStatus.PURGED);
  // A dropped block leaves 25 nulls behind, so row 26 keeps its index 25 and offsets still fit.
  expect(provider.cache.data.slice(0, 26)).toEqual([...Array(25).fill(null), { id: 26, name: 'row 26' }]);
  expect(await readIds(20, 10)).toEqual([21, 22, 23, 24, 25, 26, 27, 28, 29, 30]);
  await readIds(25, 5);
  // Cleared after the reads, so the last check covers only the wait and the read of offsets 0 to
  // 2.
  fetchByOffset.mockClear();
  await whenReady();
  expect(provider.cacheQueue[0].status).toBe(CacheStatus.READY);
  expect(await readIds(0, 3)).toEqual([1, 2, 3]);
  expect(fetchByOffset).not.toHaveBeenCalled();
});
