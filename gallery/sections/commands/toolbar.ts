/*
 * Demonstrates a toolbar whose weight can be changed while it is on the page. A button set outside
 * the toolbar writes the chosen weight into an observable, and the toolbar reads it from there;
 * the alignment set inside keeps its own value.
 */
import ko from 'knockout';
import 'zqs/zqbindings';
import 'zqs/zqtoolbar';
import '../../icons.css';

export const view = `
<h2>One tab stop, then the arrow keys</h2>
<p>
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
</p>
<h2>Its weight</h2>
<p>
  <zq-buttonset-one value="{{chroming}}" aria-label="Weight">
    <zq-option value="borderless">Borderless</zq-option>
    <zq-option value="outlined">Outlined</zq-option>
    <zq-option value="full">Full</zq-option>
  </zq-buttonset-one>
</p>`;

export default class Toolbar {
  readonly align = ko.observable('centre');
  /**
   * The toolbar only reads this value. The last button in it names its own weight, so it doesn't
   * depend on this one.
   */
  readonly chroming = ko.observable('borderless');
}
