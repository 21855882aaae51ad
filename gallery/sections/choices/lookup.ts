/*
 * Shows fields that pick one row out of many, and search fields that suggest rows while the user
 * types. The flat list of machines feeds both kinds, and a second, smaller set is grouped by place
 * into a tree for one of the pickers. What is chosen, typed or looked for lands in observables,
 * which the paragraphs display.
 */
import ko from 'knockout';
import 'zqs/zqbindings';
import ArrayDataProvider from 'zqs/zqarraydataprovider';
import ArrayTreeDataProvider from 'zqs/zqarraytreedataprovider';
import type { Item } from 'zqs/zqdataprovider';
import 'zqs/zqinputsearch';
import 'zqs/zqselectsingle';
import { type Machine, makeMachines } from '../../machines';

export const view = `
<h2>One row of many</h2>
<div class="states">
  <zq-select-single label-hint="Machine" data="[[machines]]" item-text="name" value="{{machine}}" value-item="{{item}}"></zq-select-single>
  <zq-select-single label-hint="Machine" data="[[machines]]" item-text="name" required></zq-select-single>
  <zq-select-single label-edge="none" label-hint="Machine" placeholder="Choose a machine" data="[[machines]]" item-text="name">
    <template slot="itemTemplate" data-zq-as="item">
      <span><b><zq-bind-text value="[[item.data.name]]"></zq-bind-text></b><br><small><zq-bind-text value="[[item.data.place]]"></zq-bind-text></small></span>
    </template>
  </zq-select-single>
  <zq-select-single label-hint="Machine in its hall" data="[[halls]]" item-text="name"></zq-select-single>
  <zq-select-single label-hint="Machine" data="[[machines]]" item-text="name" value="[[7]]" disabled></zq-select-single>
  <zq-select-single label-hint="Machine" data="[[machines]]" item-text="name" value="[[7]]" readonly></zq-select-single>
</div>
<p>Machine: <zq-bind-text value="[[machine]]"></zq-bind-text>, in <zq-bind-text value="[[item()?.data?.place]]"></zq-bind-text></p>
<h2>What the user looks for</h2>
<div class="states">
  <zq-input-search aria-label="Machines" placeholder="Search machines" suggestions="[[machines]]" suggestion-item-text="name" value="{{text}}" raw-value="{{typed}}"></zq-input-search>
  <zq-input-search aria-label="Machines" placeholder="Search machines" suggestions="[[machines]]" suggestion-item-text="name">
    <template slot="suggestionItemTemplate" data-zq-as="item">
      <span><b><zq-bind-text value="[[item.data.name]]"></zq-bind-text></b><br><small><zq-bind-text value="[[item.data.place]]"></zq-bind-text></small></span>
    </template>
  </zq-input-search>
  <zq-input-search aria-label="Anything" placeholder="Search without suggestions"></zq-input-search>
</div>
<p>Typed: <zq-bind-text value="[[typed]]"></zq-bind-text>, looked for: <zq-bind-text value="[[text]]"></zq-bind-text></p>`;

/**
 * Turns a flat list into one parent for each place, with the machines of that place as children.
 * An empty list gives no parents.
 */
function groupByPlace(machines: Machine[]) {
  // A Set keeps the order of first appearance, so the groups follow the machines and are not
  // sorted by name.
  const places = [...new Set(machines.map(({ place }) => place))];
  // The place serves as id as well as name. Parents and machines share one key attribute in the
  // tree, and text for the one and numbers for the other keep their keys apart.
  return places.map((name) => ({
    id: name,
    name,
    children: machines.filter(({ place }) => place === name),
  }));
}

export default class Lookup {
  readonly machine = ko.observable(7);
  /**
   * Holds the whole row next to its key, so that the page can show the place without a lookup. It
   * starts undefined, which is why the markup reads it with optional chaining.
   */
  readonly item = ko.observable<Item<number, Machine>>();
  readonly text = ko.observable('');
  /**
   * Bound to the raw value, apart from text, so the page can show what is typed and what is looked
   * for side by side.
   */
  readonly typed = ko.observable('');
  readonly machines = new ArrayDataProvider(makeMachines(1000), { keyAttributes: 'id' });
  readonly halls = new ArrayTreeDataProvider(groupByPlace(makeMachines(24)), { keyAttributes: 'id' });
}
