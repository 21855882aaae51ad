/*
 * Puts tables with up to 10,000 rows into a real page and checks that they reach a far row, and
 * stay there, without giving elements to most rows. One test drives RowList alone against a plain
 * array; the others build a table with the helpers of table-page, change its data, layout or
 * parent, and measure. getPlace does much of the measuring, by way of findTop: it names the row at
 * the header's edge and the pixels hidden of it. The table answers in its own time, so a wait or a
 * poll stands between a change and the look at it.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { makeRandom } from '../../../data/test/contract';
import { holdAnswers } from '../../../data/test/held-answers';
import { whenReady } from '../../../test/page';
import { scrollThrough } from '../../test/collection-page';
import { RowList, TableRow } from '../rows/row-list';
import {
  addTable,
  COLUMNS,
  catchErrors,
  getHeader,
  getRows,
  getScroller,
  type Machine,
  makeMachines,
  showTable,
  type TableElement,
  toProvider,
  whenScrolled,
} from './table-page';

/** Every third row takes several lines. */
const makeUneven = (count: number) =>
  makeMachines(count).map((row) =>
    row.id % 3 ? row : { ...row, name: `${row.name} ${'long '.repeat(30)}` },
  );

/**
 * In a column this narrow the thirty extra words of makeUneven wrap, so heights differ from row to
 * row and a far place can't be had by multiplying one height.
 */
const NARROW = [{ ...COLUMNS[0], width: 150 }, COLUMNS[1]];

const getName = (row: HTMLTableRowElement) => row.cells[0].textContent?.split(' ').slice(0, 2).join(' ');

const getEdge = (table: TableElement) => table.querySelector('thead')!.getBoundingClientRect().bottom;

/** The first row that can be seen below the header, and below a row that stays in sight. */
function findTop(table: TableElement): HTMLTableRowElement {
  // Stuck rows cover what scrolls beneath them, so they move the edge down. When there are none,
  // the header's own edge is what remains of the maximum.
  const stuck = [...table.querySelectorAll('.zq-table-stuck-row')];
  const edge = Math.max(getEdge(table), ...stuck.map((row) => row.getBoundingClientRect().bottom));
  // A row that shows no more than half a pixel counts as hidden, which allows for fractions in the
  // layout: with the edge at 40, a bottom at 40.3 is passed over and one at 41 is taken.
  return getRows(table).find(
    (row) =>
      !row.classList.contains('zq-table-sticky-row') && row.getBoundingClientRect().bottom > edge + 0.5,
  )!;
}

/** That row, and how much of it is hidden behind the header. */
function getPlace(table: TableElement) {
  // The distance is counted from the header, even if a stuck row covers more. With the header
  // ending at 40 and the row beginning at 33 it is 7, which is what an offsetY of 7 asks for.
  const row = findTop(table);
  return [getName(row), Math.round(getEdge(table) - row.getBoundingClientRect().top)];
}

