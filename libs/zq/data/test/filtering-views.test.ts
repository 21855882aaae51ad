/*
 * Checks the views that filter rows for a provider that cannot do so itself, for lists, for trees
 * and with one criterion set on the view. A helper makes trees that report a chosen filter
 * capability, which decides whether a criterion is passed on or applied by the view. The last
 * tests let changes of the list meet held or failed answers and compare what a consumer ends up
 * with.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import {
  type DataProvider,
  type DataProviderCapabilities,
  type FilterCriterion,
  type FilterDefinition,
  FilterFactory,
  type TreeDataProvider,
} from 'zqs/zqdataprovider';
import { FilteringDataProviderView } from 'zqs/zqfilteringdataproviderview';
import { ListDataProviderView } from 'zqs/zqlistdataproviderview';
import { TreeDataProviderView } from 'zqs/zqtreedataproviderview';
import { catchErrors } from '../../collections/test/collection-page';
import { Consumer } from './consumer';
import { expectContract, makeRows, readAll, type TestRow } from './contract';
import { StallingProvider } from './stalling-provider';

interface Machine {
  id: number;
  name: string;
  children?: Machine[];
}

const HALLS: Machine[] = [
  { id: 1, name: 'north', children: [{ id: 11, name: 'press' }] },
  { id: 2, name: 'south', children: [{ id: 21, name: 'oven' }] },
  { id: 3, name: 'press hall' },
];

/**
 * Matches rows 11 and 3 by their own names. Hall 1 does not match but has 11 below it, while
 * nothing at or below hall 2 does.
 */
const PRESSES: FilterDefinition = { op: '$co', attribute: 'name', value: 'press' };

/** A tree that filters no more than it is told that it can. */
function makeTree<D>(rows: D[], capability: DataProviderCapabilities['filter'] | null = null) {
  // The original methods are taken out before they are replaced, so that the new ones can call
  // them on the tree.
  const tree = new ArrayTreeDataProvider<unknown, D>(rows);
  const { getCapability, getChildDataProvider } = tree;
  return Object.assign(tree, {
    getCapability: ((name) =>
      name === 'filter' ? capability : getCapability.call(tree, name)) as DataProvider['getCapability'],
    // Children get the same limited getCapability, or a view would find a provider there that can
    // filter. The answer stays null for a row without children.
    getChildDataProvider(key: unknown) {
      const children = getChildDataProvider.call(tree, key) as typeof tree | null;
      return children && Object.assign(children, { getCapability: this.getCapability });
    },
  });
}

expectContract({
  title: 'ListDataProviderView',
  make: (rows) => new ListDataProviderView(new ArrayDataProvider<unknown, TestRow>(rows)),
});

expectContract({
  title: 'FilteringDataProviderView',
  make: (rows) => new FilteringDataProviderView(new ArrayDataProvider<unknown, TestRow>(rows)),
});

it('fills its blocks with the rows that pass a filter', async () => {
  const provider = makeTree(makeRows(60));
  const fetchFirst = vi.spyOn(provider, 'fetchFirst');
  const view = new ListDataProviderView(provider);
  // Matches 5, 15, 25, 35, 45 and 55. One block of three matches needs rows 1 to 25, so the view
  // must read several blocks of its provider.
  const filterCriterion = { op: '$ew', attribute: 'name', value: '5' } as const;
  const { value } = await view.fetchFirst({ size: 3, filterCriterion })[Symbol.asyncIterator]().next();
  expect(value.data.map(({ id }: TestRow) => id)).toEqual([5, 15, 25]);
  // The provider is still asked for blocks of the wanted size, but without the criterion that it
  // cannot apply.
  expect(fetchFirst.mock.lastCall?.[0]).toMatchObject({ size: 3, filterCriterion: undefined });
  // The offset counts matching rows only: 1 skips row 5. As 35 is still to come, the block is not
  // the last.
  const { results, done } = await view.fetchByOffset({ offset: 1, size: 2, filterCriterion });
  expect(results.map(({ data }) => data.id)).toEqual([15, 25]);
  expect(done).toBe(false);
});

it.each<[string, DataProviderCapabilities['filter'], boolean]>([
  ['all of its operators', { operators: ['$and', '$co'] }, true],
  ['some of its operators', { operators: ['$and'] }, false],
  ['only texts', { operators: [], textFilter: {} }, false],
])('leaves a filter to a provider that knows %s', async (_, capability, isPassedOn) => {
  // Each case needs both $and and the $co inside it. A provider that lacks one of them gets no
  // criterion at all and the view filters, so the result is row 3 either way.
  const provider = makeTree(makeRows(5), capability);
  const fetchFirst = vi.spyOn(provider, 'fetchFirst');
  const filterCriterion: FilterDefinition = {
    op: '$and',
    criteria: [{ op: '$co', attribute: 'name', value: '3' }],
  };
  const found = await readAll(new ListDataProviderView(provider), { filterCriterion });
  expect(found.map(({ id }) => id)).toEqual([3]);
  // Compares by identity: the criterion is passed on as the same object.
  expect(fetchFirst.mock.lastCall?.[0]?.filterCriterion).toBe(isPassedOn ? filterCriterion : undefined);
});

it.each<[string, TreeDataProvider<unknown, Machine>]>([
  ['filter', new ArrayTreeDataProvider(HALLS)],
  ['not', new TreeDataProviderView(makeTree(HALLS))],
])('keeps the rows of a tree that lead to others that pass, whether it can %s', async (_, tree) => {
  const params = { filterCriterion: PRESSES };
  // Hall 1 stays for the sake of its child 11, and hall 3 for its own name.
  expect((await readAll(tree, params)).map(({ id }) => id)).toEqual([1, 3]);
  expect((await readAll(tree.getChildDataProvider(1)!, params)).map(({ id }) => id)).toEqual([11]);
  // Hall 2 has children of which none passes, which gives an empty list; hall 3 has none, which
  // gives null.
  expect(await readAll(tree.getChildDataProvider(2)!, params)).toEqual([]);
  expect(tree.getChildDataProvider(3)).toBeNull();
});

