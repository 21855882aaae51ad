/*
 * Feeds stream lists with flat and grouped incidents, some slow and some changing. The make
 * functions build plain objects, toRows and toTree wrap them in providers keyed by id, and
 * slowDown wraps these again for the slow lists. Two of the lists share the one incidents
 * provider. The checkbox writes a plain field, which the slow providers ask through their
 * callbacks, while the constructor's timer edits #changing under the live list.
 */
import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import { KeySetImpl } from 'zqs/zqkeyset';
import 'zqs/zqstreamlist';
import { slowDown } from '../../slow-data';
import '../../lists.css';

const makeList = (label: string, data: string, attributes = '') => `
  <figure>
    <figcaption>${label}</figcaption>
    <zq-stream-list class="gallery-list" style="height: 24rem" aria-label="${label}" data="[[${data}]]" ${attributes}>
      <template slot="itemTemplate" data-zq-as="item">
        <b><zq-bind-text value="[[item.data.title]]"></zq-bind-text></b>
        <p class="gallery-note"><zq-bind-text value="[[item.data.place]]"></zq-bind-text></p>
      </template>
      <template slot="groupTemplate" data-zq-as="group">
        <zq-bind-text value="[[group.data.title]]"></zq-bind-text>
      </template>
    </zq-stream-list>
  </figure>`;

export const view = `
<h2>5,000 incidents</h2>
<div class="states">
  ${makeList('By day', 'days', 'expanded="{{open}}" scroll-position="{{position}}"')}
  ${makeList('One after the other', 'incidents')}
  <figure>
    <figcaption>Controls inside: F2 goes into an item</figcaption>
    <zq-stream-list class="gallery-list" style="height: 24rem" aria-label="To confirm" data="[[incidents]]">
      <template slot="itemTemplate" data-zq-as="item">
        <div class="gallery-row">
          <zq-bind-text value="[[item.data.title]]"></zq-bind-text>
          <zq-button label="Confirm"></zq-button>
        </div>
      </template>
    </zq-stream-list>
  </figure>
</div>

<h2>Slow and failing data</h2>
<p><label><input type="checkbox" on-change="[[toggle]]"> The server is down</label></p>
<div class="states">
  ${makeList('Slow groups', 'slowDays', 'expanded="{{openSlow}}"')}
  ${makeList('Slow rows', 'slowIncidents')}
  ${makeList('Changes ten times a second', 'live')}
  ${makeList('Nothing to show', 'nothing')}
</div>`;

/**
 * Serves both levels: a day has children and no place, an incident the reverse. Day ids are
 * strings such as 'day 0', so they can't meet the numeric incident ids in the same tree.
 */
interface Incident {
  id: number | string;
  title: string;
  place?: string;
  children?: Incident[];
}

const CAUSES = ['Oil pressure', 'Jammed belt', 'Overheated', 'Emergency stop', 'Tool worn'];

/**
 * Gives the same rows on each call: i = 9 becomes 'Tool worn 9' at 'Machine 3', as 63 % 60 is 3.
 */
function makeIncidents(count: number): Incident[] {
  return Array.from({ length: count }, (_, i) => ({
    id: i,
    title: `${CAUSES[i % CAUSES.length]} ${i}`,
    place: `Machine ${(i * 7) % 60}`,
  }));
}

function makeDays(): Incident[] {
  const incidents = makeIncidents(5000);
  // Cuts 5000 incidents into 100 days of 50 without a remainder; day 2 takes the indexes 100 to
  // 149.
  return Array.from({ length: 100 }, (_, day) => ({
    id: `day ${day}`,
    title: `Day ${day + 1}`,
    children: incidents.slice(50 * day, 50 * day + 50),
  }));
}

export default class Stream {
  readonly incidents = toRows(makeIncidents(5000));
  readonly days = toTree(makeDays());
  readonly open = ko.observable(new KeySetImpl(['day 0', 'day 2']));
  readonly position = ko.observable({});
  /**
   * The callback reads #isDown when called, not here, where that field is not initialised yet.
   */
  readonly slowIncidents = slowDown(toRows(makeIncidents(5000)), () => this.#isDown);
  readonly slowDays = slowDown(toTree(makeDays()), () => this.#isDown);
  readonly openSlow = ko.observable(new KeySetImpl([]));
  readonly nothing = new ArrayDataProvider([]);
  readonly #changing = ko.observableArray(makeIncidents(40));
  readonly live = toRows(this.#changing);
  #isDown = false;

  constructor() {
    let count = 40;
    setInterval(() => {
      // The first round makes the title 'Incident 40' with the id 41, as count grows in between.
      // The starting rows have the ids 0 to 39, so no id comes twice.
      const title = `Incident ${count++}`;
      this.#changing.splice(count % 7, 0, { id: count, title, place: 'New' });
      // Takes one row out for each one added, so the length returns to 40 and the index, 0 to 35
      // in steps of five, stays in range.
      this.#changing.splice((count * 5) % 40, 1);
    }, 100);
  }

  readonly toggle = ({ target }: Event) => {
    this.#isDown = (target as HTMLInputElement).checked;
  };
}

function toRows(incidents: Incident[] | ko.ObservableArray<Incident>): ArrayDataProvider<unknown, Incident> {
  return new ArrayDataProvider(incidents, { keyAttributes: 'id' });
}

function toTree(incidents: Incident[]): ArrayTreeDataProvider<unknown, Incident> {
  return new ArrayTreeDataProvider(incidents, { keyAttributes: 'id' });
}
