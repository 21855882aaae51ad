/*
 * Runs a real grid in a browser page through moments when its place, data or visibility changes:
 * removal and return, hiding, new providers, failing reads, and life on a plain element. A test
 * typically makes rows whose ids count up from 0, shows them through a provider, disturbs the grid
 * and waits with whenReady before it reads cells. Rows are 20 pixels high unless a header style
 * says otherwise, so scrollTop 2000 and id 100 mean the same place. Provider methods are replaced
 * on single instances, so a failure or silence can begin and end in the middle of a test.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import type { DataGridProps } from 'zqs/zqdatagrid';
import { DataProviderRefreshEvent } from 'zqs/zqdataprovider';
import $ from 'zqs/zqjquery';
import { RowDataGridProvider } from 'zqs/zqrowdatagridprovider';
import { StallingProvider } from '../../../data/test/stalling-provider';
import { whenReady } from '../../../test/page';
import {
  addGrid,
  catchErrors,
  type GridElement,
  getBody,
  getCell,
  getHeader,
  getSortIcon,
  listen,
  makeRows,
  type Row,
  readCells,
  scrollTo,
  showGrid,
  toProvider,
} from './grid-page';

/**
 * One shared object, so that a test can hand the grid the very position it began with and still
 * expect it to be obeyed.
 */
const TOP = { y: 0 };
/**
 * The first column holds the id, which equals the row index until rows are removed or sorted.
 * Without rows this is undefined.
 */
const getFirst = (grid: Element) => readCells(grid)[0]?.[0];

it('comes back to its place with what has changed meanwhile, and leaves nothing behind', async () => {
  const rows = ko.observableArray(makeRows(500));
  const data = toProvider(rows);
  // The spies must be there before the grid is, or the listeners it adds at the start would not be
  // counted.
  const added = vi.spyOn(data as ArrayDataProvider<unknown, Row>, 'addEventListener');
  const removed = vi.spyOn(data as ArrayDataProvider<unknown, Row>, 'removeEventListener');
  const grid = await showGrid({ data, scrollPolicy: 'scroll' });
  await scrollTo(grid, 2000);
  await vi.waitFor(() => expect(grid.scrollPosition).toMatchObject({ y: 2000, rowKey: 100 }));
  const moved = document.createElement('section');
  document.body.append(moved);
  // Appending an element that is already in the page takes it out and puts it in again, and its
  // scroll offset is lost on the way. The grid has to restore it.
  moved.append(grid);
  await whenReady();
  expect(getFirst(grid)).toBe('100');
  grid.remove();
  await whenReady();
  // Compares with the number of additions so far, which includes those made after the move, so
  // each stay in the page must clean up after itself.
  expect(removed).toHaveBeenCalledTimes(added.mock.calls.length);
  // Ten rows above the place go while the grid is out of the page. The row with key 100 is then at
  // index 90, so the same first row needs scrollTop 90 * 20 = 1800.
  rows.splice(0, 10);
  moved.append(grid);
  await whenReady();
  expect([getFirst(grid), getBody(grid).scrollTop]).toEqual(['100', 1800]);
});

it('keeps its place when it moves while nobody sees it, or leaves right after scrolling', async () => {
  const grid = await showGrid({ data: toProvider(makeRows(500)), scrollPolicy: 'scroll' });
  await scrollTo(grid, 2000);
  const hidden = document.createElement('section');
  hidden.hidden = true;
  document.body.append(hidden);
  hidden.append(grid);
  // Waits until the body has no height, so that the grid has really been laid out as hidden before
  // it is shown again.
  await vi.waitFor(() => expect(getBody(grid).clientHeight).toBe(0));
  hidden.hidden = false;
  await vi.waitFor(() => expect([getBody(grid).scrollTop, getFirst(grid)]).toEqual([2000, '100']));
  hidden.hidden = true;
  // A body without a box ignores writes to scrollTop, so the grid has to remember this position
  // and apply it once it is seen: 120 * 20 = 2400.
  grid.scrollPosition = { rowIndex: 120 };
  await whenReady();
  hidden.hidden = false;
  await vi.waitFor(() => expect([getBody(grid).scrollTop, getFirst(grid)]).toEqual([2400, '120']));
  await scrollTo(grid, 3000);
  // No wait between the scroll helper and the removal: the place must be known by the time the
  // grid leaves.
  grid.remove();
  await whenReady();
  document.body.append(grid);
  await whenReady();
  expect([getBody(grid).scrollTop, getFirst(grid)]).toEqual([3000, '150']);
});

