/*
 * Runs a tree of rows over the in-memory endpoint, first through the shared contract, bare and
 * below two views, then through cases of its own. `makeTree` joins the two sides: reads go out by
 * the replaced `fetch`, and changes of the server's observable rows come back as mutations. The
 * later tests mostly send mutations by hand and then look up keys, so that the answer shows
 * whether a row was remembered, merged or requested again.
 */
import { describe, expect, it, vi } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { BufferingDataProvider } from 'zqs/zqbufferingdataprovider';
import type { DataProvider, DataProviderMutationEvent, Item } from 'zqs/zqdataprovider';
import { FlattenedTreeDataProviderView } from 'zqs/zqflattenedtreedataproviderview';
import { RESTDataProvider } from 'zqs/zqrestdataprovider';
import { RESTTreeDataProvider } from 'zqs/zqresttreedataprovider';
import { expectContract, makeRows, readAll, type TestRow } from './contract';
import { RESTServer, ROWS_URL } from './rest-server';

/**
 * Partial because changes and child rows here may carry only some fields, such as an added row
 * with nothing but its `id`.
 */
type Row = Partial<TestRow>;
/**
 * Gets undefined for a row that the tree has not read yet, and returns null where there are no
 * children.
 */
type GetChildren = (item: Item<unknown, Row> | undefined) => DataProvider<unknown, Row> | null;

/**
 * Build the server within a running test, since it replaces the global `fetch` and registers its
 * own clean-up there. Without a second argument each row is a leaf.
 */
function makeTree(server: RESTServer, getChildDataProvider: GetChildren = () => null) {
  const options = { url: ROWS_URL, keyAttributes: 'id', getChildDataProvider };
  return server.inform(new RESTTreeDataProvider<unknown, Row>(options));
}

expectContract({
  title: 'RESTTreeDataProvider',
  make: (rows) => makeTree(new RESTServer(rows)) as DataProvider<unknown, TestRow>,
});
expectContract({
  title: 'RESTTreeDataProvider below a flat and a buffering view',
  make: (rows) =>
    new BufferingDataProvider(
      new FlattenedTreeDataProviderView(makeTree(new RESTServer(rows))),
    ) as DataProvider<unknown, TestRow>,
});

/**
 * Returns a getter for the detail of the latest event, not of the first; it gives undefined as
 * long as none has come.
 */
function listen(provider: DataProvider<unknown, Row>, type: string) {
  const listener = vi.fn();
  provider.addEventListener(type, listener);
  return () => listener.mock.lastCall?.[0].detail;
}

