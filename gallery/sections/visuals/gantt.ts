/*
 * Draws a page of gantt charts on invented data, from a plant whose orders can be dragged to
 * charts without rows or with an end before the start. The plant keeps its times as milliseconds
 * and its template turns them into ISO strings, while the project and the sampler of task features
 * hold ISO strings throughout. Move and resize events reach handlers that write new arrays into
 * two observable arrays, and the data providers built on these carry the result back to the
 * charts. The live timer takes the same path as the drags.
 */
import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqbutton';
import 'zqs/zqgantt';
import { type KeySet, KeySetImpl } from 'zqs/zqkeyset';
import '../../drawing.css';

const HOUR = 3_600_000;
const DAY = 24 * HOUR;
/**
 * Months count from 0, so this is 5 January 2026 at local midnight. The other times are offsets
 * from it, so the charts look the same on whatever day the page is opened.
 */
const START = new Date(2026, 0, 5).getTime();

/**
 * The result is in UTC, so the date in the string can differ from the local one. Date.parse turns
 * it back into the same milliseconds.
 */
const toIso = (time: number) => new Date(time).toISOString();

/**
 * Times are milliseconds, which lets the handlers shift an order by plain addition. The share done
 * counts as finished from 1 on.
 */
interface Order {
  id: string;
  name: string;
  start: number;
  end: number;
  done: number;
  planned?: { start: number; end: number };
}

/**
 * Halls and machines share this type: a hall is an entry with children and, at first, no orders.
 */
interface Machine {
  id: string;
  name: string;
  orders: Order[];
  children?: Machine[];
}

const MACHINES = ['Press', 'Lathe', 'Mill', 'Paint shop', 'Assembly', 'Packing'];
const WORK = ['Set up', 'Housings', 'Covers', 'Maintenance', 'Shafts', 'Rework', 'Brackets'];

/** The orders of a machine for some weeks, most of which have slipped a little. */
function makeOrders(id: string, seed: number, count: number): Order[] {
  return Array.from({ length: count }, (_, i) => {
    // Plans begin four days apart on one machine, moved by up to two days and eleven hours through
    // the seed. For seed 5 and i = 2 that is day 8 + 2 and 35 % 12 = 11 hours.
    const planned = START + (i * 4 + (seed % 3)) * DAY + ((seed * 7) % 12) * HOUR;
    // One to four days, so the planned spans of a machine never overlap. The real ones can, since
    // an order may be 16 hours late and the next one on time.
    const length = (1 + ((seed + i * 3) % 4)) * DAY;
    // Gives 0, 8 or 16 hours in turn, so every third order is on time.
    const late = ((seed + i) % 3) * 8 * HOUR;
    return {
      id: `${id}-${i}`,
      name: WORK[(seed + i) % WORK.length],
      start: planned + late,
      end: planned + late + length,
      done: Math.max(0, 1 - i * 0.35),
      planned: { start: planned, end: planned + length },
    };
  });
}

function makeHalls(halls: number, machines: number, orders: number): Machine[] {
  // The ids nest, as in hall0-3-7 for an order, and so stay unique over the whole plant. That
  // matters because the handlers look orders up by id alone.
  return Array.from({ length: halls }, (_, i) => ({
    id: `hall${i}`,
    name: `Hall ${i + 1}`,
    orders: [],
    children: Array.from({ length: machines }, (_, j) => ({
      id: `hall${i}-${j}`,
      name: `${MACHINES[j % MACHINES.length]} ${i + 1}.${j + 1}`,
      orders: makeOrders(`hall${i}-${j}`, i * 5 + j, orders),
    })),
  }));
}

const PHASES = [
  { id: 'order', name: 'Order', from: 0, days: 0 },
  { id: 'design', name: 'Design', from: 1, days: 6 },
  { id: 'tools', name: 'Make the tools', from: 7, days: 9 },
  { id: 'material', name: 'Wait for material', from: 5, days: 7 },
  { id: 'trial', name: 'Trial run', from: 17, days: 4 },
  { id: 'release', name: 'Release', from: 22, days: 0 },
];

