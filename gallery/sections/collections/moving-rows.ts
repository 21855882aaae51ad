/*
 * Shows two grids whose rows can be moved, the second one with movable columns too. In the second,
 * a drop is handled here: the dragged ranges are read from the event, turned into a test for
 * places, and used to reorder either the machines or the column names. Both kinds of drop go
 * through the same function, which returns a new list.
 */
import ko from 'knockout';
import { ArrayDataGridDataSource } from 'zqs/zqarraydatagriddatasource';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import type { DataGridDropContext, GridDndOptions, SelectionRange } from 'zqs/zqdatagrid';
import 'zqs/zqdatagrid';
import { RowDataGridProvider } from 'zqs/zqrowdatagridprovider';
import { type Machine, makeMachines } from '../../machines';
import '../../lists.css';

export const view = `
<h2>Moving rows and columns of a grid</h2>
<div class="states" style="grid-template-columns: repeat(auto-fill, minmax(min(100%, 28rem), 1fr))">
  <figure>
    <figcaption>Drag a row by its header, which a finger taps first, or use Ctrl with X and V</figcaption>
    <zq-data-grid class="gallery-list" data="[[source]]" dnd="[[reorder]]" aria-label="Order of work"></zq-data-grid>
  </figure>
  <figure>
    <figcaption>Select rows or columns by their headers, then drag them</figcaption>
    <zq-data-grid class="gallery-list" data="[[provider]]" dnd="[[dnd]]" selection-mode="[[{ cell: 'multiple' }]]"
        aria-label="Machines"></zq-data-grid>
  </figure>
</div>`;

/**
 * Rows and columns travel under different types, so a drop for one axis does not read the data of
 * the other.
 */
const ROWS = 'text/machine-rows';
const COLUMNS = 'text/machine-columns';

/** Takes some members out of a list, and puts them in again together before or after another one. */
function move<T>(
  list: T[],
  isMoved: (place: number) => boolean,
  { index, position }: DataGridDropContext,
): T[] {
  // The target counts in the old list, before anything is taken out. With A to E, moving B and D
  // after C gives target 3: A and C stay in front, B and D follow, and E comes last. If nothing is
  // picked, the order stays as it was.
  const target = (index as number) + (position === 'after' ? 1 : 0);
  const pick = (isWanted: (place: number) => boolean) => list.filter((_, i) => isWanted(i));
  return [
    ...pick((i) => i < target && !isMoved(i)),
    ...pick(isMoved),
    ...pick((i) => i >= target && !isMoved(i)),
  ];
}

export default class MovingRows {
  readonly source = new ArrayDataGridDataSource(ko.observableArray(makeMachines(30)), { rowHeader: 'id' });
  readonly reorder: GridDndOptions = { reorder: { rows: 'enable' } };

  readonly #machines = ko.observableArray<Machine>(makeMachines(30));
  readonly #columns = ko.observable(['name', 'place']);
  /**
   * Reads the column names, so a new order of columns builds a new provider. The machines are
   * handed over as the observable array itself.
   */
  readonly provider = ko.pureComputed(
    () =>
      new RowDataGridProvider(new ArrayDataProvider(this.#machines, { keyAttributes: 'id' }), {
        columns: { rowHeader: ['id'], databody: this.#columns() },
        columnHeaders: { column: 'attributeName' },
      }),
  );

  readonly dnd: GridDndOptions = {
    drag: { rows: { dataTypes: ROWS }, columns: { dataTypes: COLUMNS } },
    drop: {
      rows: {
        dataTypes: ROWS,
        // By default the browser refuses a drop, and cancelling this event permits it.
        dragOver: (event) => event.preventDefault(),
        drop: (event, context) =>
          this.#machines(move(this.#machines(), this.#read(event, ROWS, 'row'), context)),
      },
      columns: {
        dataTypes: COLUMNS,
        dragOver: (event) => event.preventDefault(),
        drop: (event, context) =>
          this.#columns(move(this.#columns(), this.#read(event, COLUMNS, 'column'), context)),
      },
    },
  };

  /** Tells which rows or columns are dragged: all that are selected as a whole. */
  #read(event: DragEvent, type: string, axis: 'row' | 'column'): (place: number) => boolean {
    const ranges: SelectionRange[] = JSON.parse(event.dataTransfer?.getData(type) ?? '[]');
    const other = axis === 'row' ? 'column' : 'row';
    // Their ranges go on to the last cell.
    const whole = ranges.filter(({ endIndex }) => (endIndex?.[other] ?? -1) === -1);
    // Accepts a place inside any of the whole ranges, both ends included. Rows 2 to 4 with an end
    // column of -1 match 2, 3 and 4, while a range ending at column 1 was left out above. Without
    // an end, only the start matches.
    return (place) =>
      whole.some(
        ({ startIndex, endIndex }) =>
          place >= Number(startIndex[axis]) && place <= Number(endIndex?.[axis] ?? startIndex[axis]),
      );
  }
}
