/*
 * Runs a table in the browser with the theme's sticky layout faked as disabled, and checks
 * scrolling, keyboard focus and touch selection there. The tests begin with show(), which fakes
 * the theme before it makes the table, and the mocks are taken back after each test. Places are
 * measured on the rendered elements, so rows and headers are looked up anew after the table has
 * moved.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ThemeUtils } from 'zqs/zqthemeutils';
import { whenReady } from '../../../test/page';
import {
  COLUMNS,
  getHeader,
  getRows,
  getScroller,
  makeMachines,
  showTable,
  type TableElement,
  whenScrolled,
} from './table-page';

/** Shows a table in a theme without sticky layout. */
async function show(): Promise<TableElement> {
  // Taken before the spy is set, or the mock would call itself for other names.
  const getValues = ThemeUtils.getCachedCSSVarValues;
  vi.spyOn(ThemeUtils, 'getCachedCSSVarValues').mockImplementation((names) =>
    names[0].includes('sticky-layout') ? ['disabled'] : getValues(names),
  );
  return showTable({
    data: new ArrayDataProvider(makeMachines(90), { keyAttributes: 'id' }),
    columns: [...COLUMNS, { field: 'id', headerText: 'Number' }].map((column) => ({
      ...column,
      frozenEdge: 'start',
      width: 400,
    })),
    selectionMode: { row: 'multiple' },
  });
}

afterEach(() => {
  vi.restoreAllMocks();
});

it('keeps header and rows one below the other where both scroll', async () => {
  const table = await show();
  // The rows begin with a cell that has no column header of its own here, hence column + 1.
  const getOffset = (column: number) =>
    getHeader(table, column).getBoundingClientRect().left -
    getRows(table)[0].cells[column + 1].getBoundingClientRect().left;
  const scroller = getScroller(table);
  // Goes further than there is room, so the browser stops at the end. Three columns of 400 pixels
  // in a table of 600 leave about 600 to scroll, which lies in the second column, from 400 to 800:
  // columnIndex 1.
  scroller.scrollTo(9999, 9999);
  await whenScrolled();
  expect(scroller.scrollLeft).toBeGreaterThan(500);
  // The table may look for room before the browser tells of the scrolling, and then reads two blocks.
  expect(getRows(table).length).toBeGreaterThan(25);
  expect([getOffset(0), getOffset(2)]).toEqual([0, 0]);
  expect(table.scrollPosition?.columnIndex).toBe(1);
  table.scrollPosition = { rowKey: 70, columnKey: 'load' };
  await whenReady();
  const edge = scroller.getBoundingClientRect();
  // Keys begin at 0, so the row with the key 70 is also at index 70. With 0 digits, toBeCloseTo
  // allows less than half a pixel.
  expect(getRows(table)[70].getBoundingClientRect().top).toBeCloseTo(edge.top, 0);
  expect(getHeader(table, 1).getBoundingClientRect().left).toBeCloseTo(edge.left, 0);
});

it('gives the keyboard to the table when rows are pressed', async () => {
  const table = await show();
  await userEvent.click(getRows(table)[1].cells[1]);
  await userEvent.keyboard('{ArrowDown}');
  expect([document.activeElement?.localName, table.querySelector('.zq-focus-highlight')]).toEqual([
    'table',
    getRows(table)[2],
  ]);
});

it('lets fingers select one row at a time or several', async () => {
  vi.spyOn(navigator, 'maxTouchPoints', 'get').mockReturnValue(5);
  const table = await show();
  const tap = async (row: number) => {
    const cell = getRows(table)[row].cells[1];
    cell.dispatchEvent(new TouchEvent('touchend', { bubbles: true }));
    cell.click();
    await whenReady();
  };
  const getSelected = () =>
    getRows(table).flatMap((row, i) => (row.classList.contains('zq-selected') ? [i] : []));
  await tap(1);
  await tap(3);
  expect(getSelected()).toEqual([3]);
  await userEvent.click(getRows(table)[3].cells[1], { button: 'right' });
  await whenReady();
  await userEvent.click(
    document.querySelector('.zq-menu-open > [data-zq-command$="-enableNonContiguousSelection"]')!,
  );
  // Row 3 stays selected now, where the second tap above had replaced row 1.
  await tap(5);
  expect(getSelected()).toEqual([3, 5]);
});
