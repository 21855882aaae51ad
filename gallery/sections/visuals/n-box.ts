/*
 * Shows people and machines in grids of rows and columns, with dragging, grouping, counting and
 * cells that open. The people come from one function that works without chance, so the page looks
 * the same each time. Only the first chart's people are held in an observable: dropping and the
 * button write a new array into it, and the other charts keep fixed data. Rows and columns are
 * matched by id, never by position.
 */
import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbutton';
import 'zqs/zqnbox';
import '../../drawing.css';

/**
 * Runs from high to low, the columns from low to high, so the best cell, high in both, comes at
 * the end of the first row.
 */
const ROWS = ['High', 'Medium', 'Low'].map((id) => ({ id, label: id }));
const COLUMNS = ['Low', 'Medium', 'High'].map((id) => ({ id, label: id }));
/**
 * The outer index follows ROWS and the inner one COLUMNS, so [0][2] is high in both. Reordering
 * either list means reordering this one.
 */
const CELL_LABELS = [
  ['Enigma', 'Growing', 'Star'],
  ['Dilemma', 'Core', 'High impact'],
  ['Under-performer', 'Effective', 'Trusted'],
];
const HALLS = new Map([
  ['North', '#0a6aa1'],
  ['South', '#c8590f'],
  ['Yard', '#00745a'],
]);
const FIRST_NAMES = ['Ada', 'Marco', 'Olga', 'Tomas', 'Vera', 'Jürgen', 'Mei', 'Amir', 'Ines', 'Piotr'];
const LAST_NAMES = ['Weber', 'Rossi', 'Iwanowa', 'Novak', 'Lindqvist', 'Chen', 'Haddad', 'Silva', 'Kowalski'];

function makePeople(count: number) {
  return Array.from({ length: count }, (_, i) => {
    // A Map keeps its insertion order, so the index is stable. Person 4 gets 28 % 3 = 1, the hall
    // in the south.
    const [hall, color] = [...HALLS][(i * 7) % HALLS.size];
    // The remainders scatter people over the cells: person 4 has 44 % 3 = 2 for the row and 24 % 3
    // = 0 for the column, so low in both. Labels repeat in a long list, which leaves the id as the
    // only identity.
    return {
      id: i,
      row: ROWS[(i * 11 + (i % 4)) % 3].id,
      column: COLUMNS[(i * 5 + (i % 7)) % 3].id,
      label: `${FIRST_NAMES[i % FIRST_NAMES.length]} ${LAST_NAMES[(i * 3) % LAST_NAMES.length]}`,
      secondaryLabel: `Hall ${hall}`,
      categories: [hall],
      indicatorColor: color,
    };
  });
}

export const view = `
<div class="gallery-drawings">
  <figure style="grid-column: 1 / -1">
    <figcaption>Eighteen people, to be dragged where they belong; a double click opens a cell</figcaption>
    <zq-n-box rows="[[rows]]" columns="[[columns]]" cells="[[cells]]" nodes="[[people]]" rows-title="Potential"
      columns-title="Performance" selection-mode="multiple" selection="{{selection}}" hover-behavior="dim"
      highlighted-categories="{{highlighted}}" maximized-row="{{row}}" maximized-column="{{column}}" dnd="[[dnd]]"
      animation-on-data-change="auto" animation-on-display="auto"></zq-n-box>
    <p>Selected: <zq-bind-text value="[[selection().join(', ')]]"></zq-bind-text>.
      Open: <zq-bind-text value="[[row() + ' ' + column()]]"></zq-bind-text></p>
    <p><zq-button label="Others" on-zq-action="[[renew]]"></zq-button></p>
  </figure>
  <figure>
    <figcaption>300 people</figcaption>
    <zq-n-box rows="[[rows]]" columns="[[columns]]" cells="[[cells]]" nodes="[[many]]" selection-mode="single"></zq-n-box>
  </figure>
  <figure>
    <figcaption>The same with one cell open</figcaption>
    <zq-n-box rows="[[rows]]" columns="[[columns]]" cells="[[cells]]" nodes="[[many]]" selection-mode="single"
      maximized-row="Medium" maximized-column="Medium"></zq-n-box>
  </figure>
  <figure>
    <figcaption>Only their numbers</figcaption>
    <zq-n-box rows="[[rows]]" columns="[[columns]]" cells="[[cells]]" nodes="[[many]]" cell-content="counts"></zq-n-box>
  </figure>
  <figure>
    <figcaption>Groups in each cell</figcaption>
    <zq-n-box rows="[[rows]]" columns="[[columns]]" cells="[[cells]]" nodes="[[teams]]" group-behavior="withinCell"
      selection-mode="multiple" selection="{{selection}}" animation-on-data-change="auto"></zq-n-box>
  </figure>
  <figure>
    <figcaption>Groups across cells</figcaption>
    <zq-n-box rows="[[rows]]" columns="[[columns]]" nodes="[[teams]]" group-behavior="acrossCells" rows-title="Potential"
      columns-title="Performance" other-threshold="0.02" animation-on-data-change="auto"></zq-n-box>
  </figure>
  <figure>
    <figcaption>Rows of a provider, by a template, with tips</figcaption>
    <zq-n-box data="[[machines]]" rows="[[states]]" columns="[[halls]]">
      <template slot="nodeTemplate" data-zq-as="machine">
        <zq-n-box-node row="[[machine.data.state]]" column="[[machine.data.hall]]" label="[[machine.data.name]]"
          icon.shape="square" icon.color="[[machine.data.state === 'Down' ? '#b3261e' : '#145433']]"></zq-n-box-node>
      </template>
      <template slot="tooltipTemplate" data-zq-as="machine">
        <strong><zq-bind-text value="[[machine.label]]"></zq-bind-text></strong> in hall <zq-bind-text value="[[machine.column]]"></zq-bind-text>
      </template>
    </zq-n-box>
  </figure>
  <figure>
    <figcaption>No columns</figcaption>
    <zq-n-box rows="[[rows]]" style="height: 4rem"></zq-n-box>
  </figure>
</div>`;

