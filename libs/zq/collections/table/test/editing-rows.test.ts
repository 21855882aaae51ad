/*
 * Edits and adds rows of a table with real keys and clicks, and checks where the focus goes, what
 * the page is told and what becomes of typed text. The show function binds a table over four
 * machines and returns it with their observable array, through which tests change records during
 * an edit. The page takes part through the events before an edit starts, before it ends and before
 * a row is added: it refuses by preventDefault, or hands accept a promise that the table waits
 * for. Where a test needs the time before such an answer, it types with userEvent directly and
 * waits for readiness only after answering.
 */
import ko from 'knockout';
import { expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { Context } from 'zqs/zqcontext';
import 'zqs/zqdatetimepicker';
import 'zqs/zqinputnumber';
import 'zqs/zqinputtext';
import { Message } from 'zqs/zqmessaging';
import type { TableProps } from 'zqs/zqtable';
import 'zqs/zqvalidationgroup';
import { holdAnswers as holdRows } from '../../../data/test/held-answers';
import { bind, whenReady } from '../../../test/page';
import {
  getRows,
  getTexts,
  listen,
  type Machine,
  makeMachines,
  type TableElement,
  toProvider,
} from './table-page';

/**
 * The name cell has an input only in edit mode, so finding one in a body row tells that the row is
 * being edited. The new row gets one field per column, with the column key as its id.
 */
const CONTENT = `
  <template slot="name" data-zq-as="cell">
    <zq-bind-if test="[[cell.mode === 'edit']]"><input></zq-bind-if>
    <zq-bind-text value="[[cell.data]]"></zq-bind-text>
  </template>
  <template slot="addRowCellTemplate" data-zq-as="cell"><zq-input-text :id="[[cell.columnKey]]"></zq-input-text></template>`;

const COLUMNS = [
  { id: 'name', field: 'name', template: 'name' },
  { id: 'load', field: 'load' },
];

async function show(
  properties: Partial<TableProps>,
  content = CONTENT,
): Promise<[TableElement, ko.ObservableArray<Machine>]> {
  const rows = ko.observableArray(makeMachines(4));
  // Turns a property into an attribute bound to a value of the same name: editMode becomes
  // edit-mode="[[editMode]]".
  const names = Object.keys(properties).map(
    (name) => `${name.replace(/[A-Z]/g, (c) => `-${c}`)}="[[${name}]]"`,
  );
  // The given properties are spread last, so a test can replace data or columns; the returned list
  // is then no longer what the table shows. Values that are no table properties, such as
  // validators, can be reached from the templates this way.
  const main = await bind(
    `<zq-table style="height: 300px; width: 600px" data="[[data]]" columns="[[columns]]" ${names.join(' ')}>${content}</zq-table>`,
    { data: new ArrayDataProvider(rows, { keyAttributes: 'id' }), columns: COLUMNS, ...properties },
  );
  return [main.querySelector('zq-table') as TableElement, rows];
}

/**
 * Gives the first input of the body rows, or null. The row for new records has another class and
 * is not searched.
 */
const getInput = (table: Element) => table.querySelector<HTMLInputElement>('.zq-table-body-row input');

async function press(keys: string): Promise<void> {
  await userEvent.keyboard(keys);
  await whenReady();
}

/** Has the page decide about rows only when what this gives is called. */
function holdAnswers(table: TableElement): (() => void)[] {
  const answers: (() => void)[] = [];
  // Handing accept a pending promise keeps the table waiting. The functions are stored in the
  // order of the events, so answers[0] settles the first one.
  const wait = (event: Event) =>
    (event as CustomEvent).detail.accept(new Promise<void>((resolve) => answers.push(resolve)));
  for (const type of ['zqBeforeRowEdit', 'zqBeforeRowAddEnd']) table.addEventListener(type, wait);
  return answers;
}

it('edits one row after the other, and shows changes of it only afterwards', async () => {
  const rowEditable = ({ key }: { key: unknown }) => (key === 2 ? 'off' : 'on');
  const [table, rows] = await show({ editMode: 'rowEdit', rowEditable: rowEditable as never });
  const end = listen(table, 'zqBeforeRowEditEnd');
  await userEvent.dblClick(getRows(table)[1]);
  await whenReady();
  const input = getInput(table);
  expect([document.activeElement, table.editRow]).toEqual([input, { rowKey: 1, rowIndex: 1 }]);
  await userEvent.keyboard('abc');
  // The edited record is replaced and a row is put above it, so key 1 moves from index 1 to 2. Its
  // load shows the new 9 at once, while the field keeps the focus and "abc". New column objects
  // must not rebuild the field either.
  rows.splice(1, 1, { id: 1, name: 'Lathe', load: 9 });
  rows.unshift(...makeMachines(1, 50));
  table.columns = COLUMNS.map((column) => ({ ...column, headerText: `One of ${rows().length}` }));
  await whenReady();
  expect([document.activeElement, input?.value, getTexts(table, 1)[2]]).toEqual([input, 'abc', '9']);
  await press('{Enter}');
  expect(end).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ cancelEdit: false, rowContext: expect.objectContaining({ rowKey: 1 }) }),
  );
  // The name cell held the field until now, so the new name appears only after the edit has ended.
  expect(getTexts(table)[2]).toBe('Lathe');
  // A row that can't be edited is passed over.
  expect([table.editRow?.rowKey, document.activeElement]).toEqual([3, getInput(table)]);
  await press('{Escape}');
  expect([table.editRow?.rowKey, getInput(table)]).toEqual([null, null]);
  expect(document.activeElement?.localName).toBe('table');
  // Because of the row added on top, key 3 is at index 4.
  expect(table.querySelector('.zq-focus-highlight')).toBe(getRows(table)[4]);
});

