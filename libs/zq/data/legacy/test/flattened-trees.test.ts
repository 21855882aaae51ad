/*
 * Opens, shuts, moves and sorts the nodes of small trees and compares the flat list of rows that
 * comes of it. Trees are written as text, makeSource stacks a flattened source and a table on such
 * a tree, read gives the keys of the rows as one word, and events collects what was told
 * meanwhile. Some changes are told later, so tests wait with whenReady or read again before they
 * compare.
 */
import { expect, it, vi } from 'vitest';
import { CollectionTreeDataSource } from 'zqs/zqcollectiontreedatasource';
import { TableDataSourceAdapter } from 'zqs/zqdataprovideradapter';
import { FlattenedTreeDataProviderView } from 'zqs/zqflattenedtreedataproviderview';
import { FlattenedTreeDataSource, type FlattenedTreeOptions } from 'zqs/zqflattenedtreedatasource';
import { FlattenedTreeTableDataSource } from 'zqs/zqflattenedtreetabledatasource';
import { type JsonNode, JsonTreeDataSource } from 'zqs/zqjsontreedatasource';
import { AllKeySetImpl } from 'zqs/zqkeyset';
import { Collection } from 'zqs/zqmodel';
import { PagingTableDataSource } from 'zqs/zqpagingtabledatasource';
import { TreeDataSourceAdapter } from 'zqs/zqtreedataprovideradapter';
import { whenReady } from '../../../test/page';
import { Consumer } from '../../test/consumer';
import { expectContract, type TestRow } from '../../test/contract';

expectContract({
  title: 'the adapter of a flattened tree',
  async make(rows) {
    const tree = new JsonTreeDataSource(rows.peek().map((row) => ({ ...row })));
    const source = new FlattenedTreeTableDataSource(new FlattenedTreeDataSource(tree));
    // Only rows that have been read are found.
    await source.fetch({ silent: true });
    return new TableDataSourceAdapter(source) as TableDataSourceAdapter<unknown, TestRow>;
  },
  without: ['mutation'],
});

/** "a(bc)d" is a tree of four nodes. */
function parse(text: string): JsonNode[] {
  // A stack of lists of siblings, the innermost last. In a(bc)d the bracket after a puts the new
  // list of its children on top, b and c go into it, and the closing bracket brings d back to the
  // roots.
  const levels: JsonNode[][] = [[]];
  for (const letter of text) {
    if (letter === '(') {
      // The bracket belongs to the last letter on its level, and there has to be one. Nodes
      // without brackets get no children property, and the tests find them to be leaves.
      const parent = levels.at(-1)?.at(-1) as JsonNode;
      parent.children = [];
      levels.push(parent.children);
    } else if (letter === ')') levels.pop();
    else levels.at(-1)?.push({ id: letter, name: letter });
  }
  return levels[0];
}

function makeSource(text: string, options?: FlattenedTreeOptions) {
  const tree = new JsonTreeDataSource(parse(text));
  const rows = new FlattenedTreeDataSource(tree, options);
  const source = new FlattenedTreeTableDataSource(rows);
  // "add bcd 1" means that b, c and d came in together, with b at index 1.
  const events: string[] = [];
  for (const type of ['add', 'remove'])
    source.on(type, ({ keys, indexes }) => events.push(`${type} ${keys.join('')} ${indexes[0]}`));
  for (const type of ['expand', 'collapse'])
    source.on(type, ({ rowKey }) => events.push(`${type} ${rowKey}`));
  const read = async (pageSize = -1) =>
    (await source.fetch({ startIndex: 0, pageSize, silent: true }))?.keys.join('');
  return { tree, rows, source, events, read };
}

