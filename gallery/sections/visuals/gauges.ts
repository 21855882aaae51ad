/*
 * Shows status meters, ratings and LEDs in many variants, most of them fed by one shared
 * observable. Changing the load, by a gauge that writes back or by the button, therefore moves the
 * meters, columns, circles and LEDs bound to it together. The ratings have an observable of their
 * own. Thresholds, lines and opinions are plain constants that the gauges only receive.
 */
import ko from 'knockout';
import 'zqs/zqbutton';
import 'zqs/zqgauge';
import '../../drawing.css';

/**
 * Each name is handed unchanged to an LED as its type, and the order here is the order on the
 * page.
 */
const SHAPES = ['circle', 'square', 'rectangle', 'diamond', 'triangle', 'arrow', 'star', 'human'];
/** An outline of one's own. */
const DROP = 'M50,0C60,30,90,50,90,75A40,35,0,1,1,10,75C10,50,40,30,50,0Z';

/**
 * The gauges receive the observables themselves, while the texts call them, as in load(), to get
 * the value. Several gauges have fixed numbers instead, so the button leaves them as they are. The
 * names in brackets must match the members of GaugesSection, as nothing checks them inside a
 * string.
 */
export const view = `
<h2>Status meters</h2>
<div class="gallery-drawings">
  <figure>
    <figcaption>Drag it, or use the arrow keys</figcaption>
    <zq-status-meter-gauge value="{{load}}" transient-value="{{choosing}}" label.text="Load"></zq-status-meter-gauge>
    <p>Value: <zq-bind-text value="[[load()]]"></zq-bind-text>, while choosing:
      <zq-bind-text value="[[choosing()]]"></zq-bind-text></p>
  </figure>
  <figure>
    <figcaption>Thresholds, with a line at 80</figcaption>
    <zq-status-meter-gauge value="[[load]]" thresholds="[[thresholds]]" reference-lines="[[lines]]" readonly></zq-status-meter-gauge>
    <zq-status-meter-gauge value="[[load]]" thresholds="[[thresholds]]" threshold-display="all" indicator-size="0.4"
      reference-lines="[[lines]]" readonly></zq-status-meter-gauge>
    <zq-status-meter-gauge value="[[load]]" thresholds="[[thresholds]]" threshold-display="currentOnly" indicator-size="0.4" readonly></zq-status-meter-gauge>
  </figure>
  <figure>
    <figcaption>Where the value stands</figcaption>
    <zq-status-meter-gauge value="[[load]]" readonly metric-label.position="center" metric-label.text-type="percent"></zq-status-meter-gauge>
    <zq-status-meter-gauge value="[[load]]" readonly metric-label.position="insideIndicatorEdge"></zq-status-meter-gauge>
    <zq-status-meter-gauge value="[[load]]" readonly metric-label.position="outsideIndicatorEdge"></zq-status-meter-gauge>
    <zq-status-meter-gauge value="[[load]]" readonly metric-label.position="withLabel" label.text="Load"></zq-status-meter-gauge>
    <zq-status-meter-gauge value="[[load]]" readonly metric-label.rendered="off" style="height: 0.5rem"></zq-status-meter-gauge>
  </figure>
  <figure>
    <figcaption>Disabled, without a value, without a range, large numbers</figcaption>
    <zq-status-meter-gauge value="[[load]]" disabled></zq-status-meter-gauge>
    <zq-status-meter-gauge></zq-status-meter-gauge>
    <zq-status-meter-gauge value="3" max="0"></zq-status-meter-gauge>
    <zq-status-meter-gauge value="734500" max="1000000" readonly></zq-status-meter-gauge>
  </figure>
  <figure>
    <figcaption>Circles</figcaption>
    <div class="gallery-row">
      <zq-status-meter-gauge orientation="circular" value="{{load}}" label.text="Load" metric-label.text-type="percent"></zq-status-meter-gauge>
      <zq-status-meter-gauge orientation="circular" value="{{load}}" start-angle="180" angle-extent="180"
        thresholds="[[thresholds]]" threshold-display="all" indicator-size="0.5" reference-lines="[[lines]]"></zq-status-meter-gauge>
      <zq-status-meter-gauge orientation="circular" value="{{load}}" start-angle="225" angle-extent="270"
        thresholds="[[thresholds]]" animation-on-data-change="auto" animation-on-display="auto" readonly></zq-status-meter-gauge>
    </div>
  </figure>
  <figure>
    <figcaption>Columns</figcaption>
    <div class="gallery-row">
      <zq-status-meter-gauge orientation="vertical" value="{{load}}" label.text="Tank"></zq-status-meter-gauge>
      <zq-status-meter-gauge orientation="vertical" value="{{load}}" thresholds="[[thresholds]]" reference-lines="[[lines]]"></zq-status-meter-gauge>
      <zq-status-meter-gauge orientation="vertical" value="{{load}}" metric-label.position="center"></zq-status-meter-gauge>
    </div>
  </figure>
</div>

<h2>Ratings</h2>
<div class="gallery-drawings">
  <figure>
    <figcaption>Rate it: <zq-bind-text value="[[rating()]]"></zq-bind-text></figcaption>
    <zq-rating-gauge value="{{rating}}" thresholds="[[opinions]]"></zq-rating-gauge>
    <zq-rating-gauge value="{{rating}}" size="small" step="0.5"></zq-rating-gauge>
    <zq-rating-gauge value="{{rating}}" size="large" selected-state.shape="human" unselected-state.shape="dot" hover-state.shape="human"
      changed-state.shape="human"></zq-rating-gauge>
  </figure>
  <figure>
    <figcaption>Read-only, disabled, column, filling its room</figcaption>
    <zq-rating-gauge value="3.7" step="0.1" readonly></zq-rating-gauge>
    <zq-rating-gauge value="3" disabled></zq-rating-gauge>
    <zq-rating-gauge value="2" orientation="vertical" size="small"></zq-rating-gauge>
    <zq-rating-gauge value="4" size="fit" max="10" style="width: 100%; height: 3rem"></zq-rating-gauge>
  </figure>
</div>

<h2>LEDs</h2>
<div class="gallery-row">
  <zq-bind-for-each data="[[shapes]]">
    <template data-zq-as="shape">
      <zq-led-gauge type="[[shape.data]]" value="[[load]]" thresholds="[[thresholds]]"></zq-led-gauge>
    </template>
  </zq-bind-for-each>
  <zq-led-gauge value="1" type="arrow" rotation="90" color="#0a6aa1"></zq-led-gauge>
  <zq-led-gauge value="[[load]]" thresholds="[[thresholds]]" metric-label.rendered="on" label.text="Load"
    animation-on-data-change="auto" style="width: 6rem; height: 6rem"></zq-led-gauge>
  <zq-led-gauge value="[[load]]" type="rectangle" metric-label.rendered="on" style="width: 8rem; height: 3rem"></zq-led-gauge>
  <zq-led-gauge></zq-led-gauge>
</div>
<p><zq-button label="Other values" on-zq-action="[[change]]"></zq-button></p>`;

