/*
 * Shows list views as rows, cards, groups and trees, along with one made of plain markup and one
 * that is empty. Four views share the same provider of 200 machines, and two more share the halls.
 * What is selected or expanded is kept in key sets outside the providers, so views of the same
 * data can differ in it.
 */
import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import { KeySetImpl } from 'zqs/zqkeyset';
import 'zqs/zqlistview';
import { makeMachines } from '../../machines';
import '../../lists.css';

export const view = `
<h2>Rows and cards</h2>
<div class="states">
  <figure>
    <figcaption>One can be selected</figcaption>
    <zq-list-view class="gallery-list" aria-label="Machines" data="[[machines]]" selection-mode="single"
        selected="{{selected}}" scroll-policy-options.fetch-size="15">
      <template slot="itemTemplate" data-zq-as="item">
        <b><zq-bind-text value="[[item.data.name]]"></zq-bind-text></b>
        <p class="gallery-note"><zq-bind-text value="[[item.data.place]]"></zq-bind-text></p>
      </template>
    </zq-list-view>
  </figure>
  <figure>
    <figcaption>Several can be selected, without lines</figcaption>
    <zq-list-view class="gallery-list" aria-label="Machines" data="[[machines]]" selection-mode="multiple"
        selected="{{marked}}" gridlines.item="hidden">
      <template slot="itemTemplate" data-zq-as="item">
        <zq-bind-text value="[[item.data.name]]"></zq-bind-text>
      </template>
    </zq-list-view>
  </figure>
  <figure>
    <figcaption>Controls inside: F2 goes into an item</figcaption>
    <zq-list-view class="gallery-list" aria-label="Machines" data="[[machines]]">
      <template slot="itemTemplate" data-zq-as="item">
        <div class="gallery-row">
          <zq-bind-text value="[[item.data.name]]"></zq-bind-text>
          <zq-button label="Start"></zq-button>
          <zq-button label="Stop"></zq-button>
        </div>
      </template>
    </zq-list-view>
  </figure>
</div>
<zq-list-view class="gallery-list" aria-label="Machines" data="[[machines]]" display="card" selection-mode="single">
  <template slot="itemTemplate" data-zq-as="item">
    <b><zq-bind-text value="[[item.data.name]]"></zq-bind-text></b>
    <p class="gallery-note"><zq-bind-text value="[[item.data.place]]"></zq-bind-text></p>
  </template>
</zq-list-view>
<h2>Cards in groups</h2>
<zq-list-view class="gallery-list" aria-label="Machines by hall, as cards" data="[[halls]]" expanded="{{openCards}}"
    display="card" selection-mode="single">
  <template slot="itemTemplate" data-zq-as="item">
    <zq-bind-text value="[[item.data.name]]"></zq-bind-text>
  </template>
</zq-list-view>

<h2>Trees and plain markup</h2>
<div class="states">
  <zq-list-view class="gallery-list" aria-label="Machines by hall" data="[[halls]]" expanded="{{open}}" selection-mode="single">
    <template slot="itemTemplate" data-zq-as="item">
      <zq-bind-text value="[[item.data.name]]"></zq-bind-text>
    </template>
  </zq-list-view>
  <zq-list-view class="gallery-list" aria-label="Shifts" selection-mode="single">
    <li id="early">Early shift</li>
    <li id="late">Late shift</li>
    <li id="night">Night shift</li>
  </zq-list-view>
  <zq-list-view class="gallery-list" aria-label="Nothing" data="[[nothing]]"></zq-list-view>
</div>`;

/**
 * Groups 40 machines by their place, with the halls in the order in which the places first appear.
 * Each machine lands under exactly one hall, and no hall is empty, because the places are read
 * from the machines themselves.
 */
function makeHalls() {
  const machines = makeMachines(40);
  return [...new Set(machines.map(({ place }) => place))].map((place) => ({
    id: place,
    name: place,
    children: machines.filter((machine) => machine.place === place),
  }));
}

export default class List {
  readonly machines = new ArrayDataProvider(makeMachines(200), { keyAttributes: 'id' });
  /**
   * Key sets hold the ids of rows, not their positions: this one selects the machine with id 2,
   * wherever it stands in the list.
   */
  readonly selected = ko.observable(new KeySetImpl([2]));
  /**
   * Separate from selected, so marking several machines in one list leaves the single choice in
   * the other as it is.
   */
  readonly marked = ko.observable(new KeySetImpl([1, 3, 4]));
  readonly halls = new ArrayTreeDataProvider(makeHalls(), { keyAttributes: 'id' });
  /**
   * The text must equal a place exactly, since that is the id which makeHalls gives to a hall. A
   * different spelling would match no hall.
   */
  readonly open = ko.observable(new KeySetImpl(['Hall 2']));
  /**
   * The cards have their own set, so opening a hall there does not open it in the tree, although
   * both read the same provider.
   */
  readonly openCards = ko.observable(new KeySetImpl(['Hall 1, north', 'Hall 2']));
  /**
   * Needs no key attribute, as there are no rows to identify.
   */
  readonly nothing = new ArrayDataProvider([]);
}
