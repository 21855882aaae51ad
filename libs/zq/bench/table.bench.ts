/** A table of rows, beside the same cells by hand and by the binding library, and far down in a very long one. */
import ko from 'knockout';
import { expect, it } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/theme/brevin.css';
import 'zqs/zqbindings';
import 'zqs/zqtable';
import { whenReady } from '../test/page';
import { measureGrowth, measureRatio } from './measure';

const FIELDS = ['id', 'name', 'place', 'state', 'order', 'pieces', 'rejects', 'service'];
const COLUMNS = FIELDS.map((field) => ({ field, headerText: field }));

/**
 * Each field gets a text such as name 7, and the id set last replaces its text with the number 7.
 * The number is what serves as the key and is sorted by.
 */
const makeRows = (count: number) =>
  Array.from({ length: count }, (_, id) => ({
    ...Object.fromEntries(FIELDS.map((field) => [field, `${field} ${id}`])),
    id,
  }));

/**
 * With an observable array the provider follows later writes, so tests that change their rows pass
 * that and not its content.
 */
const toProvider = (rows: object[] | ko.ObservableArray<object>) =>
  new ArrayDataProvider(rows, { keyAttributes: 'id' });

/**
 * Leaves the new main in the page and gives it back. The caller removes it, or clears the whole
 * body when several tables were made.
 */
async function show(markup: string, viewModel: object): Promise<HTMLElement> {
  const main = document.createElement('main');
  main.innerHTML = markup;
  document.body.append(main);
  ko.applyBindings(viewModel, main);
  await whenReady();
  return main;
}

const TABLE = '<zq-table style="height: 400px" data="[[data]]" columns="[[columns]]"></zq-table>';
const TEMPLATED = `<zq-table style="height: 400px" data="[[data]]" columns="[[columns]]">
  <template slot="cellTemplate" data-zq-as="cell"><b><zq-bind-text value="[[cell.data]]"></zq-bind-text></b></template>
</zq-table>`;
/**
 * The inner foreach makes each column the current data, so the outer one names its row to keep it
 * within reach. The columns come from the root, as a row has none. The bold element matches the
 * cell template above.
 */
const PLAIN = `<div style="height: 400px; overflow: auto"><table><tbody data-bind="foreach: { data: data, as: 'row' }">
  <tr data-bind="foreach: $root.columns"><td><b data-bind="text: row[$data.field]"></b></td></tr></tbody></table></div>`;

/** What a page would write by hand, with the size of its columns. */
async function showByHand(rows: Record<string, unknown>[]): Promise<void> {
  const table = document.createElement('table');
  for (const row of rows) {
    const tr = table.insertRow();
    for (const field of FIELDS) tr.insertCell().textContent = String(row[field]);
  }
  const scroller = document.createElement('div');
  scroller.style.cssText = 'height: 400px; overflow: auto';
  scroller.append(table);
  document.body.append(scroller);
  await whenReady();
  // Asking for the size makes the browser lay out the table now. Otherwise the table could be
  // removed before its layout was done, and that cost would be missing from the plain side.
  table.getBoundingClientRect();
  scroller.remove();
}

/**
 * Both the component and the plain markup run through this, so each pays alike for parsing,
 * binding, waiting and removal. The data is made within the run, the columns are shared.
 */
const create = (markup: string, makeData: () => unknown) => async () => {
  ko.removeNode(await show(markup, { data: makeData(), columns: COLUMNS }));
};

it('shows the first rows of text', async () => {
  const rows = makeRows(25);
  const ratio = await measureRatio(
    'Showing 25 rows of text',
    create(TABLE, () => toProvider(rows)),
    () => showByHand(rows),
  );
  expect(ratio).toBeLessThan(20);
});

it('shows the first rows of a template', async () => {
  const rows = makeRows(25);
  const ratio = await measureRatio(
    'Showing 25 rows of a cell template',
    create(TEMPLATED, () => toProvider(rows)),
    create(PLAIN, () => rows),
  );
  expect(ratio).toBeLessThan(15);
});

