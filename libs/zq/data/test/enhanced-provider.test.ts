/*
 * Checks the wrappers that add caching, removal of duplicates and event filtering to a provider,
 * singly and as the factory stacks them. The shared contract runs over each wrapper first. The
 * other tests change an observable list or dispatch events on the source, then compare what comes
 * out of the wrapper, as rows or as recorded event details. What a wrapper tells often depends on
 * what was read through it before, so the order of reading and changing matters in each test.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import { BufferingDataProvider } from 'zqs/zqbufferingdataprovider';
import { CachedIteratorResultsDataProvider } from 'zqs/zqcachediteratorresultsdataprovider';
import {
  type DataProvider,
  DataProviderMutationEvent,
  DataProviderRefreshEvent,
  type Item,
  type TreeDataProvider,
} from 'zqs/zqdataprovider';
import { getEnhancedDataProvider, type ProviderNeeds } from 'zqs/zqdataproviderfactory';
import { DedupDataProvider } from 'zqs/zqdedupdataprovider';
import { MutateEventFilteringDataProvider } from 'zqs/zqmutateeventfilteringdataprovider';
import { PagingDataProviderView } from 'zqs/zqpagingdataproviderview';
import { RESTTreeDataProvider } from 'zqs/zqresttreedataprovider';
import { whenReady } from '../../test/page';
import { expectContract, makeRows, readAll, type TestRow } from './contract';
import { RESTServer, ROWS_URL } from './rest-server';

/**
 * Serves both as the request to the factory and as the expected answer of getCapability, so a need
 * added here is tested as well.
 */
const ALL_NEEDS: ProviderNeeds = {
  fetchFirst: { caching: 'visitedByCurrentIterator' },
  dedup: { type: 'iterator' },
  eventFiltering: { type: 'iterator' },
};

type Wrap = (provider: DataProvider<unknown, TestRow>) => DataProvider<unknown, TestRow>;

const wrappers: [string, Wrap][] = [
  ['CachedIteratorResultsDataProvider', (provider) => new CachedIteratorResultsDataProvider(provider)],
  ['DedupDataProvider', (provider) => new DedupDataProvider(provider)],
  ['MutateEventFilteringDataProvider', (provider) => new MutateEventFilteringDataProvider(provider)],
  ['An enhanced provider', (provider) => getEnhancedDataProvider(provider, ALL_NEEDS)],
];
// Each wrapper gets a fresh array provider per test, over the very observable that the test
// changes.
for (const [title, wrap] of wrappers) {
  expectContract({ title, make: (rows) => wrap(new ArrayDataProvider<unknown, TestRow>(rows)) });
}

expectContract({
  title: 'A page of an enhanced tree',
  make: async (rows) => {
    const tree = getEnhancedDataProvider(new ArrayTreeDataProvider<unknown, TestRow>(rows), ALL_NEEDS);
    const view = new PagingDataProviderView(tree);
    // A page of 100 is larger than any list of the contract (at most 60 rows), so one page shows
    // all rows, even after one is added.
    await view.setPage(0, { pageSize: 100 });
    return view;
  },
  without: ['blocks by offset'],
});

/**
 * Returns the live array: details that arrive later appear in it, so a test can look at it again
 * after each step.
 */
function listen(provider: Pick<DataProvider, 'addEventListener'>) {
  const details: unknown[] = [];
  provider.addEventListener('mutate', ({ detail }) => details.push(detail));
  return details;
}

it('has the capabilities that were asked for', () => {
  const provider = getEnhancedDataProvider(new ArrayDataProvider([]), ALL_NEEDS);
  for (const [name, capability] of Object.entries(ALL_NEEDS)) {
    expect(provider.getCapability(name as keyof ProviderNeeds)).toMatchObject(capability);
  }
  // A provider that already has all that is asked for comes back itself and is not wrapped again.
  expect(getEnhancedDataProvider(provider, ALL_NEEDS)).toBe(provider);
});

