/*
 * Shows what charts offer beside their types: titles, stacking sums, nested groups, a second axis,
 * limits, a log scale, zooming, and items made by templates from a data provider. Most drawings
 * read from one set of grouped data, which later fields cut or extend without changing it. The
 * last two read rows of a provider, one at once and one delayed. Drilling and selection come back
 * from the charts into observables that the page prints.
 */
import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbutton';
import 'zqs/zqchart';
import { makeGroupedData, makePoints, makeShares } from '../../chart-data';
import { slowDown } from '../../slow-data';
import '../../drawing.css';

/**
 * In group-id, the outer two pairs of brackets are the binding and the inner pair is an array
 * literal, so each item gets its month as a path of one group.
 */
export const view = `
<div class="gallery-drawings">
  <figure>
    <figcaption>Titles over the plot area, a legend with a title, labels on the bars</figcaption>
    <zq-chart type="bar" series="[[bars.series]]" groups="[[quarter]]" chart-title.text="Output"
      chart-title.h-align="plotAreaStart" subtitle.text="Pieces in thousands" footnote.text="Without rejects"
      footnote.h-align="end" legend.position="end" legend.title="Halls"
      style-defaults.data-label-position="outsideBarEdge"></zq-chart>
  </figure>
  <figure>
    <figcaption>Sums over stacks, totals at the side</figcaption>
    <zq-chart type="bar" stack="on" stack-label="on" series="[[bars.series]]" groups="[[bars.groups]]"
      legend.position="top" y-axis.title="Pieces"></zq-chart>
  </figure>
  <figure>
    <figcaption>Groups within groups; click a name to see more</figcaption>
    <zq-chart type="bar" series="[[bars.series]]" groups="[[nested]]" drilling="on"
      on-zq-drill="[[(event) => drilled(event.detail)]]"></zq-chart>
    <p>Asked for: <zq-bind-text value="[[drilled() ? JSON.stringify(drilled().id) : 'nothing']]"></zq-bind-text></p>
  </figure>
  <figure>
    <figcaption>Two value axes beside each other</figcaption>
    <zq-chart type="combo" series="[[dual]]" groups="[[bars.groups]]" split-dual-y="on" y-axis.title="Pieces"
      y2-axis.title="Scrap"></zq-chart>
  </figure>
  <figure>
    <figcaption>Targets and limits</figcaption>
    <zq-chart type="line" series="[[bars.series]]" groups="[[bars.groups]]" y-axis="[[limits]]"
      hide-and-show-behavior="withoutRescale"></zq-chart>
  </figure>
  <figure>
    <figcaption>Powers of ten</figcaption>
    <zq-chart type="line" series="[[powers]]" groups="[[bars.groups]]" y-axis.scale="log"
      style-defaults.marker-displayed="on"></zq-chart>
  </figure>
  <figure>
    <figcaption>A pie with small slices in one, and a sum in the middle</figcaption>
    <zq-chart type="pie" series="[[shares.series]]" groups="[[shares.groups]]" other-threshold="0.15"
      sorting="descending" pie-center.label="198" style-defaults.pie-inner-radius="0.6"
      hide-and-show-behavior="withRescale"></zq-chart>
  </figure>
  <figure>
    <figcaption>Points to move over and to enlarge; a marquee selects</figcaption>
    <zq-chart type="scatter" series="[[points.series]]" zoom-and-scroll="live" selection-mode="multiple"
      selection="{{selection}}"></zq-chart>
    <p>Selected: <zq-bind-text value="[[selection().length]]"></zq-bind-text></p>
  </figure>
  <figure>
    <figcaption>Many groups, the last ones first</figcaption>
    <zq-chart type="bar" series="[[many.series]]" groups="[[many.groups]]" zoom-and-scroll="live"
      initial-zooming="last"></zq-chart>
  </figure>
  <figure>
    <figcaption>All of the data below, with a window over what is in view</figcaption>
    <zq-chart type="area" series="[[many.series.slice(0, 1)]]" groups="[[many.groups]]" zoom-and-scroll="live"
      overview.rendered="on" x-axis.viewport-start-group="200" x-axis.viewport-end-group="260"></zq-chart>
  </figure>
  <figure>
    <figcaption>Rows of a provider, by templates</figcaption>
    <zq-chart type="bar" data="[[rows]]">
      <template slot="itemTemplate" data-zq-as="row">
        <zq-chart-item series-id="[[row.data.hall]]" group-id="[[[row.data.month]]]"
          value="[[row.data.output]]"></zq-chart-item>
      </template>
      <template slot="seriesTemplate" data-zq-as="series">
        <zq-chart-series color="[[colors[series.index]]]"></zq-chart-series>
      </template>
    </zq-chart>
  </figure>
  <figure>
    <figcaption>The same rows, which come late</figcaption>
    <zq-chart type="bar" data="[[lateRows]]">
      <template slot="itemTemplate" data-zq-as="row">
        <zq-chart-item series-id="[[row.data.hall]]" group-id="[[[row.data.month]]]"
          value="[[row.data.output]]"></zq-chart-item>
      </template>
    </zq-chart>
    <zq-button label="Read again" on-zq-action="[[readAgain]]"></zq-button>
  </figure>
</div>`;