it('hands the page what was entered into the record of a row beside the news of it', async () => {
  // The field writes into cell.row, the record that belongs to the edit, and not into the list of
  // the page.
  const content = `<template slot="name" data-zq-as="cell">
      <zq-bind-if test="[[cell.mode === 'edit']]"><zq-input-text value="{{cell.row.name}}"></zq-input-text></zq-bind-if>
    </template>`;
  const [table, rows] = await show({ editMode: 'rowEdit' }, content);
  const handed: unknown[] = [];
  // Refusing keeps the row in edit mode, so the same edit can be ended three times. The record is
  // copied at that moment, since later typing may still change it.
  table.addEventListener('zqBeforeRowEditEnd', (event) => {
    event.preventDefault();
    handed.push({ ...(event.detail.rowContext.data as Machine) });
  });
  await userEvent.dblClick(getRows(table)[0]);
  await whenReady();
  await press('Lathe');
  rows.splice(0, 1, { id: 0, name: 'Press 0', load: 9 });
  await press('{Enter}');
  // The page has refused it, and reads its list again.
  rows(makeMachines(4));
  await press('{Enter}');
  // Now the fields are made anew.
  table.refresh();
  await whenReady();
  getInput(table)?.select();
  await press('Saw');
  rows.splice(0, 1, { id: 0, name: 'Press 0', load: 5 });
  await press('{Enter}');
  // The typed name wins over the name in the list, while the load follows the list: 9 from the
  // replaced record, 0 after the list was read again, and 5 after the last replacement.
  expect(handed).toEqual([
    { id: 0, name: 'Lathe', load: 9 },
    { id: 0, name: 'Lathe', load: 0 },
    { id: 0, name: 'Saw', load: 5 },
  ]);
});

it('edits a record that leads back to itself', async () => {
  const [table, rows] = await show({ editMode: 'rowEdit' });
  const machine: Machine & { line?: unknown } = { id: 0, name: 'Lathe' };
  // The record holds a line whose lead is the record itself. Copying it through JSON would throw,
  // and plain recursion would not end.
  machine.line = { lead: machine };
  rows.splice(0, 1, machine);
  await whenReady();
  await userEvent.dblClick(getRows(table)[0]);
  await whenReady();
  expect([table.editRow?.rowKey, document.activeElement]).toEqual([0, getInput(table)]);
});

it('edits the row that the page has wanted before there were any, and never another one', async () => {
  const data = new ArrayDataProvider(makeMachines(90), { keyAttributes: 'id' });
  // Index 1 contradicts key 70 on purpose: the key has to decide. The request is made while data
  // is null and must outlast the arrival of the rows.
  const [table] = await show({ data: null, editMode: 'rowEdit', editRow: { rowKey: 70, rowIndex: 1 } });
  table.data = data;
  await whenReady();
  expect(getInput(table)?.closest('tr')?.cells[0].textContent).toContain('Press 70');
  table.data = new ArrayDataProvider(makeMachines(9), { keyAttributes: 'id' });
  // The list now has nine rows, so key 50 is not among them. There is a row at index 1, but it
  // must not be edited in its place.
  table.editRow = { rowKey: 50, rowIndex: 1 };
  await whenReady();
  expect(getInput(table)).toBeNull();
});

