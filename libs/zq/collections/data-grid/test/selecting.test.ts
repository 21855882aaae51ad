/*
 * Selects cells, rows and columns with mouse, keyboard and fingers, and checks the ranges, the
 * active cell and the focus that come of it. `readSelection` gives each range as start row, start
 * column, end row and end column, where -1 means up to the end and the columns of whole rows are
 * empty. The active cell is where a range begins, and the focus may be elsewhere, at the cell that
 * the range has reached. Many tests therefore do several steps in a row, each building on the
 * active cell and the selection that the one before has left.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { AgentUtils } from 'zqs/zqcore-base';
import { RowDataGridProvider } from 'zqs/zqrowdatagridprovider';
import { tap } from '../../../test/fingers';
import { whenReady } from '../../../test/page';
import {
  drag,
  getBody,
  getCell,
  getFocused,
  getHeader,
  makeRows,
  press,
  readFocused,
  readSelection,
  scrollTo,
  showGrid,
  showNested,
  toProvider,
} from './grid-page';

/**
 * Cells are 50 pixels wide and 20 high here, so a drag by 100 and 40 from the first cell ends at
 * row 2, column 2.
 */
const showMultiple = () => showNested({ selectionMode: { cell: 'multiple' } });

/** Has the page take this system for another. On a Mac, Control opens the context menu. */
function useSystem(os: 'Mac' | 'Windows'): void {
  // Read before the spy is set, so that everything but the system stays as it really is.
  const info = AgentUtils.getAgentInfo();
  vi.spyOn(AgentUtils, 'getAgentInfo').mockReturnValue({ ...info, os });
}

it('releases what a drag with Ctrl from a selected cell passes over', async () => {
  useSystem('Windows');
  const grid = await showMultiple();
  await drag(getCell(grid, 0, 0), 100, 40);
  await drag(getCell(grid, 5, 0), 50, 0, { ctrlKey: true });
  expect(readSelection(grid)).toEqual(['0 0 2 2', '5 0 5 1']);
  // Begins at a cell that is selected, so it releases rows 1 to 2 in columns 1 to 3. Of the
  // square, the row above and column 0 beside are left; column 3 wasn't selected anyway, and the
  // range at row 5 isn't touched.
  await drag(getCell(grid, 1, 1), 100, 20, { ctrlKey: true });
  const left = ['0 0 0 2', '1 0 2 0', '5 0 5 1'];
  expect(readSelection(grid)).toEqual(left);
  // What follows is a range of its own.
  await press('{Shift>}{ArrowDown}{/Shift}');
  expect(readSelection(grid)).toEqual([...left, '1 1 2 1']);
});

it('takes a press with Control on a Mac, where it opens the context menu, for one of the right button', async () => {
  useSystem('Mac');
  const grid = await showMultiple();
  await drag(getCell(grid, 0, 0), 100, 40);
  // A right press on a selected cell keeps the selection, since the menu may be meant for all of
  // it. On a cell outside, as in the next drag, it selects just that one, and moving on doesn't
  // extend it.
  await drag(getCell(grid, 1, 1), 50, 20, { ctrlKey: true });
  expect(readSelection(grid)).toEqual(['0 0 2 2']);
  await drag(getCell(grid, 5, 0), 50, 20, { ctrlKey: true });
  expect(readSelection(grid)).toEqual(['5 0 5 0']);
});

it('keeps what the page has selected before there is data, and when that is read again', async () => {
  const grid = await showGrid({ selectionMode: { cell: 'multiple' } });
  // Set while the grid has no rows to check it against, so it must neither be dropped nor cut. Two
  // rows by two columns make the four selected cells counted below.
  grid.selection = [{ startIndex: { row: 1, column: 1 }, endIndex: { row: 2, column: 2 } }];
  await whenReady();
  grid.data = toProvider(makeRows(20));
  await whenReady();
  expect(grid.querySelectorAll('.zq-selected')).toHaveLength(4);
  grid.data = toProvider(makeRows(20));
  await whenReady();
  expect([readSelection(grid), grid.querySelectorAll('.zq-selected').length]).toEqual([['1 1 2 2'], 4]);
  // Its rows have gone.
  grid.data = toProvider(makeRows(20).slice(5));
  await whenReady();
  expect(readSelection(grid)).toEqual([]);
});

