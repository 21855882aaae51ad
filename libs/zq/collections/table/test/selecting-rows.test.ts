/*
 * Checks which rows and columns are selected after clicks, touches and settings by the page, and
 * what remains of that when the data changes. The page can set a selection as ranges of indexes or
 * as key sets, and the table offers both views of the same state through selection and selected.
 * Ranges may reach rows that are not loaded yet, so the tests scroll, insert rows or swap the data
 * before they compare keys. Further tests cover touch handles, roles for screen readers, a
 * required selection and copied text.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { KeySetImpl } from 'zqs/zqkeyset';
import { whenReady } from '../../../test/page';
import {
  COLUMNS,
  getHeader,
  getRows,
  getScroller,
  getSelected,
  listen,
  type Machine,
  makeMachines,
  showTable,
  toProvider,
  whenScrolled,
} from './table-page';

/**
 * Both ends belong to the range. It has indexes alone, so the table has to find the records for
 * them.
 */
const toRange = (start: number, end: number) => ({ startIndex: { row: start }, endIndex: { row: end } });

it('keeps the records selected that ranges have stood for, wherever they go', async () => {
  const rows = ko.observableArray(makeMachines(40));
  const table = await showTable({
    data: toProvider(rows),
    selectionMode: { row: 'multiple' },
    selection: [toRange(1, 2), toRange(24, 26)],
  });
  expect(getSelected(table)).toEqual([1, 2, 24]);
  rows.unshift(...makeMachines(1, 90));
  await whenReady();
  expect(getSelected(table)).toEqual([1, 2, 24]);
  // Scrolling to the end brings the remaining rows. The second range began at record 24, which is
  // kept, but its end at index 26 had no record before the insertion; by now that index holds
  // record 25, so 26 is not selected.
  getScroller(table).scrollTop = 9999;
  await whenScrolled();
  expect(getSelected(table)).toEqual([1, 2, 24, 25]);
  // With record 90 in front, index 2 is record 1, and the indexes 39 and 40 are the records 38 and
  // 39; what lies beyond the last row is ignored. The click follows at once, so the ranges must be
  // resolved in the order from before it. Afterwards three ranges stand for the same records.
  table.selection = [toRange(2, 2), toRange(39, 100)];
  getHeader(table, 1).click();
  await whenReady();
  expect(getSelected(table)).toEqual([1, 38, 39]);
  expect(table.selection).toHaveLength(3);
  const change = listen(table, 'selectionChanged');
  table.refresh();
  await whenReady();
  expect(change).not.toHaveBeenCalled();
  // An empty inverted list excludes nothing, so everything is selected, while null stands for an
  // empty selection.
  table.selection = Object.assign([], { inverted: true });
  expect(table.selected?.row?.isAddAll()).toBe(true);
  Object.assign(table, { selection: null });
  expect(table.selected?.row).toEqual(new KeySetImpl());
});

it('selects another row when a refresh no longer brings the one that had to be selected', async () => {
  const data = toProvider(makeMachines(4));
  const table = await showTable({
    data,
    selectionMode: { row: 'single' },
    selectionRequired: true,
    selected: { row: new KeySetImpl([2]) },
  });
  expect([...(table.selection ?? [])]).toMatchObject([toRange(2, 2)]);
  const others = toProvider(makeMachines(2));
  // Both ways of fetching are redirected, since either one could otherwise still deliver record 2.
  // The event then makes the table read again.
  vi.spyOn(data, 'fetchFirst').mockImplementation((parameters) => others.fetchFirst(parameters));
  vi.spyOn(data, 'fetchByKeys').mockImplementation((parameters) => others.fetchByKeys(parameters));
  data.dispatchEvent(new Event('refresh'));
  await whenReady();
  expect([getSelected(table), table.firstSelectedRow?.key]).toEqual([[0], 0]);
});

it('selects the first row that comes after all have gone, where one has to be selected', async () => {
  const rows = ko.observableArray(makeMachines(3));
  const selectionMode = { row: 'single' } as const;
  const table = await showTable({ data: toProvider(rows), selectionMode, selectionRequired: true });
  rows([]);
  await whenReady();
  // With no rows the requirement cannot be met. It is not dropped, though: the first of the next
  // rows, key 50, is selected without any action by the user.
  expect([getSelected(table), table.firstSelectedRow]).toEqual([[], { key: null, data: null }]);
  rows(makeMachines(3, 50));
  await whenReady();
  expect([getSelected(table), table.firstSelectedRow?.key]).toEqual([[50], 50]);
});

