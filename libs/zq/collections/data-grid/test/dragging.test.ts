/*
 * Plays out in a real browser how rows and columns of a data grid are moved: by cut and paste, by
 * dragging with the pointer, and by the browser's own drag events. Tests of reordering start from
 * showMovable and judge a move by the ids in the array behind the grid, not by what is drawn.
 * Tests of the page's drag callbacks send their events through makeDrag, and take adds the press
 * where a test needs one before them.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataGridDataSource } from 'zqs/zqarraydatagriddatasource';
import type { DataGridProps } from 'zqs/zqdatagrid';
import { RowDataGridProvider } from 'zqs/zqrowdatagridprovider';
import { whenReady } from '../../../test/page';
import {
  drag,
  type GridElement,
  getCell,
  getHeader,
  listen,
  makeRows,
  press,
  type Row,
  readSelection,
  showGrid,
  showNested,
  toProvider,
} from './grid-page';

/**
 * The given properties are spread last, so one that passes dnd or data replaces that entry as a
 * whole instead of being merged into it. At the start the ids are the row numbers, and readIds
 * reads the first seven anew at each call, so that moves among rows 0 to 6 show up as a changed
 * order.
 */
async function showMovable(properties: Partial<DataGridProps> = {}) {
  const rows = ko.observableArray<Row>(makeRows(20));
  const data = new ArrayDataGridDataSource(rows, { rowHeader: 'id' }) as never;
  const grid = await showGrid({ data, dnd: { reorder: { rows: 'enable' } }, ...properties });
  const readIds = () => rows.slice(0, 7).map(({ id }) => id);
  return { grid, readIds };
}

/**
 * The menu opens from a contextmenu event on column 1 of the row, without a click that would make
 * the row active first. The command is looked up in the whole document after a wait, because the
 * menu has to be there before it can be clicked.
 */
async function choose(grid: GridElement, row: number, command: string): Promise<void> {
  getCell(grid, row, 1).dispatchEvent(
    new MouseEvent('contextmenu', { bubbles: true, cancelable: true, button: 2 }),
  );
  await whenReady();
  await userEvent.click(document.querySelector(`[data-zq-command="zq-datagrid-${command}"]`) as Element);
  await whenReady();
}

it('cuts and pastes the rows that the menu was opened for', async () => {
  const { grid, readIds } = await showMovable();
  await choose(grid, 1, 'cut');
  // Makes row 6 the active one, so that the paste below proves that the row of the menu counts.
  // Row 1 then lands in front of row 4, which gives 0, 2, 3, 1, 4.
  await userEvent.click(getCell(grid, 6, 1));
  await choose(grid, 4, 'paste');
  expect(readIds()).toEqual([0, 2, 3, 1, 4, 5, 6]);
});

it('stays with a row that was pasted', async () => {
  const { grid, readIds } = await showMovable();
  await userEvent.click(getCell(grid, 5, 1));
  await press('{Control>}x{/Control}');
  await userEvent.click(getCell(grid, 2, 1));
  await press('{Control>}v{/Control}');
  expect(readIds()).toEqual([0, 1, 5, 2, 3, 4, 6]);
  // The record with key 5 now stands at index 2, and the current cell names both, so it has
  // followed the record rather than staying at a number.
  expect(grid.currentCell).toMatchObject({ indexes: { row: 2 }, keys: { row: 5 } });
  expect(document.activeElement).toBe(getCell(grid, 2, 1));
  expect(grid.querySelectorAll('.zq-datagrid-active')).toHaveLength(1);
});