it('releases whole rows', async () => {
  useSystem('Windows');
  const grid = await showMultiple();
  // Dragging by 60 pixels covers rows 1 to 4. Releasing row 2 splits them into 1 and 3 to 4.
  await drag(getHeader(grid, 'row', 1, 0), 0, 60);
  await userEvent.click(getHeader(grid, 'row', 2, 0), { modifiers: ['ControlOrMeta'] });
  expect(readSelection(grid)).toEqual(['1 0 1 -1', '3 0 4 -1']);
  // In row mode a drag over cells counts for their rows: 1 to 4 are selected, 2 to 3 released, and
  // 1 and 4 remain.
  grid.selectionMode = { row: 'multiple' };
  await drag(getCell(grid, 1, 1), 0, 60);
  await drag(getCell(grid, 2, 1), 0, 20, { ctrlKey: true });
  expect(readSelection(grid)).toEqual(['1  1 ', '4  4 ']);
});

it('goes on from the active cell when that has moved with its row', async () => {
  const rows = ko.observableArray<object>(makeRows(60));
  const grid = await showNested({ selectionMode: { cell: 'multiple' } }, rows);
  await userEvent.click(getCell(grid, 1, 1));
  await press('{Shift>}{ArrowDown}{/Shift}');
  // Among 60 rows, row 1 goes to 58 and row 2 to 57. Shift with the up arrow starts from the
  // active cell at 58, so the range is 57 to 58.
  rows.reverse();
  await whenReady();
  await press('{Shift>}{ArrowUp}{/Shift}');
  expect(readSelection(grid)).toEqual(['57 1 58 1']);
});

it('begins another range where the keyboard has gone after Shift+F8', async () => {
  const grid = await showMultiple();
  await userEvent.click(getCell(grid, 1, 1));
  // After Shift+F8, arrows without Shift move on without dropping the first cell. The new range
  // begins where they stop, at row 3.
  await press('{Shift>}{F8}{/Shift}{ArrowDown}{ArrowDown}{Shift>}{ArrowRight}{ArrowRight}{/Shift}');
  expect(readSelection(grid)).toEqual(['1 1 1 1', '3 1 3 3']);
});

// The first header covers columns 0 and 1, the second 2 to 4. A range that touches one of them
// takes all its columns, also at the end where it began: with Shift on the cell in column 3,
// columns 2 to 4 stay together.
it('counts headers over several columns whole', async () => {
  const grid = await showMultiple();
  const [first, second] = [getHeader(grid, 'column', 0, 0), getHeader(grid, 'column', 2, 0)];
  await drag(second, 4, 0);
  expect(readSelection(grid)).toEqual(['0 2 -1 4']);
  await userEvent.click(first, { modifiers: ['Shift'], position: { x: 5, y: 5 } });
  expect(readSelection(grid)).toEqual(['0 0 -1 4']);
  await userEvent.click(getCell(grid, 2, 3), { modifiers: ['Shift'] });
  expect(readSelection(grid)).toEqual(['0 2 2 4']);
  await userEvent.click(first, { position: { x: 5, y: 5 } });
  // One step to the right is one header and not one column, so the range grows from column 1 to 4
  // at once, and the step back takes all three columns away again.
  await press('{Shift>}{ArrowRight}{/Shift}');
  expect(readSelection(grid)).toEqual(['0 0 -1 4']);
  await press('{Shift>}{ArrowLeft}{/Shift}');
  expect(readSelection(grid)).toEqual(['0 0 -1 1']);
});

