/*
 * Shows navigation lists in many forms: below each other, in a row, as a tree, and with markup of
 * their own. Seven lists share the places and the selected place, and two share the halls and the
 * selected hall, so a choice in one shows in its relatives. The paragraph at the end follows the
 * place only. Constants hold the data, and the class wraps them in providers keyed by id, so a
 * selection is the id of an entry.
 */
import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqbindings';
import { KeySetImpl } from 'zqs/zqkeyset';
import 'zqs/zqnavigationlist';
import '../../navigation.css';

/**
 * The id also picks the icon class, as in gallery-icon-map, so a new place needs a style of that
 * name. Only reports has a disabled property; for the others the test gives undefined, which
 * leaves zq-disabled off. This constant must stay above view, which inserts it while the module
 * loads.
 */
const TEMPLATE = `
  <template slot="itemTemplate" data-zq-as="item">
    <li :class="[[{ 'zq-disabled': item.data.disabled }]]">
      <a href="#">
        <span class="zq-navigationlist-item-icon zq-component-icon" :class="[['gallery-icon-' + item.data.id]]"></span>
        <zq-bind-text value="[[item.data.name]]"></zq-bind-text>
      </a>
    </li>
  </template>`;

/**
 * The lists of places differ in display, edge, layout, truncation or class, not in data. The list
 * of shifts has no data at all: its selection, late, names the id of one of its own li elements.
 */
export const view = `
<h2>Below each other</h2>
<div class="states">
  <figure>
    <figcaption>Icons and labels</figcaption>
    <zq-navigation-list class="gallery-places" aria-label="Places" data="[[places]]" selection="{{place}}">
      ${TEMPLATE}
    </zq-navigation-list>
  </figure>
  <figure>
    <figcaption>Icons only</figcaption>
    <zq-navigation-list aria-label="Places, small" data="[[places]]" display="icons" selection="{{place}}">
      ${TEMPLATE}
    </zq-navigation-list>
  </figure>
  <figure>
    <figcaption>Icons above their labels</figcaption>
    <zq-navigation-list aria-label="Places, stacked" data="[[places]]" display="stacked" selection="{{place}}">
      ${TEMPLATE}
    </zq-navigation-list>
  </figure>
  <figure>
    <figcaption>Groups that open and close</figcaption>
    <zq-navigation-list class="gallery-places" aria-label="Halls" data="[[halls]]" drill-mode="collapsible"
        expanded="{{open}}" selection="{{hall}}">
      <template slot="itemTemplate" data-zq-as="item">
        <zq-bind-text value="[[item.data.name]]"></zq-bind-text>
      </template>
    </zq-navigation-list>
  </figure>
  <figure>
    <figcaption>One level at a time</figcaption>
    <zq-navigation-list class="gallery-places" aria-label="The plant" data="[[halls]]" drill-mode="sliding"
        selection="{{hall}}">
      <template slot="itemTemplate" data-zq-as="item">
        <zq-bind-text value="[[item.data.name]]"></zq-bind-text>
      </template>
    </zq-navigation-list>
  </figure>
  <figure>
    <figcaption>Its own markup</figcaption>
    <zq-navigation-list class="gallery-places" aria-label="Shifts" selection="late">
      <li id="early"><a href="#">Early shift</a></li>
      <li id="late"><a href="#">Late shift</a></li>
      <li id="night"><a href="#">Night shift</a></li>
    </zq-navigation-list>
  </figure>
</div>

<h2>In a row</h2>
<zq-navigation-list aria-label="Tabs" data="[[places]]" edge="top" selection="{{place}}">${TEMPLATE}</zq-navigation-list>
<br>
<zq-navigation-list aria-label="Condensed tabs" data="[[places]]" edge="top" layout="condense" selection="{{place}}">
  ${TEMPLATE}
</zq-navigation-list>
<div class="states">
  <figure class="gallery-narrow">
    <figcaption>Labels cut short</figcaption>
    <zq-navigation-list class="zq-navigationlist-stack-icon-label" aria-label="Stacked tabs" data="[[places]]" edge="bottom"
        selection="{{place}}">${TEMPLATE}</zq-navigation-list>
  </figure>
  <figure class="gallery-narrow">
    <figcaption>Some in a menu</figcaption>
    <zq-navigation-list aria-label="Tabs with a menu" data="[[places]]" edge="top" truncation="none" selection="{{place}}">
      ${TEMPLATE}
    </zq-navigation-list>
  </figure>
</div>
<p>Selected: <zq-bind-text value="[[place]]"></zq-bind-text></p>`;

/**
 * An id stands for the place in the selection and in the icon class, so renaming one means
 * changing both the starting value of place and the style.
 */
const PLACES = [
  { id: 'incidents', name: 'Incidents' },
  { id: 'map', name: 'Map of the plant' },
  { id: 'orders', name: 'Work orders' },
  { id: 'reports', name: 'Reports', disabled: true },
  { id: 'settings', name: 'Settings' },
];

/**
 * A tree of up to three levels, such as Hall 1, Presses, Press 1. An entry without children is a
 * leaf, like Yard. Ids should be unique over the whole tree and not just among siblings, because
 * selection and expansion name an entry by its id alone.
 */
const HALLS = [
  {
    id: 'hall-1',
    name: 'Hall 1',
    children: [
      { id: 'presses', name: 'Presses', children: [{ id: 'press-1', name: 'Press 1' }] },
      { id: 'ovens', name: 'Ovens' },
    ],
  },
  { id: 'hall-2', name: 'Hall 2', children: [{ id: 'robots', name: 'Robots' }] },
  { id: 'yard', name: 'Yard' },
];

export default class NavigationList {
  readonly places = new ArrayDataProvider(PLACES, { keyAttributes: 'id' });
  /**
   * Must be one of the ids in PLACES, as it is the selection that all lists of places start with.
   */
  readonly place = ko.observable('map');
  readonly halls = new ArrayTreeDataProvider(HALLS, { keyAttributes: 'id' });
  /**
   * Hall 1 starts open, which brings the selected entry into view, since ovens is one of its
   * children. Only the collapsible list is bound to this; the sliding one shows a level at a time
   * and has no expanded attribute.
   */
  readonly open = ko.observable(new KeySetImpl(['hall-1']));
  readonly hall = ko.observable('ovens');
}
