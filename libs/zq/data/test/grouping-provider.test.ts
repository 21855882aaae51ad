/*
 * Flat rows are grouped into a tree of sections by GroupingDataProvider, and these tests check the
 * tree's shape, its events and its lazy reading. Rows start in an observable array, pass through
 * an ArrayDataProvider and reach the tree, while the tree's mutate events are collected in a list.
 * Changes are made on the observable array, and whenReady has to be awaited before their effects
 * are compared. The shape is compared as text, which a recursive reader builds level by level.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import type { DataProvider, TreeDataProvider } from 'zqs/zqdataprovider';
import { FlattenedTreeDataProviderView } from 'zqs/zqflattenedtreedataproviderview';
import { GroupingDataProvider, Section } from 'zqs/zqgroupingdataprovider';
import { AllKeySetImpl } from 'zqs/zqkeyset';
import { whenReady } from '../../test/page';
import { expectContract, readAll, type TestRow } from './contract';
import { holdAnswers } from './held-answers';

expectContract({
  title: 'GroupingDataProvider without labels',
  // Without labels no sections arise and the rows stay at the top level. Everything is read once
  // before the contract starts, because the tree knows only the rows that it has read so far.
  make: async (rows) => {
    const provider = new GroupingDataProvider(new ArrayDataProvider<unknown, TestRow>(rows), () => null);
    await readAll(provider);
    return provider as DataProvider<unknown, TestRow>;
  },
});

interface Machine {
  id: number;
  area: string | string[];
}

/**
 * A machine's id is its position in the arguments, from 0, so the numbers in the expected texts
 * point back to the labels passed in.
 */
const makeMachines = (...areas: Machine['area'][]) => areas.map((area, id) => ({ id, area }));

function group(areas: Machine['area'][]) {
  const machines = ko.observableArray(makeMachines(...areas));
  const source = new ArrayDataProvider<unknown, Machine>(machines);
  const tree = new GroupingDataProvider(source, ({ area }) => area);
  const events: unknown[] = [];
  tree.addEventListener('mutate', ({ detail }) => events.push(detail));
  return { machines, source, tree, events };
}

/** The tree as its readers see it: "A(0 1) B(2)". */
async function readTree(
  tree: TreeDataProvider<unknown, Machine | Section<unknown, Machine>>,
): Promise<string> {
  // Rows add their id, sections their key with their children in brackets. Blocks of 2 make levels
  // with more rows span several blocks. A section without a child provider would read as
  // "north(null)".
  const texts: (string | number)[] = [];
  for (const row of await readAll(tree, { size: 2 })) {
    if (!(row instanceof Section)) {
      texts.push(row.id);
      continue;
    }
    const children = tree.getChildDataProvider(row.key);
    texts.push(`${row.key}(${children && (await readTree(children))})`);
  }
  return texts.join(' ');
}

// Each label of an array leads one level deeper, a single string makes one section, and an empty
// array leaves its row at the top. The label "hall 2" occurs under north and under south. The
// first keeps the plain label as its key, the second gets the path ['south', 'hall 2'], which the
// text shows as "south,hall 2".
it('puts rows into the sections that their labels lead to', async () => {
  const { tree } = group([
    ['north', 'hall 1', 'press'],
    ['north', 'hall 2'],
    ['south', 'hall 2'],
    'yard',
    [],
  ]);
  expect(await readTree(tree)).toBe('north(hall 1(press(0)) hall 2(1)) south(south,hall 2(2)) yard(3) 4');
  const [section] = (await tree.fetchByKeys({ keys: new Set(['hall 2']) })).results.values();
  expect(section.data).toMatchObject({
    parent: 'north',
    depth: 1,
    previous: 'hall 1',
    next: null,
    previousLeaf: 'press',
    nextLeaf: ['south', 'hall 2'],
  });
  expect((section.data as Section).index()).toBe(1);
  expect((section.data as Section).cutoffIndex()).toBe(2);
});

it('reads rows only as far as its readers want, and tells of those that turn up late', async () => {
  const { tree, source, events } = group(['a', 'a', 'a', 'b', 'b', 'a', 'c']);
  const fetchFirst = vi.spyOn(source, 'fetchFirst');
  const iterator = tree.fetchFirst({ size: 2, filterCriterion: { text: 'x' } })[Symbol.asyncIterator]();
  expect((await iterator.next()).value.data).toHaveLength(1);
  // The reader's filter does not reach the source in the form in which the tree received it.
  expect(fetchFirst.mock.lastCall?.[0]).not.toMatchObject({ filterCriterion: { text: 'x' } });
  // Row 0 has been read by now and row 3 has not, so only one of the two keys is found.
  expect((await tree.fetchByKeys({ keys: new Set([0, 3]) })).results.size).toBe(1);
  const level = tree.getChildDataProvider('a') as DataProvider<unknown, Machine>;
  // The level ends after row 2, though row 5 belongs to "a" as well. Row 5 is reported later, as
  // an addition at index 3 of that level, once the reading of the top level has come to it.
  expect((await readAll(level, { size: 2 })).map(({ id }) => id)).toEqual([0, 1, 2]);
  expect(events).toEqual([]);
  expect((await iterator.next()).value.data).toHaveLength(1);
  expect((await iterator.next()).value.data).toHaveLength(1);
  expect(events).toMatchObject([{ add: { parentKeys: ['a'], indexes: [3], data: [{ id: 5 }] } }]);
});

