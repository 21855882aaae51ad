/*
 * Checks in a real page what stands around the rows of a table: headers, column widths, footer,
 * the slot below the rows, the layout on paper and the disabled state. A test gives the table data
 * and columns, acts as the page or a person would, waits, and then reads texts and sizes from the
 * elements. Several tests hold back or break the provider's answers, to look at the table while
 * its rows are late or could not be read. Print layouts are read inside readOnPaper, with a style
 * sheet that sets the width of the paper.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import type { PlainRecord } from 'zqs/zqcore-base';
import 'zqs/zqinputnumber';
import type { TableColumn } from 'zqs/zqtable';
import { holdAnswers } from '../../../data/test/held-answers';
import { bind, readOnPaper, whenReady } from '../../../test/page';
import {
  addTable,
  COLUMNS,
  catchErrors,
  getHeader,
  getRows,
  getScroller,
  makeMachines,
  showTable,
  toProvider,
} from './table-page';

it('shows its header while the first rows are late', async () => {
  const data = toProvider(makeMachines(3));
  const iterator = data.fetchFirst({})[Symbol.asyncIterator]();
  let answer = () => {};
  const isAsked = new Promise<void>((resolve) => {
    answer = resolve;
  });
  // The provider's real iterator gives the rows, but each read first waits for the one promise
  // that the test resolves, so the table stays without rows for as long as the test needs.
  const next = () => isAsked.then(() => iterator.next());
  vi.spyOn(data, 'fetchFirst').mockReturnValue({ [Symbol.asyncIterator]: () => ({ next }) });
  const table = addTable({ data });
  await expect.poll(() => table.querySelector('.zq-table-skeleton')).toBeVisible();
  expect(getHeader(table, 1)).toBeVisible();
  answer();
  await whenReady();
  expect(getRows(table)).toHaveLength(3);
});

it('shows its header, and signs of late rows, when it was hidden before', async () => {
  let answer = () => {};
  const answered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  const table = addTable({ data: holdAnswers(toProvider(makeMachines(3)), () => answered) });
  table.style.display = 'none';
  // These are made while the table has no height to fill. Once it is shown their number has to fit
  // the real height, which is why it is checked again below.
  await expect.poll(() => table.querySelectorAll('.zq-table-skeleton').length).toBeGreaterThan(0);
  table.style.display = '';
  // Without this option an element with visibility: hidden would pass as visible.
  await expect.poll(() => getHeader(table, 1).checkVisibility({ visibilityProperty: true })).toBe(true);
  // As many as fill it.
  expect(table.querySelectorAll('.zq-table-skeleton').length).toBeGreaterThan(3);
  answer();
  await whenReady();
});

it('shows the same unit in headers and cells, also while rows are on their way', async () => {
  let [unit, answer] = ['°C', () => {}];
  let answered = Promise.resolve();
  // The renderer reads the unit when a cell is made, while headerText keeps the one from the call
  // of getColumns. A header and a cell can therefore differ unless both are made anew.
  const renderer = () => unit;
  const getColumns = () => [{ renderer, headerText: unit, sortable: 'enabled' as const }];
  const data = holdAnswers(toProvider(makeMachines(1)), () => answered);
  const table = await showTable({ data, columns: getColumns() });
  // The new promise has to be there before the click, which sorts and so makes the table read
  // again. The change of unit then falls into the time of waiting.
  answered = new Promise((resolve) => {
    answer = resolve;
  });
  await userEvent.click(getHeader(table, 0));
  unit = '°F';
  table.columns = getColumns();
  await expect
    .poll(() => [getHeader(table, 0), ...getRows(table)].map((each) => each.textContent))
    .toEqual(['°F', '°F']);
  answer();
  await whenReady();
});

it.each([
  ['first', ['columns', 'data']],
  ['afterwards', ['data', 'columns']],
])(
  'keeps the old rows and headers until other data come for which the page gives columns %s',
  async (_, names) => {
    let answer = () => {};
    const answered = new Promise<void>((resolve) => {
      answer = resolve;
    });
    // The renderer trims the field without asking whether the row has it. Columns that meet rows
    // of the other data would make it throw, so this also shows that the two are not mixed.
    const getColumns = (field: 'name' | 'place') => [
      {
        headerText: field,
        renderer: ({ row }: PlainRecord) => (row as Record<string, string>)[field].trim(),
      },
    ];
    const table = await showTable({ data: toProvider(makeMachines(1)), columns: getColumns('name') });
    const places = ko.observableArray([{ id: 0, place: 'Yard' }]);
    const data = holdAnswers(new ArrayDataProvider(places, { keyAttributes: 'id' }), () => answered);
    const news = { data, columns: getColumns('place') };
    // The header comes first and the rows follow, so a new header above an old row would read
    // ["place", "Press 0"], which neither of the allowed results matches.
    const read = () => [getHeader(table, 0), ...getRows(table)].map((each) => each.textContent);
    // The properties are set one by one in the order of the names, so for a moment the table has
    // the columns of one kind and the data of the other.
    for (const name of names) Object.assign(table, { [name]: news[name as keyof typeof news] });
    await new Promise(requestAnimationFrame);
    // An old row has the same key.
    places([{ id: 0, place: 'Hall' }]);
    await new Promise(requestAnimationFrame);
    // When they are late, signs of that take the place of the old ones.
    expect([['name', 'Press 0'], ['place']]).toContainEqual(read());
    answer();
    await whenReady();
    // The row was changed from "Yard" to "Hall" before the answer came, so the table must show
    // what the provider holds at the end.
    expect(read()).toEqual(['place', 'Hall']);
  },
);

it('keeps a header under the pointer that is cut off at the edge, and brings it into sight by keys', async () => {
  const pressed = vi.fn();
  const makeButton = () => Object.assign(document.createElement('button'), { onclick: pressed });
  const columns = ['a', 'b', 'c'].map((id) => ({ id, headerText: id, width: 250 }));
  const table = await showTable({
    data: toProvider(makeMachines(3)),
    columns: [...columns.slice(0, 2), { ...columns[2], headerRenderer: makeButton }],
  });
  const scroller = getScroller(table);
  // The third header begins at 500 and is cut off by the edge. Scrolling it into sight at the
  // press could move the button away from under the pointer before the click is complete, so
  // scrollLeft has to stay 0.
  await userEvent.click(getHeader(table, 2).querySelector('button')!);
  expect([pressed.mock.calls.length, scroller.scrollLeft]).toEqual([1, 0]);
  table.querySelector('table')!.focus();
  // The two keys lead away from the third header and back to it, and this time it has to be
  // scrolled into sight.
  await userEvent.keyboard('{ArrowLeft}{ArrowRight}');
  expect(scroller.scrollLeft).toBeGreaterThan(100);
});

it('makes its footer anew when rows change, but not while somebody is at work there', async () => {
  const rows = ko.observableArray(makeMachines(3));
  const footerRenderer = vi.fn(() => {
    const insert = document.createElement('button');
    insert.textContent = `${rows().length} machines`;
    return { insert };
  });
  const columns = [{ ...COLUMNS[0], footerRenderer }] as TableColumn[];
  const table = await showTable({ data: toProvider(rows), columns });
  const getButton = () => table.querySelector('tfoot button') as HTMLElement;
  const count = footerRenderer.mock.calls.length;
  // A new current row changes nothing in the data, so the footer must not be made again for it.
  table.currentRow = { rowKey: 1 };
  await whenReady();
  expect(footerRenderer).toHaveBeenCalledTimes(count);
  const button = getButton();
  button.focus();
  rows.push(...makeMachines(1, 50));
  await whenReady();
  // While the button has the focus it stays the same element with its old text. A new one would
  // take the focus away from the person; the count catches up after the blur.
  expect([getButton(), button.textContent]).toEqual([button, '3 machines']);
  button.blur();
  await expect.poll(() => getButton().textContent).toBe('4 machines');
});

it('shows totals below their numbers, also once rows have changed', async () => {
  const rows = ko.observableArray(makeMachines(3));
  const footerRenderer = () => `${rows().length}`;
  // Neither column names an alignment, so the table has to find out that load holds numbers and
  // put its total at the end as well.
  const columns = [{ field: 'name' }, { field: 'load' }].map((column) => ({ ...column, footerRenderer }));
  const table = await showTable({ data: toProvider(rows), columns });
  const getSides = () =>
    [...table.querySelectorAll('tfoot td')].map(
      (cell) => `${cell.textContent} ${getComputedStyle(cell).textAlign}`,
    );
  expect(getSides()).toEqual(['3 start', '3 end']);
  rows.push(...makeMachines(1, 50));
  await whenReady();
  expect(getSides()).toEqual(['4 start', '4 end']);
});

it('takes in columns that the page has changed in place, and still has one menu', async () => {
  // The copies keep the new header text out of COLUMNS, which other tests share. The table gets no
  // new array for the change, so only refresh can tell it.
  const columns = COLUMNS.map((column) => ({ ...column }));
  const table = await showTable({ data: toProvider(makeMachines(3)), columns });
  columns[0].headerText = 'Line';
  table.refresh();
  await whenReady();
  table.refresh();
  await whenReady();
  expect(getHeader(table, 0).textContent).toBe('Line');
  expect(document.querySelectorAll('[id$="_contextmenu"]')).toHaveLength(1);
});

it('hides a column without width, and leaves the others their places', async () => {
  const table = await showTable({
    data: toProvider(makeMachines(3)),
    columns: [{ field: 'id', headerText: 'Number', width: 0 }, ...COLUMNS],
  });
  expect(getHeader(table, 0)).not.toBeVisible();
  // The hidden column keeps its cell with a width of 0, so indexes still fit the columns. The next
  // cell begins at 0 and the third where that one ends, in the body as in the header.
  for (const cells of [getRows(table)[0].cells, [0, 1, 2].map((i) => getHeader(table, i))]) {
    expect([cells[0].offsetWidth, cells[1].offsetLeft]).toEqual([0, 0]);
    expect(cells[2].offsetLeft).toBe(cells[1].offsetWidth);
  }
});

it('says nothing of a column without width, which comes back as wide as the page says', async () => {
  const resizable = 'enabled';
  const hidden = { id: 'id', field: 'id', headerText: 'Number', width: 0, resizable } as const;
  const others = COLUMNS.map((column) => ({ ...column, resizable }) as const);
  const table = await showTable({ data: toProvider(makeMachines(3)), columns: [hidden, ...others] });
  table.querySelector('table')?.focus();
  // The second id in the list leads to the text for the current row. It names the machine and its
  // load, but not the value of the hidden column.
  const label = table.querySelector('table')?.getAttribute('aria-labelledby')?.split(' ')[1];
  expect(document.getElementById(label ?? '')?.textContent).toBe('Press 0, Load 0');
  const handle = getHeader(table, 1).querySelector('.zq-table-resize-handle')!;
  await userEvent.dragAndDrop(handle, getHeader(table, 2), { targetPosition: { x: 60, y: 5 } });
  // A drag has changed widths in between, while this column had none. What the page says now must
  // count, and not the 0 from before.
  table.columns = [{ ...hidden, width: 170 }, ...others];
  await whenReady();
  expect(getHeader(table, 0).offsetWidth).toBe(170);
});

it('keeps the widths that people give to columns until the page says otherwise', async () => {
  const number = { field: 'id', headerText: 'Number', width: 60 } as const;
  const name = { field: 'name', headerText: 'Machine', width: 100, resizable: 'enabled' } as const;
  const load = { field: 'load', headerText: 'Load' } as const;
  const table = await showTable({ data: toProvider(makeMachines(3)), columns: [number, name, load] });
  const getWidths = () => [0, 1].map((i) => getHeader(table, i).offsetWidth);
  const handle = getHeader(table, 1).querySelector('.zq-table-resize-handle')!;
  await userEvent.dragAndDrop(handle, getHeader(table, 2), { targetPosition: { x: 60, y: 5 } });
  const [, width] = getWidths();
  expect(width).toBeGreaterThan(140);
  // The steps build on each other. A new header text or another column's width leaves the dragged
  // width alone; a new width for the column itself, 120, replaces it. At the end the columns
  // change places and the page's 100 and 60 go with them.
  for (const [columns, widths] of [
    [
      [number, { ...name, headerText: 'Name' }, load],
      [60, width],
    ],
    [
      [{ ...number, width: 80 }, name, load],
      [80, width],
    ],
    [
      [number, { ...name, width: 120 }, load],
      [60, 120],
    ],
    [
      [name, number, load],
      [100, 60],
    ],
  ] as const) {
    table.columns = [...columns];
    await whenReady();
    expect(getWidths()).toEqual(widths);
  }
});

it('has room for all columns on paper, and is scrolled as before afterwards', async () => {
  const column = { field: 'name', width: 250 };
  const frozen = { ...column, frozenEdge: 'start' } as const;
  const columns = [frozen, frozen, column, column];
  const table = await showTable({ data: toProvider(makeMachines(3)), columns });
  const style = document.createElement('style');
  style.textContent = '@media print { zq-table { width: 300px !important } }';
  table.before(style);
  const scroller = getScroller(table);
  scroller.scrollLeft = 200;
  const edges = await readOnPaper(() => {
    const { left, right } = table.getBoundingClientRect();
    const cells = [...getRows(table)[1].cells].map((cell) => cell.getBoundingClientRect().left);
    return [...cells, right].map((edge) => Math.round(edge - left));
  });
  // Four columns of 250 pixels want 1000 and get 300, so each shrinks to 75. The frozen ones have
  // to stand beside the others here and not on top of them.
  expect(edges).toEqual([0, 75, 150, 225, 300]);
  // A page that isn't in a frame, as this one is, forgets it in Chromium.
  window.dispatchEvent(new Event('beforeprint'));
  // This plays the browser that loses the position during printing, between the two events. The
  // 200 must come back from what was noted at the first.
  scroller.scrollLeft = 0;
  window.dispatchEvent(new Event('afterprint'));
  expect(scroller.scrollLeft).toBe(200);
});

it('has columns on paper as wide as the page and people want them, as far as there is room', async () => {
  const name = { field: 'name', headerText: 'Machine', width: 100, resizable: 'enabled' } as const;
  const columns = [{ field: 'id', width: 60 }, name, { field: 'load' }];
  const table = await showTable({ data: toProvider(makeMachines(3)), columns });
  const style = document.createElement('style');
  table.before(style);
  const print = (width: number) => {
    style.textContent = `@media print { zq-table { width: ${width}px !important } }`;
    return readOnPaper(() => columns.map((_, i) => getHeader(table, i).offsetWidth));
  };
  // The widths 60 and 100 grow by the same twentieth, to 63 and 105, and the column without a
  // width takes the other 432 of the 600 pixels.
  expect(await print(600)).toEqual([63, 105, 432]);
  const handle = getHeader(table, 1).querySelector('.zq-table-resize-handle')!;
  await userEvent.dragAndDrop(handle, getHeader(table, 2), { targetPosition: { x: 100, y: 5 } });
  expect((await print(300))?.[1]).toBeGreaterThan(90);
});

it('has as much room on paper for what fields hold as on the screen', async () => {
  const main = await bind(
    `<style>@media print { zq-table { width: 240px !important } }</style>
    <zq-table style="width: 600px" data="[[data]]" columns="[[columns]]">
      <template slot="load"><zq-input-number label-hint="Load" label-edge="none" value="123456"></zq-input-number></template>
    </zq-table>`,
    { data: toProvider(makeMachines(2)), columns: [{ field: 'name' }, { template: 'load' }] },
  );
  const [table, input] = [main.querySelector('zq-table')!, main.querySelector('input')!];
  // On paper the table is only 240 pixels wide, but its pseudo-element keeps the 600 of the
  // screen.
  const onPaper = await readOnPaper(() => ({
    // Browsers shrink the page until this has room.
    width: getComputedStyle(table, '::after').width,
    isCut: input.scrollWidth > input.clientWidth,
  }));
  expect(onPaper).toEqual({ width: '600px', isCut: false });
});

it('gives a table in a cell no more room than that needs', async () => {
  const main = await bind(
    `<zq-table data="[[data]]" columns="[[outer]]">
      <template slot="inner"><zq-table data="[[data]]" columns="[[inner]]"></zq-table></template>
    </zq-table>`,
    { data: toProvider(makeMachines(2)), outer: [...COLUMNS, { template: 'inner' }], inner: COLUMNS },
  );
  expect(getScroller(main).scrollWidth).toBeLessThan(600);
});

it('leaves the widths of columns open where the page gives none', async () => {
  // Null has to mean that no width is given. Taken as 0 it would hide the column, as a width of 0
  // does.
  const open = { width: null, minWidth: null, maxWidth: null } as object;
  const table = await showTable({
    data: toProvider(makeMachines(3)),
    columns: [
      { ...COLUMNS[0], ...open },
      { ...COLUMNS[1], width: 100 },
    ],
  });
  expect(getHeader(table, 0).offsetWidth).toBeGreaterThan(400);
});

it.each([
  ['height', 'class="shown"', ''],
  ['max-height', 'class="shown"', ''],
  ['height', '', 'display:block'],
  ['max-height', '', 'display: block'],
])(
  'keeps what stands below its rows in sight within a %s when the page shows it as a block',
  async (size, attribute, style) => {
    const main = document.createElement('main');
    main.innerHTML = `<style>.shown { display: block }</style>
    <zq-table ${attribute} style="${style}; ${size}: 300px; width: 600px" data-zq-binding-provider="none">
    <p slot="bottom">Pages</p></zq-table>`;
    document.body.append(main);
    const table = main.querySelector('zq-table')!;
    Object.assign(table, { columns: COLUMNS, data: toProvider(makeMachines(300)) });
    await whenReady();
    const { bottom } = table.getBoundingClientRect();
    // The table is exactly as high as the page says, and only 25 of the 300 rows were read, so it
    // scrolls inside itself and doesn't grow with its rows.
    expect([bottom - table.getBoundingClientRect().top, getRows(table).length]).toEqual([300, 25]);
    const slot = table.querySelector<HTMLElement>('.zq-table-bottom-slot')!;
    expect(slot.getBoundingClientRect().bottom).toBeCloseTo(bottom, 0);
    slot.style.height = '90px';
    await expect.poll(() => slot.getBoundingClientRect().bottom).toBeCloseTo(bottom, 0);
    table.data = toProvider(makeMachines(2));
    await whenReady();
    // Two rows don't fill 300 pixels. A height keeps the table that high all the same, while under
    // a max-height it shrinks; in both cases the slot ends where the table ends.
    const isFixed = size === 'height';
    expect(table.offsetHeight === 300).toBe(isFixed);
    expect(slot.getBoundingClientRect().bottom).toBeCloseTo(table.getBoundingClientRect().bottom, 0);
    // Whatever the table does to lay itself out as a block must give way when the page hides it.
    table.style.display = 'none';
    expect(table.offsetHeight).toBe(0);
  },
);

it('shows a plain text below its rows, and no line where a binding has none', async () => {
  const sum = ko.observable('');
  const main = await bind(
    `<zq-table data="[[data]]" columns="[[columns]]">
      <zq-bind-if slot="bottom" test="[[true]]"> <zq-bind-text value="[[sum]]"></zq-bind-text> </zq-bind-if>
    </zq-table>`,
    { data: toProvider(makeMachines(3)), columns: COLUMNS, sum },
  );
  const slot = main.querySelector<HTMLElement>('.zq-table-bottom-slot')!;
  expect(slot.offsetHeight).toBe(0);
  sum('3 machines');
  await whenReady();
  expect(slot.offsetHeight).toBeGreaterThan(10);
});

it('lines up the cells of rows that the page makes without columns', async () => {
  const rows = makeMachines(3);
  // The long name needs more room than the others. If each row were laid out by itself, its second
  // cell would begin further to the right than those of the other rows.
  rows[2].name = 'A press with a longer name than the others';
  const main = await bind(
    `<zq-table style="width: 600px" data="[[data]]" add-row-display="top">
      <template slot="rowTemplate" data-zq-as="row"><tr><td><zq-bind-text value="[[row.data.name]]"></zq-bind-text></td><td>x</td></tr></template>
      <template slot="addRowTemplate"><tr><td><input></td><td></td></tr></template>
    </zq-table>`,
    { data: toProvider(rows) },
  );
  const all = [main.querySelector<HTMLTableRowElement>('.zq-table-add-row')!, ...getRows(main)];
  const places = all.map(({ cells }) => [cells[1].offsetLeft, cells[1].offsetTop]);
  expect(places[0][0]).toBeGreaterThan(200);
  // The add row and three body rows make four. The 0 says that the second cell stands beside the
  // first and not below it.
  expect(places).toEqual(Array(4).fill([places[0][0], 0]));
});

it('can only be read and scrolled while it is disabled', async () => {
  const table = await showTable({
    data: toProvider(makeMachines(40)),
    selectionMode: { row: 'multiple' },
    disabled: true,
  });
  const current = vi.fn();
  table.addEventListener('zqBeforeCurrentRow', current);
  const list = document.createElement('select');
  list.append(new Option('a'), new Option('b'));
  getHeader(table, 0).append(list);
  // With the focus in a list, the key b would normally choose the option b. The table has to stop
  // that even for a control that the page itself has put into a header.
  list.focus();
  await userEvent.keyboard('b');
  expect(list.value).toBe('a');
  const act = async () => {
    await userEvent.click(getRows(table)[1].cells[1]);
    // With force the click goes ahead although the box can't be used at that time.
    await userEvent.click(getRows(table)[2].cells[0].querySelector('input')!, { force: true });
    table.querySelector('table')?.focus();
    await userEvent.keyboard(' ');
    await whenReady();
    return table.querySelectorAll('.zq-table-body-row.zq-selected').length;
  };
  expect([await act(), current.mock.calls.length]).toEqual([0, 0]);
  // The same steps must select something now, which proves that it was the disabled state that
  // stopped them before.
  table.disabled = false;
  expect(await act()).toBeGreaterThan(0);
});

it('lets people read the other rows while it is disabled: by what stands below it, and by another try', async () => {
  catchErrors();
  const data = toProvider(makeMachines(3));
  const fetch = vi.spyOn(data, 'fetchFirst').mockImplementation(() => {
    throw new Error('down');
  });
  const table = await showTable({ data, disabled: true }, '<button slot="bottom">Next page</button>');
  const press = vi.fn();
  const below = table.querySelector<HTMLElement>('[slot=bottom]')!;
  below.addEventListener('click', press);
  // The click also gives the button the focus, so the Enter that follows presses it a second time.
  await userEvent.click(below);
  await userEvent.keyboard('{Enter}');
  expect(press).toHaveBeenCalledTimes(2);
  // The provider's own method is back before the notice is used, so the new try finds the rows.
  fetch.mockRestore();
  table.querySelector<HTMLElement>('.zq-failure-notice')!.focus();
  await userEvent.keyboard('{Enter}');
  await whenReady();
  expect(getRows(table)).toHaveLength(3);
});
