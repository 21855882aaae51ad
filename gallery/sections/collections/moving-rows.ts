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

const ROWS = 'text/machine-rows';
const COLUMNS = 'text/machine-columns';

/** Takes some members out of a list, and puts them in again before or after another one. */
function move<T>(list: T[], [first, last]: number[], { index, position }: DataGridDropContext): T[] {
  const moved = list.slice(first, last + 1);
  const target = (index as number) + (position === 'after' ? 1 : 0);
  const isMoved = (_: T, i: number) => i >= first && i <= last;
  const stays = (member: T, i: number) => !isMoved(member, i);
  return [
    ...list.slice(0, target).filter(stays),
    ...moved,
    ...list.slice(target).filter((_, i) => !isMoved(_, i + target)),
  ];
}

export default class MovingRows {
  readonly source = new ArrayDataGridDataSource(ko.observableArray(makeMachines(30)), { rowHeader: 'id' });
  readonly reorder: GridDndOptions = { reorder: { rows: 'enable' } };

  readonly #machines = ko.observableArray<Machine>(makeMachines(30));
  readonly #columns = ko.observable(['name', 'place']);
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

  #read(event: DragEvent, type: string, axis: 'row' | 'column'): number[] {
    const [{ startIndex, endIndex }]: SelectionRange[] = JSON.parse(event.dataTransfer?.getData(type) ?? '');
    return [startIndex[axis] ?? 0, endIndex?.[axis] ?? 0];
  }
}