/**
 * The members are reached only through the names in the view. What changes is held in observables;
 * the arrays are built once for each instance and not replaced.
 */
export default class GaugesSection {
  /**
   * Runs from 0 to 100, the scale on which the thresholds and the line are laid out. The first
   * value, 42, lies above 33 and below 67 and so in the busy band.
   */
  readonly load = ko.observable(42);
  /**
   * Undefined at first, as nobody is choosing a value yet, which is why the type argument comes
   * without an initial value. Kept apart from the load so that the page can show both while the
   * gauge is dragged.
   */
  readonly choosing = ko.observable<number>();
  /**
   * Shared by the three gauges that can be rated, although their steps differ: a half chosen on
   * the small one reaches the other two as well.
   */
  readonly rating = ko.observable(3);
  /**
   * The own outline is an SVG path, not a name. It can stand in the same list because the template
   * passes each entry on as it is.
   */
  readonly shapes = [...SHAPES, DROP];

  /**
   * The bands go upwards, and each max closes one. The last has none and so takes all that lies
   * above 67; a new band has to be put in by its max, before that entry.
   */
  readonly thresholds = [
    { max: 33, color: '#00745a', shortDesc: 'Quiet' },
    { max: 67, color: '#d9a400', shortDesc: 'Busy' },
    { color: '#b3261e', shortDesc: 'Overloaded' },
  ];

  /**
   * Lies in the last band, since 80 is above 67. Several meters share this array, so another entry
   * would show up in each of them.
   */
  readonly lines = [{ value: 80, color: '#14212b' }];

  /**
   * The position in the list becomes the rating: 'None' is 0, 'Good' is 3 and 'Excellent' is 5.
   * Inserting a word in the middle therefore moves the meaning of all ratings after it.
   */
  readonly opinions = ['None', 'Poor', 'Fair', 'Good', 'Very good', 'Excellent'].map((shortDesc, max) => ({
    max,
    shortDesc,
  }));

  /**
   * Rounding makes both ends possible: 0.004 gives 0 and 0.996 gives 100. If the same number comes
   * up twice, Knockout tells no one, as a primitive value has not changed.
   */
  readonly change = () => this.load(Math.round(Math.random() * 100));
}