// The header pressed last decides whether rows or columns are selected. Column 3 and then row 2
// give whole rows from the first one to 2; the other way round gives whole columns from the first
// one to 3.
it('selects the rows up to a header that follows one of a column, and the other way round', async () => {
  const grid = await showMultiple();
  const beside = { x: 5, y: 5 };
  await userEvent.click(getHeader(grid, 'column', 3), { position: beside });
  await userEvent.click(getHeader(grid, 'row', 2, 0), { modifiers: ['Shift'] });
  expect(readSelection(grid)).toEqual(['0 0 2 -1']);
  await press('{Shift>}{ArrowDown}{/Shift}');
  expect(readSelection(grid)).toEqual(['0 0 3 -1']);
  await userEvent.click(getHeader(grid, 'row', 2, 0));
  await userEvent.click(getHeader(grid, 'column', 3), { position: beside, modifiers: ['Shift'] });
  expect(readSelection(grid)).toEqual(['0 0 -1 3']);
});

it('selects all columns of a header, also those that are not in the page', async () => {
  const columns = Array.from({ length: 34 }, (_, i) => `c${i}`);
  // Group B covers columns 2 to 31, too many to be in the page at once, so its range has to come
  // from the data and not from the elements that are there.
  const group = (data: string, from: number, to: number) => ({
    data,
    children: columns.slice(from, to).map((name) => ({ data: name })),
  });
  const data = new RowDataGridProvider(toProvider(makeRows(20, 34)) as never, {
    columns: { databody: columns },
    columnHeaders: { column: [group('A', 0, 2), group('B', 2, 32), group('C', 32, 34)] },
  });
  const grid = await showGrid({ data, scrollPolicy: 'scroll', selectionMode: { cell: 'multiple' } });
  const header = getHeader(grid, 'column', 2, 0);
  await userEvent.click(header, { position: { x: 5, y: 5 } });
  expect(readSelection(grid)).toEqual(['0 2 -1 31']);
  // The same from its middle, when its beginning has left the page.
  await scrollTo(grid, 0, 900);
  // Column 18 lies in the middle of B. A click with the modifier must release the whole group and
  // leave no part of it behind; the plain click after it selects all of it again.
  await userEvent.click(getHeader(grid, 'column', 18, 0), { modifiers: ['ControlOrMeta'] });
  expect(readSelection(grid)).toEqual([]);
  await userEvent.click(getHeader(grid, 'column', 18, 0));
  expect(readSelection(grid)).toEqual(['0 2 -1 31']);
  await press('{Shift>}{ArrowRight}{/Shift}');
  expect(readSelection(grid)).toEqual(['0 2 -1 33']);
});

it('selects a single row by its innermost header only', async () => {
  const rows = makeRows(20).map((row) => ({ ...row, line: `line ${row.id >> 2}` }));
  const data = new RowDataGridProvider(toProvider(rows) as never, {
    columns: { rowHeader: ['line', 'id'], databody: ['name'] },
  });
  const grid = await showGrid({ data, selectionMode: { row: 'single', cell: null } });
  const [outer, inner] = [getHeader(grid, 'row', 0, 0), getHeader(grid, 'row', 0, 1)];
  await userEvent.click(outer);
  expect([grid.selection, outer.classList.contains('zq-hover')]).toEqual([[], false]);
  await userEvent.click(inner);
  expect([readSelection(grid), inner.classList.contains('zq-hover')]).toEqual([['0  0 '], true]);
  // Shift with End or Page Down would extend a range. Here it must remain one row, wherever that
  // is.
  await press('{ArrowRight}{Shift>}{End}{PageDown}{/Shift}');
  expect(grid.selection).toHaveLength(1);
  expect(grid.selection?.[0].endIndex?.row).toBe(grid.selection?.[0].startIndex.row);
});

it('selects everything by the corner', async () => {
  const grid = await showMultiple();
  const corner = grid.querySelector('.zq-datagrid-corner') as HTMLElement;
  await userEvent.click(corner, { position: { x: 5, y: 5 } });
  expect([readSelection(grid), corner.classList.contains('zq-hover')]).toEqual([['0 0 -1 -1'], true]);
  // With a single cell allowed, the corner has nothing to select: the cell stays selected, and the
  // corner no longer lights up.
  grid.selectionMode = { cell: 'single' };
  await userEvent.click(getCell(grid, 1, 1));
  await userEvent.click(corner, { position: { x: 5, y: 5 } });
  expect([readSelection(grid), corner.classList.contains('zq-hover')]).toEqual([['1 1 1 1'], false]);
});

