/*
 * Checks the view that shows a tree as one flat list in which the children of expanded rows follow
 * their parent. Most tests build a small tree of named branches, read part of it in blocks, then
 * expand, collapse or change rows and compare the recorded events with what readers get next. The
 * view works on changes later, so tests await whenReady before they look at events. How far a
 * reader has come matters, since rows that were never read are not told of.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import { DataProviderRefreshEvent, type SortCriterion } from 'zqs/zqdataprovider';
import {
  type ExpandedChange,
  FlattenedTreeDataProviderView,
  type FlattenedTreeDataProviderViewOptions,
} from 'zqs/zqflattenedtreedataproviderview';
import { AllKeySetImpl, KeySetImpl } from 'zqs/zqkeyset';
import ZqSet from 'zqs/zqset';
import { whenReady } from '../../test/page';
import { expectContract, type TestRow } from './contract';
import { holdAnswers } from './held-answers';

/**
 * The id serves as key and, by its path, tells the place in the tree. A branch without children is
 * a leaf.
 */
interface Branch {
  id: string;
  children?: ko.ObservableArray<Branch>;
}

expectContract({
  title: 'FlattenedTreeDataProviderView',
  make: (rows) => new FlattenedTreeDataProviderView(new ArrayTreeDataProvider<unknown, TestRow>(rows)),
});

expectContract({
  title: 'FlattenedTreeDataProviderView with expanded rows',
  make: (rows) => {
    // Every row but the first lies below the one before it, up to the third level.
    const nested = rows().map((row) => ({ ...row, children: [] as TestRow[] }));
    // Rows 1, 4, 7 and so on stand at the top, with 1 holding 2 and 2 holding 3. Read depth first
    // with everything expanded, they come in the order of the plain list, as the contract expects.
    nested.forEach((row, i) => {
      if (i % 3 > 0) nested[i - 1].children.push(row);
    });
    // The copies are made once from the rows, so later changes of the observable do not reach this
    // tree.
    const top = nested.filter((_, i) => i % 3 === 0);
    return new FlattenedTreeDataProviderView(new ArrayTreeDataProvider<unknown, TestRow>(top), {
      expanded: new AllKeySetImpl(),
    });
  },
  without: ['mutation'],
});

/** Rows named by their paths: "a" has the children "a0", "a1" and so on. */
function makeBranch(id: string, ...counts: number[]): Branch {
  // Each count stands for one level: ("a", 2, 1) gives a with a0 and a1, which hold a00 and a10.
  const [count, ...rest] = counts;
  if (count === undefined) return { id };
  return {
    id,
    children: ko.observableArray(Array.from({ length: count }, (_, i) => makeBranch(id + i, ...rest))),
  };
}

/** A view over the branches, with what it tells. Its readers ask for blocks of 4. */
function show(branches: Branch[], options?: FlattenedTreeDataProviderViewOptions<string>) {
  // All is returned so that tests can change the rows, send events from the tree and read the
  // growing list of events.
  const rows = ko.observableArray(branches);
  const tree = new ArrayTreeDataProvider<string, Branch>(rows);
  const view = new FlattenedTreeDataProviderView(tree, options);
  const events: { type: string; detail: unknown }[] = [];
  for (const type of ['mutate', 'refresh']) view.addEventListener(type, (event) => events.push(event));
  return { rows, tree, view, events };
}

/**
 * Gives a function that reads the next block of one and the same iteration with each call, as ids
 * joined by spaces. A size of -1 asks for everything.
 */
function readOn(view: FlattenedTreeDataProviderView<string, Branch>, size = 4) {
  const iterator = view.fetchFirst({ size })[Symbol.asyncIterator]();
  return async () => (await iterator.next()).value.data.map(({ id }) => id).join(' ');
}

it('tells where each row stands in the tree', async () => {
  // Row a0 is not expanded, so its child a00 is missing from the list, but a0 still counts as no
  // leaf. The index is the one among siblings, not in the flat list.
  const { view } = show([makeBranch('a', 2, 1), makeBranch('b')], { expanded: new KeySetImpl(['a', 'a1']) });
  const { results, done } = await view.fetchByOffset({ offset: 0, size: 5 });
  expect(done).toBe(true);
  expect(results.map(({ metadata }) => metadata)).toEqual([
    { key: 'a', parentKey: null, indexFromParent: 0, treeDepth: 0, isLeaf: false },
    { key: 'a0', parentKey: 'a', indexFromParent: 0, treeDepth: 1, isLeaf: false },
    { key: 'a1', parentKey: 'a', indexFromParent: 1, treeDepth: 1, isLeaf: false },
    { key: 'a10', parentKey: 'a1', indexFromParent: 0, treeDepth: 2, isLeaf: true },
    { key: 'b', parentKey: null, indexFromParent: 1, treeDepth: 0, isLeaf: true },
  ]);
});

