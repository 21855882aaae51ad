/*
 * Drives a table in a real browser as people and pages do, and checks what it then shows, selects,
 * announces and fetches. A test puts a table over an array, often an observable one, so that
 * pushing or removing records reaches the table as a change. Then it clicks, presses keys or sets
 * properties, mostly waits with whenReady or whenScrolled, and reads the result from the page.
 * Without such a wait the reading may come before the table has rendered. Failures are played by
 * spies, which are taken back where a repeat is to succeed.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { Announcer } from 'zqs/zqannouncer';
import { Config } from 'zqs/zqconfig';
import type { FetchListIterable } from 'zqs/zqdataprovider';
import { DomUtils } from 'zqs/zqdomutils';
import { AllKeySetImpl, KeySetImpl } from 'zqs/zqkeyset';
import { PagingDataProviderView } from 'zqs/zqpagingdataproviderview';
import { holdAnswers } from '../../../data/test/held-answers';
import { setPreference, whenReady } from '../../../test/page';
import {
  addTable,
  COLUMNS,
  catchErrors,
  getHeader,
  getRows,
  getScroller,
  getSelected,
  getTexts,
  listen,
  type Machine,
  makeMachines,
  showTable,
  toProvider,
  whenScrolled,
} from './table-page';

const isSorted = (header: Element) => header.classList.contains('zq-table-sorted');

/**
 * Waits after each key, so that the next one meets a table at rest. A string such as
 * '{Shift>}{ArrowDown}{/Shift}' counts as one step, with no wait while Shift is held.
 */
async function press(...keys: string[]): Promise<void> {
  for (const key of keys) {
    await userEvent.keyboard(key);
    await whenReady();
  }
}

it('sorts by a header, and keeps the order on other pages, after changes and until another sort', async () => {
  const rows = ko.observableArray(makeMachines(6));
  const pages = new PagingDataProviderView(toProvider(rows));
  await pages.setPage(0, { pageSize: 4 });
  const table = await showTable({ data: pages });
  const sort = listen(table, 'zqSort');
  getHeader(table, 1).click();
  await whenReady();
  expect(sort).toHaveBeenCalledExactlyOnceWith({ header: 'load', direction: 'ascending' });
  // The loads are 0, 7, 4, 1, 8, 5. Sorted as a whole they are 0, 1, 4, 5, 7, 8, cut into pages of
  // four; sorting only the first page would give 0, 1, 4, 7.
  expect(getTexts(table, 1)).toEqual(['0', '1', '4', '5']);
  await pages.setPage(1);
  await whenReady();
  expect(getTexts(table, 1)).toEqual(['7', '8']);
  rows.push({ id: 9, name: 'new', load: 6 });
  await whenReady();
  expect(getTexts(table, 1)).toEqual(['6', '7', '8']);
  getHeader(table, 1).click();
  await whenReady();
  // The second click turns the order round and leads back to the first page: 8, 7, 6, 5, with 4,
  // 1, 0 behind it.
  expect(getTexts(table, 1)).toEqual(['8', '7', '6', '5']);
});

it('takes a sort back that fails, and repeats it when asked to', async () => {
  const error = catchErrors();
  const data = toProvider(makeMachines(5));
  const table = await showTable({ data });
  // Only this one provider fails, and only from here on, after the table has read its five rows.
  const fetch = vi.spyOn(data, 'fetchFirst').mockImplementation(() => {
    throw new Error('down');
  });
  getHeader(table, 1).click();
  await whenReady();
  expect(error).toHaveBeenCalledOnce();
  expect(getTexts(table)).toHaveLength(5);
  expect(table.querySelector('.zq-table-sorted')).toBeNull();
  fetch.mockRestore();
  table.querySelector<HTMLElement>('.zq-failure-notice')?.click();
  await whenReady();
  expect(getTexts(table, 1)).toEqual(['0', '1', '4', '7', '8']);
  expect(getHeader(table, 1)).toHaveClass('zq-table-sorted');
});

it('shows none of the rows that come to data which could not be read', async () => {
  catchErrors();
  const rows = ko.observableArray(makeMachines(5));
  const data = toProvider(rows);
  const fetch = vi.spyOn(data, 'fetchFirst').mockImplementation(() => {
    throw new Error('down');
  });
  const table = await showTable({ data });
  rows.push({ id: 9, name: 'new' });
  await whenReady();
  // The pushed row alone would look like the whole data, though five others couldn't be read.
  expect(getRows(table)).toHaveLength(0);
  fetch.mockRestore();
  table.querySelector<HTMLElement>('.zq-failure-notice')?.click();
  await whenReady();
  expect(getRows(table)).toHaveLength(6);
});

