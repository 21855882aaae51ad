/*
 * Checks that what a row shows, saves and reports belongs to the record as it is now, while
 * records are replaced, moved or removed under a user who is typing, editing or has a menu open.
 * Most data lives in a knockout array whose changes reach the table by way of toProvider or
 * toOlderSource. Saving replaces a record with a copy plus one field, so an outdated record in a
 * template or renderer would show up as a lost value. The later tests follow the current row, the
 * edited row and the context menu through the same kind of changes.
 */
import ko from 'knockout';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTableDataSource } from 'zqs/zqarraytabledatasource';
import 'zqs/zqinputtext';
import 'zqs/zqmenu';
import 'zqs/zqoption';
import { bind, whenReady } from '../../../test/page';
import { getRows, getTexts, listen, type Machine, makeMachines, showTable, toProvider } from './table-page';

type Placed = Machine & { place?: string };

const COLUMNS = ['name', 'place'].map((id) => ({ id, template: id }));

/** What the cells of a row hold: fields that save at once, and a button that acts on the whole row. */
function fillCells(row: string): string[] {
  const [name, place] = COLUMNS.map(
    ({ id }) =>
      `<input :value="[[${row}.${id}]]" on-change="[[({ target }) => save(${row}, '${id}', target.value)]]">`,
  );
  return [name, `${place} <b on-click="[[() => send(${row})]]">Send</b>`];
}

const asCells = (cells: string[]) =>
  cells.map((cell, i) => `<template slot="${COLUMNS[i].id}" data-zq-as="cell">${cell}</template>`).join('');
const asRow = (cells: string[]) =>
  `<template slot="rowTemplate" data-zq-as="row"><tr><td>${cells.join('</td><td>')}</td></tr></template>`;

/** Tells of a new record by taking the old one out. */
const toOlderSource = (rows: ko.ObservableArray<Placed>) =>
  new ArrayTableDataSource(rows, { idAttribute: 'id' });

// Two places for templates times two kinds of data: cells or a whole row, and a provider or an
// older source. The path to the record differs in all four cases, with item.data as its end for
// the older source.
it.each([
  ['cell.row', asCells, toProvider],
  ['cell.item.data', asCells, toOlderSource],
  ['row.data', asRow, toProvider],
  ['row.item.data', asRow, toOlderSource],
])('saves by %s all that people enter in a row, beside the news of it', async (row, toTemplates, toData) => {
  const rows = ko.observableArray<Placed>(makeMachines(1));
  const sent: Placed[] = [];
  const main = await bind(
    `<zq-table data="[[data]]" columns="[[columns]]">${toTemplates(fillCells(row))}</zq-table>`,
    {
      data: toData(rows),
      columns: COLUMNS,
      // Builds on the record that the template passes in. If that were the one from before the
      // first save, saving the place would bring the old name back.
      save: (record: Placed, name: string, value: string) => rows.splice(0, 1, { ...record, [name]: value }),
      send: (record: Placed) => sent.push(record),
    },
  );
  await userEvent.click(main.querySelector('input') as Element);
  // Tab leaves the first field, which saves "Press 0a" and replaces the record; "Hall" is then
  // typed into the second field but not yet saved.
  await userEvent.keyboard('{End}a{Tab}Hall');
  // News from elsewhere arrives in the middle of that entry. Neither the typed text nor the new
  // load may be lost.
  rows.splice(0, 1, { ...rows()[0], load: 9 });
  // This press ends the entry, too.
  await userEvent.click(main.querySelector('b') as Element);
  await whenReady();
  // One press has to do two things in order: leaving the field saves the place, then the click
  // sends the record. The sent one is whole only if the click finds the result of the save.
  const whole = { id: 0, name: 'Press 0a', place: 'Hall', load: 9 };
  expect([rows(), sent]).toEqual([[whole], [whole]]);
});

it('saves the next entry while headers and other cells show what follows from the last one', async () => {
  const rows = ko.observableArray(makeMachines(2));
  // Number is needed because a field saves its load as text: after the entry the loads are '5' and
  // 7, which must give 12 and not a joined string.
  const getSum = () => `of ${rows().reduce((sum, { load }) => sum + Number(load), 0)}`;
  const fields = ['load', 'name'];
  // The record is read from the context inside onchange, not when the cell is made, so that the
  // second save keeps the load from the first. The label also shows the sum, which makes cells
  // depend on records other than their own.
  const renderer = (context: object) => {
    const cell = context as { row: Machine; columnIndex: number };
    const insert = document.createElement('label');
    const input = document.createElement('input');
    input.onchange = () => rows.splice(0, 1, { ...cell.row, [fields[cell.columnIndex]]: input.value });
    insert.append(input, getSum());
    return { insert };
  };
  const main = await bind('<zq-table data="[[data]]" columns="[[columns]]"></zq-table>', {
    data: toProvider(rows),
    columns: ko.pureComputed(() => fields.map(() => ({ renderer, headerText: getSum() }))),
  });
  await userEvent.click(main.querySelector('input') as Element);
  // Tab saves the load, and "Lat" is begun in the next field before the table has caught up. The
  // wait lets it redraw; "he" then has to land in the same field, behind the text already there.
  await userEvent.keyboard('5{Tab}Lat');
  await whenReady();
  await userEvent.keyboard('he{Tab}');
  await whenReady();
  expect(rows()[0]).toEqual({ id: 0, name: 'Lathe', load: '5' });
  const texts = Array.from(main.querySelectorAll('th, td'), ({ textContent }) => textContent);
  // Two headers and four cells, all with the new sum. The fields add nothing to textContent.
  expect(texts).toEqual(Array(6).fill('of 12'));
});