it('knows the places of rows that come, go and move in any order', () => {
  for (let seed = 1; seed <= 20; seed++) {
    const random = makeRandom(seed);
    const table = document.createElement('table');
    const rows = new RowList();
    rows.bodies.attach(table.createTFoot());
    let expected: TableRow[] = [];
    // The row is taken out of the array before it goes in, so the index counts only the others:
    // placing a at 2 in [a, b, c] gives [b, c, a].
    const place = (row: TableRow, index: number) => {
      expected = expected.filter((other) => other !== row);
      expected.splice(index, 0, row);
      rows.place(row, index);
    };
    let count = 0;
    for (let step = 0; step < 60; step++) {
      const index = random(expected.length + 1);
      const amount = random(80);
      if (random(3) > 0) {
        for (let i = 0; i < amount; i++) {
          const key = count++;
          const row = new TableRow({ key, data: null, metadata: { key } }, () =>
            document.createElement('tr'),
          );
          // Sticky rows get an element in any case, and about half of the others do. The checks at
          // the end need this mix of rows with and without elements.
          row.isSticky = random(40) === 0;
          if (row.isSticky || random(2) > 0) rows.setElement(row, document.createElement('tr'));
          place(row, index + i);
        }
      } else {
        const gone = new Set(expected.slice(index, index + amount));
        expected = expected.filter((row) => !gone.has(row));
        rows.remove(gone);
        for (const { made } of gone) if (made) rows.bodies.drop(made, () => made.remove());
      }
      // Among n rows one is moved, so an index from 0 to n - 1 reaches each place between the n -
      // 1 others, the end included.
      if (expected.length > 0) place(expected[random(expected.length)], random(expected.length));
    }
    rows.bodies.makeRoom();
    expect([...rows], `seed ${seed}`).toEqual(expected);
    expect(expected.map((row) => rows.indexOf(row))).toEqual(expected.map((_, i) => i));
    expect(expected.map((_, i) => rows.at(i))).toEqual(expected);
    expect([...table.rows]).toEqual(expected.flatMap(({ made }) => made ?? []));
    // The slice cuts off as many characters as "calc(" has, and parseInt stops at the first
    // character that is no digit, so "calc(12 * 30px)" would give 12. A body without padding gives
    // NaN, which counts as 0.
    const missing = [...table.tBodies].map(
      ({ style }) => Number.parseInt(style.paddingBlockEnd.slice(5), 10) || 0,
    );
    expect(missing.reduce((sum, number) => sum + number, 0)).toBe(
      expected.filter(({ made }) => !made).length,
    );
  }
});

// No row has the key -1, so the last case must fall back on the index. Without an offsetY the row
// has to begin right at the header's edge.
it.each([
  [{ rowKey: 5000, offsetY: 7 }, ['Press 5000', 7]],
  [{ rowIndex: 5000 }, ['Press 5000', 0]],
  // The key may still come, and the index may name another row by now.
  [{ rowKey: 5000, rowIndex: 3 }, ['Press 5000', 0]],
  [{ rowKey: -1, rowIndex: 5000 }, ['Press 5000', 0]],
])('goes to %o without making the rows on the way', async (scrollPosition, place) => {
  const table = await showTable({ data: toProvider(makeUneven(10_000)), columns: NARROW, scrollPosition });
  expect(getPlace(table)).toEqual(place);
  // A busy machine stops on the way, and a table that is short by then has all its rows in the page.
  expect(getRows(table).length).toBeLessThan(1000);
  // The data and the position are set in one task, so the position has to wait for the new rows.
  // These must take a little over 11 pixels each for the scroller to get to 100,000.
  table.data = toProvider(makeMachines(9000));
  table.scrollPosition = { y: 100_000 };
  await whenReady();
  expect(getScroller(table).scrollTop).toBe(100_000);
});

it('goes to a column also where something stands before the table, or covers it', async () => {
  const main = document.createElement('main');
  main.style.cssText = 'width: 400px; height: 300px; overflow: auto; border: 5px solid';
  // The padding moves the table 150 pixels away from the start of the scroller's content, so
  // column 5 begins near 650 there and not at 500.
  main.innerHTML = '<div style="width: 2000px; padding-inline-start: 150px"></div>';
  const columns = Array.from({ length: 9 }, (_, i) => ({ ...COLUMNS[0], id: String(i), width: 100 }));
  const table = addTable({
    data: toProvider(makeMachines(5)),
    columns,
    scrollPolicyOptions: { scroller: main, scrollerOffsetStart: 30 },
    scrollPosition: { columnKey: '5' },
  });
  main.firstElementChild?.append(table);
  document.body.append(main);
  await whenReady();
  const edge = main.getBoundingClientRect().left + 5 + 30;
  expect(getHeader(table, 5).getBoundingClientRect().left).toBeCloseTo(edge);
  expect(table.scrollPosition).toMatchObject({ columnKey: '5', offsetX: 0 });
  // Only the new columns have the key "new 2", and both properties are set in one task, so the key
  // must not be looked up among the old columns.
  table.columns = columns.map((column) => ({ ...column, id: `new ${column.id}` }));
  table.scrollPosition = { columnKey: 'new 2' };
  await whenReady();
  expect(getHeader(table, 2).getBoundingClientRect().left).toBeCloseTo(edge);
});

