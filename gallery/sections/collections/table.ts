/*
 * Shows tables over machine records: a changing one with a simulated server, an editable one, a
 * pair for drag and drop, an empty one, and a paged one with tables in its cells. The tables read
 * from providers, while edits go to the observable arrays behind those. Some handlers depend on
 * each other: startEdit fills the draft that endEdit later stores, and rows dragged out of the
 * waiting table are taken up by #plan. One timer runs from construction until disposed is called,
 * and changes rows only while isLive is on.
 */
import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import type { FetchListIterable, FetchListParameters } from 'zqs/zqdataprovider';
import 'zqs/zqdialog';
import 'zqs/zqinputnumber';
import 'zqs/zqinputtext';
import { KeySetImpl } from 'zqs/zqkeyset';
import { PagingDataProviderView } from 'zqs/zqpagingdataproviderview';
import 'zqs/zqpagingcontrol';
import 'zqs/zqselectsingle';
import 'zqs/zqswitch';
import 'zqs/zqtable';
import type { RowEdit, TableColumn } from 'zqs/zqtable';
import { type MachineRecord, makeMachineRecords, STATES } from '../../machine-records';
import '../../tables.css';

export const view = `
<h2>Machines, which change ten times a second</h2>
<p class="gallery-row">
  <zq-switch label-hint="Changing" value="{{isLive}}"></zq-switch>
  <zq-switch label-hint="A slow server" value="{{isSlow}}"></zq-switch>
  <zq-switch label-hint="The server is down" value="{{isDown}}"></zq-switch>
  <zq-button label="Read again" on-zq-action="[[restart]]"></zq-button>
  <zq-button label="Into a dialog" on-zq-action="[[moveIntoDialog]]"></zq-button>
</p>
<div id="machines-place">
  <zq-table id="machines" class="gallery-table" aria-label="Machines" data="[[machines]]" columns="[[columns]]"
      selection-mode.row="multiple" selected="{{selected}}">
  </zq-table>
</div>
<zq-dialog id="machines-dialog" dialog-title="Machines"></zq-dialog>

<h2>Rows that can be edited: double click, or F2</h2>
<zq-table class="gallery-table" aria-label="Orders" data="[[edited]]" columns="[[editedColumns]]" edit-mode="rowEdit"
    add-row-display="top" on-zq-before-row-edit="[[startEdit]]" on-zq-before-row-edit-end="[[endEdit]]"
    on-zq-before-row-add-end="[[add]]">
  <template slot="pieces" data-zq-as="cell">
    <zq-bind-if test="[[cell.mode === 'edit']]">
      <zq-input-number label-hint="Pieces" value="{{draft.pieces}}" min="0"></zq-input-number>
    </zq-bind-if>
    <zq-bind-if test="[[cell.mode !== 'edit']]"><zq-bind-text value="[[cell.data]]"></zq-bind-text></zq-bind-if>
  </template>
  <template slot="state" data-zq-as="cell">
    <zq-bind-if test="[[cell.mode === 'edit']]">
      <zq-select-single label-hint="State" value="{{draft.state}}" data="[[states]]"></zq-select-single>
    </zq-bind-if>
    <zq-bind-if test="[[cell.mode !== 'edit']]"><zq-bind-text value="[[cell.data]]"></zq-bind-text></zq-bind-if>
  </template>
  <template slot="addRowTemplate">
    <tr>
      <td><zq-input-text label-hint="New machine" value="{{newName}}"></zq-input-text></td>
      <td colspan="3"></td>
    </tr>
  </template>
</zq-table>

<div class="states">
  <figure>
    <figcaption>Drag rows from one to the other</figcaption>
    <zq-table class="gallery-small-table" aria-label="Waiting" data="[[waiting]]" columns="[[shortColumns]]"
        selection-mode.row="multiple" dnd="[[waitingDnd]]"></zq-table>
  </figure>
  <figure>
    <figcaption>Drag headers to another place</figcaption>
    <zq-table class="gallery-small-table" aria-label="Planned" data="[[planned]]" columns="[[shortColumns]]"
        selection-mode="[[{ row: 'single', column: 'multiple' }]]" dnd="[[plannedDnd]]" display="grid"></zq-table>
  </figure>
  <figure>
    <figcaption>Nothing there, and a footer</figcaption>
    <zq-table class="gallery-small-table" aria-label="Nothing" data="[[nothing]]" columns="[[footerColumns]]"></zq-table>
  </figure>
</div>

<h2>Pages, and a table in a cell</h2>
<zq-table aria-label="Pages of machines" data="[[pages]]" columns="[[pageColumns]]">
  <template slot="parts" data-zq-as="cell">
    <zq-table class="gallery-inner-table" aria-label="Parts" data="[[parts]]" columns="[[partColumns]]"></zq-table>
  </template>
  <zq-paging-control slot="bottom" data="[[pages]]" page-size="4"></zq-paging-control>
</zq-table>`;