it('scrolls as fast far down as at the top', async () => {
  // Scrolls to the end once for every 25 rows of the start, untimed: 4 times for 100 and 200 times
  // for 5000. The work it gives back then moves up by 300 pixels, away from the end where further
  // rows are asked for.
  const prepare = async (start: number) => {
    const main = await show(TABLE, { data: toProvider(makeRows(6000)), columns: COLUMNS });
    const scroller = main.querySelector<HTMLElement>('.zq-table-scroller')!;
    const step = async () => {
      scroller.scrollTop = scroller.scrollHeight;
      await new Promise(requestAnimationFrame);
      await whenReady();
    };
    for (let rows = 0; rows < start; rows += 25) await step();
    return async () => {
      scroller.scrollTop -= 300;
      await new Promise(requestAnimationFrame);
      await whenReady();
    };
  };
  const [top, bottom] = [await prepare(100), await prepare(5000)];
  // The sizes only name the two tables here, so a growth of 1 would be ten times the time.
  expect(
    await measureGrowth('Scrolling by a step', [1, 10], (size) => (size === 1 ? top : bottom)),
  ).toBeLessThan(0.3);
});

it('takes in thousands of changes at a cost in proportion to them', async () => {
  const rows = ko.observableArray<object>(makeRows(2000));
  // A text pattern replaces only its first match, which is the data attribute of the table. The
  // policy is set in front of it.
  const markup = TABLE.replace('data=', 'scroll-policy="loadAll" data=');
  const main = await show(markup, { data: toProvider(rows), columns: COLUMNS });
  // Counts the runs of both sizes together, so a name written by one is never the same as that
  // left by the other.
  let state = 0;
  const change = (count: number) => async () => {
    state++;
    // Only the first rows up to the count become new objects. The rest stay the same objects in
    // the same places, so the array always has 2000 rows and the sizes differ just in how many of
    // them changed.
    rows(rows().map((row, i) => (i < count ? { ...row, name: `state ${state}` } : row)));
    await whenReady();
  };
  expect(await measureGrowth('Changing rows', [100, 1000], change)).toBeLessThan(1.3);
  main.remove();
});

/** What a page would write by hand for very many rows: it makes only those that can be seen, wherever it is scrolled to. */
async function showPlainWindow(rows: Record<string, unknown>[], first: number): Promise<void> {
  const [scroller, table] = [document.createElement('div'), document.createElement('table')];
  scroller.style.cssText = 'height: 400px; overflow: auto';
  // As a block the table takes the height and padding as given, rather than sharing them out among
  // its rows.
  table.style.cssText = `display: block; box-sizing: border-box; height: ${rows.length * 40}px`;
  // Turns the scroll position into a row: 2,000,000 pixels give row 50,000, and the padding pushes
  // the rows made down to that place. The emptied table then gets 11 rows, ten that fill the 400
  // pixels and one for when the top row is partly hidden.
  const show = () => {
    const start = Math.floor(scroller.scrollTop / 40);
    table.style.paddingTop = `${start * 40}px`;
    table.replaceChildren();
    for (const row of rows.slice(start, start + 11)) {
      const tr = table.insertRow();
      tr.style.height = '40px';
      for (const field of FIELDS) tr.insertCell().textContent = String(row[field]);
    }
  };
  scroller.append(table);
  document.body.append(scroller);
  // Fills the table at the top first, as a page would before anyone scrolls, so the plain side
  // also draws twice.
  show();
  const isShown = new Promise<void>((resolve) => {
    scroller.onscroll = () => {
      show();
      // Behind the frame in which people see them.
      requestAnimationFrame(() => requestAnimationFrame(() => resolve()));
    };
  });
  scroller.scrollTop = first * 40;
  await isShown;
  expect(table.textContent).toContain(`name ${first}`);
  scroller.remove();
}

