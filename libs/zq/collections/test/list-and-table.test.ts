/*
 * Checks what lists, trees, tables and data grids owe to people who scroll, type and press buttons
 * while their data changes. The first tests run against a list and a table through one common set
 * of functions, which hides how each tells its rows and scroll position. The later ones bind
 * markup to observables, change the records between or during key strokes and mouse presses, and
 * then read the fields, the focus or what the page has saved. Where timing matters, a test
 * withholds the provider's answer or holds the mouse down until the change has come through.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqbindings';
import 'zqs/zqdatagrid';
import { DataProviderMutationEvent, DataProviderRefreshEvent } from 'zqs/zqdataprovider';
import 'zqs/zqinputtext';
import { RowDataGridProvider } from 'zqs/zqrowdatagridprovider';
import 'zqs/zqselectcombobox';
import 'zqs/zqtreeview';
import { holdAnswers } from '../../data/test/held-answers';
import { bind, whenReady } from '../../test/page';
import { getItems, showList } from '../list/test/list-page';
import {
  getRows,
  getScroller,
  getTexts,
  type Machine,
  makeMachines,
  showTable,
  toProvider,
} from '../table/test/table-page';
import { catchErrors, scrollThrough, whenScrolled } from './collection-page';

type Data = ReturnType<typeof toProvider>;

/** Presses the mouse on an element, moves it so many pixels to the right, and lets go when something has been done. */
async function holdMouse(element: Element, way: number, act: () => Promise<unknown>): Promise<void> {
  // The protocol's mouse events count from the browser's page, while an element's rectangle counts
  // from the frame in which the test runs, so the frame's place is added and its scale applied.
  // With a frame at 10 shown at half size, an element at 100 and 30 pixels of way give 10 + (100 +
  // 5 + 30) * 0.5 = 77.5.
  const frame = (window.frameElement as Element).getBoundingClientRect();
  // The test's page may be shown smaller than it is.
  const scale = frame.width / innerWidth;
  const { x, y, height } = element.getBoundingClientRect();
  const send = (type: string, moved: number, buttons = 1) =>
    cdp().send('Input.dispatchMouseEvent', {
      ...{ type: `mouse${type}` as 'mouseMoved', button: 'left', buttons, clickCount: 1 },
      ...{ x: frame.x + (x + 5 + moved) * scale, y: frame.y + (y + height / 2) * scale },
    });
  await send('Pressed', 0);
  if (way > 0) await send('Moved', way);
  try {
    await act();
  } finally {
    // Released even if act fails, or the button would stay down for the tests that follow.
    await send('Released', way, 0);
  }
}

/**
 * Resolves in the second frame from now, when the first one is over. It does not wait for
 * whenReady as whenScrolled does, so a test can use it while an answer is still held back.
 */
const whenPainted = () =>
  new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));

/** What a list and a table have in common for somebody who scrolls. */
const COLLECTIONS = {
  list: async (data: Data) => {
    const list = await showList({ data, scrollPolicyOptions: { fetchSize: 25 } });
    return {
      collection: list as HTMLElement,
      scroller: list,
      count: () => getItems(list).length,
      getTexts: () => getItems(list).map((item) => item.textContent?.trim()),
      getTopKey: () => list.scrollPosition?.key,
      goTo: (key: number, index: number) => Object.assign(list, { scrollPosition: { key, index } }),
    };
  },
  table: async (data: Data) => {
    const table = await showTable({ data });
    return {
      collection: table as HTMLElement,
      scroller: getScroller(table),
      count: () => getRows(table).length,
      getTexts: () => getTexts(table),
      getTopKey: () => table.scrollPosition?.rowKey,
      goTo: (rowKey: number, rowIndex: number) =>
        Object.assign(table, { scrollPosition: { rowKey, rowIndex } }),
    };
  },
};
/**
 * Taken from the object itself, so another collection added there runs through all tests that use
 * these kinds.
 */
const KINDS = Object.keys(COLLECTIONS) as (keyof typeof COLLECTIONS)[];

it.each(KINDS)('a %s that was busy when somebody scrolled reads on afterwards', async (kind) => {
  const data = toProvider(makeMachines(100));
  let answer = () => {};
  const answered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  // The original is kept bound to its provider before the property is replaced, so the new
  // function calls it and not itself.
  const fetchByKeys = data.fetchByKeys.bind(data);
  data.fetchByKeys = (parameters) => answered.then(() => fetchByKeys(parameters));
  const { scroller, count } = await COLLECTIONS[kind](data);
  expect(count()).toBe(25);
  // The event names key 1 without its record, so the collection has to fetch it by key and is busy
  // until answer is called.
  data.dispatchEvent(new DataProviderMutationEvent({ update: { keys: new Set([1]) } }));
  await whenPainted();
  scroller.scrollTop = (scroller.scrollHeight - scroller.clientHeight) * 0.8;
  await whenPainted();
  expect(count()).toBe(25);
  answer();
  await whenScrolled();
  expect(count()).toBe(50);
});

