/*
 * Shows select fields for one and for several values, drawn by the component or by the platform.
 * The class holds the options and the chosen values, and the markup binds both. The native fields
 * at the end reuse the observables state and chosen of the fields further up, so both ways of
 * drawing work on the same value. A paragraph under each of the first two groups displays what is
 * chosen.
 */
import ko from 'knockout';
import 'zqs/zqbindings';
import ArrayDataProvider from 'zqs/zqarraydataprovider';
import 'zqs/zqselectcombobox';
import { makeMachines } from '../../machines';

export const view = `
<h2>One choice</h2>
<div class="states">
  <zq-select-one label-hint="State" options="[[states]]" value="{{state}}"></zq-select-one>
  <zq-select-one label-hint="Machine" options="[[machines]]" value="{{machine}}"></zq-select-one>
  <zq-select-one label-hint="Hall" required value="{{hall}}">
    <zq-optgroup label="North"><zq-option value="h1">Hall 1</zq-option><zq-option value="h2">Hall 2</zq-option></zq-optgroup>
    <zq-optgroup label="South"><zq-option value="h3">Hall 3</zq-option><zq-option value="h4" disabled>Hall 4</zq-option></zq-optgroup>
  </zq-select-one>
  <zq-select-one label-edge="none" label-hint="State" placeholder="Choose a state" options="[[states]]" value="{{optional}}"></zq-select-one>
  <zq-select-one label-hint="State" options="[[states]]" value="open" disabled></zq-select-one>
  <zq-select-one label-hint="State" options="[[states]]" value="open" readonly></zq-select-one>
</div>
<p>State: <zq-bind-text value="[[state]]"></zq-bind-text>, machine: <zq-bind-text value="[[machine]]"></zq-bind-text></p>

<h2>Several choices</h2>
<div class="states">
  <zq-select-many label-hint="Attributes" options="[[attributes]]" value="{{chosen}}"></zq-select-many>
  <zq-select-many label-hint="Machines" options="[[machines]]" value="[[[3, 4]]]" disabled></zq-select-many>
  <zq-select-many label-hint="Machines" options="[[machines]]" value="[[[3, 4]]]" readonly></zq-select-many>
  <zq-select-many label-edge="none" label-hint="Attributes" placeholder="Choose attributes" options="[[attributes]]"></zq-select-many>
</div>
<p>Attributes: <zq-bind-text value="[[chosen]]"></zq-bind-text></p>

<h2>The platform’s own</h2>
<div class="states">
  <zq-select-one render-mode="native" label-hint="State" options="[[states]]" value="{{state}}"></zq-select-one>
  <zq-select-one render-mode="native" label-edge="none" label-hint="State" placeholder="Choose a state" options="[[states]]"></zq-select-one>
  <zq-select-many render-mode="native" label-edge="none" label-hint="Attributes" options="[[attributes]]" value="{{chosen}}"></zq-select-many>
</div>`;

/**
 * Derives each value from its label, so "In progress" gives "in_progress" and "Open" gives "open".
 * Only the first space is replaced, and labels that differ just in case would end up with the same
 * value.
 */
const toOptions = (labels: string[]) =>
  labels.map((label) => ({ value: label.toLowerCase().replace(' ', '_'), label }));

export default class Selects {
  /**
   * Has to be a value made by toOptions, not a label. The disabled and the readonly field name the
   * same "open" directly in the markup.
   */
  readonly state = ko.observable('open');
  /**
   * Kept apart from state, so that the field with the placeholder can change without touching the
   * others.
   */
  readonly optional = ko.observable('closed');
  readonly machine = ko.observable(7);
  /**
   * Starts undefined, so the required field begins without a choice.
   */
  readonly hall = ko.observable();
  readonly chosen = ko.observable(['temperature', 'pressure']);
  readonly states = toOptions(['Open', 'In progress', 'Resolved', 'Closed']);
  readonly attributes = toOptions(['Temperature', 'Pressure', 'Vibration', 'Power', 'Speed']);
  /**
   * The rows are reduced to id and label, because the options show a label and the machines carry
   * a name. The id is the key, which is why machine holds a number.
   */
  readonly machines = new ArrayDataProvider(
    makeMachines(300).map(({ id, name }) => ({ id, label: name })),
    { keyAttributes: 'id' },
  );
}