it('edits a record that the page has just added, also where a server is slow', async () => {
  // The callbacks read the variable when they are called, so the first rows come at once, and
  // fetches after the reassignment wait for the new promise.
  const rows = ko.observableArray(makeMachines(4));
  let answered = Promise.resolve();
  const data = holdRows(
    toProvider(rows),
    () => answered,
    () => answered,
  );
  const [table] = await show({ data, editMode: 'rowEdit' });
  let answer = () => {};
  answered = new Promise((resolve) => {
    answer = resolve;
  });
  // The promise has to be pending before the row is added, or its fetch would be answered right
  // away. The edit is then requested by key alone, for a row the table can't have yet; the index 0
  // is filled in by the table.
  rows.unshift({ id: 9, name: 'Lathe' });
  table.editRow = { rowKey: 9 };
  await new Promise(requestAnimationFrame);
  answer();
  await whenReady();
  expect([getInput(table)?.closest('tr'), table.editRow]).toEqual([
    getRows(table)[0],
    { rowKey: 9, rowIndex: 0 },
  ]);
});

it('lets the page refuse the start and the end of an edit, also later', async () => {
  const [table] = await show({ editMode: 'rowEdit' });
  let isRefused = true;
  // The flag is read when the event comes, so the same listener first refuses and later agrees.
  // Its answer is a promise, which makes the refusal arrive after the event is over.
  const decide = (event: Event) =>
    (event as CustomEvent).detail.accept(isRefused ? Promise.reject(new Error('no')) : Promise.resolve());
  table.addEventListener('zqBeforeRowEdit', decide);
  // An edit that the page itself requests is asked about as well, and can be refused like one that
  // a user starts.
  table.editRow = { rowKey: 0 };
  await whenReady();
  expect(getInput(table)).toBeNull();
  table.removeEventListener('zqBeforeRowEdit', decide);
  await userEvent.dblClick(getRows(table)[0]);
  await whenReady();
  table.addEventListener('zqBeforeRowEditEnd', decide);
  await press('{F2}');
  // After the refused end, the field must still exist and have the focus.
  expect([document.activeElement, getInput(table)]).toEqual([getInput(table), expect.any(HTMLInputElement)]);
  isRefused = false;
  await press('{F2}');
  expect(getInput(table)).toBeNull();
});

it('keeps users at a field that refuses what they enter, until they give up or the page ends the edit', async () => {
  // A plain input stands before the number field, so a table that merely went back to the first
  // control of the row would be noticed.
  const content = `<template slot="load" data-zq-as="cell">
      <zq-bind-if test="[[cell.mode === 'edit']]"><input><zq-input-number min="0" value="{{cell.row.load}}"></zq-input-number></zq-bind-if>
    </template>`;
  const columns = [{ id: 'load', field: 'load', template: 'load' }];
  const [table] = await show({ editMode: 'rowEdit', columns }, content);
  const end = listen(table, 'zqBeforeRowEditEnd');
  const getNumber = () => table.querySelector<HTMLInputElement>('zq-input-number input');
  const enter = async () => {
    await userEvent.dblClick(getRows(table)[0]);
    await whenReady();
    getNumber()?.select();
    await userEvent.keyboard('-5');
  };
  await enter();
  // Enter, F2 and a double click on another row are all held back by -5, which is below the
  // minimum of 0. The page isn't even asked, so the count stays at 0.
  for (const leave of [
    () => press('{Enter}'),
    () => press('{F2}'),
    () => userEvent.dblClick(getRows(table)[2]),
  ]) {
    await leave();
    await whenReady();
    const field = getNumber();
    expect([field?.value, document.activeElement === field, end.mock.calls.length]).toEqual(['-5', true, 0]);
  }
  // The first one closes the note at the field.
  await press('{Escape}{Escape}');
  // Giving up is also announced to the page, which makes the first call.
  expect([getNumber(), end.mock.calls.length]).toEqual([null, 1]);
  await enter();
  // The page isn't held back by the wrong value: setting editRow to null ends the edit, and this
  // is the second call.
  table.editRow = null;
  await whenReady();
  expect([getNumber(), end.mock.calls.length]).toEqual([null, 2]);
});