it.each(KINDS)('a %s reads its rows once, though others delete one each time', async (kind) => {
  const rows = ko.observableArray(makeMachines(100));
  let requests = 0;
  const deleteRow = async () => {
    requests++;
    // Nine deletions at most, so a collection that reads again after each of them comes to an end
    // and fails by its count instead of going on.
    if (requests < 10) rows.pop();
  };
  const { count } = await COLLECTIONS[kind](holdAnswers(toProvider(rows), deleteRow));
  expect([count(), requests]).toEqual([25, 1]);
});

it.each(KINDS.flatMap((kind) => ['any row', 'the first row'].map((start) => [kind, start] as const)))(
  'a %s that can read from %s on asks once more for a block that was lost far down',
  async (kind, start) => {
    catchErrors();
    let requests = 0;
    let isDown = false;
    const answer = async () => {
      requests++;
      if (isDown) throw new Error('The answer is lost');
    };
    const data = holdAnswers(toProvider(makeMachines(500)), async () => {}, answer);
    if (start === 'the first row') Object.assign(data, { getCapability: undefined });
    const { collection, scroller, count } = await COLLECTIONS[kind](data);
    for (let block = 2; block < 7; block++) {
      // Blocks 2 to 5 arrive and the answer to the sixth is lost, so the failure happens well
      // below the first rows.
      isDown = block === 6;
      scroller.scrollTop = scroller.scrollHeight;
      await whenScrolled();
    }
    // Counting starts anew after the failure, so the one request expected below is the one that
    // the notice makes. If there is no notice, nothing is clicked and requests stays 0.
    const before = count();
    isDown = false;
    requests = 0;
    collection.querySelector<HTMLElement>('.zq-failure-notice')?.click();
    await whenReady();
    expect([requests, count()]).toEqual([1, before + 25]);
  },
);

it.each(KINDS)('a %s that may not look for a row finds it beside its old place', async (kind) => {
  const data = holdAnswers(toProvider(makeMachines(500)), whenPainted);
  Object.assign(data, { getCapability: undefined });
  const { goTo, getTopKey } = await COLLECTIONS[kind](data);
  // Ids run from 0, so row 203 stands three places after the index given, and the collection has
  // to look around index 200 to find it.
  goTo(203, 200);
  await whenScrolled();
  expect(getTopKey()).toBe(203);
});

it.each(KINDS)('a %s goes to a row that its page wanted before there were any', async (kind) => {
  const rows = ko.observableArray<Machine>([]);
  const { collection, scroller, goTo, getTopKey } = await COLLECTIONS[kind](toProvider(rows));
  // The last way gives the collection a provider of its own, after which it no longer follows
  // rows. It must therefore stay last.
  const fill = {
    'by additions': () => ko.utils.arrayForEach(makeMachines(100), (row) => rows.push(row)),
    'by a refresh': () => rows(makeMachines(500)),
    'by other data': () => Object.assign(collection, { data: toProvider(makeMachines(500)) }),
  };
  const found: unknown[] = [];
  for (const [way, come] of Object.entries(fill)) {
    goTo(40, 40);
    await whenScrolled();
    come();
    await whenScrolled();
    found.push([way, getTopKey(), scroller.scrollTop > 0]);
    // Where somebody was in rows that have gone says nothing of others.
    rows([]);
    await whenScrolled();
    come();
    await whenScrolled();
    // A collection that has not moved may tell no key, which counts as the first row here.
    found.push([way, getTopKey() ?? 0, scroller.scrollTop > 0]);
    rows([]);
    await whenScrolled();
  }
  // Each way gives two results: row 40 as the page wished, then the top once the rows have gone
  // and come again.
  const expected = Object.keys(fill).flatMap((way) => [
    [way, 40, true],
    [way, 0, false],
  ]);
  expect(found).toEqual(expected);
});

