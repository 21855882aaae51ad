/*
 * Plays out in a real browser how cells of a data grid are edited: how an edit begins, what
 * becomes of the keys, when it ends and where the focus goes. Before each test a grid is shown
 * over the observable array rows, with a listener that acts as the page: it notes each end of an
 * edit in ends, refuses it while isRefusing is set, and otherwise writes the value back unless the
 * edit was cancelled. Tests with other fields put a new grid in the shared variable. That listener
 * does not hear such a grid, so they note its events themselves.
 */
import ko from 'knockout';
import { h, render } from 'preact';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { ArrayDataGridDataSource } from 'zqs/zqarraydatagriddatasource';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { Context } from 'zqs/zqcontext';
import type { DataGridProps } from 'zqs/zqdatagrid';
import 'zqs/zqdatetimepicker';
import 'zqs/zqinputnumber';
import 'zqs/zqinputtext';
import { Message } from 'zqs/zqmessaging';
import 'zqs/zqselectcombobox';
import { bind, setPreference, switchLocale, whenReady } from '../../../test/page';
import type { CellTemplateContext } from '../engine/contexts';
import {
  type GridElement,
  getBody,
  getCell,
  listen,
  makeRows,
  press,
  type Row,
  scrollTo,
  showGrid,
  toProvider,
} from './grid-page';

/**
 * Made anew before each test. Tests change it directly to stand for news that reaches the grid
 * from elsewhere.
 */
let rows: ko.ObservableArray<Row>;
/**
 * Some tests replace this by a grid of their own, so helpers read the variable when they run
 * instead of keeping the element.
 */
let grid: GridElement;
/** What the page was told at the ends of edits. */
let ends: { value: string; cancelEdit: boolean }[];
/**
 * While this is true, the listener prevents the end of every edit it hears of, including cancelled
 * ones.
 */
let isRefusing: boolean;

/**
 * The part of a cell's context that these tests read, for casts where the event detail or the
 * renderer has no closer type.
 */
interface CellContext {
  mode: string;
  data: unknown;
  indexes: { row: number; column: number };
}

/** A field while a cell is edited, else its text. */
function renderer({ mode, data }: Record<string, unknown>): unknown {
  if (mode !== 'edit') return String(data);
  // The field starts with the data as text but is not bound to it. What is typed gets into rows
  // only through the listener for zqBeforeEditEnd.
  const field = document.createElement('input');
  field.value = String(data);
  return field;
}

/** Shows a grid whose template has this field for the cell that is edited. */
async function showFields(field: string, properties?: Partial<DataGridProps>): Promise<void> {
  // The field's markup is put into the template as it stands, so bindings in it can use the name
  // cell. The two conditions are opposites, so a cell shows either the field or its text.
  const template = `<template slot="cellTemplate" data-zq-as="cell">
      <zq-bind-if test="[[cell.mode === 'edit']]">${field}</zq-bind-if>
      <zq-bind-if test="[[cell.mode !== 'edit']]"><zq-bind-text value="[[cell.item.data]]"></zq-bind-text></zq-bind-if>
    </template>`;
  // These records are separate from the shared rows, so changes to rows do not reach a grid that
  // is shown here.
  const data = new ArrayDataProvider(makeRows(60), { keyAttributes: 'id' }) as DataGridProps['data'];
  grid = await showGrid({ data, editMode: 'cellEdit', ...properties }, template);
}

beforeEach(async () => {
  rows = ko.observableArray(makeRows(60));
  ends = [];
  isRefusing = false;
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' }) as DataGridProps['data'];
  // Starts in navigation mode, so tests get into a field by F2 or a double click, or set the edit
  // mode first.
  grid = await showGrid({ data, cell: { renderer }, editMode: 'cellNavigation', scrollPolicy: 'scroll' });
  grid.addEventListener('zqBeforeEditEnd', (event) => {
    const { cell, cellContext, cancelEdit } = (event as CustomEvent).detail;
    const value = cell.querySelector('input')?.value;
    // Noted before the refusal is decided, so ends also counts the attempts that were refused. The
    // value is undefined for a cell without an input.
    ends.push({ value, cancelEdit });
    if (isRefusing) event.preventDefault();
    else if (!cancelEdit) {
      // The index is read when the edit ends, because the row may have moved since it began. The
      // record is replaced by a copy, as Knockout does not notice a change inside a plain object.
      // The value goes into name whichever column was edited.
      const { row } = (cellContext as CellContext).indexes;
      rows.splice(row, 1, { ...rows()[row], name: value });
    }
  });
});