it('goes on to a row when a block could not be read and someone tries again', async () => {
  catchErrors();
  const data = toProvider(makeMachines(3000));
  const table = await showTable({ data });
  // The spy replaces the method on this one provider. The mock has to call the prototype's method,
  // since data.fetchFirst would lead back into the mock.
  const toBlock = ArrayDataProvider.prototype.fetchFirst;
  let isDown = true;
  vi.spyOn(data, 'fetchFirst').mockImplementation((parameters) => {
    const iterator = toBlock.call(data, parameters)[Symbol.asyncIterator]();
    let count = 0;
    const next = async () => {
      // Each iterator counts from 0, so 21 reads succeed and the 22nd throws. It throws before the
      // real iterator is asked, so no block is lost and the next read can go on from there.
      if (isDown && count++ > 20) throw new Error('down');
      return iterator.next();
    };
    return { [Symbol.asyncIterator]: () => ({ next }) } as never;
  });
  table.refresh();
  table.scrollPosition = { rowKey: 2000 };
  await whenReady();
  isDown = false;
  table.querySelector<HTMLElement>('.zq-failure-notice')!.click();
  await whenReady();
  expect(getPlace(table)).toEqual(['Press 2000', 0]);
});

it('keeps what people read in its place, whatever happens above', async () => {
  const rows = ko.observableArray(makeUneven(3000));
  const data = toProvider(rows);
  const table = await showTable({ data, columns: NARROW, scrollPosition: { rowKey: 1500, offsetY: 5 } });
  const scroller = getScroller(table);
  const place = ['Press 1500', 5];
  // They run one after another on the same table, each on what the former ones left behind. Row
  // 1500 itself stays in the data through all of them.
  const changes = [
    () => rows.splice(10, 40),
    () => rows.splice(20, 0, ...makeMachines(700, 9000)),
    () => rows(rows().map((row, i) => (i < 1000 ? { ...row, name: 'high '.repeat(60) } : row))),
    () => rows.splice(1, 0, ...rows.splice(100, 600)),
    () => data.dispatchEvent(new Event('refresh')),
    () => table.refresh(),
    () => {
      table.columns = [{ ...COLUMNS[0], width: 200 }];
    },
    () => {
      // An element that gets another parent leaves the page for a moment, and its scrollers lose
      // their position by that. The table has to bring it back.
      const other = document.createElement('section');
      document.body.append(other);
      other.append(table);
    },
  ];
  for (const change of changes) {
    change();
    await whenScrolled();
    expect(getPlace(table), String(change)).toEqual(place);
  }
  // Towards rows that get their elements on the way.
  for (let step = 0; step < 60; step++) {
    // The row to follow is chosen anew in each step, because 60 steps of 100 pixels carry the
    // former ones out of sight. Real heights of rows above may differ from what was assumed for
    // them, and that must not show as a jump.
    const row = findTop(table);
    const { top } = row.getBoundingClientRect();
    scroller.scrollTop -= 100;
    await whenScrolled();
    expect(row.getBoundingClientRect().top).toBeCloseTo(top + 100, 0);
  }
});

it('keeps the place when a row above gets higher right before the event of a scroll', async () => {
  const table = await showTable({
    data: toProvider(makeMachines(100)),
    scrollPolicy: 'loadAll',
    scrollPosition: { rowKey: 60 },
  });
  // Not every browser keeps the place by itself.
  getScroller(table).style.overflowAnchor = 'none';
  await whenScrolled();
  // What is around the table may also have moved it.
  table.style.marginBlockStart = '50px';
  // Row 55 stands above row 60 and pushes it down. The event is dispatched in the same task, so
  // its listeners run before the browser can report the new height, and the shift must not be
  // taken for scrolling by a person.
  getRows(table)[55].style.minHeight = '200px';
  getScroller(table).dispatchEvent(new Event('scroll'));
  await whenScrolled();
  expect(getPlace(table)).toEqual(['Press 60', 0]);
});

