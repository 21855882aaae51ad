/*
 * Supplies the markup and the view model for sunburst charts, the first of which can be turned,
 * drilled into, selected and fed with new costs. That chart writes its root, angle, expansion and
 * selection back into observables, which the text below it reads. Its costs are replaced either
 * once by a button or ten times a second by a timer. The other charts show rows of a provider,
 * nested elements and small cases, and one of the elements takes its value from the first chart's
 * selection.
 */
import ko from 'knockout';
import 'zqs/zqbutton';
import { AllKeySetImpl, type KeySet, KeySetImpl } from 'zqs/zqkeyset';
import 'zqs/zqsunburst';
import '../../drawing.css';
import { driftCosts, makeCosts, makePlants, type PlantCost } from '../../plant-costs';

/**
 * The Press node grows with the selection of the first chart: 20 with nothing selected, 50 with
 * three nodes. It shows that a nested element follows an observable like any other attribute.
 */
export const view = `
<div class="gallery-drawings">
  <figure class="gallery-wide">
    <figcaption>What a plant costs, in four levels: turn the rings, go into nodes, select</figcaption>
    <zq-sunburst nodes="[[costs]]" root-node="{{root}}" expanded="{{expanded}}" drilling="on"
      selection-mode="multiple" selection="{{selection}}" hidden-categories="[[hidden]]" hover-behavior="dim"
      start-angle="{{angle}}"
      size-label="Costs a year" color-label="Change since last year" animation-on-data-change="auto"
      animation-on-display="auto" style="height: 36rem"></zq-sunburst>
    <p class="gallery-row">
      <zq-button label="Other costs" on-zq-action="[[renew]]"></zq-button>
      <zq-button label="[[live() ? 'Stop' : 'Ten times a second']]" on-zq-action="[[toggle]]"></zq-button>
      <zq-button label="Hide or show hall 2" on-zq-action="[[hide]]"></zq-button>
    </p>
    <p>In <zq-bind-text value="[[root() || 'all']]"></zq-bind-text>, turned to
      <zq-bind-text value="[[angle]]"></zq-bind-text> degrees, selected
      <zq-bind-text value="[[selection().join(', ') || 'nothing']]"></zq-bind-text></p>
  </figure>
  <figure>
    <figcaption>Rows of a provider that are opened one by one, with content in the middle</figcaption>
    <zq-sunburst data="[[plants]]" expanded="{{opened}}" node-defaults.show-disclosure="on" selection-mode="single"
      animation-on-data-change="auto">
      <template slot="nodeTemplate" data-zq-as="row">
        <zq-sunburst-node label="[[row.data.name]]" value="[[row.data.staff]]" color="[[row.data.color]]"></zq-sunburst-node>
      </template>
      <template slot="rootNodeContentTemplate" data-zq-as="plant">
        <div class="gallery-node">
          <strong><zq-bind-text value="[[plant.value]]"></zq-bind-text></strong>
          <zq-bind-text value="[[plant.label]]"></zq-bind-text>
        </div>
      </template>
    </zq-sunburst>
  </figure>
  <figure>
    <figcaption>Elements, one inside the other; the largest first, labels as other texts</figcaption>
    <zq-sunburst sorting="on" node-defaults.label-display="horizontal" rotation="off">
      <zq-sunburst-node label="Plant" value="80" color="#4d5a64" radius="1">
        <zq-sunburst-node label="South" value="30" color="#00745a">
          <zq-sunburst-node label="Pack" value="20" color="#00745a"></zq-sunburst-node>
          <zq-sunburst-node label="Ship" value="10" color="#00745a" pattern="largeDiagonalLeft"></zq-sunburst-node>
        </zq-sunburst-node>
        <zq-sunburst-node label="North" value="50" color="#0a6aa1">
          <zq-sunburst-node label="Press" value="[[selection().length * 10 + 20]]" color="#0a6aa1"></zq-sunburst-node>
          <zq-sunburst-node label="Paint" value="20" color="#0a6aa1" pattern="smallChecker"></zq-sunburst-node>
        </zq-sunburst-node>
      </zq-sunburst-node>
    </zq-sunburst>
  </figure>
  <figure>
    <figcaption>One node</figcaption>
    <zq-sunburst nodes='[{"label": "Hall 1", "value": 1, "color": "#0a6aa1"}]' style="height: 8rem"></zq-sunburst>
  </figure>
  <figure>
    <figcaption>Nothing there</figcaption>
    <zq-sunburst nodes="[]" style="height: 8rem"></zq-sunburst>
  </figure>
</div>`;

export default class SunburstSection {
  readonly costs = ko.observable<PlantCost[]>(makeCosts(400));
  /**
   * Null stands for no drilling, which the text below the chart shows as `all`.
   */
  readonly root = ko.observable<unknown>(null);
  /**
   * Stands for every key without listing them, so nodes are open from the start even after the
   * costs have been replaced.
   */
  readonly expanded = ko.observable<KeySet>(new AllKeySetImpl());
  readonly angle = ko.observable(90);
  readonly selection = ko.observable<unknown[]>([]);
  readonly hidden = ko.observable<string[]>([]);
  readonly live = ko.observable(false);
  readonly plants = makePlants();
  /**
   * Names the one key that is open at first; further rows are added to the set as the user opens
   * them.
   */
  readonly opened = ko.observable<KeySet>(new KeySetImpl(['All plants']));
  /**
   * Undefined until the first start, which `clearInterval` accepts without effect.
   */
  #timer?: ReturnType<typeof setInterval>;

  /**
   * While the timer runs, the next tick drifts on from these new costs, so both buttons can be
   * used together.
   */
  readonly renew = () => {
    this.costs(makeCosts(400));
  };

  /**
   * Flips the flag first and then acts on its new value. The old timer is cleared in both
   * directions, so that there is never more than one running.
   */
  readonly toggle = () => {
    this.live(!this.live());
    clearInterval(this.#timer);
    // Each tick starts from the costs now shown, so small changes add up instead of scattering
    // around the first values. `driftCosts` has its result written back, which is what makes the
    // chart update.
    if (this.live()) this.#timer = setInterval(() => this.costs(driftCosts(this.costs())), 100);
  };

  /**
   * Uses the length of the list as its state: an empty list hides hall 2, any other list is
   * emptied. The observable is given a new array each time, so that its subscribers are told.
   */
  readonly hide = () => {
    this.hidden(this.hidden().length > 0 ? [] : ['Hall 2']);
  };
}