it('goes in step by step, takes in what is typed, and out again', async () => {
  await userEvent.click(getCell(grid, 1, 1));
  // The x must have no effect in navigation mode. F2 then only changes the mode: the focus is on
  // the cell itself, and there is no field yet.
  await press('x{F2}');
  expect([grid.editMode, document.activeElement]).toEqual(['cellEdit', getCell(grid, 1, 1)]);
  // The first key replaces the text.
  await press('new{Enter}');
  expect([ends, rows()[1].name]).toEqual([[{ value: 'new', cancelEdit: false }], 'new']);
  expect([getCell(grid, 1, 1).textContent, document.activeElement]).toEqual(['new', getCell(grid, 2, 1)]);
  // What was prepared for one cell never shows in another one.
  await press('{F2}');
  expect(getCell(grid, 2, 1).querySelector('input')?.value).toBe('row 2');
  // F2 keeps the text and lets people write on at its end, so the cancelled value is "row 2!". As
  // cancelEdit is true, the listener leaves the record alone.
  await press('!{Escape}');
  expect([ends[1], getCell(grid, 2, 1).textContent]).toEqual([
    { value: 'row 2!', cancelEdit: true },
    'row 2',
  ]);
  await press('{Escape}');
  expect(grid.editMode).toBe('cellNavigation');
});

it('shows virtual nodes that are rendered into a cell again after its edit, and when its record changes', async () => {
  // Renders straight into the cell and returns nothing. Preact compares with what it last rendered
  // into the same parent, so a cell that was emptied without its knowledge could stay blank.
  const show = ({ data, parentElement }: Record<string, unknown>) =>
    render(h('b', null, String(data)), parentElement as Element);
  grid.cell = { renderer: show };
  await whenReady();
  await userEvent.click(getCell(grid, 1, 1));
  // The first F2 turns on the edit mode, the second begins the edit, and Escape cancels it, so the
  // cell is rendered as text, as a field's stand, and as text again.
  await press('{F2}{F2}{Escape}');
  expect(getCell(grid, 1, 1).textContent).toBe('row 1');
  rows.splice(1, 1, { ...rows()[1], name: 'new' });
  await whenReady();
  expect(getCell(grid, 1, 1).textContent).toBe('new');
});

it('has the field ready that the first key goes into', async () => {
  await showFields('<zq-input-text value="[[cell.item.data]]"></zq-input-text>');
  await userEvent.click(getCell(grid, 1, 1));
  // The arrow leads to column 2, where n begins the edit. The field must be there in time for e
  // and w to go into it as well.
  await press('{ArrowRight}new');
  expect(getCell(grid, 1, 2).querySelector('input')?.value).toBe('new');
});

/**
 * This field shows a label instead of its value: row 1 has 1.0 in column 2, for which the choices
 * below give the label One. The first key has to replace that label.
 */
const LABELLED = '<zq-combobox-one value="{{edited}}" options="[[choices]]"></zq-combobox-one>';

