/*
 * Tests a view that shows one page of another provider's rows. Most tests get a view whose page is
 * already read, then change the rows, the filter, the sort order or the page, and compare the rows
 * shown, the page number, the known size and the events sent. Later ones make reads stall or fail,
 * to see that an outdated answer is dropped and that the view recovers. Pages and indexes count
 * from 0 while row ids count from 1, so page 2 of size 10 begins with id 21.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { BufferingDataProvider } from 'zqs/zqbufferingdataprovider';
import { DataProviderRefreshEvent, type SortCriterion } from 'zqs/zqdataprovider';
import { FilteringDataProviderView } from 'zqs/zqfilteringdataproviderview';
import { PagingDataProviderView } from 'zqs/zqpagingdataproviderview';
import { catchErrors } from '../../collections/test/collection-page';
import { whenReady } from '../../test/page';
import { expectContract, makeRows, readAll, type TestRow } from './contract';
import { StallingProvider } from './stalling-provider';

expectContract({
  title: 'PagingDataProviderView',
  // The view has to have a page before it can be read, so setPage is awaited first, with a page
  // large enough to stand for a whole list of up to 100 rows.
  make: async (rows) => {
    const view = new PagingDataProviderView(new ArrayDataProvider<unknown, TestRow>(rows));
    await view.setPage(0, { pageSize: 100 });
    return view;
  },
  without: ['blocks by offset'],
});

/** A view over pages of 10, with what it tells and what it asks for. */
async function showPage(page: number, count: number) {
  const rows = ko.observableArray(makeRows(count));
  const provider = new ArrayDataProvider<number, TestRow>(rows);
  // The spy passes calls on, and it is in place before the view is made, so it also counts the
  // read for the first page.
  const fetchByOffset = vi.spyOn(provider, 'fetchByOffset');
  const view = new PagingDataProviderView(provider);
  await view.setPage(page, { pageSize: 10 });
  // Listening begins after the first page is there, so its events are not among those recorded.
  const events: { type: string; detail: unknown }[] = [];
  for (const type of ['page', 'pagecount', 'mutate', 'refresh']) {
    view.addEventListener(type, (event) => events.push(event));
  }
  const readIds = async () => (await readAll(view, { size: 4 })).map(({ id }) => id);
  return { rows, provider, fetchByOffset, view, events, readIds };
}

it('shows one page, in blocks, by keys and from an offset', async () => {
  const { view, readIds, fetchByOffset } = await showPage(2, 25);
  expect(await readIds()).toEqual([21, 22, 23, 24, 25]);
  expect([view.getStartItemIndex(), view.getEndItemIndex(), view.getPageCount()]).toEqual([20, 24, 3]);
  // The offset counts within the page, so 3 means id 24. A size of 1 does not shorten the answer,
  // which runs to the end of the page.
  const { results, done } = await view.fetchByOffset({ offset: 3, size: 1 });
  expect([results.map(({ metadata }) => metadata.key), done]).toEqual([[24, 25], true]);

  const keys = new Set([1, 22]);
  expect([...(await view.containsKeys({ keys })).results]).toEqual([22]);
  expect([...(await view.fetchByKeys({ keys })).results.keys()]).toEqual([22]);
  // Key 1 is on the first page, so it is found only when the whole provider is asked.
  expect((await view.fetchByKeys({ keys, scope: 'global' })).results.size).toBe(2);
  // The one call is that of setPage; the blocks, the look-ups and the offset read above cause no
  // further one.
  expect(fetchByOffset).toHaveBeenCalledOnce();

  await view.setPage(1);
  await view.setPage(2);
  // The size is known by now, so no more is asked for than there is.
  expect(fetchByOffset).toHaveBeenLastCalledWith(expect.objectContaining({ offset: 20, size: 5 }));
});

it('moves to the last page when removals leave none at its place', async () => {
  const { rows, view, events, readIds } = await showPage(3, 40);
  // This leaves 25 rows on three pages. Page 3 would begin at index 30, so the view falls back to
  // page 2, which holds indexes 20 to 24.
  rows.splice(0, 15);
  await whenReady();
  expect([view.getPage(), view.getStartItemIndex(), view.getEndItemIndex()]).toEqual([2, 20, 24]);
  expect(events).toMatchObject([
    { type: 'page', detail: { page: 2, previousPage: 3 } },
    { type: 'pagecount' },
    { type: 'refresh' },
  ]);
  expect(await readIds()).toEqual([36, 37, 38, 39, 40]);
});

it('shows the first page of what a filter finds, and knows how many there are', async () => {
  const filter = new FilteringDataProviderView(new ArrayDataProvider<unknown, TestRow>(makeRows(40)));
  const view = new PagingDataProviderView(filter);
  await view.setPage(3, { pageSize: 10 });
  const look = async (value: string) => {
    filter.setFilterCriterion({ op: '$co', attribute: 'name', value });
    await whenReady();
    return [view.getPage(), view.getEndItemIndex(), view.totalSize(), view.getPageCount()];
  };
  // A 3 occurs in 3, 13, 23 and 30 to 39, which makes 13 rows on two pages.
  expect(await look('3')).toEqual([0, 9, 13, 2]);
  // Leaving the first page again gives the second look something to come back from.
  await view.setPage(1);
  expect(await look('')).toEqual([0, 9, 40, 4]);
});