it('leaves keys to the other controls of the table while a row is edited', async () => {
  const content = `${CONTENT}<template slot="load"><input class="note"></template>
    <template slot="search"><input class="search"></template>`;
  const columns = [COLUMNS[0], { id: 'load', template: 'load', headerTemplate: 'search' }];
  const [table] = await show({ editMode: 'rowEdit', addRowDisplay: 'top', columns }, content);
  const ends = { edit: listen(table, 'zqBeforeRowEditEnd'), add: listen(table, 'zqBeforeRowAddEnd') };
  await userEvent.dblClick(getRows(table)[0].cells[0]);
  await whenReady();
  const input = getInput(table);
  // The controls lie in another body row, in a header and in the new row. Enter and Escape pressed
  // there must leave the edited row open, with the very same input.
  for (const control of ['tr:last-child .note', '.search', '.zq-table-add-row input']) {
    await userEvent.click(table.querySelector(control) as Element);
    await press('a{Enter}');
    // The second time, the new row has given the focus back to the table.
    await press('b{Escape}{Escape}');
    expect([control, getInput(table), ends.edit.mock.calls.length]).toEqual([control, input, 0]);
  }
  // One call comes from Enter in the new row, the other from leaving it by Escape.
  expect(ends.add).toHaveBeenCalledTimes(2);
  await userEvent.click(input as Element);
  // With this one, an input method ends a word.
  input?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', isComposing: true, bubbles: true }));
  await press('{Escape}');
  // Only Escape has ended the edit. Enter with isComposing belongs to the input method and must
  // not count.
  expect(ends.edit).toHaveBeenCalledOnce();
});

it.each([
  ['an edited row', 'zqBeforeRowEditEnd', '.zq-table-body-row'],
  ['a new row', 'zqBeforeRowAddEnd', '.zq-table-add-row'],
])('presses buttons and links of %s by Enter, and breaks the lines of its texts', async (_, type, row) => {
  const controls = '<button>Cancel</button><a href="#lathes">Lathes</a><textarea></textarea>';
  const content = `<template slot="name" data-zq-as="cell">
      <zq-bind-if test="[[cell.mode === 'edit']]">${controls}</zq-bind-if>
    </template>
    <template slot="addRowCellTemplate">${controls}</template>`;
  const [table] = await show({ editMode: 'rowEdit', addRowDisplay: 'top' }, content);
  const end = listen(table, type);
  const pressed: string[] = [];
  // Enter on a button or a link arrives here as a click. Preventing the default keeps the link
  // from changing the address of the test page.
  table.addEventListener('click', (event) => {
    event.preventDefault();
    pressed.push((event.target as Element).localName);
  });
  table.editRow = { rowKey: 0 };
  await whenReady();
  const text = table.querySelector<HTMLTextAreaElement>(`${row} textarea`)!;
  for (const control of ['button', 'a', 'textarea']) {
    table.querySelector<HTMLElement>(`${row} ${control}`)?.focus();
    await press('{Enter}');
  }
  // In the textarea, Enter gives a line break and no click, and none of the three presses ends the
  // row.
  expect([pressed, text.value, end.mock.calls.length]).toEqual([['button', 'a'], '\n', 0]);
  // As Enter alone is taken by the textarea, Control and Enter together end the row from there.
  await press('{Control>}{Enter}{/Control}');
  expect(end).toHaveBeenCalledOnce();
});

it.each([
  ['an edited row', 'zqBeforeRowEditEnd', '.zq-table-body-row'],
  ['a new row', 'zqBeforeRowAddEnd', '.zq-table-add-row'],
])('takes the date by Enter that people have typed beside an open calendar in %s', async (_, type, row) => {
  const size = [innerWidth, innerHeight] as const;
  // The viewport belongs to the whole page, so its size is put back for the tests that follow,
  // also when this one fails.
  onTestFinished(() => page.viewport(...size));
  // On a phone, the calendar has the keys.
  await page.viewport(1000, 800);
  const field = '<zq-input-date></zq-input-date>';
  const content = `<template slot="name">${field}</template><template slot="addRowCellTemplate">${field}</template>`;
  const [table] = await show({ editMode: 'rowEdit', addRowDisplay: 'top' }, content);
  const end = listen(table, type);
  table.editRow = { rowKey: 0 };
  await whenReady();
  await userEvent.click(table.querySelector(`${row} input`)!);
  // The click has put the focus in the field. One Enter has to do for both the date and the row,
  // although the calendar is open.
  await press('3/4/2027{Enter}');
  expect(end).toHaveBeenCalledOnce();
});