it.each([
  ['the value', '<zq-input-text value="{{edited}}"></zq-input-text>', false],
  ['the label', LABELLED, false],
  // When Safari tells of an entry, it has chosen already what that replaces.
  ['the label, before it hears of the entry,', LABELLED, true],
])('replaces by the first key also %s that a field gets when its edit begins', async (_, field, isLate) => {
  // Stops the first beforeinput event at the body on its way down, so that nothing below hears of
  // the first key. With once, the later keys pass.
  const skip = (event: Event) => event.stopPropagation();
  if (isLate) document.body.addEventListener('beforeinput', skip, { capture: true, once: true });
  const edited = ko.observable<unknown>();
  const choices = new ArrayDataProvider([{ value: '1.0', label: 'One' }], { keyAttributes: 'value' });
  // The field is bound to edited, which gets the cell's data only at this moment. Its text can
  // therefore arrive after the first key.
  const begin = ({ detail }: CustomEvent) => edited(detail.cellContext.data);
  const main = await bind(
    `<zq-data-grid data="[[grid.data]]" edit-mode="cellEdit" on-zq-before-edit="[[begin]]">
      <template slot="cellTemplate" data-zq-as="cell">
        <zq-bind-if test="[[cell.mode === 'edit']]">${field}</zq-bind-if>
        <zq-bind-if test="[[cell.mode !== 'edit']]">Text</zq-bind-if>
      </template>
    </zq-data-grid>`,
    { grid, edited, choices, begin },
  );
  // The markup took its data from the grid shown before each test. From here on the variable
  // stands for the new one.
  grid = main.querySelector('zq-data-grid') as GridElement;
  await userEvent.click(getCell(grid, 1, 2));
  // The word is split after its first key, so that a value that comes late would have its chance
  // to overwrite the n or to be put in front of it.
  await press('n');
  await press('ew');
  expect(getCell(grid, 1, 2).querySelector('input')?.value).toBe('new');
});

it('keeps a decimal sign that the keypad writes as the first key', async () => {
  await switchLocale('de');
  await showFields('<zq-input-number></zq-input-number>');
  await userEvent.click(getCell(grid, 1, 2));
  // German writes a comma as its decimal sign, but the event carries a point. That the key is the
  // decimal key of the keypad is told by its code alone, so the field has to begin with a comma.
  const point = { code: 'NumpadDecimal', key: '.', text: '.' };
  await cdp().send('Input.dispatchKeyEvent', { type: 'keyDown', ...point });
  await press('5');
  expect(getCell(grid, 1, 2).querySelector('input')?.value).toBe(',5');
});

it('leaves a cell alone from which the page leads on to another one as its edit begins', async () => {
  grid.editMode = 'cellEdit';
  const leadOn = () => {
    grid.currentCell = { type: 'cell', indexes: { row: 3, column: 1 } };
  };
  // Only the first edit leads on. It must not leave a field in row 1, and the focus has to stay at
  // the cell in row 3 that the page has chosen.
  grid.addEventListener('zqBeforeEdit', leadOn, { once: true });
  await userEvent.click(getCell(grid, 1, 1));
  await press('{F2}');
  expect([getCell(grid, 1, 1).textContent, document.activeElement]).toEqual(['row 1', getCell(grid, 3, 1)]);
});

it.each([
  ['leaves people who type', '30', false],
  ['leaves people who come by Tab from a field', '{ArrowLeft}{F2}{Tab}', false],
  ['leads people who press F2 to the button', '{F2}', true],
  ['leads people who press Enter to the button', '{Enter}', true],
])('%s in a cell that can not be edited', async (_, keys, isLed) => {
  const pressed = vi.fn();
  const makeButton = () => Object.assign(document.createElement('button'), { onclick: pressed });
  // Column 2 shows a button and has its edits refused. The other columns have the usual field.
  const isFixed = ({ indexes }: Record<string, unknown>) => (indexes as { column: number }).column === 2;
  grid.cell = { renderer: (context) => (isFixed(context) ? makeButton() : renderer(context)) };
  grid.editMode = 'cellEdit';
  grid.addEventListener('zqBeforeEdit', (event) => {
    if (isFixed((event as CustomEvent).detail.cellContext)) event.preventDefault();
  });
  // Clicks in the corner of the cell, beside the button. A click on the button itself would
  // already count as a press.
  await userEvent.click(getCell(grid, 1, 2), { position: { x: 2, y: 2 } });
  await press(keys);
  const cell = getCell(grid, 1, 2);
  expect(document.activeElement).toBe(isLed ? cell.querySelector('button') : cell);
  // Enter presses the button only if it has the focus, so the count confirms where people were
  // led.
  await press('{Enter}');
  expect(pressed).toHaveBeenCalledTimes(isLed ? 1 : 0);
});