export default class NBoxSection {
  readonly rows = ROWS;
  readonly columns = COLUMNS;
  /**
   * Flattens the table into nine cells, each naming its row and column by id.
   */
  readonly cells = CELL_LABELS.flatMap((labels, r) =>
    labels.map((label, c) => ({ row: ROWS[r].id, column: COLUMNS[c].id, label })),
  );

  readonly people = ko.observable(makePeople(18));
  readonly many = makePeople(300);
  /**
   * The colour moves from the indicator to the node itself. Every fiftieth person is a group of
   * one, a share of 1/300 and so below the other-threshold of 0.02 in the view; the rest form six
   * groups of about fifty.
   */
  readonly teams = makePeople(300).map(({ indicatorColor, ...person }, i) => ({
    ...person,
    color: indicatorColor,
    groupCategory: i % 50 === 0 ? `Guest ${i}` : `${person.secondaryLabel}, team ${1 + (i % 2)}`,
  }));
  /**
   * Holds ids, and two charts are bound to it. Both lists number their people from 0, so a choice
   * in one also applies in the other.
   */
  readonly selection = ko.observable<number[]>([2]);
  readonly highlighted = ko.observable<string[]>([]);
  /**
   * Null, here and for the column, means that no cell is open.
   */
  readonly row = ko.observable<string | null>(null);
  readonly column = ko.observable<string | null>(null);

  /**
   * The data type must read the same for dragging, for dropping and in getData, or the drop would
   * not find the people.
   */
  readonly dnd = {
    drag: { nodes: { dataTypes: 'text/gallery-people' } },
    drop: {
      cells: {
        dataTypes: 'text/gallery-people',
        drop: (event: DragEvent, place: { row: string; column: string }) => {
          // Without a dataTransfer the list is empty and nobody moves.
          const dropped: { id: number }[] = JSON.parse(
            event.dataTransfer?.getData('text/gallery-people') ?? '[]',
          );
          // The dropped people are copies parsed from JSON, so they can be matched by id but not
          // by reference.
          const ids = dropped.map(({ id }) => id);
          // The place is spread last, so its row and column replace the old ones. Order and ids
          // stay.
          this.people(
            this.people().map((person) => (ids.includes(person.id) ? { ...person, ...place } : person)),
          );
        },
      },
    },
  };

  readonly states = ['Running', 'Waiting', 'Down'].map((id) => ({ id, label: id }));
  readonly halls = [...HALLS.keys()].map((id) => ({ id, label: id }));
  /**
   * Reads the states and halls at once, so both must be set up above. Index 7 gives 35 % 7 = 0,
   * not above 2, so 35 % 3 = 2 and the machine is down; of the 24, three are down, three wait and
   * the others run.
   */
  readonly machines = new ArrayDataProvider(
    Array.from({ length: 24 }, (_, i) => ({
      name: `Machine ${i + 1}`,
      state: this.states[(i * 5) % 7 > 2 ? 0 : (i * 5) % 3].id,
      hall: this.halls[i % 3].id,
    })),
    { keyAttributes: 'name' },
  );

  readonly renew = () => {
    // The new column depends on the position and on the length of the old id: at position 2,
    // 'Medium' gives (2 + 6) % 3 = 2, so 'High'. Rows are kept.
    const moved = this.people().map((person, i) => ({
      ...person,
      column: COLUMNS[(i + person.column.length) % 3].id,
    }));
    // Drops the first person, so each click leaves one fewer, and an empty list stays empty.
    this.people(moved.slice(1));
  };
}