it('keeps the focus at a pasted row where the browser is late to take it from what can no longer have it', async () => {
  const { removeAttribute } = Element.prototype;
  // Puts off the removal of tabindex from the focused element alone. A tabIndex of -1 keeps the
  // element focusable until the next frame. The attribute goes then only if the value is still
  // negative, so that a tabindex of 0 that has been set meanwhile survives.
  vi.spyOn(Element.prototype, 'removeAttribute').mockImplementation(function (this: HTMLElement, name) {
    if (name !== 'tabindex' || this !== document.activeElement) return removeAttribute.call(this, name);
    this.tabIndex = -1;
    requestAnimationFrame(() => this.tabIndex < 0 && removeAttribute.call(this, name));
  });
  const { grid } = await showMovable();
  await userEvent.click(getCell(grid, 5, 1));
  await press('{Control>}x{/Control}');
  await userEvent.click(getCell(grid, 2, 1));
  await press('{Control>}v{/Control}');
  // Waits for one more frame, so that removals put off by the mock have run before the focus is
  // looked at.
  await new Promise(requestAnimationFrame);
  expect(document.activeElement).toBe(getCell(grid, 2, 1));
});

it('leaves a row where it is that is dropped outside of the grid, or given up by Escape', async () => {
  const { grid, readIds } = await showMovable();
  await drag(getHeader(grid, 'row', 2, 0), 0, 400);
  expect(readIds()).toEqual([0, 1, 2, 3, 4, 5, 6]);
  const header = getHeader(grid, 'row', 2, 0);
  const giveUp = () => header.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  // The Escape is sent from a listener on the header itself, so it comes before the release
  // bubbles on to the ancestors. With once, it can not also give up the last drag of this test.
  header.addEventListener('pointerup', giveUp, { once: true });
  await drag(header, 0, 50);
  expect(readIds()).toEqual([0, 1, 2, 3, 4, 5, 6]);
  // The same 50 pixels without Escape bring row 2 behind row 4, so the drag before was long enough
  // to have moved it.
  await drag(getHeader(grid, 'row', 2, 0), 0, 50);
  expect(readIds()).toEqual([0, 1, 3, 4, 2, 5, 6]);
});

/**
 * Gives a new input at each call, since one element can stand in only one cell or header. It takes
 * no notice of the context that a renderer is called with.
 */
const makeField = () => Object.assign(document.createElement('input'), { value: 'lathe', size: 5 });

it('leaves a row where it is while people mark text in one of its fields', async () => {
  const { grid, readIds } = await showMovable({ cell: { renderer: makeField } });
  const field = getCell(grid, 1, 1).querySelector('input')!;
  await userEvent.click(field);
  // Text can be marked in a read-only field as well as in one that can be written in, so neither
  // may start a move.
  for (const isReadOnly of [true, false]) {
    field.readOnly = isReadOnly;
    await drag(field, 0, 50);
    expect(readIds()).toEqual([0, 1, 2, 3, 4, 5, 6]);
  }
  // A check box is as good a handle as the cell around it.
  Object.assign(field, { type: 'checkbox', disabled: true });
  // Over the same distance as before, row 1 now moves behind row 3. It was the text field that
  // kept the row in its place, not a drag that was too short.
  await drag(field, 0, 50);
  expect(readIds()).toEqual([0, 2, 3, 1, 4, 5, 6]);
});

it('gives up a fill that ends over a header', async () => {
  const grid = await showNested({ selectionMode: { cell: 'multiple' }, cell: { fill: 'enable' } });
  const filled = listen(grid, 'zqFillRequest');
  await userEvent.click(getCell(grid, 3, 2));
  const handle = grid.querySelector('.zq-datagrid-fill-handle') as Element;
  // From row 3, 100 pixels up end over the header, while the 60 pixels of the second drag still
  // end over a cell. That second fill also shows that the one given up leaves nothing behind that
  // blocks the next.
  await drag(handle, 0, -100);
  expect(filled).not.toHaveBeenCalled();
  await drag(handle, 0, -60);
  expect(filled).toHaveBeenCalledOnce();
});

/**
 * To a browser, a prevented dragover or dragenter means that the target takes the drop.
 */
const allow = (event: Event) => event.preventDefault();

/** Sends the events of the browser's own drags. */
function makeDrag() {
  // One DataTransfer goes through all events of a sender, as in a real drag, so later events can
  // find what was written at dragstart. A new drag needs a new call of makeDrag.
  const dataTransfer = new DataTransfer();
  // The share places the pointer within the target in both directions. With 0.9, a target 20
  // pixels high with its top at 100 is met at 118, close to its end, which the tests see as the
  // position "after". With 0.5 it is the middle.
  return (type: string, target: Element, share = 0.9) => {
    const { left, top, width, height } = target.getBoundingClientRect();
    const place = { clientX: left + width * share, clientY: top + height * share };
    target.dispatchEvent(new DragEvent(type, { bubbles: true, cancelable: true, dataTransfer, ...place }));
  };
}