it('shows all rows, however long they take to be rendered', async () => {
  const renderer = ({ row }: { row: Machine }) => {
    // Holds up the browser for 60 ms a row, so eight rows take at least 480 ms, far more than a
    // frame.
    for (const end = performance.now() + 60; performance.now() < end; );
    return row.name;
  };
  const table = await showTable({
    data: toProvider(makeMachines(8)),
    columns: [{ renderer: renderer as never }],
  });
  expect(getRows(table)).toHaveLength(8);
});

it('never waits for data that the page has replaced', async () => {
  const silent = toProvider(makeMachines(3));
  // The iterator's next() never settles, so a table that still waited for this data would never be
  // ready.
  vi.spyOn(silent, 'fetchFirst').mockReturnValue({
    [Symbol.asyncIterator]: () => ({ next: () => new Promise(() => {}) }),
  } as FetchListIterable<unknown, Machine>);
  const table = await showTable({ data: toProvider(makeMachines(2)) });
  table.data = silent;
  // Gives the table a frame to begin with the silent data, before these are replaced.
  await new Promise(requestAnimationFrame);
  table.data = toProvider(makeMachines(2, 5));
  await whenReady();
  expect(getTexts(table)).toEqual(['Press 5', 'Press 6']);
  // Of this one, more rows were still to come.
  table.data = toProvider(makeMachines(100));
  await whenReady();
  table.data = null;
  await whenReady();
  expect([getRows(table).length, table.textContent]).toEqual([0, expect.stringContaining('Nothing to show')]);
  table.translations = { msgNoData: 'Rien' };
  await whenReady();
  expect(table.textContent).toContain('Rien');
});

it('comes to rest where the page scrolls it each time when it is ready', async () => {
  const table = addTable({});
  let count = 0;
  table.addEventListener('zqReady', () => {
    // Each time the table is ready it is asked to scroll again. The limit of 20 ends a loop that
    // could otherwise go on for ever, and a count below it shows that the table stopped by itself.
    if (++count < 20) table.scrollPosition = { rowIndex: 3 };
  });
  table.data = toProvider(makeMachines(20));
  await whenReady();
  expect(count).toBeLessThan(20);
  expect(table.scrollPosition).toMatchObject({ rowKey: 3 });
});

it('selects rows by clicks, keys and boxes', async () => {
  const table = await showTable({ data: toProvider(makeMachines(6)), selectionMode: { row: 'multiple' } });
  // An event made by hand carries the modifier keys, and its handlers have run when dispatchEvent
  // returns, so the selection is read without a wait.
  const click = (row: number, modifiers: MouseEventInit = {}) =>
    getRows(table)[row].cells[1].dispatchEvent(new MouseEvent('click', { bubbles: true, ...modifiers }));
  const box = (row: number) => getRows(table)[row].querySelector<HTMLInputElement>('input')!;
  await userEvent.click(getRows(table)[1].cells[1]);
  expect(getSelected(table)).toEqual([1]);
  expect(table.firstSelectedRow).toEqual({ key: 1, data: makeMachines(6)[1] });
  click(3, { shiftKey: true });
  expect(getSelected(table)).toEqual([1, 2, 3]);
  click(5, { ctrlKey: true, metaKey: true });
  expect(getSelected(table)).toEqual([1, 2, 3, 5]);
  // The row with the key 0 is a row like any other.
  box(0).click();
  await whenReady();
  // The keys come in the order in which they were added, so 0 is last.
  expect(getSelected(table)).toEqual([1, 2, 3, 5, 0]);
  expect(getRows(table)[0]).toHaveClass('zq-selected');
  table.querySelector('table')?.focus();
  // Home makes row 0 the start, and the range from there replaces what was selected.
  await press('{Home}', '{Shift>}{ArrowDown}{/Shift}');
  expect(getSelected(table)).toEqual([0, 1]);
  table.querySelector<HTMLInputElement>('.zq-table-header-selector input')?.click();
  await whenReady();
  // Selecting all gives a set that stands for all keys, not a list of the six.
  expect(table.selected?.row).toBeInstanceOf(AllKeySetImpl);
  expect(box(4).checked).toBe(true);
});