it('tells renderers the present record of a row whenever they ask', async () => {
  const told: { row: Machine; data: unknown }[] = [];
  // Keeps the context objects themselves, so that they can be asked again after the record has
  // changed. It returns nothing, thus the renderers add no content.
  const renderer = (context: object) => void told.push(context as (typeof told)[number]);
  const rows = ko.observableArray(makeMachines(1));
  await showTable({ data: toProvider(rows), columns: [{ id: 'name', field: 'name', renderer }] });
  await showTable({ data: toProvider(rows), rowRenderer: renderer });
  const [cell, row] = told;
  rows.splice(0, 1, { id: 0, name: 'Lathe' });
  await whenReady();
  // In a cell, row leads to the new record while data stays the value given at the time of the
  // call, 'Press 0'. For a whole row, both lead to the new record.
  expect([cell.row, cell.data, row.row, row.data]).toEqual([rows()[0], 'Press 0', rows()[0], rows()[0]]);
});

it('keeps what a field has written in the place of a row that is only a text', async () => {
  const sent: string[] = [];
  // A text has no field that a binding could write to, so the double braces write into row.data
  // itself. The key has to be the index, as a text has no id either.
  const main = await bind(
    `<zq-table data="[[data]]" columns='[{ "id": "name" }]'><template slot="rowTemplate" data-zq-as="row"><tr><td>
      <zq-input-text value="{{row.data}}"></zq-input-text><b on-click="[[() => send(row.data)]]">Send</b>
    </td></tr></template></zq-table>`,
    {
      data: new ArrayDataProvider(['Press'], { keyAttributes: '@index' }),
      send: (text: string) => sent.push(text),
    },
  );
  await userEvent.click(main.querySelector('input') as Element);
  await userEvent.keyboard('{End}es');
  await userEvent.click(main.querySelector('b') as Element);
  expect(sent).toEqual(['Presses']);
});

// Editing starts on the row at index 2. One row put in front moves it to index 3, and the current
// row, the edited row and even the context kept from the earlier event must all say so, though the
// change events came just once.
it('tells the present place of the current row, and of one that is edited, without another event', async () => {
  const rows = ko.observableArray(makeMachines(4));
  const table = await showTable({ data: toProvider(rows), editMode: 'rowEdit' });
  const changes = ['currentRowChanged', 'editRowChanged'].map((type) => listen(table, type));
  const starts = listen(table, 'zqBeforeRowEdit');
  await userEvent.dblClick(getRows(table)[2]);
  await whenReady();
  rows.unshift(...makeMachines(1, 50));
  await whenReady();
  const [[{ rowContext }]] = starts.mock.calls;
  const places = [table.currentRow, table.editRow, rowContext].map(({ rowIndex }) => rowIndex);
  expect(places).toEqual([3, 3, 3]);
  for (const change of changes) expect(change).toHaveBeenCalledOnce();
  // Who deletes one row after the other always hits the one that the table shows as current, and hears of the next.
  const heard: string[] = [];
  table.addEventListener('currentRowChanged', ({ detail }) => {
    // Looks the record up by the index in the event, so that index must already fit the array at
    // this moment.
    heard.push(rows()[detail.value?.rowIndex as number].name);
  });
  for (const _ of [1, 2]) {
    // The array is 50, 0, 1, 2, 3 with index 3 as current. The first round removes 2, and Press 3
    // moves up to that index; the second removes 3, and since nothing follows, the new last row,
    // Press 1, becomes current.
    rows.splice(table.currentRow?.rowIndex as number, 1);
    await whenReady();
  }
  expect(getTexts(table)).toEqual(['Press 50', 'Press 0', 'Press 1']);
  expect(heard).toEqual(['Press 3', 'Press 1']);
});

it.each(['pointer', 'keyboard'])(
  'closes a context menu that the %s has opened when its row goes',
  async (gesture) => {
    const rows = ko.observableArray(makeMachines(4));
    const menu = '<zq-menu slot="contextMenu"><zq-option>Delete</zq-option></zq-menu>';
    const table = await showTable({ data: toProvider(rows) }, menu);
    // The keyboard needs a current row first, hence the plain left click before Shift+F10.
    await userEvent.click(getRows(table)[1], { button: gesture === 'pointer' ? 'right' : 'left' });
    if (gesture === 'keyboard') await userEvent.keyboard('{Shift>}{F10}{/Shift}');
    await whenReady();
    const isOpen = () => document.querySelector('.zq-menu-open') !== null;
    const before = isOpen();
    // The menu stays while its row does, also in other data.
    rows.shift();
    await whenReady();
    // The new provider stands on the same array, so the row with key 1 is found again by its key,
    // and the menu has no reason to close.
    table.data = toProvider(rows);
    await whenReady();
    table.refresh();
    await whenReady();
    const between = isOpen();
    rows.shift();
    await whenReady();
    expect([before, between, isOpen()]).toEqual([true, true, false]);
    // Keys 2 and 3 are left. The arrow reaches the table only if the focus has returned from the
    // menu, and it moves from key 2, which took the place of the lost row, to key 3.
    await userEvent.keyboard('{ArrowDown}');
    expect(table.currentRow).toEqual({ rowKey: 3, rowIndex: 1 });
  },
);