it('asks new data at once, also when the old never answers', async () => {
  const silent = toProvider(makeRows(20)) as ArrayDataProvider<unknown, Row>;
  // A promise that never settles stands for a provider that does not answer. Only this instance is
  // changed, so the provider set below reads normally.
  const reading = vi.spyOn(silent, 'fetchByOffset').mockReturnValue(new Promise(() => {}));
  // Not awaited as ready, because this grid can't become ready with its first data.
  const grid = addGrid({ data: silent as DataGridProps['data'] });
  await vi.waitFor(() => expect(reading).toHaveBeenCalled());
  grid.data = toProvider(makeRows(20));
  await whenReady();
  expect(getFirst(grid)).toBe('0');
});

it('finds the new end of sorted data that can not be counted', async () => {
  const rows = ko.observableArray(makeRows(30));
  const provider = toProvider(rows) as ArrayDataProvider<unknown, Row>;
  // Bound before the spy replaces the method. Taken later, it would be the mock itself, which
  // would then call itself without end.
  const read = provider.fetchByOffset.bind(provider);
  vi.spyOn(provider, 'getTotalSize').mockResolvedValue(-1);
  vi.spyOn(provider, 'fetchByOffset').mockImplementation(async (parameters) => {
    const result = await read(parameters);
    // Says that it is done only with an empty block, so the block with the last row does not yet
    // reveal the end.
    return { ...result, done: result.results.length === 0 };
  });
  const data = new RowDataGridProvider(provider);
  data.sortCriteria = [{ attribute: 'id', direction: 'ascending' }];
  const grid = await showGrid({ data: data as DataGridProps['data'], scrollPolicy: 'scroll' });
  await scrollTo(grid, 1000);
  // Id 100 is sorted behind 0 to 29 and becomes the row at index 30, past the end that the first
  // scroll has reached.
  rows.push({ id: 100, name: 'last' });
  await whenReady();
  await scrollTo(grid, 1000);
  expect(readCells(grid).at(-1)?.[0]).toBe('100');
});

it('takes in changes once it is seen', async () => {
  const rows = ko.observableArray(makeRows(50));
  const grid = addGrid({ data: toProvider(rows) });
  // Hidden in the same task in which it is added, so the browser never paints it with a size.
  grid.style.display = 'none';
  await whenReady();
  expect(grid.querySelector('.zq-datagrid-cell')).toBeNull();
  grid.style.display = '';
  await vi.waitFor(() => expect(getFirst(grid)).toBe('0'));
  grid.style.display = 'none';
  await vi.waitFor(() => expect(getBody(grid).clientHeight).toBe(0));
  // The change and the return come in the same task, so the grid can't have taken in the change
  // before it is shown.
  rows.splice(0, 5);
  grid.style.display = '';
  await vi.waitFor(() => expect(getFirst(grid)).toBe('5'));
  // A row height taken while hidden would be 0. This makes sure that it was measured with a
  // layout.
  expect(getCell(grid, 0, 0).offsetHeight).toBe(20);
});

