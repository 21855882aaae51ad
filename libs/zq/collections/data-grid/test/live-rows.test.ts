/*
 * Changes the rows beneath a grid in the browser and checks that selection, focus, fill drags,
 * scroll position and paging stay with the right records. `showLive` wraps a knockout array into a
 * provider, so a splice of that array is all it takes to change what the grid shows. Between a
 * change and its check, the tests await `whenReady`, as the grid takes the new rows over only some
 * time later. The ids from `makeRows` count up from 0 like the rows, so expected positions can be
 * worked out from them.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { CollectionDataGridDataSource } from 'zqs/zqcollectiondatagriddatasource';
import type { DataGridProps } from 'zqs/zqdatagrid';
import type { FetchByOffsetParameters } from 'zqs/zqdataprovider';
import { Collection } from 'zqs/zqmodel';
import { PagingDataGridDataSource } from 'zqs/zqpagingdatagriddatasource';
import { RowDataGridProvider } from 'zqs/zqrowdatagridprovider';
import { whenReady } from '../../../test/page';
import {
  addGrid,
  type GridElement,
  getBody,
  getCell,
  listen,
  makeRows,
  type Row,
  scrollTo,
  showGrid,
  toProvider,
} from './grid-page';

/**
 * Gives rows only, as in '4 to 5', so a wrong column would not show up here. Without a selection
 * the result is undefined.
 */
const readSelection = ({ selection }: GridElement) =>
  selection?.map(({ startIndex, endIndex }) => `${startIndex.row} to ${endIndex?.row}`);

/**
 * `properties` are spread last, so a test can replace the scroll policy or the selection mode set
 * here.
 */
async function showLive(properties: Partial<DataGridProps> = {}) {
  const rows = ko.observableArray(makeRows(200));
  const options = { columns: { databody: ['name', 'c0', 'c1'] } };
  const provider = new RowDataGridProvider<unknown, Row>(toProvider(rows) as never, options);
  const grid = await showGrid({
    data: provider as DataGridProps['data'],
    scrollPolicy: 'scroll',
    selectionMode: { cell: 'multiple' },
    ...properties,
  });
  // Going in at index 0, the new row moves all others down by one: what stood at row 3 is at row 4
  // afterwards. The id has to lie outside 0 to 199, which are taken.
  const add = async (id: number) => {
    rows.splice(0, 0, { id, name: `row ${id}`, c0: id, c1: id });
    await whenReady();
  };
  return { grid, rows, provider, add };
}

// The click at row 3 becomes row 4 through the added row, and Shift with an arrow extends from
// there to 5. Taking out row 5 shortens the range to row 4, and two more steps lead to 6. Taking
// out row 5 once more removes one from the middle, which leaves 4 to 5, so that a single step
// reaches 6 again.
it('goes on selecting from the same cells when rows come and go', async () => {
  const { grid, rows, add } = await showLive();
  await userEvent.click(getCell(grid, 3, 1));
  await add(1000);
  await userEvent.keyboard('{Shift>}{ArrowDown}{/Shift}');
  await whenReady();
  expect(readSelection(grid)).toEqual(['4 to 5']);
  // The last of them has gone.
  rows.splice(5, 1);
  await whenReady();
  expect(readSelection(grid)).toEqual(['4 to 4']);
  await userEvent.keyboard('{Shift>}{ArrowDown}{ArrowDown}{/Shift}');
  await whenReady();
  expect(readSelection(grid)).toEqual(['4 to 6']);
  rows.splice(5, 1);
  await whenReady();
  await userEvent.keyboard('{Shift>}{ArrowDown}{/Shift}');
  await whenReady();
  expect(readSelection(grid)).toEqual(['4 to 6']);
});

// With one row gone, the next one has moved up to index 3 and gets the focus. With 197 gone, only
// rows 0 to 2 are left, so the focus falls back to 2.
it.each([
  ['at the place of a row that has gone', 1, 3],
  ['at the last row when its own has gone from there', 197, 2],
])('goes on %s while the focus was elsewhere', async (_, count, expected) => {
  const { grid, rows } = await showLive();
  await userEvent.click(getCell(grid, 3, 1));
  (document.activeElement as HTMLElement).blur();
  rows.splice(3, count);
  await whenReady();
  grid.focus();
  await whenReady();
  expect(document.activeElement).toBe(getCell(grid, expected, 1));
});

// No cell has been clicked here, so the start at row 0 can only come from the focus that Tab
// brought.
it('selects from the cell that the keyboard has come to first', async () => {
  const { grid } = await showLive();
  await userEvent.keyboard('{Tab}');
  await whenReady();
  await userEvent.keyboard('{Shift>}{ArrowDown}{/Shift}');
  await whenReady();
  expect(readSelection(grid)).toEqual(['0 to 1']);
});

