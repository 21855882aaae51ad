/*
 * Checks tree sources over nested records, over collections and for an indexer, both directly and
 * through the tree adapter. `write` walks the node sets of one deep fetch and `writeLevels` asks
 * an adapter for one level after another; both produce the same bracket notation, so the two views
 * can be compared as texts. `listen` records change events with the way from the root to the
 * changed level. The sources over collections keep listening to collections they have opened, so
 * several tests read the tree first and change it afterwards.
 */
import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { CollectionTreeDataSource } from 'zqs/zqcollectiontreedatasource';
import { readBlocks } from 'zqs/zqdataprovider';
import type { NodeSet, TreeChange, TreeDataSource } from 'zqs/zqdatasource-common';
import { IndexerModelTreeDataSource } from 'zqs/zqindexermodeltreedatasource';
import { type JsonNode, JsonTreeDataSource } from 'zqs/zqjsontreedatasource';
import { Collection, type Model } from 'zqs/zqmodel';
import { TreeDataSourceAdapter } from 'zqs/zqtreedataprovideradapter';
import { expectContract, makeRows, readAll, type TestRow } from '../../test/contract';
import { RECORDS_URL, RecordServer } from './record-server';

expectContract({
  title: 'the adapter of a tree source',
  // Copies the current rows once, so later changes to the observable list do not reach the source.
  // That is why the part of the contract about mutations is left out.
  make: (rows) =>
    new TreeDataSourceAdapter(
      new JsonTreeDataSource(rows.peek().map((row) => ({ ...row }))),
    ) as TreeDataSourceAdapter<unknown, TestRow>,
  without: ['mutation'],
});

/**
 * Turns the callbacks into a promise. The key null stands for the root, and the default applies to
 * undefined alone, so a key of 0 is passed on as it is.
 */
const fetchAll = (source: TreeDataSource, key: unknown = null) =>
  new Promise<NodeSet>((success, error) => source.fetchDescendants(key, { success, error }));

/** Writes a level with those below it: "a(bc)d". */
function write(nodes: NodeSet | null | undefined): string {
  if (!nodes) return '';
  // A node set is addressed from its own start, which need not be 0, so the start is added at each
  // access.
  return Array.from({ length: nodes.getCount() }, (_, i) => {
    const below = write(nodes.getChildNodeSet?.(nodes.getStart() + i));
    // An empty level gives an empty text and thus no brackets: a node with an empty list of
    // children looks like a leaf here.
    return `${nodes.getMetadata(nodes.getStart() + i).key}${below && `(${below})`}`;
  }).join('');
}

/** Reads the same way, through an adapter. */
async function writeLevels(adapter: TreeDataSourceAdapter): Promise<string> {
  const keys: unknown[] = [];
  // Collects the keys of the whole level, which may come in several blocks, before going down.
  for await (const { metadata } of readBlocks(adapter.fetchFirst()))
    keys.push(...metadata.map(({ key }) => key));
  // The levels below are read side by side; `Promise.all` keeps the results in the order of the
  // keys, whichever finishes first.
  const parts = keys.map(async (key) => {
    // A leaf has no provider, while a node with an empty list has one that gives nothing. Hence
    // 'c()' here where `write` gives 'c'.
    const children = adapter.getChildDataProvider(key);
    return `${key}${children ? `(${await writeLevels(children)})` : ''}`;
  });
  return (await Promise.all(parts)).join('');
}

function listen(source: TreeDataSource): string[] {
  const changes: string[] = [];
  source.on('change', ({ operation, index, parent, data }: TreeChange) => {
    // 'insert x a/c:1' means that x is now at index 1 below c, which is below a. At the root the
    // way is empty, as in 'insert f :2'.
    changes.push(`${operation} ${data ? write(data) : ''} ${(parent as unknown[]).join('/')}:${index}`);
  });
  return changes;
}

const makeNode = (id: string, children?: JsonNode[]): JsonNode => ({ attr: { id, name: id }, children });

