/*
 * Shows 100,000 readings in a grid whose rows can be sorted, selected and changed while it is
 * open. One observable array lies beneath everything: the stream edits it, and the providers
 * around it pass the rows on to the grid. Sorting goes through the provider and leaves the array's
 * own order alone.
 */
import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import type { GridOptions, SelectionRange } from 'zqs/zqdatagrid';
import 'zqs/zqdatagrid';
import { RowDataGridProvider } from 'zqs/zqrowdatagridprovider';
import { makeReading, READING_OPTIONS, type Reading, Stream } from '../../readings';
import '../../lists.css';

export const view = `
<h2>100,000 readings</h2>
<p class="gallery-row">
  <label><input type="checkbox" on-change="[[stream.toggle]]"> New readings ten times a second</label>
  <span>Selected: <zq-bind-text value="[[selected]]"></zq-bind-text></span>
</p>
<zq-data-grid id="readings" class="gallery-list" data="[[readings]]" scroll-policy="scroll" aria-label="Readings"
    selection-mode="[[{ cell: 'multiple' }]]" selection="{{selection}}" header="[[header]]" cell="[[cell]]"
    on-zq-sort-request="[[sort]]" style="height: 32rem; max-height: none"></zq-data-grid>`;

const SIZES = { width: 'enable', height: 'enable' } as const;

export default class DataGrids {
  /**
   * Must stay ahead of readings and stream, since fields are initialised in order and both take
   * this array.
   */
  readonly #rows = ko.observableArray(Array.from({ length: 100_000 }, makeReading));
  readonly readings = new RowDataGridProvider<unknown, Reading>(
    new ArrayDataProvider(this.#rows, { keyAttributes: 'id' }),
    READING_OPTIONS,
  );
  readonly stream = new Stream(this.#rows, 100);
  readonly selection = ko.observable<SelectionRange[]>([]);
  /**
   * Turns the ranges into text, as objects would not be readable in the page. Nothing selected
   * gives "[]".
   */
  readonly selected = ko.pureComputed(() =>
    JSON.stringify(this.selection().map(({ startIndex, endIndex }) => [startIndex, endIndex])),
  );
  readonly header: Partial<GridOptions['header']> = {
    row: { resizable: SIZES, style: ({ level }) => `width: ${level === 0 ? 7 : 6}rem` },
    column: { resizable: SIZES, style: 'width: 7rem' },
  };
  readonly cell = { cut: 'enable', copy: 'enable', paste: 'enable', fill: 'enable' };

  readonly sort = ({
    detail,
  }: CustomEvent<{ direction: 'ascending' | 'descending'; item: { index: number } }>) => {
    // The event tells only the position of the column, which is looked up among the body columns:
    // index 5 sorts by "Speed 2".
    const attribute = this.readings.columns?.databody[detail.item.index] ?? '';
    this.readings.sortCriteria = [{ attribute, direction: detail.direction }];
  };
}