it('keeps the sections right when rows come, go and change', async () => {
  const { tree, machines, events } = group(['a', 'b', 'a', 'b', 'c']);
  expect(await readTree(tree)).toBe('a(0 2) b(1 3) c(4)');
  // Emptied in place, since the listener set up in group keeps pushing to this same array.
  events.length = 0;
  const [first, second, third, fourth] = machines();
  // Row 1 gives way to 9, row 4 to 8, and row 2 gets a new area under its old id. The expected
  // tree still has row 2 in section "a": its change arrives as an update at index 1, not as a move
  // to "b".
  machines([first, { id: 9, area: 'b' }, { ...third, area: 'b' }, fourth, { id: 8, area: 'new' }]);
  await whenReady();
  expect(await readTree(tree)).toBe('a(0 2) b(9 3) new(8)');
  expect(events).toMatchObject([
    { remove: { data: [second], indexes: [0] }, add: { parentKeys: ['b'], indexes: [0] } },
    { remove: { data: [{ id: 4 }] } },
    { remove: { data: [{ key: 'c' }], indexes: [2] }, add: { data: [{ key: 'new' }], indexes: [2] } },
    { update: { indexes: [1], data: [{ id: 2 }] } },
  ]);
});

it('reads on when a row moves to the end of a block that is on its way', async () => {
  const { tree, source, machines } = group(['a', 'a', 'b', 'b']);
  const refresh = vi.fn();
  tree.addEventListener('refresh', refresh);
  const swap = async () => machines([...machines().slice(0, 2), ...machines().slice(2).reverse()]);
  // The swap runs once, after the first fetch has begun but before its block is taken from the
  // source, and turns the order 0 1 2 3 into 0 1 3 2. Later calls of the mock do nothing.
  holdAnswers(source, vi.fn().mockImplementationOnce(swap));
  await tree.fetchFirst({ size: 3 })[Symbol.asyncIterator]().next();
  expect(await readTree(tree)).toBe('a(0 1) b(3 2)');
  expect(refresh).not.toHaveBeenCalled();
});

it('leaves the events of its source as they are', async () => {
  const { tree, source, machines } = group(['a', 'a', 'b', 'b']);
  await tree.fetchFirst({ size: 2 })[Symbol.asyncIterator]().next();
  const later: unknown[] = [];
  // Added after the first read, so it runs behind any listener that the tree has added by then.
  // Had the tree altered the detail while splitting it by section, the change would show here.
  source.addEventListener('mutate', ({ detail }) => later.push(detail));
  machines.splice(1, 2);
  await whenReady();
  expect(later).toMatchObject([{ remove: { data: [{ id: 1 }, { id: 2 }], indexes: [1, 2] } }]);
});

it.each([
  [undefined, { id: 7 }, 7],
  [['area', 'id'], { id: 7, area: 'hall' }, ['hall', 7]],
  ['place.row', { place: { row: 'r1' } }, 'r1'],
  ['place.row', { 'place.row': 'r1' }, 'r1'],
  ['id', { id: ko.observable(7) }, 7],
  ['@value', { id: 7, area: 'hall' }, [7, 'hall']],
])('keys rows by %s of %o', async (keyAttributes, row, key) => {
  const source = new ArrayDataProvider<unknown, object>([row]);
  const tree = new GroupingDataProvider(source, () => 'all', { keyAttributes });
  await readAll(tree, { size: -1 });
  // A size of 1 means that the key is found and "none" is not. Array keys in the table are other
  // objects than those made from the row, so they must be matched by content.
  expect((await tree.containsKeys({ keys: new Set<unknown>([key, 'none']) })).results.size).toBe(1);
});

it('can be shown as a flat list', async () => {
  const { tree, machines } = group(['a', 'b', 'b']);
  const view = new FlattenedTreeDataProviderView(tree, { expanded: new AllKeySetImpl() });
  const readKeys = async () => (await view.fetchByOffset({})).results.map(({ metadata }) => metadata.key);
  expect(await readKeys()).toEqual(['a', 0, 'b', 1, 2]);
  // Takes out rows 0 and 1 and puts row 7 in front: section "a" loses its only row and disappears,
  // "b" keeps row 2, and "c" comes first.
  machines.splice(0, 2, { id: 7, area: 'c' });
  await whenReady();
  expect(await readKeys()).toEqual(['c', 7, 'b', 2]);
});