describe('the rows of a tree of REST endpoints', () => {
  it('are remembered, so that a look-up asks for the others only', async () => {
    const server = new RESTServer(makeRows(5));
    const tree = makeTree(server);
    await readAll(tree, { size: -1 });
    // Both rows came with the one read of all five, so the request count below stays at 1.
    expect((await tree.fetchByKeys({ keys: new Set([1, 5]) })).results.size).toBe(2);
    expect(server.requests).toHaveLength(1);
    tree.refresh();
    // After the refresh this brings metadata but no fields for row 1. Key 9 is beyond the five
    // rows, so the answer holds 1 alone, and it takes a further request.
    tree.mutate({ update: { keys: new Set([1]), metadata: [{ key: 1 }] } });
    expect([...(await tree.containsKeys({ keys: new Set([1, 9]) })).results]).toEqual([1]);
    expect(server.requests.length).toBeGreaterThan(1);
  });

  it('keep the fields that a change does not bring', async () => {
    const tree = makeTree(new RESTServer(makeRows(2)));
    await readAll(tree);
    const getDetail = listen(tree, 'mutate');
    const read = async () => [...(await tree.fetchByKeys({ keys: new Set([1]) })).results.values()];
    tree.mutate({ update: { keys: new Set([1]), data: [{ name: 'new' }] } });
    expect(getDetail().update.metadata).toEqual([{ key: 1 }]);
    // Row 7 was never read, and its metadata must not disturb the merge for row 1: `id` stays from
    // the read, `name` from the change before, and `note` is added.
    tree.mutate({ update: { keys: new Set([1, 7]), metadata: [{ key: 1, note: 'x' }, { key: 7 }] } });
    expect(await read()).toEqual([{ data: { id: 1, name: 'new' }, metadata: { key: 1, note: 'x' } }]);
    tree.mutate({ remove: { keys: new Set([1]) } });
    // The listeners get metadata although the removal brought none. It is just the key, without
    // the note added above.
    expect(getDetail().remove.metadata).toEqual([{ key: 1 }]);
  });

  it('are asked for anew once a change has told nothing but their keys, at each level', async () => {
    const rows = makeRows(2);
    // Uses the same address as the tree, so one server answers for both levels and row 2 can be
    // looked up through either.
    const children = new RESTDataProvider<unknown, Row>({ url: ROWS_URL, keyAttributes: 'id' });
    const tree = makeTree(new RESTServer(rows), () => children);
    await readAll(tree);
    const level = tree.getChildDataProvider(1)!;
    const readName = async () =>
      [...(await level.fetchByKeys({ keys: new Set([2]) })).results.values()][0].data.name;
    for (const provider of [tree, children]) {
      // The array is plain, so nobody is told of this edit, and the answers were JSON copies, so
      // what was read keeps the old name. In the first round a name "x" becomes "x!": the look-up
      // still gives "x", and gives "x!" only after the mutation that names key 2.
      rows[1].name += '!';
      const previous = await readName();
      provider.mutate({ update: { keys: new Set([2]) } });
      expect([previous, await readName()]).toEqual([rows[1].name.slice(0, -1), rows[1].name]);
    }
  });

  it('lead to their children, whose changes the root tells', async () => {
    const children = new ArrayDataProvider<unknown, Row>([{ id: 11, name: 'child' }]);
    const getChildren = vi.fn<GetChildren>((item) => (item?.data.id === 1 ? children : null));
    const tree = makeTree(new RESTServer(makeRows(2)), getChildren);
    // Before any read the tree has no item for key 1, so the callback sees undefined and answers
    // null. Asking again after the read must reach the callback anew instead of repeating that
    // null.
    expect(tree.getChildDataProvider(1)).toBeNull();
    expect(getChildren).toHaveBeenLastCalledWith(undefined);
    await readAll(tree);
    const level = tree.getChildDataProvider(1);
    expect(await readAll(level!)).toEqual([{ id: 11, name: 'child' }]);
    expect(level?.getChildDataProvider(11)).toBeNull();
    expect(getChildren).toHaveBeenLastCalledWith({ data: { id: 11, name: 'child' }, metadata: { key: 11 } });

    const getDetail = listen(tree, 'mutate');
    const add = { keys: new Set([12]), metadata: [{ key: 12 }], data: [{ id: 12 }] };
    // Only the event is sent; the child array still holds row 11 alone. That the root then finds
    // row 12 shows that it remembers rows from events of its children, and it adds the parent's
    // key 1 to what it tells.
    children.dispatchEvent({ type: 'mutate', detail: { add } } as DataProviderMutationEvent);
    expect(getDetail().add).toMatchObject({ data: [{ id: 12 }], parentKeys: [1] });
    expect((await tree.fetchByKeys({ keys: new Set([12]) })).results.size).toBe(1);
    // Brings no `id`, so the expected row proves a merge with the child read earlier.
    const update = { keys: new Set([11]), data: [{ name: 'renamed' }] };
    children.dispatchEvent({ type: 'mutate', detail: { update } } as DataProviderMutationEvent);
    const { results } = await tree.fetchByKeys({ keys: new Set([11]) });
    expect(results.get(11)?.data).toEqual({ id: 11, name: 'renamed' });
  });

  it('may come from a tree of its own', async () => {
    const server = new RESTServer(makeRows(2));
    const subtree = makeTree(server);
    const tree = makeTree(server, () => subtree);
    // This call also ties the subtree to row 1. The callback would give it to any row, but only
    // this one was asked for, so the refresh below names key 1 alone.
    expect(tree.getChildDataProvider(1)).toBe(subtree);
    const getDetail = listen(tree, 'refresh');
    subtree.refresh();
    expect([...getDetail().keys]).toEqual([1]);
  });
});
