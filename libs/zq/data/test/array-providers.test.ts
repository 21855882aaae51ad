/*
 * Checks how the two providers over arrays answer reads and how they tell the changes of Knockout
 * lists. Many tests build a provider over a list, read or listen, change the list and compare what
 * a reader or listener has then. The order matters: a listener gets only later events, and an
 * iteration has a place to keep only once it has given a block. Trees add nested lists, whose
 * changes come up to the root.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import type {
  DataProvider,
  DataProviderMutationEventDetail,
  DataProviderRefreshEvent,
} from 'zqs/zqdataprovider';
import { DataProviderHandlerUtils } from 'zqs/zqdataproviderhandler';
import { FlattenedTreeDataProviderView } from 'zqs/zqflattenedtreedataproviderview';
import { AllKeySetImpl } from 'zqs/zqkeyset';
import { whenReady } from '../../test/page';
import { Consumer } from './consumer';
import { expectContract, makeRows, readAll, type TestRow } from './contract';

expectContract({ title: 'ArrayDataProvider', make: (rows) => new ArrayDataProvider(rows) });
expectContract({ title: 'ArrayTreeDataProvider', make: (rows) => new ArrayTreeDataProvider(rows) });

it('filters and sorts rows as people expect', async () => {
  // The missing name comes first, case doesn't part "a" from "B 2", and 9 stands before 10 because
  // digits compare as numbers. The filter text "B" finds ids 0, 1 and 4, in either case.
  const names = ['b 10', 'b 9', 'a', null, 'B 2'];
  const provider = new ArrayDataProvider(names.map((name, id) => ({ id, name })));
  const sorted = await readAll(provider, { sortCriteria: [{ attribute: 'name', direction: 'ascending' }] });
  expect(sorted.map(({ name }) => name)).toEqual([null, 'a', 'B 2', 'b 9', 'b 10']);
  const filtered = await readAll(provider, { filterCriterion: { text: 'B' } });
  expect(filtered.map(({ id }) => id)).toEqual([0, 1, 4]);
});

it.each([
  ['the field "id"', undefined, 7],
  ['several fields', ['dept', 'id'], ['x', 7]],
  ['no field', '@index', 0],
])('keys rows by %s', async (_, keyAttributes, key) => {
  const provider = new ArrayDataProvider([{ id: 7, dept: 'x' }], { keyAttributes });
  const { results } = await provider.fetchByKeys({ keys: new Set<unknown>([key]) });
  expect(results.size).toBe(1);
});

it.each([
  ['an empty list', []],
  ['a list of rows from a server', [{ id: 3 }]],
])('gives new rows in %s keys that no row of the server gets', async (_, first) => {
  const rows = ko.observableArray<{ id?: number }>(first);
  const provider = new ArrayDataProvider<unknown, { id?: number }>(rows);
  // Counting up from 0 for the two rows without an id would give them 0 and 1, which the rows
  // after them bring along. A key used twice makes the set smaller than the list.
  rows.push({}, {}, { id: 0 }, { id: 1 });
  const { value } = await provider.fetchFirst()[Symbol.asyncIterator]().next();
  const keys = new Set(value.metadata.map(({ key }) => key));
  expect(keys.size).toBe(rows().length);
});

it('finds both of two rows that have changed places one after the other', async () => {
  const rows = ko.observableArray(makeRows(4));
  const provider = new ArrayDataProvider<unknown, TestRow>(rows);
  const keys = new Set<unknown>([1, 3]);
  const find = async () => [...(await provider.fetchByKeys({ keys })).results.keys()];
  await find();
  const [first, second] = [rows()[0], rows()[2]];
  // For a moment the list is 3, 2, 3, 4: row 3 stands there twice and row 1 not at all. The second
  // splice makes it 3, 2, 1, 4. Positions remembered from the look-up before would be wrong now.
  rows.splice(0, 1, second);
  rows.splice(2, 1, first);
  expect(await find()).toEqual([1, 3]);
});

const take = async <D>(iterator: AsyncIterator<{ data: D[] }>) => (await iterator.next()).value.data as D[];

describe('an iteration goes on where it stands', () => {
  it.each<[string, (rows: ko.ObservableArray<TestRow>) => void]>([
    ['no longer passes the filter', (rows) => rows.splice(2, 1, { id: 3, name: 'gone' })],
    ['moves to the end', (rows) => rows.push(...rows.splice(2, 1))],
  ])('when the last row that it gave %s', async (_, change) => {
    const rows = ko.observableArray(makeRows(9));
    const filterCriterion = { op: '$ne', attribute: 'name', value: 'gone' } as const;
    const iterable = new ArrayDataProvider(rows).fetchFirst({ size: 3, filterCriterion });
    const iterator = iterable[Symbol.asyncIterator]();
    await take(iterator);
    // The first block gave rows 1, 2 and 3. Without row 3, row 4 moves up to index 2, so going on
    // at offset 3 would skip it.
    change(rows);
    expect((await take(iterator)).map(({ id }) => id)).toEqual([4, 5, 6]);
  });
});

function listen<K, D>(provider: DataProvider<K, D>) {
  const details: DataProviderMutationEventDetail<K, D>[] = [];
  provider.addEventListener('mutate', ({ detail }) => details.push(detail));
  return details;
}

describe('changes of an observable list', () => {
  it('are told as removals, additions and updates', () => {
    const rows = ko.observableArray(makeRows(4));
    const details = listen(new ArrayDataProvider(rows));
    const renewed = rows().map((row) => ({ ...row }));
    // Row 3 goes, rows 1 and 4 come as new objects with their old keys, and row 2 stays the same
    // object, so it is no update. The removal counts in the old list, the other indexes in the new
    // one. Both additions name key 1, the first row after them that was there before.
    rows([{ id: 8, name: 'new' }, { id: 9, name: 'new' }, renewed[0], rows()[1], renewed[3]]);
    expect(details).toMatchObject([
      {
        remove: { indexes: [2], data: [{ id: 3 }] },
        add: { indexes: [0, 1], addBeforeKeys: [1, 1] },
        update: { indexes: [2, 4], data: [{ id: 1 }, { id: 4 }] },
      },
    ]);
  });

  it('lead whoever follows them to the same rows', async () => {
    // Each character is the key of a row. Changing each of the nine lists into each gives 81
    // changes, among them filling, emptying and turning round.
    const ids = ['', '12345', '51234', '23451', '14325', '1627', '7', '54321', '3a1b'];
    for (const [before, after] of ids.flatMap((first) => ids.map((second) => [first, second]))) {
      const held = [...before].map((id) => ({ id }));
      const rows = ko.observableArray(held);
      const provider = new ArrayDataProvider(rows);
      const details = listen(provider);
      let items = held.map((data) => ({
        data,
        key: data.id as unknown,
        metadata: { key: data.id as unknown },
      }));
      // Every other row is replaced by a new one with its key.
      rows([...after].map((id, i) => held.find((row) => i % 2 && row.id === id) ?? { id }));
      for (const detail of details) {
        items = await DataProviderHandlerUtils.getUpdatedItemsFromMutationDetail(detail, items, provider);
      }
      // Compares objects and not keys, so a missed update fails too. The lengths count because a
      // list that is too short would pass the rest.
      expect(items.every(({ data }, i) => data === rows()[i]) && items.length === after.length).toBe(true);
    }
  });
});

describe('readers hold each row once', () => {
  it.each([
    [1, 2, () => {}],
    [1, 4, () => {}],
    [1, 2, whenReady],
    [4, 1, whenReady],
  ])('when rows %i and %i change places one after the other', async (first, second, pause) => {
    const rows = ko.observableArray(makeRows(6));
    const consumer = new Consumer(new ArrayDataProvider(rows));
    await consumer.readAll();
    const [row1, row2] = [rows()[first], rows()[second]];
    // After this splice one row stands at both positions and the other at none. The pause gives
    // the consumer time to act on that state.
    rows.splice(first, 1, row2);
    await pause();
    rows.splice(second, 1, row1);
    await consumer.readAll();
    expect(consumer.items.map(({ data }) => data)).toEqual(rows());
  });

  it('when rows of different levels of a tree do, with all that is below them', async () => {
    const [first, second] = ['a', 'b'].map((id) => ({
      id,
      children: ko.observableArray([{ id: `${id}1`, children: [{ id: `${id}2` }] }]),
    }));
    const tree = new ArrayTreeDataProvider([first, second]);
    const view = new FlattenedTreeDataProviderView(tree, { expanded: new AllKeySetImpl() });
    const consumer = new Consumer(view);
    await consumer.readAll();
    const [row1, row2] = [first.children()[0], second.children()[0]];
    // Now "b1" is below both "a" and "b", and "a1" is nowhere until the next splice. That moment
    // must not cost "a1" its child "a2", which the last check asks for.
    first.children.splice(0, 1, row2);
    second.children.splice(0, 1, row1);
    await consumer.readAll();
    expect(consumer.items.map(({ key }) => key)).toEqual(['a', 'b1', 'b2', 'b', 'a1', 'a2']);
    expect(await readAll(tree.getChildDataProvider('a1')!)).toEqual([{ id: 'a2' }]);
  });
});

describe('a tree', () => {
  interface Node {
    id: string;
    children?: Node[] | ko.ObservableArray<Node>;
  }

  function makeTree() {
    const leaves = ko.observableArray<Node>([{ id: 'leaf' }]);
    const top = ko.observableArray<Node>([{ id: 'top', children: [{ id: 'middle', children: leaves }] }]);
    return { leaves, top, root: new ArrayTreeDataProvider<string, Node>(top) };
  }

  it('tells at its root what happens below, with the parent', async () => {
    const { leaves, root } = makeTree();
    const details = listen(root);
    leaves.push({ id: 'second', children: [{ id: 'deep' }] });
    expect(details).toMatchObject([{ add: { parentKeys: ['middle'], indexes: [1] } }]);
    expect(await readAll(root.getChildDataProvider('second')!)).toEqual([{ id: 'deep' }]);
    expect(root.getChildDataProvider('leaf')).toBeNull();
    expect((await root.containsKeys({ keys: new Set(['top', 'deep', 'none']) })).results.size).toBe(2);
  });

  it.each([
    ['no row has one', {}, 'id'],
    ['a server numbers the lower ones', { id: 0 }, 'id'],
    ['they count', { id: 0 }, '@index'],
  ])('has all its rows, also those without a key: %s', async (_, leaf, keyAttributes) => {
    // Neither group has an id, so each needs a made key, which a leaf with the id 0 could also
    // have. Equal keys on two levels could make the flattened view lose or misplace rows.
    const groups = [{ children: [leaf, { name: 'saw' }] }, { children: [{ name: 'drill' }] }];
    const tree = new ArrayTreeDataProvider<unknown, object>(groups, { keyAttributes });
    const view = new FlattenedTreeDataProviderView(tree, { expanded: new AllKeySetImpl() });
    const [first, second] = groups;
    expect(await readAll(view)).toEqual([first, ...first.children, second, ...second.children]);
  });

  it('gives rows without a key the same ones when a page makes it anew', async () => {
    for (let times = 0; times < 2; times++) {
      const tree = new ArrayTreeDataProvider([{ children: [{}, {}] }, { children: [{}] }]);
      const { results } = await tree.fetchByOffset({ offset: 0 });
      // The rows at the root get 0 and 1 in both rounds: neither an earlier tree nor the children
      // of the first row use up these numbers.
      expect(results.map(({ metadata }) => metadata.key)).toEqual([0, 1]);
      expect(await tree.getChildDataProvider(1)?.getTotalSize()).toBe(1);
    }
  });

  it('forgets rows with all that is below them', async () => {
    const { leaves, top, root } = makeTree();
    top([]);
    // Listens only after the rows have gone, so their removal doesn't count. The list `leaves`
    // lives on outside the tree, but its changes must no longer reach the root.
    const details = listen(root);
    leaves.push({ id: 'late' });
    expect(details).toEqual([]);
    expect(root.getChildDataProvider('middle')).toBeNull();
  });

  it('asks for the children of a row anew that comes with others', () => {
    const { top, root } = makeTree();
    const refresh = vi.fn<(event: DataProviderRefreshEvent<string>) => void>();
    root.addEventListener('refresh', refresh);
    top([{ id: 'top', children: [{ id: 'other' }] }]);
    // The key "top" stays while its children are others, so a reader has to fetch them anew. The
    // refresh names just that key.
    expect([...(refresh.mock.lastCall?.[0].detail?.keys ?? [])]).toEqual(['top']);
    expect(root.getChildDataProvider('middle')).toBeNull();
  });
});