it('takes in another look once it is seen, and keeps its place', async () => {
  const grid = await showGrid({ data: toProvider(makeRows(50)) });
  await scrollTo(grid, 100);
  grid.style.display = 'none';
  await vi.waitFor(() => expect(getBody(grid).clientHeight).toBe(0));
  const header = { row: { style: 'height: 25px' }, column: { style: 'height: 30px' } };
  // Class, row height and header height all change while nothing can be measured.
  Object.assign(grid, { cell: { className: 'late' }, header });
  await whenReady();
  grid.style.display = '';
  await vi.waitFor(() => expect(grid.querySelector('.late')).not.toBeNull());
  const columnHeader = grid.querySelector('.zq-datagrid-column-header') as HTMLElement;
  expect([getCell(grid, 5, 0).offsetHeight, columnHeader.offsetHeight]).toEqual([25, 30]);
  // The place is kept in pixels here. With rows of 25 pixels, 100 is the top of row 4, no longer
  // of row 5.
  expect(getBody(grid).scrollTop).toBe(100);
});

it('takes in another look also where its first rows come while it is hidden', async () => {
  const data = new StallingProvider<Row>(makeRows(50), { keyAttributes: 'id' });
  // The first read is held back, so that its rows arrive only after the grid is hidden and its
  // header options have changed.
  data.isStalled = true;
  const grid = addGrid({ data: data as DataGridProps['data'] });
  await vi.waitFor(() => expect(data.stalledCount).toBe(1));
  grid.style.display = 'none';
  grid.header = { row: { style: 'height: 25px' }, column: { style: 'height: 30px' } };
  data.answerLate();
  await whenReady();
  // The browser tells of sizes at the end of a frame.
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  grid.style.display = '';
  const getHeights = () =>
    [getCell(grid, 5, 0), getHeader(grid, 'column', 0, 0)].map((each) => each.offsetHeight);
  await expect.poll(getHeights).toEqual([25, 30]);
});

it('has all of its rows after it was read anew while it was hidden for less than a frame', async () => {
  const grid = await showGrid({ data: toProvider(makeRows(50)) });
  grid.style.display = 'none';
  // Unlike the tests above, this one does not wait for the body to lose its height, so the grid
  // may never be told that it was hidden.
  grid.refresh();
  await whenReady();
  grid.style.display = '';
  await expect.poll(() => getBody(grid).scrollHeight).toBeGreaterThan(getBody(grid).clientHeight);
  await scrollTo(grid, 100);
  expect(getFirst(grid)).toBe('5');
});

// Position and data can come in one call or one after the other. Object.assign sets the properties
// in the order written, so the second case has the position before the data.
it.each<[string, (grid: GridElement, data: DataGridProps['data']) => void]>([
  ['with them', (grid, data) => grid.setProperties({ data, scrollPosition: TOP })],
  ['before them', (grid, data) => Object.assign(grid, { scrollPosition: TOP, data })],
])('shows other data where the page has said so %s, also right after a scroll', async (_, change) => {
  const grid = await showGrid({
    data: toProvider(makeRows(500)),
    scrollPolicy: 'scroll',
    scrollPosition: TOP,
  });
  // Listens before scrollTop is set, and goes on as soon as the event has come, so that the change
  // meets a grid that has only just been scrolled.
  const scrolled = new Promise((resolve) =>
    getBody(grid).addEventListener('scroll', resolve, { once: true }),
  );
  getBody(grid).scrollTop = 2000;
  await scrolled;
  // 400 rows are 8000 pixels, so 2000 would still be a valid place. The top can only come from the
  // position that was asked for.
  change(grid, toProvider(makeRows(400)));
  await whenReady();
  expect([getFirst(grid), getBody(grid).scrollTop]).toEqual(['0', 0]);
});

// At 410 pixels, row 20 is first, since it covers 400 to 420. Index 900 of 200 rows ends at the
// last full view, which begins with row 189.
it.each<[string, DataGridProps['scrollPosition'], string]>([
  ['an index', { rowIndex: 70 }, '70'],
  ['a key, which counts more', { rowKey: 90, rowIndex: 70 }, '90'],
  ['pixels', { y: 410 }, '20'],
  ['rows that are not there any more', { rowIndex: 900 }, '189'],
])('begins where the page wants: %s', async (_, scrollPosition, first) => {
  const data = toProvider(makeRows(200));
  for (const scrollPolicy of ['scroll', 'auto'] as const) {
    const grid = await showGrid({ data, scrollPolicy, scrollPosition });
    // The policy is part of the comparison, so that a failure shows which round of the loop it
    // belongs to.
    expect([scrollPolicy, getFirst(grid)]).toEqual([scrollPolicy, first]);
  }
});