it('lets fingers make a selection longer at both ends, and screen readers go through the rows there', async () => {
  // Set before the table exists, so that it sees a device with touch from the start.
  vi.spyOn(navigator, 'maxTouchPoints', 'get').mockReturnValue(5);
  const table = await showTable({ data: toProvider(makeMachines(6)), selectionMode: { row: 'multiple' } });
  const [, , cell] = getRows(table)[2].cells;
  // A touchend ahead of the click makes it look like one from a finger.
  cell.dispatchEvent(new TouchEvent('touchend', { bubbles: true }));
  cell.click();
  await whenReady();
  // Finds the handle anew on each call, then moves it to the middle of the given row. Starting
  // from row 2, the bottom handle extends the selection to 4 and the top handle to 1.
  const drag = async (edge: string, row: number) => {
    const handle = table.querySelector(`.zq-table-touch-handle-${edge}`)!;
    const { left, top, height } = getRows(table)[row].getBoundingClientRect();
    const tell = (type: string, clientX: number, clientY: number) =>
      handle.dispatchEvent(
        new PointerEvent(type, {
          bubbles: true,
          isPrimary: true,
          pointerId: 1,
          buttons: 1,
          clientX,
          clientY,
        }),
      );
    // A made-up pointer id belongs to no active pointer, and the real method would throw for it.
    vi.spyOn(handle, 'setPointerCapture').mockReturnValue();
    tell('pointerdown', 0, 0);
    tell('pointermove', left + 70, top + height / 2);
    tell('pointerup', left + 70, top + height / 2);
    await whenReady();
  };
  await drag('bottom', 4);
  await drag('top', 1);
  expect(getSelected(table)).toEqual([1, 2, 3, 4]);
  expect(table.querySelector('table')?.role).toBe('grid');
  expect(getRows(table).map(({ ariaSelected }) => ariaSelected)).toEqual([
    'false',
    ...Array(4).fill('true'),
    'false',
  ]);
  // A selection set by the page takes the handles away at once, without waiting.
  table.selected = { row: new KeySetImpl([0]) };
  expect(table.querySelector('.zq-table-touch-handle-top')).toBeNull();
  const getRowHeader = () => getRows(table)[3].querySelector('[role="rowheader"]')?.textContent;
  expect(getRowHeader()).toBe('Press 3');
  table.accessibility = { rowHeader: 'load' };
  await whenReady();
  // The cell that names the row changes from the name to the load, which is 1 for this machine.
  expect(getRowHeader()).toBe('1');
});

it('selects all columns between two clicks with Shift', async () => {
  const table = await showTable({
    data: toProvider(makeMachines(3)),
    columns: [...COLUMNS, { id: 'number', field: 'id', headerText: 'Number' }],
    selectionMode: { column: 'multiple' },
  });
  // The first click has no earlier one to extend from, so it selects its own column and becomes
  // the start for the second. The load column is selected without being clicked.
  for (const column of [0, 2])
    await userEvent.click(getHeader(table, column), { modifiers: ['Shift'], position: { x: 5, y: 5 } });
  expect(table.selected?.column).toEqual(new KeySetImpl(['name', 'load', 'number']));
});

it('selects and shows what the page has set before there were rows, and nothing of that in other data', async () => {
  const rows = ko.observableArray<Machine>([]);
  const table = await showTable({ data: toProvider(rows), selectionMode: { row: 'multiple' } });
  // Set while the table is empty, and therefore kept until rows come. Of the second range nothing
  // applies, as there will be 70 rows.
  table.selection = [toRange(3, 5), toRange(90, 200)];
  table.scrollPosition = { rowKey: 40 };
  await whenReady();
  rows(makeMachines(70));
  await whenScrolled();
  expect([getSelected(table), table.scrollPosition?.rowKey]).toEqual([[3, 4, 5], 40]);
  table.data = toProvider(makeMachines(120, 100));
  await whenReady();
  // Row 110 lies within 90 to 200, the range that never met a row. It must not come to life in the
  // other data.
  table.scrollPosition = { rowIndex: 110 };
  await whenScrolled();
  expect(table.querySelectorAll('.zq-table-body-row.zq-selected')).toHaveLength(0);
  // Data and selection set in one call belong together, so this selection applies to the new rows:
  // the indexes 1 and 2 are the keys 301 and 302.
  table.setProperties({ data: toProvider(makeMachines(90, 300)), selection: [toRange(1, 2)] });
  await whenReady();
  expect(getSelected(table)).toEqual([301, 302]);
});

it('takes a click on the label of a meter for one on its row', async () => {
  const renderer = () => {
    const label = document.createElement('label');
    // A label inside which a meter stands counts as the label of that meter, as it would for an
    // input. A meter takes no entry, however, so the click has to select the row and cause exactly
    // one action.
    label.append('Load', document.createElement('meter'));
    return label;
  };
  const table = await showTable({
    columns: [{ id: 'load', renderer }],
    data: toProvider(makeMachines(2)),
    selectionMode: { row: 'single' },
  });
  const action = listen(table, 'zqRowAction');
  await userEvent.click(table.querySelector('label')!, { position: { x: 3, y: 5 } });
  expect(getSelected(table)).toEqual([0]);
  expect(action).toHaveBeenCalledOnce();
});

it('leaves its boxes out of the text that people copy', async () => {
  const table = await showTable({ data: toProvider(makeMachines(2)), selectionMode: { row: 'multiple' } });
  const cells = table.querySelectorAll('.zq-table-data-cell');
  // With two columns, the cell at 3 is the load of the second row, so the browser's selection
  // spans both rows completely.
  getSelection()?.setBaseAndExtent(cells[0], 0, cells[3], 1);
  // Each would add a line here, and a column in a spreadsheet, where the first row has none.
  expect(String(getSelection())).toMatch(/^Press 0\n\t?0\nPress 1\n\t?7$/);
});
