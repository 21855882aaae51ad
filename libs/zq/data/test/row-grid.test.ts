/*
 * Checks how a grid made from a list of rows lays out cells and headers, and how it turns changes
 * of the rows into ranges of grid positions. `makeGrid` chains an observable array, a provider and
 * the grid, and records the grid's events. Most tests read a block first, because the grid can
 * place a change only by the keys it has read; then they change the rows, let a microtask pass and
 * compare the events. Where a position can't be known, they expect an update of the whole grid
 * instead.
 */
import ko from 'knockout';
import { describe, expect, it } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import type { DataProviderMutationEventDetail } from 'zqs/zqdataprovider';
import { DataProviderMutationEvent, DataProviderRefreshEvent } from 'zqs/zqdataprovider';
import { FlattenedTreeDataProviderView } from 'zqs/zqflattenedtreedataproviderview';
import { KeySetImpl } from 'zqs/zqkeyset';
import { RowDataGridProvider, type RowDataGridProviderOptions } from 'zqs/zqrowdatagridprovider';
import { whenReady } from '../../test/page';

interface Machine {
  id: number;
  name: string;
  qty: number;
}

const names = ['press', 'saw', 'drill', 'mill', 'oven'];
/**
 * Ids run from 1 and quantities from 0 in steps of 10, so the mill is row 4 with 30. Ascending
 * `qty` is thus the order of the ids, and a descending sort visibly reverses it.
 */
const makeMachines = (): Machine[] => names.map((name, i) => ({ id: i + 1, name, qty: 10 * i }));
/**
 * Larger than the five rows and three columns, so a read with it reaches both ends.
 */
const WHOLE = { rowOffset: 0, rowCount: 10, columnOffset: 0, columnCount: 10 };

/**
 * Changes can be made in two ways: editing `rows` alters the data and lets the provider tell of
 * it, while `mutate` only sends an event and leaves the data alone. The latter allows details that
 * an array would not produce, such as a removal without indexes.
 */
function makeGrid(options?: RowDataGridProviderOptions<unknown, Machine>, machines = makeMachines()) {
  const rows = ko.observableArray(machines);
  const provider = new ArrayDataProvider<unknown, Machine>(rows);
  const grid = new RowDataGridProvider(provider, options);
  const events: { type: string; detail: object }[] = [];
  for (const type of ['add', 'remove', 'update', 'refresh']) {
    grid.addEventListener(type, ({ detail }) => events.push({ type, detail }));
  }
  const mutate = (detail: DataProviderMutationEventDetail<unknown, Machine>) =>
    provider.dispatchEvent(new DataProviderMutationEvent(detail));
  return { rows, provider, grid, events, mutate };
}

describe('the grid of a list of rows', () => {
  it('shows the asked columns of the asked rows between their headers', async () => {
    // `id` and `qty` go to the headers at the two ends, which leaves `name` as the only column of
    // the body, with index 0.
    const { grid } = makeGrid({
      columns: { rowHeader: ['id'], rowEndHeader: () => ['qty'] },
      columnHeaders: { column: 'attributeName' },
      headerLabels: { row: 'attributeName', column: ['Machine'] },
    });
    // Five rows are asked for from offset 3, but only rows 3 and 4 exist, hence a count of 2 and
    // `rowDone`.
    const { results, ...block } = await grid.fetchByOffset({ ...WHOLE, rowOffset: 3, rowCount: 5 });
    expect(block).toMatchObject({
      rowOffset: 3,
      rowCount: 2,
      columnCount: 1,
      rowDone: true,
      columnDone: true,
    });
    expect(results.databody).toMatchObject([
      { rowIndex: 3, columnIndex: 0, data: { data: 'mill' }, metadata: { rowItem: { data: { id: 4 } } } },
      { rowIndex: 4, columnIndex: 0, data: { data: 'oven' } },
    ]);
    expect(results.rowHeader).toMatchObject([
      { index: 3, data: { data: 4 } },
      { index: 4, data: { data: 5 } },
    ]);
    expect(results.rowEndHeader).toHaveLength(2);
    expect(results.columnHeader).toMatchObject([{ index: 0, extent: 1, data: { data: 'name' } }]);
    expect(results.rowHeaderLabel).toEqual([{ metadata: {}, data: { data: 'id' } }]);
    expect(results.columnHeaderLabel).toEqual([{ metadata: {}, data: { data: 'Machine' } }]);
  });

  it('finds its columns with the first row, when there was none before', async () => {
    const { grid, rows, events } = makeGrid(
      { columns: { rowHeader: ({ data }) => [Object.keys(data)[0]] } },
      [],
    );
    expect((await grid.fetchByOffset(WHOLE)).results.databody).toEqual([]);
    // New columns can't be expressed as added rows, so a refresh is expected. With `id` in the
    // header, `name` and `qty` make two columns.
    rows(makeMachines());
    await null;
    expect(events).toMatchObject([{ type: 'refresh' }]);
    expect((await grid.fetchByOffset(WHOLE)).columnCount).toBe(2);
  });

  it('nests column headers, of which the lowest tell how their column is sorted', async () => {
    const { grid } = makeGrid({
      columnHeaders: {
        column: [
          { data: 'Machine', children: [{ data: 'No.' }, { data: 'Name' }] },
          { data: 'Output', depth: 2 },
        ],
      },
    });
    // `name` is sorted too, but as the second criterion; only the first one, `qty`, shows in the
    // headers.
    const sortCriteria = (['qty', 'name'] as const).map((attribute) => ({
      attribute,
      direction: 'descending' as const,
    }));
    // Starts at the second column, inside the span of "Machine". That header is still given whole,
    // with index 0 and extent 2, and without a sort direction because it isn't the lowest.
    // "Output" has depth 2 and fills both levels, so it is the lowest of its column.
    const { results } = await grid.fetchByOffset({ ...WHOLE, columnOffset: 1, sortCriteria });
    expect(results.columnHeader).toEqual([
      {
        index: 1,
        extent: 1,
        level: 1,
        depth: 1,
        data: { data: 'Name' },
        metadata: { sortDirection: 'unsorted' },
      },
      { index: 0, extent: 2, level: 0, depth: 1, data: { data: 'Machine' }, metadata: {} },
      {
        index: 2,
        extent: 1,
        level: 0,
        depth: 2,
        data: { data: 'Output' },
        metadata: { sortDirection: 'descending' },
      },
    ]);
    expect(grid.columnHeaders?.column?.levelCount).toBe(2);
  });
});

