/*
 * Shows waterfall layouts with reports whose pictures differ in height: a long list that can be
 * exchanged, a slowed one, one that changes all the time and an empty one. Reports are made from
 * their ids, wrapped in data providers keyed by id, and bound to the layouts by field name. A
 * checkbox sets the flag that the slowed provider is given a way to read.
 */
import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import 'zqs/zqwaterfalllayout';
import { slowDown } from '../../slow-data';
import '../../cards.css';
import '../../lists.css';

/**
 * The label is used as a heading and inside a quoted attribute, so it must not contain a double
 * quote. The data argument must name a field of the class.
 */
const makeLayout = (label: string, data: string, attributes = '') => `
  <h2>${label}</h2>
  <zq-waterfall-layout class="gallery-list" style="height: 28rem" aria-label="${label}" data="[[${data}]]" ${attributes}>
    <template slot="itemTemplate" data-zq-as="report">
      <article class="gallery-report">
        <img alt="" :src="[[report.data.picture]]">
        <h3><zq-bind-text value="[[report.data.title]]"></zq-bind-text></h3>
        <p><zq-bind-text value="[[report.data.text]]"></zq-bind-text></p>
        <zq-button label="Open" chroming="borderless"></zq-button>
      </article>
    </template>
  </zq-waterfall-layout>`;

export const view = `
${makeLayout('Reports, whose pictures load late', 'reports', 'scroll-position="{{position}}"')}
<p class="gallery-row">
  <zq-button label="Other reports" on-zq-action="[[showOthers]]"></zq-button>
  <label><input type="checkbox" on-change="[[toggle]]"> The server is down</label>
</p>
${makeLayout('Slow data', 'slow')}
${makeLayout('Changes ten times a second', 'live')}
${makeLayout('Nothing to show', 'nothing')}`;

interface Report {
  id: number;
  title: string;
  text: string;
  picture: string;
}

const TEXT = 'The belt stopped twice during the early shift, and ran again after the sensor was cleaned. ';

/** Its height is known only when it has come. */
function makePicture(id: number): string {
  // Lies between 60 and 149; id 3 gives 60 + 111 % 90 = 81.
  const height = 60 + ((id * 37) % 90);
  const colour = `hsl(${(id * 47) % 360} 35% 70%)`;
  const picture = `<svg xmlns="http://www.w3.org/2000/svg" width="200" height="${height}"><rect width="200" height="${height}" fill="${colour}"/></svg>`;
  // The encoding is needed because the colour contains percent signs, which a URL would otherwise
  // take as the start of an escape.
  return `data:image/svg+xml,${encodeURIComponent(picture)}`;
}

function makeReport(id: number): Report {
  // The text comes zero, one or two times, so the articles differ in height too; report 3 has none
  // and report 5 has it twice.
  return { id, title: `Report ${id}`, text: TEXT.repeat(id % 3), picture: makePicture(id) };
}

const makeReports = (count: number, first = 0) =>
  Array.from({ length: count }, (_, i) => makeReport(first + i));
/**
 * Live data needs the observable array itself. With the plain array inside it, the provider would
 * have nothing that tells it of later changes.
 */
const toRows = (reports: Report[] | ko.ObservableArray<Report>) =>
  new ArrayDataProvider(reports, { keyAttributes: 'id' });

export default class Waterfall {
  readonly reports = ko.observable(toRows(makeReports(2000)));
  readonly position = ko.observable({});
  /**
   * The function reads the flag when it is called, not now, so toggle works on a provider that
   * already exists. It must not be called during this line, as #isDown gets its value further
   * down.
   */
  readonly slow = slowDown(toRows(makeReports(200)), () => this.#isDown);
  readonly #changing = ko.observableArray(makeReports(20));
  readonly live = toRows(this.#changing);
  readonly nothing = toRows([]);
  #isDown = false;
  #first = 0;

  constructor() {
    let count = 20;
    setInterval(() => {
      // Report 20 takes index 0, report 21 index 1, and so on. The array always holds 20 reports
      // in a row by number, so no key occurs twice.
      this.#changing.splice(count % 20, 1, makeReport(count++));
    }, 100);
  }

  readonly showOthers = () => {
    // Moves on by as many as are shown, so the second set has the ids 2000 to 3999 and shares no
    // key with the first.
    this.#first += 2000;
    this.reports(toRows(makeReports(2000, this.#first)));
  };

  readonly toggle = ({ target }: Event) => {
    this.#isDown = (target as HTMLInputElement).checked;
  };
}