it.each([
  ['in the corner', 5, 5],
  ['beside the cells', 340, 100],
])('stays where it is when users press %s', async (_, x, y) => {
  const data = new RowDataGridProvider(toProvider(makeRows(200)) as never, {
    columns: { rowHeader: ['id'], databody: ['name', 'c0'] },
    columnHeaders: { column: 'attributeName' },
  });
  const grid = await showGrid({ data, scrollPolicy: 'scroll', selectionMode: { cell: 'multiple' } });
  // The active cell at row 1 is above the view at both scroll positions. A press that doesn't hit
  // a cell must not bring it back into view.
  const pressThere = async (top: number) => {
    await scrollTo(grid, top);
    await userEvent.click(grid, { position: { x, y } });
    await whenReady();
    expect(getBody(grid).scrollTop).toBe(top);
  };
  for (const top of [60, 2000]) {
    await userEvent.click(getCell(grid, 1, 1));
    await pressThere(top);
    // Going from row 1 to row 2 shows that the press has left the active cell where it was. Then
    // the same is tried with the focus outside the grid, where a press could make it return to
    // that cell and scroll.
    await press('{ArrowDown}');
    expect(readFocused()).toBe('2,1');
    getFocused().blur();
    await pressThere(top);
    // Brings row 1 back into the page for the click that begins the next round.
    await scrollTo(grid, 0);
  }
});

it.each([
  ['selects the row of a link whose menu people want', 'right', 4],
  ['leaves the selection alone when people open a link beside the page', 'middle', 2],
] as const)('%s', async (_, button, row) => {
  const renderer = () => Object.assign(document.createElement('a'), { href: '#there', textContent: 'Open' });
  const data = toProvider(makeRows(9));
  const grid = await showGrid({ data, cell: { renderer }, selectionMode: { row: 'single' } });
  // Gives a selection to start from: the right button has to move it to row 4, the middle one to
  // leave it at 2.
  await userEvent.click(getCell(grid, 2, 0), { position: { x: 2, y: 2 } });
  // The browser would open the link in another window.
  grid.addEventListener('auxclick', (event) => event.preventDefault());
  await userEvent.click(getCell(grid, 4, 0).querySelector('a') as Element, { button });
  expect(grid.selection).toMatchObject([{ startIndex: { row } }]);
});

it('selects nothing by a press that the page refuses, also when the mouse moves', async () => {
  const grid = await showMultiple();
  await userEvent.click(getCell(grid, 1, 1));
  // Added after the first click, which must still get through. From here on no cell can become
  // active, so the drag has nothing to start a range from.
  grid.addEventListener('zqBeforeCurrentCell', (event) => event.preventDefault());
  await drag(getCell(grid, 4, 3), 4, 4);
  expect(readSelection(grid)).toEqual(['1 1 1 1']);
});

it('shows the handle for filling again when people click the cell that they have just edited', async () => {
  const renderer = ({ mode, data }: Record<string, unknown>) =>
    mode === 'edit' ? document.createElement('input') : String(data);
  const grid = await showNested({
    ...{ cell: { renderer, fill: 'enable' }, editMode: 'cellEdit' },
    selectionMode: { cell: 'multiple' },
  });
  const hasHandle = () => grid.querySelector('.zq-datagrid-fill-handle') !== null;
  await userEvent.click(getCell(grid, 1, 1));
  await press('{F2}');
  expect(hasHandle()).toBe(false);
  await press('{Escape}');
  // This cell is active already, so the click changes neither the active cell nor the selection.
  // The handle must come back although neither of them gives a reason to draw it.
  await userEvent.click(getCell(grid, 1, 1));
  expect(hasHandle()).toBe(true);
});

it('hears of taps on the handles that lie over its cells', async () => {
  const grid = await showMultiple();
  const getMiddle = (element: Element) => {
    const { left, top, width, height } = element.getBoundingClientRect();
    return { x: left + width / 2, y: top + height / 2 };
  };
  await tap(getMiddle(getCell(grid, 3, 1)));
  // The handle appears some time after the tap. It reaches from row 3 over the middle of row 4, as
  // the next check confirms, so the second tap hits the handle and not the cell. It must count for
  // the cell beneath.
  await vi.waitUntil(() => grid.querySelector('.zq-datagrid-touch-handle'));
  const { x, y } = getMiddle(getCell(grid, 4, 1));
  expect(document.elementFromPoint(x, y)?.className).toContain('touch-handle');
  await tap({ x, y });
  await expect.poll(() => readSelection(grid)).toEqual(['4 1 4 1']);
});

