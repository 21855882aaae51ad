/*
 * Shows one-line fields, password fields and text areas in their states, from markup in a string
 * bound to the class at the end. Fields that share an observable echo each other: both editable
 * password fields do, and so do five of the six text areas. The paragraph after the first group
 * reads name and pieces back.
 */
import ko from 'knockout';
import 'zqs/zqbindings';
import 'zqs/zqinputtext';
import { IntlNumberConverter } from 'zqs/zqconverter-number';
import '../../icons.css';

/**
 * The backslash before d is doubled because a template literal would turn a single one into a
 * plain d. The pattern that reaches the field is [A-Z]{2}-\d+, which PR-4 matches.
 */
export const view = `
<h2>One line</h2>
<div class="states">
  <zq-input-text label-hint="Machine" value="{{name}}" clear-icon="conditional"></zq-input-text>
  <zq-input-text label-hint="Search" clear-icon="always">
    <span slot="start" class="zq-component-icon gallery-add"></span>
  </zq-input-text>
  <zq-input-text label-hint="Comment" length.max="40" required></zq-input-text>
  <zq-input-text label-hint="Number on the plate" pattern="[A-Z]{2}-\\d+" value="PR-4"
    help.instruction="Two letters, a hyphen and digits"></zq-input-text>
  <zq-input-text label-hint="Pieces" value="{{pieces}}" converter="[[converter]]"></zq-input-text>
  <zq-input-text label-hint="Machine" value="Press 4" disabled clear-icon="always"></zq-input-text>
  <zq-input-text label-hint="Machine" value="Press 4" readonly clear-icon="always"></zq-input-text>
  <zq-input-text label-edge="none" label-hint="Search" placeholder="Search machines"></zq-input-text>
</div>
<p>Machine: <zq-bind-text value="[[name]]"></zq-bind-text>, pieces: <zq-bind-text value="[[pieces]]"></zq-bind-text></p>

<h2>Passwords</h2>
<div class="states">
  <zq-input-password label-hint="Password" value="{{password}}"></zq-input-password>
  <zq-input-password label-hint="Password" value="{{password}}" mask-icon="hidden"></zq-input-password>
  <zq-input-password label-hint="Password" value="secret" readonly></zq-input-password>
</div>

<h2>Several lines</h2>
<div class="states">
  <zq-text-area label-hint="What happened?" value="{{report}}"></zq-text-area>
  <zq-text-area label-hint="Grows to five lines" value="{{report}}" max-rows="5"></zq-text-area>
  <zq-text-area label-hint="Grows with its text" value="{{report}}" max-rows="-1" length.max="300"></zq-text-area>
  <zq-text-area label-hint="Can be resized" resize-behavior="both" rows="3"></zq-text-area>
  <zq-text-area label-hint="Read only" value="{{report}}" readonly></zq-text-area>
  <zq-text-area label-hint="Disabled" value="{{report}}" disabled></zq-text-area>
</div>`;

export default class TextFields {
  readonly name = ko.observable('Press 4');
  /**
   * A number, not a string: the field is given the converter for it, while the paragraph shows the
   * value without one.
   */
  readonly pieces = ko.observable(1250);
  readonly password = ko.observable('');
  /**
   * The real line breaks give three lines with 59 characters in all, so the text starts below the
   * five rows and the 300 characters that two of the areas allow.
   */
  readonly report = ko.observable('The belt stood still.\nWe cleaned the sensor.\nIt runs again.');
  readonly converter = new IntlNumberConverter();
}
