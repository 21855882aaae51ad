/*
 * Exercises dragging in the table inside a real browser: selected rows, selected columns, the edge
 * of a column, a word from a header field, and drops from elsewhere. Each test builds a table with
 * showTable and then either lets userEvent make a whole gesture or dispatches single DragEvents,
 * where the state between two events matters. What a drag did is read from mocked callbacks, which
 * get the event first and the details second, and from the classes and texts in the page. Those
 * classes are checked right after a synthetic event, whereas moved or new data needs whenReady
 * first.
 */
import ko from 'knockout';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { KeySetImpl } from 'zqs/zqkeyset';
import { whenReady } from '../../../test/page';
import { COLUMNS, getHeader, getRows, getScroller, getTexts, makeMachines, showTable } from './table-page';

const select = (...row: number[]) => ({ row: new KeySetImpl(row), column: new KeySetImpl<string>() });

// Rows 1 and 3 are selected and the drag starts on row 3, so the details of dragStart have to name
// both, not just the row under the pointer.
it('lets selected rows be dragged to a place among others, also when one of them goes meanwhile', async () => {
  const rows = ko.observableArray(makeMachines(6));
  const [dragStart, dragEnd, drop] = [vi.fn(), vi.fn(), vi.fn()];
  const dataTypes = 'text/machines';
  const table = await showTable({
    data: new ArrayDataProvider(rows, { keyAttributes: 'id' }),
    selectionMode: { row: 'multiple' },
    selected: select(1, 3),
    dnd: { drag: { rows: { dataTypes, dragStart, dragEnd } }, drop: { rows: { dataTypes, drop } } },
  });
  // The point 3 pixels below the top edge of the target row decides the result: it lies in the
  // upper part of the row, so the drop counts as before it. A drag to row 5 therefore reports
  // rowIndex 5 and not 6.
  const drag = async (from: number, to: number) => {
    await userEvent.dragAndDrop(getRows(table)[from], getRows(table)[to], {
      targetPosition: { x: 20, y: 3 },
    });
    await whenReady();
  };
  await drag(3, 5);
  expect(dragStart.mock.calls[0][1]).toMatchObject({ rows: [{ key: 1 }, { key: 3, index: 3 }] });
  expect(drop.mock.calls[0][1]).toEqual({ rowIndex: 5 });

  // The first dragover removes the record at index 3, which is the row being dragged, so its
  // element can go before the gesture ends. The listener runs once, as otherwise further dragover
  // events would delete more rows.
  table.addEventListener('dragover', () => rows.splice(3, 1), { once: true });
  await drag(3, 5);
  // Two calls in all, one for each drag: the page still hears of the end though the dragged row
  // has gone, and no class that marks a drag or a drop place stays behind.
  expect(dragEnd).toHaveBeenCalledTimes(2);
  expect(table.querySelector('[class*="-drag-"], [class*="-drop-"]')).toBeNull();
});

it('lets selected columns be dragged to another place, and the edges of columns', async () => {
  const columns = [
    ...COLUMNS,
    { id: 'number', field: 'id', headerText: 'Number', resizable: 'enabled' as const },
  ];
  const table = await showTable({
    data: new ArrayDataProvider(makeMachines(3), { keyAttributes: 'id' }),
    columns,
    selectionMode: { column: 'multiple' },
    selected: { row: new KeySetImpl<number>(), column: new KeySetImpl(['number']) },
    dnd: { reorder: { columns: 'enabled' } },
  });
  // One DataTransfer serves all the events, as in a real drag, so that what dragstart puts in is
  // there for dragover and drop.
  const dataTransfer = new DataTransfer();
  // The left edge of the first header is the pointer position for all events. A drop on header 0
  // then means in front of it.
  const { left: clientX } = getHeader(table, 0).getBoundingClientRect();
  // Returns what dispatchEvent returns: false when a handler has called preventDefault, which is
  // how a page accepts a drop, and true otherwise.
  const tell = (type: string, column: number) =>
    getHeader(table, column).dispatchEvent(
      new DragEvent(type, { bubbles: true, cancelable: true, dataTransfer, clientX }),
    );
  tell('dragstart', 2);
  // Where the drop is refused, the event stays as it is.
  expect([tell('dragover', 2), tell('dragover', 0)]).toEqual([true, false]);
  tell('drop', 0);
  await whenReady();
  // Number has moved from place 2 to place 0, so Machine follows at 1, and the first cells of the
  // rows now show the ids 0, 1 and 2.
  expect(getHeader(table, 1).textContent).toBe('Machine');
  expect(getTexts(table)).toEqual(['0', '1', '2']);

  // Measured after the move, when header 0 is the Number column, the one declared here as
  // resizable. Its handle is then pulled 60 pixels into the next header; the check asks for more
  // than 40, which leaves room for where exactly the handle was gripped.
  const { offsetWidth } = getHeader(table, 0);
  const handle = getHeader(table, 0).querySelector('.zq-table-resize-handle')!;
  await userEvent.dragAndDrop(handle, getHeader(table, 1), { targetPosition: { x: 60, y: 5 } });
  await whenReady();
  expect(getHeader(table, 0).offsetWidth).toBeGreaterThan(offsetWidth + 40);
});