it('adds rows from the one at the top', async () => {
  const [table] = await show({ addRowDisplay: 'top' });
  const getNew = () => table.querySelectorAll<HTMLInputElement>('zq-input-text input');
  expect([...table.querySelectorAll('zq-input-text')].map(({ id }) => id)).toEqual(['name', 'load']);
  // The listener is used once, so the first attempt is refused and the next one is left to the
  // listener added below.
  const end = vi.fn((event: Event) => event.preventDefault());
  table.addEventListener('zqBeforeRowAddEnd', end, { once: true });
  getNew()[0].focus();
  await userEvent.keyboard('Lathe');
  await press('{Enter}');
  // A refusal leaves the new row as it was: the text stays, and so does the focus.
  expect([end.mock.calls.length, getNew()[0].value, document.activeElement]).toEqual([
    1,
    'Lathe',
    getNew()[0],
  ]);
  // While the page thinks about it, nobody can change what was entered.
  let answer!: () => void;
  const decide = (event: Event) =>
    (event as CustomEvent).detail.accept(
      new Promise<void>((resolve) => {
        answer = resolve;
      }),
    );
  table.addEventListener('zqBeforeRowAddEnd', decide, { once: true });
  // Waiting for readiness here would miss the state in question, as the answer is given only
  // further down. Until then the row is inert and shows a skeleton, but still holds the text.
  await userEvent.keyboard('{Enter}');
  const waiting = table.querySelector<HTMLElement>('.zq-table-add-row:has(.zq-table-skeleton)');
  expect([waiting?.inert, getNew()[0].value]).toEqual([true, 'Lathe']);
  answer();
  await whenReady();
  // Once accepted, the row is emptied for the next record, with the focus in its first field.
  expect([getNew()[0].value, document.activeElement]).toEqual(['', getNew()[0]]);
  await press('{Escape}');
  expect(document.activeElement?.localName).toBe('table');
});

it('leaves people at the next new row when the page makes the last one the current row', async () => {
  const [table, rows] = await show({ addRowDisplay: 'top' });
  const getNew = () => [...table.querySelectorAll<HTMLInputElement>('zq-input-text input')];
  getNew()[0].focus();
  await press('Lathe{Enter}');
  // The word is split around the change of the current row: "Sa" before and "w" after it. If the
  // focus followed the current row, the first field would not end up with "Saw".
  await userEvent.keyboard('Sa');
  rows.push({ id: 9, name: 'Lathe' });
  table.currentRow = { rowKey: 9 };
  await whenReady();
  await userEvent.keyboard('w{Tab}5');
  expect(getNew().map(({ value }) => value)).toEqual(['Saw', '5']);
});

it('adds no row while a field shows an error', async () => {
  const content = `<template slot="addRowCellTemplate">
      <zq-validation-group><zq-input-number min="0"></zq-input-number></zq-validation-group>
    </template>`;
  const [table] = await show({ addRowDisplay: 'top' }, content);
  const end = listen(table, 'zqBeforeRowAddEnd');
  const [field] = table.querySelectorAll<HTMLInputElement>('zq-input-number input');
  field.focus();
  await userEvent.keyboard('-5');
  await press('{Enter}');
  // The value -5 is below the minimum, so the page is not asked, and the field keeps both value
  // and focus.
  expect([field.value, document.activeElement === field, end.mock.calls.length]).toEqual(['-5', true, 0]);
  // Selecting everything first makes 7 replace the old value instead of being added to it.
  await userEvent.keyboard('{ControlOrMeta>}a{/ControlOrMeta}7');
  await press('{Enter}');
  expect(end).toHaveBeenCalledOnce();
});

it('adds a row once a server has checked what was entered, and adds none that it refuses', async () => {
  // Until a validation runs, this does nothing; each run puts the function that settles it here.
  // It must therefore be called only after Enter has started the check: true lets the value pass,
  // false makes the validator throw.
  let answer = (_isFree: boolean) => {};
  const validate = async () => {
    if (await new Promise((resolve) => (answer = resolve))) return;
    throw new Error('There is one of that name');
  };
  const content = `<template slot="addRowCellTemplate">
      <zq-input-text async-validators="[[validators]]"></zq-input-text>
    </template>`;
  const [table] = await show({ addRowDisplay: 'top', validators: [{ validate }] } as object, content);
  const [field] = table.querySelectorAll('zq-input-text');
  // Returns the value at the time of the event, so the results list what would have been added:
  // "free", but not "taken".
  const end = vi.fn(() => field.value);
  table.addEventListener('zqBeforeRowAddEnd', end);
  field.querySelector('input')?.focus();
  await userEvent.keyboard('taken{Enter}');
  answer(false);
  await whenReady();
  expect([end.mock.calls.length, field.contains(document.activeElement)]).toEqual([0, true]);
  await userEvent.keyboard('{ControlOrMeta>}a{/ControlOrMeta}free{Enter}');
  answer(true);
  await whenReady();
  expect(end.mock.results.map(({ value }) => value)).toEqual(['free']);
});