it.each(KINDS)('a %s that has read all goes to a record that its page has just added', async (kind) => {
  const rows = ko.observableArray(makeMachines(60));
  const { scroller, goTo, getTopKey } = await COLLECTIONS[kind](holdAnswers(toProvider(rows), whenPainted));
  await scrollThrough(scroller);
  // The new record comes in at place 30 but goTo gives index 0, so only a search by key can lead
  // to it.
  rows.splice(30, 0, { id: 200, name: 'Lathe' });
  goTo(200, 0);
  await whenScrolled();
  expect(getTopKey()).toBe(200);
  // Where none has that key, the index counts.
  rows.pop();
  // No row has the key 300. The insertion was at 30, so row 10 still has key 10.
  goTo(300, 10);
  await whenScrolled();
  expect(getTopKey()).toBe(10);
});

it.each(KINDS)('a %s still gets to a row when all are read anew on the way there', async (kind) => {
  const data = toProvider(makeMachines(500));
  const { collection, scroller, goTo, getTopKey } = await COLLECTIONS[kind](holdAnswers(data, whenPainted));
  const readAnew = [
    () => data.dispatchEvent(new Event('refresh')),
    () => Object.assign(collection, { data: toProvider(makeMachines(500)) }),
  ];
  for (const [i, read] of readAnew.entries()) {
    const key = 200 + i * 200;
    // Nothing is awaited between the wish and the reading, so the rows are read anew before the
    // scroll has arrived. The first round aims at row 200, the second at row 400.
    goTo(key, key);
    read();
    await whenScrolled();
    // A key could be told without any move, so the scroll position is checked too: beyond 4000
    // pixels for row 200 and 8000 for row 400.
    expect([getTopKey(), scroller.scrollTop > key * 20]).toEqual([key, true]);
  }
});

// Places 24 and 25 are the last of the first block and the first of the next, the two sides of the
// seam.
it.each(KINDS.flatMap((kind) => [24, 25].map((place) => [kind, place] as const)))(
  'a %s has a new row (%i) in its place and as it is, though its block brings it as it was',
  async (kind, place) => {
    const rows = ko.observableArray(makeMachines(100));
    let steps: (() => void)[] = [];
    // Both callbacks take from one queue. It is empty during the first load, so nothing happens
    // then; later the first call adds the row and the second changes it.
    const takeStep = async () => steps.shift()?.();
    const { scroller, getTexts } = await COLLECTIONS[kind](holdAnswers(toProvider(rows), takeStep, takeStep));
    // From now on the next block begins with this row, though it is there.
    rows.splice(24, 0, ...rows.splice(24, 1));
    await whenScrolled();
    const [machine] = makeMachines(1, 200);
    const come = () => rows.splice(place, 0, machine);
    // As another row goes at once, one event tells of all.
    const change = () => {
      rows.splice(place, 1, { ...machine, name: 'Lathe' });
      rows.shift();
    };
    steps = [come, change];
    scroller.scrollTop = scroller.scrollHeight;
    await whenScrolled();
    expect(getTexts().slice(0, 30)).toEqual(rows.slice(0, 30).map(({ name }) => name));
  },
);

it.each([
  ['zq-list-view', 'zq-list-view', requestAnimationFrame],
  ['zq-table', '.zq-table-scroller', requestAnimationFrame],
  // As long as a grid waits for its user to come to rest.
  ['zq-data-grid', '.zq-datagrid-databody', (set: () => void) => setTimeout(set, 100)],
])('a bound %s goes where its page wants while it reports a scroll', async (tag, selector, wait) => {
  const position = ko.observable<object>({});
  const content = `<${tag} style="height: 200px" data="[[data]]" columns='[{ "field": "name" }]'
    scroll-position="{{position}}"></${tag}>`;
  const main = await bind(content, { data: toProvider(makeMachines(20)), position });
  const scroller = main.querySelector(selector) as HTMLElement;
  const set = () => position({ y: 100 });
  // Scroll events of an element do not bubble, so the page hears them on its outer element only in
  // the capture phase. Once is needed, as the move to 100 scrolls again and would set the position
  // anew.
  main.addEventListener('scroll', () => wait(set), { capture: true, once: true });
  scroller.scrollTop = 30;
  await expect
    .poll(() => [scroller.scrollTop, position()])
    .toEqual([100, expect.objectContaining({ y: 100 })]);
});

it.each([
  ['zq-list-view', 'zq-list-view'],
  ['zq-table', '.zq-table-scroller'],
])('a %s goes on with its user when its page only hands back where it was', async (tag, selector) => {
  const position = ko.observable<object>({});
  const content = `<${tag} style="height: 200px" data="[[data]]" columns='[{ "field": "name" }]'
    scroll-position="{{position}}"></${tag}>`;
  const main = await bind(content, { data: toProvider(makeMachines(20)), position });
  const scroller = main.querySelector(selector) as HTMLElement;
  scroller.scrollTop = 30;
  await expect.poll(position).toMatchObject({ y: 30 });
  // A copy is a new object with the same values, so the binding gets a change that asks for
  // nothing new.
  const handBack = () => requestAnimationFrame(() => position({ ...position() }));
  main.addEventListener('scroll', handBack, { capture: true, once: true });
  scroller.scrollTop = 60;
  await expect.poll(position).toMatchObject({ y: 60 });
  expect(scroller.scrollTop).toBe(60);
});

