import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import {
  type DataGridBlock,
  type DataGridFetchResult,
  type DataGridProvider,
  DataGridProviderRemoveEvent,
} from 'zqs/zqdatagridprovider';
import { GenericEventTarget } from 'zqs/zqeventtarget';
import { whenReady } from '../../../test/page';
import { getBody, scrollTo, showGrid } from './grid-page';

const [HEIGHT, WIDTH] = [3, 4];

/** Its cells are 3 rows high and 4 columns wide, and bear the numbers of both. */
class Bricks extends GenericEventTarget implements DataGridProvider {
  #rows = 300;
  #version = 0;
  first = 0;

  async fetchByOffset(wanted: DataGridBlock): Promise<DataGridFetchResult> {
    const { rowOffset, columnOffset } = wanted;
    const [rowEnd, columnEnd] = [
      Math.min(rowOffset + wanted.rowCount, this.#rows),
      Math.min(columnOffset + wanted.columnCount, 80),
    ];
    const databody = [];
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
  for (const gliding of grid.getAnimations({ subtree: true })) gliding.finish();
  expectToMatch();
  // Nobody knows how many columns there are until the last is read, and the keyboard gets to it nevertheless.
  await scrollTo(grid, 0);
  await userEvent.click(document.elementFromPoint(left + 3, top + 3) as Element);
  for (let i = 0; i < 19; i++) {
    await userEvent.keyboard('{ArrowRight}');
    await whenReady();
  }
  expect(document.activeElement?.textContent).toBe(`${data.first}.19`);
  expect(document.activeElement?.getBoundingClientRect().right).toBeLessThanOrEqual(left + 400);
  // The text stays in sight with a rest of its cell.
  await scrollTo(grid, 30, 120);
  const text = document.elementFromPoint(left + 3, top + 3)?.closest('.zq-datagrid-cell')?.firstElementChild;
  expect(text?.getBoundingClientRect().left).toBeGreaterThanOrEqual(left);
});
