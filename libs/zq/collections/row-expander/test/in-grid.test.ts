/*
 * Puts expanders into data grids and tables on a real page, works them by mouse and keyboard, and
 * checks the icons and what is spoken. The elements come from show or bind, with the expander made
 * by a renderer or a template. Opening a row is asynchronous, so the tests wait before they read
 * states. These are the aria-expanded values of the icons from top to bottom, which shows at once
 * which rows there are and which of them are open.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqdatagrid';
import { FlattenedTreeDataProviderView } from 'zqs/zqflattenedtreedataproviderview';
import { FlattenedTreeTableDataSource } from 'zqs/zqflattenedtreetabledatasource';
import { JsonTreeDataSource } from 'zqs/zqjsontreedatasource';
import { RowDataGridProvider } from 'zqs/zqrowdatagridprovider';
import { type ExpanderContext, FlattenedTreeDataSource } from 'zqs/zqrowexpander';
import 'zqs/zqtable';
import { bind, whenReady } from '../../../test/page';
import { readSpoken } from '../../data-grid/test/grid-page';

/**
 * Two parents with three leaves between them: closed it gives two icons, with yard open three,
 * with hall open four.
 */
const PLANT = [
  { id: 'hall', children: [{ id: 'press' }, { id: 'oven' }] },
  { id: 'yard', children: [{ id: 'crane' }] },
];

/** Tables tell of the row beside the cell's own data. */
const renderer = (context: { cellContext?: object }) => {
  const insert = document.createElement('zq-row-expander');
  // Set before the element is handed over, because an expander that is shown without a context
  // logs a warning and stays empty.
  insert.context = (context.cellContext ?? context) as ExpanderContext;
  return { insert };
};

async function show(name: 'zq-data-grid' | 'zq-table', properties: object): Promise<HTMLElement> {
  const element = document.createElement(name);
  element.dataset.zqBindingProvider = 'none';
  element.style.cssText = 'width: 400px; height: 300px';
  Object.assign(element, properties);
  document.body.append(element);
  await whenReady();
  return element;
}

/**
 * The provider for the grid stands on the view, so the expander finds the view through its
 * dataProvider. An observable array lets a test change rows later.
 */
function showGrid(plant: object[] | ko.ObservableArray<object>): Promise<HTMLElement> {
  const view = new FlattenedTreeDataProviderView(new ArrayTreeDataProvider(plant, { keyAttributes: 'id' }));
  const data = new RowDataGridProvider(view, { columns: { databody: ['id'] } });
  return show('zq-data-grid', { data, cell: { renderer } });
}

const getIcons = (element: Element) => [...element.querySelectorAll<HTMLElement>('zq-row-expander a')];

/**
 * Leaves have no such attribute and give null.
 */
const getStates = (element: Element) => getIcons(element).map((icon) => icon.getAttribute('aria-expanded'));

it('opens the rows of a data grid by the keys of its current cell', async () => {
  const grid = await showGrid(PLANT);
  expect(getStates(grid)).toEqual(['false', 'false']);
  // There is one column, so the second cell is that of yard. Hall's expander hears the same keys
  // from the grid's root, but its row is not current and it stays closed.
  await userEvent.click(grid.querySelectorAll('.zq-datagrid-cell')[1]);
  await userEvent.keyboard('{ControlOrMeta>}{ArrowRight}{/ControlOrMeta}');
  await whenReady();
  expect(getStates(grid)).toEqual(['false', 'true', null]);
  await userEvent.keyboard('{ControlOrMeta>}{ArrowLeft}{/ControlOrMeta}');
  await whenReady();
  expect(getStates(grid)).toEqual(['false', 'false']);
});

it('opens rows also from a template, and says how each of them is', async () => {
  const view = new FlattenedTreeDataProviderView(new ArrayTreeDataProvider(PLANT, { keyAttributes: 'id' }));
  const main = await bind(
    `<zq-data-grid data="[[data]]">
      <template slot="cellTemplate" data-zq-as="cell">
        <zq-row-expander context="[[cell]]"></zq-row-expander>
      </template>
    </zq-data-grid>`,
    { data: new RowDataGridProvider(view, { columns: { databody: ['id'] } }) },
  );
  await userEvent.click(main.querySelector('.zq-datagrid-cell') as Element, { position: { x: 90, y: 5 } });
  const heard = [readSpoken()];
  for (const keys of ['{ControlOrMeta>}{ArrowRight}{/ControlOrMeta}', '{ArrowDown}', '{ArrowUp}']) {
    await userEvent.keyboard(keys);
    await whenReady();
    heard.push(readSpoken());
  }
  // A leaf has no state to tell, hence the bare level of row 2. Coming back to row 1 gives its
  // lasting state, Expanded, where the opening itself gave Row expanded.
  expect(heard).toEqual([
    'Row 1, Column 1, Level 1, Collapsed',
    'Row 1, Column 1, Level 1, Row expanded',
    'Row 2, Level 2',
    'Row 1, Level 1, Expanded',
  ]);
  // By the icon, and back to its cell.
  await userEvent.click(getIcons(main)[0]);
  await whenReady();
  await userEvent.keyboard('{Escape}');
  expect(readSpoken()).toBe('Row 1, Level 1, Row collapsed');
});

it('opens a row that changes while its icon is pressed', async () => {
  const plant = ko.observableArray<object>(PLANT);
  const grid = await showGrid(plant);
  // A copy with the same id: the row keeps its key while its data are new.
  const change = () => plant.splice(0, 1, { ...PLANT[0] });
  grid.addEventListener('mousedown', change, { once: true, capture: true });
  // The delay lets the change arrive before the button is released. If the icon were replaced by
  // then, press and release would meet different elements and the icon would get no click.
  await userEvent.click(getIcons(grid)[0], { delay: 200 });
  await whenReady();
  expect(getStates(grid)).toEqual(['true', null, null, 'false']);
  // Tab leads on from the grid, and the cell tells what the icon is for.
  expect(getIcons(grid).map(({ tabIndex }) => tabIndex)).toEqual([-1, -1, -1, -1]);
  const [icon] = getIcons(grid);
  expect(icon.getAttribute('aria-labelledby')).toBe(icon.closest('[role="gridcell"]')?.id);
});

it('opens the rows of an older source in a table', async () => {
  const data = new FlattenedTreeTableDataSource(new FlattenedTreeDataSource(new JsonTreeDataSource(PLANT)));
  const table = await show('zq-table', { data, columns: [{ id: 'id', renderer }] });
  await userEvent.click(getIcons(table)[0]);
  // The older source answers by an event, so the states are read again until they fit.
  await vi.waitFor(() => expect(getStates(table)).toEqual(['true', null, null, 'false']));
});
