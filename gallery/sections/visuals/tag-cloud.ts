/*
 * Supplies the markup and the view model for tag clouds of machine faults, in lines and in cloud
 * form. One function generates the tags for both the small set and the crowded one, giving each a
 * hall as its category. The legend is built from the same map of halls, so its entries and the
 * tags' categories agree in wording. Selection, hidden and highlighted categories are written back
 * by the first cloud, and the button replaces the values of the small set, which two clouds share.
 */
import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbutton';
import 'zqs/zqtagcloud';
import '../../drawing.css';

const HALLS = new Map([
  ['North', '#0a6aa1'],
  ['South', '#c8590f'],
  ['Yard', '#00745a'],
]);
const FAULTS = [
  'Overheating',
  'Sensor lost',
  'Belt torn',
  'Oil pressure',
  'Door open',
  'Emergency stop',
  'Spindle',
  'Coolant low',
  'Network',
  'Tool worn',
  'Vibration',
  'Power',
  'Valve stuck',
  'Calibration',
  'Pump',
  'Leak',
  'Lubrication',
  'Fuse',
];

/**
 * Builds tags without chance, so the same count gives the same tags. Tag 20, for example, is `Belt
 * torn 2` in the Yard with the value 41.
 */
function makeTags(count: number) {
  return Array.from({ length: count }, (_, i) => {
    // Relies on a Map keeping its insertion order. As 18 faults divide evenly by three halls, a
    // fault stays in the same hall in each round; another number of faults would change that.
    const [hall, color] = [...HALLS][i % HALLS.size];
    const round = Math.floor(i / FAULTS.length);
    // From the second round on a number is added, so that labels do not repeat however many tags
    // are asked for.
    const label = FAULTS[i % FAULTS.length] + (round > 0 ? ` ${round + 1}` : '');
    // Values lie from 1 to 50. Since 37 and 50 have no common factor, the first 50 tags have
    // different ones.
    return { id: i, label, value: ((i * 37) % 50) + 1, color, categories: [hall] };
  });
}

export const view = `
<div class="gallery-drawings">
  <figure>
    <figcaption>Select several; hover singles out; the legend hides</figcaption>
    <zq-tag-cloud items="[[faults]]" legend="[[legend]]" selection-mode="multiple" selection="{{selection}}"
      hover-behavior="dim" hide-and-show-behavior="on" hidden-categories="{{hidden}}"
      highlighted-categories="{{highlighted}}" animation-on-data-change="auto"></zq-tag-cloud>
    <p>Selected: <zq-bind-text value="[[selection().join(', ')]]"></zq-bind-text></p>
    <p>Hidden: <zq-bind-text value="[[hidden().join(', ')]]"></zq-bind-text></p>
    <p><zq-button label="Other values" on-zq-action="[[renew]]"></zq-button></p>
  </figure>
  <figure>
    <figcaption>Around the largest one</figcaption>
    <zq-tag-cloud items="[[faults]]" layout="cloud" selection-mode="single" animation-on-display="auto"></zq-tag-cloud>
  </figure>
  <figure>
    <figcaption>Rows of a provider, by a template, with links and tips</figcaption>
    <zq-tag-cloud data="[[machines]]">
      <template slot="itemTemplate" data-zq-as="row">
        <zq-tag-cloud-item label="[[row.data.name]]" value="[[row.data.load]]" url="[['#' + row.data.name]]"
          short-desc="[[row.data.name + ' runs at ' + row.data.load + ' %']]"
          svg-style='{"fontWeight": "bold", "fill": "#0a506b"}'></zq-tag-cloud-item>
      </template>
      <template slot="tooltipTemplate" data-zq-as="tag">
        <strong><zq-bind-text value="[[tag.label]]"></zq-bind-text></strong>: <zq-bind-text value="[[tag.value]]"></zq-bind-text> %
      </template>
    </zq-tag-cloud>
  </figure>
  <figure>
    <figcaption>Elements</figcaption>
    <zq-tag-cloud style="height: 6rem">
      <zq-tag-cloud-item label="Press" value="30" color="#0a6aa1"></zq-tag-cloud-item>
      <zq-tag-cloud-item label="Paint shop" value="[[selection().length * 20]]" color="#c8590f"></zq-tag-cloud-item>
      <zq-tag-cloud-item label="Assembly" value="10" color="#00745a"></zq-tag-cloud-item>
    </zq-tag-cloud>
  </figure>
  <figure>
    <figcaption>Too many for the room</figcaption>
    <zq-tag-cloud items="[[many]]" style="height: 12rem"></zq-tag-cloud>
  </figure>
  <figure>
    <figcaption>The same in a cloud</figcaption>
    <zq-tag-cloud items="[[many]]" layout="cloud" style="height: 12rem"></zq-tag-cloud>
  </figure>
  <figure>
    <figcaption>Nothing there</figcaption>
    <zq-tag-cloud items="[[[]]]" style="height: 4rem"></zq-tag-cloud>
  </figure>
</div>`;

export default class TagCloudSection {
  readonly faults = ko.observable(makeTags(18));
  readonly many = makeTags(400);
  /**
   * Holds ids, not labels or positions: 2 is `Belt torn`.
   */
  readonly selection = ko.observable<number[]>([2]);
  readonly hidden = ko.observable<string[]>([]);
  readonly highlighted = ko.observable<string[]>([]);
  readonly legend = {
    sections: [
      { title: 'Halls', collapsible: 'on', items: [...HALLS].map(([text, color]) => ({ text, color })) },
    ],
  };

  readonly machines = new ArrayDataProvider(
    ['Press', 'Paint shop', 'Assembly', 'Welding', 'Inspection', 'Packing'].map((name, i) => ({
      name,
      load: 95 - i * 14,
    })),
    { keyAttributes: 'name' },
  );

  /**
   * Drops the first tag and gives the others new values from their old ones, so that removal and
   * change can be seen together: a value of 38 becomes 3. Ids are kept, which lets the cloud match
   * old and new tags. The selected tag with id 2 goes with the third press, and after 18 presses
   * the list is empty.
   */
  readonly renew = () => {
    this.faults(
      this.faults()
        .slice(1)
        .map((tag) => ({ ...tag, value: ((tag.value * 29) % 50) + 1 })),
    );
  };
}
