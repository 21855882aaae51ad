/*
 * Checks data grids whose cells hold fields, above all that an entry gets into the right row and
 * undoes nothing that others have written there meanwhile. showFields binds such a grid to an
 * observable array: a field fires change, save takes the row from the context of the cell, and a
 * merged copy goes into the array, from which the grid shows it again. The tests type through
 * enter, alter rows from outside through change, wait with whenReady and mostly read the array in
 * the end. One test takes an older kind of source, where the renderer writes into its context
 * instead.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataGridDataSource } from 'zqs/zqarraydatagriddatasource';
import type { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import type { DataGridProps } from 'zqs/zqdatagrid';
import { RowDataGridProvider } from 'zqs/zqrowdatagridprovider';
import 'zqs/zqselectcombobox';
import { bind, whenReady } from '../../../test/page';
import {
  type GridElement,
  getCell,
  makeRows,
  press,
  type Row,
  scrollTo,
  showGrid,
  toProvider,
} from './grid-page';

/** What templates and renderers are told of the row. */
interface Told {
  /**
   * The row as the grid has told it, which can be older than the one in the array. Saving takes
   * both its id and its values from here.
   */
  metadata: { rowItem: { data: Row } };
}

/**
 * With ArrayDataGridDataSource, data is the bare value instead of an object around it, and
 * cell.data can be written to.
 */
interface RendererContext extends Told {
  cell: { data: unknown };
  data: { data: unknown };
  indexes: { column: number };
  mode: string;
}

const FIELD =
  '<input :value="[[cell.item.data.data]]" on-change="[[({ target }) => save(cell.item, cell.item.columnIndex, target.value)]]">';

/**
 * Browsers fire change when an altered field is left or Enter is pressed, not with each key. So an
 * entry can stand unsaved in the field while its row changes.
 */
function makeField(value: unknown, save: (value: string) => void): HTMLInputElement {
  const field = document.createElement('input');
  field.value = String(value);
  field.addEventListener('change', () => save(field.value));
  return field;
}

/**
 * Shows 100 rows whose page saves each entry at once.
 * @param content what is in each cell; nothing for fields of a renderer
 */
async function showFields(content: string | null = FIELD, columnCount = 6) {
  const rows = ko.observableArray(makeRows(100, columnCount));
  // Leaves out id, the first key, so that column 0 is name, column 1 is c0 and column 6 is c5. The
  // numbers in the tests count in this way.
  const columns = Object.keys(rows()[0]).slice(1);
  // Spreads the row it is handed, not the one in the array. A cell that still told of an old row
  // would thus bring back old values, which is how the tests notice it. The id finds the row even
  // after others have come before it.
  const change = (row: Row, changes: object) => {
    const place = rows().findIndex(({ id }) => id === row.id);
    // The splice tells subscribers of the array, which writing into the old object would not.
    rows.splice(place, 1, { ...row, ...changes });
  };
  const save = ({ metadata }: Told, column: number, value: unknown) =>
    change(metadata.rowItem.data, { [columns[column]]: value });
  const remove = ({ metadata }: Told) => rows.remove(({ id }) => id === metadata.rowItem.data.id);
  // The field keeps the context it was made with, and save reads the row from it when change
  // fires. So the grid has to keep that object current or render the cell again.
  const renderer = (context: RendererContext) =>
    makeField(context.data.data, (value) => save(context, context.indexes.column, value));
  const provider = toProvider(rows) as ArrayDataProvider<unknown, Row>;
  const data = new RowDataGridProvider(provider, { columns: { databody: columns } });
  const main = await bind(
    `<zq-data-grid data="[[data]]" cell="[[options]]" scroll-policy="scroll" style="width: 700px; height: 240px">
      ${content === null ? '' : `<template slot="cellTemplate" data-zq-as="cell">${content}</template>`}
    </zq-data-grid>`,
    { data, save, remove, options: content === null ? { renderer } : {} },
  );
  const grid = main.querySelector('zq-data-grid') as GridElement;
  return { rows, grid, change, provider };
}

const getField = (grid: GridElement, row: number, column: number) =>
  getCell(grid, row, column).querySelector('input') as HTMLInputElement;

/**
 * Selects the old text so that the new one replaces it. Without {Tab} or {Enter} at its end, the
 * text stays in the field unsaved.
 */
async function enter(grid: GridElement, row: number, column: number, text: string): Promise<void> {
  await userEvent.click(getField(grid, row, column));
  await press(`{ControlOrMeta>}a{/ControlOrMeta}${text}`);
}

it.each([
  ['template', FIELD],
  ['renderer', null],
])('tells a %s what others have made of the row since its cell was shown', async (_, content) => {
  const { grid, rows, change } = await showFields(content);
  await enter(grid, 1, 0, 'name{Tab}size');
  // At this moment 'size' is typed but not saved. The click on column 2 saves it, and c5 survives
  // if the cell has heard of the newer row.
  change(rows()[1], { c5: 'from elsewhere' });
  await whenReady();
  await enter(grid, 1, 2, 'place{Enter}');
  expect(rows()[1]).toMatchObject({ name: 'name', c0: 'size', c1: 'place', c5: 'from elsewhere' });
});

