/*
 * Checks headers at the start, the end and the top of a grid: how they name cells, take the focus,
 * get resized and take on looks. showBoth gives most tests a grid with id before the rows and c2
 * behind them, and showNested one with groups of columns. Sizes and positions are read from the
 * page, with the headers starting at 50 by 20 pixels as the styles of addGrid set them. Several
 * tests then write new properties to the same grid and wait, to see what is left of the old ones.
 */
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import type { DataGridProps } from 'zqs/zqdatagrid';
import { RowDataGridProvider } from 'zqs/zqrowdatagridprovider';
import { whenReady } from '../../../test/page';
import {
  drag,
  type GridElement,
  getCell,
  getFocused,
  getHeader,
  getSortIcon,
  listen,
  makeRows,
  press,
  type Row,
  showGrid,
  showNested,
  toProvider,
} from './grid-page';

/**
 * Three columns remain for the body: name is 0, c0 is 1 and c1 is 2.
 */
const makeBoth = () =>
  new RowDataGridProvider(toProvider(makeRows(60)) as never, {
    columns: { rowHeader: ['id'], databody: ['name', 'c0', 'c1'], rowEndHeader: ['c2'] },
    columnHeaders: { column: 'attributeName' },
    headerLabels: { row: ['No.'] },
  });

/** A grid with headers on both sides of the rows. */
const showBoth = (properties: Partial<DataGridProps> = {}) =>
  showGrid({ data: makeBoth(), scrollPolicy: 'scroll', ...properties });

it('names cells and rows by the headers on both sides', async () => {
  const grid = await showBoth();
  await userEvent.click(getCell(grid, 1, 1));
  await press('{ArrowDown}');
  // Looks up the texts of the elements whose ids an attribute lists. An id that leads nowhere
  // gives undefined, so a dangling reference fails the comparison.
  const read = (element: Element | null, name: string) =>
    (element?.getAttribute(name) ?? '').split(' ').map((id) => document.getElementById(id)?.textContent);
  // The focus is on row 2, column 1. Its names are the id at the start, c2 at the end and then its
  // own value c0.
  expect(read(getFocused(), 'aria-labelledby').slice(0, 3)).toEqual(['2', '2.2', '2.0']);
  expect(read(getFocused().parentElement, 'aria-owns')).toEqual(['2', '2.2']);
});

it('lets Tab pass the controls in labels, which users get at by F2', async () => {
  const renderer = () => document.createElement('button');
  const grid = await showBoth({ header: { row: { label: { renderer } } } });
  const button = grid.querySelector('.zq-datagrid-header-label button') as HTMLElement;
  expect(button.tabIndex).toBe(-1);
  // Keys go to whatever has the focus, so the label is made current first and the grid focused
  // before F2.
  grid.currentCell = { type: 'label', axis: 'row', level: 0 };
  grid.focus();
  await press('{F2}');
  expect(getFocused()).toBe(button);
});

const getEdge = (header: Element, dimension = 'width') =>
  header.querySelector(`.zq-datagrid-resizer-${dimension}`) as HTMLElement;

it('has the edge of a header where its line is, and that of far headers beside the cells', async () => {
  for (const dir of ['ltr', 'rtl']) {
    document.documentElement.dir = dir;
    const resizable = { width: 'enable', height: 'enable' } as const;
    const grid = await showBoth({ header: { column: { resizable }, rowEnd: { resizable } } });
    // Turns the sideways movement around for pages that run from right to left.
    const sign = dir === 'ltr' ? 1 : -1;
    const column = getHeader(grid, 'column', 1, 0);
    const { left, right, top } = column.getBoundingClientRect();
    // Half a pixel inside the header's end, the topmost element has to be the resizer, or users
    // would miss it where they see the line.
    expect(document.elementFromPoint(dir === 'ltr' ? right - 0.5 : left + 0.5, top + 5)).toBe(
      getEdge(column),
    );
    const end = getHeader(grid, 'rowEnd', 1, 0);
    const marks: number[] = [];
    // Counted during the movement, since the marks belong to a drag that is under way. More than 8
    // of them means that the line runs along the rows and not just at the header.
    grid.addEventListener('pointermove', () =>
      marks.push(grid.querySelectorAll(`.zq-datagrid-resized-${dir === 'ltr' ? 'start' : 'end'}`).length),
    );
    // The header at the end has its edge on the side of the cells, so dragging towards them widens
    // it: 50 + 30 = 80.
    await drag(getEdge(end), -30 * sign, 0);
    expect([end.offsetWidth, (marks.at(-1) ?? 0) > 8]).toEqual([80, true]);
    const [edge, header] = [getEdge(end).getBoundingClientRect(), end.getBoundingClientRect()];
    expect(Math.abs(dir === 'ltr' ? edge.left - header.left : edge.right - header.right)).toBeLessThan(2);
  }
});