/**
 * Each pair is predecessor, then successor, and the dependency template reads them by position.
 * The names have to match the ids in PHASES, which become the task ids.
 */
const LINES = [
  ['order', 'design'],
  ['design', 'tools'],
  ['tools', 'trial'],
  ['material', 'trial'],
  ['trial', 'release'],
];

const span = (from: number, to: number) => ({
  start: toIso(START + from * DAY),
  end: toIso(START + to * DAY),
});

/** Everything that a task can have. */
const KINDS = [
  { label: 'Summary', tasks: [{ id: 1, type: 'summary', label: 'Whole order', ...span(1, 16) }] },
  {
    label: 'Progress and plan',
    tasks: [{ id: 2, label: 'Housings', ...span(2, 9), progress: { value: 0.6 }, baseline: span(1, 7) }],
  },
  {
    label: 'Overtime and downtime',
    tasks: [{ id: 3, label: 'Covers', ...span(5, 15), overtime: span(7, 8), downtime: span(10, 12) }],
  },
  {
    label: 'Attribute and own colour',
    tasks: [
      {
        id: 4,
        label: 'Paint',
        ...span(9, 14),
        attribute: { rendered: 'on' },
        borderRadius: '8px',
        svgStyle: { fill: '#ffd166' },
      },
    ],
  },
  {
    label: 'Milestones',
    tasks: [
      { id: 5, label: 'Delivered', ...span(18, 18), baseline: span(16, 16), borderRadius: '3px' },
      { id: 6, label: 'Paid', ...span(24, 24) },
    ],
  },
  {
    label: 'Over each other',
    tasks: [
      { id: 7, label: 'Shift', ...span(3, 12), height: 24 },
      { id: 8, ...span(3, 5), height: 10, overlapBehavior: 'overlay', svgStyle: { fill: '#b84f0b' } },
      { id: 9, label: 'Beside it', ...span(10, 14) },
    ],
    referenceObjects: [span(12, 14), span(19, 21)],
  },
];

/** @param delay days by which all that follows the design is late */
function makePhases(delay: number) {
  // The position in PHASES decides who is delayed: from the third entry on, phases shift, whatever
  // the dependency lines say. With a delay of 2 the trial run goes from day 17 to day 19 and still
  // takes 4 days. Phases of 0 days start and end at the same moment.
  return PHASES.map(({ id, name, from, days }, i) => {
    const start = START + (from + (i > 1 ? delay : 0)) * DAY;
    return {
      id,
      label: name,
      tasks: [{ id, label: name, start: toIso(start), end: toIso(start + days * DAY) }],
    };
  });
}

type Phase = ReturnType<typeof makePhases>[number];

/**
 * The names in brackets are members of GanttSection or of a template's own variable. TypeScript
 * doesn't look into the string, so a renamed member has to be changed here by hand.
 */