it('keeps something selected where the page wants that, whatever the user and the data do', async () => {
  const rows = ko.observableArray(makeMachines(4));
  const table = await showTable({
    data: toProvider(rows),
    selectionMode: { row: 'multiple' },
    selectionRequired: true,
    selected: { row: new KeySetImpl([2, 77]) },
  });
  expect(getSelected(table)).toEqual([2]);
  const box = getRows(table)[2].querySelector<HTMLInputElement>('input')!;
  box.click();
  await whenReady();
  // The box has to be ticked again as well, since the browser unticks it on the click by itself.
  expect([getSelected(table), box.checked]).toEqual([[2], true]);
  rows.splice(2, 1);
  await whenReady();
  // With row 2 gone nothing would be selected, so the first row takes its place.
  expect(getSelected(table)).toEqual([0]);
});

it('leads the keyboard through rows and headers, as far as the page lets it', async () => {
  const table = await showTable({ data: toProvider(makeMachines(40)) });
  const action = listen(table, 'zqRowAction');
  const getActive = () => table.querySelector('.zq-table-active')?.textContent;
  table.querySelector('table')?.focus();
  await press('{ArrowDown}', '{ArrowDown}', '{Enter}');
  expect(table.currentRow).toEqual({ rowKey: 2, rowIndex: 2 });
  expect(action).toHaveBeenCalledExactlyOnceWith({ context: expect.objectContaining({ key: 2 }) });
  await press('{End}');
  // End leads to the last row read so far, the 25th of 40.
  expect(getActive()).toContain('Press 24');
  await press('{Home}', '{ArrowUp}', '{ArrowRight}', '{Enter}');
  expect([getActive(), getTexts(table, 1)[0]]).toEqual(['Load', '0']);
  table.addEventListener('zqBeforeCurrentRow', (event) => event.preventDefault());
  await press('{ArrowDown}', '{ArrowDown}');
  // The first key comes back from the headers to row 0, the second would move on to another row
  // and is refused.
  expect(getActive()).toContain('Press 0');
  table.data = toProvider([]);
  await whenReady();
  await press('{ArrowDown}', '{ArrowUp}');
  expect(getActive()).toBe('Machine');
});

it('makes a row the current one again that people click after the page has named another one', async () => {
  const rows = ko.observableArray(makeMachines(4));
  const table = await showTable({ data: toProvider(rows) });
  const change = listen(table, 'zqBeforeCurrentRow');
  const getActive = () => table.querySelector('.zq-table-active')?.textContent;
  await userEvent.click(getRows(table)[1]);
  table.setProperty('currentRow', null);
  await userEvent.click(getRows(table)[1]);
  // The page's own change tells no event, so two clicks make two, the second on the same row.
  expect([table.currentRow?.rowKey, change.mock.calls.length]).toEqual([1, 2]);
  // A new record that is still to come.
  rows.push({ id: 9, name: 'Lathe' });
  table.currentRow = { rowKey: 9 };
  await whenReady();
  // The key was named before the table had rendered its row, and takes effect once it has.
  expect(getActive()).toContain('Lathe');
  await userEvent.click(getRows(table)[1]);
  expect([table.currentRow?.rowKey, change.mock.calls.length]).toEqual([1, 3]);
});

it('tells people who see nothing what is in a row, and what they have done', async () => {
  const table = await showTable({ data: toProvider(makeMachines(40)), selectionMode: { row: 'multiple' } });
  const element = table.querySelector('table')!;
  // Its texts are gone after a second, which a busy machine may need for a key.
  const announce = vi.spyOn(Announcer.prototype, 'announce');
  const getSpoken = () => announce.mock.lastCall?.[0];
  // The second id in aria-labelledby leads to the text for the active row or header.
  const getName = () => document.getElementById(element.getAttribute('aria-labelledby')!.split(' ')[1]);
  element.focus();
  expect(getName()?.textContent).toBe('Press 0, Load 0');
  await press('{ArrowDown}', '{Shift>}{ArrowDown}{/Shift}');
  // Row 2 has the load 2 * 7 % 10 = 4. Its state stands between the first column and the other.
  expect(getSpoken()).toBe('Press 2, Selected, Load 4');
  await press('{ControlOrMeta>}a{/ControlOrMeta}');
  expect([getSpoken(), table.selected?.row?.isAddAll()]).toEqual(['Selected', true]);
  await press('{Home}', '{ArrowUp}', '{Enter}');
  expect(getName()?.textContent).toBe('Machine, Sorted in ascending order');
});