it('shows what is below the expanded rows, and tells of it', async () => {
  const { rows, source, events, read } = makeSource('a(bc(d))e', { expanded: ['c'] });
  expect(await read()).toBe('ae');
  // c was expanded from the start but hidden, so d comes in together with b and c. The last
  // collapse concerns a leaf, which is told though no row goes.
  source.expand('a');
  source.collapse('c');
  source.expand('c');
  expect(await read()).toBe('abcde');
  expect(rows.getAncestors('d')).toEqual(['a', 'c']);
  expect(source._getMetadata(2)).toMatchObject({ depth: 2, state: 'expanded', parentKey: 'a', index: 1 });
  expect(source._getMetadata(1)).toMatchObject({ state: 'leaf' });
  source.collapse('a');
  source.collapse('e');
  expect(await read()).toBe('ae');
  expect(events).toEqual(
    ['add bcd 1', 'expand a', 'remove d 3', 'collapse c', 'add d 3', 'expand c', 'remove bcd 1'].concat([
      'collapse a',
      'collapse e',
    ]),
  );
});

it('reads no further than it must, and holds no more than it may', async () => {
  const { rows, source, events, read } = makeSource('a(bcd)e(f)ghi', { maxCount: 4, expanded: ['e'] });
  expect(await read(2)).toBe('ae');
  expect(rows.getFetchedRange()).toEqual({ start: 0, end: 1 });
  expect(await read()).toBe('aefg');
  source.expand('a');
  expect(await read()).toBe('abcd');
  source.expand('d');
  // a and its children take the 4 places, so efg had gone out. After the collapse the read fetches
  // them itself and no add is told, while the next test waits instead and gets "add efg 1".
  source.collapse('a');
  expect(await read()).toBe('aefg');
  expect(events).toEqual(['add bcd 1', 'remove efg 4', 'expand a', 'expand d', 'remove bcd 1', 'collapse a']);
});

it('shows again what had to make room, also where a node has moved meanwhile', async () => {
  const { rows, tree, source, events, read } = makeSource('a(bcd)efghi', { maxCount: 4 });
  expect(await read()).toBe('aefg');
  source.expand('a');
  source.collapse('a');
  await whenReady();
  expect(events).toEqual([
    'add bcd 1',
    'remove efg 4',
    'expand a',
    'remove bcd 1',
    'collapse a',
    'add efg 1',
  ]);
  // Before these moves the roots are a, e, f, g, h and i. Afterwards they are g, e, f, h, i and a:
  // a leaves the 4 rows that are held, and h comes in for it.
  tree.move('g', 'a', 'before', null);
  tree.move('a', 'i', 'after', null);
  await whenReady();
  expect([0, 1, 2, 3].map((index) => rows.getKey(index)).join('')).toBe('gefh');
});

it('shows all below an open row once there is room for it', async () => {
  const { source, read } = makeSource('a(bc)d(efg)', { maxCount: 6 });
  await read();
  source.expand('a');
  source.expand('d');
  // With both open there are 7 rows for 6 places, so g is cut off. Once b and c are gone, g has to
  // be read after e and f, though d has been open meanwhile.
  expect(await read()).toBe('abcdef');
  source.collapse('a');
  await whenReady();
  expect(await read()).toBe('adefg');
});

it('shows all of a tree, level by level', async () => {
  const { read, source } = makeSource('a(b(c)d)e(f)', { expanded: 'all', fetchSize: '1' });
  expect(await read()).toBe('abcdef');
  source.collapse('b');
  expect(await read()).toBe('abdef');
});

it('follows the tree', async () => {
  const { tree, events, read, source } = makeSource('a(bc)d(e)f', { expanded: ['a'] });
  expect(await read()).toBe('abcdf');
  tree.move('f', 'b', 'after', null);
  tree.move('a', 'd', 'after', null);
  // d is shut, so c disappears inside it. It has left a before the children of a are shown again,
  // which is why "add bf 2" follows and not "add bfc 2".
  tree.move('c', 'd', 'inside', null);
  await whenReady();
  expect(await read()).toBe('dabf');
  source.expand('d');
  expect(await read()).toBe('decabf');
  expect(events.slice(0, 5)).toEqual(['remove f 4', 'add f 2', 'remove abfc 0', 'add a 1', 'add bf 2']);
});