it.each([
  ['an edited row', 'zqBeforeRowEditEnd', '.zq-table-body-row'],
  ['a new row', 'zqBeforeRowAddEnd', '.zq-table-add-row'],
])('leaves people where they have gone when a server or the page refuses %s', async (_, type, row) => {
  let answer = (_isFree: boolean) => {};
  const validate = async () => {
    if (await new Promise((resolve) => (answer = resolve))) return;
    throw new Error('There is one of that name');
  };
  const field = '<zq-input-text async-validators="[[validators]]"></zq-input-text>';
  const content = `<template slot="name" data-zq-as="cell">
      <zq-bind-if test="[[cell.mode === 'edit']]">${field}</zq-bind-if>
    </template>
    <template slot="addRowCellTemplate">${field}</template>`;
  const properties = { editMode: 'rowEdit', addRowDisplay: 'top', validators: [{ validate }] } as object;
  const [table] = await show(properties, content);
  const end = vi.fn((event: Event) => event.preventDefault());
  table.addEventListener(type, end);
  // One input lies directly in the body, the other in a dialog marked as internal, like a popup of
  // a control. The focus must not be taken from either.
  const fields = '<input><div role="dialog" data-zq-internal><input aria-label="in a calendar"></div>';
  document.body.insertAdjacentHTML('beforeend', fields);
  const notes = [...document.querySelectorAll<HTMLInputElement>('body > input, [role=dialog] > input')];
  await userEvent.dblClick(getRows(table)[0]);
  await whenReady();
  // In the first round the validator refuses, so the page is not asked. In the second it agrees
  // and the page refuses, which is the one call expected. "no" is typed before the answer and "te"
  // after it, so "note" appears only if the focus has stayed.
  for (const note of notes) {
    await userEvent.click(table.querySelector(`${row} input`) as Element);
    await userEvent.keyboard('a{Enter}');
    await userEvent.click(note);
    await userEvent.keyboard('no');
    // First the server refuses, then the page.
    answer(note !== notes[0]);
    await whenReady();
    await userEvent.keyboard('te');
  }
  expect([...notes.map(({ value }) => value), end.mock.calls.length]).toEqual(['note', 'note', 1]);
});

it('leads to what is missing in a new row, once the page has the fields say so', async () => {
  const content = `<template slot="addRowCellTemplate"><zq-input-text required="true"></zq-input-text></template>`;
  const [table] = await show({ addRowDisplay: 'top' }, content);
  const fields = table.querySelectorAll('zq-input-text');
  table.addEventListener('zqBeforeRowAddEnd', (event) => {
    event.preventDefault();
    for (const field of fields) field.showMessages();
  });
  fields[0].querySelector('input')?.focus();
  // The empty required fields show no error yet, so the page is asked. It refuses and has them
  // show their messages, after which they count as wrong.
  await press('{Enter}');
  // This fills the first field only. The next Enter has to lead to the second one, which is still
  // empty.
  await press('a{Enter}');
  expect(fields[1].contains(document.activeElement)).toBe(true);
});

it.each([
  ['an edited row', 'zqBeforeRowEditEnd', ''],
  ['a new row', 'zqBeforeRowAddEnd', 'addRowCellTemplate'],
])('asks the page again after it has refused %s, whatever it says of a field', async (_, type, slot) => {
  const content = `<template slot="${slot || 'load'}"><zq-input-number></zq-input-number></template>`;
  // For an edited row, both columns use the template named load; for a new row they have none, and
  // the fields come from addRowCellTemplate.
  const columns = ['name', 'load'].map((id) => ({ id, field: id, template: slot ? undefined : 'load' }));
  const [table] = await show({ editMode: 'rowEdit', addRowDisplay: 'top', columns }, content);
  // Beside the field, whose width is the browser's.
  if (!slot) await userEvent.dblClick(getRows(table)[0], { position: { x: 3, y: 3 } });
  await whenReady();
  const [from, to] = table.querySelectorAll('zq-input-number');
  // An empty field counts as 0. With 9 and 5 the page puts a message on the first field and
  // refuses, while the focus stays in the second, where Enter was pressed.
  const end = vi.fn((event: Event) => {
    if ((from.value ?? 0) <= (to.value ?? 0)) return;
    from.messagesCustom = [new Message('From is after To', '', 'error')];
    event.preventDefault();
  });
  table.addEventListener(type, end);
  from.querySelector('input')?.focus();
  await press('9{Tab}5{Enter}');
  expect([end.mock.calls.length, from.valid, to.contains(document.activeElement)]).toEqual([
    1,
    'invalidShown',
    true,
  ]);
  // The message set by the page is still on the first field, but it must not hold back the next
  // Enter as an error of the field itself would. Otherwise the page could never withdraw it.
  await press('5{Enter}');
  expect(end).toHaveBeenCalledTimes(2);
});