it('tells what fields in a row hold, and which boxes are ticked', async () => {
  const renderer = () => {
    const fields = document.createElement('div');
    // Input values, the state of boxes and the chosen option are to be read out; the password and
    // what is in the hidden paragraph are not.
    fields.innerHTML = `<input value="5 kg"> <input type="checkbox" checked>
      <label><input type="checkbox"> Urgent</label> <select><option>Red<option selected>Blue</select>
      <input type="password" value="secret"> <p style="display: none">Hidden <input value="Hidden"></p>`;
    return fields;
  };
  const columns = [COLUMNS[0], { headerText: 'Order', renderer }];
  const table = await showTable({ data: toProvider(makeMachines(1)), columns });
  const element = table.querySelector('table')!;
  element.focus();
  const [, state] = element.getAttribute('aria-labelledby')!.split(' ');
  expect(document.getElementById(state)?.textContent).toBe(
    'Press 0, Order 5 kg Selected Not selected Urgent Blue',
  );
});

it('tells where people touch how many rows there are, and which column sorts them', async () => {
  vi.spyOn(DomUtils, 'isTouchSupported').mockReturnValue(true);
  const table = await showTable({ data: toProvider(makeMachines(60)) });
  const element = table.querySelector('table')!;
  // More are still to come.
  expect(element.ariaRowCount).toBe('-1');
  // -1 is what ARIA has for an unknown total. Reading all 60 rows makes it known.
  table.scrollPolicy = 'loadAll';
  await userEvent.click(getHeader(table, 0));
  await whenReady();
  // With that of the headers.
  expect(element.ariaRowCount).toBe('61');
  expect([0, 1].map((i) => getHeader(table, i).ariaSort)).toEqual(['ascending', 'none']);
});

it('goes to the right row, however high those before it are', async () => {
  // Every third row wraps to many lines in a column of 120 pixels, so the place of row 200 can't
  // be worked out from one common row height.
  const rows = makeMachines(300).map((row) => (row.id % 3 ? row : { ...row, name: 'Press '.repeat(30) }));
  const table = await showTable({
    data: toProvider(rows),
    columns: [{ ...COLUMNS[0], width: 120 }],
    scrollPosition: { rowKey: 200 },
  });
  const getDistance = () =>
    getRows(table)[200].getBoundingClientRect().top -
    table.querySelector('thead')!.getBoundingClientRect().bottom;
  // The row may still move while the heights above it become known, so this polls, and then checks
  // again that it has stayed.
  await expect.poll(() => Math.abs(getDistance())).toBeLessThan(1);
  await whenReady();
  expect(Math.abs(getDistance())).toBeLessThan(1);
});

it('goes to a row that is still to be fetched, and stays there when rows change', async () => {
  const rows = ko.observableArray(makeMachines(300));
  const data = toProvider(rows);
  const table = await showTable({ data, scrollPosition: { rowKey: 200, offsetY: 5 } });
  const getTop = () => {
    const edge = table.querySelector('thead')!.getBoundingClientRect().bottom;
    // The first row that reaches more than a pixel below the headers, and how far its top is
    // hidden behind them. For offsetY 5 that is 'Press 200' and 5.
    const row = getRows(table).find((each) => each.getBoundingClientRect().bottom > edge + 1);
    return [row?.cells[0].textContent, Math.round(edge - (row?.getBoundingClientRect().top ?? 0))];
  };
  await whenScrolled();
  expect(getTop()).toEqual(['Press 200', 5]);
  expect(table.scrollPosition).toMatchObject({ rowKey: 200, rowIndex: 200, columnKey: 'name' });
  // Row 200 moves from index 200 to 190, but has to stay at the same place in sight.
  rows.splice(0, 10);
  await whenScrolled();
  data.dispatchEvent(new Event('refresh'));
  await whenScrolled();
  expect(getTop()).toEqual(['Press 200', 5]);
  // The old key is still there, but the page wants to go elsewhere.
  table.scrollPosition = { ...table.scrollPosition, y: 0 };
  await whenScrolled();
  expect([getScroller(table).scrollTop, getTop()[0]]).toEqual([0, 'Press 10']);
});