it('goes to the first page of what a filter finds also when it can only be read the second time', async () => {
  catchErrors();
  const provider = new ArrayDataProvider<unknown, TestRow>(makeRows(40));
  vi.spyOn(provider, 'getCapability').mockReturnValue(null);
  const filter = new FilteringDataProviderView(provider);
  const view = new PagingDataProviderView(filter);
  await view.setPage(3, { pageSize: 10 });
  // Set up after the page has been read, and for one call only, so it hits the read that follows
  // the new filter. The later readAll then has to get the first page, not page 3 from before.
  vi.spyOn(provider, 'fetchByOffset').mockRejectedValueOnce(new Error('offline'));
  filter.setFilterCriterion({ op: '$co', attribute: 'name', value: '3' });
  await whenReady();
  expect([(await readAll(view))[0].id, view.getPage()]).toEqual([3, 0]);
});

it('shows a row that comes behind the last one that a filter has found, while edits wait to be saved', async () => {
  const rows = ko.observableArray(makeRows(5));
  const filter = new FilteringDataProviderView(new ArrayDataProvider<unknown, TestRow>(rows));
  filter.setFilterCriterion({ op: '$ne', attribute: 'id', value: 2 });
  const edited = new BufferingDataProvider(filter);
  // This removal waits in the buffer and leaves the source rows alone. With id 1 hidden by the
  // edit and id 2 by the filter, three rows are left until id 6 comes.
  edited.removeItem({ data: rows()[0], metadata: { key: 1 } });
  const view = new PagingDataProviderView(edited);
  await view.setPage(0, { pageSize: 10 });
  rows.push({ id: 6, name: 'new' });
  await whenReady();
  expect([(await readAll(view)).map(({ id }) => id), view.totalSize()]).toEqual([[3, 4, 5, 6], 4]);
});

it.each([
  ['is no longer there', 7],
  ['is no number', Number.NaN],
])('begins on the first page when the one that is asked for %s', async (_, page) => {
  const provider = new ArrayDataProvider(makeRows(25));
  // With -1 the provider says that it does not know its size, so the view cannot reject page 7
  // beforehand; that page would begin at index 70 of 25 rows.
  provider.getTotalSize = async () => -1;
  const view = new PagingDataProviderView(provider);
  await view.setPage(page, { pageSize: 10 });
  expect([view.getPage(), view.getEndItemIndex()]).toEqual([0, 9]);
});

it('tells which rows a change moves into the page and out of it', async () => {
  const { rows, events } = await showPage(1, 30);
  // The page holds ids 11 to 20. Taking out id 5 before it moves every later row up by one, so id
  // 11 leaves at index 0 and id 21 enters at index 9. After that id 16 stands at index 14 of the
  // list, which is index 4 of the page.
  rows.splice(4, 1);
  rows.splice(14, 1, { id: 16, name: 'changed' });
  await whenReady();
  expect(events).toMatchObject([
    {
      type: 'mutate',
      detail: {
        remove: { indexes: [0], data: [{ id: 11 }] },
        add: { indexes: [9], data: [{ id: 21 }] },
        update: { indexes: [4], data: [{ name: 'changed' }] },
      },
    },
  ]);
});

it('reads the first page anew when any sort criterion differs', async () => {
  const { view, rows } = await showPage(1, 30);
  // All names are equal, so only the second criterion decides the order. A comparison that stopped
  // at the first one would take both reads for the same and keep the ascending rows.
  rows([1, 2, 3].map((id) => ({ id, name: 'same' })));
  const readSorted = async (direction: SortCriterion['direction']) => {
    const sortCriteria: SortCriterion[] = [
      { attribute: 'name', direction: 'ascending' },
      { attribute: 'id', direction },
    ];
    return (await readAll(view, { sortCriteria })).map(({ id }) => id);
  };
  expect(await readSorted('ascending')).toEqual([1, 2, 3]);
  expect(await readSorted('descending')).toEqual([3, 2, 1]);
  expect(view.getPage()).toBe(0);
});

it('learns from the pages how many rows there are when the provider cannot tell', async () => {
  const provider = new ArrayDataProvider(makeRows(25));
  provider.getTotalSize = async () => -1;
  const view = new PagingDataProviderView(provider);
  const getSize = () => [view.totalSize(), view.totalSizeConfidence(), view.getPageCount()];
  await view.setPage(0, { pageSize: 10 });
  // A full first page with more behind it proves one page but no total.
  expect(getSize()).toEqual([-1, 'atLeast', 1]);
  await view.setPage(2);
  // Page 2 gives 5 rows and is the end, so 20 + 5 rows are now certain.
  expect(getSize()).toEqual([25, 'actual', 3]);
});