it('answers a second iteration from the rows of the first, as they are by now', async () => {
  const rows = ko.observableArray(makeRows(5));
  const source = new ArrayDataProvider(rows);
  const provider = new CachedIteratorResultsDataProvider(source);
  await readAll(provider, { size: 2 });
  // The spy is set after the first reading, so it sees only what the second iteration asks of the
  // source.
  const fetchFirst = vi.spyOn(source, 'fetchFirst');
  // Rows 2 and 3 give way to 9. The held rows must follow this change, as the source is not read
  // again: 1, 9, 4, 5.
  rows.splice(1, 2, { id: 9, name: 'new' });
  expect((await readAll(provider, { size: 2 })).map(({ id }) => id)).toEqual([1, 9, 4, 5]);
  expect(fetchFirst).not.toHaveBeenCalled();
});

it('misses no row when those that it holds move while it reads on', async () => {
  const rows = ko.observableArray(makeRows(8));
  const provider = new CachedIteratorResultsDataProvider(new ArrayDataProvider(rows));
  // The second block brings more rows than are wanted yet.
  for (const size of [3, 4]) await provider.fetchByOffset({ size });
  // Each move makes two notifications, first the removal and then the addition at the end, so for
  // a moment the row is in neither place.
  const moveFirst = () => rows.push(...rows.splice(0, 1));
  moveFirst();
  // Not awaited yet, so that the four moves below fall into the read. With the one before, rows 1
  // to 5 have gone to the end in turn, which gives 6, 7, 8, 1, 2, 3, 4, 5.
  const reading = provider.fetchByOffset({ size: 6 });
  for (let i = 0; i < 4; i++) moveFirst();
  await reading;
  expect((await readAll(provider)).map(({ id }) => id)).toEqual([6, 7, 8, 1, 2, 3, 4, 5]);
});

it('gives no row twice, and tells of a row that came before as changed', async () => {
  // The keys run 1, 2, 3, 1, 2, 3, 4. With blocks of 2, the repeats come in other blocks than the
  // first occurrences.
  const source = new ArrayDataProvider<number, TestRow>([...makeRows(3), ...makeRows(4)]);
  const provider = new DedupDataProvider(source);
  const details = listen(provider);
  expect((await readAll(provider, { size: 2 })).map(({ id }) => id)).toEqual([1, 2, 3, 4]);
  const rows = [2, 8].map((id) => ({ id, name: 'new' }));
  // Row 2 has been read and row 8 has not. The one addition is therefore told as two events: 8 is
  // added, still at its index 1, and 2 is updated.
  source.dispatchEvent(
    new DataProviderMutationEvent({ add: { keys: new Set([2, 8]), data: rows, indexes: [0, 1] } }),
  );
  expect(details).toMatchObject([
    { add: { data: [rows[1]], indexes: [1] } },
    { update: { data: [rows[0]] } },
  ]);
});

it('tells only of changes among the rows that were read', async () => {
  const rows = ko.observableArray(makeRows(9));
  const provider = new MutateEventFilteringDataProvider(new ArrayDataProvider<number, TestRow>(rows));
  const details = listen(provider);
  const iterator = provider.fetchFirst({ size: 4 })[Symbol.asyncIterator]();
  // Only rows 1 to 4 have been read from here on; the iteration is still open.
  await iterator.next();
  // The list becomes 1 to 6, 20, 9 and then 21. All of this lies behind the fourth row, so nothing
  // is told.
  rows.splice(6, 2, { id: 20, name: 'further down' });
  rows.push({ id: 21, name: 'last' });
  expect(details).toEqual([]);
  // Puts 22 in the place of 2 and drops 20 at index 6 in the same change. Only the first part lies
  // among the rows read, so the event must leave out 20.
  rows([rows()[0], { id: 22, name: 'between' }, ...rows().slice(2, 6), ...rows().slice(7)]);
  expect(details).toMatchObject([
    { remove: { data: [{ id: 2 }] }, add: { data: [{ id: 22 }], indexes: [1] } },
  ]);
  // Reads to the end. After that a row added last belongs to what was read and is told, as the
  // second event.
  while (!(await iterator.next()).done);
  rows.push({ id: 23, name: 'last' });
  expect(details).toHaveLength(2);
});