it('keeps the place in a sorted table, which has to read all rows anew, when others come above', async () => {
  const rows = ko.observableArray(makeMachines(200));
  const table = await showTable({ data: toProvider(rows) });
  getHeader(table, 0).click();
  await whenReady();
  getScroller(table).scrollTop = 500;
  await whenScrolled();
  const place = getPlace(table);
  // They go to the end of the array, but "Lathe" sorts before "Press", so all 15 land above the
  // rows in sight.
  rows.push(...makeMachines(15).map((row, i) => ({ ...row, id: 900 + i, name: 'Lathe' })));
  await whenScrolled();
  expect(getPlace(table)).toEqual(place);
});

it('shows the rows wherever someone gets to, with their controls out of the tab order', async () => {
  const renderer = ({ row }: { row: Machine }) => {
    const insert = document.createElement('button');
    insert.textContent = row.name;
    return { insert };
  };
  const table = await showTable({
    data: toProvider(makeMachines(5000)),
    scrollPolicy: 'loadAll',
    columns: [{ renderer: renderer as never }, ...COLUMNS],
    rowSticky: (({ key }: { key: number }) => (key % 1000 ? 'off' : 'on')) as never,
    selectionMode: { row: 'multiple' },
  });
  const scroller = getScroller(table);
  for (const part of [0.5, 0.2, 0.9]) {
    scroller.scrollTop = scroller.scrollHeight * part;
    await whenScrolled();
    // The selector and the button fill the first two cells. Without its first six characters,
    // "Press 2500" gives 2500.
    const index = Number(findTop(table).cells[2].textContent?.slice(6));
    expect(index / 5000).toBeCloseTo(part, 1);
    expect(table.scrollPosition?.rowKey).toBe(index);
  }
  expect(getRows(table).length).toBeLessThan(600);
  // The keys 0, 1000, 2000, 3000 and 4000 are sticky, and these rows have elements however far
  // away they are.
  expect(table.querySelectorAll('.zq-table-sticky-row')).toHaveLength(5);
  table.querySelector<HTMLInputElement>('.zq-table-header-selector input')?.click();
  await whenReady();
  expect(table.querySelectorAll('.zq-table-body-row:not(.zq-selected)')).toHaveLength(0);
  expect(
    [...table.querySelectorAll<HTMLElement>('tbody button')].filter(({ tabIndex }) => tabIndex >= 0),
  ).toEqual([]);
});

it('goes back to its place when it was hidden or away', async () => {
  const rows = ko.observableArray(makeMachines(3000));
  const table = await showTable({ data: toProvider(rows) });
  table.style.display = 'none';
  table.scrollPosition = { rowKey: 1000, x: 0 };
  await whenReady();
  const show = async () => {
    table.style.display = '';
    await expect.poll(() => getPlace(table)).toEqual(['Press 1000', 0]);
    await whenReady();
  };
  await show();
  table.style.display = 'none';
  // Row 1000 moves up to index 700 while nothing can be measured, so its key has to find it again.
  rows.splice(0, 300);
  await whenReady();
  await show();
  table.remove();
  await whenReady();
  const hidden = document.createElement('section');
  hidden.hidden = true;
  document.body.append(hidden);
  hidden.append(table);
  await whenReady();
  // The table's own display is empty already at this point, and only the section around it still
  // hides it.
  hidden.hidden = false;
  await show();
  expect(table.scrollPosition?.rowKey).toBe(1000);
});

it('goes to a row that the page has set while the table was hidden for less than a frame', async () => {
  const table = addTable({ data: toProvider(makeMachines(3000)) });
  await new Promise((resolve) => table.addEventListener('zq-resize', resolve, { once: true }));
  await whenScrolled();
  table.style.display = 'none';
  table.scrollPosition = { rowKey: 1000 };
  await whenReady();
  table.style.display = '';
  await expect.poll(() => getPlace(table)).toEqual(['Press 1000', 0]);
});