it('stays on the last page when only the next one tells that there is none', async () => {
  const provider = new ArrayDataProvider(makeRows(20));
  provider.getTotalSize = async () => -1;
  // Bound before the property is replaced, so that the new function calls the original and not
  // itself.
  const fetchByOffset = provider.fetchByOffset.bind(provider);
  provider.fetchByOffset = async (params) => {
    const answer = await fetchByOffset(params);
    // The end is told only by a block that comes back short. Page 1 is full with rows 11 to 20, so
    // the view cannot know that it is the last until page 2 comes back empty.
    return { ...answer, done: answer.results.length < (params.size ?? 0) };
  };
  const view = new PagingDataProviderView(provider);
  await view.setPage(1, { pageSize: 10 });
  expect(view.totalSizeConfidence()).toBe('atLeast');
  await view.setPage(2);
  expect([view.getPage(), view.getEndItemIndex(), view.totalSize()]).toEqual([1, 19, 20]);
});

it('shows the page that was asked for last, also by those whom it tells of a page', async () => {
  const { view, events } = await showPage(0, 40);
  // This asks for page 3 from inside the event for page 2. Page 1 is overtaken before it is shown,
  // so no event mentions it, and the previous pages run 0, then 2.
  view.addEventListener('page', ({ detail }) => {
    if (detail.page === 2) view.setPage(3);
  });
  await Promise.all([view.setPage(1), view.setPage(2)]);
  expect(view.getPage()).toBe(3);
  expect(events).toMatchObject([
    { detail: { page: 2, previousPage: 0 } },
    { type: 'refresh' },
    { detail: { page: 3, previousPage: 2 } },
    { type: 'refresh' },
  ]);
});

it.each<[string, (view: PagingDataProviderView<unknown, TestRow>) => unknown, number]>([
  ['another page is wanted', (view) => view.setPage(2), 21],
  [
    'other criteria are',
    (view) => readAll(view, { sortCriteria: [{ attribute: 'id', direction: 'descending' }] }),
    30,
  ],
  ['the rows come anew', (view) => view.dataProvider.dispatchEvent(new DataProviderRefreshEvent()), 11],
])('forgets a page that does not come as soon as %s', async (_, want, firstId) => {
  const provider = new StallingProvider(makeRows(30));
  const view = new PagingDataProviderView(provider);
  await view.setPage(0, { pageSize: 10 });
  // Only the read for page 1 hangs. The stall is lifted before the next wish, so the newer read is
  // answered first and the old answer comes last, when it must no longer replace anything.
  provider.isStalled = true;
  const turning = view.setPage(1);
  await vi.waitFor(() => expect(provider.stalledCount).toBe(1));
  provider.isStalled = false;
  want(view);
  // The promise for the abandoned page has to settle although its own read is still unanswered.
  await turning;
  provider.answerLate();
  await whenReady();
  expect((await view.fetchByOffset({ offset: 0 })).results[0].data.id).toBe(firstId);
});

it('keeps its page when another one cannot be read', async () => {
  const { view, fetchByOffset, readIds } = await showPage(0, 30);
  fetchByOffset.mockRejectedValueOnce(new Error('offline'));
  await expect(view.setPage(1)).rejects.toThrow('offline');
  // The page number and the rows have to stay together, so neither moves on until the new page has
  // been read.
  expect(view.getPage()).toBe(0);
  expect(await readIds()).toHaveLength(10);
});

it('has its page read again when the answer to a change is lost', async () => {
  catchErrors();
  const { rows, fetchByOffset, events, readIds } = await showPage(0, 3);
  // This hits the read that the view makes to work out what the removal did to its page. Without
  // that answer it cannot name the rows that moved, so it sends a refresh instead of a mutation.
  fetchByOffset.mockRejectedValueOnce(new Error('offline'));
  rows.shift();
  await whenReady();
  expect(events).toMatchObject([{ type: 'refresh' }]);
  expect(await readIds()).toEqual([2, 3]);
});

it.each<[string, (view: PagingDataProviderView<unknown, TestRow>) => unknown, number]>([
  ['somebody reads again', (view) => readAll(view), 1],
  ['another page is wanted', (view) => view.setPage(1), 11],
  ['the rows come anew', (view) => view.dataProvider.dispatchEvent(new DataProviderRefreshEvent()), 1],
])('refuses reads when not even the first page could be read, until %s', async (_, want, firstId) => {
  const provider = new ArrayDataProvider<unknown, TestRow>(makeRows(20));
  vi.spyOn(provider, 'getTotalSize').mockRejectedValueOnce(new Error('offline'));
  const view = new PagingDataProviderView(provider);
  // The expectation is attached at once, since the read can be rejected while setPage is still
  // awaited, and a rejection without a handler would count as an error of its own.
  const reading = expect(readAll(view)).rejects.toThrow('Paging DataProvider View incorrectly initialized');
  await expect(view.setPage(0, { pageSize: 10 })).rejects.toThrow('offline');
  await reading;
  // Added after the failure, so only the refresh that belongs to the recovery is counted.
  const refreshed = vi.fn();
  view.addEventListener('refresh', refreshed);
  await want(view);
  await whenReady();
  expect(refreshed).toHaveBeenCalledOnce();
  // The second case calls setPage(1) without a page size; id 11 shows that the 10 from the failed
  // call still holds.
  expect((await readAll(view))[0].id).toBe(firstId);
});