it.each([
  ['that the page does not let them edit', true],
  ['without a field', false],
])('leads people by Tab past cells %s, until the end of the row', async (_, isRefused) => {
  const isFixed = ({ indexes }: Record<string, unknown>) =>
    [2, 7].includes((indexes as { column: number }).column);
  // Two ways in which columns 2 and 7 can not be edited: either they would have a field but the
  // page refuses the edit, or the page allows it but the renderer gives text alone.
  const hasField = (context: Record<string, unknown>) => isRefused || !isFixed(context);
  grid.cell = { renderer: (context) => (hasField(context) ? renderer(context) : String(context.data)) };
  grid.editMode = 'cellEdit';
  grid.addEventListener('zqBeforeEdit', (event) => {
    if (isRefused && isFixed((event as CustomEvent).detail.cellContext)) event.preventDefault();
  });
  const next = document.createElement('button');
  // Stands right behind the grid, as the place that Tab reaches when it leaves the grid.
  grid.after(next);
  const getField = (column: number) => getCell(grid, 1, column).querySelector('input');
  await userEvent.click(getCell(grid, 1, 1));
  await press('{F2}');
  await press('{Tab}');
  // The first Tab stops at the cell that can not be edited, and the second goes on to the field in
  // column 3.
  expect(document.activeElement).toBe(getCell(grid, 1, 2));
  await press('{Tab}');
  expect(document.activeElement).toBe(getField(3));
  // Who gives up gets out.
  await press('{Escape}{Tab}');
  expect(document.activeElement).toBe(next);
  await userEvent.click(getCell(grid, 1, 6));
  await press('{F2}');
  await press('{Tab}');
  // Column 7 is the last one and can not be edited either, so Tab finds no further field in the
  // row and leaves the grid.
  await press('{Tab}');
  expect(document.activeElement).toBe(next);
});

/** Has fields come late. Gives the function that makes those which users wait for. */
function delayFields(): () => void {
  const waiting: (() => void)[] = [];
  const late = ({ mode, data, parentElement }: Record<string, unknown>) => {
    if (mode !== 'edit') return String(data);
    const place = document.createElement('div');
    const context = Context.getContext(parentElement as Element).getBusyContext();
    // The busy state tells those around the cell that its content is not complete. It is held
    // until the field has been put in.
    const endWaiting = context.addBusyState({ description: 'making a field' });
    waiting.push(() => {
      // The field is appended before the waiting ends. In the other order, whoever was waiting
      // could look for a field that is not there yet.
      place.append(renderer({ mode, data }) as Node);
      endWaiting();
    });
    return place;
  };
  grid.cell = { renderer: late };
  grid.editMode = 'cellEdit';
  return () => {
    // Taking all entries out first makes each field just once. Those that are asked for while this
    // runs wait for the next call.
    for (const makeField of waiting.splice(0)) makeField();
  };
}

it('gives a field that comes late all that was typed meanwhile, and the next field what follows', async () => {
  const makeFields = delayFields();
  await userEvent.click(getCell(grid, 1, 1));
  const selectAll = '{Control>}a{/Control}';
  // All keys are sent in one go, before any field exists. They belong to four edits in columns 1
  // to 4: "!" is added to "row 1", "new" replaces a text, 77 is written over a selected one, and
  // the last text is deleted.
  await userEvent.keyboard(`{F2}!{Tab}new{Tab}${selectAll}77{Tab}${selectAll}{Delete}{Enter}`);
  expect(ends).toEqual([]);
  // The next field may be asked for only after the edit before it has ended, so fields are made
  // again and again until all four ends have come.
  await vi.waitFor(() => {
    makeFields();
    expect(ends).toHaveLength(4);
  });
  await whenReady();
  expect(ends.map(({ value }) => value)).toEqual(['row 1!', 'new', '77', '']);
  expect(document.activeElement).toBe(getCell(grid, 2, 4));
});

