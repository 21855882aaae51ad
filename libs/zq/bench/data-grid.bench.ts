/** A data grid, beside a plain loop that places the same cells, far down in very long data, and while that changes. */
import ko from 'knockout';
import { expect, it } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/theme/brevin.css';
import 'zqs/zqdatagrid';
import type { DataGridProps } from 'zqs/zqdatagrid';
import { RowDataGridProvider } from 'zqs/zqrowdatagridprovider';
import { whenReady } from '../test/page';
import { measureGrowth, measureRatio } from './measure';

const COLUMNS = Array.from({ length: 40 }, (_, i) => `sensor ${i}`);

/**
 * Each row has 41 values, the id and 40 readings, which follow from the row and column: sensor 5
 * of row 3 is 21 + 5 = 26.
 */
const makeRows = (count: number) =>
  Array.from({ length: count }, (_, id) => ({
    id,
    ...Object.fromEntries(COLUMNS.map((name, i) => [name, (id * 7 + i) % 100])),
  }));

const toProvider = (rows: object[] | ko.ObservableArray<object>) =>
  new RowDataGridProvider(new ArrayDataProvider(rows as object[], { keyAttributes: 'id' }), {
    columns: { rowHeader: ['id'] },
    columnHeaders: { column: 'attributeName' },
  }) as DataGridProps['data'];

async function show(data: DataGridProps['data']) {
  const grid = document.createElement('zq-data-grid');
  // Set before the element joins the document. The grid has no Knockout bindings around it, and
  // its properties are assigned directly.
  grid.setAttribute('data-zq-binding-provider', 'none');
  grid.style.cssText = 'width: 900px; height: 500px';
  Object.assign(grid, { data, scrollPolicy: 'scroll' });
  document.body.append(grid);
  await whenReady();
  return grid;
}

/** The same cells at the same places, by nothing but a loop. */
function placeCells(rows: object[], count: { rows: number; columns: number }): HTMLElement {
  const parent = document.createElement('div');
  parent.className = 'zq-datagrid';
  parent.style.cssText = 'width: 900px; height: 500px; overflow: auto';
  for (const [i, row] of rows.slice(0, count.rows).entries()) {
    const line = document.createElement('div');
    line.className = 'zq-datagrid-row';
    line.style.cssText = `top: ${i * 40}px; height: 40px`;
    for (const [j, value] of Object.values(row).slice(0, count.columns).entries()) {
      const cell = document.createElement('div');
      cell.className = 'zq-datagrid-cell';
      cell.style.cssText = `inset-inline-start: ${j * 128}px; width: 128px`;
      cell.textContent = String(value);
      line.append(cell);
    }
    parent.append(line);
  }
  // The whole tree is joined to the document at the end, so the loop isn't charged for work on a
  // half-built grid.
  document.body.append(parent);
  return parent;
}

it('shows the first cells', async () => {
  const rows = makeRows(1000);
  const grid = await show(toProvider(rows));
  // A first grid tells how many rows and cells are really drawn of the 1000 rows, and the loop
  // then places just as many. Dividing the cells by the rows gives the columns.
  const rowCount = grid.querySelectorAll('.zq-datagrid-row').length;
  const count = { rows: rowCount, columns: grid.querySelectorAll('.zq-datagrid-cell').length / rowCount };
  grid.remove();
  const ratio = await measureRatio(
    `Showing ${count.rows} by ${count.columns} cells`,
    async () => {
      const shown = await show(toProvider(rows));
      // Asking for the rectangle forces the layout, on both sides, before the element is removed.
      shown.getBoundingClientRect();
      shown.remove();
    },
    () => {
      const parent = placeCells(rows, count);
      parent.getBoundingClientRect();
      parent.remove();
    },
  );
  expect(ratio).toBeLessThan(10);
});

