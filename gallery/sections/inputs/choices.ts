import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import 'zqs/zqcheckboxset';
import 'zqs/zqinputnumber';
import { Message } from 'zqs/zqmessaging';
import 'zqs/zqradioset';
import 'zqs/zqswitch';
import { makeMachines } from '../../machines';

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
  <zq-checkboxset label-hint="Required" required messages-custom="[[errors]]">${OPTIONS}</zq-checkboxset>
</div>

<h2>One of several</h2>
<div class="states">
  <zq-radioset label-hint="Show in the chart" value="{{one}}">${OPTIONS}</zq-radioset>
  <zq-radioset label-hint="Disabled" value="{{one}}" disabled>${OPTIONS}</zq-radioset>
  <zq-radioset label-hint="Read only" value="{{one}}" readonly>${OPTIONS}</zq-radioset>
</div>

<h2>Switches</h2>
<div class="states">
  <zq-switch label-hint="Follow the machine" value="{{on}}"></zq-switch>
  <zq-switch label-hint="Disabled" value="{{on}}" disabled></zq-switch>
  <zq-switch label-hint="Read only" value="{{on}}" readonly></zq-switch>
</div>

<h2>Numbers</h2>
<div class="states">
  <zq-input-number label-hint="Pieces" value="{{pieces}}" min="0" max="2000" step="10"></zq-input-number>
  <zq-input-number label-hint="Without steps" value="{{pieces}}" step="0"></zq-input-number>
  <zq-input-number label-hint="Disabled" value="{{pieces}}" disabled></zq-input-number>
  <zq-input-number label-hint="Read only" value="{{pieces}}" readonly></zq-input-number>
</div>`;

export default class Choices {
  readonly shown = ko.observable(['plan', 'states']);
  readonly chosen = ko.observable([2]);
  readonly one = ko.observable('states');
  readonly on = ko.observable(true);
  readonly pieces = ko.observable(1250);
  readonly keys = { value: 'id', label: 'name' };
  readonly machines = new ArrayDataProvider(makeMachines(5), { keyAttributes: 'id' });
  readonly errors = [new Message('', 'Choose at least one.', 'error')];
}
