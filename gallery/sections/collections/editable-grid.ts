/*
 * Lets the cells of a grid be edited while a timer may move the rows about. An edit passes through
 * three handlers: begin stores the cell's present value, change replaces it with what the field
 * reports, and finish writes it into the row unless the edit was cancelled. The template picks a
 * number field for the first column and a text field for the others.
 */
import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import 'zqs/zqdatagrid';
import type { CellDetail, EditMode } from 'zqs/zqdatagrid';
import 'zqs/zqinputnumber';
import 'zqs/zqinputtext';
import { type Machine, makeMachines } from '../../machines';
import '../../lists.css';

export const view = `
<h2>Editing cells</h2>
<p>F2, Enter or a double click begins, Tab goes on to the next cell, Escape gives up.</p>
<p class="gallery-row">
  <label><input type="checkbox" on-change="[[toggle]]"> Others change the rows every second</label>
  <span>Mode: <zq-bind-text value="[[mode]]"></zq-bind-text></span>
</p>
<zq-data-grid class="gallery-list" data="[[machines]]" edit-mode="{{mode}}" aria-label="Machines"
    on-zq-before-edit="[[begin]]" on-zq-before-edit-end="[[finish]]" header="[[header]]">
  <template slot="cellTemplate" data-zq-as="cell">
    <zq-bind-if test="[[cell.mode !== 'edit']]"><zq-bind-text value="[[cell.item.data]]"></zq-bind-text></zq-bind-if>
    <zq-bind-if test="[[cell.mode === 'edit' && cell.item.columnIndex === 0]]">
      <zq-input-number value="[[cell.item.data]]" on-value-changed="[[change]]" label-hint="Number" label-edge="none"></zq-input-number>
    </zq-bind-if>
    <zq-bind-if test="[[cell.mode === 'edit' && cell.item.columnIndex > 0]]">
      <zq-input-text value="[[cell.item.data]]" on-value-changed="[[change]]" label-hint="Text" label-edge="none"></zq-input-text>
    </zq-bind-if>
  </template>
</zq-data-grid>`;

export default class EditableGrid {
  readonly #rows = ko.observableArray<Machine>(makeMachines(40));
  readonly machines = new ArrayDataProvider(this.#rows, { keyAttributes: 'id' });
  readonly mode = ko.observable<EditMode>('cellNavigation');
  /** What is in the field of the cell that is being edited. */
  #value: unknown;
  readonly header = { column: { style: 'width: 13rem' } };
  #timer?: ReturnType<typeof setInterval>;

  readonly begin = ({ detail }: CustomEvent<CellDetail>) => {
    // Without this start value, leaving a cell untouched would write the value of the cell edited
    // before it.
    this.#value = detail.cellContext.data;
  };

  readonly change = ({ detail }: CustomEvent<{ value: unknown }>) => {
    this.#value = detail.value;
  };

  readonly finish = ({ detail }: CustomEvent<CellDetail & { cancelEdit: boolean }>) => {
    const { indexes, keys } = detail.cellContext as { indexes: { row: number }; keys: { column: string } };
    const row = this.#rows()[indexes.row];
    // The row is replaced by a copy with one attribute changed, because the observable array
    // reports a splice but not a change inside an object.
    if (!detail.cancelEdit) this.#rows.splice(indexes.row, 1, { ...row, [keys.column]: this.#value });
  };

  readonly toggle = ({ target }: Event) => {
    // Comes before the test, so that unticking stops the timer and ticking never leaves two
    // running.
    clearInterval(this.#timer);
    if (!(target as HTMLInputElement).checked) return;
    this.#timer = setInterval(() => {
      const place = Math.floor(Math.random() * 8);
      // Takes out one of the first eight rows and puts a copy back among them. The second place
      // counts in the shortened list: from 2 to 5, the rows at 3 to 5 move up by one.
      const [row] = this.#rows.splice(place, 1);
      this.#rows.splice(Math.floor(Math.random() * 8), 0, { ...row, place: new Date().toLocaleTimeString() });
    }, 1000);
  };
}