it.each([
  ['zq-combobox-one', 'c9'],
  ['zq-input-text', 'c9'],
  // There, people write on, as browsers have it in forms.
  ['zq-text-area', 'row 1c9'],
])('leads by Tab into a %s so that what is typed makes “%s”', async (tag, text) => {
  await showFields(`<${tag} value="[[cell.item.data]]"></${tag}>`);
  await userEvent.click(getCell(grid, 1, 0));
  // Enter begins an edit in column 0, and Tab leads on to column 1 with the text "row 1". Where
  // that text is selected on arrival, c9 replaces it.
  await press('{Enter}{Tab}c9');
  expect(getCell(grid, 1, 1).querySelector<HTMLInputElement>('input, textarea')?.value).toBe(text);
});

it('takes the date by Enter that people have typed beside an open calendar, and goes on', async () => {
  const size = [innerWidth, innerHeight] as const;
  // Registered before the size changes, so that the old size comes back even if the test fails.
  onTestFinished(() => page.viewport(...size));
  // On a phone, the calendar has the keys.
  await page.viewport(1000, 800);
  await showFields('<zq-input-date></zq-input-date>');
  const dates: unknown[] = [];
  grid.addEventListener('zqBeforeEditEnd', (event) => {
    dates.push((event as CustomEvent).detail.cell.querySelector('zq-input-date').value);
  });
  await userEvent.click(getCell(grid, 1, 1));
  // Each Enter has to take the date and lead one row down. The second date is therefore typed in
  // row 2, and the focus ends in row 3.
  for (const day of [4, 5]) await press(`3/${day}/2027{Enter}`);
  expect([dates, document.activeElement]).toEqual([['2027-03-04', '2027-03-05'], getCell(grid, 3, 1)]);
});

it('leaves people where they have gone before the field comes', async () => {
  const makeFields = delayFields();
  const note = document.createElement('input');
  document.body.append(note);
  await userEvent.click(getCell(grid, 1, 1));
  await userEvent.keyboard('{F2}!');
  await userEvent.click(note);
  await vi.waitFor(() => {
    makeFields();
    // The "!" was typed before the field came. As people have left by then, it is dropped, and the
    // edit ends with the text that the field was made with.
    expect(ends).toEqual([{ value: 'row 1', cancelEdit: false }]);
  });
  expect(document.activeElement).toBe(note);
  // That of the next edit is prepared already.
  makeFields();
});

it('goes back to the active cell with what users type, also when that has left the page', async () => {
  grid.editMode = 'cellEdit';
  grid.selectionMode = { cell: 'multiple' };
  for (const pages of [1, 5]) {
    await userEvent.click(getCell(grid, 1, 1));
    for (let i = 0; i < pages; i++) await press('{Shift>}{PageDown}{/Shift}');
    // Extending the selection leaves the active cell where it is. After one page it is still in
    // the document, after five it has been taken out.
    expect(getCell(grid, 1, 1) === null).toBe(pages > 1);
    // The first key has to bring the active cell back before its edit can begin. All keys are sent
    // at once, so none may get lost on the way.
    await userEvent.keyboard(`new ${pages}{Enter}`);
    await whenReady();
    expect([rows()[1].name, document.activeElement]).toEqual([`new ${pages}`, getCell(grid, 2, 1)]);
  }
  // Also to one that has never been in the page.
  await userEvent.keyboard('{Control>}{End}{/Control}last{Enter}');
  await whenReady();
  expect(ends.at(-1)?.value).toBe('last');
});

