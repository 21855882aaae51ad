/*
 * Moves, removes and reverses rows while the grid reads, scrolls, selects or edits, and checks
 * that it ends up showing what the data has. `show` builds the array, its provider and the grid,
 * and `KINDS` runs the same test on a plain provider and on one wrapped for data grids. Tests
 * change the array, await `whenReady` and then call `expectToMatch`, which compares the rows from
 * the scroll position on with the array. Some replace `fetchByOffset` of the inner provider to
 * change rows in the middle of a read.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataGridDataSource } from 'zqs/zqarraydatagriddatasource';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import type { DataGridProps } from 'zqs/zqdatagrid';
import { DataProviderRefreshEvent } from 'zqs/zqdataprovider';
import { RowDataGridProvider } from 'zqs/zqrowdatagridprovider';
import { whenReady } from '../../../test/page';
import {
  type GridElement,
  getBody,
  getCell,
  makeRows,
  type Row,
  readCells,
  scrollTo,
  showGrid,
} from './grid-page';

type Provider = ArrayDataProvider<unknown, Row>;
type Data = DataGridProps['data'];

/**
 * Gets both the provider and the array, as the older source is built from the array and has no use
 * for the provider.
 */
type MakeData = (provider: Provider, rows: ko.ObservableArray<Row>) => Data;

const KINDS: [string, MakeData][] = [
  ['a data provider', (provider) => provider as Data],
  ['a data grid provider', (provider) => new RowDataGridProvider(provider) as Data],
];

/**
 * Returns the inner provider too, so that tests can hold up its reads or send events from it,
 * whichever kind the grid was given.
 */
async function show(makeData: MakeData, count: number, properties: Partial<DataGridProps> = {}) {
  const rows = ko.observableArray(makeRows(count));
  const provider: Provider = new ArrayDataProvider(rows, { keyAttributes: 'id' });
  const grid = await showGrid({ data: makeData(provider, rows), scrollPolicy: 'scroll', ...properties });
  // The inner splice runs first, so `to` counts in the list without the row: `move(3, 7)` leaves
  // it at index 7. The array reports two changes, a row that goes and one that comes, and the grid
  // has to see by the key that they belong together.
  const move = (from: number, to: number) => rows.splice(to, 0, ...rows.splice(from, 1));
  return { rows, provider, grid, move };
}

/** From the first row that can be seen, the grid must show what the data has there. */
function expectToMatch(grid: GridElement, rows: Row[]): void {
  const ids = readCells(grid).map(([id]) => id);
  // Rows are 20 pixels high, so a scroll position of 2000 means that row 100 comes first.
  const first = Math.floor(getBody(grid).scrollTop / 20);
  expect(ids).toEqual(rows.slice(first, first + ids.length).map(({ id }) => `${id}`));
  // The elements must stand in the order of their row numbers, without doubles: 101, 102, 102
  // would become 101, 102 on the right side and fail.
  const places = [...grid.querySelectorAll('.zq-datagrid-row')].map((row) => Number(row.ariaRowIndex));
  expect(places).toEqual([...new Set(places)].sort((a, b) => a - b));
}

// Ascending ids are the order that the rows have already, so the array still tells what to expect.
// The read for the rows around 100 is held back until row 103 has been taken out; its result
// therefore still contains that row, and the grid must not show it.
it.each(KINDS)('takes out a row of %s that goes while it is read, in another order', async (_, makeData) => {
  const { rows, provider, grid } = await show(makeData, 300);
  if (grid.data instanceof RowDataGridProvider) {
    grid.data.sortCriteria = [{ attribute: 'id', direction: 'ascending' }];
  } else await userEvent.click(grid.querySelector('.zq-datagrid-sort-icon') as Element);
  await whenReady();
  // Bound before the spy takes its place; otherwise the replacement would call itself.
  const read = provider.fetchByOffset.bind(provider);
  let goOn = () => {};
  const reading = vi.spyOn(provider, 'fetchByOffset').mockImplementation(async (parameters) => {
    const result = await read(parameters);
    await new Promise<void>((resolve) => {
      goOn = resolve;
    });
    return result;
  });
  getBody(grid).scrollTop = 2000;
  await vi.waitFor(() => expect(reading).toHaveBeenCalled());
  rows.splice(103, 1);
  // Lets later reads through at once, while the one that is held back still waits for `goOn`.
  reading.mockRestore();
  goOn();
  await whenReady();
  expectToMatch(grid, rows());
});