it('leaves a table where its page has taken it last, also in the same row', async () => {
  const table = await showTable({ data: toProvider(makeMachines(50)) });
  table.scrollPosition = { rowKey: 3 };
  // Read back at once, before the page is ready. The second position keeps the rowKey and moves y
  // by 10, so a table that went by the key alone would stop 10 pixels short.
  const { y = 0 } = table.scrollPosition;
  table.scrollPosition = { ...table.scrollPosition, y: y + 10 };
  await whenReady();
  expect(getScroller(table).scrollTop).toBe(y + 10);
});

/**
 * Each column has its id as field and template too, so a slot named name or load fills the column
 * of that name.
 */
const COLUMNS = JSON.stringify(['name', 'load'].map((id) => ({ id, field: id, template: id })));
/**
 * The field is required, so it refuses an empty text, and the output beside it shows whether a
 * change of load has arrived in the row.
 */
const makeContent = (
  value: string,
  load: string,
) => `<zq-input-text value="[[${value}]]" required="true" on-value-changed="[[save]]"></zq-input-text>
  <output><zq-bind-text value="[[${load}]]"></zq-bind-text></output>`;

it.each([
  [
    'list',
    `<zq-list-view data="[[data]]"><template slot="itemTemplate" data-zq-as="item">
      <div>${makeContent('item.data.name', 'item.data.load')}</div></template></zq-list-view>`,
  ],
  [
    'cell of a table',
    `<zq-table data="[[data]]" columns='${COLUMNS}'><template slot="name" data-zq-as="cell">
      ${makeContent('cell.data', 'cell.row.load')}</template></zq-table>`,
  ],
  [
    'row of a table',
    `<zq-table data="[[data]]" columns='${COLUMNS}'><template slot="rowTemplate" data-zq-as="row">
      <tr><td>${makeContent('row.data.name', 'row.data.load')}</td><td></td></tr></template></zq-table>`,
  ],
  [
    'cell of a data grid',
    `<zq-data-grid style="height: 200px; width: 400px" header.column.style="width: 300px" data="[[grid]]">
      <template slot="cellTemplate" data-zq-as="cell">
      ${makeContent('cell.item.data.data', 'cell.item.metadata.rowItem.data.load')}</template></zq-data-grid>`,
  ],
])('lets users type on in a %s when something else in its row changes', async (_, content) => {
  const rows = ko.observableArray(makeMachines(1));
  const data = toProvider(rows);
  const grid = new RowDataGridProvider(data as never, { columns: { databody: ['name'] } });
  // Changes that do not come from the field itself are passed over, so a value that the rows have
  // just given is not written back to them.
  const save = ({ detail }: CustomEvent) =>
    detail.updatedFrom === 'internal' && rows([{ ...rows()[0], name: detail.value }]);
  const main = await bind(`${content}<button>Next</button>`, { data, grid, save });
  const getField = () => main.querySelector('input') as HTMLInputElement;
  const read = () => [getField().value, main.querySelector('output')?.textContent];
  await userEvent.click(getField());
  await userEvent.keyboard('{End}ab');
  // The row gets a new record between two key strokes. If the field were made anew, it would lose
  // the focus and the c would not reach it.
  rows([{ ...rows()[0], load: 99 }]);
  await whenReady();
  await userEvent.keyboard('c');
  await userEvent.click(main.lastElementChild as Element);
  await whenReady();
  expect(read()).toEqual(['Press 0abc', '99']);

  // What a field has refused goes once somebody presses something else, as Cancel.
  await userEvent.fill(getField(), '');
  await userEvent.click(main.lastElementChild as Element);
  // The empty text was refused and never reached rows, so the next record brings back the saved
  // name.
  rows([{ ...rows()[0], load: 98 }]);
  await whenReady();
  expect(read()).toEqual(['Press 0abc', '98']);
});