it('filters all reading by one criterion, and tells its readers when that changes', async () => {
  const tree = new TreeDataProviderView(new ArrayTreeDataProvider<unknown, Machine>(HALLS));
  const view = new FilteringDataProviderView(tree);
  const refresh = vi.fn();
  view.addEventListener('refresh', refresh);
  // Makes a new but equal filter each time. Setting the second one must not count as a change,
  // hence the single refresh.
  const getFilter = () => FilterFactory.getFilter<Machine>({ filterDef: PRESSES });
  view.setFilterCriterion(getFilter());
  view.setFilterCriterion(getFilter());
  expect(refresh).toHaveBeenCalledOnce();
  expect(refresh.mock.calls[0][0]).toMatchObject({ filterCriterionChanged: true });
  // The flag can be read from the event but is not among its own enumerable keys.
  expect(Object.keys(refresh.mock.calls[0][0])).not.toContain('filterCriterionChanged');

  const getNames = (rows: Machine[]) => rows.map(({ name }) => name);
  expect(getNames(await readAll(view))).toEqual(['north', 'press hall']);
  expect(getNames(await readAll(view.getChildDataProvider!(1)!))).toEqual(['press']);
  // The children of hall 1 were read in between, but the count covers only the top level of the
  // view.
  expect(view.getFetchedDataCount()).toEqual({ count: 2, done: true });
  // The offset is one among the filtered rows, so it skips "north" and never counts "south".
  const { results } = await view.fetchByOffset({ offset: 1, size: 5 });
  expect(results.map(({ data }) => data.name)).toEqual(['press hall']);
});

it('counts only what the latest iteration gives', async () => {
  const view = new FilteringDataProviderView(new ArrayDataProvider<unknown, TestRow>(makeRows(40)));
  // Two iterations begin and the first of them is read. Its 25 rows must not show in the count,
  // which belongs to the second.
  const [late] = [1, 2].map(() => view.fetchFirst({ size: 25 })[Symbol.asyncIterator]());
  await late.next();
  expect(view.getFetchedDataCount()).toEqual({ count: 0, done: false });
  const empty = new FilteringDataProviderView<unknown, TestRow>();
  // A view without a provider is empty, and it lacks the method for children altogether, so
  // callers can test for it.
  expect([await readAll(empty), 'getChildDataProvider' in empty]).toEqual([[], false]);
});

it('counts the rows that pass only where they are at hand, and all of them for an empty text', async () => {
  const provider = new ArrayDataProvider<unknown, TestRow>(makeRows(40));
  const view = new FilteringDataProviderView(provider);
  const count = (filter: FilterCriterion<TestRow>) => {
    view.setFilterCriterion(filter);
    return view.getTotalSize();
  };
  // The rows with a 3 are 3, 13, 23 and 30 to 39, which makes 13.
  expect(await count({ text: '3' })).toBe(13);
  vi.spyOn(provider, 'getCapability').mockReturnValue(null);
  // Without capabilities the view cannot know that all rows are at hand, so it gives -1 for an
  // unknown size rather than read them to count.
  expect(await count({ text: '3' })).toBe(-1);
  const empty: FilterDefinition = { op: '$co', attribute: 'name', value: '' };
  // An empty text is in every row, so a criterion that comes down to it filters nothing. All 40
  // rows count, although the mocked provider still reports no capability.
  expect(await count({ op: '$or', criteria: [empty, { text: '' }] })).toBe(40);
  expect(await count(FilterFactory.getFilter({ filterDef: { text: '' } }))).toBe(40);
});

it('keeps a row that is taken out and put back while its block is on its way', async () => {
  const rows = ko.observableArray(makeRows(5));
  const provider = new StallingProvider<TestRow>(rows);
  provider.isStalled = true;
  const view = new FilteringDataProviderView(provider);
  view.setFilterCriterion({ op: '$co', attribute: 'name', value: 'row' });
  const consumer = new Consumer(view);
  const reading = consumer.readOn();
  // Waits until the request is held, so that the change below surely falls between the question
  // and its answer.
  await vi.waitFor(() => expect(provider.stalledCount).toBe(1));
  // Takes out row 3 and puts it back in its place as two notifications, so the view hears of a
  // removal and then of an addition.
  rows.splice(2, 0, ...rows.splice(2, 1));
  provider.isStalled = false;
  provider.answerLate();
  await reading;
  await consumer.whenReady();
  expect(consumer.items.map(({ key }) => key)).toEqual([1, 2, 3, 4, 5]);
});

it('gives a new row to its reader although the first answer about it is lost', async () => {
  catchErrors();
  const rows = ko.observableArray(makeRows(5));
  const provider = new ArrayDataProvider<unknown, TestRow>(rows);
  const view = new FilteringDataProviderView(provider);
  view.setFilterCriterion({ op: '$co', attribute: 'name', value: 'row' });
  const consumer = new Consumer(view);
  await consumer.readAll();
  // Fails only the next call. Row 6 must still reach the consumer, so one lost answer may not
  // settle whether the row passes.
  vi.spyOn(provider, 'fetchByOffset').mockRejectedValueOnce(new Error('offline'));
  rows.push({ id: 6, name: 'row 6' });
  await consumer.comeToRest();
  expect(consumer.items.map(({ key }) => key)).toEqual([1, 2, 3, 4, 5, 6]);
});