it('reads the rows again in the order that the application sets', async () => {
  const { grid, events } = makeGrid({ columnHeaders: { column: 'attributeName' } });
  await grid.fetchByOffset(WHOLE);
  grid.sortCriteria = [{ attribute: 'qty', direction: 'descending' }];
  // Checked without waiting: setting the order tells at once, unlike changes of the rows.
  expect(events).toMatchObject([{ type: 'refresh' }]);
  // This read names no order, so the one set on the grid applies. A column count of -1 asks for
  // all columns, and the cells come row by row: three of the oven, then three of the mill.
  const { results } = await grid.fetchByOffset({ ...WHOLE, rowCount: 2, columnCount: -1 });
  expect(results.databody?.map(({ data }) => data.data)).toEqual([5, 'oven', 40, 4, 'mill', 30]);
  expect(results.columnHeader?.map(({ metadata }) => metadata.sortDirection)).toEqual([
    'unsorted',
    'unsorted',
    'descending',
  ]);
});

describe('changes of the rows', () => {
  const range = (offset: number, count = 1) => ({ offset, count });
  // A row count of -1 means all rows from the offset on: the grid can't tell what moved and has
  // everything read again.
  const ofAll = { type: 'update', detail: { ranges: [{ rowOffset: 0, rowCount: -1 }] } };

  it('reach the grid as ranges, each where the rows stand by then', async () => {
    const { grid, rows, events } = makeGrid();
    await grid.fetchByOffset(WHOLE);
    // The ids go from 1, 2, 3, 4, 5 to 1, 4, 5, then to 9, 1, 4, 5, and the last step replaces row
    // 4 at index 2. Each range counts in the list as it is after the steps before it, so the
    // events must be applied in order. The update moves no row and leaves the version at 2.
    rows.splice(1, 2);
    rows.unshift({ id: 9, name: 'lathe', qty: 0 });
    rows.splice(2, 1, { ...rows()[2], qty: 99 });
    await null;
    expect(events).toEqual([
      { type: 'remove', detail: { axis: 'row', ranges: [range(1, 2)], keys: [2, 3], version: 1 } },
      { type: 'add', detail: { axis: 'row', ranges: [range(0)], keys: [9], version: 2 } },
      {
        type: 'update',
        detail: { ranges: [{ rowOffset: 2, rowCount: 1, columnOffset: 0, columnCount: -1 }], version: 2 },
      },
    ]);
    expect(grid.keyCache).toEqual([9, 1, 4, 5]);
  });

  // Each detail has keys but no indexes, so the grid must search the keys it has read, 1 to 5: key
  // 2 is at 1, and a row before key 3 goes to 2. An unknown key makes it read all again for an
  // addition or a removal, but an update of a row that it never read needs nothing.
  it.each<[string, DataProviderMutationEventDetail<unknown, Machine>, object[]]>([
    [
      'a removal by its key',
      { remove: { keys: new Set([2]) } },
      [{ type: 'remove', detail: { ranges: [range(1)] } }],
    ],
    [
      'an addition before a key',
      { add: { keys: new Set([9]), addBeforeKeys: [3] } },
      [{ type: 'add', detail: { ranges: [range(2)] } }],
    ],
    ['an addition at an unknown place', { add: { keys: new Set([9]) } }, [ofAll]],
    ['a removal of a row that may be on its way', { remove: { keys: new Set([9]) } }, [ofAll]],
    ['a removal of nothing', { remove: { keys: new Set() } }, []],
    ['an update of an unknown row', { update: { keys: new Set([9]) } }, []],
  ])('are found without positions: %s', async (_, detail, expected) => {
    const { grid, events, mutate } = makeGrid();
    await grid.fetchByOffset(WHOLE);
    mutate(detail);
    await null;
    expect(events).toMatchObject(expected);
    expect(events).toHaveLength(expected.length);
  });

  it('make the grid read again when they may concern rows that it skipped', async () => {
    const { grid, events, mutate } = makeGrid();
    // Reads only rows 4 and 5. Key 1 may be among the three skipped rows, whose removal would
    // shift those that are shown.
    await grid.fetchByOffset({ ...WHOLE, rowOffset: 3 });
    mutate({ remove: { keys: new Set([1]) } });
    await null;
    expect(events).toMatchObject([ofAll]);
  });

  it('make a sorted or filtered grid read its rows again, unless only one of them goes', async () => {
    const { grid, rows, events } = makeGrid();
    const sortCriteria = [{ attribute: 'qty', direction: 'descending' as const }];
    await grid.fetchByOffset({
      ...WHOLE,
      sortCriteria,
      filterCriterion: { op: '$gt', attribute: 'qty', value: 0 },
    });
    // The filter drops row 1 with its 0, and the order is 5, 4, 3, 2. Row 2, at index 1 of the
    // array, is therefore at 3 in the grid. A removal can't reorder the others, so this one range
    // is enough.
    rows.splice(1, 1);
    await null;
    expect(events).toMatchObject([{ type: 'remove', detail: { ranges: [range(3)] } }]);
    // Where the new row belongs depends on the sort and filter, which the array's index doesn't
    // tell.
    rows.push({ id: 9, name: 'lathe', qty: 50 });
    await grid.fetchByOffset({ ...WHOLE, sortCriteria });
    // Takes row 1 from 0 to 99 and so from the last place to the first; a range at its old
    // position would miss the move.
    rows.splice(0, 1, { ...rows()[0], qty: 99 });
    // Nobody knows where a row stood that was never read.
    await grid.fetchByOffset({ ...WHOLE, sortCriteria, rowOffset: 2, rowCount: 1 });
    // Removes row 1, which now sorts first, while the last read covered position 2 only.
    rows.splice(0, 1);
    await null;
    expect(events.slice(1)).toMatchObject([ofAll, ofAll, ofAll]);
  });

  it('forget the positions with another filter, and with a refresh', async () => {
    const { grid, provider } = makeGrid();
    await grid.fetchByOffset(WHOLE);
    // A smaller block in the same order must not shorten what is known of the others.
    await grid.fetchByOffset({ ...WHOLE, rowCount: 1 });
    expect(grid.keyCache).toHaveLength(5);
    await grid.fetchByOffset({ ...WHOLE, filterCriterion: { text: 'saw' } });
    expect(grid.keyCache).toEqual([2]);
    provider.dispatchEvent(new DataProviderRefreshEvent());
    await null;
    expect(grid.keyCache).toEqual([]);
  });

  it('that come during a read leave no wrong positions', async () => {
    const { grid, rows } = makeGrid();
    await grid.fetchByOffset(WHOLE);
    // Deliberately not awaited, so that the first row goes while the read is under way. The
    // block's lower version lets a caller see that it is outdated, and its keys must not overwrite
    // the shifted positions.
    const reading = grid.fetchByOffset(WHOLE);
    rows.shift();
    expect((await reading).version).toBeLessThan(grid.version);
    expect(grid.keyCache).toEqual([2, 3, 4, 5]);
  });
});