it.each<[string, Wrap]>([
  ...wrappers,
  ['BufferingDataProvider', (provider) => new BufferingDataProvider(provider)],
])('%s makes its readers begin anew when some rows are to be read again', async (_, wrap) => {
  const source = new ArrayDataProvider<unknown, TestRow>(makeRows(3));
  const provider = wrap(source);
  const refresh = vi.fn();
  provider.addEventListener('refresh', refresh);
  // The source asks to keep what comes up to key 1. The wrapper is expected to send one refresh
  // that names no such key.
  source.dispatchEvent(new DataProviderRefreshEvent({ disregardAfterKey: 1 }));
  await whenReady();
  expect(refresh).toHaveBeenCalledExactlyOnceWith(new DataProviderRefreshEvent());
});

it('tells of changes during a read as soon as it knows whether they are among its rows', async () => {
  const rows = ko.observableArray(makeRows(9));
  const provider = new MutateEventFilteringDataProvider(new ArrayDataProvider<number, TestRow>(rows));
  const details = listen(provider);
  // Starts the read without awaiting it, so both removals happen before the block is there. They
  // take out row 2, which is among the first four, and then row 9, which is not.
  const reading = provider.fetchFirst({ size: 4 })[Symbol.asyncIterator]().next();
  rows.splice(1, 1);
  rows.splice(7, 1);
  await reading;
  expect(details).toMatchObject([{ remove: { data: [{ id: 2 }] } }]);
});

interface Leaf {
  id: string;
}

it.each<[string, (leaves: ko.ObservableArray<Leaf>) => TreeDataProvider<string, Leaf>]>([
  ['lists', (children) => new ArrayTreeDataProvider<string, Leaf>([{ id: 'top', children } as Leaf])],
  [
    'endpoints',
    (leaves) => {
      // The endpoint gives only the top row. Its children come from a provider over the observable
      // leaves, so a change there reaches the tree through that nested provider.
      new RESTServer([{ id: 'top' } as never]);
      const children = new ArrayDataProvider<string, Leaf>(leaves);
      // Gives false for any other item, and the tree must answer null for it, as the test expects
      // for the leaf.
      const getChildDataProvider = (item?: Item<string, Leaf>) => item?.data.id === 'top' && children;
      return new RESTTreeDataProvider({ url: ROWS_URL, keyAttributes: 'id', getChildDataProvider });
    },
  ],
])('tells of changes at all levels of a tree of %s', async (_, makeTree) => {
  const leaves = ko.observableArray([{ id: 'leaf' }]);
  const tree = getEnhancedDataProvider(makeTree(leaves), ALL_NEEDS) as TreeDataProvider<string, Leaf>;
  const details = listen(tree);
  await readAll(tree);
  const level = tree.getChildDataProvider('top') as TreeDataProvider<string, Leaf>;
  // Asking twice for the children of one key must give the same object, not a second wrapper with
  // its own memory of what was read.
  expect(tree.getChildDataProvider('top')).toBe(level);
  expect(await readAll(level)).toEqual([{ id: 'leaf' }]);
  expect(tree.getChildDataProvider('leaf')).toBeNull();
  // The listener sits on the tree alone, yet it must hear of the change one level down, with the
  // key of the parent. Both levels were read before, since changes among unread rows are filtered
  // out.
  leaves.splice(0, 1, { id: 'other' });
  await whenReady();
  expect(details).toMatchObject([{ remove: { data: [{ id: 'leaf' }] }, add: { parentKeys: ['top'] } }]);
});