it.each(['a table', 'a provider'])(
  'moves a node of which the tree tells only where it has gone, in %s',
  async (reader) => {
    const { tree, read } = makeSource('a(bcd)e', { expanded: 'all' });
    const adapter = new TreeDataSourceAdapter(tree);
    const consumer = new Consumer(
      new FlattenedTreeDataProviderView(adapter, { expanded: new AllKeySetImpl() }),
    );
    const readRows = async () => {
      if (reader === 'a table') return read();
      await consumer.readAll();
      return consumer.items.map(({ key }) => key).join('');
    };
    expect(await readRows()).toBe('abcde');
    const announce = tree._announce.bind(tree);
    // Deletions are passed on without their data, other changes as they were. The readers then
    // have to take c out of its old place with what is left, or it would be shown twice.
    tree._announce = ({ data, ...change }) =>
      announce(change.operation === 'delete' ? change : { ...change, data });
    tree.move('c', 'e', 'after');
    await whenReady();
    expect(await readRows()).toBe('abdec');
  },
);

it('shows a node once that moves below a row while that is being expanded', async () => {
  const { tree, events, read, source } = makeSource('ab(c)');
  await read();
  source.expand('b');
  // The move comes while the children of b are still on their way. When they arrive, a is already
  // behind c among them, and must not be put in a second time.
  tree.move('a', 'c', 'after');
  expect(await read()).toBe('bca');
  expect(events).toEqual(['remove a 0', 'add ca 1', 'expand b']);
});

it('is sorted level by level, once for each wish of a component', async () => {
  const { source } = makeSource('b(dc)a', { expanded: ['b'] });
  const adapter = new TableDataSourceAdapter(source);
  const sortCriteria = [{ attribute: 'name', direction: 'ascending' as const }];
  const consumer = new Consumer(adapter, { sortCriteria });
  const refresh = vi.fn();
  adapter.addEventListener('refresh', refresh);
  await consumer.readAll();
  expect(consumer.items.map(({ key }) => key).join('')).toBe('abcd');
  expect(consumer.items[1].metadata).toMatchObject({ state: 'expanded', depth: 1 });
  // The order is part of what the consumer asks for, so sorting for it must not raise a refresh.
  expect(refresh).not.toHaveBeenCalled();
});

it('tells what it knows of a row, and of none that has left', async () => {
  const { source } = makeSource('a(bc)d(ef)', { expanded: 'all' });
  const paged = new PagingTableDataSource(source);
  const adapter = new TableDataSourceAdapter(paged);
  const consumer = new Consumer(adapter, { size: 10 });
  await paged.setPage(1, { pageSize: 3 });
  await consumer.readAll();
  expect(consumer.items.map(({ metadata }) => metadata)).toMatchObject([
    { key: 'd', depth: 1 },
    { key: 'e', depth: 2 },
    { key: 'f', depth: 2 },
  ]);
  const mutate = vi.fn();
  adapter.addEventListener('mutate', mutate);
  source.collapse('d');
  await whenReady();
  // By the time this is told the rows have left, so the key is what remains of their metadata.
  expect(mutate.mock.calls[0][0].detail.remove.metadata).toEqual([{ key: 'e' }, { key: 'f' }]);
  source.expand('d');
  await whenReady();
  expect(mutate.mock.calls[1][0].detail.add.metadata).toMatchObject([
    { key: 'e', depth: 2 },
    { key: 'f', depth: 2 },
  ]);
});

it('shuts a row whose children can not be read', async () => {
  const broken = new Collection(null, { url: 'none' });
  // The failure is thrown out of sync instead of being handed to a callback. It still has to end
  // in a collapse, with a no longer counted as expanded.
  broken.sync = () => {
    throw new Error('offline');
  };
  const tree = new CollectionTreeDataSource({
    rootCollection: new Collection([{ id: 'a' }]),
    childCollectionCallback: () => broken,
    parseMetadata: ({ id }) => ({ key: id, leaf: false }),
  });
  const rows = new FlattenedTreeDataSource(tree);
  const collapsed = vi.fn();
  rows.on('collapse', collapsed);
  await new Promise((success) => rows.fetchRows({ start: 0, count: 5 }, { success }));
  const error = vi.spyOn(console, 'error').mockImplementation(() => {});
  rows.expand('a');
  await whenReady();
  expect(collapsed).toHaveBeenCalledExactlyOnceWith({ rowKey: 'a' });
  expect(rows.getExpandedKeys()).toEqual([]);
  error.mockRestore();
});
