/*
 * Shows timelines and time axes over made-up incidents of one year, from a large editable one to
 * some with nothing to draw. The rows of the large timeline and the orders with bubbles live in
 * observable arrays, and the providers wrapped around these pass changes on to the elements.
 * Moves, resizes and the live timer therefore write to the arrays and never to a provider. Rows
 * are replaced by copies with the same id, since the id is the key.
 */
import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbutton';
import 'zqs/zqtimeaxis';
import 'zqs/zqtimeline';
import '../../drawing.css';

const HOUR = 3_600_000;
/**
 * This is midnight in the viewer's own zone, while toISOString writes the same moment in UTC. The
 * texts can therefore show another hour or even another day than the local date.
 */
const START = new Date(2026, 0, 1).getTime();
const YEAR = { start: new Date(START).toISOString(), end: new Date(2027, 0, 1).toISOString() };
const FAULTS = ['Pump check', 'Belt torn', 'Sensor lost', 'Emergency stop', 'Oil change', 'Spindle hot'];
const MACHINES = ['Press 4', 'Paint shop', 'Assembly 2', 'Welding 7', 'Packing'];

interface Incident {
  id: number;
  hall: string;
  title: string;
  machine: string;
  start: string;
  end?: string;
}

/** Half of them take some time. */
function makeIncidents(count: number): Incident[] {
  return Array.from({ length: count }, (_, i) => {
    // The year is cut into as many slots as there are incidents, and each starts somewhere within
    // its own slot, so they stay in order. With 2,000 a slot is 4.38 hours; for i = 2 the shift is
    // 8 / 11, which puts the start about 11.9 hours into the year.
    const start = START + (i + ((i * 37) % 11) / 11) * ((365 * 24 * HOUR) / count);
    // Between 4 and 63 hours; i = 2 gets 30. Odd ones have no end and are mere points in time.
    // Nothing here is random, so the same count gives the same incidents again.
    const hours = 4 + ((i * 13) % 60);
    return {
      id: i,
      hall: i % 3 === 0 ? 'South hall' : 'North hall',
      title: FAULTS[(i * 7) % FAULTS.length],
      machine: MACHINES[(i * 3) % MACHINES.length],
      start: new Date(start).toISOString(),
      end: i % 2 === 0 ? new Date(start + hours * HOUR).toISOString() : undefined,
    };
  });
}

/**
 * Travel is in milliseconds and may be negative. A text that is no date makes toISOString throw a
 * RangeError.
 */
const move = (time: string, travel: number) => new Date(Date.parse(time) + travel).toISOString();

/**
 * Two timelines share these templates. Rows are put into series by their hall, so the id of a
 * series is the name of the hall and serves as its label.
 */
const ITEMS = `
  <template slot="itemTemplate" data-zq-as="row">
    <zq-timeline-item series-id="[[row.data.hall]]" label="[[row.data.title]]" description="[[row.data.machine]]"
      start="[[row.data.start]]" end="[[row.data.end]]"></zq-timeline-item>
  </template>
  <template slot="seriesTemplate" data-zq-as="hall">
    <zq-timeline-series label="[[hall.id]]"></zq-timeline-series>
  </template>`;

/**
 * Double braces write back to the section, double brackets only read. Where three brackets stand
 * together, the inner pair is an array literal: one reference object for the inspection, or an
 * empty list of series. The last timeline gets its start and end swapped on purpose, to show a
 * range that makes no sense.
 */
