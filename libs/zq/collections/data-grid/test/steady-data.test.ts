/*
 * A stress test that changes rows, scrolls and clicks while the grid is still reading, then lets
 * it settle and compares what it shows with the rows themselves. One seeded generator decides the
 * changes, the pauses, the delays of answers and their failures. The test resets the seed for each
 * kind of source, so a case doesn't depend on those before it. Anything that calls random() once
 * more shifts all later choices.
 */
import ko from 'knockout';
import { expect, it } from 'vitest';
import { ArrayDataGridDataSource } from 'zqs/zqarraydatagriddatasource';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import type { DataGridProps } from 'zqs/zqdatagrid';
import type { DataProviderCapabilities, FetchByOffsetParameters } from 'zqs/zqdataprovider';
import { RowDataGridProvider } from 'zqs/zqrowdatagridprovider';
import { whenReady } from '../../../test/page';
import { catchErrors, getBody, getCell, makeRows, type Row, scrollTo, showGrid } from './grid-page';

type Rows = ko.ObservableArray<Row>;

/** Answers after some turns of the page, and sometimes fails. */
class UnsteadyProvider extends ArrayDataProvider<unknown, Row> {
  failures = 0;

  constructor(
    rows: Rows,
    private readonly isIterating = false,
  ) {
    super(rows, { keyAttributes: 'id' });
  }

  /**
   * The answer is fetched before the wait, so rows can change between the two and the grid gets an
   * answer that is already out of date.
   */
  override async fetchByOffset(parameters: FetchByOffsetParameters<Row>) {
    const result = await super.fetchByOffset(parameters);
    await new Promise((resolve) => setTimeout(resolve, random() * 4));
    if (random() < 0.1) {
      this.failures++;
      throw new Error('The line is bad');
    }
    return result;
  }

  override getCapability<N extends keyof DataProviderCapabilities>(
    name: N,
  ): DataProviderCapabilities[N] | null {
    // Null says that reading by offset is not supported, which leaves a consumer the way of
    // iterating. Other capabilities pass through.
    return name === 'fetchByOffset' && this.isIterating ? null : super.getCapability(name);
  }
}

let seed = 1;
/** The same numbers in each run, from 0 to 1. */
function random(): number {
  // The product stays far below 2 to the power of 53, so it is exact. The modulus is prime, so a
  // seed from 1 up to just below it never becomes 0, where the sequence would stick. Seed 7 gives
  // 337897 and thus about 0.00016.
  seed = (seed * 48271) % 2147483647;
  return seed / 2147483647;
}

const pick = (count: number) => Math.floor(random() * count);

/**
 * The id must be new for each call. Added rows get id * 10 plus 0 or 1 and replaced ones id * 10 +
 * 9, so with ids from 1000 on, keys start at 10000 and can't clash with the first 300.
 */
function change(rows: Rows, id: number): void {
  const place = pick(rows().length);
  const kind = pick(7);
  if (kind === 0) rows.splice(place, 1 + pick(3));
  else if (kind === 1) rows.splice(pick(12), 1);
  else if (kind === 2)
    rows.splice(pick(12), 0, ...makeRows(1 + pick(2)).map((row, i) => ({ ...row, id: id * 10 + i })));
  else if (kind === 3) rows.splice(place, 1, { ...rows()[place], name: `changed ${id}` });
  else if (kind === 4) rows.splice(pick(12), 1, { ...rows()[0], id: id * 10 + 9, name: `other ${id}` });
  else {
    // Some rows move, or more than the page holds.
    const moved = [...rows()];
    // Arguments are evaluated first: the inner splice takes the rows out, and the outer one then
    // puts them, reversed, into the shortened list. Kind 5 moves one to three rows, kind 6 up to
    // 60.
    moved.splice(pick(60), 0, ...moved.splice(pick(12), kind === 5 ? 1 + pick(3) : 60).reverse());
    rows(moved);
  }
}

const COLUMNS = { columns: { rowHeader: ['id'] }, columnHeaders: { column: 'attributeName' as const } };

