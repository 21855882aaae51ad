/*
 * Builds tables for the tests in the page and reads back what they show. Tests hand properties to
 * showTable, or to addTable when they need the element before it is ready, and then look at rows,
 * cells and headers through the getters. Those query the page at each call, so their result is a
 * snapshot that can go stale when the table renders again.
 */
import type ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import { KeySetImpl, KeySetUtils } from 'zqs/zqkeyset';
import 'zqs/zqtable';
import type { TableProps } from 'zqs/zqtable';
import { whenReady } from '../../../test/page';

export { catchErrors, listen, whenScrolled } from '../../test/collection-page';

export interface Machine {
  id: number;
  name: string;
  load?: number;
}

export type TableElement = HTMLElementTagNameMap['zq-table'];

export const COLUMNS = [
  { id: 'name', field: 'name', headerText: 'Machine', sortable: 'enabled' as const },
  { id: 'load', field: 'load', headerText: 'Load', sortable: 'enabled' as const },
];

/**
 * The load follows the position and not the id: 0, 7, 4, 1, 8, 5, 2, 9, 6, 3, and then again from
 * 0. So ten rows in a row have different loads, and sorting by load visibly changes their order.
 */
export function makeMachines(count: number, start = 0): Machine[] {
  return Array.from({ length: count }, (_, i) => ({
    id: start + i,
    name: `Press ${start + i}`,
    load: (i * 7) % 10,
  }));
}

export const toProvider = (rows: Machine[] | ko.ObservableArray<Machine>) =>
  new ArrayDataProvider<unknown, Machine>(rows, { keyAttributes: 'id' });

/** Puts a table into the page that shows some rows at a time. */
export function addTable(properties: Partial<TableProps>, content = ''): TableElement {
  const main = document.createElement('main');
  main.innerHTML = `<zq-table style="height: 300px; width: 600px" data-zq-binding-provider="none">${content}</zq-table>`;
  document.body.append(main);
  const table = main.firstElementChild as TableElement;
  // The given properties come last, so that a test can replace the columns.
  Object.assign(table, { columns: COLUMNS, ...properties });
  return table;
}

export async function showTable(properties: Partial<TableProps>, content?: string): Promise<TableElement> {
  const table = addTable(properties, content);
  await whenReady();
  return table;
}

export const getScroller = (table: Element) => table.querySelector<HTMLElement>('.zq-table-scroller')!;

export const getRows = (table: Element) => [
  ...table.querySelectorAll<HTMLTableRowElement>('.zq-table-body-row'),
];

export const getTexts = (table: Element, column = 0) =>
  getRows(table).map((row) => row.querySelectorAll('.zq-table-data-cell')[column].textContent?.trim());

export const getHeader = (table: Element, column: number) =>
  table.querySelectorAll<HTMLElement>('.zq-table-column-header-cell')[column];

/** The keys of the selected rows. */
export const getSelected = (table: TableElement) => [
  ...KeySetUtils.toArray(table.selected?.row ?? new KeySetImpl()),
];