it('lets a row that goes and comes back at once keep what is going on in it', async () => {
  const rows = ko.observableArray(makeMachines(40));
  const table = await showTable(
    { data: toProvider(rows), editMode: 'rowEdit', scrollPolicy: 'loadAll' },
    '<template slot="cellTemplate" data-zq-as="cell"><input></template>',
  );
  table.editRow = { rowKey: 5 };
  await whenReady();
  // Focus and typed text belong to this very element. If the row came back with a new input, both
  // would be gone, so the checks compare the element itself.
  const field = document.activeElement as HTMLInputElement;
  field.value = 'typed';
  const all = rows();
  // The row goes from index 5 to 20, is taken out and put back there, and ends at 19 when the 40
  // rows are reversed.
  for (const change of [
    () => rows.splice(20, 0, ...rows.splice(5, 1)),
    () => {
      rows([]);
      rows(all);
    },
    () => rows.reverse(),
  ]) {
    change();
    await whenReady();
    expect([document.activeElement === field, field.value, table.editRow?.rowKey]).toEqual([
      true,
      'typed',
      5,
    ]);
    expect(table.currentRow?.rowKey).toBe(5);
    expect(getRows(table).indexOf(field.closest('tr')!)).toBe(rows().findIndex(({ id }) => id === 5));
  }
});

it('keeps the current row and an edit when their row goes further down than was read', async () => {
  const rows = ko.observableArray(makeMachines(300));
  const data = toProvider(rows);
  const table = await showTable(
    { data, editMode: 'rowEdit' },
    '<template slot="cellTemplate" data-zq-as="cell"><input></template>',
  );
  table.currentRow = { rowKey: 3, rowIndex: 3 };
  const moveDown = () => rows.splice(200, 0, ...rows.splice(3, 1));
  moveDown();
  await whenReady();
  // Index 200 is beyond the rows that were read, so the table can't know where row 3 went, and the
  // current row stays as it was set.
  expect([table.getDataForVisibleRow(3)?.key, table.currentRow]).toEqual([4, { rowKey: 3, rowIndex: 3 }]);
  table.editRow = { rowKey: 4 };
  await whenReady();
  const field = document.activeElement as HTMLInputElement;
  field.value = 'typed';
  for (const change of [moveDown, () => data.dispatchEvent(new Event('refresh'))]) {
    change();
    await whenReady();
    expect([document.activeElement === field, field.value]).toEqual([true, 'typed']);
  }
  table.scrollPosition = { rowIndex: 200 };
  await whenReady();
  // The second move took out row 4, which stood at index 3 by then. That let row 3 slip from 200
  // to 199 and put row 4 at 200, while row 201 ended where it began.
  expect([199, 200, 201].map((i) => table.getDataForVisibleRow(i)?.key)).toEqual([3, 4, 201]);
  expect(table.scrollPosition?.rowIndex).toBe(200);
});

it('goes to a row that the page wants while the event of an earlier scroll is still to come', async () => {
  const frames = () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
  const table = await showTable({ data: holdAnswers(toProvider(makeMachines(300)), frames) });
  // The browser fires the scroll event for this only later. By then row 200 is wanted, and the
  // late event must not put the old place back.
  getScroller(table).scrollTop = 100;
  table.scrollPosition = { rowIndex: 200 };
  await whenReady();
  expect(table.getDataForVisibleRow(200)?.key).toBe(200);
});

it('shows rows in their order that a page takes out and puts back while a block is on its way', async () => {
  const wait = () => new Promise((resolve) => setTimeout(resolve, 4));
  for (const isReversed of [false, true]) {
    const rows = ko.observableArray(makeMachines(30));
    const table = await showTable({ data: holdAnswers(toProvider(rows), wait) });
    // The browser stops at the end of the content. The frame after this gives the scroll event
    // time to ask for the next block.
    getScroller(table).scrollTop = 100_000;
    await new Promise(requestAnimationFrame);
    const kept = rows();
    rows([]);
    rows(isReversed ? kept.toReversed() : kept);
    await whenReady();
    getScroller(table).scrollTop = 100_000;
    await whenScrolled();
    const keys = rows().map((_, i) => table.getDataForVisibleRow(i)?.key);
    expect(keys).toEqual(rows().map(({ id }) => id));
  }
});

it('leaves the rows where they are that come again after the page has taken out all and put them back', async () => {
  const rows = ko.observableArray(makeMachines(60));
  const table = await showTable({ data: toProvider(rows), scrollPolicyOptions: { fetchSize: 10 } });
  const scroller = getScroller(table);
  const kept = rows();
  rows([]);
  rows(kept);
  await whenReady();
  for (let i = 0; i < 3; i++) {
    scroller.scrollTop = scroller.scrollHeight - scroller.clientHeight - 5;
    await whenScrolled();
    const keys = getRows(table).map((_, place) => table.getDataForVisibleRow(place)?.key);
    expect(keys).toEqual(keys.map((_, place) => place));
  }
});