it('chooses what its menu is for, also where that takes the place of another one', async () => {
  const menu = '<zq-menu slot="contextMenu"><zq-option>Delete</zq-option></zq-menu>';
  const rows = ko.observableArray(makeRows(9));
  const grid = await showGrid({ data: toProvider(rows), selectionMode: { row: 'multiple' } }, menu);
  for (const row of [6, 1]) {
    // The menu lies below the pointer, and a press elsewhere only closes it.
    await userEvent.click(getCell(grid, row, 1), { button: 'right' });
    await whenReady();
    expect(document.querySelector('.zq-menu-open')).not.toBeNull();
    expect(grid.currentCell).toMatchObject({ indexes: { row } });
    expect(grid.selection).toMatchObject([{ startIndex: { row }, endIndex: { row } }]);
  }
  await press('{Escape}');
  expect(readFocused()).toBe('1,1');
  await press('{Shift>}{F10}{/Shift}');
  // The row is replaced by one with the same id while its menu is open. The cell that had the
  // focus may have been made anew, and still Escape has to lead back to row 1, from where the
  // arrow goes to 2.
  rows.splice(1, 1, { ...rows()[1], name: 'started' });
  await whenReady();
  await press('{Escape}{ArrowDown}');
  expect(readFocused()).toBe('2,1');
});

it.each([
  ['while', true],
  ['since', false],
])('finds back to a grid whose cell has gone out of sight %s its menu was open', async (_, isOpen) => {
  const menu = '<zq-menu slot="contextMenu"><zq-option>Delete</zq-option></zq-menu>';
  const grid = await showGrid({ data: toProvider(makeRows(300)), scrollPolicy: 'scroll' }, menu);
  const button = document.createElement('button');
  // Stands before the grid, so that Tab leads from the button into it.
  grid.before(button);
  await userEvent.click(getCell(grid, 1, 1));
  await press('{Shift>}{F10}{/Shift}');
  // At 4000 pixels row 1 is far out of sight, so its cell may no longer be in the page. In one
  // case that happens while the menu is open, in the other after the button has closed it; both
  // times the focus has to find the cell by its place and not by an element.
  if (isOpen) await scrollTo(grid, 4000);
  await userEvent.click(button);
  if (!isOpen) await scrollTo(grid, 4000);
  await press('{Tab}');
  expect(readFocused()).toBe('1,1');
});

it('gives the focus to the cell that the selection has reached, and keys to the active one', async () => {
  const grid = await showMultiple();
  await userEvent.click(getCell(grid, 1, 1));
  await press('{Shift>}{ArrowDown}{ArrowRight}{/Shift}');
  // The focus is at the end of the range, while the current cell stays at its beginning.
  expect([readFocused(), grid.currentCell]).toMatchObject(['2,2', { indexes: { row: 1, column: 1 } }]);
  // Puts the name together as screen readers do, from the elements whose ids are listed.
  const name = (getFocused().getAttribute('aria-labelledby') ?? '')
    .split(' ')
    .map((id) => document.getElementById(id)?.textContent);
  expect(name).toContain('2.1');
  // Also where the cell was not in the page yet.
  await press('{Control>}{Shift>}{End}{/Shift}{/Control}');
  expect([readFocused(), readSelection(grid)]).toEqual(['59,4', ['1 1 59 4']]);
  // Without Shift, the arrow goes on from the active cell at row 1 and not from the focus at row
  // 59, and the selection shrinks to the new cell.
  await press('{ArrowDown}');
  expect([readFocused(), readSelection(grid)]).toEqual(['2,1', ['2 1 2 1']]);
  // The page can bring the focus back.
  getFocused().blur();
  grid.focus();
  expect(readFocused()).toBe('2,1');
});
