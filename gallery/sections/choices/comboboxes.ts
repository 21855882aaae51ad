/*
 * Shows comboboxes for one and for several values in their various states. The markup binds them
 * to the fields of the class, and the paragraphs below them repeat the values held by the
 * observables. Options come in four ways: plain arrays, a data provider, a function that answers
 * late, and option elements written in the markup. Several fields share the same list of states,
 * while each observable belongs to one field.
 */
import ko from 'knockout';
import 'zqs/zqbindings';
import ArrayDataProvider from 'zqs/zqarraydataprovider';
import 'zqs/zqselectcombobox';
import { makeMachines } from '../../machines';

export const view = `
<h2>One choice</h2>
<div class="states">
  <zq-combobox-one label-hint="State" options="[[states]]" value="{{state}}"></zq-combobox-one>
  <zq-combobox-one label-hint="Machine" options="[[machines]]" value="{{machine}}"></zq-combobox-one>
  <zq-combobox-one label-hint="Hall" required value="{{hall}}">
    <zq-optgroup label="North"><zq-option value="h1">Hall 1</zq-option><zq-option value="h2">Hall 2</zq-option></zq-optgroup>
    <zq-optgroup label="South"><zq-option value="h3">Hall 3</zq-option><zq-option value="h4" disabled>Hall 4</zq-option></zq-optgroup>
  </zq-combobox-one>
  <zq-combobox-one label-hint="One of many" options="[[many]]"></zq-combobox-one>
  <zq-combobox-one label-hint="On a slow line" options="[[fetchStates]]"></zq-combobox-one>
  <zq-combobox-one label-hint="With more to do" options="[[states]]">
    <div class="zq-listbox-header"><ul><li><button type="button">New state</button></li><li><a href="#states">All states</a></li></ul></div>
  </zq-combobox-one>
  <zq-combobox-one label-edge="none" label-hint="State" placeholder="Choose a state" options="[[states]]"></zq-combobox-one>
  <zq-combobox-one label-hint="State" options="[[states]]" value="open" disabled></zq-combobox-one>
  <zq-combobox-one label-hint="State" options="[[states]]" value="open" readonly></zq-combobox-one>
</div>
<p>State: <zq-bind-text value="[[state]]"></zq-bind-text>, machine: <zq-bind-text value="[[machine]]"></zq-bind-text></p>

<h2>Several choices</h2>
<div class="states">
  <zq-combobox-many label-hint="Attributes" options="[[attributes]]" value="{{chosen}}"></zq-combobox-many>
  <zq-combobox-many label-hint="Tags" value="[[tags]]" disabled></zq-combobox-many>
  <zq-combobox-many label-hint="Tags" value="[[tags]]" readonly></zq-combobox-many>
  <zq-combobox-many label-edge="none" label-hint="Attributes" placeholder="Choose attributes" options="[[attributes]]"></zq-combobox-many>
</div>
<p>Attributes: <zq-bind-text value="[[chosen]]"></zq-bind-text></p>`;

export default class Comboboxes {
  readonly state = ko.observable('open');
  readonly machine = ko.observable(7);
  readonly hall = ko.observable();
  /**
   * These are option values, not labels, so they have to match the lower-case values built in
   * attributes.
   */
  readonly chosen = ko.observable(['temperature', 'pressure']);
  readonly tags = ['belt', 'sensor', 'a longer word about what happened'];
  /**
   * The value is derived from the label: "In progress" becomes "in_progress". Only the first space
   * is replaced, which is enough for these labels.
   */
  readonly states = ['Open', 'In progress', 'Resolved', 'Closed'].map((label) => ({
    value: label.toLowerCase().replace(' ', '_'),
    label,
  }));
  /**
   * Answers two kinds of question after a second's wait. Given values, it returns the states with
   * exactly those values, and none for an empty array. Otherwise it searches the labels regardless
   * of case: "ed" finds Resolved and Closed, and a missing term finds all four.
   */
  readonly fetchStates = async ({ term = '', value }: { term?: string; value?: readonly unknown[] }) => {
    await new Promise((resolve) => setTimeout(resolve, 1000));
    return this.states.filter((state) =>
      value ? value.includes(state.value) : state.label.toLowerCase().includes(term.toLowerCase()),
    );
  };
  readonly attributes = ['Temperature', 'Pressure', 'Vibration', 'Power', 'Speed'].map((label) => ({
    value: label.toLowerCase(),
    label,
  }));
  /**
   * The values are numbers from 0 to 9999, so the first one is falsy and a plain truth test would
   * take it for no choice.
   */
  readonly many = Array.from({ length: 10_000 }, (_, i) => ({ value: i, label: `Part ${i}` }));
  /**
   * Options need a label, so the name of each machine is passed on under that key.
   */
  readonly machines = new ArrayDataProvider(
    makeMachines(300).map(({ id, name }) => ({ id, label: name })),
    { keyAttributes: 'id' },
  );
}