it('asks the tree only for what it has not read', async () => {
  const { view, tree } = show(['a', 'b', 'c'].map((id) => makeBranch(id)));
  // Three rows do not fill a block of 4, so this reads to the end and the view then holds all
  // there is.
  await readOn(view)();
  const fetchFirst = vi.spyOn(tree, 'fetchFirst');
  const fetchByKeys = vi.spyOn(tree, 'fetchByKeys');
  expect(await readOn(view)()).toBe('a b c');
  const keys = new Set(['a', 'c']);
  expect((await view.fetchByKeys({ keys })).results.size).toBe(2);
  expect(fetchFirst).not.toHaveBeenCalled();
  expect(fetchByKeys).not.toHaveBeenCalled();
  keys.add('x');
  await view.fetchByKeys({ keys });
  // Only the key that the view does not hold goes to the tree. The caller's set must stay whole,
  // so the view may not strike the known keys from it.
  expect([...(fetchByKeys.mock.lastCall?.[0].keys ?? [])]).toEqual(['x']);
  expect(keys.size).toBe(3);
});

it('puts in what is below an expanded row, and readers go on behind it', async () => {
  const { view, events } = show([makeBranch('a', 2), ...['b', 'c', 'd', 'e'].map((id) => makeBranch(id))]);
  const next = readOn(view);
  expect(await next()).toBe('a b c d');
  // Both children go in before b, at 1 and 2. The reader had passed d, so it goes on with e and
  // does not meet the new rows.
  view.setExpanded(new KeySetImpl(['a']));
  await whenReady();
  expect(events).toMatchObject([
    {
      type: 'mutate',
      detail: { add: { indexes: [1, 2], addBeforeKeys: ['b', 'b'], data: [{ id: 'a0' }, { id: 'a1' }] } },
    },
  ]);
  expect(await next()).toBe('e');
});

it('takes out what is below a collapsed row, and readers inside it go on behind it', async () => {
  const { view, events } = show([makeBranch('a', 3, 2), makeBranch('b')], { expanded: new AllKeySetImpl() });
  // The readers stand at different places: one has 4 rows, up to a01, the other 8, up to a2.
  const [next, nextOfOther] = [readOn(view), readOn(view, 8)];
  expect(await next()).toBe('a a0 a00 a01');
  await nextOfOther();
  // Expands all but a. The view holds seven rows below a (a0 to a2), which are removed; a20 and
  // a21 were never read and so are not told of. Both readers go on with b.
  view.setExpanded(new AllKeySetImpl(['a']));
  await whenReady();
  expect(events).toMatchObject([
    { detail: { remove: { transient: true, indexes: [1, 2, 3, 4, 5, 6, 7], metadata: { length: 7 } } } },
  ]);
  expect(await next()).toBe('b');
  expect(await nextOfOther()).toBe('b');
  events.length = 0;
  // Row b is a leaf, so collapsing it changes nothing that is shown and no event may come.
  view.setExpanded(new AllKeySetImpl(['a', 'b']));
  await whenReady();
  expect(events).toEqual([]);
});

it('reads a large branch only as far as its readers want', async () => {
  const { view, events } = show([makeBranch('a', 9), makeBranch('b')]);
  const next = readOn(view);
  expect(await next()).toBe('a b');
  // Nine children are more than a block, so the view does not read them all to put them in. It has
  // readers drop what follows a, and b comes again after a8.
  view.setExpanded(new KeySetImpl(['a']));
  await whenReady();
  expect(events).toMatchObject([{ type: 'refresh', detail: { disregardAfterKey: 'a' } }]);
  expect([await next(), await next(), await next()]).toEqual(['a0 a1 a2 a3', 'a4 a5 a6 a7', 'a8 b']);
});

it('lets those who show the expanded rows know when the view shows them so', async () => {
  const { view } = show([makeBranch('a', 1)]);
  await readOn(view)();
  const changes: ExpandedChange<string>[] = [];
  const subscription = view.getExpandedObservable().subscribe((change) => changes.push(change));
  const expanded = new KeySetImpl(['a']);
  view.setExpanded(expanded);
  // The list already has one entry from before the change, so the new set is the second.
  expect(changes[1].value).toBe(expanded);
  // Once the promise settles the rows are in place: a and a0 make the size 2.
  await changes[1].completionPromise;
  expect(await view.getTotalSize()).toBe(2);
  subscription.unsubscribe();
  view.setExpanded(new KeySetImpl());
  expect(changes).toHaveLength(2);
  await whenReady();
});