async function prepareScrolling(rows: object[] | ko.ObservableArray<object>, start: number) {
  const grid = await show(toProvider(rows));
  const body = grid.querySelector('.zq-datagrid-databody') as HTMLElement;
  // Row numbers become pixels at 40 for each row, so a start at row 90,000 is at 3,600,000 pixels.
  body.scrollTop = start * 40;
  let way = 100;
  const step = async () => {
    if (Math.abs(body.scrollTop - start * 40) > 5000) way = -way;
    body.scrollTop += way;
    // The browser sends scroll events before it calls back for the frame, so the grid has heard of
    // the new position by then. Only after that does it make sense to wait until it is ready.
    await new Promise(requestAnimationFrame);
    await whenReady();
  };
  // Some steps are taken beforehand, so that the first drawing after the jump isn't measured.
  for (let i = 0; i < 5; i++) await step();
  return { grid, step };
}

it('scrolls as fast far down as at the top, with as many elements', async () => {
  const rows = makeRows(100_000);
  const [top, bottom] = [await prepareScrolling(rows, 100), await prepareScrolling(rows, 90_000)];
  // The sizes only name the two grids here, so a growth of 1 would be ten times the time.
  const growth = await measureGrowth(
    'Scrolling by some rows',
    [1, 10],
    (size) => (size === 1 ? top : bottom).step,
  );
  expect(growth).toBeLessThan(0.3);
  const countElements = (grid: Element) => grid.querySelectorAll('*').length;
  const [atTop, atBottom] = [countElements(top.grid), countElements(bottom.grid)];
  console.log(`Elements: ${atTop} at the top, ${atBottom} far down`);
  // Time alone wouldn't show rows that are kept after they have left the view, so the elements are
  // counted too.
  expect(atBottom).toBeLessThan(1.5 * atTop);
  for (const { grid } of [top, bottom]) grid.remove();
});

it('takes in many changed rows at once', async () => {
  // Three ways to touch every row at once: new objects under the same ids, the same objects in the
  // opposite order, and a list that is emptied and filled again. In the last, splice(0) takes out
  // all rows and returns them, so the list changes twice in one run.
  const changes: [string, (rows: ko.ObservableArray<object>) => unknown][] = [
    ['Renewing rows', (rows) => rows(rows().map((row) => ({ ...row })))],
    ['Reversing rows', (rows) => rows.reverse()],
    ['Filling the list again', (rows) => rows(rows.splice(0))],
  ];
  for (const [name, change] of changes) {
    const grids: Element[] = [];
    // Each kind of change gets new lists and grids, so that none starts from what the one before
    // has left behind.
    const rows = [2000, 20_000].map((size) => ko.observableArray<object>(makeRows(size)));
    for (const list of rows) grids.push(await show(toProvider(list)));
    const growth = await measureGrowth(name, [2000, 20_000], (size) => async () => {
      change(rows[size === 2000 ? 0 : 1]);
      await whenReady();
    });
    expect(growth).toBeLessThan(2);
    for (const grid of grids) grid.remove();
  }
});

it('scrolls while a hundred rows change each second', async () => {
  const rows = ko.observableArray<object>(makeRows(10_000));
  const [still, changing] = [
    await prepareScrolling(makeRows(10_000), 100),
    await prepareScrolling(rows, 100),
  ];
  const timer = setInterval(() => {
    // Picks one of the rows 90 to 119, around row 100 where the scrolling starts, so that many
    // changes fall into what is drawn. The new row keeps its id and so replaces the old one under
    // the same key.
    const place = 90 + Math.floor(Math.random() * 30);
    rows.splice(place, 1, { ...rows()[place], 'sensor 1': Math.random() });
  }, 10);
  const ratio = await measureRatio('Scrolling under changes', changing.step, still.step);
  // Stopped before the check, as a failing one would otherwise leave the timer running. It ticks
  // while either grid is measured, so both sides bear the cost of the splices.
  clearInterval(timer);
  expect(ratio).toBeLessThan(2);
  for (const { grid } of [still, changing]) grid.remove();
});