export const view = `
<div class="gallery-drawings">
  <figure style="grid-column: 1 / -1">
    <figcaption>A year of 2,000 incidents. Drag, turn the wheel, use the window below; M, S and E move and resize by keys</figcaption>
    <zq-timeline data="[[incidents]]" start="[[year.start]]" end="[[year.end]]" viewport-start="{{from}}" viewport-end="{{to}}"
      minor-axis="[[minorAxis]]" major-axis="[[majorAxis]]" overview.rendered="on" selection-mode="multiple"
      selection="{{selection}}" dnd.move.items="enabled" item-defaults.resizable="enabled" on-zq-move="[[take]]"
      on-zq-resize="[[take]]" style="height: 32rem">${ITEMS}</zq-timeline>
    <p><zq-button label="[[isLive() ? 'Let the data rest' : 'Let new data come']]" on-zq-action="[[toggle]]"></zq-button></p>
    <p>In view: <zq-bind-text value="[[from()]]"></zq-bind-text> – <zq-bind-text value="[[to()]]"></zq-bind-text>.
      Selected: <zq-bind-text value="[[selection().join(', ')]]"></zq-bind-text></p>
  </figure>
  <figure>
    <figcaption>From top to bottom</figcaption>
    <zq-timeline data="[[few]]" start="[[year.start]]" end="[[year.end]]" orientation="vertical"
      minor-axis="[[minorAxis]]" selection-mode="single" style="height: 32rem">${ITEMS}</zq-timeline>
  </figure>
  <figure>
    <figcaption>Month by month</figcaption>
    <zq-timeline series="[[series]]" start="[[year.start]]" end="[[year.end]]" viewport-start="[[march]]"
      viewport-end="[[april]]" viewport-navigation-mode="discrete" minor-axis.scale="weeks" major-axis.scale="months"
      reference-objects="[[[inspection]]]" selection-mode="multiple" drag-mode="select"></zq-timeline>
  </figure>
  <figure>
    <figcaption>The page's own bubbles and tips. F2 leads to the buttons and back; items come and go by themselves</figcaption>
    <zq-timeline data="[[orders]]" start="[[march]]" end="[[april]]" minor-axis.scale="days" selection-mode="single"
      animation-on-display="auto" animation-on-data-change="auto">
      <template slot="itemTemplate" data-zq-as="row">
        <zq-timeline-item label="[[row.data.title]]" start="[[row.data.start]]" end="[[row.data.end]]"></zq-timeline-item>
      </template>
      <template slot="itemBubbleContentTemplate" data-zq-as="item">
        <svg width="150" height="64">
          <foreignObject width="150" height="64">
            <div class="gallery-card" :style="[[{ borderColor: item.state.selected ? '#0a6aa1' : '#c9d1d8' }]]">
              <zq-bind-text value="[[item.data.title]]"></zq-bind-text>
              <button on-click="[[() => finish(item.itemData)]]">Done</button>
            </div>
          </foreignObject>
        </svg>
      </template>
      <template slot="tooltipTemplate" data-zq-as="item">
        <strong><zq-bind-text value="[[item.data.title]]"></zq-bind-text></strong>
      </template>
    </zq-timeline>
    <p><zq-button label="More" on-zq-action="[[addOrder]]"></zq-button></p>
  </figure>
  <figure>
    <figcaption>Nothing there, and nothing that makes sense</figcaption>
    <zq-timeline series="[[[]]]" start="[[year.start]]" end="[[year.end]]" minor-axis.scale="months" style="height: 6rem"></zq-timeline>
    <zq-timeline series="[[series]]" start="[[year.end]]" end="[[year.start]]" minor-axis.scale="months" style="height: 6rem"></zq-timeline>
  </figure>
  <figure>
    <figcaption>Axes alone: days, shifts of the page's own, and quarters</figcaption>
    <zq-time-axis start="[[march]]" end="[[april]]" scale="days"></zq-time-axis>
    <zq-time-axis start="[[march]]" end="[[inspection]]" scale="[[shifts]]" converter="[[shiftNames]]"></zq-time-axis>
    <zq-time-axis start="[[year.start]]" end="[[year.end]]" scale="quarters"></zq-time-axis>
  </figure>
</div>`;