it.each([
  ['comes', 6, () => rows.unshift({ ...rows()[0], id: 99 })],
  ['goes', 4, () => rows.shift()],
])('tells where the active cell stands after a row above it %s', async (_, place, change) => {
  const places: unknown[] = [];
  // Asks for the place in two ways, by the context of the template and by what the grid says of
  // the focused node. Both must agree after rows have shifted.
  const note = (cell: CellTemplateContext) => {
    const context = grid.getContextByNode(document.activeElement as Node) as unknown as CellContext;
    places.push(cell.item.rowIndex, context.indexes.row);
  };
  const main = await bind(
    `<zq-data-grid data="[[grid.data]]" edit-mode="cellEdit" on-zq-before-edit-end="[[end]]">
      <template slot="cellTemplate" data-zq-as="cell">
        <zq-bind-if test="[[cell.mode === 'edit']]"><input on-input="[[() => note(cell)]]"></zq-bind-if>
        <zq-bind-if test="[[cell.mode !== 'edit']]"><p on-click="[[() => note(cell)]]">Text</p></zq-bind-if>
      </template>
    </zq-data-grid>`,
    { grid, note, end: ({ detail }: CustomEvent) => places.push(detail.cellContext.indexes.row) },
  );
  grid = main.querySelector('zq-data-grid') as GridElement;
  await userEvent.click(getCell(grid, 5, 1));
  change();
  await whenReady();
  // A click by script does not move the focus, so the second answer still concerns the active
  // cell.
  getCell(grid, place, 1).querySelector('p')?.click();
  await userEvent.keyboard('x{Enter}');
  // Five numbers: two from the click on the text, two from the input of x, and one from the end of
  // the edit. A row that came above moves row 5 to 6, and one that went moves it to 4.
  expect(places).toEqual(new Array(5).fill(place));
});

it('ends behind the last field of a row, instead of beginning with its old text again', async () => {
  await userEvent.dblClick(getCell(grid, 1, 6));
  await press('!{Tab}');
  expect(document.activeElement).toBe(getCell(grid, 1, 7).querySelector('input'));
  // Column 7 is the last one. Tab ends its edit and leaves the focus at the cell itself, not in a
  // new field that would show the text from before.
  await press('!{Tab}');
  expect([ends.length, document.activeElement]).toEqual([2, getCell(grid, 1, 7)]);
});

it.each([
  ['a data provider', () => grid.data],
  [
    'an older source',
    () => new ArrayDataGridDataSource(rows, { columns: ['id', 'name', 'c0'], rowHeader: 'id' }),
  ],
  [
    'an older source without row headers',
    () => new ArrayDataGridDataSource(rows, { columns: ['id', 'name', 'c0'] }),
  ],
])('keeps what users type while %s changes, and shows the news afterwards', async (_, makeData) => {
  // The source is made only here, because rows and grid get their values just before each test.
  grid.data = makeData() as DataGridProps['data'];
  await whenReady();
  await userEvent.dblClick(getCell(grid, 3, 1));
  await press('abc');
  // The new row above moves the edited record from 3 to 4. The next line then changes that very
  // record, in the edited column and in the one beside it.
  rows.splice(0, 0, { ...rows()[0], id: 99 });
  rows.splice(4, 1, { ...rows()[4], name: 'from elsewhere', c0: 'news' });
  await whenReady();
  const field = getCell(grid, 4, 1).querySelector('input');
  // The field is still in use and has the focus, with the text that was typed. Only the cell
  // beside it shows the news at once.
  expect([field?.value, document.activeElement]).toEqual(['row 3abc', field]);
  expect(getCell(grid, 4, 2).textContent).toBe('news');
  await press('{Escape}');
  // After giving up, the cell shows what the record says now, neither the typed text nor the one
  // that the edit began with.
  expect(getCell(grid, 4, 1).textContent).toBe('from elsewhere');
});

it.each([
  ['come', 3, 4, () => rows.unshift({ ...rows()[0], id: 99 })],
  ['go', 3, 2, () => rows.shift()],
  ['move', 3, 8, () => rows(rows().toSpliced(3, 1).toSpliced(8, 0, rows()[3]))],
  ['come far above', 43, 44, () => rows.unshift({ ...rows()[0], id: 99 })],
])('lets users type on who have begun while rows were read anew that %s', async (_, row, place, change) => {
  // Rows are 20 pixels high, so row 43 is brought into sight by scrolling to 800, while row 3
  // needs no scrolling.
  await scrollTo(grid, (row - 3) * 20);
  const data = grid.data as ArrayDataProvider<unknown, Row>;
  // Bound before the spy takes its place, so that the delayed call reaches the real method instead
  // of calling itself.
  const fetchByOffset = data.fetchByOffset.bind(data);
  // The promise sets the real function at once. Until answer is called, every fetch waits, which
  // keeps the old rows in sight while users begin to type.
  let answer = () => {};
  const answered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  vi.spyOn(data, 'fetchByOffset').mockImplementation((parameters) =>
    answered.then(() => fetchByOffset(parameters)),
  );
  // Replaces the report of single changes by a refresh, so the grid is not told which row has
  // moved and has to read its rows anew.
  vi.spyOn(data, '_announce').mockImplementation(() => data._announceRefresh());
  change();
  await userEvent.dblClick(getCell(grid, row, 1));
  await userEvent.keyboard('ab');
  answer();
  await whenReady();
  // The rest is typed after the rows have arrived. It has to go on in the same text, and the value
  // must be written at the record's new place.
  await press('cd{Enter}');
  const value = `row ${row}abcd`;
  expect([ends, rows()[place].name]).toEqual([[{ value, cancelEdit: false }], value]);
});