it.each([
  [
    'table',
    `<zq-table data="[[data]]" columns='${COLUMNS}'>
      <template slot="name" data-zq-as="cell">LIMITED</template>
      <template slot="load" data-zq-as="cell">OTHER</template></zq-table>`,
    'cell.row',
  ],
  [
    'data grid',
    `<zq-data-grid style="height: 200px; width: 700px" header.column.style="width: 300px" data="[[grid]]">
      <template slot="cellTemplate" data-zq-as="cell"><zq-bind-if test="[[cell.item.columnIndex === 0]]">LIMITED</zq-bind-if>
        <zq-bind-if test="[[cell.item.columnIndex === 1]]">OTHER</zq-bind-if></template></zq-data-grid>`,
    'cell.item.metadata.rowItem.data',
  ],
])('keeps what a cell of a %s has refused while people fill in the next one', async (_, content, row) => {
  const rows = ko.observableArray(makeMachines(1));
  const data = toProvider(rows);
  const grid = new RowDataGridProvider(data as never, { columns: { databody: ['name', 'load'] } });
  const take = ({ detail }: CustomEvent) => rows([{ ...rows()[0], load: detail.value }]);
  // Both collections get the same fields and differ only in the path to the record, which is put
  // in where LIMITED and OTHER stand.
  const cells = content
    .replace('LIMITED', `<zq-input-text value="[[${row}.name]]" required="true"></zq-input-text>`)
    .replace('OTHER', `<zq-input-text value="[[${row}.load]]" on-value-changed="[[take]]"></zq-input-text>`);
  const main = await bind(`${cells}<button>Cancel</button>`, { data, grid, take });
  const getFields = () => [...main.querySelectorAll('input')];
  await userEvent.fill(getFields()[0], '');
  await userEvent.fill(getFields()[1], '3');
  // Enter saves the second field, which replaces the record of the very row in which the first
  // field still holds its refused text.
  await userEvent.keyboard('{Enter}');
  await whenReady();
  expect(getFields().map(({ value }) => value)).toEqual(['', '3']);
  await userEvent.click(main.lastElementChild as Element);
  rows([{ ...rows()[0], load: 4 }]);
  await whenReady();
  expect(getFields().map(({ value }) => value)).toEqual(['Press 0', '4']);
});

it.each([
  [
    'cell of a table',
    'cell.row',
    `<zq-table data="[[data]]" columns='${COLUMNS}'><template slot="name" data-zq-as="cell">FIELD</template></zq-table>`,
  ],
  [
    'row of a table',
    'row.data',
    `<zq-table data="[[data]]" columns='${COLUMNS}'><template slot="rowTemplate" data-zq-as="row">
      <tr><td>FIELD</td><td></td></tr></template></zq-table>`,
  ],
  [
    'cell of a data grid',
    'cell.item.metadata.rowItem.data',
    `<zq-data-grid style="height: 200px; width: 400px" header.column.style="width: 300px" data="[[grid]]">
      <template slot="cellTemplate" data-zq-as="cell">FIELD</template></zq-data-grid>`,
  ],
])(
  'leaves a field in a %s to who is at work there, though its value changes meanwhile',
  async (_, row, content) => {
    // One field shows an expression, which cannot be written back, the other is a plain input with
    // its value bound. Nothing listens for entries in either, so what people type never reaches
    // rows.
    const fields = [
      `<zq-input-text value="[['No. ' + ${row}.name]]"></zq-input-text>`,
      `<input :value="[[${row}.name]]">`,
    ];
    const entries: string[] = [];
    const others: string[] = [];
    for (const field of fields) {
      const rows = ko.observableArray(makeMachines(1));
      const data = toProvider(rows);
      const grid = new RowDataGridProvider(data as never, { columns: { databody: ['name'] } });
      const main = await bind(content.replace('FIELD', field), { data, grid });
      const input = main.querySelector('input') as HTMLInputElement;
      await userEvent.click(input);
      await userEvent.keyboard('{End}ab');
      // The name changes under the typed text: Press 0ab has to stay in the field, and Oven may
      // show only after people have left it.
      rows([{ ...rows()[0], name: 'Oven' }]);
      await whenReady();
      // The page takes its time to save this.
      await userEvent.keyboard('c{Enter}');
      rows([{ ...rows()[0], load: 99 }]);
      await whenReady();
      // The same element is asked as before, since an equal text in a new one would still have
      // cost people their focus.
      entries.push(input.isConnected ? input.value : 'gone');
      // It has refused or discarded it.
      input.blur();
      rows([{ ...rows()[0], load: 100 }]);
      await whenReady();
      others.push(main.querySelector('input')?.value ?? 'gone');
    }
    expect(entries).toEqual(['No. Press 0abc', 'Press 0abc']);
    expect(others).toEqual(['No. Oven', 'Oven']);
  },
);

