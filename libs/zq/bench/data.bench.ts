/*
 * Measures the providers of lists and trees: reading in blocks, looking up keys, and passing on
 * changes from an observable array. Input is generated from counts, and one helper reads a
 * provider to its end, which either is the work to be measured or fills a view before it is
 * changed. Where a simple loop can do the same job, the provider is held against it; elsewhere its
 * own time at ten times the size decides. Several of the measured functions switch between two
 * states, so each run depends on where the last one ended.
 */
import ko from 'knockout';
import { expect, it } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import { CachedIteratorResultsDataProvider } from 'zqs/zqcachediteratorresultsdataprovider';
import { type DataProvider, type FetchListParameters, readBlocks } from 'zqs/zqdataprovider';
import { FlattenedTreeDataProviderView } from 'zqs/zqflattenedtreedataproviderview';
import { AllKeySetImpl } from 'zqs/zqkeyset';
import { measureGrowth, measureRatio } from './measure';

interface Machine {
  id: number;
  name: string;
  state: string;
}

const STATES = ['up', 'down', 'idle', 'off'];

/** Machines whose names are in no order. */
function makeMachines(count: number): Machine[] {
  return Array.from({ length: count }, (_, id) => ({
    id,
    name: `Machine ${(id * 7919) % count}`,
    state: STATES[id % STATES.length],
  }));
}

async function countRows<K, D>(provider: DataProvider<K, D>, params: FetchListParameters<D>) {
  let count = 0;
  // Blocks may be asked for one at a time, so the work is done only if someone reads on to the
  // end. Adding up the lengths does that without keeping the rows.
  for await (const { data } of readBlocks(provider.fetchFirst(params))) count += data.length;
  return count;
}

it('filters and sorts rows and gives them in blocks', async () => {
  const machines = makeMachines(100_000);
  const params: FetchListParameters<Machine> = {
    size: 100,
    filterCriterion: { op: '$ne', attribute: 'state', value: 'off' },
    sortCriteria: [{ attribute: 'name', direction: 'ascending' }],
  };
  // Numeric collation puts Machine 9 before Machine 10, which a comparison of plain text wouldn't.
  const { compare } = new Intl.Collator(undefined, { numeric: true });
  const ratio = await measureRatio(
    'Reading 100,000 rows, filtered and sorted',
    () => countRows(new ArrayDataProvider(machines), params),
    () => {
      // A quarter of the machines are off, so 75,000 of the 100,000 rows are left to sort and make
      // 750 blocks. Since filter returns a new array, sorting doesn't disturb the machines.
      const rows = machines
        .filter(({ state }) => state !== 'off')
        .sort((machine1, machine2) => compare(machine1.name, machine2.name));
      const blocks: Machine[][] = [];
      for (let i = 0; i < rows.length; i += 100) blocks.push(rows.slice(i, i + 100));
      return blocks;
    },
  );
  expect(ratio).toBeLessThan(1.5);
});

it('finds rows by their keys without walking them', async () => {
  const growth = await measureGrowth('Looking up 100 keys', [1000, 10_000], (size) => {
    const provider = new ArrayDataProvider<number, Machine>(makeMachines(size));
    // 100 different keys spread over the list, whatever its size: for 1000 rows they begin with 0,
    // 919 and 838. As their number is fixed, an ideal growth is 0.1.
    const keys = new Set(Array.from({ length: 100 }, (_, i) => (i * 7919) % size));
    return () => provider.fetchByKeys({ keys });
  });
  expect(growth).toBeLessThan(0.2);
});

it('tells a change of one row without more than a look at each', async () => {
  const [machines, plain] = [ko.observableArray(makeMachines(10_000)), makeMachines(10_000)];
  const provider = new ArrayDataProvider<number, Machine>(machines);
  let changes = 0;
  provider.addEventListener('mutate', () => changes++);
  const known = [...plain];
  const ratio = await measureRatio(
    'Changing one row of 10,000',
    () => machines.splice(5000, 1, { ...machines.peek()[5000] }),
    () => {
      plain.splice(5000, 1, { ...plain[5000] });
      // Noting the new row in the known list means that the next run again finds exactly one
      // difference.
      for (let i = 0; i < plain.length; i++) if (plain[i] !== known[i]) known[i] = plain[i];
    },
  );
  // Guards the measurement itself: without a mutate event, the time would say nothing about
  // telling changes.
  expect(changes).toBeGreaterThan(0);
  // The provider also looks whether the row's key stands elsewhere, which takes some microseconds for any number of rows.
  expect(ratio).toBeLessThan(10);
});

