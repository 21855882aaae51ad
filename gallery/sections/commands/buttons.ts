/*
 * Builds a demonstration page for buttons and button sets as a template string plus a class whose
 * fields the template binds to. The outer loop repeats the same three groups of buttons for each
 * entry of one list of weights, so a new entry adds a whole block of examples. Values picked in
 * the sets go through two-way bindings into Knockout observables, and the texts beside them read
 * those observables back. Actions run the other way: a press calls an arrow function of the class,
 * which changes an observable and so refreshes the bound text.
 */
import ko from 'knockout';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import '../../icons.css';

export const view = `
<h2>Weight and states</h2>
<zq-bind-for-each data="[[chromings]]">
  <template data-zq-as="chroming">
    <div class="states">
      <figure>
        <figcaption><zq-bind-text value="[[chroming.data]]"></zq-bind-text></figcaption>
        <zq-button chroming="[[chroming.data]]" label="Save" on-zq-action="[[count]]"></zq-button>
        <zq-button chroming="[[chroming.data]]" label="Save" disabled></zq-button>
      </figure>
      <figure>
        <figcaption>with icons</figcaption>
        <zq-button chroming="[[chroming.data]]" label="Add a comment">
          <span slot="startIcon" class="zq-component-icon gallery-add"></span>
        </zq-button>
        <zq-button chroming="[[chroming.data]]" label="Next">
          <span slot="endIcon" class="zq-component-icon zq-icon-directional gallery-next"></span>
        </zq-button>
      </figure>
      <figure>
        <figcaption>icons only: the text becomes the tooltip</figcaption>
        <zq-button chroming="[[chroming.data]]" label="Add" display="icons">
          <span slot="startIcon" class="zq-component-icon gallery-add"></span>
        </zq-button>
        <zq-button chroming="[[chroming.data]]" label="Add" display="icons" disabled>
          <span slot="startIcon" class="zq-component-icon gallery-add"></span>
        </zq-button>
      </figure>
    </div>
  </template>
</zq-bind-for-each>
<p>Pressed <zq-bind-text value="[[pressed]]"></zq-bind-text> times</p>

<h2>Sets</h2>
<div class="states">
  <figure>
    <figcaption>One of several</figcaption>
    <zq-buttonset-one value="{{view}}" aria-label="View">
      <zq-option value="info">Info</zq-option>
      <zq-option value="comments">Comments</zq-option>
      <zq-option value="history" disabled>History</zq-option>
    </zq-buttonset-one>
    <p>Shows <zq-bind-text value="[[view]]"></zq-bind-text></p>
  </figure>
  <figure>
    <figcaption>Any of several, with icons</figcaption>
    <zq-buttonset-many value="{{marks}}" aria-label="Marks" display="icons">
      <zq-option value="add"><span slot="startIcon" class="zq-component-icon gallery-add"></span>Add</zq-option>
      <zq-option value="next"><span slot="startIcon" class="zq-component-icon zq-icon-directional gallery-next"></span>Next</zq-option>
    </zq-buttonset-many>
    <p>Holds <zq-bind-text value="[[marks().join()]]"></zq-bind-text></p>
  </figure>
  <figure>
    <figcaption>Options from data</figcaption>
    <zq-buttonset-one value="{{shift}}" aria-label="Shift">
      <zq-bind-for-each data="[[shifts]]">
        <template data-zq-as="row">
          <zq-option value="[[row.data]]"><zq-bind-text value="[[row.data]]"></zq-bind-text></zq-option>
        </template>
      </zq-bind-for-each>
    </zq-buttonset-one>
    <zq-button label="Rotate" on-zq-action="[[rotate]]"></zq-button>
  </figure>
</div>`;

export default class Buttons {
  readonly chromings = ['borderless', 'half', 'outlined', 'full', 'solid'];
  readonly pressed = ko.observable(0);
  readonly view = ko.observable('info');
  /**
   * The view joins the array for display: "add" at first, "add,next" once both options are marked
   * in that order.
   */
  readonly marks = ko.observableArray(['add']);
  readonly shifts = ko.observableArray(['Early', 'Late', 'Night']);
  /**
   * Must equal one of the shifts, since the options take their values from that list.
   */
  readonly shift = ko.observable('Late');

  /**
   * An arrow function keeps its instance when the template hands it over as a bare listener.
   */
  readonly count = () => this.pressed(this.pressed() + 1);
  /**
   * The argument is evaluated first, so the first entry is taken off before it is appended: Early,
   * Late, Night becomes Late, Night, Early. The length stays three, and the picked value in the
   * set is not touched here.
   */
  readonly rotate = () => this.shifts.push(`${this.shifts.shift()}`);
}
