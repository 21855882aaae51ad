import ko from 'knockout';
import 'zqs/zqbindings';
import 'zqs/zqformlayout';
import 'zqs/zqlabelvalue';
import 'zqs/zqvalidationgroup';
import '../../../libs/zq/controls/forms/test/plain-field';

export const view = `
<div class="states">
  <label>Columns <input type="number" min="1" max="4" data-bind="value: columns"></label>
  <label>Labels <select data-bind="options: edges, value: edge"></select></label>
  <label><input type="checkbox" data-bind="checked: hasShift"> With a shift</label>
  <label><input type="checkbox" data-bind="checked: isReadOnly"> Read only</label>
  <label><input type="checkbox" data-bind="checked: isCut"> Labels in one line</label>
</div>
<zq-validation-group id="group" valid="{{state}}">
<zq-form-layout max-columns="[[Number(columns())]]" label-edge="[[edge]]" readonly="[[isReadOnly]]"
  label-wrapping="[[isCut() ? 'truncate' : 'wrap']]">
  <zq-plain-field label-hint="Title" colspan="2" required value="Press 4 stands still"></zq-plain-field>
  <zq-plain-field label-hint="Machine" value="Press 4" help-hints.definition="As it stands on the plate."></zq-plain-field>
  <zq-plain-field label-hint="Line"></zq-plain-field>
  <zq-bind-if test="[[hasShift]]">
    <zq-plain-field label-hint="Shift" value="Late"></zq-plain-field>
  </zq-bind-if>
  <zq-bind-for-each data="[[people]]">
    <template data-zq-as="person">
      <zq-plain-field label-hint="[['Person ' + (person.index + 1)]]" value="[[person.data]]"></zq-plain-field>
    </template>
  </zq-bind-for-each>
  <zq-label-value>
    <zq-label slot="label">Reported by</zq-label>
    <span slot="value">The night shift, at 4:30</span>
  </zq-label-value>
  <zq-plain-field label-hint="What happened in the last hour before it was noticed" required></zq-plain-field>
  <zq-label-value>
    <zq-label slot="label" for="stopped">Stopped for</zq-label>
    <zq-plain-field id="stopped" slot="value" value="20"></zq-plain-field>
    <span slot="value">minutes</span>
  </zq-label-value>
  <zq-form-layout max-columns="2" colspan="2">
    <zq-plain-field label-hint="Spare part" value="Belt"></zq-plain-field>
    <zq-plain-field label-hint="Ordered from" value="The store in hall 3"></zq-plain-field>
  </zq-form-layout>
</zq-form-layout>
</zq-validation-group>
<button data-bind="click: check">Show what is missing</button> The form is <zq-bind-text value="[[state]]"></zq-bind-text>`;

export default class FormLayout {
  readonly edges = ['inside', 'top', 'start'];
  readonly columns = ko.observable('2');
  readonly edge = ko.observable(new URL(location.href).searchParams.get('edge') ?? 'inside');
  readonly hasShift = ko.observable(true);
  readonly isReadOnly = ko.observable(false);
  readonly isCut = ko.observable(false);
  readonly state = ko.observable<string>();
  readonly people = ko.observableArray(['Ann', 'Bob']);

  readonly check = () => {
    const group = document.querySelector('zq-validation-group');
    group?.showMessages();
    group?.focusOn('@firstInvalidShown');
  };
}