// The event names key 3 only, which lies far above the view. Treating it like a refresh of
// everything could send users back to the top.
it.each(KINDS)('stays where it is when only some rows of %s may be new', async (_, makeData) => {
  const { rows, provider, grid } = await show(makeData, 300);
  await scrollTo(grid, 2000);
  provider.dispatchEvent(new DataProviderRefreshEvent({ keys: new Set([3]) }));
  await whenReady();
  expect(getBody(grid).scrollTop).toBe(2000);
  expectToMatch(grid, rows());
});

it('finds the active row also when others go while it is looked for', async () => {
  const { rows, provider, grid } = await show(KINDS[0][1], 300);
  await userEvent.click(getCell(grid, 3, 1));
  const read = provider.fetchByOffset.bind(provider);
  vi.spyOn(provider, 'fetchByOffset').mockImplementation(async (parameters) => {
    const result = await read(parameters);
    // A size of -1 asks for all rows. The last row goes after the result was taken, so the grid
    // gets one row more than there still is. The check of the length makes this happen just once.
    if (parameters.size === -1 && rows().length === 300) rows.pop();
    return result;
  });
  // The first click sorts upwards, the second downwards. With ids 0 to 298 left, the row with id 3
  // then stands at 298 - 3 = 295.
  for (let i = 0; i < 2; i++) {
    // Without a press, the header doesn't become active.
    grid.querySelector<HTMLElement>('.zq-datagrid-sort-icon')?.click();
    await whenReady();
  }
  expect([rows().length, grid.currentCell]).toMatchObject([299, { indexes: { row: 295 }, keys: { row: 3 } }]);
});

it.each(KINDS)('fills the rows that come to %s although earlier ones go', async (_, makeData) => {
  const { rows, grid } = await show(makeData, 300);
  // Both changes come before the grid can read anything. The new rows go in at 8 and 9 but stand
  // at 4 and 5 once four earlier ones have gone, so reading them at their first places would fetch
  // the wrong ones.
  rows.splice(8, 0, { id: 1000, name: 'new' }, { id: 1001, name: 'new' });
  rows.splice(0, 4);
  await whenReady();
  expectToMatch(grid, rows());
});

it.each(KINDS)('turns thousands of rows of %s round without making all of them', async (_, makeData) => {
  const { rows, grid } = await show(makeData, 5000);
  await userEvent.click(getCell(grid, 3, 1));
  const countElements = () => grid.querySelectorAll('*').length;
  const before = countElements();
  let most = 0;
  // Called after each batch of changes in the page, so it also catches elements that are there
  // only for a while. Counting at the end alone would miss rows that are made and thrown away.
  const observer = new MutationObserver(() => {
    most = Math.max(most, countElements());
  });
  observer.observe(grid, { childList: true, subtree: true });
  rows.reverse();
  await whenReady();
  observer.disconnect();
  expectToMatch(grid, rows());
  expect(most).toBeLessThan(1.5 * before);
  // Turned round, the row with key 3 stands at 4999 - 3 = 4996, and the active cell has gone there
  // with it.
  expect(grid.currentCell).toMatchObject({ indexes: { row: 4996, column: 1 }, keys: { row: 3 } });
});

it('shows rows with the same key, wherever users come from', async () => {
  const data = new ArrayDataProvider(makeRows(300), { keyAttributes: 'name' }) as Data;
  const grid = await showGrid({ data, scrollPolicy: 'scroll' });
  // Only seven names are left for 300 rows, so rows 0, 7, 14 and so on share a key. The grid can't
  // tell them apart by it and must still show each at its own place, on the way down and back up.
  const others = makeRows(300).map((row) => ({ ...row, name: `name ${row.id % 7}` }));
  grid.data = new ArrayDataProvider(others, { keyAttributes: 'name' }) as Data;
  await whenReady();
  for (const top of [3000, 0]) {
    await scrollTo(grid, top);
    expectToMatch(grid, others);
  }
});

it('is ready when rows have come to rest', async () => {
  const { rows, grid } = await show(KINDS[0][1], 30);
  const animating = vi.spyOn(Element.prototype, 'animate');
  // Soon after others, rows don't glide.
  await vi.waitFor(async () => {
    rows.push(rows.shift() as Row);
    await whenReady();
    expect(animating).toHaveBeenCalled();
  });
  expect(grid.getAnimations({ subtree: true })).toEqual([]);
});

