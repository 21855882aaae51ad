/*
 * Shows checkbox sets, radio sets and switches in their various states. Controls of one kind share
 * an observable, so a choice in the editable one also shows in its disabled and read-only
 * neighbours. The options come from a shared piece of markup, or in one set from a data provider.
 */
import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import 'zqs/zqcheckboxset';
import 'zqs/zqradioset';
import 'zqs/zqswitch';
import { makeMachines } from '../../machines';

/**
 * Inserted into the view as text when the module loads. The values must match those that the
 * observables below start with.
 */
const OPTIONS = `<zq-option value="plan">Behind plan</zq-option><zq-option value="states">Changes of state</zq-option>
  <zq-option value="products" disabled>Products manufactured</zq-option>`;

export const view = `
<h2>Boxes to check</h2>
<div class="states">
  <zq-checkboxset label-hint="Show in the chart" value="{{shown}}">${OPTIONS}</zq-checkboxset>
  <zq-checkboxset label-hint="Disabled" value="{{shown}}" disabled>${OPTIONS}</zq-checkboxset>
  <zq-checkboxset label-hint="Read only" value="{{shown}}" readonly>${OPTIONS}</zq-checkboxset>
  <zq-checkboxset label-hint="From data, in a row" class="zq-choice-direction-row" options="[[machines]]"
    options-keys="[[keys]]" value="{{chosen}}"></zq-checkboxset>
  <zq-checkboxset label-hint="At least one" required value="{{none}}"
    help.instruction="Check one and uncheck it to see what is wrong">${OPTIONS}</zq-checkboxset>
  <zq-checkboxset label-edge="none" label-hint="Terms" value="{{none}}">
    <zq-option value="read">I have read how the machine is stopped, where the nearest exit is and whom I have to call
      when something has caught fire</zq-option>
  </zq-checkboxset>
</div>

<h2>One of several</h2>
<div class="states">
  <zq-radioset label-hint="Show in the chart" value="{{one}}">${OPTIONS}</zq-radioset>
  <zq-radioset label-hint="Disabled" value="{{one}}" disabled>${OPTIONS}</zq-radioset>
  <zq-radioset label-hint="Read only" value="{{one}}" readonly>${OPTIONS}</zq-radioset>
  <zq-radioset label-hint="In a row" class="zq-choice-direction-row" value="{{one}}">${OPTIONS}</zq-radioset>
  <zq-radioset label-hint="Nothing chosen yet" required>${OPTIONS}</zq-radioset>
</div>

<h2>Switches</h2>
<div class="states">
  <zq-switch label-hint="Follow the machine" value="{{on}}"></zq-switch>
  <zq-switch label-hint="Disabled" value="{{on}}" disabled></zq-switch>
  <zq-switch label-hint="Read only" value="{{on}}" readonly></zq-switch>
  <zq-switch label-hint="Tell me about every incident on the lines that I look after" value="{{off}}"></zq-switch>
</div>`;

export default class Choices {
  readonly shown = ko.observable(['plan', 'states']);
  /**
   * Holds machine ids, not names, because keys takes the value from id.
   */
  readonly chosen = ko.observable([2]);
  /**
   * Starts empty, so that the required set has nothing checked. The set with the terms writes to
   * the same array.
   */
  readonly none = ko.observable([]);
  /**
   * A single string, where the checkbox sets hold arrays.
   */
  readonly one = ko.observable('states');
  readonly on = ko.observable(true);
  readonly off = ko.observable(false);
  /**
   * Maps what a set expects to the properties of a machine: id becomes the value, name the text.
   */
  readonly keys = { value: 'id', label: 'name' };
  readonly machines = new ArrayDataProvider(makeMachines(5), { keyAttributes: 'id' });
}