it('reads small blocks behind the rows that a refresh had to bring at once', async () => {
  const rows = ko.observableArray(makeMachines(1000));
  const data = toProvider(rows);
  const table = await showTable({ data, scrollPosition: { rowIndex: 500 } });
  table.refresh();
  await whenReady();
  const fetch = vi.spyOn(data, 'fetchByOffset');
  const count = getRows(table).length;
  // The provider knows already that these have gone, and the table hears of it later.
  const { dispatchEvent } = data;
  // An own property hides the provider's method for a moment, so the event of the splice reaches
  // no listener.
  data.dispatchEvent = () => true;
  rows.splice(0, 30);
  data.dispatchEvent = dispatchEvent;
  getScroller(table).scrollTop = getScroller(table).scrollHeight;
  await whenScrolled();
  expect(getRows(table).length).toBeGreaterThan(count);
  expect(fetch.mock.calls.every(([{ size }]) => Number(size) <= 26)).toBe(true);
  // The row with key n now lies at offset n - 30 in the provider. Reading on by the table's own
  // count of rows would leave out 30 of them, which would show here as a gap.
  const keys = Array.from({ length: 530 }, (_, i) => table.getDataForVisibleRow(i)?.key);
  expect(keys).toEqual(keys.map((_, i) => i));
});

it('reads each block once on the way to a row, and all that it may hold, after a refresh too', async () => {
  const data = toProvider(makeMachines(3000));
  const scrollPolicyOptions = { maxCount: 1000 };
  const table = await showTable({ data, scrollPolicyOptions, scrollPosition: { rowIndex: 100 } });
  table.refresh();
  await whenReady();
  const fetch = vi.spyOn(data, 'fetchByOffset');
  table.scrollPosition = { rowIndex: 999 };
  await whenReady();
  const offsets = fetch.mock.calls.map(([{ offset }]) => offset);
  expect(offsets.length).toBeGreaterThan(30);
  expect(new Set(offsets).size).toBe(offsets.length);
  expect([table.getDataForVisibleRow(999)?.key, table.getDataForVisibleRow(1000)]).toEqual([999, null]);
});

it('keeps what people read in its place when late rows come behind it', async () => {
  const answers: (() => void)[] = [];
  const data = holdAnswers(
    toProvider(makeMachines(100)),
    () => new Promise<void>((resolve) => answers.push(resolve)),
  );
  const table = addTable({ data });
  const answer = async () => {
    await expect.poll(() => answers.length).toBe(1);
    answers.pop()?.();
  };
  await answer();
  await expect.poll(() => getRows(table).length).toBe(25);
  const scroller = getScroller(table);
  // Not every browser keeps the place by itself.
  scroller.style.overflowAnchor = 'none';
  scroller.scrollTop = scroller.scrollHeight;
  // The second block has been asked for but not answered, so the last row can be measured before
  // anything comes behind it.
  await expect.poll(() => answers.length).toBe(1);
  const last = getRows(table)[24];
  const { top } = last.getBoundingClientRect();
  await answer();
  await whenReady();
  expect(getRows(table).length).toBe(50);
  expect(last.getBoundingClientRect().top).toBeCloseTo(top, 0);
});

it('reads on behind its rows when all have changed their order right before they were read', async () => {
  const rows = ko.observableArray(makeMachines(90));
  let beforeRead = async () => {};
  const table = await showTable({ data: holdAnswers(toProvider(rows), () => beforeRead()) });
  beforeRead = async () => {
    // An idle function takes its place first, so the rows are reversed just once. A second time
    // would restore their old order.
    beforeRead = async () => {};
    rows.reverse();
  };
  table.refresh();
  await whenReady();
  await scrollThrough(getScroller(table));
  expect(getRows(table).map(getName)).toEqual(rows().map(({ name }) => name));
});