it.each([
  ['takes along who types', '', 30, 'row 3abcd'],
  ['takes along who wants less motion and types', 'reduce', 100, 'row 3abcd'],
  ['takes over what is typed', '', 900, 'row 3ab'],
])('%s in a row that moves away where rows only come as users scroll', async (_, motion, count, value) => {
  await setPreference('prefers-reduced-motion', motion);
  rows(makeRows(count));
  grid.scrollPolicy = 'auto';
  await whenReady();
  await userEvent.dblClick(getCell(grid, 3, 1));
  await userEvent.keyboard('ab');
  // Reversed, row 3 stands at count - 4: at 26 of 30, 96 of 100 or 896 of 900. In the last case
  // the edit ends with "ab" before "cd" is typed, while in the others users go along with the row.
  rows.reverse();
  await whenReady();
  await press('cd{Enter}');
  expect([ends, rows()[count - 4].name]).toEqual([[{ value, cancelEdit: false }], value]);
});

it('goes on where the page does not let users leave', async () => {
  await userEvent.dblClick(getCell(grid, 3, 1));
  isRefusing = true;
  // The click and the Tab after it each ask for an end and are refused, which makes two entries,
  // and the focus stays in the field.
  await userEvent.click(getCell(grid, 5, 1));
  await press('{Tab}');
  const field = getCell(grid, 3, 1).querySelector('input');
  expect([ends.length, document.activeElement]).toEqual([2, field]);
  await scrollTo(grid, 900);
  // While the end is refused, the edited cell stays in the document with the very same field,
  // though its row has been scrolled out of sight.
  expect(getCell(grid, 3, 1)?.querySelector('input')).toBe(field);
  isRefusing = false;
  getBody(grid).scrollTop = 1000;
  await scrollTo(grid, 1000);
  expect([ends.at(-1), getCell(grid, 3, 1)]).toEqual([{ value: 'row 3', cancelEdit: false }, null]);
});

it('takes in what users have typed before the press by which they go on', async () => {
  const button = document.createElement('button');
  // Reads the record at the moment of the click, as a page would when it saves. By then the edit
  // must have ended and been written back.
  const save = vi.fn(() => rows()[1].name);
  button.addEventListener('click', save);
  document.body.append(button);
  await userEvent.dblClick(getCell(grid, 1, 1));
  await userEvent.keyboard('!');
  await userEvent.click(button);
  expect([save.mock.results[0].value, document.activeElement]).toEqual(['row 1!', button]);
  expect(ends).toHaveLength(1);
});

it('takes nothing over for the record that users have gone on to when the mouse went down', async () => {
  await userEvent.dblClick(getCell(grid, 1, 1));
  await userEvent.keyboard('!');
  // All records get new ids, so the one being edited no longer exists, although another one stands
  // at its index. Writing by index would change the wrong record.
  rows(rows().map((row) => ({ ...row, id: row.id + 100 })));
  (document.activeElement as HTMLElement).blur();
  // The release may come before the next task.
  for (let i = 0; i < 10; i++) await null;
  document.body.click();
  await whenReady();
  expect([rows()[1].name, ends]).toEqual(['row 1', []]);
});

