/*
 * Lets the reader rearrange a form while looking at it. The controls at the top write the column
 * count, the label position and a list of options into observables, and the form layout reads the
 * same observables, so each change shows at once. The validation group around the form reports its
 * state into another observable, which is printed at the bottom. The button asks that group to
 * reveal its messages.
 */
import ko from 'knockout';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import 'zqs/zqcheckboxset';
import 'zqs/zqformlayout';
import 'zqs/zqinputnumber';
import 'zqs/zqinputtext';
import 'zqs/zqlabelvalue';
import 'zqs/zqvalidationgroup';

/**
 * Double braces write back to the view model and double square brackets only read. The numbering
 * of people adds 1 because the loop index starts at 0, so Ann is "Person 1" and Bob "Person 2".
 */
export const view = `
<div class="states">
  <zq-input-number label-hint="Columns" min="1" max="4" step="1" value="{{columns}}"></zq-input-number>
  <div>
    <zq-label for="edge">Labels</zq-label>
    <zq-buttonset-one id="edge" value="{{edge}}">
      <zq-option value="inside">Inside</zq-option>
      <zq-option value="top">Above</zq-option>
      <zq-option value="start">Beside</zq-option>
    </zq-buttonset-one>
  </div>
  <zq-checkboxset label-hint="Options" class="zq-choice-direction-row" value="{{options}}">
    <zq-option value="shift">With a shift</zq-option>
    <zq-option value="readOnly">Read only</zq-option>
    <zq-option value="cut">Labels in one line</zq-option>
  </zq-checkboxset>
</div>
<zq-validation-group id="group" valid="{{state}}">
<zq-form-layout max-columns="[[columns]]" label-edge="[[edge]]" readonly="[[options().includes('readOnly')]]"
  label-wrapping="[[options().includes('cut') ? 'truncate' : 'wrap']]">
  <zq-input-text label-hint="Title" colspan="2" required value="Press 4 stands still"></zq-input-text>
  <zq-input-text label-hint="Machine" value="Press 4" help-hints.definition="As it stands on the plate."></zq-input-text>
  <zq-input-text label-hint="Line"></zq-input-text>
  <zq-bind-if test="[[options().includes('shift')]]">
    <zq-input-text label-hint="Shift" value="Late"></zq-input-text>
  </zq-bind-if>
  <zq-bind-for-each data="[[people]]">
    <template data-zq-as="person">
      <zq-input-text label-hint="[['Person ' + (person.index + 1)]]" value="[[person.data]]"></zq-input-text>
    </template>
  </zq-bind-for-each>
  <zq-label-value>
    <zq-label slot="label">Reported by</zq-label>
    <span slot="value">The night shift, at 4:30</span>
  </zq-label-value>
  <zq-input-text label-hint="What happened in the last hour before it was noticed" required></zq-input-text>
  <zq-label-value>
    <zq-label slot="label" for="stopped">Stopped for</zq-label>
    <zq-input-text id="stopped" slot="value" value="20"></zq-input-text>
    <span slot="value">minutes</span>
  </zq-label-value>
  <zq-form-layout max-columns="2" colspan="2">
    <zq-input-text label-hint="Spare part" value="Belt"></zq-input-text>
    <zq-input-text label-hint="Ordered from" value="The store in hall 3"></zq-input-text>
  </zq-form-layout>
</zq-form-layout>
</zq-validation-group>
<zq-button label="Show what is missing" on-zq-action="[[check]]"></zq-button>
<p>The state of the form is “<zq-bind-text value="[[state]]"></zq-bind-text>”.</p>`;

export default class FormLayout {
  readonly columns = ko.observable(2);
  /**
   * An address ending in ?edge=top opens the page with the labels above. It is read once, at
   * construction, and a later choice doesn't change the address. Without the parameter the result
   * is null and 'inside' takes over.
   */
  readonly edge = ko.observable(new URL(location.href).searchParams.get('edge') ?? 'inside');
  /**
   * Holds the values of the checked boxes. The template tests it by name, so the strings must
   * match the option values: 'shift' alone shows the shift field and leaves the form editable with
   * wrapping labels.
   */
  readonly options = ko.observable(['shift']);
  /**
   * Stays undefined until the validation group writes its first state.
   */
  readonly state = ko.observable<string>();
  readonly people = ko.observableArray(['Ann', 'Bob']);

  readonly check = () => {
    // Takes the first group in the document, and does nothing if there is none.
    const group = document.querySelector('zq-validation-group');
    // Showing comes before focusing, because the focus key asks for the first invalid field whose
    // error is shown.
    group?.showMessages();
    group?.focusOn('@firstInvalidShown');
  };
}