it.each<[string, (rows: Rows) => DataGridProps['data'], DataGridProps['scrollPolicy']]>([
  ['a data provider', (rows) => new UnsteadyProvider(rows), 'scroll'],
  ['one that can only iterate', (rows) => new UnsteadyProvider(rows, true), 'auto'],
  ['a data grid provider', (rows) => new RowDataGridProvider(new UnsteadyProvider(rows), COLUMNS), 'scroll'],
  ['an older source', (rows) => new ArrayDataGridDataSource(rows, { rowHeader: 'id' }) as never, 'scroll'],
])('shows what %s has, whatever happens while it reads', async (_, makeData, scrollPolicy) => {
  catchErrors();
  // Keeps the choices of a case independent of which cases ran before it.
  seed = 7;
  const rows = ko.observableArray(makeRows(300));
  const data = makeData(rows);
  const grid = await showGrid({ data, scrollPolicy, selectionMode: { row: 'multiple' } });
  // At most 6 changes in each of 12 rounds take away at most 3 rows each, so at least 84 of the
  // 300 remain and rows()[0] exists throughout.
  for (let round = 0; round < 12; round++) {
    const steps = 1 + pick(6);
    // A row in sight: scrollTop 250 gives row 12 + 4 = 16. The grid has settled by then, so the
    // cell is there to be pressed.
    const chosen = getCell(grid, Math.floor(getBody(grid).scrollTop / 20) + 4, 1);
    chosen.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
    // Nothing waits for the grid here. Some steps follow at once and others after up to 6
    // milliseconds, so that they fall before, into and after its reads.
    for (let i = 0; i < steps; i++) {
      if (random() < 0.6) change(rows, 1000 + round * 10 + i);
      else getBody(grid).scrollTop = random() < 0.5 ? pick(6000) : getBody(grid).scrollTop + pick(120);
      if (random() < 0.5) await new Promise((resolve) => setTimeout(resolve, random() * 6));
    }
    await whenReady();
    // After a failure the next step of the user reads again.
    for (let i = 0; i < 4; i++) await scrollTo(grid, getBody(grid).scrollTop + (i % 2 ? 1 : -1));
    expectToMatch(grid, rows(), `round ${round}`);
    // What is active and selected are rows that are there, and stand where the grid says.
    const { currentCell, selection } = grid;
    // Undefined for the older source, for which the checks of keys below are left out. For the
    // others it is the id that now stands at the index the grid reports.
    const getKey = (row: unknown) =>
      data instanceof ArrayDataGridDataSource ? undefined : rows()[Number(row)]?.id;
    if (currentCell?.type === 'cell' && currentCell.indexes && getKey(0) !== undefined) {
      expect(currentCell.keys?.row, `round ${round}: active`).toBe(getKey(currentCell.indexes.row));
    }
    for (const { startIndex, startKey } of getKey(0) === undefined ? [] : (selection ?? [])) {
      expect(startKey?.row, `round ${round}: selected`).toBe(getKey(startIndex.row));
    }
  }
});

/** All that can be seen must be there, and be what the data has at that place. */
function expectToMatch(grid: HTMLElement, rows: Row[], message: string): void {
  const first = Math.floor(getBody(grid).scrollTop / 20);
  // Counted over all rows in the document, also those out of sight, since a row left behind there
  // could come into view later.
  const places = [...grid.querySelectorAll('.zq-datagrid-row')].map(({ ariaRowIndex }) => ariaRowIndex);
  expect(new Set(places).size, `${message}: a row twice`).toBe(places.length);
  // Without row headers the id is a column of its own; with them it is missing from the cells, and
  // the first key has to be dropped from the names.
  const hasId = grid.querySelector('.zq-datagrid-row-header') === null;
  const names = Object.keys(rows[0]).slice(hasId ? 0 : 1);
  const shown = rows.slice(first, first + 11);
  const expected = shown.map((row) => names.slice(0, 6).map((name) => `${row[name]}`));
  // A missing cell gives undefined and so shows up as a difference in the comparison, together
  // with its neighbours, instead of ending the test with an error.
  const cells = shown.map((_, i) =>
    names.slice(0, 6).map((_name, j) => getCell(grid, first + i, j)?.textContent),
  );
  expect(cells, message).toEqual(expected);
  if (hasId) return;
  // aria-rowindex counts from 1, so the header of row 12 is found under 13.
  const headers = shown.map(
    (_, i) => grid.querySelector(`.zq-datagrid-row-header[aria-rowindex="${first + i + 1}"]`)?.textContent,
  );
  expect(headers, message).toEqual(shown.map(({ id }) => `${id}`));
}