/** Milliseconds that each answer of the slow server takes. */
const DELAY = 1200;

/**
 * Asks the server object anew for each answer, so the switches work on a provider already in use.
 * Tables passes itself as that object, since its isSlow and isDown observables can be called like
 * methods.
 */
class MachineProvider extends ArrayDataProvider<number, MachineRecord> {
  constructor(
    rows: ko.ObservableArray<MachineRecord>,
    private readonly server: { isSlow(): boolean; isDown(): boolean },
  ) {
    super(rows, { keyAttributes: 'id' });
  }

  override fetchFirst(
    parameters: FetchListParameters<MachineRecord>,
  ): FetchListIterable<number, MachineRecord> {
    const iterator = super.fetchFirst(parameters)[Symbol.asyncIterator]();
    const next = async () => {
      // Slowness is read before the wait and failure after it, so a server that goes down during
      // the wait still fails this answer. When it throws, the inner iterator has not moved on.
      if (this.server.isSlow()) await new Promise((resolve) => setTimeout(resolve, DELAY));
      if (this.server.isDown()) throw new Error('The server is down');
      return iterator.next();
    };
    return { [Symbol.asyncIterator]: () => ({ next }) };
  }
}

const full = { sortable: 'enabled', resizable: 'enabled' } as const;

export default class Tables {
  readonly #machines = ko.observableArray(makeMachineRecords(500));
  readonly isLive = ko.observable(false);
  readonly isSlow = ko.observable(false);
  readonly isDown = ko.observable(false);
  readonly machines = ko.observable(new MachineProvider(this.#machines, this));
  readonly selected = ko.observable({ row: new KeySetImpl([2]), column: new KeySetImpl<string>() });
  readonly columns: TableColumn[] = [
    { field: 'name', headerText: 'Machine', frozenEdge: 'start', ...full },
    { field: 'state', headerText: 'State', ...full },
    { field: 'place', headerText: 'Place', ...full },
    { field: 'order', headerText: 'Fertigungsauftrag', ...full },
    { field: 'pieces', headerText: 'Pieces', ...full },
    { field: 'rejects', headerText: 'Rejects', ...full },
    { field: 'temperature', headerText: 'Temperature in °C', ...full },
    { field: 'service', headerText: 'Next service', ...full },
  ];

  readonly #edited = ko.observableArray(makeMachineRecords(40));
  readonly edited = new ArrayDataProvider(this.#edited, { keyAttributes: 'id' });
  /**
   * The set drops repeated states, which would otherwise give two options the same key.
   */
  readonly states = new ArrayDataProvider(
    [...new Set(STATES)].map((label) => ({ value: label, label })),
    { keyAttributes: 'value' },
  );
  /**
   * Holds the values being edited apart from the row itself, so cancelling needs no undo. There is
   * one draft, so it serves one row at a time.
   */
  readonly draft = { pieces: ko.observable(0), state: ko.observable('') };
  readonly newName = ko.observable('');
  readonly editedColumns: TableColumn[] = [
    { field: 'name', headerText: 'Machine', minWidth: '11rem' },
    { field: 'pieces', headerText: 'Pieces', template: 'pieces', showRequired: true, minWidth: '13rem' },
    { field: 'state', headerText: 'State', template: 'state', minWidth: '16rem' },
    { field: 'order', headerText: 'Order' },
  ];

  readonly #waiting = ko.observableArray(makeMachineRecords(8));
  readonly #planned = ko.observableArray(makeMachineRecords(20).slice(12));
  readonly waiting = new ArrayDataProvider(this.#waiting, { keyAttributes: 'id' });
  readonly planned = new ArrayDataProvider(this.#planned, { keyAttributes: 'id' });
  readonly shortColumns: TableColumn[] = [
    { id: 'name', field: 'name', headerText: 'Machine' },
    { id: 'pieces', field: 'pieces', headerText: 'Pieces' },
    { id: 'state', field: 'state', headerText: 'State' },
  ];
  /**
   * The data type has to be the same string here, in plannedDnd and in #plan, or the rows don't
   * arrive.
   */
  readonly waitingDnd = { drag: { rows: { dataTypes: 'application/machines' } } };
  readonly plannedDnd = {
    drop: {
      rows: {
        dataTypes: 'application/machines',
        drop: (event: DragEvent, { rowIndex }: { rowIndex: number }) => this.#plan(event, rowIndex),
      },
    },
    reorder: { columns: 'enabled' },
  };

  readonly nothing = new ArrayDataProvider<number, MachineRecord>([]);
  readonly footerColumns: TableColumn[] = this.shortColumns.map((column, i) => ({
    ...column,
    // Goes by the column's position: 'Sum' under Machine and '0' under Pieces, so another order in
    // shortColumns needs another order here.
    footerRenderer: () => ['Sum', '0', ''][i],
  }));

  /**
   * The table and the paging control share this view, so both are on the same page. With 4 rows a
   * page, 30 machines fill seven pages and leave 2 for the eighth.
   */
  readonly pages = new PagingDataProviderView(
    new ArrayDataProvider(makeMachineRecords(30), { keyAttributes: 'id' }),
  );
  readonly pageColumns: TableColumn[] = [
    { field: 'name', headerText: 'Machine', sortable: 'enabled' },
    { headerText: 'Parts', template: 'parts' },
  ];
  /**
   * The cell template binds this one provider in each row, so each machine shows the same two
   * parts.
   */
  readonly parts = new ArrayDataProvider(
    [
      { id: 1, part: 'Spindle', hours: 1200 },
      { id: 2, part: 'Belt', hours: 310 },
    ],
    { keyAttributes: 'id' },
  );
  readonly partColumns: TableColumn[] = [{ field: 'part' }, { field: 'hours' }];

  readonly #timer = setInterval(() => this.#change(), 100);

  /**
   * A new provider over the same array: the rows keep their changes, and only the fetching starts
   * afresh.
   */
  readonly restart = () => this.machines(new MachineProvider(this.#machines, this));

  readonly moveIntoDialog = () => {
    const dialog = document.getElementById('machines-dialog') as HTMLElementTagNameMap['zq-dialog'];
    // Appending an element that is already in the document moves it, so the table leaves its place
    // on the page and is not copied.
    dialog.append(document.getElementById('machines') as HTMLElement);
    dialog.open();
  };

  readonly startEdit = ({ detail }: CustomEvent<RowEdit<number, MachineRecord>>) => {
    const { pieces, state } = detail.rowContext.data;
    this.draft.pieces(pieces);
    this.draft.state(state);
  };

  readonly endEdit = ({ detail }: CustomEvent<RowEdit<number, MachineRecord> & { cancelEdit: boolean }>) => {
    const { rowKey, data } = detail.rowContext;
    if (detail.cancelEdit) return;
    // The row is found by key, because its index may have shifted since editing began, for
    // instance through an added row.
    const place = this.#edited().findIndex(({ id }) => id === rowKey);
    this.#edited.splice(place, 1, { ...data, pieces: this.draft.pieces(), state: this.draft.state() });
  };

  readonly add = (event: CustomEvent<{ cancelAdd: boolean }>) => {
    // An empty name cancels the event's default action and adds nothing; a cancelled add skips
    // both branches. The field is cleared in each case.
    if (!event.detail.cancelAdd && !this.newName()) event.preventDefault();
    else if (!event.detail.cancelAdd) {
      // Length plus one gives added rows different ids only as long as no row is removed from
      // #edited: 40 rows give 41, then 42. The other fields are copied from the row now at the
      // top, so there has to be one.
      const id = this.#edited().length + 1;
      this.#edited.unshift({ ...this.#edited()[0], id, name: this.newName() });
    }
    this.newName('');
  };

  disposed(): void {
    clearInterval(this.#timer);
  }

  #change(): void {
    if (!this.isLive()) return;
    for (let i = 0; i < 5; i++) {
      const place = Math.floor(Math.random() * 40);
      const machine = this.#machines()[place];
      const pieces = machine.pieces + 1;
      // Splicing in a new object lets the observable array report the change, which setting a
      // field of the old one would not. The temperature stays between 20 and 79.9: 1234 pieces
      // leave 34, which makes 23.4.
      this.#machines.splice(place, 1, { ...machine, pieces, temperature: 20 + (pieces % 600) / 10 });
    }
    // In about one tick of five, the row at index 30 is taken out and then put first.
    if (Math.random() < 0.2) this.#machines.unshift(...this.#machines.splice(30, 1));
  }

  /**
   * Moves the dropped rows from #waiting to #planned, in front of the row now at the index. They
   * arrive as copies made from JSON, so they are matched by id and not by identity. Without a
   * dataTransfer the list is empty, and neither array loses or gains a row.
   */
  #plan({ dataTransfer }: DragEvent, index: number): void {
    const rows: { data: MachineRecord }[] = JSON.parse(dataTransfer?.getData('application/machines') ?? '[]');
    const ids = rows.map(({ data }) => data.id);
    this.#waiting.remove(({ id }) => ids.includes(id));
    this.#planned.splice(index, 0, ...rows.map(({ data }) => data));
  }
}
