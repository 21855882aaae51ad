/*
 * These tests use the grid as people and pages do, with real keys and clicks, dispatched drag
 * events and changed properties, and then read the focus, selection, layout and events that come
 * of it. Each builds its own grid, acts, and waits for it to settle before reading, except where a
 * second action has to arrive while the first is still pending. Places are written as "row,column"
 * from 0, and a focused header is given by its text. Many expected numbers rest on rows of 20
 * pixels and columns of 50.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataGridDataSource } from 'zqs/zqarraydatagriddatasource';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import type { DataGridProps } from 'zqs/zqdatagrid';
import { DataProviderRefreshEvent } from 'zqs/zqdataprovider';
import { FlattenedTreeDataProviderView } from 'zqs/zqflattenedtreedataproviderview';
import { KeySetImpl } from 'zqs/zqkeyset';
import { RowDataGridProvider } from 'zqs/zqrowdatagridprovider';
import { StallingProvider } from '../../../data/test/stalling-provider';
import { whenReady } from '../../../test/page';
import {
  catchErrors,
  drag,
  getBody,
  getCell,
  getFocused,
  getHeader,
  getSortIcon,
  listen,
  makeRows,
  NESTED,
  press,
  type Row,
  readCells,
  readFocused,
  readSelection,
  readSpoken,
  scrollTo,
  showGrid,
  showNested,
  toProvider,
} from './grid-page';

it('leads the keyboard through cells and headers, and out again', async () => {
  const grid = await showNested();
  const button = document.createElement('button');
  grid.after(button);
  await userEvent.tab();
  // Each key starts from where the last one led. With 60 rows and 5 columns the ends are 59 and 4,
  // and a page is 8 rows here, from 59 up to 51.
  const steps = [
    '{ArrowDown}',
    '{ArrowRight}',
    '{Control>}{ArrowDown}{/Control}',
    '{PageUp}',
    '{End}',
    '{Control>}{Home}{/Control}',
  ];
  const places = [readFocused()];
  for (const keys of steps) {
    await press(keys);
    places.push(readFocused());
  }
  expect(places).toEqual(['0,0', '1,0', '1,1', '59,1', '51,1', '51,4', '0,0']);
  const headers: (string | null)[] = [];
  // Up from a cell comes to its column's header and then to the group above. Down from group B
  // enters its first column, c1, which has index 2, and then the cell 0,2. Home and one more step
  // to the left reach the header of row 0.
  for (const keys of [
    '{ArrowUp}',
    '{ArrowUp}',
    '{ArrowRight}',
    '{ArrowDown}',
    '{ArrowDown}',
    '{Home}{ArrowLeft}',
  ]) {
    await press(keys);
    headers.push(readFocused());
  }
  expect(headers).toEqual(['name', 'A', 'B', 'c1', '0,2', '0']);
  // The grid is a single stop for Tab: one press leaves it from any place within, and coming back
  // leads to the header that was left, not to the first cell.
  await userEvent.tab();
  expect(getFocused()).toBe(button);
  await userEvent.tab({ shift: true });
  expect(readFocused()).toBe('0');
});

it('stops the keyboard at gaps between filled cells', async () => {
  // Empty names in rows 3 and 4 make a gap in column 0. Control with an arrow stops at the last
  // filled cell before it, 2, and then at the first one behind it, 5; on the way back it stops at
  // 2 again and then at the edge.
  const rows = makeRows(60).map((row) => ([3, 4].includes(row.id) ? { ...row, name: '' } : row));
  const grid = await showNested({}, rows);
  await userEvent.click(getCell(grid, 0, 0));
  const places: (string | null)[] = [];
  for (const key of ['ArrowDown', 'ArrowDown', 'ArrowUp', 'ArrowUp', 'ArrowRight']) {
    await press(`{Control>}{${key}}{/Control}`);
    places.push(readFocused());
  }
  expect(places).toEqual(['2,0', '5,0', '2,0', '0,0', '0,4']);
});

it('leads the keyboard to the last of many columns', async () => {
  // The id goes to the row header, which leaves the name and c0 to c79: 81 columns, the last with
  // index 80 and the text of c79.
  const data = new RowDataGridProvider(toProvider(makeRows(60, 80)) as never, {
    columns: { rowHeader: ['id'] },
  });
  const grid = await showGrid({ data, scrollPolicy: 'scroll' });
  await userEvent.click(getCell(grid, 0, 0));
  await press('{Control>}{End}{/Control}');
  expect([readFocused(), getFocused().textContent]).toEqual(['59,80', '59.79']);
});

it('keeps up with held arrow keys on a page that scrolls smoothly', async () => {
  const grid = await showGrid({ data: toProvider(makeRows(60)), scrollPolicy: 'scroll' });
  // With this style, scrolling from script glides unless it asks for something else, and a
  // position read on the way would lag behind the keys.
  grid.insertAdjacentHTML('beforebegin', '<style>* { scroll-behavior: smooth }</style>');
  await userEvent.click(getCell(grid, 0, 0));
  await press('{ArrowDown>30}');
  expect(readFocused()).toBe('30,0');
  // An exact match: the row must stand flush with the lower edge once the keys are through,
  // neither partly hidden nor still on its way.
  expect(getFocused().getBoundingClientRect().bottom).toBe(getBody(grid).getBoundingClientRect().bottom);
});

it('leads the keyboard as far as rows are there, where more come as users scroll', async () => {
  const grid = await showGrid({ data: toProvider(makeRows(1000)), selectionMode: { cell: 'multiple' } });
  await userEvent.click(getCell(grid, 0, 0));
  // Selecting everything must not make the grid read the remaining rows, which would show as a
  // greater height.
  const { scrollHeight } = getBody(grid);
  await press('{Control>}a{/Control}');
  expect(getBody(grid).scrollHeight).toBe(scrollHeight);
  await press('{Control>}{End}{/Control}');
  expect(getFocused().getBoundingClientRect().bottom).toBe(getBody(grid).getBoundingClientRect().bottom);
  const first = Number(readFocused()?.split(',')[0]);
  // The end is that of the rows read so far. Arriving there brings more of them, so the same keys
  // lead further the second time.
  await press('{Control>}{End}{/Control}');
  expect(Number(readFocused()?.split(',')[0])).toBeGreaterThan(first);
});

it('tells screen readers which headers belong to a row', async () => {
  const grid = await showNested();
  await scrollTo(grid, 400);
  // Headers stand outside the element of their row, so aria-owns has to name them by id. Scrolling
  // by 400 first makes sure that this also holds for rows that were built later.
  const row = getCell(grid, 22, 0).parentElement as HTMLElement;
  const header = document.getElementById(row.getAttribute('aria-owns') ?? '');
  expect([header?.textContent, header?.role]).toEqual(['22', 'rowheader']);
});

it('tells people who come to it the column, too', async () => {
  const grid = await showNested();
  const button = document.createElement('button');
  grid.after(button);
  await userEvent.click(getCell(grid, 1, 1));
  // Moving within a column speaks the row header and the cell, as the column is known already.
  await press('{ArrowDown}');
  expect(readSpoken()).toBe('2, 2.0');
  // Once the focus has been outside, the next cell is spoken with its group and column as well,
  // whether people return by a click or by Tab.
  await userEvent.click(button);
  await userEvent.click(getCell(grid, 3, 1));
  expect(readSpoken()).toBe('3, A, c0, 3.0');
  await press('{ArrowDown}');
  await userEvent.tab();
  await userEvent.tab({ shift: true });
  expect(readSpoken()).toBe('4, A, c0, 4.0');
});

it('lets Tab go on from a clicked control to the others of its row, and then out', async () => {
  const renderer = () => document.createElement('button');
  const grid = await showGrid({ data: toProvider(makeRows(5, 1)), cell: { renderer } });
  const next = document.createElement('button');
  document.body.append(next);
  // One button for each of the three columns of row 1: id, name and c0. The button behind the grid
  // counts as place 3, and a focus anywhere else would read as -1.
  const buttons = [0, 1, 2].map((column) => getCell(grid, 1, column).querySelector('button')!);
  const readPlace = () => [...buttons, next].indexOf(getFocused() as HTMLButtonElement);
  await userEvent.click(buttons[0]);
  const places: number[] = [];
  // From button 0 the keys lead to 1 and 2, back to 1, to 2 again, and then out to the button
  // behind the grid rather than into row 2.
  for (const keys of ['{Tab}', '{Tab}', '{Shift>}{Tab}{/Shift}', '{Tab}', '{Tab}']) {
    await press(keys);
    places.push(readPlace());
  }
  expect(places).toEqual([1, 2, 1, 2, 3]);
  await userEvent.click(buttons[0]);
  // The keyboard goes on where Tab has led it.
  await press('{Tab}{Escape}');
  expect(readFocused()).toBe('1,1');
});

it('mirrors the arrows from right to left', async () => {
  // Set before the grid is built, so that it is laid out from right to left from the start. The
  // left arrow then leads to the higher column.
  document.documentElement.dir = 'rtl';
  const grid = await showNested();
  await userEvent.click(getCell(grid, 2, 1));
  await press('{ArrowLeft}');
  expect(readFocused()).toBe('2,2');
  // Scrolling down must still fill the view with cells, which would fail if horizontal positions
  // were worked out for the other direction.
  await scrollTo(grid, 400, 0);
  expect(readCells(grid).length).toBeGreaterThan(8);
});

it('keeps the keyboard at its row while others come and go', async () => {
  const rows = ko.observableArray<object>(makeRows(60));
  const grid = await showNested({}, rows);
  const currents = vi.fn();
  grid.addEventListener('currentCellChanged', (event) =>
    currents((event as CustomEvent).detail.value?.indexes.row),
  );
  await userEvent.click(getCell(grid, 5, 1));
  // Two rows come in above, with ids that no other row has. The current cell goes by its key, so
  // it moves from index 5 to 7 and keeps its text.
  rows.splice(2, 0, ...makeRows(2).map((row, i) => ({ ...row, id: 100 + i })));
  await whenReady();
  expect([readFocused(), getFocused().textContent]).toEqual(['7,1', '5.0']);
  // Now the current row itself goes. The page is told that there is no current cell, but the place
  // is remembered: the next arrow takes the row that has moved up to index 7 instead of going one
  // further.
  rows.splice(7, 1);
  await whenReady();
  // The grid holds the focus, and the next key goes on from there.
  expect(getFocused()).toBe(grid);
  await press('{ArrowDown}');
  expect(readFocused()).toBe('7,1');
  expect(currents.mock.calls.flat()).toEqual([5, 7, undefined, 7]);
});

it('keeps the focus when its row is far away, and comes back to it', async () => {
  const grid = await showNested();
  await userEvent.click(getCell(grid, 1, 1));
  await scrollTo(grid, 900);
  // The cell is really gone from the document, so the grid itself has to hold the focus and
  // remember the place. The arrow then counts on from row 1, not from the rows in sight.
  expect(getCell(grid, 1, 1)).toBeNull();
  expect(getFocused()).toBe(grid);
  await press('{ArrowDown}');
  expect(readFocused()).toBe('2,1');
});

it('takes the keyboard where the page wants, without taking the focus', async () => {
  const field = document.createElement('input');
  const grid = await showNested();
  document.body.append(field);
  field.focus();
  // The grid completes what the page leaves out, here keys and extents, and scrolls to the row,
  // while the focus stays in the field.
  grid.currentCell = { type: 'cell', indexes: { row: 40, column: 2 } };
  await whenReady();
  expect(getFocused()).toBe(field);
  expect(grid.currentCell).toMatchObject({ keys: { row: 40 }, extents: { row: 1, column: 1 } });
  expect(readCells(grid).some(([name]) => name === 'row 40')).toBe(true);
  // Where the grid has it, it goes along.
  await userEvent.click(getCell(grid, 39, 1));
  grid.currentCell = { type: 'cell', indexes: { row: 40, column: 2 } };
  await whenReady();
  expect(readFocused()).toBe('40,2');
  // Cancelling this event keeps the current cell where it was, even for a click of the user.
  grid.addEventListener('zqBeforeCurrentCell', (event) => event.preventDefault());
  await userEvent.click(getCell(grid, 38, 1));
  expect(grid.currentCell).toMatchObject({ indexes: { row: 40 } });
});

it('finds the current cell by its keys', async () => {
  const data = toProvider(makeRows(60));
  // Without indexes the grid has to look up the place itself. The columns are id, name, c0 and c1,
  // so c1 is found at 3.
  const toCell = (row: number) => ({ type: 'cell' as const, keys: { row, column: 'c1' } });
  const grid = await showGrid({ data, scrollPolicy: 'scroll', currentCell: toCell(50) });
  expect(grid.currentCell).toMatchObject({ indexes: { row: 50, column: 3 } });
  grid.currentCell = toCell(7);
  await whenReady();
  expect(grid.currentCell).toMatchObject({ indexes: { row: 7, column: 3 } });
  expect(getCell(grid, 7, 3).classList).toContain('zq-datagrid-active');
});

// The first data have rows 0 to 59, so key 70 exists in the second alone, and a cell set before
// those arrive must wait for them. The second data are 80 rows in reverse, where index 3 holds row
// 79 - 3 = 76.
it.each([
  ['a cell by its keys, before there are other data', { keys: { row: 70, column: 'name' } }, true, 70],
  ['a cell by its keys, after there are other data', { keys: { row: 70, column: 'name' } }, false, 70],
  ['a place in other data', { indexes: { row: 3, column: 1 } }, false, 76],
])('goes where the page wants, not to where people were: %s', async (_, cell, isBefore, row) => {
  const grid = await showGrid({ data: toProvider(makeRows(60)) });
  await userEvent.click(getCell(grid, 5, 1));
  const currentCell = { type: 'cell' as const, ...cell };
  // Both properties are set in the same turn, so the grid gets them together and must not depend
  // on their order.
  if (isBefore) Object.assign(grid, { currentCell });
  Object.assign(grid, { data: toProvider(makeRows(80).reverse()) });
  if (!isBefore) Object.assign(grid, { currentCell });
  await whenReady();
  expect([grid.currentCell, getFocused().textContent]).toMatchObject([{ keys: { row } }, `row ${row}`]);
});

it('shows the current cell also where rows have to be read on the way to it', async () => {
  const grid = await showGrid({ data: toProvider(makeRows(200)) });
  // Without the scroll policy "scroll" rows come in portions as one goes down, so the grid has to
  // read on until row 90 is there.
  grid.currentCell = { type: 'cell', indexes: { row: 90, column: 1 } };
  await whenReady();
  expect(readCells(grid).map(([, name]) => name)).toContain('row 90');
});

it('selects cells, rows and columns by pointer and keyboard', async () => {
  const grid = await showNested({ selectionMode: { cell: 'multiple' } });
  await userEvent.click(getCell(grid, 1, 1));
  await press('{Shift>}{ArrowDown}{ArrowRight}{/Shift}');
  expect(readSelection(grid)).toEqual(['1 1 2 2']);
  expect(grid.selection?.[0]).toMatchObject({ startKey: { row: 1 }, endKey: { row: 2 } });
  await userEvent.click(getCell(grid, 5, 0), { modifiers: ['ControlOrMeta'] });
  // Control on a cell that is already selected takes it out again. The block from 1 1 to 2 2 loses
  // 1 2 and falls into what is left of each of its rows.
  await userEvent.click(getCell(grid, 1, 2), { modifiers: ['ControlOrMeta'] });
  expect(readSelection(grid)).toEqual(['1 1 1 1', '2 1 2 2', '5 0 5 0']);
  // A click on a header selects the whole column, written with -1 as its last row, and Shift with
  // an arrow widens that to the next column.
  await userEvent.click(getHeader(grid, 'column', 2), { position: { x: 5, y: 5 } });
  await press('{Shift>}{ArrowRight}{/Shift}');
  expect(readSelection(grid)).toEqual(['0 2 -1 3']);
  const changes = listen(grid, 'selectionChanged');
  await press('{Control>}a{/Control}');
  // Selecting everything a second time changes nothing, so the page must hear of it once.
  await press('{Control>}a{/Control}');
  expect([readSelection(grid), changes.mock.calls.length]).toEqual([['0 0 -1 -1'], 1]);
  grid.selection = null;
  await whenReady();
  expect(grid.querySelector('.zq-selected')).toBeNull();
  // A refused mode throws and leaves the previous one in force.
  expect(() => {
    grid.selectionMode = { row: 'single', cell: 'single' };
  }).toThrow('simultaneously');
  expect(grid.selectionMode).toEqual({ cell: 'multiple' });
});

it('keeps the selection on its rows, and drops what has moved apart', async () => {
  const rows = ko.observableArray<object>(makeRows(60));
  const grid = await showNested({ selectionMode: { row: 'multiple' } }, rows);
  await userEvent.click(getCell(grid, 5, 1));
  // Two rows above the selected one go, so its index falls from 5 to 3 while its key stays 5.
  rows.remove((row: object) => [3, 4].includes((row as { id: number }).id));
  await whenReady();
  expect(grid.selection).toMatchObject([{ startIndex: { row: 3 }, startKey: { row: 5 } }]);
  expect(getCell(grid, 3, 0).classList).toContain('zq-selected');
  const provider = grid.data as RowDataGridProvider;
  // The new order gives the selection up, but the focus has to stay somewhere in the grid, or the
  // keyboard would be lost to the page.
  provider.sortCriteria = [{ attribute: 'name', direction: 'descending' }];
  await whenReady();
  expect(grid.selection).toEqual([]);
  expect(grid.contains(getFocused())).toBe(true);
});

it('sorts by the icons of headers, and shows the order', async () => {
  const data = new StallingProvider(makeRows(30), { keyAttributes: 'id' });
  const grid = await showGrid({ data: data as DataGridProps['data'], scrollPolicy: 'scroll' });
  // Looked up anew at each use, because the header may be built again when the order changes.
  const getIcon = () =>
    grid.querySelector('.zq-datagrid-column-header[aria-colindex="1"] .zq-datagrid-sort-icon') as Element;
  data.isStalled = true;
  await userEvent.click(getIcon());
  // The second click must come while the first sorting is still waiting for its rows. It has to
  // count as a turn from ascending to descending, and the late answer must not bring the first
  // order back.
  await vi.waitUntil(() => data.stalledCount > 0);
  await userEvent.click(getIcon());
  data.isStalled = false;
  data.answerLate();
  await whenReady();
  // Descending by id, the highest of the 30 ids stands first.
  expect(getCell(grid, 0, 0).textContent).toBe('29');
  expect(getIcon().parentElement?.ariaSort).toBe('descending');
  expect(grid.getSubIdByNode(getIcon().firstElementChild as Element)).toEqual({
    subId: 'zq-datagrid-sort-descending',
    axis: 'column',
    index: 0,
    level: 0,
  });
});

it('sorts as people want although the rows could not be read, or are new meanwhile', async () => {
  catchErrors();
  const data = new StallingProvider<Row>(makeRows(300), { keyAttributes: 'id' });
  const grid = await showGrid({ data: data as DataGridProps['data'], scrollPolicy: 'scroll' });
  const readOrder = (column: number) => getHeader(grid, 'column', column, 0).ariaSort;
  // The first click fails to read. An order that was never shown doesn't count, so the second
  // click asks for ascending again and not for descending.
  const reading = vi.spyOn(data, 'fetchByOffset').mockRejectedValue(new Error('down'));
  await userEvent.click(getSortIcon(grid));
  await whenReady();
  reading.mockRestore();
  await userEvent.click(getSortIcon(grid));
  await whenReady();
  expect(readOrder(0)).toBe('ascending');
  data.isStalled = true;
  // Starts a read that stays open, so that the click on the other column and the refresh both come
  // in between. The order asked for has to outlive them.
  getBody(grid).scrollTop = 2000;
  await vi.waitUntil(() => data.stalledCount > 0);
  await userEvent.click(getSortIcon(grid, 1));
  data.dispatchEvent(new DataProviderRefreshEvent());
  data.answerLate();
  await whenReady();
  expect(readOrder(1)).toBe('ascending');
});

it('calls sources of the page back on the objects that it hands them', async () => {
  class OwnSource extends ArrayDataGridDataSource {
    override fetchCells(...[ranges, callbacks, objects]: Parameters<ArrayDataGridDataSource['fetchCells']>) {
      // The callback is called with its own object as this, as sources written for this interface
      // do. The parent gets a wrapper that needs no such object, so the third argument is not
      // handed on.
      const success = (...answer: unknown[]) => callbacks?.success?.call(objects!.success, ...answer);
      super.fetchCells(ranges, { success });
    }
  }
  const grid = await showGrid({ data: new OwnSource(makeRows(9)) as never });
  expect(getCell(grid, 1, 1).textContent).toBe('row 1');
});

it('asks the page to sort what a data grid provider has', async () => {
  const grid = await showNested();
  const wishes = listen(grid, 'zqSortRequest');
  const icon = grid.querySelector('.zq-datagrid-sort-icon') as Element;
  await userEvent.click(icon);
  // The grid doesn't reorder anything itself here; it sends a request and leaves the rest to the
  // page. The level is 1 because the groups above the columns have level 0.
  expect(wishes).toHaveBeenCalledWith({
    direction: 'ascending',
    axis: 'column',
    item: expect.objectContaining({
      axis: 'column',
      index: 0,
      level: 1,
      metadata: { sortDirection: 'unsorted' },
    }),
  });
  // The page may still be sorting.
  await userEvent.click(icon);
  // The provider has not been sorted yet, so the direction follows from what was last asked for,
  // not from what is shown.
  expect(wishes).toHaveBeenLastCalledWith(expect.objectContaining({ direction: 'descending' }));
  await userEvent.click(icon);
  catchErrors();
  const data = grid.data as RowDataGridProvider;
  // Just the next read fails. The sorting then hasn't taken place, and another click has to ask
  // for ascending once more.
  vi.spyOn(data, 'fetchByOffset').mockRejectedValueOnce(new Error('down'));
  data.sortCriteria = [{ attribute: 'name', direction: 'ascending' }];
  await whenReady();
  await userEvent.click(icon);
  expect(wishes).toHaveBeenLastCalledWith(expect.objectContaining({ direction: 'ascending' }));
});

it('resizes columns by the edges of their headers, and keeps the sizes with new rows', async () => {
  const header = { column: { resizable: { width: 'enable' as const } } };
  const grid = await showNested({ header });
  const sizes = listen(grid, 'zqResize');
  // The edge of a group is that of its last column.
  await drag(grid.querySelector('.zq-datagrid-resizer-width') as Element, 30, 0);
  expect(sizes).toHaveBeenCalledWith(expect.objectContaining({ size: expect.stringMatching(/^\d+px$/) }));
  expect(getCell(grid, 0, 1).offsetWidth).toBe(80);
  expect(getCell(grid, 0, 2).offsetLeft).toBe(130);
  // Sorting reads all rows again, and the width must not fall back to 50 with them.
  (grid.data as RowDataGridProvider).sortCriteria = [{ attribute: 'name', direction: 'descending' }];
  await whenReady();
  expect(getCell(grid, 0, 1).offsetWidth).toBe(80);
});

it('keeps the line and the handles of a whole column in sight', async () => {
  const data = toProvider(makeRows(500));
  const grid = await showGrid({ data, scrollPolicy: 'scroll', selectionMode: { cell: 'multiple' } });
  const header = getHeader(grid, 'column', 1, 0);
  // Touch comes first because the handles checked below are those for fingers.
  await drag(header, 0, 0, { pointerType: 'touch' });
  header.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
  await scrollTo(grid, 3000);
  const { top, bottom } = getBody(grid).getBoundingClientRect();
  const getBox = (name: string) =>
    grid.querySelector(`.zq-datagrid-${name}`)?.getBoundingClientRect() as DOMRect;
  const line = getBox('selected-range');
  // The line of the selected column must run past the view at both ends, so that no end of it
  // shows in the middle of the column.
  expect([line.top < top, line.bottom > bottom]).toEqual([true, true]);
  // The handle, in contrast, has to stay within the view. It may follow the scrolling later than
  // the line, so it is looked up again until it is there.
  await vi.waitFor(() => {
    const handle = getBox('touch-handle-start');
    expect([handle.top > top, handle.bottom < bottom]).toEqual([true, true]);
  });
});

it('lets a finger scroll by a header, until it has chosen that', async () => {
  const rows = ko.observableArray<object>(makeRows(20));
  const data = new ArrayDataGridDataSource(rows, { rowHeader: 'id' }) as never;
  const header = { column: { resizable: { width: 'enable' as const } } };
  const grid = await showGrid({ data, header, dnd: { reorder: { rows: 'enable' } } });
  const [row, column] = [getHeader(grid, 'row', 2, 0), getHeader(grid, 'column', 1, 0)];
  // Tries both gestures and gives back the width of column 1 and the id at row 2. If neither takes
  // effect, that is 50 and 2.
  const dragBoth = async () => {
    await drag(column.querySelector('.zq-datagrid-resizer-width') as Element, 30, 0, {
      pointerType: 'touch',
    });
    const { offsetWidth } = getCell(grid, 0, 1);
    await drag(row, 0, 50, { pointerType: 'touch' });
    return [offsetWidth, (rows()[2] as { id: number }).id];
  };
  expect(await dragBoth()).toEqual([50, 2]);
  await userEvent.click(column, { position: { x: 5, y: 5 } });
  // The column is chosen now, so its edge widens it by 30 to 80, while the row still stays.
  expect(await dragBoth()).toEqual([80, 2]);
  await userEvent.click(row);
  // Choosing the row ends the choice of the column: the width stays 80 instead of growing to 110,
  // and row 2 moves away, which leaves id 3 in its place.
  expect(await dragBoth()).toEqual([80, 3]);
});

it('lets headers that take too much room make way for the cells', async () => {
  for (const dir of ['ltr', 'rtl']) {
    document.documentElement.dir = dir;
    const provider = new RowDataGridProvider(toProvider(makeRows(60)) as never, {
      columns: { rowHeader: ['id', 'name'], databody: ['c0', 'c1', 'c2', 'c3', 'c4'] },
    });
    // Two levels of row headers at 150 pixels each take 300, which leaves little room for columns
    // of 90.
    const row = { style: 'width: 150px' };
    const grid = await showGrid({ data: provider, header: { row, column: { style: 'width: 90px' } } });
    // Measured from the side where reading starts, so that the same numbers hold for both
    // directions.
    const getStart = (element: Element) => {
      const [own, all] = [element.getBoundingClientRect(), grid.getBoundingClientRect()];
      return Math.round(dir === 'ltr' ? own.left - all.left : all.right - own.right);
    };
    await userEvent.click(getCell(grid, 1, 0));
    await press('{End}');
    // With the keyboard at the last column, the second level has moved to the very start of the
    // grid, over the place of the first.
    expect([getStart(getHeader(grid, 'row', 1)), getFocused().textContent]).toEqual([0, '1.4']);
    const { left, right } = grid.getBoundingClientRect();
    const seen = getFocused().getBoundingClientRect();
    expect([seen.left >= left, seen.right <= right]).toEqual([true, true]);
    // All of them are there again when the keyboard comes to them.
    await press(`{Home}{${dir === 'ltr' ? 'ArrowLeft' : 'ArrowRight'}}`);
    // Back at the headers, the second level stands behind the full 150 pixels of the first again.
    expect([getFocused().textContent, getStart(getFocused())]).toEqual(['row 1', 150]);
  }
});

it('shows which headers change with the edge that users move', async () => {
  const grid = await showNested({ header: { column: { resizable: { width: 'enable' } } } });
  const resizer = getHeader(grid, 'column', 1).querySelector('.zq-datagrid-resizer-width') as Element;
  const marked: (string | null)[][] = [];
  // The marks exist only during the drag, so they are noted at each move. The last note holds both
  // headers that end at this edge, the column c0 and its group A, and after the drag none is left.
  const readMarks = () =>
    [...grid.querySelectorAll('.zq-datagrid-resized-end')].map(({ textContent }) => textContent);
  grid.addEventListener('pointermove', () => marked.push(readMarks()));
  await drag(resizer, 20, 0);
  expect([marked.at(-1), readMarks()]).toEqual([['A', 'c0'], []]);
});

it('takes in a new look of the headers', async () => {
  const grid = await showNested();
  grid.header = { row: { style: 'width: 90px; height: 30px' }, column: { style: 'width: 70px' } };
  await whenReady();
  const header = grid.querySelector('.zq-datagrid-row-header') as HTMLElement;
  expect([header.offsetWidth, header.offsetHeight]).toEqual([90, 30]);
  const { left, top } = grid.getBoundingClientRect();
  const cell = getCell(grid, 1, 1).getBoundingClientRect();
  // Column 0 lies between the row header and the cell, so it starts at 90 + 70. Above it are two
  // levels of column headers at 20 each and row 0, which has taken the 30 of its header.
  expect([cell.left - left, cell.top - top]).toEqual([90 + 70, 2 * 20 + 30]);
});

it('moves rows where the source can', async () => {
  const rows = ko.observableArray<object>(makeRows(20));
  const data = new ArrayDataGridDataSource(rows, { rowHeader: 'id' }) as never;
  const grid = await showGrid({ data, dnd: { reorder: { rows: 'enable' } } });
  await userEvent.click(getCell(grid, 2, 1));
  // aria-rowindex 3 is the row with index 2. A way of 50 pixels is two and a half rows, so it
  // comes to stand behind row 4.
  await drag(grid.querySelector('.zq-datagrid-row-header[aria-rowindex="3"]') as Element, 0, 50);
  expect(
    rows()
      .slice(0, 6)
      .map((row) => (row as { id: number }).id),
  ).toEqual([0, 1, 3, 4, 2, 5]);
  expect(readFocused()).toBe('2');
  // The same move by keyboard: cut the row, go to the top, and paste it before the first one.
  await press('{Control>}x{/Control}{Control>}{Home}{/Control}{Control>}v{/Control}');
  expect((rows()[0] as { id: number }).id).toBe(2);
});

it('tells the page what to cut, copy, paste and fill', async () => {
  const cell = { cut: 'enable', copy: 'enable', paste: 'enable', fill: 'enable' } as const;
  const rows = ko.observableArray<object>(makeRows(60));
  const grid = await showNested({ selectionMode: { cell: 'multiple' }, cell }, rows);
  const [copied, pasted, filled] = ['zqCopyRequest', 'zqPasteRequest', 'zqFillRequest'].map((type) =>
    listen(grid, type),
  );
  await userEvent.click(getCell(grid, 0, 0));
  await press('{Control>}c{/Control}');
  await userEvent.click(getCell(grid, 4, 2));
  // 40 pixels are two rows down. The target starts at row 5, below the source, so the source isn't
  // filled with itself.
  await drag(grid.querySelector('.zq-datagrid-fill-handle') as Element, 0, 40);
  // What was copied serves for one paste. The second one still reaches the page, but with an
  // unknown action and an empty source.
  await press('{Control>}vv{/Control}');
  // Compares just the start of a range, so keys and ends don't matter in these checks.
  const at = (row: number, column: number) => expect.objectContaining({ startIndex: { row, column } });
  expect(copied).toHaveBeenCalledWith({ action: 'copy', sourceRange: at(0, 0) });
  expect(filled).toHaveBeenCalledExactlyOnceWith({
    action: 'flood',
    sourceRange: at(4, 2),
    targetRange: at(5, 2),
  });
  expect(pasted.mock.calls).toEqual([
    [{ action: 'copy', sourceRange: at(0, 0), targetRange: at(4, 2) }],
    [{ action: 'unknown', sourceRange: {}, targetRange: at(4, 2) }],
  ]);
  // The handle goes with what was selected.
  rows.splice(4, 1);
  await whenReady();
  expect([grid.selection, grid.querySelector('.zq-datagrid-fill-handle')]).toEqual([[], null]);
  // What was copied is not what stands there in another order.
  await userEvent.click(getCell(grid, 4, 2));
  await press('{Control>}c{/Control}');
  expect(grid.querySelector('.zq-datagrid-pending-range')).not.toBeNull();
  // The mark of the copied range stands for places, and after sorting other rows are at them, so
  // it has to go.
  (grid.data as RowDataGridProvider).sortCriteria = [{ attribute: 'name', direction: 'descending' }];
  await whenReady();
  expect(grid.querySelector('.zq-datagrid-pending-range')).toBeNull();
});

it('shows how many rows there are, that there are none, and that they could not be read', async () => {
  const grid = await showNested();
  expect([grid.ariaRowCount, grid.ariaColCount]).toEqual(['60', '5']);
  grid.data = toProvider([]);
  await whenReady();
  const text = grid.querySelector('.zq-datagrid-empty-text');
  expect(text?.textContent).toBe('Nothing to show');
  expect(getBody(grid).querySelector('.zq-datagrid-cell')).toBeNull();
  grid.translations = { msgNoData: 'Nichts da' };
  await whenReady();
  // The element is not looked up again, so the new words have to appear in the one that is already
  // there.
  expect(text?.textContent).toBe('Nichts da');
});

it('leads the keyboard from the text of an empty grid to the headers', async () => {
  const data = new RowDataGridProvider(toProvider([]) as never, NESTED);
  const grid = await showGrid({ data });
  await userEvent.tab();
  // No cell can be current here, so the text itself takes the focus, and the current cell says no
  // more than its type.
  expect([getFocused().textContent, grid.currentCell]).toEqual(['Nothing to show', { type: 'empty' }]);
});

it('asks the page to open rows of a tree, and shows what is below them', async () => {
  // Closed at first, so the view hands out A and C, and B comes between them once A is open.
  const rows = [
    { id: 'a', name: 'A', children: [{ id: 'b', name: 'B' }] },
    { id: 'c', name: 'C' },
  ];
  const view = new FlattenedTreeDataProviderView<unknown, object>(
    new ArrayTreeDataProvider(rows, { keyAttributes: 'id' }),
  );
  const grid = await showGrid({ data: new RowDataGridProvider(view, { columns: { rowHeader: ['name'] } }) });
  const wishes = listen(grid, 'zqExpandRequest');
  const icon = grid.querySelector('.zq-datagrid-disclosure-icon') as HTMLElement;
  expect(icon.title).toBe('Expand');
  await userEvent.click(icon);
  expect(wishes).toHaveBeenCalledWith({
    axis: 'row',
    item: expect.objectContaining({ axis: 'row', index: 0 }),
  });
  // The click alone opens nothing: the page has to answer the request by changing the view. Rows
  // without children carry no expanded state at all, which tells them from closed ones.
  view.setExpanded(new KeySetImpl(['a']));
  await whenReady();
  const headers = [0, 1, 2].map((index) => getHeader(grid, 'row', index, 0));
  expect(headers.map(({ textContent, ariaExpanded }) => [textContent, ariaExpanded])).toEqual([
    ['A', 'true'],
    ['B', null],
    ['C', null],
  ]);
});

it('lets users drag selected rows, and tells the page where they are dropped', async () => {
  const [drop, dragEnd] = [vi.fn(), vi.fn()];
  // By the rules of drag and drop in browsers, cancelling dragover is what allows a drop at that
  // place.
  const dragOver = vi.fn((event: Event) => event.preventDefault());
  const grid = await showNested({
    selectionMode: { cell: 'multiple' },
    dnd: {
      drag: { rows: { dataTypes: 'text/Rows', dragEnd } },
      drop: { rows: { dataTypes: ['text/Rows'], dragOver, drop } },
    },
  });
  await userEvent.click(getHeader(grid, 'row', 1, 0));
  // One object goes through all the events, as in a real drag, so that what dragstart writes can
  // be read at the end.
  const dataTransfer = new DataTransfer();
  const send = (type: string, target: Element, share = 0.9) => {
    const { left, top, height } = target.getBoundingClientRect();
    // At nine tenths of the height the pointer is in the lower half of the row, which is why the
    // drop is reported as "after" row 4.
    const place = { clientX: left + 10, clientY: top + height * share };
    target.dispatchEvent(new DragEvent(type, { bubbles: true, cancelable: true, dataTransfer, ...place }));
  };
  // The header is checked after the press, which is when it has to be ready to be dragged.
  getHeader(grid, 'row', 1, 0).dispatchEvent(
    new PointerEvent('pointerdown', { bubbles: true, pointerType: 'mouse' }),
  );
  expect(getHeader(grid, 'row', 1, 0).draggable).toBe(true);
  send('dragstart', getHeader(grid, 'row', 1, 0));
  send('dragover', getCell(grid, 4, 1));
  expect(grid.querySelector('.zq-datagrid-drop')).not.toBeNull();
  send('drop', getCell(grid, 4, 1));
  send('dragend', getHeader(grid, 'row', 1, 0));
  expect(drop).toHaveBeenCalledExactlyOnceWith(expect.any(DragEvent), {
    axis: 'row',
    index: 4,
    position: 'after',
  });
  expect(dragEnd.mock.calls[0][1]).toHaveLength(5);
  // DataTransfer turns types into lower case, so data stored as text/Rows are found under
  // text/rows.
  expect(JSON.parse(dataTransfer.getData('text/rows'))).toMatchObject([{ startIndex: { row: 1 } }]);
  expect(grid.querySelector('.zq-datagrid-drop, .zq-datagrid-cut')).toBeNull();
});
