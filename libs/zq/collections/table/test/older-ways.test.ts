/*
 * Covers the ways of using the table that differ from the element with a data provider: an
 * ArrayTableDataSource, the jQuery widget on a plain table, and the built-in context menu. With
 * the older source, order can change from both sides, by a click on a header or by a call on the
 * source, and the tests compare cells and header marks after each. The widget is made, asked and
 * destroyed through the same zqTable function, while its events arrive through jQuery.
 */
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTableDataSource } from 'zqs/zqarraytabledatasource';
import $ from 'zqs/zqjquery';
import { whenReady } from '../../../test/page';
import { COLUMNS, getHeader, getRows, getTexts, makeMachines, showTable } from './table-page';

/**
 * A widget takes its method calls as a name followed by arguments, as in zqTable('option',
 * 'contextMenu'). The same function called with an object creates the widget, hence the
 * intersection type at its use.
 */
type Call = (method: string, ...args: unknown[]) => unknown;

it('sorts an older source only when the user wants it, and shows the order that the source has', async () => {
  const source = new ArrayTableDataSource(makeMachines(5), { idAttribute: 'id' });
  // The spy lets calls through, so the source really sorts while the calls are counted.
  const sort = vi.spyOn(source, 'sort');
  const table = await showTable({ data: source as never });
  getHeader(table, 1).click();
  await whenReady();
  expect(getTexts(table, 1)).toEqual(['0', '1', '4', '7', '8']);
  // Load 5 appears between 4 and 7 while the count stays at 1: the new record gets its place
  // without the table asking for another sort.
  await source.add({ id: 9, name: 'new', load: 5 });
  await whenReady();
  expect([getTexts(table, 1), sort.mock.calls.length]).toEqual([['0', '1', '4', '5', '7', '8'], 1]);
  // This sort comes from the page and not from a click, yet header 0 has to show it. Descending
  // order puts "new" before "Press" because the comparison goes by character codes, where a small
  // n (110) is higher than a capital P (80).
  await source.sort({ key: 'name', direction: 'descending' });
  await whenReady();
  expect([getTexts(table)[0], getHeader(table, 0).classList.contains('zq-table-sorted')]).toEqual([
    'new',
    true,
  ]);
  // New content comes in the order given, and no header may still claim to be sorted.
  await source.reset(makeMachines(2));
  await whenReady();
  expect([getTexts(table), table.querySelector('.zq-table-sorted')]).toEqual([['Press 0', 'Press 1'], null]);
});

it('works on a plain table, which it gives back', async () => {
  document.body.innerHTML = '<main><table id="machines"></table></main>';
  const element = $('#machines') as unknown as JQuery & { zqTable: Call & ((options: object) => unknown) };
  const renderer = vi.fn(() => 'made');
  const data = new ArrayDataProvider(makeMachines(3), { keyAttributes: 'id' });
  element.zqTable({ data, columns: [...COLUMNS, { renderer }] });
  await whenReady();
  const sort = vi.fn((_event: unknown, _detail: unknown) => {});
  element.on('zqtablesort', sort);
  const container = document.querySelector('.zq-table')!;
  getHeader(container, 0).click();
  await whenReady();
  // jQuery hands the event over first and the details second, so index 1 holds the details. The
  // header is named by the id of its column, not by its text.
  expect(sort.mock.calls[0][1]).toEqual({ header: 'name', direction: 'ascending' });
  expect(getTexts(container, 2)).toEqual(['made', 'made', 'made']);
  // No menu was set in the options; the answer is derived from the id of the table element.
  expect(element.zqTable('option', 'contextMenu')).toBe('#machines_contextmenu');
  element.zqTable('destroy');
  // The plain table is back as the sole child of main and has no content. Attributes may remain on
  // it, which the pattern allows.
  expect(document.querySelector('main')?.innerHTML).toMatch(/^<table id="machines"[^<]*><.table>$/);
});

it('offers in its menu what the columns can do', async () => {
  const data = new ArrayDataProvider(makeMachines(3), { keyAttributes: 'id' });
  const table = await showTable({
    data,
    columns: [{ ...COLUMNS[0], resizable: 'enabled' }, { field: 'load' }],
  });
  // Opens the menu with a right click in the first row and returns the commands that are direct
  // children of the open menu. The tests rely on their order: the second one sets the width.
  const open = async (column: number) => {
    await userEvent.click(getRows(table)[0].cells[column], { button: 'right' });
    await whenReady();
    return [...document.querySelectorAll<HTMLElement>('.zq-menu-open > [data-zq-command]')];
  };
  const [, width] = await open(0);
  await userEvent.click(width);
  await whenReady();
  // The command leaves the focus in a field, so the keys go straight there. After Enter the column
  // is 250 pixels wide and the focus is back on the inner table, where the keyboard works again.
  await userEvent.keyboard('250{Enter}');
  await whenReady();
  expect([getHeader(table, 0).offsetWidth, document.activeElement?.localName]).toEqual([250, 'table']);
  const items = await open(1);
  // The load column does not declare that it can be resized, and both commands are disabled there,
  // not left out.
  expect(items.map((item) => (item as HTMLElement & { disabled?: boolean }).disabled)).toEqual([true, true]);
  await userEvent.keyboard('{Escape}');
  await whenReady();
});