it.each(KINDS)('keeps rows of %s selected that move together', async (_, makeData) => {
  const { rows, grid, move } = await show(makeData, 300, { selectionMode: { row: 'multiple' } });
  const readSelection = () =>
    grid.selection?.map(({ startIndex, endIndex }) => [startIndex.row, endIndex?.row]);
  await userEvent.click(getCell(grid, 3, 1));
  move(3, 7);
  await whenReady();
  expect(readSelection()).toEqual([[7, 7]]);
  await userEvent.keyboard('{Shift>}{ArrowDown}{ArrowDown}{/Shift}');
  const all = [...rows()];
  // The array is emptied and filled again without an await in between, so the grid must take the
  // rows for the same ones and keep 7 to 9 selected.
  rows([]);
  rows(all);
  await whenReady();
  expect(readSelection()).toEqual([[7, 9]]);
  // One of them leaves the others.
  move(8, 1);
  await whenReady();
  expect(readSelection()).toEqual([[8, 9]]);
});

it.each(KINDS)('keeps the rows of %s that go and come back below one that stays', async (_, makeData) => {
  const { rows, grid } = await show(makeData, 10);
  const cell = getCell(grid, 2, 1);
  // All rows but the first go and come back in the same order. The cell must be the same element
  // afterwards, not just an equal one.
  rows.push(...rows.splice(1));
  await whenReady();
  expect(getCell(grid, 2, 1)).toBe(cell);
  expectToMatch(grid, rows());
});

it.each<[string, MakeData]>([
  ...KINDS,
  ['an older source', (_, rows) => new ArrayDataGridDataSource(rows) as unknown as Data],
])('lets users type on in a row of %s that moves', async (_, makeData) => {
  const renderer = ({ mode, data }: Record<string, unknown>) => {
    // An older source may hand over an object that holds the value in `data`; the other kinds give
    // the value itself.
    if (mode !== 'edit') return String((data as { data?: unknown }).data ?? data);
    return document.createElement('input');
  };
  const { rows, grid, move } = await show(makeData, 300, { cell: { renderer }, editMode: 'cellEdit' });
  const ends: unknown[] = [];
  grid.addEventListener('zqBeforeEditEnd', (event) => {
    const { cell, cellContext, cancelEdit } = (event as CustomEvent).detail;
    ends.push([cellContext.indexes.row, cell.querySelector('input').value, cancelEdit]);
  });
  await userEvent.dblClick(getCell(grid, 3, 1));
  const field = document.activeElement as HTMLInputElement;
  const left = vi.fn();
  field.addEventListener('blur', left);
  // Each pair starts where the last one ended, so the edited row goes from 3 by way of 6, 1 and 0
  // to 9. The field is never filled anew: every step adds one 'x', and any blur or end of editing
  // would be recorded.
  for (const [from, to] of [
    [3, 6],
    [6, 1],
    [1, 0],
    [0, 9],
  ]) {
    await userEvent.keyboard('x');
    move(from, to);
    await whenReady();
    expect(getCell(grid, to, 1).contains(field)).toBe(true);
    expectToMatch(grid, rows());
    // Another row comes in its place.
    move(12, to);
    await whenReady();
    expect([...grid.querySelectorAll('.zq-datagrid-active')]).toEqual([getCell(grid, to + 1, 1)]);
    move(to, 12);
    await whenReady();
  }
  const all = [...rows()];
  rows([]);
  rows(all);
  await whenReady();
  expect(getCell(grid, 9, 1).contains(field)).toBe(true);
  expectToMatch(grid, rows());
  expect([field.value, left.mock.calls, ends]).toEqual(['xxxx', [], []]);
  // The row takes its user along where it leaves the page.
  for (const change of [() => move(9, 200), () => rows.reverse()]) {
    change();
    await whenReady();
    await userEvent.keyboard('x');
    expectToMatch(grid, rows());
  }
  await userEvent.keyboard('{Enter}');
  expect([left.mock.calls.length, ends]).toEqual([1, [[99, 'xxxxxx', false]]]);
});

it('stays at the rows that people read while the list of an older source is loaded anew, with more behind them', async () => {
  const rows = ko.observableArray(makeRows(30));
  const data = new ArrayDataGridDataSource(rows) as unknown as Data;
  const grid = await showGrid({ data, scrollPolicy: 'scroll' });
  // Replaces the whole list by a longer one. That must not count as rows added at the end, for
  // which the grid would scroll down as it does after the push below.
  rows(makeRows(40));
  await whenReady();
  expect(getBody(grid).scrollTop).toBe(0);
  // A row that the page adds by itself is shown.
  rows.push({ id: 40, name: 'row 40' });
  await whenReady();
  expect(getBody(grid).scrollTop).toBeGreaterThan(0);
});
