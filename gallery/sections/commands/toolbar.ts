import ko from 'knockout';
import 'zqs/zqbindings';
import 'zqs/zqtoolbar';
import '../../icons.css';

export const view = `
<h2>One tab stop, then the arrow keys</h2>
<zq-toolbar aria-label="Text" chroming="[[chroming]]">
  <zq-button label="Add" display="icons">
    <span slot="startIcon" class="zq-component-icon gallery-add"></span>
  </zq-button>
  <zq-button label="Copy"></zq-button>
  <zq-button label="Paste" disabled></zq-button>
  <zq-buttonset-one value="{{align}}" aria-label="Alignment">
    <zq-option value="start">Start</zq-option>
    <zq-option value="centre">Centre</zq-option>
    <zq-option value="end">End</zq-option>
  </zq-buttonset-one>
  <zq-button label="Always solid" chroming="solid"></zq-button>
</zq-toolbar>
<p>
  <zq-bind-for-each data="[[chromings]]">
    <template data-zq-as="row">
      <button type="button" on-click="[[() => chroming(row.data)]]"><zq-bind-text value="[[row.data]]"></zq-bind-text></button>
    </template>
  </zq-bind-for-each>
</p>`;

export default class Toolbar {
  readonly align = ko.observable('centre');
  readonly chromings = ['borderless', 'outlined', 'full'];
  readonly chroming = ko.observable('borderless');
}
