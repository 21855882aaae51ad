/*
 * Shows the sensor readings of one machine as lines over time, with a second axis for a
 * percentage, and prints what the chart reports back. Three buttons switch the series between
 * readings, an empty list and null. Cursor and selection reach the view model through two-way
 * bindings, the viewport through an event handler. Bands, marks and readings share one start time,
 * which keeps them aligned.
 */
import ko from 'knockout';
import 'zqs/zqbutton';
import 'zqs/zqchart';
import { makeReadings, START } from '../../sensor-data';
import '../../drawing.css';

const HOUR = 3_600_000;

export const view = `
<p class="gallery-row">
  <zq-button label="A day" on-zq-action="[[() => load('day')]]"></zq-button>
  <zq-button label="Nothing chosen" on-zq-action="[[() => load('none')]]"></zq-button>
  <zq-button label="Loading" on-zq-action="[[() => load('wait')]]"></zq-button>
</p>
<zq-chart id="sensors" type="line" series="[[series]]" time-axis-type="mixedFrequency"
  legend.rendered="on" legend.position="top" tooltip.renderer="[[tooltip]]"
  y-axis.major-tick.rendered="on" y-axis.major-tick.line-style="dotted" y-axis.title="Sensor value"
  y-axis.baseline-scaling="min"
  y2-axis.major-tick.rendered="on" y2-axis.major-tick.line-style="dotted" y2-axis.title="Behind plan (%)"
  y2-axis.baseline-scaling="min" y2-axis.min="0" y2-axis.max="100"
  x-axis="[[xAxis]]" animation-on-display="alphaFade" animation-on-data-change="none"
  data-cursor="on" data-cursor-behavior="smooth" hover-behavior="dim" style-defaults.line-width="1"
  hide-and-show-behavior="withRescale" zoom-and-scroll="live" data-cursor-position="{{position}}"
  selection-mode="multiple" selection="{{selection}}"
  on-zq-viewport-change="[[(event) => viewport(event.detail)]]"></zq-chart>
<p>Cursor: <zq-bind-text value="[[JSON.stringify(position())]]"></zq-bind-text></p>
<p>Selection: <zq-bind-text value="[[JSON.stringify(selection())]]"></zq-bind-text></p>
<p>Viewport: <zq-bind-text value="[[JSON.stringify(viewport())]]"></zq-bind-text></p>`;

interface TipContext {
  x?: number;
  y?: number;
  label?: string;
}

/** The chart with which the staff of a plant looks at a machine's sensors. */
export default class ChartSection {
  /**
   * Three states matter: null while loading, an empty array when nothing is chosen, and the list
   * of series otherwise.
   */
  readonly series = ko.observable<object[] | null>(null);
  readonly position = ko.observable<object | null>(null);
  readonly selection = ko.observable<unknown[]>([]);
  readonly viewport = ko.observable<object | null>(null);

  readonly xAxis = {
    referenceObjects: [
      {
        id: 'productsManufactured1',
        type: 'area',
        text: 'Product A',
        low: new Date(START + 2 * HOUR).toISOString(),
        high: new Date(START + 5 * HOUR).toISOString(),
        color: 'rgba(0, 116, 90, 0.15)',
        displayInLegend: 'on',
        shortDesc: 'Product A',
      },
      {
        id: 'stateChanges1',
        text: 'Stopped',
        value: new Date(START + 7 * HOUR).toISOString(),
        color: '#901c15',
        lineWidth: 2,
        displayInLegend: 'on',
        shortDesc: 'Stopped',
      },
    ],
  };

  constructor() {
    // Load is written further down, yet it is ready here, because class fields are initialized
    // before the body of the constructor runs.
    this.load('day');
  }

  readonly load = (what: 'day' | 'none' | 'wait') => {
    if (what !== 'day') {
      // The empty array and null must stay distinct, as they stand for different states of the
      // chart.
      this.series(what === 'none' ? [] : null);
      return;
    }
    // The first two series use the left scale. 'Behind plan' goes to the second axis, which the
    // view fixes at 0 to 100, so its percentages don't stretch the scale of the others.
    this.series([
      { id: 'temperature', name: 'Temperature (°C)', items: makeReadings(7, 240, 3, 64, 4) },
      { id: 'pressure', name: 'Pressure (bar)', items: makeReadings(11, 90, 8, 41, 5) },
      { id: 'behindPlan', name: 'Behind plan', assignedToY2: 'on', items: makeReadings(5, 24, 30, 35, 18) },
    ]);
  };

  readonly tooltip = ({ x, y, label }: TipContext) => {
    // A point gives the local time with the value below it, so 41.5 reads '41.50'. Without
    // coordinates the label is used, and an empty text if that is missing as well.
    return x && y ? `${new Date(x).toLocaleTimeString()}\n${y.toFixed(2)}` : (label ?? '');
  };
}