it.each<[string, (rows: ko.ObservableArray<Row>) => DataGridProps['data']]>([
  ['a data provider', toProvider],
  [
    'a data grid provider',
    (rows) =>
      new RowDataGridProvider(new ArrayDataProvider(rows, { keyAttributes: 'id' }), {
        columns: { rowHeader: ['id'], databody: ['id', 'name'] },
        columnHeaders: { column: 'attributeName' },
      }),
  ],
])('begins with nothing in %s, and shows what comes', async (_, makeData) => {
  const rows = ko.observableArray<Row>([]);
  const grid = await showGrid({ data: makeData(rows) });
  const readNotice = () => getBody(grid).nextElementSibling?.textContent;
  expect(readNotice()).toBe('Nothing to show');
  rows.push(...makeRows(3));
  await whenReady();
  expect(readCells(grid).map(([id]) => id)).toEqual(['0', '1', '2']);
  // Replaces the whole array, so the grid has to go back from rows to the notice, not just start
  // with it.
  rows([]);
  await whenReady();
  expect([readCells(grid), readNotice()]).toEqual([[], 'Nothing to show']);
});

// Changes may be immediate or take time. The caller awaits the result, which does no harm where it
// is no promise.
it.each<[string, (grid: GridElement) => unknown]>([
  ['is read anew', (grid) => grid.refresh()],
  ['shows fewer rows', (grid) => Object.assign(grid, { scrollPolicyOptions: { maxRowCount: 20 } })],
  [
    'comes back',
    async (grid) => {
      grid.remove();
      await whenReady();
      document.body.append(grid);
    },
  ],
])(
  'keeps the order that people have given its rows when it %s, until there are others',
  async (_, change) => {
    const grid = await showGrid({ data: toProvider(makeRows(30)) });
    // Two clicks, because ascending order would look just like the unsorted rows. Descending puts
    // 29 first.
    await userEvent.click(getSortIcon(grid));
    await userEvent.click(getSortIcon(grid));
    await whenReady();
    await change(grid);
    await whenReady();
    expect([getFirst(grid), getHeader(grid, 'column', 0, 0).ariaSort]).toEqual(['29', 'descending']);
    // The rows are equal to the old ones, so only a dropped sort order can bring 0 back to the
    // top.
    grid.data = toProvider(makeRows(30));
    await whenReady();
    expect(getFirst(grid)).toBe('0');
  },
);

it('says that there is nothing to show only once it knows', async () => {
  const data = new StallingProvider<Row>([], { keyAttributes: 'id' });
  const grid = await showGrid({ data: data as DataGridProps['data'] });
  // Looks at opacity too, because a notice may stay in the page and only be made transparent.
  const isSeen = () =>
    grid.querySelector('.zq-datagrid-empty-text')?.checkVisibility({ opacityProperty: true });
  data.isStalled = true;
  grid.refresh();
  await expect.poll(isSeen).toBe(false);
  data.answerLate();
  await whenReady();
  expect(isSeen()).toBe(true);
});

it('has nothing to scroll through while it has no data, and then its place again', async () => {
  const data = toProvider(makeRows(100));
  const grid = await showGrid({ data });
  await scrollTo(grid, 100);
  // Visibility is checked apart from the overflow: the content may keep its box and still be
  // hidden.
  const readLook = () => {
    const isSeen = getBody(grid).firstElementChild?.checkVisibility({ visibilityProperty: true });
    return [getComputedStyle(getBody(grid)).overflowY, isSeen];
  };
  grid.data = null;
  await whenReady();
  expect(readLook()).toEqual(['hidden', false]);
  grid.data = data;
  await whenReady();
  expect([...readLook(), getFirst(grid)]).toEqual(['auto', true, '5']);
});