describe('a tree source over nested records', () => {
  const makeTree = () => [
    makeNode('b', [makeNode('f'), makeNode('e', [makeNode('g')])]),
    makeNode('a'),
    makeNode('c', []),
  ];

  it('gives the levels of a node, and sorts them all', async () => {
    const nodes = makeTree();
    const source = new JsonTreeDataSource(nodes);
    expect(write(await fetchAll(source))).toBe('b(fe(g))ac');
    expect(write(await fetchAll(source, 'e'))).toBe('g');
    // A leaf and an unknown key both succeed with nothing below them; neither is an error.
    expect([write(await fetchAll(source, 'g')), write(await fetchAll(source, 'none'))]).toEqual(['', '']);
    source.sort({ key: 'name', direction: 'ascending' });
    expect(write(await fetchAll(source))).toBe('ab(e(g)f)c');
    // The direction 'none' does not bring the first order back, but leaves the nodes as they were
    // sorted last.
    source.sort({ key: 'name', direction: 'none' });
    expect(write(await fetchAll(source))).toBe('ab(e(g)f)c');
    // Sorting must not rearrange the array that the caller handed in.
    expect(nodes[0].attr?.id).toBe('b');
  });

  it('knows nodes by an id that is 0, or by that among the attributes', async () => {
    // The id among the attributes wins over the one beside them, so the inner node has the key 5.
    // The outer key 0 must not be mistaken for a missing one.
    const source = new JsonTreeDataSource([{ id: 0, children: [{ id: 0, attr: { id: 5 } }] }]);
    expect(write(await fetchAll(source))).toBe('0(5)');
    expect(write(await fetchAll(source, 0))).toBe('5');
  });

  it('moves nodes, and tells from where to where', async () => {
    const source = new JsonTreeDataSource(makeTree());
    const adapter = new TreeDataSourceAdapter(source);
    const changes = listen(source);
    expect(await writeLevels(adapter)).toBe('b(fe(g))ac()');
    source.move('f', 'a', 'after');
    source.move('b', 'c', 'inside');
    const failed = vi.fn();
    // Node e lies within b by now, so this move would put b inside itself. It has to end in the
    // error callback without a change event and with the tree intact.
    source.move('b', 'e', 'inside', { error: failed });
    expect(failed).toHaveBeenCalledOnce();
    // Each move is told as a deletion and an insertion. Node f goes behind a at root index 1 and
    // so arrives at 2; b takes e and g along.
    expect(changes).toEqual(['delete f b:0', 'insert f :2', 'delete b(e(g)) :0', 'insert b(e(g)) c:0']);
    expect(await writeLevels(adapter)).toBe('afc(b(e(g)))');
  });
});