it.each([
  [
    'table',
    'cell.data',
    'cell.columnIndex',
    `<zq-table data="[[data]]" columns='[{ "field": "name" }, { "field": "place" }, { "field": "shift" }]'>
      <template slot="cellTemplate" data-zq-as="cell">CONTENT</template></zq-table>`,
  ],
  [
    'data grid',
    'cell.item.data.data',
    'cell.item.columnIndex',
    `<zq-data-grid style="height: 200px; width: 700px" data="[[grid]]">
      <template slot="cellTemplate" data-zq-as="cell">CONTENT</template></zq-data-grid>`,
  ],
])(
  'lets users fill in one cell of a %s after the other while its page saves each entry at once',
  async (_, value, index, content) => {
    const columns = ['name', 'place', 'shift'];
    const rows = ko.observableArray([{ id: 1, name: '', place: '', shift: '' }]);
    const data = new ArrayDataProvider(rows, { keyAttributes: 'id' });
    const grid = new RowDataGridProvider(data, { columns: { databody: columns } });
    // The column comes as a number, so 1 stands for place. The record is replaced at once, while
    // people are on their way to the next cell.
    const save = (column: number, { detail }: CustomEvent) =>
      detail.updatedFrom === 'internal' &&
      rows.splice(0, 1, { ...rows()[0], [columns[column]]: detail.value });
    const press = vi.fn();
    const fields = `<zq-input-text value="[[${value}]]" on-value-changed="[[(event) => save(${index}, event)]]"></zq-input-text>
    <b on-click="[[press]]">Press</b> <button>Go on</button>`;
    const main = await bind(content.replace('CONTENT', fields), { data, grid, save, press });
    await userEvent.click(main.querySelector('input') as Element);
    // Each cell has a field and a button that take the focus, so it takes two Tabs to get from one
    // field to the next.
    await userEvent.keyboard('one{Tab}{Tab}two{Tab}{Tab}three');
    // The mouse stays down for 50 milliseconds. Pressing takes the focus from the third field,
    // which saves and changes the row, and the release must still make a click.
    await userEvent.click(main.querySelector('b') as Element, { delay: 50 });
    await whenReady();
    expect(rows()).toEqual([{ id: 1, name: 'one', place: 'two', shift: 'three' }]);
    expect(press).toHaveBeenCalledOnce();
  },
);

/** How a row is called in the templates of a collection, and what shows one with this content in its rows. */
const ACTING_ROWS = [
  [
    'list',
    'item.data',
    '<zq-list-view data="[[data]]"><template slot="itemTemplate" data-zq-as="item"><p>CONTENT</p></template></zq-list-view>',
  ],
  [
    'tree',
    'item.data',
    '<zq-tree-view data="[[data]]"><template slot="itemTemplate" data-zq-as="item"><p>CONTENT</p></template></zq-tree-view>',
  ],
  [
    'table',
    'cell.row',
    `<zq-table data="[[data]]" columns='[{ "field": "name" }]'>
      <template slot="cellTemplate" data-zq-as="cell">CONTENT</template></zq-table>`,
  ],
  [
    'data grid',
    'cell.item.metadata.rowItem.data',
    `<zq-data-grid style="height: 300px; width: 400px" data="[[grid]]">
      <template slot="cellTemplate" data-zq-as="cell">CONTENT</template></zq-data-grid>`,
  ],
];

it.each(ACTING_ROWS)(
  'lets people press a button in a %s on their way from its filter',
  async (kind, row, content) => {
    // ROW gives way to the path to the record, so that each collection hands remove the id of its
    // own row.
    const button = '<button on-click="[[() => remove(ROW.id)]]">Delete</button>';
    const markup = `<input>${content.replace('CONTENT', button.replace('ROW', row))}`;
    const removed: number[] = [];
    // The page tells in its own way that only some rows are left.
    for (const way of ['another provider', 'refresh']) {
      let wanted = '';
      const isWanted = ({ name }: Machine) => name.includes(wanted);
      const makeProvider = () => {
        const provider = toProvider(makeMachines(6));
        const fetchFirst = provider.fetchFirst.bind(provider);
        const filterCriterion = { filter: isWanted } as never;
        provider.fetchFirst = (parameters) => fetchFirst({ ...parameters, filterCriterion });
        // A tree asks its provider for children, and null says that a row has none.
        return kind === 'tree' ? Object.assign(provider, { getChildDataProvider: () => null }) : provider;
      };
      const data = ko.observable(makeProvider());
      const grid = ko.pureComputed(
        () => new RowDataGridProvider(data(), { columns: { databody: ['name'] } }),
      );
      const main = await bind(markup, { data, grid, remove: (id: number) => removed.push(id) });
      const input = main.querySelector('input') as HTMLInputElement;
      // A change event fires as the field loses the focus, so the rows begin to go at the moment
      // the mouse goes down on the button.
      input.addEventListener('change', () => {
        wanted = input.value;
        if (way === 'refresh') data().dispatchEvent(new DataProviderRefreshEvent());
        else data(makeProvider());
      });
      await userEvent.click(input);
      await userEvent.keyboard('4');
      // Button 4 belongs to the row Press 4 while all six are shown. The 100 milliseconds leave
      // time for the others to go before the mouse comes up, and the click must still reach that
      // row.
      await userEvent.click(main.querySelectorAll('button')[4], { delay: 100 });
      await whenReady();
      main.remove();
    }
    expect(removed).toEqual([4, 4]);
  },
);