it('tells the page at the end of an edit what others have made of the cell', async () => {
  const { grid, rows, change } = await showFields(
    `<zq-bind-if test="[[cell.mode === 'edit']]">${FIELD}</zq-bind-if>`,
  );
  grid.editMode = 'cellEdit';
  const told: unknown[] = [];
  grid.addEventListener('zqBeforeEditEnd', ({ detail }) => {
    told.push((detail.cellContext as unknown as RendererContext).cell.data);
  });
  await userEvent.dblClick(getCell(grid, 1, 1));
  change(rows()[1], { c0: 'from elsewhere' });
  await whenReady();
  await press('!{Enter}');
  expect(told).toEqual(['from elsewhere']);
});

it('saves nothing for another row that comes to the place where somebody types', async () => {
  const { grid, rows, change, provider } = await showFields();
  await userEvent.click(getField(grid, 2, 0));
  await userEvent.keyboard('!');
  // Taken before the spy replaces the method, and bound, since it is called without its provider
  // below.
  const read = provider.fetchByOffset.bind(provider);
  let count = 0;
  vi.spyOn(provider, 'fetchByOffset').mockImplementation((parameters) => {
    // The answers know of the new rows before the grid does, which asks again some times.
    if (count++ < 6) rows.unshift({ ...rows()[0], id: 1000 + count });
    return read(parameters);
  });
  change(rows()[2], { c5: 'from elsewhere' });
  await whenReady();
  (document.activeElement as HTMLElement).blur();
  // Had the entry gone by place, a row with another id would end in '!'.
  expect(rows().filter(({ name }) => name.endsWith('!'))).toMatchObject([{ id: 2, name: 'row 2!' }]);
});

it.each(['none', 'cellEdit'] as const)(
  'lets the field of an older source write into the record that has come meanwhile: %s',
  async (editMode) => {
    const rows = ko.observableArray(makeRows(20));
    const renderer = (context: RendererContext) =>
      editMode === 'none' || context.mode === 'edit'
        ? makeField(context.data, (value) => {
            context.cell.data = value;
          })
        : String(context.data);
    const data = new ArrayDataGridDataSource(rows, { columns: ['name', 'c0'], rowHeader: 'id' }) as unknown;
    const grid = await showGrid({
      ...{ data: data as DataGridProps['data'], editMode },
      cell: { renderer: renderer as never },
    });
    await userEvent.dblClick(getCell(grid, 1, 0));
    await enter(grid, 1, 0, 'name');
    // A new object takes the place of the record while 'name' is unsaved. Writing to the old one
    // would leave the array without the name.
    rows.splice(1, 1, { ...rows()[1], c0: 'from elsewhere' });
    await whenReady();
    await press('{Tab}');
    expect(rows()[1]).toMatchObject({ name: 'name', c0: 'from elsewhere' });
  },
);

it('leaves the focus to who types on after deleting a row by a button in it', async () => {
  const { grid, rows } = await showFields(
    `<button on-click="[[() => remove(cell.item)]]">X</button>${FIELD}`,
  );
  await userEvent.click(getCell(grid, 1, 0).querySelector('button') as Element);
  await whenReady();
  // With the row of id 1 gone, place 2 belongs to id 3.
  await enter(grid, 2, 0, 'name');
  await userEvent.click(getField(grid, 2, 1));
  await userEvent.keyboard('{ControlOrMeta>}a{/ControlOrMeta}502{Tab}');
  expect(rows()[2]).toMatchObject({ id: 3, name: 'name', c0: '502' });
});

it.each<[string, (grid: GridElement, rows: ko.ObservableArray<Row>) => unknown]>([
  [
    'scrolls down',
    async (grid) => {
      // Each step is longer than the 240 pixels of the grid's height.
      for (let top = 0; top < 2000; top += 250) await scrollTo(grid, top);
    },
  ],
  ['jumps down', (grid) => scrollTo(grid, 2000)],
  ['jumps sideways', (grid) => scrollTo(grid, 0, 3000)],
  [
    'scrolls sideways',
    async (grid) => {
      for (let left = 0; left < 4000; left += 400) await scrollTo(grid, 0, left);
    },
  ],
  ['sees the row move far away', (_, rows) => rows([...rows().toSpliced(3, 1), rows()[3]])],
])('saves what somebody has typed who then %s', async (_, leave) => {
  const { grid, rows } = await showFields(FIELD, 60);
  await enter(grid, 3, 0, 'name');
  await leave(grid, rows);
  await whenReady();
  // Either the cell is gone or it shows another row, so the entry can't just have stayed in its
  // field.
  expect(getCell(grid, 3, 0)?.querySelector('input')?.value).not.toBe('name');
  expect(rows().find(({ id }) => id === 3)?.name).toBe('name');
});

it('keeps the list open in which somebody searches while another cell of the row changes', async () => {
  const options = Array.from({ length: 16 }, (_, i) => ({ value: `c${i}`, label: `Choice ${i}` }));
  const { grid, rows, change } = await showFields(
    `<zq-select-one options='${JSON.stringify(options)}' on-value-changed="[[({ detail }) => save(cell.item, 0, detail.value)]]"></zq-select-one>`,
    1,
  );
  await userEvent.click(getCell(grid, 1, 0).querySelector('[role=combobox]') as Element);
  // Of the labels, just 'Choice 15' contains 15. If the change of c0 closed the list or emptied
  // the search, Enter would not choose c15.
  await press('15');
  change(rows()[1], { c0: 'from elsewhere' });
  await whenReady();
  await press('{ArrowDown}{Enter}');
  expect(rows()[1]).toMatchObject({ name: 'c15', c0: 'from elsewhere' });
});
