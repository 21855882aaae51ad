/*
 * Two in-memory providers feed a real grid with cells that reach over several rows or columns. The
 * first test scrolls through a wall of equal bricks and, at three points of the viewport, compares
 * the cell painted there with the one that the scroll position calls for. The second changes
 * single rows, so that runs of equal names split and merge, and reads the heights of the resulting
 * cells and headers. In both, a provider changes its own state before it dispatches the event,
 * since the grid may read again in answer.
 */
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  type DataGridBlock,
  type DataGridFetchResult,
  type DataGridProvider,
  DataGridProviderRemoveEvent,
  DataGridProviderUpdateEvent,
} from 'zqs/zqdatagridprovider';
import { GenericEventTarget } from 'zqs/zqeventtarget';
import { whenReady } from '../../../test/page';
import { getBody, scrollTo, showGrid } from './grid-page';

const [HEIGHT, WIDTH] = [3, 4];

/** Its cells are 3 rows high and 4 columns wide, and bear the numbers of both. */
class Bricks extends GenericEventTarget implements DataGridProvider {
  #rows = 300;
  #version = 0;
  /**
   * Number of the topmost brick row still there. It goes into the text of each cell, so that a
   * cell left over from before a removal shows a wrong number.
   */
  first = 0;

  async fetchByOffset(wanted: DataGridBlock): Promise<DataGridFetchResult> {
    const { rowOffset, columnOffset } = wanted;
    // Both ends are exclusive and clamped to the data: 20 rows wanted from 290 end at 300, which
    // gives a rowCount of 10 and sets rowDone.
    const [rowEnd, columnEnd] = [
      Math.min(rowOffset + wanted.rowCount, this.#rows),
      Math.min(columnOffset + wanted.columnCount, 80),
    ];
    const databody = [];
    // Rounding down takes in bricks that begin before the wanted block. For rowOffset 10 the loop
    // starts at brick 3, whose rowIndex 9 lies above the block; without it rows 10 and 11 would
    // have no cell.
    for (let row = Math.floor(rowOffset / HEIGHT); row * HEIGHT < rowEnd; row++) {
      for (let column = Math.floor(columnOffset / WIDTH); column * WIDTH < columnEnd; column++) {
        databody.push({
          ...{ rowIndex: row * HEIGHT, rowExtent: HEIGHT, columnIndex: column * WIDTH, columnExtent: WIDTH },
          ...{ metadata: {}, data: { data: `${row + this.first}.${column}` } },
        });
      }
    }
    return {
      ...{ rowOffset, columnOffset, version: this.#version, results: { databody } },
      ...{ rowCount: rowEnd - rowOffset, columnCount: columnEnd - columnOffset },
      ...{ rowDone: rowEnd === this.#rows, columnDone: columnEnd === 80 },
    };
  }

  removeFirst(): void {
    this.first++;
    this.#rows -= HEIGHT;
    // The count drops by a whole brick, from 300 rows to 297, so that the remaining bricks still
    // start at multiples of HEIGHT. The version is raised before it is sent, and later fetches
    // answer with the same number.
    const detail = { axis: 'row' as const, ranges: [{ offset: 0, count: HEIGHT }], version: ++this.#version };
    this.dispatchEvent(new DataGridProviderRemoveEvent(detail));
  }

  getCapability(): null {
    return null;
  }

  isEmpty(): 'no' {
    return 'no';
  }
}

it('shows cells over several rows and columns whole, wherever users come from', async () => {
  const data = new Bricks();
  const grid = await showGrid({ data, scrollPolicy: 'scroll' });
  const { left, top } = getBody(grid).getBoundingClientRect();
  // Reads the scroll position afresh at each call. Rows are 20 pixels high and columns 50 wide
  // here, so at scrollTop 130 and scrollLeft 70 the point 3, 3 falls in row 6 and column 1, which
  // is brick 0 of row 2: "2.0".
  const expectToMatch = () => {
    const { scrollTop, scrollLeft } = getBody(grid);
    for (const [x, y] of [
      [3, 3],
      [210, 110],
      [380, 220],
    ]) {
      const cell = document.elementFromPoint(left + x, top + y)?.closest('.zq-datagrid-cell');
      const [row, column] = [
        Math.floor((scrollTop + y) / 20 / HEIGHT) + data.first,
        Math.floor((scrollLeft + x) / 50 / WIDTH),
      ];
      expect(cell?.textContent, `at ${scrollLeft + x}, ${scrollTop + y}`).toBe(`${row}.${column}`);
    }
  };
  expectToMatch();
  // Short steps, far jumps and ways back, with offsets that mostly cut through bricks, so that
  // cells also have to show when their first row or column is out of sight.
  for (const [y, x] of [
    [130, 70],
    [430, 310],
    [900, 1100],
    [4000, 2000],
    [3790, 1810],
    [3500, 1500],
    [50, 90],
  ]) {
    await scrollTo(grid, y, x);
    expectToMatch();
  }
  data.removeFirst();
  await whenReady();
  // Cells may still be gliding to their new places, and elementFromPoint goes by where they are at
  // the moment.
  for (const gliding of grid.getAnimations({ subtree: true })) gliding.finish();
  expectToMatch();
  // Nobody knows how many columns there are until the last is read, and the keyboard gets to it nevertheless.
  await scrollTo(grid, 0);
  await userEvent.click(document.elementFromPoint(left + 3, top + 3) as Element);
  // One press crosses a whole brick, not a single column: 80 columns make 20 bricks, so 19 presses
  // lead from brick 0 to brick 19.
  for (let i = 0; i < 19; i++) {
    await userEvent.keyboard('{ArrowRight}');
    await whenReady();
  }
  expect(document.activeElement?.textContent).toBe(`${data.first}.19`);
  expect(document.activeElement?.getBoundingClientRect().right).toBeLessThanOrEqual(left + 400);
  // The text stays in sight with a rest of its cell.
  await scrollTo(grid, 30, 120);
  // At 30 down and 120 across, the corner still lies in the first brick, of whose 200 pixels 80
  // are left to see. The text must have moved into that rest.
  const text = document.elementFromPoint(left + 3, top + 3)?.closest('.zq-datagrid-cell')?.firstElementChild;
  expect(text?.getBoundingClientRect().left).toBeGreaterThanOrEqual(left);
});

/** Rows of the same hall, one behind the other, share a cell and a header. */
class Halls extends GenericEventTarget implements DataGridProvider {
  constructor(private readonly halls: string[]) {
    super();
  }

  async fetchByOffset({ rowOffset, rowCount }: DataGridBlock): Promise<DataGridFetchResult> {
    const rowEnd = Math.min(rowOffset + rowCount, this.halls.length);
    // Runs are worked out over the whole list and not just the wanted block, so a run keeps its
    // true start and extent when the block cuts it. A, A, C, D gives 0 to 2, 2 to 3 and 3 to 4,
    // with the end exclusive; a run without a successor ends at the length of the list.
    const runs = this.halls.flatMap((hall, start) => {
      if (hall === this.halls[start - 1]) return [];
      const next = this.halls.findIndex((other, i) => i > start && other !== hall);
      return { start, end: next < 0 ? this.halls.length : next, metadata: {}, data: { data: hall } };
    });
    const shown = runs.filter(({ start, end }) => start < rowEnd && end > rowOffset);
    const databody = shown.map(({ start, end, ...rest }) => ({
      ...{ rowIndex: start, rowExtent: end - start, columnIndex: 0, columnExtent: 1 },
      ...rest,
    }));
    const rowHeader = shown.map(({ start, end, ...rest }) => ({
      ...{ index: start, extent: end - start, level: 0, depth: 1 },
      ...rest,
    }));
    return {
      ...{ rowOffset, rowCount: rowEnd - rowOffset, columnOffset: 0, columnCount: 1, version: 0 },
      ...{ rowDone: rowEnd === this.halls.length, columnDone: true, results: { databody, rowHeader } },
    };
  }

  /**
   * The event names just the changed row, although cells that start elsewhere may change too: when
   * row 1 turns from B to A, the cell of row 0 grows to two rows.
   */
  move(row: number, hall: string): void {
    this.halls[row] = hall;
    const range = { rowOffset: row, rowCount: 1, columnOffset: 0, columnCount: -1 };
    this.dispatchEvent(new DataGridProviderUpdateEvent({ ranges: [range], version: 0 }));
  }

  getCapability(): null {
    return null;
  }

  isEmpty(): 'no' {
    return 'no';
  }
}

it('parts and joins cells and headers when rows change', async () => {
  const data = new Halls(['A', 'B', 'C', 'D']);
  const grid = await showGrid({ data });
  // Sorted by position on the page, because the order of elements in the document need not be that
  // of the rows. "A 2" is a cell with text A that is two rows of 20 pixels high.
  const read = (selector: string) =>
    [...grid.querySelectorAll<HTMLElement>(selector)]
      .sort((a, b) => a.getBoundingClientRect().top - b.getBoundingClientRect().top)
      .map(({ textContent, offsetHeight }) => `${textContent} ${offsetHeight / 20}`);
  const first = grid.querySelector('.zq-datagrid-cell');
  // The steps build on each other: A A C D, then A A A D, then A B A D, where the one cell of
  // three rows falls into three.
  for (const [row, hall, expected] of [
    [1, 'A', ['A 2', 'C 1', 'D 1']],
    [2, 'A', ['A 3', 'D 1']],
    [1, 'B', ['A 1', 'B 1', 'A 1', 'D 1']],
  ] as const) {
    data.move(row, hall);
    await whenReady();
    expect([read('.zq-datagrid-cell'), read('.zq-datagrid-row-header')]).toEqual([expected, expected]);
    // Who is at work in a cell must not lose it.
    expect(first?.isConnected).toBe(true);
  }
});