it('keeps rows in sight that the page wants there, and none hidden behind them', async () => {
  const rowSticky = ({ key }: { key: unknown }) => (key === 0 ? 'on' : 'off');
  const table = await showTable({
    data: toProvider(makeMachines(60)),
    rowSticky: rowSticky as never,
    scrollPosition: { rowKey: 20 },
  });
  await whenScrolled();
  const [stuck] = getRows(table);
  expect(stuck).toHaveClass('zq-table-stuck-row');
  table.querySelector('table')?.focus();
  await press('{ArrowUp}');
  const active = table.querySelector('.zq-table-active')!;
  // The stuck row covers the top of the scroller, so a row reached by key has to end up below it.
  // One pixel is allowed for rounding.
  expect(active.getBoundingClientRect().top).toBeGreaterThanOrEqual(stuck.getBoundingClientRect().bottom - 1);
  table.scrollPosition = { rowKey: 15 };
  await whenReady();
  // The place to scroll to is counted from below the stuck row, where offsetY is 0.
  expect(getRows(table)[15].getBoundingClientRect().top).toBeCloseTo(stuck.getBoundingClientRect().bottom, 0);
  expect(table.scrollPosition).toMatchObject({ rowKey: 15, offsetY: 0 });
  await press('{Home}');
  await whenScrolled();
  expect(getScroller(table).scrollTop).toBe(0);
  expect(stuck).not.toHaveClass('zq-table-stuck-row');
});

it('says which module the templates of a page need', async () => {
  const error = catchErrors();
  const loading = vi.spyOn(Config, '__getTemplateEngine').mockRejectedValue(new Error('No module'));
  const template = '<template slot="cellTemplate"><p>Text</p></template>';
  const table = await showTable({ data: toProvider(makeMachines(2)) }, template);
  // A second try while the module still can't be loaded must not report the error again.
  table.refresh();
  await whenReady();
  expect(error).toHaveBeenCalledExactlyOnceWith(expect.stringContaining('zqs/zqbindings'), expect.any(Error));
  expect(getRows(table)[0]).not.toHaveTextContent('Text');
  // It may only have been out of reach.
  loading.mockRestore();
  table.refresh();
  await whenReady();
  expect(getRows(table)[0]).toHaveTextContent('Text');
});

it('shows a row anew, or only a cell that could not be rendered', async () => {
  const error = catchErrors();
  const records = makeMachines(2);
  const renderer = vi.fn(({ row }: { row: Machine }) => {
    if (row.id === 1) throw new Error('broken');
    return `<b>${row.name}</b>`;
  });
  const table = await showTable({
    data: toProvider(records),
    columns: [{ renderer: renderer as never }, ...COLUMNS],
  });
  expect(error).toHaveBeenCalledOnce();
  // The string from the renderer is shown as text, not as markup. The cell that throws stays
  // empty, and the rest of its row is there.
  expect([getTexts(table), getTexts(table, 1)]).toEqual([
    ['<b>Press 0</b>', ''],
    ['Press 0', 'Press 1'],
  ]);
  // The array isn't observable, so the table learns of the new name only through refreshRow.
  records[0].name = 'Lathe';
  await expect(table.refreshRow(0)).resolves.toBe(true);
  expect(getTexts(table, 1)).toEqual(['Lathe', 'Press 1']);
  await expect(table.refreshRow(2)).rejects.toThrow('Invalid row index');
});

it('tells templates and renderers the present place of a row, whatever has gone before it', async () => {
  const rows = ko.observableArray(makeMachines(3));
  const asked: (() => number)[] = [];
  const renderer = ({ cellContext }: { cellContext: { status: { rowIndex: number } } }) => {
    // Keeps a way to ask later rather than the number, which may have changed by then.
    asked.push(() => cellContext.status.rowIndex);
  };
  const columns = [
    { id: 'name', template: 'name' },
    { id: 'load', renderer },
  ] as never;
  const template = `<template slot="name">
    <b on-click="[[({ target }) => target.append($current.index)]]"></b>
  </template>`;
  const table = await showTable({ data: toProvider(rows), columns }, template);
  rows.shift();
  await whenReady();
  for (const cell of table.querySelectorAll('b')) cell.click();
  expect(getTexts(table)).toEqual(['0', '1']);
  // The first entry belongs to the row that was removed. The other two began at 1 and 2 and now
  // have to answer 0 and 1.
  expect(asked.slice(1).map((ask) => ask())).toEqual([0, 1]);
});