it('reads no further than it may', async () => {
  const grid = await showGrid({
    data: toProvider(makeRows(200)),
    scrollPolicyOptions: { maxRowCount: 30, maxColumnCount: 3 },
    scrollPosition: { rowIndex: 70 },
  });
  // Scrolls several times, since a grid that reads block by block could go past its limit only in
  // a later round.
  for (let i = 0; i < 3; i++) await scrollTo(grid, 5000);
  // Indexes begin at 0, so row 29 and column 2 are the last ones allowed, and row 30 and column 3
  // must not exist. The wanted start at row 70 is past the limit as well.
  expect([getCell(grid, 29, 2), getCell(grid, 30, 0), getCell(grid, 0, 3)]).toEqual([
    expect.any(HTMLElement),
    null,
    null,
  ]);
});

it('says when data can not be read, and tries again', async () => {
  const errors = catchErrors();
  const data = toProvider(makeRows(20)) as ArrayDataProvider<unknown, Row>;
  const reading = vi.spyOn(data, 'fetchByOffset').mockRejectedValue(new Error('down'));
  const grid = await showGrid({ data: data as DataGridProps['data'] });
  const ready = listen(grid, 'zqReady');
  expect([grid.querySelector('.zq-datagrid-cell'), errors.mock.calls.length]).toEqual([null, 1]);
  // The real method must be back before the click, or the new attempt would fail like the first.
  reading.mockRestore();
  await userEvent.click(grid.querySelector('.zq-failure-notice') as Element);
  await whenReady();
  expect([getFirst(grid), grid.querySelector('.zq-failure-notice')]).toEqual(['0', null]);
  expect(ready).toHaveBeenCalledOnce();
});

it('keeps its rows when they can not be read again, but not for other data', async () => {
  catchErrors();
  const [data, others] = [makeRows(20), makeRows(20)].map(
    (rows) => toProvider(rows) as ArrayDataProvider<unknown, Row>,
  );
  const grid = await showGrid({ data: data as DataGridProps['data'] });
  for (const provider of [data, others]) {
    vi.spyOn(provider, 'fetchByOffset').mockRejectedValue(new Error('down'));
  }
  // A refresh of the same provider keeps the old rows beside one notice. Other data must not,
  // since the old rows would then pass for rows of the new provider.
  data.dispatchEvent(new DataProviderRefreshEvent());
  await whenReady();
  expect([getFirst(grid), grid.querySelectorAll('.zq-failure-notice').length]).toEqual(['0', 1]);
  grid.data = others as DataGridProps['data'];
  await whenReady();
  expect(grid.querySelector('.zq-datagrid-cell')).toBeNull();
});

it.each(['scroll', 'auto'] as const)(
  'leaves users at the rows that can not be read again, and goes on there: %s',
  async (scrollPolicy) => {
    catchErrors();
    const data = toProvider(makeRows(500)) as ArrayDataProvider<unknown, Row>;
    const grid = await showGrid({
      ...{ data: data as DataGridProps['data'], scrollPolicy, scrollPosition: { rowIndex: 185 } },
      header: { row: { style: ({ index }) => `height: ${index === 180 ? 60 : 20}px` } },
    });
    // Fails only after the first rows are there, so there is a place to be kept.
    const reading = vi.spyOn(data, 'fetchByOffset').mockRejectedValue(new Error('down'));
    data.dispatchEvent(new DataProviderRefreshEvent());
    await whenReady();
    // Row 180 is 60 pixels high, 40 more than the others, so row 185 begins at 185 * 20 + 40 =
    // 3740. A place reckoned from a uniform height would be wrong.
    expect([getFirst(grid), getBody(grid).scrollTop]).toEqual(['185', 3740]);
    reading.mockRestore();
    await userEvent.click(grid.querySelector('.zq-failure-notice') as Element);
    await whenReady();
    expect([getFirst(grid), getBody(grid).scrollTop]).toEqual(['185', 3740]);
    // New rows begin at the top.
    data.dispatchEvent(new DataProviderRefreshEvent());
    await whenReady();
    expect([getFirst(grid), getBody(grid).scrollTop]).toEqual(['0', 0]);
  },
);

