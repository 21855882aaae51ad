/*
 * Shows legends fed in two ways: by sections of items written out here, and by data providers for
 * rows and for a tree. Colours and names are paired by index throughout. The first legend shares
 * what is hidden and highlighted with the texts below it through observables.
 */
import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqlegend';
import '../../drawing.css';

/**
 * Must be at least as long as the list of names, or the last items would get no colour.
 */
const COLORS = ['#0a6aa1', '#c8590f', '#00745a', '#a565b8', '#7a5c00', '#2f93b8'];
const NAMES = ['Press', 'Paint shop', 'Assembly', 'Welding', 'Quality inspection', 'Packing'];

export const view = `
<div class="gallery-drawings">
  <figure>
    <figcaption>Click hides, hover singles out, arrow keys and Enter do both</figcaption>
    <zq-legend sections="[[sections]]" hide-and-show-behavior="on" hover-behavior="dim"
      hidden-categories="{{hidden}}" highlighted-categories="{{highlighted}}"></zq-legend>
    <p>Hidden: <zq-bind-text value="[[hidden().join(', ')]]"></zq-bind-text></p>
    <p>Highlighted: <zq-bind-text value="[[(highlighted() || []).join(', ')]]"></zq-bind-text></p>
  </figure>
  <figure>
    <figcaption>Horizontal, in the middle</figcaption>
    <zq-legend sections="[[symbols]]" orientation="horizontal" halign="center"></zq-legend>
  </figure>
  <figure>
    <figcaption>Sections that open and close</figcaption>
    <zq-legend sections="[[collapsible]]" expanded="{{expanded}}" hide-and-show-behavior="on"></zq-legend>
  </figure>
  <figure>
    <figcaption>Long names in little room</figcaption>
    <zq-legend sections="[[long]]" style="width: 9rem; height: 6rem"></zq-legend>
  </figure>
  <figure>
    <figcaption>Rows of a provider, by a template</figcaption>
    <zq-legend data="[[machines]]" drilling="on">
      <template slot="itemTemplate" data-zq-as="row">
        <zq-legend-item text="[[row.data.name]]" color="[[row.data.color]]" marker-shape="circle"></zq-legend-item>
      </template>
    </zq-legend>
  </figure>
  <figure>
    <figcaption>A tree</figcaption>
    <zq-legend data="[[halls]]"></zq-legend>
  </figure>
</div>`;

export default class LegendSection {
  /**
   * Categories go by the item's text, so this has to be spelled as in NAMES.
   */
  readonly hidden = ko.observable(['Welding']);
  /**
   * May be null, for which the view puts in an empty array before it joins the names.
   */
  readonly highlighted = ko.observable<string[] | null>(null);
  readonly expanded = ko.observable();

  /**
   * Has to stand above the collapsible sections, which read it while the instance is being built.
   */
  readonly sections = [{ items: NAMES.map((text, i) => ({ text, color: COLORS[i] })) }];

  /**
   * The const assertions keep the line styles as literal types; without them they would widen to
   * string.
   */
  readonly symbols = [
    {
      items: [
        { text: 'Line', symbolType: 'line', color: COLORS[0] },
        { text: 'Target', symbolType: 'line', lineStyle: 'dashed' as const, color: COLORS[1] },
        { text: 'Limit', symbolType: 'line', lineStyle: 'dotted' as const, color: COLORS[2] },
        { text: 'Measured', symbolType: 'lineWithMarker', markerShape: 'circle', color: COLORS[3] },
        { text: 'Pattern', pattern: 'smallDiagonalLeft', color: COLORS[4] },
      ],
    },
    { items: [{ text: 'Star', markerShape: 'star', color: COLORS[5] }] },
  ];

  /**
   * The slices share the item objects with the first legend. The first takes items 0 and 1, the
   * second 2 and 3, and that one lies a level deeper to show nesting.
   */
  readonly collapsible = [
    { title: 'Hall 1', collapsible: 'on' as const, items: this.sections[0].items.slice(0, 2) },
    {
      title: 'Hall 2',
      collapsible: 'on' as const,
      sections: [{ title: 'Cell A', items: this.sections[0].items.slice(2, 4) }],
    },
  ];

  /**
   * The added words make the names too long for the 9rem that the view allows.
   */
  readonly long = [
    { items: NAMES.map((text, i) => ({ text: `${text} of the northern hall`, color: COLORS[i] })) },
  ];

  /**
   * The name serves as the key, so it must not occur twice.
   */
  readonly machines = new ArrayDataProvider(
    NAMES.map((name, i) => ({ name, color: COLORS[i] })),
    { keyAttributes: 'name' },
  );

  /**
   * Keys are the texts, for halls and machines alike, so each text has to be unique in the tree.
   */
  readonly halls = new ArrayTreeDataProvider(
    [
      { text: 'Hall 1', children: [{ text: 'Press', color: COLORS[0] }] },
      { text: 'Hall 2', children: [{ text: 'Paint shop', color: COLORS[1] }] },
    ],
    { keyAttributes: 'text' },
  );
}