describe('a tree source over collections', () => {
  function makeSource() {
    const makeModels = (names: string) => Array.from(names, (id) => ({ id }));
    const rootCollection = new Collection(makeModels('ba'));
    const levels = { a: new Collection(makeModels('dc')), c: new Collection(makeModels('E')) };
    // Gives undefined for b and d, which are not marked as leaves but have nothing below them. The
    // spy makes it possible to count how often a model was asked about.
    const childCollectionCallback = vi.fn((_root, model: Model) => levels[model.id as 'a' | 'c']);
    const source = new CollectionTreeDataSource({
      rootCollection,
      childCollectionCallback,
      parseMetadata: (model) => ({ key: model.id, leaf: model.id === 'E' }),
    });
    return { source, rootCollection, levels, childCollectionCallback };
  }

  it('reads all levels, and asks for each collection once', async () => {
    const { source, childCollectionCallback } = makeSource();
    expect(write(await fetchAll(source))).toBe('ba(dc(E))');
    expect(write(await fetchAll(source, 'a'))).toBe('dc(E)');
    expect(write(await fetchAll(source, 'none'))).toBe('');
    source.sort({ key: 'id', direction: 'ascending' });
    expect(write(await fetchAll(source))).toBe('a(c(E)d)b');
    // Those without children are asked again.
    const asked = childCollectionCallback.mock.calls.map(([, model]) => model.id);
    // After four reads and a sort, a and c were each asked about once, so their collections are
    // remembered.
    expect(asked.filter((id) => id === 'a' || id === 'c')).toEqual(['a', 'c']);
  });

  it('finds a node that nobody has opened the way to', async () => {
    const { source } = makeSource();
    // Nothing has been read yet, so the source has to go through the root and the collection of a
    // to find c.
    expect(write(await fetchAll(source, 'c'))).toBe('E');
  });

  it('tells the changes of all collections with the way to them', async () => {
    const { source, rootCollection, levels } = makeSource();
    const adapter = new TreeDataSourceAdapter(source);
    const parents: unknown[] = [];
    adapter.addEventListener('mutate', ({ detail }) => parents.push(detail.add?.parentKeys));
    // Opens all levels, so that the source knows the nested collections before they change.
    await fetchAll(source);
    const changes = listen(source);
    levels.c.add({ id: 'x' });
    levels.a.models[0]?.set('name', 'new');
    rootCollection.add({ id: 'y' }, { at: 1 });
    levels.a.remove('c');
    // Node c left the tree one line earlier, so its collection may still change, but that must no
    // longer be told.
    levels.c.add({ id: 'z' });
    expect(changes).toEqual(['insert x a/c:1', 'update d a:0', 'insert y :1', 'delete c a:1']);
    // One entry for each of the four changes. The adapter names the direct parent instead of the
    // whole way, with null for the root; the update and the deletion have no `add` part.
    expect(parents).toEqual([['c'], undefined, [null], undefined]);
  });

  it('reads a level again when its collection was fetched anew, and not for its own fetches', async () => {
    const rows = ko.observableArray(makeRows(3));
    // Creating the server is enough to have the requests answered, so nobody keeps a reference to
    // it.
    new RecordServer(rows);
    const rootCollection = new Collection(null, { url: RECORDS_URL });
    const source = new CollectionTreeDataSource({
      rootCollection,
      childCollectionCallback: () => null,
      parseMetadata: ({ id }) => ({ key: id, leaf: true }),
    });
    const adapter = new TreeDataSourceAdapter(source);
    const refresh = vi.fn();
    adapter.addEventListener('refresh', refresh);
    expect(await readAll(adapter)).toHaveLength(3);
    expect(refresh).not.toHaveBeenCalled();
    rows.pop();
    // This fetch comes from outside the source. The collection's own loading during `readAll` must
    // not raise a refresh, as the reader would otherwise start over.
    await new Promise((success) => rootCollection.fetch({ success }));
    expect(refresh).toHaveBeenCalledOnce();
    expect(await readAll(adapter)).toHaveLength(2);
  });

  it('refuses to read the whole of what is too large', () => {
    const source = new CollectionTreeDataSource({
      rootCollection: new Collection(null, { fetchSize: 10 }),
      childCollectionCallback: () => null,
      parseMetadata: ({ id }) => ({ key: id, leaf: true }),
    });
    // With a fetch size the collection holds just a part of its records, so the whole cannot be
    // given. The call throws directly instead of using the error callback, hence the wrapping
    // function.
    expect(() => source.fetchDescendants(null)).toThrow();
  });
});

describe('a tree source for an indexer', () => {
  it('groups items into sections, with all others at the end', async () => {
    const sections = ['A', 'B', 'C'];
    const scrollToSection = vi.fn();
    const items: unknown[] = ['apple', 'Banana', 42, 'avocado'];
    const source = new IndexerModelTreeDataSource(items, undefined, { sections, scrollToSection });
    // Gets the same `sections` array again. The source appends '#' to the array of the caller, and
    // this checks that a second source does not append another.
    new IndexerModelTreeDataSource(items, undefined, { sections });
    expect(sections).toEqual(['A', 'B', 'C', '#']);
    expect(write(await fetchAll(source))).toBe('AB#');
    expect(write(await fetchAll(source, 'A'))).toBe('appleavocado');
    // The root counts the sections that have items: A, B and '#', where 42 went. The empty section
    // C and the unknown key x both give 0.
    expect([null, 'A', 'C', '#', 'x'].map((key) => source.getChildCount(key))).toEqual([3, 2, 0, 1, 0]);
    expect(source.getMissingSections()).toEqual(['C']);
    // Section C has no items, so '#' behind it is chosen instead, and the scroll callback hears of
    // that one and not of C.
    expect(await source.setSection('C')).toBe('#');
    expect(scrollToSection).toHaveBeenCalledWith('#');
    const adapter = new TreeDataSourceAdapter(source);
    expect(await writeLevels(adapter)).toBe('A(appleavocado)B(Banana)#(42)');
  });

  it('puts items of unknown sections with the others', async () => {
    // The strategy names a section that is not in the list, which sends the item to '#'. Its key
    // comes from the attribute 'id'; without one, as above, the items serve as their own keys.
    const options = { sections: ['A'], groupingStrategy: () => 'Z' };
    const source = new IndexerModelTreeDataSource([{ id: 1 }], 'id', options);
    expect(write(await fetchAll(source, '#'))).toBe('1');
  });
});
