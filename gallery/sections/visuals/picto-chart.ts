/*
 * Supplies the markup and the view model for a set of picto charts, from fixed counts to items
 * from a data provider. Two of the charts read the same observable of shifts, so new counts show
 * in both. The buttons and the drill event call arrow functions on the section, which write to
 * observables; the bindings then bring the change into the page. The remaining charts read plain
 * arrays that stay as they were built.
 */
import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbutton';
import 'zqs/zqpictochart';
import '../../drawing.css';

const SHAPES = [
  'circle',
  'square',
  'diamond',
  'triangleUp',
  'triangleDown',
  'plus',
  'human',
  'star',
  'ellipse',
];
const COLORS = ['#0a6aa1', '#c8590f', '#00745a', '#a565b8', '#7a5c00', '#2f93b8'];

/**
 * Encoding is needed because a bare # in the fill colour would end the data URL and start a
 * fragment.
 */
const PICTURE = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 10 10"><path fill="#0a506b" d="M1 9V4l3 2V4l3 2V1h2v8z"/></svg>',
)}`;

/**
 * Double braces let the chart write back, as the selection does; double square brackets only read.
 * The hidden categories are therefore changed by the button alone, not by the chart.
 */
export const view = `
<div class="gallery-drawings">
  <figure>
    <figcaption>Seven of ten machines run</figcaption>
    <zq-picto-chart>
      <zq-picto-chart-item name="Running" count="7" shape="circle" color="#00745a"></zq-picto-chart-item>
      <zq-picto-chart-item name="Stopped" count="3" shape="circle"></zq-picto-chart-item>
    </zq-picto-chart>
  </figure>
  <figure>
    <figcaption>People of three shifts; select several, a double click tells more</figcaption>
    <zq-picto-chart items="[[shifts]]" selection-mode="multiple" selection="{{selection}}" hover-behavior="dim"
      drilling="on" on-zq-drill="[[drill]]" hidden-categories="[[hidden]]" animation-on-data-change="auto"></zq-picto-chart>
    <p>Selected: <zq-bind-text value="[[selection().join(', ')]]"></zq-bind-text>.
      Drilled: <zq-bind-text value="[[drilled]]"></zq-bind-text></p>
    <p class="gallery-row"><zq-button label="Other counts" on-zq-action="[[renew]]"></zq-button> <zq-button label="Night shift" on-zq-action="[[toggle]]"></zq-button></p>
  </figure>
  <figure>
    <figcaption>Filling a room, column by column from the end</figcaption>
    <zq-picto-chart items="[[shifts]]" layout="vertical" layout-origin="bottomEnd" style="height: 12rem"></zq-picto-chart>
  </figure>
  <figure>
    <figcaption>Large and small</figcaption>
    <zq-picto-chart items="[[spans]]" column-count="8"></zq-picto-chart>
  </figure>
  <figure>
    <figcaption>Shapes, and parts of them</figcaption>
    <zq-picto-chart items="[[shapes]]" selection-mode="single"></zq-picto-chart>
  </figure>
  <figure>
    <figcaption>Rows of a provider, with pictures and tips of one's own</figcaption>
    <zq-picto-chart data="[[halls]]" selection-mode="single">
      <template slot="itemTemplate" data-zq-as="row">
        <zq-picto-chart-item name="[[row.data.name]]" count="[[row.data.plants]]" source="[[picture]]"></zq-picto-chart-item>
      </template>
      <template slot="tooltipTemplate" data-zq-as="hall">
        <strong><zq-bind-text value="[[hall.name]]"></zq-bind-text></strong>, with <zq-bind-text value="[[hall.count]]"></zq-bind-text> plants
      </template>
    </zq-picto-chart>
  </figure>
  <figure>
    <figcaption>In a line of text</figcaption>
    <p>Load <zq-picto-chart items="[[load]]" row-count="1" row-height="16" style="display: inline-block"></zq-picto-chart> of five</p>
  </figure>
  <figure>
    <figcaption>Many</figcaption>
    <zq-picto-chart items="[[many]]" style="height: 12rem" selection-mode="single"></zq-picto-chart>
  </figure>
  <figure>
    <figcaption>Nothing there</figcaption>
    <zq-picto-chart items="[[[]]]"></zq-picto-chart>
  </figure>
</div>`;

export default class PictoChartSection {
  readonly picture = PICTURE;
  /**
   * Holds names of shifts, so an entry has to match a `name` in `shifts` to mark anything.
   */
  readonly selection = ko.observable<string[]>(['Late']);
  readonly hidden = ko.observable<string[]>([]);
  readonly drilled = ko.observable('');

  readonly shifts = ko.observable(
    ['Early', 'Late', 'Night'].map((name, i) => ({
      name,
      count: 14 - i * 4,
      shape: 'human',
      color: COLORS[i],
    })),
  );

  /**
   * A count is the number of shapes, not of cells: Hall is one shape of 3 by 3 cells, and each of
   * the four Cells is two columns wide.
   */
  readonly spans = [
    { name: 'Hall', count: 1, columnSpan: 3, rowSpan: 3, color: COLORS[0] },
    { name: 'Cells', count: 4, columnSpan: 2, color: COLORS[1] },
    { name: 'Free', count: 2, shape: 'none' },
    { name: 'Machines', count: 14, shape: 'circle', color: COLORS[2] },
  ];

  readonly shapes = SHAPES.map((shape, i) => ({
    name: shape,
    shape,
    count: 1 + (i % 4) / 4,
    color: COLORS[i % COLORS.length],
  }));

  /**
   * A fraction is intended here: 3.4 shows three full shapes and part of a fourth.
   */
  readonly load = [{ name: 'Load', count: 3.4, color: COLORS[0] }];

  /**
   * Six lines of 300 make 1800 shapes, enough to try the chart with a large number in a fixed
   * height.
   */
  readonly many = COLORS.map((color, i) => ({ name: `Line ${i + 1}`, count: 300, color, shape: 'circle' }));

  readonly halls = new ArrayDataProvider(
    [
      { name: 'North', plants: 4 },
      { name: 'South', plants: 2 },
    ],
    { keyAttributes: 'name' },
  );

  /**
   * Computes the next counts from the present ones, so repeated presses go on changing them. The
   * remainder plus 2 stays within 2 to 18: 14, 10 and 6 become 4, 2 and 17. Copies go into a new
   * array, and names and colours are kept, so that the selection and the hidden category still
   * apply.
   */
  readonly renew = () => {
    this.shifts(this.shifts().map((shift, i) => ({ ...shift, count: ((shift.count * 5 + i) % 17) + 2 })));
  };

  readonly toggle = () => {
    // `Night` has to be spelled as in `shifts`, since the category is matched by that text.
    this.hidden(this.hidden().length > 0 ? [] : ['Night']);
  };

  readonly drill = (event: CustomEvent<{ id: string }>) => {
    this.drilled(event.detail.id);
  };
}