it('fits its columns to rows that come after their headers, also for people who want less motion', async () => {
  const columns = [COLUMNS[0], { ...COLUMNS[1], headerText: 'How much of what it can do it does now' }];
  const getWidth = async () => {
    // Resolves in a task after the next frame's callbacks, so the headers have a frame to
    // themselves before the rows come.
    const answer = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
    const rows = makeMachines(3).map((machine) => ({ ...machine, name: `${machine.name} in hall 2, south` }));
    const table = await showTable({ columns, data: holdAnswers(toProvider(rows), answer) });
    return getHeader(table, 0).offsetWidth;
  };
  const width = await getWidth();
  await setPreference('prefers-reduced-motion', 'reduce');
  expect(await getWidth()).toBe(width);
});

it('keeps its rows while it moves in the page', async () => {
  const data = toProvider(makeMachines(200));
  const table = await showTable({ data });
  getScroller(table).scrollTop = 300;
  await whenScrolled();
  const fetch = vi.spyOn(data, 'fetchFirst');
  const [row] = getRows(table);
  const other = document.createElement('section');
  document.body.append(other);
  other.append(table);
  await whenScrolled();
  expect([fetch.mock.calls.length, getRows(table)[0], getScroller(table).scrollTop]).toEqual([0, row, 300]);
  // What the page has changed right before isn't lost.
  table.columns = [COLUMNS[1]];
  table.remove();
  // Lets microtasks run while the table is out of the page, before it comes back.
  await Promise.resolve();
  other.append(table);
  await whenReady();
  expect(getHeader(table, 0).textContent).toBe('Load');
});

it('keeps the current row through a sort that takes it far down, and says why it can not sort', async () => {
  const columns = [...COLUMNS, { id: 'id', field: 'id', headerText: 'Number' }];
  const table = await showTable({ data: toProvider(makeMachines(60)), columns });
  await userEvent.click(getRows(table)[3]);
  // A refusal comes back as a text, and null means that the sort was taken.
  expect(table._doSortHelper('id', 'ascending')).toBe('Sort is not enabled for given header.');
  expect(table._doSortHelper('lost', 'ascending')).toBe('Invalid header.');
  expect(table._doSortHelper('load', 'descending')).toBeNull();
  await whenReady();
  // Row 3 has the load 1. 48 of the 60 rows have a higher one, so it lands behind those, beyond
  // the rows that are read at first.
  expect(getTexts(table)).not.toContain('Press 3');
  expect(table.currentRow).toMatchObject({ rowKey: 3 });
  expect(table._doSortHelper('load', 'descending')).toBe('Column is already sorted in descending order.');
});

it('is still sorted when it comes back to the page, until it gets other data', async () => {
  const table = await showTable({ data: toProvider(makeMachines(5)) });
  getHeader(table, 1).click();
  await whenReady();
  const parent = table.parentElement!;
  table.remove();
  await whenReady();
  parent.append(table);
  await whenReady();
  // The second row tells whether the table is sorted: 1 with the sort, 7 without. The first has 0
  // either way.
  expect([getTexts(table, 1)[1], getHeader(table, 1)]).toEqual(['1', expect.toSatisfy(isSorted)]);
  table.data = toProvider(makeMachines(5));
  await whenReady();
  expect([getTexts(table, 1)[1], isSorted(getHeader(table, 1))]).toEqual(['7', false]);
});

it.each([
  ['when', false],
  // Safari is late.
  ['before', true],
])('begins with its first row %s the focus takes a long table further', async (_, isLate) => {
  const main = document.createElement('main');
  main.style.cssText = 'height: 300px; overflow: auto';
  // The paragraph pushes the table below what the box of 300 pixels shows at first, so the focus
  // has to scroll to it.
  main.innerHTML = '<p style="height: 900px"></p>';
  const table = addTable({
    data: toProvider(makeMachines(200)),
    scrollPolicy: 'loadAll',
    scrollPolicyOptions: { scroller: main },
  });
  // Without the height that addTable gives, the table is as long as its rows, and main does the
  // scrolling.
  table.style.height = '';
  main.append(table);
  document.body.append(main);
  await whenReady();
  table.querySelector('table')?.focus({ preventScroll: isLate });
  // The late scrolling comes in one task, and the table has until the next one to answer it.
  await new Promise((resolve) => {
    setTimeout(() => {
      if (isLate) main.scrollTop = 3000;
      setTimeout(resolve);
    });
  });
  const active = table.querySelector('.zq-table-active')!;
  expect(active.textContent).toContain('Press 0');
  expect(active.getBoundingClientRect().top).toBeGreaterThan(main.getBoundingClientRect().top);
  expect(active.getBoundingClientRect().bottom).toBeLessThan(main.getBoundingClientRect().bottom);
});