it.each([
  ['the next row', 'zqBeforeRowEditEnd', '{Enter}', '.zq-table-body-row'],
  // People press Enter again when nothing seems to happen.
  ['one more new row', 'zqBeforeRowAddEnd', '{Enter}{Enter}', '.zq-table-add-row'],
])('keeps what people type for %s while the page still saves', async (_, type, enter, row) => {
  const content = `<template slot="text" data-zq-as="cell">
      <zq-bind-if test="[[cell.mode === 'edit']]"><input></zq-bind-if>
    </template>
    <template slot="addRowCellTemplate"><input></template>`;
  const columns = ['name', 'load'].map((id) => ({ id, template: 'text' }));
  const [table] = await show({ editMode: 'rowEdit', addRowDisplay: 'top', columns }, content);
  const getTyped = () =>
    [...table.querySelectorAll<HTMLInputElement>(`${row} input`)].map(({ value }) => value);
  let answer = () => {};
  const save = vi.fn((event: Event) =>
    (event as CustomEvent).detail.accept(
      new Promise<void>((resolve) => {
        answer = resolve;
      }),
    ),
  );
  table.addEventListener(type, save);
  await userEvent.dblClick(getRows(table)[0]);
  await whenReady();
  table.querySelector<HTMLInputElement>(`${row} input`)?.focus();
  // What follows Enter is typed while the save is pending: "x" is selected and replaced by "fivw",
  // Backspace makes it "fiv", and "e" completes "five". Tab then leads to the second field, which
  // gets 7.
  await userEvent.keyboard(`four${enter}x{ControlOrMeta>}a{/ControlOrMeta}fivw{Backspace}e{Tab}7`);
  await vi.waitFor(() => expect(save).toHaveBeenCalledOnce());
  answer();
  await whenReady();
  await userEvent.keyboard('-more');
  // "-more" lands behind the 7, so the focus is where the keys had led before the answer. The
  // single call shows that a second Enter during the save adds no further row.
  expect([getTyped(), save.mock.calls.length]).toEqual([['five', '7-more'], 1]);
  // Who has gone elsewhere meanwhile stays there.
  const other = document.createElement('input');
  document.body.append(other);
  await userEvent.keyboard('{Enter}');
  await vi.waitFor(() => expect(save).toHaveBeenCalledTimes(2));
  // The focus leaves the table before the save is answered, so going on to the next row must not
  // fetch it back.
  await userEvent.click(other);
  answer();
  await whenReady();
  expect(document.activeElement).toBe(other);
});

it('lets people go on to other rows while the page still decides', async () => {
  const [table] = await show({ editMode: 'rowEdit', addRowDisplay: 'top' });
  const answers = holdAnswers(table);
  await userEvent.click(table.querySelector('.zq-table-add-row input') as Element);
  await userEvent.keyboard('a{Enter}');
  await userEvent.click(getRows(table)[1]);
  await userEvent.keyboard('{F2}{ArrowDown}');
  // The two waiting answers are for the new row and for the start of the edit by F2. The arrow key
  // has moved on from row 1 to row 2 without either.
  expect([answers.length, table.currentRow?.rowIndex]).toEqual([2, 2]);
  for (const answer of answers) answer();
  await whenReady();
});

it('goes on to the next row after a page that has asked in a dialog', async () => {
  const [table] = await show({ editMode: 'rowEdit' });
  const dialog = document.createElement('dialog');
  dialog.innerHTML = '<button>Save</button>';
  document.body.append(dialog);
  // The click on the button bubbles up to the dialog and settles the promise that the table waits
  // for.
  const answered = new Promise<void>((resolve) => dialog.addEventListener('click', () => resolve()));
  table.addEventListener('zqBeforeRowEditEnd', ({ detail }) => {
    dialog.show();
    detail.accept(answered);
  });
  await userEvent.dblClick(getRows(table)[0]);
  await whenReady();
  await userEvent.keyboard('{Enter}');
  await userEvent.click(dialog.firstElementChild as Element);
  await whenReady();
  // The click has moved the focus into the dialog, but that one was opened by the page to decide
  // about this edit. Unlike after a move of the user's own, the next row still gets the focus.
  expect([table.editRow?.rowKey, document.activeElement]).toEqual([1, getInput(table)]);
});