it('fills from the selected cells also when rows come during the drag', async () => {
  const { grid, add } = await showLive({ cell: { fill: 'enable' } });
  const filled = listen(grid, 'zqFillRequest');
  await userEvent.click(getCell(grid, 2, 1));
  const handle = grid.querySelector('.zq-datagrid-fill-handle') as Element;
  const { x, y } = handle.getBoundingClientRect();
  // Events made by hand let a row come in between the move and the release. The place is measured
  // once, before that row comes, so the pointer stands still while the cells move beneath it.
  const send = (type: string, way: number) => {
    const place = { clientX: x + 2, clientY: y + 2 + way, buttons: 1, pointerId: 1, isPrimary: true };
    handle.dispatchEvent(new PointerEvent(type, { bubbles: true, cancelable: true, ...place }));
  };
  send('pointerdown', 0);
  send('pointermove', 60);
  await add(1000);
  send('pointerup', 60);
  await whenReady();
  // Matches the beginning of a range only. The selected row 2 has become 3 through the added row,
  // and the target begins right below it, at 4.
  const at = (row: number) =>
    expect.objectContaining({
      startKey: { row: expect.anything(), column: expect.anything() },
      startIndex: { row, column: 1 },
    });
  expect(filled).toHaveBeenCalledExactlyOnceWith({ action: 'flood', sourceRange: at(3), targetRange: at(4) });
});

// Sorting by id keeps the order, and the replaced row has the id of the old one, so positions stay
// the same. Row 3 is far above the view at 2000 pixels, and its selection must outlast the new
// reading all the same.
it('keeps what is selected out of sight, where the rows are read again but stand as before', async () => {
  const { grid, provider, rows } = await showLive();
  provider.sortCriteria = [{ attribute: 'id', direction: 'ascending' }];
  await whenReady();
  await userEvent.click(getCell(grid, 3, 1));
  await scrollTo(grid, 2000);
  rows.splice(150, 1, { ...rows()[150], name: 'changed' });
  await whenReady();
  expect([getBody(grid).scrollTop, readSelection(grid)]).toEqual([2000, ['3 to 3']]);
});

it('is ready although rows come faster than they can be read', async () => {
  const rows = ko.observableArray(makeRows(50));
  let count = 0;
  let isRestless = true;
  // The row is added after the result has been taken, so while `isRestless` holds, every result is
  // out of date when the grid gets it. A grid that waited for an up-to-date one would never be
  // ready.
  class Restless extends ArrayDataProvider<unknown, Row> {
    override async fetchByOffset(parameters: FetchByOffsetParameters<Row>) {
      const result = await super.fetchByOffset(parameters);
      await new Promise((resolve) => setTimeout(resolve));
      if (isRestless) rows.unshift({ id: 1000 + ++count, name: 'new' });
      return result;
    }
  }
  const provider = new RowDataGridProvider(new Restless(rows, { keyAttributes: 'id' }));
  // There is no await between adding the grid and listening, so `zqReady` can't slip by in another
  // task.
  const grid = addGrid({ data: provider as DataGridProps['data'] });
  const ready = listen(grid, 'zqReady');
  await vi.waitFor(() => expect(ready).toHaveBeenCalledOnce());
  isRestless = false;
  await whenReady();
  // Each new row went to the top, so the latest id comes first and the row with id 0 has moved
  // down by `count`.
  expect([getCell(grid, 0, 0).textContent, getCell(grid, count, 0).textContent]).toEqual([
    `${1000 + count}`,
    '0',
  ]);
});

// The page holds five rows: 3 and 4 records fit, 8 are cut to 5, and after none at all, 4 must
// appear again. The first change does nothing and gives the count to start from.
it('shows all records that a page has room for, however many there were before', async () => {
  const collection = new Collection(makeRows(3) as never);
  const data = new PagingDataGridDataSource(new CollectionDataGridDataSource(collection));
  const grid = await showGrid({ data: data as DataGridProps['data'] });
  await data.setPage(0, { pageSize: 5 });
  const counts: number[] = [];
  const changes = [
    () => {},
    () => collection.add({ id: 9 } as never),
    () => collection.reset(makeRows(8) as never),
    () => collection.reset(),
    () => collection.reset(makeRows(4) as never),
  ];
  for (const change of changes) {
    change();
    await whenReady();
    counts.push(grid.querySelectorAll('.zq-datagrid-row').length);
  }
  expect(counts).toEqual([3, 4, 5, 0, 4]);
});