it('takes no column along with a word that people drag out of a field in its header', async () => {
  const table = await showTable(
    { columns: [{ headerTemplate: 'filter' }], dnd: { reorder: { columns: 'enabled' } } },
    '<template slot="filter"><input size="5" value="lathe"></template>',
  );
  const field = table.querySelector('input')!;
  const target = document.createElement('input');
  document.body.append(target);
  // The double click selects the word, so that the drag that follows carries text. If the table
  // took it for a drag of the column, the word would not arrive in the other field.
  await userEvent.dblClick(field);
  await userEvent.dragAndDrop(field, target);
  expect(target.value).toBe('lathe');
});

it('takes rows on the blank area below its own, and tells the page whenever a drag has left', async () => {
  const [dragEnter, dragLeave, drop] = [vi.fn(), vi.fn(), vi.fn()];
  const accept = (event: Event) => event.preventDefault();
  const options = { dragEnter, dragLeave, drop };
  const table = await showTable(
    {
      data: new ArrayDataProvider(makeMachines(2), { keyAttributes: 'id' }),
      dnd: { drop: { rows: options, columns: options } },
      addRowDisplay: 'top',
    },
    '<template slot="addRowCellTemplate"><input></template>',
  );
  const tell = (target: Element, ...types: string[]) => {
    for (const type of types) {
      target.dispatchEvent(new DragEvent(type, { bubbles: true, cancelable: true, clientY: 290 }));
    }
  };
  // The same mocks serve rows and columns, so the two calls of each come from one body cell and
  // one header.
  for (const target of [getRows(table)[0].cells[0], getHeader(table, 1)])
    tell(target, 'dragenter', 'dragleave');
  expect([dragEnter.mock.calls.length, dragLeave.mock.calls.length]).toEqual([2, 2]);

  const blank = getScroller(table);
  // From here on columns take no drops, and the page accepts rows through its own dragOver, which
  // calls preventDefault.
  table.dnd = { drop: { rows: { ...options, dragOver: accept } } };
  // The event goes to the scroller itself at a height of 290, below the two rows. The last row is
  // marked after its end, and the drop reports rowIndex 2, one past the last index.
  tell(blank, 'dragover');
  expect(getRows(table)[1]).toHaveClass('zq-table-drop-after');
  tell(blank, 'drop');
  expect(drop.mock.calls[0][1]).toEqual({ rowIndex: 2 });
  // They go no further up than the first row.
  for (const above of [getHeader(table, 1), table.querySelector('.zq-table-add-row td')!]) {
    // Hovering over the first row comes first, so that a mark from there would have to be cleared
    // when the pointer moves up to the header or the row for adding.
    tell(getRows(table)[0].cells[0], 'dragover');
    tell(above, 'dragover');
    expect(table.querySelector('[class*="-drop-"]')).toBeNull();
    tell(above, 'drop');
  }
  expect(drop).toHaveBeenCalledOnce();
  // Without rows there is none to carry the mark, so the element that stands for the lack of data
  // gets it.
  table.data = new ArrayDataProvider([] as never[], { keyAttributes: 'id' });
  await whenReady();
  tell(blank, 'dragover');
  expect(table.querySelector('.zq-table-rest-no-data')).toHaveClass('zq-table-drop-before');
});
