/*
 * Shows text, condition and attribute bindings that follow two observables.
 */
import ko from 'knockout';
import 'zqs/zqbindings';

export const view = `
<h2>Texts, conditions and attributes</h2>
<div class="states">
  <figure>
    <figcaption>A text follows its observable</figcaption>
    <input data-bind="textInput: name" aria-label="Name" />
    <p>Hello <zq-bind-text value="[[name]]"></zq-bind-text></p>
  </figure>
  <figure>
    <figcaption>A condition, and bound attributes</figcaption>
    <button type="button" :aria-expanded="[[isOpen]]" on-click="[[toggle]]">Details</button>
    <zq-bind-if test="[[isOpen]]"><p>Only there while it is open.</p></zq-bind-if>
  </figure>
</div>`;

export default class Bindings {
  /**
   * Typing changes it with each keystroke, and the greeting follows.
   */
  readonly name = ko.observable('Ada');
  /**
   * Drives both the attribute and the paragraph, so what is announced and what is visible agree.
   */
  readonly isOpen = ko.observable(false);

  /**
   * An arrow function keeps its instance when the click handler calls it detached.
   */
  readonly toggle = () => this.isOpen(!this.isOpen());
}