it('fits columns by their own headers, not by those of groups', async () => {
  const grid = await showNested({ header: { column: { resizable: { width: 'enable' } } } });
  const sizes = listen(grid, 'zqResize');
  // Index 0 on level 0 is the group A, index 1 on level 1 below is the column c0.
  await userEvent.dblClick(getEdge(getHeader(grid, 'column', 0, 0)));
  expect(sizes).not.toHaveBeenCalled();
  await userEvent.dblClick(getEdge(getHeader(grid, 'column', 1)));
  expect(sizes).toHaveBeenCalledOnce();
});

it('takes old styles back, and keeps the places', async () => {
  const look = { style: 'color: red; font-style: italic' };
  const grid = await showBoth({ cell: look, header: { column: look, row: { label: look } } });
  const getItems = (element: GridElement) =>
    [
      getCell(element, 1, 1),
      getHeader(element, 'column', 1, 0),
      element.querySelector('.zq-datagrid-header-label'),
    ].map((item) => item as HTMLElement);
  // Looks the elements up anew each time, because the grid may have replaced them.
  const readColors = () => getItems(grid).map(({ style }) => style.color);
  const readPlaces = () => getItems(grid).map((item) => JSON.stringify(item.getBoundingClientRect()));
  const places = readPlaces();
  expect(readColors()).toEqual(['red', 'red', 'red']);
  grid.cell = { style: 'color: blue' };
  // An empty object for columns has to take the red away, not leave it there for want of a new
  // colour.
  grid.header = { column: {}, row: { label: { style: 'color: blue', className: 'own' } } };
  await whenReady();
  expect([readColors(), readPlaces()]).toEqual([['blue', '', 'blue'], places]);
  expect(getItems(grid)[2].classList).toContain('own');
  // The new style says nothing of the font, so italic has to go by being removed, not overwritten.
  expect(getItems(grid)[0].style.fontStyle).toBe('');
  // Also with other data at once.
  Object.assign(grid, { data: makeBoth(), header: { row: { label: { style: 'color: green' } } } });
  await whenReady();
  // The cell stays blue, as its own property was not written again.
  expect(readColors()).toEqual(['blue', '', 'green']);
});

it('stays as it is under people whose page writes looks anew with each render', async () => {
  const provider = toProvider(makeRows(60)) as ArrayDataProvider<unknown, Row>;
  const reading = vi.spyOn(provider, 'fetchByOffset');
  const data = new RowDataGridProvider(provider, {
    columns: { rowHeader: ['id'] },
    columnHeaders: { column: 'attributeName' },
  });
  const grid = await showGrid({ data: data as DataGridProps['data'] });
  // Makes new functions and objects with each call, though they mean the same. A grid that
  // compared them by identity would take each render for a change.
  const render = () => {
    grid.cell = { className: () => 'own' };
    grid.header = {
      row: { resizable: { width: 'enable' }, style: ({ index }) => `height: ${index === 1 ? 40 : 20}px` },
      column: { className: () => 'own' },
    };
  };
  const { length } = reading.mock.calls;
  render();
  await whenReady();
  // Row 1 gets its 40 pixels while the number of fetches stays the same, so the looks were applied
  // to data already there.
  expect([getCell(grid, 1, 0).offsetHeight, reading.mock.calls.length]).toEqual([40, length]);
  await drag(getEdge(getHeader(grid, 'row', 1, 0)), 30, 0);
  // From here on, the page renders whenever the current cell moves, thus possibly in the midst of
  // the click on the icon. The click must still ask for one sort, and the width dragged from 50 to
  // 80 must last.
  grid.addEventListener('currentCellChanged', render);
  const wishes = listen(grid, 'zqSortRequest');
  await userEvent.click(getSortIcon(grid));
  await whenReady();
  expect([wishes.mock.calls.length, getHeader(grid, 'row', 1, 0).offsetWidth]).toEqual([1, 80]);
});

it('shows bands of rows before those of columns', async () => {
  const grid = await showBoth({ bandingInterval: { row: 1, column: 1 } });
  const count = (name: string) => grid.querySelectorAll(`.zq-datagrid-${name}`).length;
  // The class selector matches whole names, so 'banded' does not count the elements of
  // 'banded-column'.
  expect([count('banded') > 3, count('banded-column')]).toEqual([true, 0]);
  grid.bandingInterval = { column: 1 };
  await whenReady();
  expect([count('banded'), count('banded-column') > 3]).toEqual([0, true]);
});