/**
 * Drag events that a script dispatches bring no press with them, so tests that depend on one send
 * it here.
 */
const take = (header: Element) =>
  header.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true, pointerType: 'mouse' }));

it('keeps a group of columns from being dropped into itself', async () => {
  const dragOver = vi.fn(allow);
  const columns = { dataTypes: 'text/columns', dragOver };
  const grid = await showNested({
    selectionMode: { cell: 'multiple' },
    dnd: { drag: { columns }, drop: { columns } },
  });
  const group = getHeader(grid, 'column', 0, 0);
  await userEvent.click(group, { position: { x: 5, y: 5 } });
  take(group);
  const send = makeDrag();
  send('dragstart', group);
  send('dragover', getHeader(grid, 'column', 1, 1));
  // Column 1 at the lower level belongs to the dragged group. The page is not even asked there,
  // and no line is drawn.
  expect([dragOver.mock.calls.length, grid.querySelector('.zq-datagrid-drop')]).toEqual([0, null]);
  send('dragover', getHeader(grid, 'column', 3, 1));
  expect(dragOver.mock.calls).toEqual([
    [expect.any(DragEvent), { axis: 'column', index: 3, position: 'after' }],
  ]);
  // The line also crosses the headers.
  expect(grid.querySelectorAll('.zq-datagrid-drop')).toHaveLength(2);
  send('dragend', group);
  expect(grid.querySelector('.zq-datagrid-drop, .zq-datagrid-drop-refused')).toBeNull();
});

it('takes no column along with a word that people drag out of a field in its header', async () => {
  const dragStart = vi.fn();
  const grid = await showNested({
    selectionMode: { cell: 'multiple' },
    header: { column: { renderer: makeField } },
    dnd: { drag: { columns: { dragStart } } },
  });
  const header = getHeader(grid, 'column', 3, 1);
  // The event bubbles from the field through the header, so the grid has to look at where it began
  // and not just at the header it passes.
  makeDrag()('dragstart', header.querySelector('input')!);
  expect(dragStart).not.toHaveBeenCalled();
  makeDrag()('dragstart', header);
  expect(dragStart).toHaveBeenCalledOnce();
});

it('shows on both sides which rows are on their way', async () => {
  // Each record is spread over three parts of the grid: id in the row header, name in the body and
  // c1 in the header at the end.
  const data = new RowDataGridProvider(toProvider(makeRows(20)) as never, {
    columns: { rowHeader: ['id'], databody: ['name'], rowEndHeader: ['c1'] },
  });
  const grid = await showGrid({ data, selectionMode: { cell: 'multiple' }, dnd: { drag: { rows: {} } } });
  // Dragging 20 pixels down from the header of row 1 selects rows 1 and 2. With three cells for
  // each, six are marked, and they are sorted because their order in the document does not matter
  // here.
  await drag(getHeader(grid, 'row', 1, 0), 0, 20);
  take(getHeader(grid, 'row', 1, 0));
  makeDrag()('dragstart', getHeader(grid, 'row', 1, 0));
  const dragged = [...grid.querySelectorAll('.zq-datagrid-cut')].map(({ textContent }) => textContent);
  expect(dragged.sort()).toEqual(['1', '1.1', '2', '2.1', 'row 1', 'row 2']);
});