it('follows changes at every level', async () => {
  const branch = makeBranch('a', 2, 2);
  const { rows, view, events } = show([branch, makeBranch('b')], { expanded: new AllKeySetImpl() });
  expect(await readOn(view, -1)()).toBe('a a0 a00 a01 a1 a10 a11 b');
  // Replaces a0 by x, which takes a00 and a01 away too. Together with c that is one event: after
  // it the list reads a, x, a1, a10, a11, b, c, so x stands at 1 and c at 6, before null as the
  // end.
  branch.children?.splice(0, 1, makeBranch('x', 1));
  rows.push(makeBranch('c'));
  await whenReady();
  expect(await readOn(view, -1)()).toBe('a x x0 a1 a10 a11 b c');
  expect(events).toMatchObject([
    { detail: { remove: { indexes: [1, 2, 3] }, add: { indexes: [1, 6], addBeforeKeys: ['a1', null] } } },
    { detail: { add: { indexes: [2], data: [{ id: 'x0' }] } } },
  ]);
  const { results } = await view.fetchByOffset({ offset: 0 });
  expect(results.map(({ metadata }) => metadata.indexFromParent)).toEqual([0, 0, 0, 1, 0, 1, 1, 2]);
});

it('reads anew from the first row below which rows have changed', async () => {
  const { view, tree, events } = show([makeBranch('a', 1), makeBranch('b', 1), makeBranch('c')], {
    expanded: new AllKeySetImpl(),
  });
  await readOn(view, -1)();
  // No row has this key, so the refresh for it must leave no event.
  tree.dispatchEvent(new DataProviderRefreshEvent({ keys: new Set(['none']) }));
  // Row b stands before c in the list, though it is named second. Reading anew from b covers c as
  // well, so only b is told.
  tree.dispatchEvent(new DataProviderRefreshEvent({ keys: new Set(['c', 'b']) }));
  await whenReady();
  expect(events).toMatchObject([{ type: 'refresh', detail: { keys: new ZqSet(['b']) } }]);
  // The rows after b are to be read again, so the size is unknown until then.
  expect(await view.getTotalSize()).toBe(-1);
  expect(await readOn(view, -1)()).toBe('a a0 b b0 c');
});

it('begins anew with what is expanded and changed, though its rows before never come', async () => {
  const { rows, tree, view } = show([makeBranch('a', 1), makeBranch('b')]);
  const next = vi.fn(() => new Promise(() => {}));
  // The first iteration of the tree never answers. The refresh must free the view from waiting for
  // it, or the last read would hang.
  vi.spyOn(tree, 'fetchFirst').mockReturnValueOnce({ [Symbol.asyncIterator]: () => ({ next }) } as never);
  readOn(view)();
  await vi.waitFor(() => expect(next).toHaveBeenCalled());
  view.setExpanded(new KeySetImpl(['a']));
  rows.push(makeBranch('c'));
  tree.dispatchEvent(new DataProviderRefreshEvent());
  await whenReady();
  expect(await readOn(view)()).toBe('a a0 b c');
});

it('goes on while a block is on its way, which then takes its place', async () => {
  const { rows, tree, view } = show([makeBranch('a', 1), ...[...'bcdefgh'].map((id) => makeBranch(id))]);
  const answers: (() => void)[] = [];
  let isSlow = false;
  // Nothing is held while isSlow is false. Later each answer waits until its function in the list
  // is called.
  holdAnswers(tree, async () => isSlow && new Promise<void>((resolve) => answers.push(resolve)));
  const next = readOn(view);
  await next();
  isSlow = true;
  const late = next();
  const abortion = new AbortController();
  const aborted = view.fetchByOffset({ offset: 4, signal: abortion.signal });
  await vi.waitFor(() => expect(answers).toHaveLength(1));
  // The aborted reader wanted the same rows that the late one waits for. Giving up ends its own
  // call alone, and the late reader still gets its block.
  abortion.abort();
  await expect(aborted).rejects.toMatchObject({ name: 'AbortError' });

  isSlow = false;
  // Takes out b, then puts x in the place of f and g. With a expanded the list becomes a, a0, c,
  // d, e, x, h, while the held block still has the old rows e to h.
  rows.splice(1, 1);
  rows.splice(4, 2, makeBranch('x'));
  view.setExpanded(new KeySetImpl(['a']));
  const getIds = async () =>
    (await view.fetchByOffset({ size: 4 })).results.map(({ data }) => data.id).join(' ');
  await vi.waitFor(async () => expect(await getIds()).toBe('a a0 c d'));
  expect((await view.fetchByKeys({ keys: new Set(['d']) })).results.size).toBe(1);
  // The late block must fit in with the changes made meanwhile: f and g are gone and x is in.
  answers[0]();
  expect(await late).toBe('e x h');
});