it('writes what people type for a control that takes no text into no other one', async () => {
  const content = `<template slot="name" data-zq-as="cell">
      <zq-bind-if test="[[cell.mode === 'edit']]"><input type="checkbox"></zq-bind-if>
    </template>`;
  const [table] = await show({ editMode: 'rowEdit' }, content);
  const search = document.createElement('input');
  document.body.prepend(search);
  const answers = holdAnswers(table);
  search.focus();
  // Tab leads from the search field into the table, F2 asks for the edit, and "x" comes while the
  // answer is held. The checkbox can't take it, and it must not end up in the text field that had
  // the focus before.
  await userEvent.keyboard('{Tab}{F2}x');
  answers[0]();
  await whenReady();
  expect([search.value, document.activeElement]).toEqual(['', getInput(table)]);
});

it('edits no row that the page has thought better of before it came', async () => {
  const [table] = await show({ editMode: 'rowEdit' });
  table.data = new ArrayDataProvider(makeMachines(400), { keyAttributes: 'id' });
  await whenReady();
  for (const rowKey of [2, 300]) {
    for (const editRow of [null, { rowKey: 1 }]) {
      // Nothing is awaited between the two assignments, so the first request is replaced before
      // its row can open. Key 2 is near the top and key 300 far down the list.
      table.editRow = { rowKey };
      table.editRow = editRow;
      await whenReady();
      expect(table.editRow?.rowKey ?? null).toBe(editRow?.rowKey ?? null);
      // Keys equal places in this list, so key 1 is expected at index 1, and -1 means that no row
      // has an input.
      expect(getRows(table).findIndex((row) => row.querySelector('input'))).toBe(editRow ? 1 : -1);
    }
  }
});

it('lets Tab go on from a clicked control to the others of its row, and then out', async () => {
  const content = `<template slot="name" data-zq-as="cell"><input></template>
    <template slot="load" data-zq-as="cell"><zq-input-text></zq-input-text><button>Save</button></template>`;
  const columns = ['name', 'load'].map((id) => ({ id, field: id, template: id }));
  const [table] = await show({ columns }, content);
  const next = document.createElement('button');
  document.body.append(next);
  const controls = [...getRows(table)[1].querySelectorAll<HTMLElement>('input, button')];
  // The three controls of the row have places 0 to 2, the button behind the table has 3, and
  // anything else gives -1.
  const readPlace = () => [...controls, next].indexOf(document.activeElement as HTMLElement);
  await userEvent.click(controls[0]);
  const places: number[] = [];
  for (const keys of ['x{Tab}', 'y{Tab}', '{Shift>}{Tab}{/Shift}', '{Tab}', '{Tab}']) {
    await press(keys);
    places.push(readPlace());
  }
  // Starting at 0, Tab leads to 1 and 2, Shift and Tab back to 1, and two more Tabs to 2 and then
  // out to 3.
  expect(places).toEqual([1, 2, 1, 2, 3]);
  // From there, it is one step to the table.
  await press('{Shift>}{Tab}{/Shift}');
  expect(document.activeElement?.localName).toBe('table');
  next.remove();
});

it('lets Tab out of a row while another one still makes its controls anew', async () => {
  const [table, rows] = await show({}, '<template slot="name"><input></template>');
  const [, input, next] = getRows(table).map((row) => row.querySelector('input') as HTMLElement);
  await userEvent.click(input);
  const busyContext = Context.getContext(next).getBusyContext();
  // The pending state keeps the controls of row 2 from counting as ready after its record is
  // replaced below.
  const resolve = busyContext.addBusyState({ description: 'making a control' });
  rows.splice(2, 1, { id: 2, name: 'Lathe' });
  // The old input has to be gone before Tab is pressed, or the test would not meet the row while
  // it is being rebuilt.
  await expect.poll(() => next.isConnected).toBe(false);
  await userEvent.keyboard('{Tab}');
  expect(table.contains(document.activeElement)).toBe(false);
  // Released only after the check, as whatever waits for this context would otherwise keep
  // waiting.
  resolve();
});

it('leads the keyboard into the controls of a cell, and keeps them out of the tab order else', async () => {
  const [table] = await show({ addRowDisplay: 'top' });
  // The input is added by hand, without a template, so the table has to find it in the cell by
  // itself.
  const input = getRows(table)[0].cells[1].appendChild(document.createElement('input'));
  table.querySelector('table')?.focus();
  await press('{F2}');
  expect(document.activeElement).toBe(input);
  await press('{Escape}');
  // Back at the table, the input has tabIndex -1: F2 reaches it, but Tab passes it by.
  expect([document.activeElement?.localName, input.tabIndex]).toEqual(['table', -1]);
});