it('says when what users scroll to can not be read, and tries again', async () => {
  catchErrors();
  const data = toProvider(makeRows(500)) as ArrayDataProvider<unknown, Row>;
  const grid = await showGrid({ data: data as DataGridProps['data'], scrollPolicy: 'scroll' });
  const reading = vi.spyOn(data, 'fetchByOffset').mockRejectedValue(new Error('down'));
  await scrollTo(grid, 4000);
  const getNotice = () => grid.querySelector('.zq-failure-notice');
  expect(getNotice()).not.toBeNull();
  // Reads still fail here, so the rows at the top have to come without a new fetchByOffset, and
  // the notice for the other place has to go.
  await scrollTo(grid, 0);
  expect([getFirst(grid), getNotice()]).toEqual(['0', null]);
  await scrollTo(grid, 4000);
  reading.mockRestore();
  await userEvent.click(getNotice() as Element);
  await whenReady();
  expect([getFirst(grid), getNotice()]).toEqual(['200', null]);
});

it('says so where reading has ended too early, and tries again with the next key', async () => {
  catchErrors();
  const data = toProvider(makeRows(500)) as ArrayDataProvider<unknown, Row>;
  const grid = await showGrid({ data: data as DataGridProps['data'] });
  const reading = vi.spyOn(data, 'fetchByOffset').mockRejectedValue(new Error('down'));
  await scrollTo(grid, 1000);
  const getNotice = () => grid.querySelector('.zq-failure-notice');
  // How many rows were read before the failure is not fixed, so the test takes the last id from
  // the page and reckons from it.
  const last = Number(readCells(grid).at(-1)?.[0]);
  const { bottom } = getCell(grid, last, 0).getBoundingClientRect();
  await scrollTo(grid, 1000);
  // The notice has to begin no lower than the end of the last row, so that no gap is left between
  // them.
  expect(getNotice()?.getBoundingClientRect().top).toBeLessThanOrEqual(bottom);
  // Two rows before the end, the arrow key moves to a row that is already there. Coming near the
  // end is enough to start the next read.
  await userEvent.click(getCell(grid, last - 2, 0));
  reading.mockRestore();
  await userEvent.keyboard('{ArrowDown}');
  await whenReady();
  expect([getNotice(), getCell(grid, last + 1, 0).textContent]).toEqual([null, `${last + 1}`]);
});

// With 0 the current row 5 is among the first rows shown, with 400 it is far above them. The view
// is then scrolled 1000 pixels on, to row 50 or 450.
it.each([0, 400])(
  'gives the focus back when users try again at the lower edge, %s rows from theirs',
  async (far) => {
    catchErrors();
    const data = toProvider(makeRows(1000)) as ArrayDataProvider<unknown, Row>;
    const grid = await showGrid({
      ...{ data: data as DataGridProps['data'], scrollPolicy: 'scroll', editMode: 'cellEdit' },
      scrollPosition: { rowIndex: far },
    });
    grid.currentCell = { type: 'cell', indexes: { row: 5, column: 1 } };
    const reading = vi.spyOn(data, 'fetchByOffset').mockRejectedValue(new Error('down'));
    const top = far * 20 + 1000;
    await scrollTo(grid, top);
    reading.mockRestore();
    // The notice has the focus and disappears when the attempt succeeds. The browser would then
    // leave the focus on the body, and the arrow key below would not reach the grid.
    (grid.querySelector('.zq-failure-notice') as HTMLElement).focus();
    await userEvent.keyboard('{Enter}');
    await whenReady();
    expect([getFirst(grid), getBody(grid).scrollTop]).toEqual([`${top / 20}`, top]);
    expect(grid.contains(document.activeElement)).toBe(true);
    await userEvent.keyboard('{ArrowDown}');
    await whenReady();
    // The current cell has stayed at row 5 through scrolling, failure and retry, so one step down
    // gives 6.
    expect(grid.currentCell).toMatchObject({ indexes: { row: 6, column: 1 } });
  },
);