// A data grid makes the cells of a changed row anew.
it.each(ACTING_ROWS.slice(0, 3))(
  'gives a row of a %s its new record while people press a button there',
  async (_, row, content) => {
    const sent: string[] = [];
    const buttons = `<input><button on-click="[[() => sent.push(${row}.name)]]">Send</button>`;
    const rows = ko.observableArray(makeMachines(6));
    let reads = 0;
    const data = holdAnswers(toProvider(rows), async () => reads++);
    // Where the content is no tree, false is assigned, which Object.assign ignores.
    Object.assign(data, content.includes('tree') && { getChildDataProvider: () => null });
    const main = await bind(`<input>${content.replace('CONTENT', buttons)}`, { data, sent });
    const input = main.querySelector('input') as HTMLInputElement;
    input.addEventListener('change', () => {
      data.dispatchEvent(new DataProviderRefreshEvent());
      rows.splice(4, 1, { id: 4, name: 'new' });
    });
    await userEvent.click(input);
    await userEvent.keyboard('4');
    const button = main.querySelectorAll('button')[4];
    // Set back after the first load, so that the poll below waits for a reading that the press has
    // set off.
    reads = 0;
    await holdMouse(button, 0, async () => {
      await expect.poll(() => reads).toBeGreaterThan(0);
      await whenPainted();
    });
    await whenReady();
    // The last entry shows that the button spoke for the new record, and the focus shows that it
    // is still the same element.
    expect([sent.at(-1), document.activeElement]).toEqual(['new', button]);
  },
);

it.each([
  ['on a button beside it', 'button', 0],
  ['to mark text in it', 'td', 30],
])(
  'shows the rows that a filter leaves in a table while people hold the mouse down %s',
  async (_, place, way) => {
    const rows = ko.observableArray(makeMachines(6));
    const table = `<zq-table data="[[data]]" columns='[{ "field": "name" }]'></zq-table>`;
    const main = await bind(`<input><button>Beside</button>${table}`, { data: toProvider(rows) });
    const input = main.querySelector('input') as HTMLInputElement;
    input.addEventListener('change', () => rows(rows().slice(4)));
    await userEvent.click(input);
    await userEvent.keyboard('4');
    const area = main.querySelector(place) as Element;
    // The poll runs between press and release, so a table that kept its old rows until the mouse
    // came up would fail it.
    await holdMouse(area, way, () => expect.poll(() => getRows(main).length).toBe(2));
  },
);

it('shows what users have entered in a table though the answer to a refresh is still on its way', async () => {
  const rows = ko.observableArray(makeMachines(1));
  let answer: Promise<void> | undefined;
  // The variable is read at each request: undefined lets the first load through, and the promise
  // set later holds the refresh.
  const data = holdAnswers(toProvider(rows), async () => answer);
  const save = ({ detail }: CustomEvent) =>
    detail.updatedFrom === 'internal' && rows.splice(0, 1, { ...rows()[0], name: detail.value });
  const field = '<zq-input-text value="[[cell.data]]" on-value-changed="[[save]]"></zq-input-text>';
  const table = `<zq-table data="[[data]]" columns='${COLUMNS}'><template slot="name" data-zq-as="cell">${field}</template></zq-table>`;
  const main = await bind(table, { data, save });
  let release = () => {};
  answer = new Promise((resolve) => {
    release = resolve;
  });
  data.dispatchEvent(new DataProviderRefreshEvent());
  const input = main.querySelector('input') as HTMLInputElement;
  await userEvent.click(input);
  rows.splice(0, 1, { ...rows()[0], load: 99 });
  await userEvent.keyboard('{End}abc{Tab}');
  // The saved record makes the row anew, so the old field goes, and the new one has to show the
  // entry although the refresh is still unanswered.
  await expect.poll(() => input.isConnected).toBe(false);
  expect(main.querySelector('input')?.value).toBe('Press 0abc');
  release();
  await whenReady();
});