it('tells which rows of a tree are expanded', async () => {
  const rows = [{ id: 1, children: [{ id: 11 }] }, { id: 2 }];
  const view = new FlattenedTreeDataProviderView(new ArrayTreeDataProvider<unknown, object>(rows));
  const grid = new RowDataGridProvider(view, { columns: { rowHeader: ['id'] } });
  const readHeaders = async () => {
    const { results } = await grid.fetchByOffset(WHOLE);
    // A leaf has no `expanded` value at all, which sets it apart from a collapsed parent.
    return results.rowHeader?.map(({ data, metadata }) => [data.data, metadata.treeDepth, metadata.expanded]);
  };
  expect(await readHeaders()).toEqual([
    [1, 0, 'collapsed'],
    [2, 0, undefined],
  ]);
  const events: string[] = [];
  // Both types go into one list, so that their order is checked too: row 11 is added first, then
  // row 1 is updated, whose header now says expanded.
  for (const type of ['add', 'update']) grid.addEventListener(type, () => events.push(type));
  view.setExpanded(new KeySetImpl([1]));
  await whenReady();
  expect(await readHeaders()).toEqual([
    [1, 0, 'expanded'],
    [11, 1, undefined],
    [2, 0, undefined],
  ]);
  expect(events).toEqual(['add', 'update']);
});