it('goes to the middle of very many rows', async () => {
  const rows = makeRows(100_000);
  const main = await show(TABLE, { data: toProvider([]), columns: COLUMNS });
  const table = main.querySelector('zq-table')!;
  // Reuses one table and gives it a new provider each run. The data must come before the position,
  // as the table starts out without rows. The check on arrival is part of each run.
  const go = async () => {
    table.data = toProvider(rows);
    table.scrollPosition = { rowIndex: 50_000 };
    await whenReady();
    expect(table.scrollPosition?.rowIndex).toBe(50_000);
  };
  const ratio = await measureRatio('Going to row 50,000', go, () => showPlainWindow(rows, 50_000));
  expect(ratio).toBeLessThan(20);
  // Afterwards the rows below those that were read again come in another way.
  const goAfterRefresh = async () => {
    // Each step is waited for, so that the refresh meets a table settled near the top and the jump
    // comes only after it is done. Without the waits the changes could fall together.
    table.data = toProvider(rows);
    table.scrollPosition = { rowIndex: 100 };
    await whenReady();
    table.refresh();
    await whenReady();
    table.scrollPosition = { rowIndex: 50_000 };
    await whenReady();
    expect(table.scrollPosition?.rowIndex).toBe(50_000);
  };
  // Here the plain jump is the measure, so the detour by way of row 100 and the refresh may cost
  // less than six times a jump alone.
  expect(await measureRatio('The same after a refresh', goAfterRefresh, go)).toBeLessThan(6);
  main.remove();
});

it('sorts very many rows at a cost in proportion to them', async () => {
  const markup = TABLE.replace('data=', 'scroll-policy="loadAll" data=');
  // A single column, so the first header cell found below is the one that sorts.
  const columns = [{ id: 'id', field: 'id', headerText: 'id', sortable: 'enabled' }];
  const prepare = async (count: number) => {
    const main = await show(markup, { data: toProvider(makeRows(count)), columns });
    return async () => {
      // Every run clicks the same header again, on a table that keeps the state the last run left.
      main.querySelector('th')?.click();
      await whenReady();
    };
  };
  const [few, many] = [await prepare(10_000), await prepare(100_000)];
  // A growth below 1 means that ten times the rows must take less than ten times as long.
  expect(
    await measureGrowth('Sorting', [10_000, 100_000], (size) => (size === 10_000 ? few : many)),
  ).toBeLessThan(1);
  document.body.replaceChildren();
});

it('goes on as fast far down as at the top', async () => {
  // Goes straight to the row instead of scrolling there block by block, and settles before the
  // timing. From row 100,000 there are still 10,000 rows below to go on to.
  const prepare = async (rowIndex: number) => {
    const main = await show(TABLE, { data: toProvider(makeRows(110_000)), columns: COLUMNS });
    main.querySelector('zq-table')!.scrollPosition = { rowIndex };
    await whenReady();
    const scroller = main.querySelector<HTMLElement>('.zq-table-scroller')!;
    return async () => {
      scroller.scrollTop = scroller.scrollHeight;
      await new Promise(requestAnimationFrame);
      await whenReady();
    };
  };
  const [top, bottom] = [await prepare(100), await prepare(100_000)];
  // The sizes only name the two tables here, so a growth of 1 would be ten times the time.
  expect(await measureGrowth('A further block', [1, 10], (size) => (size === 1 ? top : bottom))).toBeLessThan(
    0.3,
  );
  document.body.replaceChildren();
});

it('takes in hundreds of rows at the top, and thousands in another order', async () => {
  const rows = ko.observableArray<object>(makeRows(1000));
  const markup = TABLE.replace('data=', 'scroll-policy="loadAll" data=');
  const main = await show(markup, { data: toProvider(rows), columns: COLUMNS });
  // The added rows have the ids 1000 to 1599, so their keys do not clash with the old ones. The
  // old array stays whole, since each change writes another array in its place.
  const [old, added] = [rows(), makeRows(1600).slice(1000)];
  const change = async (next: object[]) => {
    rows(next);
    await whenReady();
  };
  const ratio = await measureRatio(
    '600 rows at the top',
    async () => {
      // A run puts the 600 rows on top and takes them out again, so every run starts from the same
      // 1000. The time thus covers both changes, against making 600 rows once by hand.
      await change([...added, ...old]);
      await change(old);
    },
    () => showByHand(added),
  );
  expect(ratio).toBeLessThan(20);
  const reversed = await measureRatio(
    '1000 rows in reverse order',
    () => change(rows().toReversed()),
    () => showByHand(makeRows(1000)),
  );
  expect(reversed).toBeLessThan(20);
  main.remove();
});
