/*
 * Draws a gallery of chart types from one table of examples, all with the kind of data picked in a
 * row of buttons. Each example names its type, its options and a function that makes its data for
 * a given kind. The view model fills in the options an example leaves out and wraps its data
 * function in a computed value. Picking another kind changes one observable, on which all those
 * computed values depend.
 */
import ko from 'knockout';
import 'zqs/zqbutton';
import 'zqs/zqchart';
import {
  DATA_KINDS,
  type DataKind,
  makeGroupedData,
  makePoints,
  makePrice,
  makeRange,
  makeShares,
  makeSpread,
} from '../../chart-data';
import { START } from '../../sensor-data';
import '../../drawing.css';

/**
 * Milliseconds in a day, the unit in which JavaScript dates count.
 */
const DAY = 86_400_000;

export const view = `
<p>
  <zq-buttonset-one value="{{shown}}" aria-label="Data">
    <zq-bind-for-each data="[[kinds]]">
      <template data-zq-as="kind">
        <zq-option value="[[kind.data]]"><zq-bind-text value="[[kind.data]]"></zq-bind-text></zq-option>
      </template>
    </zq-bind-for-each>
  </zq-buttonset-one>
</p>
<div class="gallery-drawings">
  <zq-bind-for-each data="[[charts]]">
    <template data-zq-as="chart">
      <figure>
        <figcaption><zq-bind-text value="[[chart.data.title]]"></zq-bind-text></figcaption>
        <zq-chart type="[[chart.data.type]]" series="[[chart.data.content().series]]"
          groups="[[chart.data.content().groups]]" orientation="[[chart.data.orientation]]"
          stack="[[chart.data.stack]]" polar="[[chart.data.polar]]" polar-grid-shape="[[chart.data.grid]]"
          time-axis-type="[[chart.data.time]]" style-defaults="[[chart.data.styles]]"
          hide-and-show-behavior="withRescale" hover-behavior="dim" animation-on-display="auto"
          animation-on-data-change="auto" selection-mode="multiple"></zq-chart>
      </figure>
    </template>
  </zq-bind-for-each>
</div>`;

/**
 * Options are plain strings that go to the chart's attributes unchanged. An omitted one gets its
 * default where the view model builds its list.
 */
interface Example {
  type: string;
  title: string;
  orientation?: string;
  stack?: string;
  polar?: string;
  grid?: string;
  time?: string;
  styles?: object;
  /**
   * Must derive everything from the kind it is given, as it is called anew when the choice
   * changes. Groups may be missing, for charts whose data have none.
   */
  make(kind: DataKind): { series: object[]; groups?: unknown[] };
}

/**
 * Makes price data and replaces the group names by successive days as ISO strings, for a time
 * axis: the third group, i = 2, lies 172,800,000 ms after START. Just the first series is kept,
 * and each group keeps its position, so items and days still match by index.
 */
function makeDays(kind: DataKind) {
  const { series, groups } = makeGroupedData(kind, makePrice);
  const days = groups.map((_, i) => new Date(START + i * DAY).toISOString());
  return { series: series.slice(0, 1), groups: days };
}

/**
 * Gives the series their types by position: the first is drawn as bars, the second as a line, the
 * third as an area. The list covers three series, and the entries are copied, not changed.
 */
function makeCombination(kind: DataKind) {
  const { series, groups } = makeGroupedData(kind);
  const types = ['bar', 'line', 'area'];
  return { series: series.map((entry, i) => ({ ...entry, type: types[i] })), groups };
}

/**
 * The order here is the order on the page. Data functions that need a second argument, such as the
 * one for ranges, are wrapped so that each entry can be called with the kind alone.
 */
const EXAMPLES: Example[] = [
  { type: 'bar', title: 'Bars', make: makeGroupedData },
  { type: 'bar', title: 'Stacked bars', stack: 'on', make: makeGroupedData },
  { type: 'bar', title: 'Bars to the side', orientation: 'horizontal', make: makeGroupedData },
  { type: 'bar', title: 'Ranges', make: (kind) => makeGroupedData(kind, makeRange) },
  { type: 'line', title: 'Lines', make: makeGroupedData },
  {
    type: 'line',
    title: 'Curves with markers',
    styles: { lineType: 'curved', markerDisplayed: 'on' },
    make: makeGroupedData,
  },
  { type: 'line', title: 'Steps', styles: { lineType: 'centeredStepped' }, make: makeGroupedData },
  { type: 'area', title: 'Areas', make: makeGroupedData },
  { type: 'area', title: 'Stacked areas', stack: 'on', make: makeGroupedData },
  { type: 'area', title: 'A range', make: (kind) => makeGroupedData(kind, makeRange) },
  { type: 'lineWithArea', title: 'Lines with areas', make: makeGroupedData },
  { type: 'combo', title: 'A combination', make: makeCombination },
  { type: 'stock', title: 'Prices', make: makeDays },
  { type: 'boxPlot', title: 'Spreads', make: (kind) => makeGroupedData(kind, makeSpread) },
  { type: 'scatter', title: 'Points', make: makePoints },
  { type: 'bubble', title: 'Bubbles', make: makePoints },
  { type: 'pie', title: 'A pie', make: makeShares },
  { type: 'pie', title: 'A ring', styles: { pieInnerRadius: 0.6 }, make: makeShares },
  { type: 'funnel', title: 'A funnel', make: makeShares },
  { type: 'pyramid', title: 'A pyramid', make: makeShares },
  { type: 'bar', title: 'Polar bars', polar: 'on', make: makeGroupedData },
  { type: 'line', title: 'Polar lines', polar: 'on', grid: 'polygon', make: makeGroupedData },
  { type: 'area', title: 'Polar areas', polar: 'on', grid: 'polygon', make: makeGroupedData },
  { type: 'scatter', title: 'Polar points', polar: 'on', make: makePoints },
];

/** Every type of chart with the same kind of data. */
export default class ChartTypesSection {
  readonly kinds = DATA_KINDS;
  /**
   * Bound both ways to the row of buttons; its first value decides which button is pressed at the
   * start.
   */
  readonly shown = ko.observable<DataKind>('Ordinary');

  /**
   * The defaults stand before the spread, so an example's own option wins: 'Stacked bars' ends
   * with stack 'on', 'Bars' with 'off'. Content reads the shown kind and is therefore computed
   * again when that changes. The view calls it for the series and again for the groups, and while
   * it is bound both calls get the same cached result. The array itself is built once, so a new
   * kind changes the data of the charts and not the list of them.
   */
  readonly charts = EXAMPLES.map((example) => ({
    orientation: 'vertical',
    stack: 'off',
    polar: 'off',
    grid: 'circle',
    time: 'auto',
    styles: {},
    ...example,
    content: ko.pureComputed(() => example.make(this.shown())),
  }));
}