it('falls back where a provider can not jump', async () => {
  const errors = catchErrors();
  const data = toProvider(makeRows(100)) as ArrayDataProvider<unknown, Row>;
  // Without any capability the policy that was asked for can't be used. The grid changes its own
  // property to auto and reports one error.
  vi.spyOn(data, 'getCapability').mockReturnValue(null);
  const grid = await showGrid({ data: data as DataGridProps['data'], scrollPolicy: 'scroll' });
  expect([grid.scrollPolicy, errors.mock.calls.length]).toEqual(['auto', 1]);
  // What is read stays.
  for (const top of [100, 200, 300, 400, 500, 600]) await scrollTo(grid, top);
  // After 600 pixels row 30 is first, yet the cell of row 0 is still in the page.
  expect([getFirst(grid), getCell(grid, 0, 0).textContent]).toEqual(['30', '0']);
});

it('reaches the end of data that is taller than browsers can scroll', async () => {
  const rows = Array.from({ length: 500_000 }, (_, id) => ({ id, name: `row ${id}` }));
  const grid = await showGrid({ data: toProvider(rows), scrollPolicy: 'scroll' });
  const body = getBody(grid);
  // 500,000 rows of 20 pixels would need 10,000,000, so the body must be shorter than its rows and
  // places have to be converted.
  expect(body.scrollHeight).toBeLessThan(9_000_000);
  await scrollTo(grid, body.scrollHeight);
  expect(readCells(grid).at(-1)?.[0]).toBe('499999');
  // A short scroll still moves by real pixels: 100 are 5 rows, from 499999 to 499994, whatever the
  // ratio for long distances.
  await scrollTo(grid, body.scrollTop - 100);
  expect(readCells(grid).at(-1)?.[0]).toBe('499994');
  await scrollTo(grid, 0);
  expect(getFirst(grid)).toBe('0');
});

it('opens the menu that the attribute of its plain element names', async () => {
  document.body.innerHTML = `<ul id="menu"><li><a href="#">Delete</a></li></ul>
    <div contextmenu="menu" style="width: 400px; height: 240px"></div>`;
  // Both elements are taken before the widgets are made, so later changes to the page don't affect
  // which is which.
  const [menu, element] = document.body.children as HTMLCollectionOf<HTMLElement>;
  ($(menu) as unknown as { zqMenu(): void }).zqMenu();
  const wrapper = $(element) as unknown as { zqDataGrid(options: object): void };
  wrapper.zqDataGrid({ data: toProvider(makeRows(9)) });
  await whenReady();
  await userEvent.click(getCell(element, 2, 0), { button: 'right' });
  await expect.poll(() => menu.checkVisibility()).toBe(true);
});

it('also lives on a plain element, until that is wanted back', async () => {
  document.body.innerHTML = '<div style="width: 400px; height: 240px"></div>';
  const [element] = document.body.children;
  type Widget = { zqDataGrid(...args: unknown[]): unknown };
  const wrapper = $(element as HTMLElement) as unknown as Widget;
  wrapper.zqDataGrid({ data: toProvider(makeRows(30)), selectionMode: { row: 'multiple' } });
  await whenReady();
  const changed = vi.fn();
  $(element as HTMLElement).on('zqoptionchange', (_event, { option }) => changed(option));
  await userEvent.click(getCell(element, 2, 0));
  // One click raises two option changes, and their order counts: first the current cell, then the
  // selection.
  expect(changed.mock.calls.flat()).toEqual(['currentCell', 'selection']);
  wrapper.zqDataGrid('destroy');
  expect([element.childElementCount, element.className]).toEqual([0, '']);
  // Stricter than the empty className above, which an empty class attribute would also satisfy.
  // Only the style that the page itself has written may remain.
  expect(element.getAttributeNames()).toEqual(['style']);
});