it('asks once for each level on the way to distant rows, always as the same reader', async () => {
  const { view } = show([makeBranch('a', 40), makeBranch('b', 900), makeBranch('c', 900)], {
    expanded: new AllKeySetImpl(),
  });
  await readOn(view)();
  // Each level of the tree has a provider of its own, so the spy sits on the prototype to see the
  // calls of all.
  const fetchFirst = vi.spyOn(ArrayTreeDataProvider.prototype, 'fetchFirst');
  const { results } = await view.fetchByOffset({ offset: 1000, size: 50 });
  // Branch a takes places 0 to 40, b stands at 41 with its children up to 941, and c at 942. Its
  // child c0 is at 943, so place 1000 is c57.
  expect(results[0].data.id).toBe('c57');
  const clientIds = fetchFirst.mock.calls.map(([params]) => params?.clientId);
  // Three calls must do for the whole way, and all carry the same symbol, so a provider can tell
  // that one client is asking.
  expect(clientIds).toEqual([expect.any(Symbol), clientIds[0], clientIds[0]]);
  // The prototype is shared with the tests that follow, so the spy must go.
  fetchFirst.mockRestore();
});

it('has its readers begin anew when most rows give way to many others', async () => {
  const ids = Array.from({ length: 600 }, (_, i) => String(i));
  const { rows, view, events } = show(ids.map((id) => makeBranch(id)));
  await readOn(view)();
  // Moves 600 rows at once. Instead of a mutation that lists them, the view sends a single
  // refresh.
  rows.reverse();
  await whenReady();
  expect(events).toMatchObject([{ type: 'refresh' }]);
  rows.splice(0, 0, ...ids.map((id) => makeBranch(`new ${id}`)));
  await readOn(view)();
  expect(await readOn(view)()).toBe('new 0 new 1 new 2 new 3');
});

it('begins a new list when any sort criterion differs', async () => {
  const { view } = show(['a', 'b', 'c'].map((id) => makeBranch(id)));
  const read = async (direction: SortCriterion['direction']) => {
    // No row has the first attribute, so only the second criterion orders them. The two reads
    // differ in that one alone, and the view may not answer the second from the list of the first.
    const sortCriteria: SortCriterion[] = [
      { attribute: 'none', direction: 'ascending' },
      { attribute: 'id', direction },
    ];
    return (await view.fetchByOffset({ sortCriteria })).results.map(({ data }) => data.id).join(' ');
  };
  expect([await read('ascending'), await read('descending')]).toEqual(['a b c', 'c b a']);
});

it('tells of a row that goes and comes back at once that it has moved', async () => {
  const { rows, view, events } = show(['a', 'b', 'c'].map((id) => makeBranch(id)));
  await view.fetchByOffset({ offset: 0 });
  // The list notifies twice, of a removal and of an addition. The view joins them into one event
  // that names the row on both sides, which marks it as moved.
  rows.push(...rows.splice(0, 1));
  await whenReady();
  const keys = new ZqSet(['a']);
  expect(events).toMatchObject([{ detail: { remove: { keys }, add: { keys, indexes: [2] } } }]);
});

it.each([0, 1])(
  'keeps rows that go with all from place %i on and come back, though more are to be read',
  async (start) => {
    const { rows, view, events } = show(Array.from({ length: 9 }, (_, i) => makeBranch(`${i}`)));
    const next = readOn(view);
    await next();
    // All rows from the start on go and return in the same order. Only the four that were read can
    // be told of: 0 to 3, or 1 to 3 when the first stays.
    rows.push(...rows.splice(start));
    await whenReady();
    const keys = new ZqSet(['0', '1', '2', '3'].slice(start));
    expect(events).toMatchObject([{ detail: { remove: { keys }, add: { keys } } }]);
    // Reads one row further than before, to show that the unread part still follows in the right
    // order.
    const { results } = await view.fetchByOffset({ offset: 0, size: 5 });
    expect(results.map(({ data }) => data)).toEqual(rows.slice(0, 5));
  },
);

it('tells at once of several changes that belong together', async () => {
  const { rows, view, events } = show(['a', 'b', 'c'].map((id) => makeBranch(id)));
  await view.fetchByOffset({ offset: 0 });
  const told: number[] = [];
  // Counts how many more events come before the running code ends. The listener in show was added
  // earlier, so the length already includes this event. The first then finds one more, the second
  // none, which shows that both were sent in one go.
  view.addEventListener('mutate', () => {
    const { length } = events;
    queueMicrotask(() => told.push(events.length - length));
  });
  const [row] = rows.splice(0, 1);
  // A new object with the same key is an update, while row a moves to the end. That makes two
  // events for three changes of the list.
  rows.splice(0, 1, { id: 'b' });
  rows.push(row);
  await whenReady();
  expect(told).toEqual([1, 0]);
});