export const view = `
<div class="gallery-drawings">
  <figure style="grid-column: 1 / -1">
    <figcaption>
      A plant: open its halls, zoom by the wheel, drag orders to other times and machines, or take their ends
    </figcaption>
    <zq-gantt start="[[start]]" end="[[end]]" row-data="[[halls]]" expanded="{{expanded}}"
      major-axis.scale="months" minor-axis.scale="days" minor-axis.zoom-order="[[zoomOrder]]"
      selection-mode="multiple" selection="{{selection}}" dnd.move.tasks="enabled"
      task-defaults.resizable="enabled" task-defaults.border-radius="3px" time-cursor="on"
      reference-objects="[[today]]" on-zq-move="[[move]]" on-zq-resize="[[resize]]">
      <template slot="rowMappingTemplate" data-zq-as="row">
        <zq-gantt-row label="[[row.data.name]]" tasks="[[row.data.orders]]"></zq-gantt-row>
      </template>
      <template slot="taskMappingTemplate" data-zq-as="task">
        <zq-gantt-task task-id="[[task.data.id]]" label="[[task.data.name]]" start="[[toIso(task.data.start)]]"
          end="[[toIso(task.data.end)]]" progress.value="[[task.data.done]]"
          baseline.start="[[toIso(task.data.planned.start)]]" baseline.end="[[toIso(task.data.planned.end)]]">
        </zq-gantt-task>
      </template>
    </zq-gantt>
    <p>
      <zq-button label="Live data" on-zq-action="[[toggleLive]]"></zq-button>
      Selected: <zq-bind-text value="[[selection().join(', ')]]"></zq-bind-text>
    </p>
    <p><zq-bind-text value="[[news]]"></zq-bind-text></p>
  </figure>
  <figure style="grid-column: 1 / -1">
    <figcaption>
      A project: what depends on what, also by Alt and &lt; or &gt;; drag a task, and its lines come along
    </figcaption>
    <zq-gantt start="[[start]]" end="[[projectEnd]]" row-data="[[phases]]" dependency-data="[[lines]]"
      minor-axis.scale="days" major-axis.scale="weeks" selection-mode="single"
      selection-behavior="highlightDependencies" animation-on-data-change="auto" dnd.move.tasks="enabled"
      on-zq-move="[[plan]]" style="height: 20rem">
      <template slot="dependencyTemplate" data-zq-as="line">
        <zq-gantt-dependency predecessor-task-id="[[line.data[0]]]" successor-task-id="[[line.data[1]]]">
        </zq-gantt-dependency>
      </template>
    </zq-gantt>
    <p><zq-button label="Other times" on-zq-action="[[shift]]"></zq-button></p>
  </figure>
  <figure style="grid-column: 1 / -1">
    <figcaption>What tasks are made of, with the axes below and straight lines; drag to select</figcaption>
    <zq-gantt start="[[start]]" end="[[projectEnd]]" row-data="[[kinds]]" dependency-data="[[kindLines]]"
      minor-axis.scale="days" axis-position="bottom" dependency-line-shape="straight" selection-mode="multiple"
      drag-mode="select" style="height: 22rem"></zq-gantt>
  </figure>
  <figure>
    <figcaption>Without rows</figcaption>
    <zq-gantt start="[[start]]" end="[[projectEnd]]" row-data="[[nothing]]" minor-axis.scale="weeks"
      style="height: 12rem"></zq-gantt>
  </figure>
  <figure>
    <figcaption>That ends before it starts</figcaption>
    <zq-gantt start="[[projectEnd]]" end="[[start]]" row-data="[[phases]]" minor-axis.scale="weeks"
      style="height: 12rem"></zq-gantt>
  </figure>
</div>`;

/**
 * Fields are set up from top to bottom, so each observable array must stand above the provider
 * that wraps it. The handlers are arrow functions and keep their this when the template passes
 * them on.
 */
