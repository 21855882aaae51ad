import type ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import type { DataGridProps } from 'zqs/zqdatagrid';
import 'zqs/zqdatagrid';
import { whenReady } from '../../../test/page';

export { catchErrors, listen } from '../../test/collection-page';

export type GridElement = HTMLElementTagNameMap['zq-data-grid'];

export interface Row {
  id: number;
  name: string;
  [column: string]: unknown;
}

export function makeRows(count: number, columns = 6): Row[] {
  const makeRow = (id: number) =>
    Object.fromEntries(Array.from({ length: columns }, (_, i) => [`c${i}`, `${id}.${i}`]));
  return Array.from({ length: count }, (_, id) => ({ id, name: `row ${id}`, ...makeRow(id) }));
}

export const toProvider = <R extends object>(rows: R[] | ko.ObservableArray<R>) =>
  new ArrayDataProvider(rows as R[], { keyAttributes: 'id' }) as DataGridProps['data'];

/** Puts a grid into the page, 400 by 240 pixels, with rows of 20 and columns of 50. */
export function addGrid(properties: Partial<DataGridProps>, content = ''): GridElement {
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

export async function scrollTo(grid: Element, top: number, left = 0): Promise<void> {
  getBody(grid).scrollTo({ top, left });
  // The browser tells of it with the next frame.
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  await whenReady();
}

export function getCell(grid: Element, row: number, column: number): HTMLElement {
  return grid.querySelector(
    `[aria-rowindex="${row + 1}"] > .zq-datagrid-cell[aria-colindex="${column + 1}"]`,
  ) as HTMLElement;
}

/** The texts of the cells that can be seen, by row. */
export function readCells(grid: Element): string[][] {
  const isSeen = makeSightTest(grid);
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

export function readHeaders(grid: Element, axis: 'row' | 'column'): string[] {
  return [...grid.querySelectorAll(`.zq-datagrid-${axis}-header`)]
    .filter(makeSightTest(grid))
    .sort((a, b) => place(a, axis === 'row' ? 'top' : 'left') - place(b, axis === 'row' ? 'top' : 'left'))
    .map((header) => header.querySelector('.zq-datagrid-header-content')?.textContent ?? '');
}

const place = (element: Element, side: 'top' | 'left') => element.getBoundingClientRect()[side];

/** What lies below headers or beyond the edge can't be seen. */
function makeSightTest(grid: Element): (element: Element) => boolean {
  const body = getBody(grid);
  const box = body.getBoundingClientRect();
  const thickness = (side: string) =>
    grid.querySelector(`.zq-datagrid-${side}-headers`)?.getBoundingClientRect() ?? new DOMRect();
  const [top, left] = [box.top + thickness('column').height, box.left + thickness('row').width];
  return (element) => {
    const { top: y, bottom, left: x, right } = element.getBoundingClientRect();
    const isHeader = !element.matches('.zq-datagrid-cell');
    const isBelowTop = isHeader && element.matches('.zq-datagrid-column-header') ? true : bottom > top + 1;
    const isBehindStart = isHeader && element.matches('.zq-datagrid-row-header') ? true : right > left + 1;
    return (
      isBelowTop &&
      isBehindStart &&
      y < box.top + body.clientHeight - 1 &&
      x < box.left + body.clientWidth - 1
    );
  };
}