/** What charts can do beside their types. */
export default class ChartOptionsSection {
  /**
   * Null until a name has been clicked; the view tests for that before it reads the id.
   */
  readonly drilled = ko.observable<object | null>(null);
  /**
   * Written by the scatter chart through its two-way binding. The empty array at the start lets
   * the view read a length before anything is selected.
   */
  readonly selection = ko.observable<unknown[]>([]);
  /**
   * Has to stay above the fields that are derived from it, since class fields are initialized in
   * the order in which they are written.
   */
  readonly bars = makeGroupedData('Ordinary');
  /**
   * Cuts the group names to the first three, while the chart still gets the uncut series.
   */
  readonly quarter = this.bars.groups.slice(0, 3);
  readonly many = makeGroupedData('Many');
  readonly points = makePoints('Ordinary');
  readonly shares = makeShares('Ordinary');
  /**
   * Picked by the index of the series, so there is one for each of the two halls in the rows
   * below.
   */
  readonly colors = ['#0a506b', '#c8590f'];

  /**
   * Takes four groups for each half: i = 0 gives the positions 0 to 3, i = 1 gives 4 to 7. Groups
   * after the eighth would be left out. Each month turns into an object with a name, the form that
   * nesting uses.
   */
  readonly nested = ['First half', 'Second half'].map((name, i) => ({
    name,
    groups: this.bars.groups.slice(i * 4, i * 4 + 4).map((month) => ({ name: month })),
  }));

  /**
   * The first two series become bars on the first axis, the others lines on the second. Type and
   * axis stand after the spread so that they win over values in the series, and the copies leave
   * the shared data as it was.
   */
  readonly dual = this.bars.series.map((series, i) => ({
    ...series,
    type: i < 2 ? 'bar' : 'line',
    assignedToY2: i < 2 ? 'off' : 'on',
  }));

  /**
   * A single value, 60, makes the target a line; type 'area' with low and high makes the band from
   * 30 to 50. Both appear in the legend too.
   */
  readonly limits = {
    referenceObjects: [
      {
        id: 'target',
        text: 'Target',
        value: 60,
        color: '#145433',
        lineStyle: 'dashed',
        location: 'front',
        displayInLegend: 'on',
      },
      {
        id: 'range',
        type: 'area',
        text: 'Usual',
        low: 30,
        high: 50,
        color: 'rgba(10, 80, 107, 0.15)',
        displayInLegend: 'on',
      },
    ],
  };

  /**
   * Grows a hundredfold every three groups: i = 0 gives 2 and i = 3 gives 200. The values stay
   * above zero, which a logarithmic axis needs.
   */
  readonly powers = [{ name: 'Readings', items: this.bars.groups.map((_, i) => 10 ** (i / 1.5) * 2) }];

  readonly rows = this.#makeRows();
  /**
   * The observable holds the provider itself, not the rows, so that a whole new provider can take
   * its place. The callback answers false at each call.
   */
  readonly lateRows = ko.observable(slowDown(this.#makeRows(), () => false));
  /**
   * Builds a new provider with equal rows. The chart reads again because the observable receives a
   * different object, though the data are the same.
   */
  readonly readAgain = () => this.lateRows(slowDown(this.#makeRows(), () => false));

  /**
   * Makes one row for each pair of hall and month. The id joins both and serves as key, so it
   * stays unique as long as no month occurs twice. Output starts at 20 for North and 30 for South
   * and rises by 3 a month: South in the third month has 20 + 10 + 6 = 36.
   */
  #makeRows() {
    const records = ['North', 'South'].flatMap((hall, i) =>
      this.bars.groups.map((month, j) => ({
        id: `${hall}${month}`,
        hall,
        month,
        output: 20 + i * 10 + j * 3,
      })),
    );
    return new ArrayDataProvider(records, { keyAttributes: 'id' });
  }
}