export default class TimelineSection {
  readonly year = YEAR;
  readonly march = new Date(2026, 2, 1).toISOString();
  readonly april = new Date(2026, 3, 1).toISOString();
  readonly inspection = new Date(2026, 2, 4).toISOString();
  readonly minorAxis = ko.observable({ scale: 'days', zoomOrder: ['months', 'weeks', 'days', 'hours'] });
  readonly majorAxis = { scale: 'months' };
  readonly from = ko.observable(new Date(2026, 1, 1).toISOString());
  readonly to = ko.observable(new Date(2026, 1, 14).toISOString());
  readonly selection = ko.observable<number[]>([3]);
  readonly #rows = ko.observableArray(makeIncidents(2000));
  /**
   * The provider watches the observable array, so a splice or replace on #rows is enough to update
   * the timeline.
   */
  readonly incidents = new ArrayDataProvider(this.#rows, { keyAttributes: 'id' });
  readonly few = new ArrayDataProvider(makeIncidents(120), { keyAttributes: 'id' });
  readonly series = [{ id: 'all', items: makeIncidents(100) }];
  readonly shifts = {
    name: 'shifts',
    // Gives the next change of shift after a date, on a copy so that the caller's date stays as it
    // is. An hour of 30 runs over into the next day: 23:10 leads to 6:00 tomorrow. The comparisons
    // are strict, so 14:00 itself leads to 22:00 and the axis always gets ahead.
    getNextDate: (date: Date) => {
      const next = new Date(date);
      next.setHours(
        date.getHours() < 6 ? 6 : date.getHours() < 14 ? 14 : date.getHours() < 22 ? 22 : 30,
        0,
        0,
        0,
      );
      return next;
    },
  };
  readonly shiftNames = {
    // The keys are the hours at which shifts begin, as set in getNextDate; change both together.
    // Any other hour, such as the midnight at which the axis starts, gets an empty label.
    format: (time: string) => ({ 6: 'Early', 14: 'Late', 22: 'Night' })[new Date(time).getHours()] ?? '',
  };

  /**
   * These begin as the incidents with the ids 10 to 13.
   */
  readonly #orders = ko.observableArray(makeIncidents(60).slice(10, 14));
  readonly orders = new ArrayDataProvider(this.#orders, { keyAttributes: 'id' });
  readonly isLive = ko.observable(false);

  constructor() {
    // The timer ticks all the time and asks isLive on each tick, so toggle has nothing to do but
    // flip the flag.
    setInterval(() => this.isLive() && this.#change(), 100);
  }

  /**
   * Removal compares by identity, so the bubble has to pass the very object that is in the array.
   */
  readonly finish = (order: Incident) => this.#orders.remove(order);

  readonly addOrder = () => {
    // One above the highest id in the list: after 10 to 13 comes 14. The 9 stands in when the list
    // is empty, which makes the next id 10.
    const id = Math.max(9, ...this.#orders().map((order) => order.id)) + 1;
    this.#orders.push(makeIncidents(60)[id % 60]);
  };

  readonly toggle = () => this.isLive(!this.isLive());

  /** Something ends, something begins, and something is found out. */
  #change(): void {
    const rows = this.#rows();
    const index = Math.floor(Math.random() * rows.length);
    const row = rows[index];
    const title = FAULTS[Math.floor(Math.random() * FAULTS.length)];
    // A copy with another title takes the place of the old row in a single change. Id and times
    // stay, so the item keeps its key and its position; the title drawn may happen to be the old
    // one.
    this.#rows.splice(index, 1, { ...row, title });
  }

  /** Other selected items move along by as much. */
  readonly take = ({
    detail,
  }: CustomEvent<{ itemContexts: { itemData: Incident }[]; start: string; end: string }>) => {
    // Travel is measured on the first item, so there must be at least one. If it lasts from 8:00
    // to 12:00 and is dropped at 10:00 to 14:00, both travels are 2 hours. If only its end is
    // pulled to 15:00, they are 0 and 3. An item without an end counts its start as the end.
    const [{ itemData: held }] = detail.itemContexts;
    const startTravel = Date.parse(detail.start) - Date.parse(held.start);
    const endTravel = Date.parse(detail.end) - Date.parse(held.end ?? held.start);
    for (const { itemData } of detail.itemContexts) {
      const start = move(itemData.start, startTravel);
      // The old row is found by identity, and if it is no longer in the array nothing is replaced.
      // Points in time have no end to move and keep it undefined.
      this.#rows.replace(itemData, {
        ...itemData,
        start,
        end: itemData.end && move(itemData.end, endTravel),
      });
    }
  };
}