it.each([
  [
    'table',
    `<zq-table data="[[data]]" columns='[{ "field": "name" }]'
      on-zq-before-current-row="[[ask]]" on-current-row-changed="[[show]]"></zq-table>`,
  ],
  [
    'data grid',
    `<zq-data-grid style="height: 200px; width: 400px" data="[[grid]]"
      on-zq-before-current-cell="[[ask]]" on-current-cell-changed="[[show]]"></zq-data-grid>`,
  ],
])('saves what people type beside a %s for the row that is current until then', async (_, collection) => {
  const data = toProvider(makeMachines(3));
  const grid = new RowDataGridProvider(data as never, { columns: { databody: ['name'] } });
  const current = ko.observable<number>();
  const name = ko.pureComputed(() => `Press ${current()}`);
  const saved: string[] = [];
  // Each entry notes the row that was current at the moment of saving, which is how the order of
  // the two shows.
  const save = ({ detail }: CustomEvent) =>
    detail.updatedFrom === 'internal' && saved.push(`${detail.value} in ${current()}`);
  // A table tells the current row as rowKey, a data grid as keys.row.
  const show = ({ detail: { value } }: CustomEvent) => current(value.rowKey ?? value.keys.row);
  const ask = vi.fn((event: Event) => event.preventDefault());
  const field = '<zq-input-text value="[[name]]" on-value-changed="[[save]]"></zq-input-text>';
  const main = await bind(`${collection}${field}`, { data, grid, name, save, show, ask });
  const input = main.querySelector('input') as HTMLInputElement;
  const enter = async (text: string, row: number) => {
    await userEvent.fill(input, text);
    // With one column, the cell's index is also the row's.
    await userEvent.click(main.querySelectorAll('.zq-table-data-cell, .zq-datagrid-cell')[row]);
    await whenReady();
  };
  // The page refuses the row, and no other one becomes the current one.
  await enter('one', 1);
  expect([ask.mock.calls.length, current(), document.activeElement]).toEqual([1, undefined, input]);
  ask.mockImplementation(() => {});
  await enter('two', 1);
  await enter('three', 2);
  // The text three was typed while row 1 was current and is saved for it, though the press that
  // ended the entry made row 2 current.
  expect(saved).toEqual(['one in undefined', 'two in undefined', 'three in 1']);
  expect([current(), input.value]).toEqual([2, 'Press 2']);
  // The page keeps the focus in the field.
  const leave = vi.fn();
  input.addEventListener('focusout', leave);
  // Prevented on its way down, the mouse press no longer moves the focus by itself, so the
  // collection must not take it from the field either.
  main.addEventListener('mousedown', (event) => event.preventDefault(), { capture: true });
  await enter('four', 0);
  expect(leave).not.toHaveBeenCalled();
});

const FIELDS = `<zq-select-one options='[{ "value": 1, "label": "Open" }]'></zq-select-one><input>`;

it.each([
  [
    'list',
    `<zq-list-view data="[[data]]"><template slot="itemTemplate"><p>${FIELDS}</p></template></zq-list-view>`,
  ],
  [
    'tree',
    `<zq-tree-view data="[[tree]]"><template slot="itemTemplate"><p>${FIELDS}</p></template></zq-tree-view>`,
  ],
  [
    'table',
    `<zq-table data="[[data]]" columns='[{ "template": "cell" }]'><template slot="cell">${FIELDS}</template></zq-table>`,
  ],
])(
  'leads people in the rows of a %s from the search box of a select to where they go',
  async (_, content) => {
    const machines = makeMachines(2);
    const tree = new ArrayTreeDataProvider<unknown, Machine>(machines, { keyAttributes: 'id' });
    const main = await bind(content, { data: toProvider(machines), tree });
    const [, select] = main.querySelectorAll('zq-select-one');
    // The plus picks the input right after a select, not one within it, first from the upper row
    // and then from the lower.
    const [above, next] = main.querySelectorAll<HTMLInputElement>('zq-select-one + input');
    await userEvent.click(select);
    await userEvent.keyboard('o{Tab}a');
    await userEvent.click(select);
    await userEvent.keyboard('o');
    // This time the way out of the search box is a press on a field in the other row, and the b
    // must land there.
    await userEvent.click(above);
    await userEvent.keyboard('b');
    expect([next.value, above.value]).toEqual(['a', 'b']);
  },
);