it('shows again what a record says when its page discards an entry at once', async () => {
  const showField = (context: Record<string, unknown>) => renderer({ ...context, mode: 'edit' });
  grid = await showGrid({ data: toProvider(rows), cell: { renderer: showField } });
  // The page discards the entry by putting in an equal copy of the record. The data reads the same
  // as before, yet the field has to lose the typed text.
  grid.addEventListener('change', () => rows.splice(0, 1, { ...rows()[0] }));
  const getField = () => getCell(grid, 0, 1).querySelector('input') as HTMLInputElement;
  await userEvent.click(getField());
  await press('abc{Tab}');
  expect(getField().value).toBe('row 0');
});

it('keeps users at a field that refuses what they enter, until they give up or leave', async () => {
  await showFields('<zq-input-number value="5" min="0"></zq-input-number>', { scrollPolicy: 'scroll' });
  const end = listen(grid, 'zqBeforeEditEnd');
  // A missing cell and a cell without a field both give null, so the checks below hold in either
  // case.
  const getField = () => getCell(grid, 1, 1)?.querySelector('input') ?? null;
  const enter = async () => {
    await userEvent.dblClick(getCell(grid, 1, 1));
    await whenReady();
    // Selects the 5, so that "-5" replaces it. That is below the minimum of 0, and the field
    // refuses it.
    getField()?.select();
    await userEvent.keyboard('-5');
  };
  await enter();
  for (const leave of [
    () => press('{Enter}'),
    () => press('{Tab}'),
    () => userEvent.click(getCell(grid, 1, 7)),
  ]) {
    await leave();
    await whenReady();
    const field = getField();
    // The field holds people back by itself. The page is not asked as long as the entry is
    // invalid, so no event has been sent.
    expect([field?.value, document.activeElement === field, end.mock.calls.length]).toEqual(['-5', true, 0]);
  }
  // The first one closes the note at the field.
  await press('{Escape}{Escape}');
  expect([getField(), end.mock.calls.length]).toEqual([null, 1]);
  await enter();
  await scrollTo(grid, 900);
  // Scrolling away ends the edit even with an invalid entry, which sends the second event, after
  // the one for Escape.
  expect([getField(), end.mock.calls.length]).toEqual([null, 2]);
});

it('asks the page again after it has refused a cell, whatever it says of a field', async () => {
  const fields = ['from', 'to'].map((id) => {
    const field = document.createElement('zq-input-number');
    field.dataset.zqBindingProvider = 'none';
    return Object.assign(field, { id });
  });
  const cellRenderer = ({ mode, data }: Record<string, unknown>) => {
    const content = document.createElement('div');
    content.append(...(mode === 'edit' ? fields : [String(data)]));
    return content;
  };
  const data = new ArrayDataProvider(rows, { keyAttributes: 'id' }) as DataGridProps['data'];
  grid = await showGrid({ data, cell: { renderer: cellRenderer }, editMode: 'cellNavigation' });
  const end = vi.fn((event: Event) => {
    // The count includes the present call, so the first one is refused and later ones pass.
    if (end.mock.calls.length > 1) return;
    fields[0].messagesCustom = [new Message('From is after To', '', 'error')];
    event.preventDefault();
  });
  grid.addEventListener('zqBeforeEditEnd', end);
  await userEvent.dblClick(getCell(grid, 1, 1));
  await whenReady();
  fields[1].querySelector('input')?.focus();
  await press('5{Enter}');
  expect([end.mock.calls.length, fields[0].valid]).toEqual([1, 'invalidShown']);
  fields[1].querySelector('input')?.focus();
  // The first field still carries the error that the page has put on it. Unlike an entry that a
  // field itself refuses, this must not keep the page from being asked again.
  await press('5{Enter}');
  expect(end).toHaveBeenCalledTimes(2);
});

it('opens the next cell with Enter after a touch, so that the keyboard stays', async () => {
  const cell = getCell(grid, 1, 1);
  cell.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, pointerType: 'touch' }));
  await userEvent.dblClick(cell);
  // The double click sends pointer events of its own, so the touch is repeated to be the last one
  // before the keys.
  cell.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, pointerType: 'touch' }));
  await press('new{Enter}');
  // After a mouse, Enter leaves the focus at the next cell itself. After a touch it goes into that
  // cell's field.
  expect(document.activeElement).toBe(getCell(grid, 2, 1).querySelector('input'));
});
