/*
 * Gives the grid tests their rows, their page and their ways to act on a grid and read it.
 * showGrid and showNested put up a grid by way of addGrid and wait until it is ready; scrollTo,
 * press and drag act as a user would and wait again, so that what follows reads a settled grid.
 * Readers such as readCells go by where elements are on the screen, whereas getCell goes by ARIA
 * indexes. Rows and columns count from 0 throughout, though ARIA counts from 1.
 */
import type ko from 'knockout';
import { vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import type { DataGridProps } from 'zqs/zqdatagrid';
import 'zqs/zqdatagrid';
import { RowDataGridProvider } from 'zqs/zqrowdatagridprovider';
import { whenReady } from '../../../test/page';

export { catchErrors, listen } from '../../test/collection-page';

export type GridElement = HTMLElementTagNameMap['zq-data-grid'];

export interface Row {
  id: number;
  name: string;
  [column: string]: unknown;
}

/**
 * The id equals the place in the array, and each value tells where it belongs: makeRows(2, 1) ends
 * with { id: 1, name: 'row 1', c0: '1.0' }.
 */
export function makeRows(count: number, columns = 6): Row[] {
  const makeRow = (id: number) =>
    Object.fromEntries(Array.from({ length: columns }, (_, i) => [`c${i}`, `${id}.${i}`]));
  return Array.from({ length: count }, (_, id) => ({ id, name: `row ${id}`, ...makeRow(id) }));
}

/**
 * An observable array is passed on as it is, so that the provider can follow its changes; the cast
 * merely quiets the types. With id as the key, a row keeps its identity when a new object replaces
 * it.
 */
export const toProvider = <R extends object>(rows: R[] | ko.ObservableArray<R>) =>
  new ArrayDataProvider(rows as R[], { keyAttributes: 'id' }) as DataGridProps['data'];

/** Puts a grid into the page, 400 by 240 pixels, with rows of 20 and columns of 50. */
export function addGrid(properties: Partial<DataGridProps>, content = ''): GridElement {
  // Replaces the whole body, so a grid from an earlier call is gone, and elements kept from it are
  // detached.
  document.body.innerHTML = `<style>
    zq-data-grid { width: 400px; height: 240px }
    zq-data-grid .zq-datagrid-header-cell, zq-data-grid .zq-datagrid-end-header-cell { width: 50px; height: 20px; padding: 0 }
  </style><zq-data-grid data-zq-binding-provider="none">${content}</zq-data-grid>`;
  const grid = document.querySelector('zq-data-grid') as GridElement;
  Object.assign(grid, properties);
  return grid;
}

export async function showGrid(properties: Partial<DataGridProps>, content?: string): Promise<GridElement> {
  const grid = addGrid(properties, content);
  await whenReady();
  return grid;
}

export const getBody = (grid: Element) => grid.querySelector('.zq-datagrid-databody') as HTMLElement;

/**
 * Leaving out left scrolls back to the first column.
 */
export async function scrollTo(grid: Element, top: number, left = 0): Promise<void> {
  getBody(grid).scrollTo({ top, left });
  // The browser tells of it with the next frame.
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  await whenReady();
}

/**
 * getCell(grid, 1, 0) looks for row index 2 and column index 1. The result is null, whatever the
 * type says, when the grid has no element for that cell, as after scrolling far away.
 */
export function getCell(grid: Element, row: number, column: number): HTMLElement {
  return grid.querySelector(
    `[aria-rowindex="${row + 1}"] > .zq-datagrid-cell[aria-colindex="${column + 1}"]`,
  ) as HTMLElement;
}

/** The texts of the cells that can be seen, by row. */
export function readCells(grid: Element): string[][] {
  const isSeen = makeSightTest(grid);
  // Sorted by position, since the order in the document need not be the one on the screen.
  const rows = [...grid.querySelectorAll('.zq-datagrid-row')].sort(
    (a, b) => place(a, 'top') - place(b, 'top'),
  );
  return rows
    .map((row) =>
      [...row.querySelectorAll('.zq-datagrid-cell')]
        .filter(isSeen)
        .sort((a, b) => place(a, 'left') - place(b, 'left'))
        .map((cell) => cell.textContent),
    )
    .filter((cells) => cells.length > 0);
}

/**
 * Row headers are ordered from top to bottom, column headers from left to right, also where the
 * page runs from right to left.
 */
export function readHeaders(grid: Element, axis: 'row' | 'column'): string[] {
  return [...grid.querySelectorAll(`.zq-datagrid-${axis}-header`)]
    .filter(makeSightTest(grid))
    .sort((a, b) => place(a, axis === 'row' ? 'top' : 'left') - place(b, axis === 'row' ? 'top' : 'left'))
    .map((header) => header.querySelector('.zq-datagrid-header-content')?.textContent ?? '');
}

const place = (element: Element, side: 'top' | 'left') => element.getBoundingClientRect()[side];

/** What lies below headers or beyond the edge can't be seen. */
function makeSightTest(grid: Element): (element: Element) => boolean {
  // Measured once, when the test is made, so each reading needs a new one after scrolling or
  // resizing. The body's box reaches beneath the headers, hence their thickness is added.
  const body = getBody(grid);
  const box = body.getBoundingClientRect();
  const thickness = (side: string) =>
    grid.querySelector(`.zq-datagrid-${side}-headers`)?.getBoundingClientRect() ?? new DOMRect();
  const [top, left] = [box.top + thickness('column').height, box.left + thickness('row').width];
  return (element) => {
    const { top: y, bottom, left: x, right } = element.getBoundingClientRect();
    const isHeader = !element.matches('.zq-datagrid-cell');
    // A column header lies above the line where cells begin, so just its sideways place counts.
    // For a cell, one pixel of tolerance applies: with the line at 20, a bottom of 21 is hidden
    // and one of 22 is seen.
    const isBelowTop = isHeader && element.matches('.zq-datagrid-column-header') ? true : bottom > top + 1;
    const isBehindStart = isHeader && element.matches('.zq-datagrid-row-header') ? true : right > left + 1;
    // clientHeight and clientWidth leave out scrollbars, so what lies beneath those counts as
    // hidden.
    return (
      isBelowTop &&
      isBehindStart &&
      y < box.top + body.clientHeight - 1 &&
      x < box.left + body.clientWidth - 1
    );
  };
}

/**
 * Level 0 holds the groups A and B, level 1 the columns themselves. The children follow the order
 * of databody.
 */
export const NESTED = {
  columns: { rowHeader: ['id'], databody: ['name', 'c0', 'c1', 'c2', 'c3'] },
  columnHeaders: {
    column: [
      { data: 'A', children: [{ data: 'name' }, { data: 'c0' }] },
      { data: 'B', children: [{ data: 'c1' }, { data: 'c2' }, { data: 'c3' }] },
    ],
  },
};
export const showNested = (
  properties: Partial<DataGridProps> = {},
  rows: object[] | ko.ObservableArray<object> = makeRows(60),
) =>
  showGrid({
    data: new RowDataGridProvider(toProvider(rows) as never, NESTED),
    scrollPolicy: 'scroll',
    ...properties,
  });

export const getFocused = () => document.activeElement as HTMLElement;
/**
 * A cell at row index 3 and column index 1 reads as '2,0'; anything else that has the focus gives
 * its text.
 */
export const readFocused = () => {
  const { ariaRowIndex } = getFocused().parentElement as HTMLElement;
  return getFocused().matches('.zq-datagrid-cell')
    ? `${Number(ariaRowIndex) - 1},${Number(getFocused().ariaColIndex) - 1}`
    : getFocused().textContent;
};

export async function press(keys: string): Promise<void> {
  await userEvent.keyboard(keys);
  await whenReady();
}

/**
 * The default level suits the grids of showNested. Those with a single level of headers need 0.
 */
export const getHeader = (grid: GridElement, axis: string, index: number, level = 1) =>
  grid.getNodeBySubId({ subId: 'zq-datagrid-header', axis, index, level }) as HTMLElement;

export const getSortIcon = (grid: GridElement, column = 0) =>
  getHeader(grid, 'column', column, 0).querySelector('.zq-datagrid-sort-icon') as HTMLElement;

/** What screen readers say of the cell that has the focus. */
export const readSpoken = () =>
  (getFocused().getAttribute('aria-labelledby') ?? '')
    .split(' ')
    .map((id) => document.getElementById(id)?.textContent.trim())
    .filter(Boolean)
    .join(', ');

/**
 * Reads as 'row column row column'. A range without an end leaves its last two places blank.
 */
export const readSelection = (grid: GridElement) =>
  (grid.selection ?? []).map(({ startIndex, endIndex }) =>
    [startIndex.row, startIndex.column, endIndex?.row, endIndex?.column].join(' '),
  );

/** Drags from the middle of an element, so many pixels to the right and down. */
export async function drag(
  from: Element,
  x: number,
  y: number,
  { pointerType = 'mouse', ctrlKey = false } = {},
): Promise<void> {
  // Measured before the first event, because the element may move while it is dragged.
  const { left, top, width, height } = from.getBoundingClientRect();
  const getPlace = (moveX = 0, moveY = 0) => ({
    ...{ bubbles: true, cancelable: true, ctrlKey },
    clientX: left + width / 2 + moveX,
    clientY: top + height / 2 + moveY,
  });
  const send = (type: string, moveX = 0, moveY = 0) =>
    from.dispatchEvent(
      new PointerEvent(type, {
        ...{ isPrimary: true, pointerId: 1, pointerType, buttons: type === 'pointerup' ? 0 : 1 },
        ...getPlace(moveX, moveY),
      }),
    );
  // The real method throws for a pointer that the browser doesn't know, such as this made-up one.
  // Sending each event to the first element stands in for the capture.
  vi.spyOn(HTMLElement.prototype, 'setPointerCapture').mockImplementation(() => {});
  send('pointerdown');
  // Browsers add mouse events to real pointer events but not to dispatched ones.
  if (pointerType === 'mouse') from.dispatchEvent(new MouseEvent('mousedown', getPlace()));
  send('pointermove', x / 2, y / 2);
  send('pointermove', x, y);
  send('pointerup', x, y);
  await whenReady();
}