it('replaces all rows in proportion to their number', async () => {
  const growth = await measureGrowth(
    'Replacing all rows by new ones and some more',
    [1000, 10_000],
    (size) => {
      const machines = ko.observableArray(makeMachines(size));
      const provider = new ArrayDataProvider<number, Machine>(machines);
      const lists = [makeMachines(size * 1.1), makeMachines(size)];
      let turn = 0;
      return () => {
        // The two lists take turns, so the number of rows goes up by a tenth and down again. They
        // share ids but no objects, so every row that stays is a changed one.
        machines(lists[turn++ % 2]);
        return provider.isEmpty();
      };
    },
  );
  expect(growth).toBeLessThan(2);
});

it('brings new rows into a view in proportion to their number', async () => {
  const growth = await measureGrowth('Adding rows under a view and removing them', [1000, 10_000], (size) => {
    // For a size of 1000, the added machines have the ids 1000 to 1999 and the held ones 0 to 999,
    // so no key occurs twice when both are joined.
    const [added, held] = [makeMachines(size * 2).slice(size), makeMachines(size)];
    const machines = ko.observableArray(held);
    const view = new CachedIteratorResultsDataProvider(new ArrayDataProvider<number, Machine>(machines));
    const isRead = countRows(view, { size: -1 });
    let isAdded = false;
    return async () => {
      // The view has to have read all rows before they change. The promise is shared by all runs,
      // so only the first can have to wait for it.
      await isRead;
      isAdded = !isAdded;
      machines(isAdded ? [...added, ...held] : held);
      // Reads wait for changes.
      await view.fetchByOffset({ size: 1 });
    };
  });
  expect(growth).toBeLessThan(3);
});

interface Part {
  id: string;
  children?: Part[];
}

/** Parts within parts, as many in each as the counts say. */
function makeParts(id: string, [count, ...counts]: number[]): Part[] {
  return Array.from({ length: count }, (_, i) => {
    const part: Part = { id: `${id}.${i}` };
    if (counts.length > 0) part.children = makeParts(part.id, counts);
    return part;
  });
}

/** Makes a flat list in which rows are found by their keys. */
function flatten(parts: Part[], parentKey: string | null, treeDepth: number, rows: Map<string, object>) {
  parts.forEach((part, indexFromParent) => {
    const metadata = { key: part.id, parentKey, indexFromParent, treeDepth, isLeaf: !part.children };
    // A parent is entered before its children, and a map keeps the order of entry, so the rows
    // come out in the order in which a tree is shown.
    rows.set(part.id, { data: part, metadata });
    if (part.children) flatten(part.children, part.id, treeDepth + 1, rows);
  });
  return rows;
}

it('flattens a tree', async () => {
  const parts = makeParts('part', [10, 100, 99]);
  const tree = new ArrayTreeDataProvider(parts);
  const ratio = await measureRatio(
    'Flattening a tree of 100,000 rows',
    () =>
      countRows(new FlattenedTreeDataProviderView(tree, { expanded: new AllKeySetImpl() }), { size: 100 }),
    () => flatten(parts, null, 0, new Map()),
  );
  expect(ratio).toBeLessThan(10);
});

it('collapses and expands a row at a cost in proportion to the list at most', async () => {
  const growth = await measureGrowth('Collapsing or expanding a row', [10_000, 100_000], (size) => {
    const tree = new ArrayTreeDataProvider<string, Part>(makeParts('part', [size / 10, 9]));
    const view = new FlattenedTreeDataProviderView(tree, { expanded: new AllKeySetImpl() });
    const isRead = countRows(view, { size: -1 });
    let isExpanded = true;
    let isShown: Promise<unknown> = isRead;
    // Each change of the expanded keys brings a promise of its own, and the latest replaces the
    // one before. The run below reads the variable only after it has set the keys.
    view.getExpandedObservable().subscribe(({ completionPromise }) => {
      isShown = completionPromise;
    });
    return async () => {
      await isRead;
      isExpanded = !isExpanded;
      // The keys given here are the exceptions, so an empty list expands everything. For a size of
      // 10,000 the one that collapses is part.500, in the middle of 1000 parts with 9 children
      // each, and the first run collapses it.
      view.setExpanded(new AllKeySetImpl(isExpanded ? [] : [`part.${size / 20}`]));
      await isShown;
    };
  });
  expect(growth).toBeLessThan(1.5);
});
