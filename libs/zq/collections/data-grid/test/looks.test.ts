/*
 * Checks what the cells and headers of a grid look like once something changes that they depend
 * on: another attribute of the row, a variable of the page, the whole data, or the expanded keys
 * of a tree. Some tests compare elements by identity as well as by content, because a cell or
 * control that is replaced without need would lose its focus. Changes go through a knockout array,
 * the tree view or the grid's own properties, and `whenReady` is awaited before the result is
 * read.
 */
import ko from 'knockout';
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataGridDataSource } from 'zqs/zqarraydatagriddatasource';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import type { DataGridProps } from 'zqs/zqdatagrid';
import { FlattenedTreeDataProviderView } from 'zqs/zqflattenedtreedataproviderview';
import { KeySetImpl } from 'zqs/zqkeyset';
import { PagingDataGridDataSource } from 'zqs/zqpagingdatagriddatasource';
import { RowDataGridProvider } from 'zqs/zqrowdatagridprovider';
import { whenReady } from '../../../test/page';
import { getCell, makeRows, type Row, showGrid, toProvider } from './grid-page';

type Data = DataGridProps['data'];
type Context = Record<string, unknown> & { indexes: { row: number } };

// Only `c5` changes, while the cell looked at shows another attribute. A grid that compared just
// the value of the cell would leave the class as it was. The last line also wants the very same
// element, so the cell has to be updated in place.
it.each<[string, (rows: ko.ObservableArray<Row>) => Data]>([
  ['a data provider', toProvider],
  [
    'a data grid provider',
    (rows) => new RowDataGridProvider(new ArrayDataProvider(rows, { keyAttributes: 'id' })),
  ],
  [
    'a page',
    (rows) => {
      const data = new PagingDataGridDataSource(new ArrayDataGridDataSource(rows));
      data.setPage(0, { pageSize: 10 });
      return data as Data;
    },
  ],
])('shows what depends on other attributes of a row of %s', async (_, makeData) => {
  const rows = ko.observableArray(makeRows(30));
  // Reads the array at the time of the call, so the class turns to 'late' only if the grid calls
  // this again after the splice.
  const className = ({ indexes }: Context) => (rows()[indexes.row].c5 === 'late' ? 'late' : '');
  const grid = await showGrid({ data: makeData(rows), cell: { className } as DataGridProps['cell'] });
  const cell = getCell(grid, 2, 1);
  rows.splice(2, 1, { ...rows()[2], c5: 'late' });
  await whenReady();
  expect([getCell(grid, 2, 1), cell.className]).toEqual([cell, expect.stringContaining('late')]);
});

// Nothing tells the grid that `currency` has changed, hence the call of `refresh`. Later the data,
// the cell options and the header are set together; with the renderer gone, the sign must vanish
// too, and '€2' becomes '2'.
it('shows everything anew after a refresh, and with new data', async () => {
  let currency = '$';
  const renderer = ({ data }: Record<string, unknown>) => `${currency}${data}`;
  const grid = await showGrid({ data: toProvider(makeRows(30)), cell: { renderer } });
  currency = '€';
  grid.refresh();
  await whenReady();
  expect(getCell(grid, 2, 0).textContent).toBe('€2');
  const header = { column: { style: 'height: 60px' } };
  Object.assign(grid, { data: toProvider(makeRows(30)), cell: {}, header });
  await whenReady();
  expect(getCell(grid, 2, 0).textContent).toBe('2');
  expect(grid.querySelector<HTMLElement>('.zq-datagrid-column-header')?.offsetHeight).toBe(60);
});

it('tells of a row that the page opens', async () => {
  const tree = new ArrayTreeDataProvider([{ id: 1, children: [{ id: 11 }] }, { id: 2 }], {
    keyAttributes: 'id',
  });
  const view = new FlattenedTreeDataProviderView(tree as never);
  const data = new RowDataGridProvider(view, { columns: { rowHeader: ['id'] } }) as Data;
  const grid = await showGrid({ data });
  // Looks the header up on each call, as the grid may have made another one since. The first match
  // belongs to the row with id 1, the only one with children.
  const getState = () => grid.querySelector('.zq-datagrid-row-header')?.ariaExpanded;
  expect(getState()).toBe('false');
  view.setExpanded(new KeySetImpl([1]));
  await whenReady();
  expect(getState()).toBe('true');
});

it('keeps controls out of the tab order, and with the focus as long as their value is the same', async () => {
  const rows = ko.observableArray(makeRows(30));
  // Makes a new button on each call, so finding the same button again proves that the grid didn't
  // render the cell anew.
  const renderer = ({ data }: Record<string, unknown>) => {
    const button = document.createElement('button');
    button.textContent = String(data);
    return button;
  };
  const grid = await showGrid({ data: toProvider(rows), cell: { renderer } });
  const getButton = () => getCell(grid, 2, 1).querySelector('button') as HTMLElement;
  const change = async (news: Partial<Row>) => {
    rows.splice(2, 1, { ...rows()[2], ...news });
    await whenReady();
  };
  await change({ name: 'other' });
  expect([getButton().textContent, getButton().tabIndex]).toEqual(['other', -1]);
  const button = getButton();
  await userEvent.click(button);
  // The cell shows `name`, so a change of `c0` must leave its button and the focus alone. The next
  // change is one of `name`: that replaces the button, and the focus has to go to the cell and not
  // get lost with it.
  await change({ c0: 'news' });
  expect([getButton(), document.activeElement]).toEqual([button, button]);
  await change({ name: 'newer' });
  expect([getButton().textContent, document.activeElement]).toEqual(['newer', getCell(grid, 2, 1)]);
});
