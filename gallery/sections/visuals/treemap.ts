/*
 * Shows treemaps fed in different ways: from an observable list of costs, from providers with
 * templates, and from nodes written in the markup. The buttons only set observables, and the bound
 * elements follow. Root, enlarged node and selection flow back from the first treemap into the
 * section, where the text below reads them.
 */
import ko from 'knockout';
import 'zqs/zqbutton';
import 'zqs/zqtreemap';
import '../../drawing.css';
import { driftCosts, makeCosts, makePlants, type PlantCost } from '../../plant-costs';
import { slowDown } from '../../slow-data';

/**
 * The costs feed both the first treemap and the one with all categories hidden, so new data
 * reaches the two together. The selection also sizes the node "Press" further down: with nothing
 * selected its value is 20, with two machines 2 * 10 + 20 = 40.
 */
export const view = `
<div class="gallery-drawings">
  <figure class="gallery-wide">
    <figcaption>What a plant costs, in four levels: go into groups, enlarge them, select machines</figcaption>
    <zq-treemap nodes="[[costs]]" root-node="{{root}}" isolated-node="{{isolated}}" drilling="on"
      selection-mode="multiple" selection="{{selection}}" hidden-categories="[[hidden]]" hover-behavior="dim"
      size-label="Costs a year" color-label="Change since last year" animation-on-data-change="auto"
      animation-on-display="auto" style="height: 32rem"></zq-treemap>
    <p class="gallery-row">
      <zq-button label="Other costs" on-zq-action="[[renew]]"></zq-button>
      <zq-button label="[[live() ? 'Stop' : 'Ten times a second']]" on-zq-action="[[toggle]]"></zq-button>
      <zq-button label="Hide or show hall 2" on-zq-action="[[hide]]"></zq-button>
    </p>
    <p>In <zq-bind-text value="[[root() || 'all']]"></zq-bind-text>, enlarged
      <zq-bind-text value="[[isolated() || 'nothing']]"></zq-bind-text>, selected
      <zq-bind-text value="[[selection().join(', ') || 'nothing']]"></zq-bind-text></p>
  </figure>
  <figure>
    <figcaption>Rows of a provider, by a template, with content and tips of one's own</figcaption>
    <zq-treemap data="[[plants]]" selection-mode="single" drilling="on" node-defaults.header.use-node-color="on">
      <template slot="nodeTemplate" data-zq-as="row">
        <zq-treemap-node label="[[row.data.name]]" value="[[row.data.staff]]" color="[[row.data.color]]"></zq-treemap-node>
      </template>
      <template slot="nodeContentTemplate" data-zq-as="plant">
        <div class="gallery-node">
          <strong><zq-bind-text value="[[plant.value]]"></zq-bind-text></strong>
          <zq-bind-text value="[[plant.label]]"></zq-bind-text>
        </div>
      </template>
      <template slot="tooltipTemplate" data-zq-as="plant">
        <strong><zq-bind-text value="[[plant.label]]"></zq-bind-text></strong>, with <zq-bind-text value="[[plant.value]]"></zq-bind-text> people
      </template>
    </zq-treemap>
  </figure>
  <figure>
    <figcaption>Two levels at a time, which a slow server gives as people go down</figcaption>
    <zq-treemap data="[[slowPlants]]" display-levels="2" drilling="on">
      <template slot="nodeTemplate" data-zq-as="row">
        <zq-treemap-node label="[[row.data.name]]" value="[[row.data.staff]]" color="[[row.data.color]]"></zq-treemap-node>
      </template>
    </zq-treemap>
  </figure>
  <figure>
    <figcaption>Elements, one inside the other, in slices</figcaption>
    <zq-treemap layout="sliceAndDiceHorizontal">
      <zq-treemap-node label="North" value="50" color="#0a6aa1">
        <zq-treemap-node label="Press" value="[[selection().length * 10 + 20]]" color="#0a6aa1"></zq-treemap-node>
        <zq-treemap-node label="Paint" value="20" color="#0a6aa1" pattern="smallChecker"></zq-treemap-node>
      </zq-treemap-node>
      <zq-treemap-node label="South" value="30" color="#00745a" label-display="off">
        <zq-treemap-node label="Pack" value="20" color="#00745a"></zq-treemap-node>
        <zq-treemap-node label="Ship" value="10" color="#00745a" pattern="largeDiagonalLeft"></zq-treemap-node>
      </zq-treemap-node>
    </zq-treemap>
  </figure>
  <figure>
    <figcaption>One node</figcaption>
    <zq-treemap nodes='[{"label": "Hall 1", "value": 1, "color": "#0a6aa1"}]' style="height: 6rem"></zq-treemap>
  </figure>
  <figure>
    <figcaption>All hidden</figcaption>
    <zq-treemap nodes="[[costs]]" hidden-categories='["Hall 1", "Hall 2", "Hall 3", "Yard"]' style="height: 6rem"></zq-treemap>
  </figure>
  <figure>
    <figcaption>Nothing there</figcaption>
    <zq-treemap nodes="[]" style="height: 6rem"></zq-treemap>
  </figure>
</div>`;

export default class TreemapSection {
  readonly costs = ko.observable<PlantCost[]>(makeCosts(2000));
  /**
   * Null stands for no node at all, which the text shows as "all" here and as "nothing" for the
   * enlarged one.
   */
  readonly root = ko.observable<unknown>(null);
  readonly isolated = ko.observable<unknown>(null);
  readonly selection = ko.observable<unknown[]>([]);
  readonly hidden = ko.observable<string[]>([]);
  readonly live = ko.observable(false);
  readonly plants = makePlants();
  /**
   * This needs its own call of makePlants: slowDown replaces fetchFirst on the provider it is
   * handed, so passing this.plants would delay the treemap with templates too. The function
   * returns false each time, so answers come late but none gets lost.
   */
  readonly slowPlants = slowDown(makePlants(), () => false);
  /**
   * Holds the latest interval, so that toggle can end it.
   */
  #timer?: ReturnType<typeof setInterval>;

  readonly renew = () => {
    // While live data runs, the next tick goes on from these new costs, because it reads the
    // observable afresh.
    this.costs(makeCosts(2000));
  };

  readonly toggle = () => {
    this.live(!this.live());
    // Clearing comes before the decision, so there is never more than one timer at work. On the
    // first call the timer is still undefined, and clearInterval ignores that.
    clearInterval(this.#timer);
    // Each tick makes the next costs out of the present ones, so changes add up instead of
    // starting from the same list again.
    if (this.live()) this.#timer = setInterval(() => this.costs(driftCosts(this.costs())), 100);
  };

  readonly hide = () => {
    // The list is either empty or holds just this one category, so its length tells which way to
    // switch. The name has to match a category of the nodes; the treemap with everything hidden
    // uses the same one.
    this.hidden(this.hidden().length > 0 ? [] : ['Hall 2']);
  };
}