export default class GanttSection {
  readonly toIso = toIso;
  readonly start = toIso(START);
  readonly end = toIso(START + 120 * DAY);
  /**
   * Leaves room for the greatest delay: the release then falls on day 22 + 4 = 26.
   */
  readonly projectEnd = toIso(START + 28 * DAY);
  readonly zoomOrder = ['years', 'months', 'weeks', 'days', 'hours'];
  /**
   * A fixed moment, 14 January at ten, and not the real clock.
   */
  readonly today = [{ value: toIso(START + 9 * DAY + 10 * HOUR) }];
  /**
   * Holds row keys, so hall0 must be an id that makeHalls produces.
   */
  readonly expanded = ko.observable<KeySet>(new KeySetImpl(['hall0']));
  readonly selection = ko.observable<string[]>([]);
  readonly news = ko.observable('');
  readonly nothing = new ArrayDataProvider([], {});
  readonly #machines = ko.observableArray(makeHalls(8, 6, 12));
  readonly halls = new ArrayTreeDataProvider(this.#machines, { keyAttributes: 'id' });
  readonly kinds = new ArrayDataProvider(KINDS, { keyAttributes: 'label' });
  /**
   * The numbers are task ids in KINDS. These entries carry the chart's own field names, so this
   * chart needs no template for its lines, unlike the one that shows the pairs.
   */
  readonly kindLines = new ArrayDataProvider(
    [
      { id: 1, predecessorTaskId: 2, successorTaskId: 4 },
      { id: 2, predecessorTaskId: 4, successorTaskId: 5 },
    ],
    { keyAttributes: 'id' },
  );
  readonly lines = new ArrayDataProvider(LINES, { keyAttributes: '@index' });
  readonly #phases = ko.observableArray(makePhases(0));
  readonly phases = new ArrayDataProvider(this.#phases, { keyAttributes: 'id' });
  #delay = 0;
  /**
   * Zero means that no timer runs; the ids that browsers give to intervals are greater than zero.
   */
  #timer = 0;

  readonly toggleLive = () => {
    // The old timer must be cleared before the next line overwrites its id, or it could no longer
    // be stopped.
    if (this.#timer) clearInterval(this.#timer);
    this.#timer = this.#timer ? 0 : window.setInterval(() => this.#work(), 100);
  };

  readonly shift = () => {
    // Runs through 2, 4, 0 and again. The phases are then built afresh from PHASES, so times set
    // by dragging are lost.
    this.#delay = (this.#delay + 2) % 6;
    this.#phases(makePhases(this.#delay));
  };

  /** Phases have rows of their own. */
  readonly plan = ({ detail: { start, end, taskContexts } }: CustomEvent) => {
    const { id } = taskContexts[0].data;
    // Row and task have the same id, so the id of the dragged task finds its phase. The new times
    // are stored as the event brings them, without conversion, and the lines hold since the ids
    // stay.
    const move = (phase: Phase) =>
      phase.id === id ? { ...phase, tasks: [{ ...phase.tasks[0], start, end }] } : phase;
    this.#phases(this.#phases().map(move));
  };

  readonly move = ({ detail }: CustomEvent) => {
    const { start, taskContexts, rowContext } = detail;
    const orders: Order[] = taskContexts.map(({ itemData }: { itemData: Order }) => itemData);
    const [first] = orders;
    // How far the first order was dragged; the other dragged orders travel equally far, each on
    // its own machine. Only the first changes to the target row.
    const travel = Date.parse(start) - first.start;
    const { id: target, name } = rowContext.itemData as Machine;
    this.news(`${first.name} now begins at ${new Date(start).toLocaleString()}: ${name}`);
    this.#change((machine) => {
      // The first order is taken out everywhere and then appended to the target, which also covers
      // a drag within one machine. Ids are compared because the live timer keeps replacing the
      // order objects.
      const others = machine.orders.filter(({ id }) => id !== first.id);
      const moved = { ...first, start: first.start + travel, end: first.end + travel };
      // The moved order already contains the travel, so it is left out here. Dragged from day 4 to
      // day 6, it would otherwise end up on day 8.
      return (machine.id === target ? [...others, moved] : others).map((order) =>
        order !== moved && orders.some(({ id }) => id === order.id)
          ? { ...order, start: order.start + travel, end: order.end + travel }
          : order,
      );
    });
  };

  readonly resize = ({ detail }: CustomEvent) => {
    const { start, end, taskContexts } = detail;
    const { id } = taskContexts[0].itemData;
    // Both ends are replaced, whichever was pulled, and the plan stays as it was.
    const times = { start: Date.parse(start), end: Date.parse(end) };
    this.#change(({ orders }) => orders.map((order) => (order.id === id ? { ...order, ...times } : order)));
  };

  /** All orders get on. */
  #work(): void {
    // At ten ticks a second an order needs about ten seconds from 0 to 1 and then starts again.
    // The test is >= because sums of 0.01 need not hit 1 exactly.
    const goOn = (order: Order) => ({ ...order, done: order.done >= 1 ? 0 : order.done + 0.01 });
    this.#change(({ orders }) => orders.map(goOn));
  }

  /**
   * Calls the function for each hall and for each machine below it, so a hall can take a dropped
   * order too. Halls and machines are copied, not altered, and the array is written once, so
   * subscribers hear of one change. Deeper levels would be kept but not visited.
   */
  #change(change: (machine: Machine) => Order[]): void {
    this.#machines(
      this.#machines().map((hall) => ({
        ...hall,
        orders: change(hall),
        children: hall.children?.map((machine) => ({ ...machine, orders: change(machine) })),
      })),
    );
  }
}