it('drags either whole rows or whole columns, and tells which cell they come to', async () => {
  const dragEnter = vi.fn();
  const rows = { dataTypes: 'text/rows', dragEnter };
  const grid = await showNested({
    selectionMode: { cell: 'multiple' },
    dnd: { drag: { rows, columns: {} }, drop: { rows } },
  });
  const [row, column] = [getHeader(grid, 'row', 1, 0), getHeader(grid, 'column', 2)];
  await userEvent.click(row);
  take(row);
  expect(row.draggable).toBe(true);
  const send = makeDrag();
  send('dragstart', row);
  send('dragenter', getCell(grid, 4, 2), 0.5);
  expect(dragEnter.mock.calls[0][1]).toMatchObject({ axis: 'row', index: { row: 4, column: 2 } });
  send('dragend', row);
  // Adds a column to the selected row. Once the selection holds both kinds, neither header may be
  // draggable.
  await userEvent.click(column, { modifiers: ['ControlOrMeta'], position: { x: 5, y: 5 } });
  expect(readSelection(grid)).toHaveLength(2);
  take(row);
  take(column);
  expect([row.draggable, column.draggable]).toEqual([false, false]);
});

it('hears of the end of a drag also when the page has moved the rows by then', async () => {
  const rows = ko.observableArray<object>(makeRows(20));
  const dragEnd = vi.fn();
  const selectionMode = { cell: 'multiple' as const };
  const grid = await showNested({ selectionMode, dnd: { drag: { rows: { dragEnd } } } }, rows);
  const header = getHeader(grid, 'row', 1, 0);
  const send = makeDrag();
  send('dragstart', header);
  expect(grid.querySelector('.zq-datagrid-cut')).not.toBeNull();
  // Takes row 1 out and puts it at the end, so its header leaves the page in the middle of the
  // drag.
  rows.push(...rows.splice(1, 1));
  await whenReady();
  expect(header.isConnected).toBe(false);
  // A header that is cut off from the page has no grid above it any more, so this event can not
  // bubble there. The grid still has to call dragEnd once and clear its marks.
  send('dragend', header);
  expect([dragEnd.mock.calls.length, grid.querySelector('.zq-datagrid-cut')]).toEqual([1, null]);
});

it('takes in what is dropped as soon as it has come over another row', async () => {
  const [dragEnter, drop] = [vi.fn(), vi.fn()];
  // What the page notes when something comes, it needs for its answer.
  const dragOver = (event: Event) => dragEnter.mock.calls.length > 0 && allow(event);
  const rows = { dataTypes: 'text/rows', dragEnter, dragOver, drop };
  const grid = await showNested({
    selectionMode: { cell: 'multiple' },
    dnd: { drag: { rows }, drop: { rows } },
  });
  const send = makeDrag();
  send('dragstart', getHeader(grid, 'row', 1, 0));
  send('dragenter', getCell(grid, 4, 2));
  // No dragover has been sent so far. The consent comes from dragOver, which gives it only if
  // dragEnter has been called before.
  expect(grid.querySelector('.zq-datagrid-drop')).not.toBeNull();
  send('drop', getCell(grid, 4, 2));
  expect(drop.mock.calls[0][1]).toEqual({ axis: 'row', index: 4, position: 'after' });
  // From here on dragEnter consents by itself, and a drop right after it has to work as well.
  dragEnter.mockImplementation(allow);
  send('dragenter', getCell(grid, 2, 2));
  send('drop', getCell(grid, 2, 2));
  expect(drop.mock.calls[1][1]).toEqual({ axis: 'row', index: 2, position: 'after' });
});

it('goes along with the active row when users sort from its menu', async () => {
  const rows = ko.observableArray<Row>(makeRows(200));
  const grid = await showGrid({
    data: toProvider(rows),
    scrollPolicy: 'scroll',
    header: { column: { resizable: { width: 'enable' } } },
  });
  await userEvent.click(getCell(grid, 3, 1));
  await choose(grid, 3, 'sortDes');
  // Of 200 rows in descending order, those with the ids 199 down to 4 come first. These are 196,
  // so the row with key 3 ends up at index 196.
  expect(grid.currentCell).toMatchObject({ indexes: { row: 196 }, keys: { row: 3 } });
  // The row has moved far down, so its cell lies within the grid only if the grid has scrolled
  // along.
  expect(getCell(grid, 196, 1).getBoundingClientRect().bottom).toBeLessThanOrEqual(
    grid.getBoundingClientRect().bottom,
  );
});
