/*
 * Gathers progress displays, selection boxes and an action card on one page. The progress displays
 * have fixed values, while three of the selection boxes share one observable key set, so a change
 * made through one of them shows in the others. Activating the card raises a counter that the card
 * itself displays.
 */
import ko from 'knockout';
import 'zqs/zqactioncard';
import 'zqs/zqbindings';
import { type KeySet, KeySetImpl } from 'zqs/zqkeyset';
import 'zqs/zqprogress';
import 'zqs/zqprogress-circle';
import 'zqs/zqselector';

export const view = `
<h2>Progress circle</h2>
<div class="states">
  <figure>
    <figcaption>Measured</figcaption>
    <zq-progress-circle value="10"></zq-progress-circle>
    <zq-progress-circle value="60"></zq-progress-circle>
    <zq-progress-circle value="100"></zq-progress-circle>
  </figure>
  <figure>
    <figcaption>Of unknown length, in three sizes</figcaption>
    <zq-progress-circle value="-1" size="sm"></zq-progress-circle>
    <zq-progress-circle value="-1"></zq-progress-circle>
    <zq-progress-circle value="-1" size="lg"></zq-progress-circle>
  </figure>
</div>

<h2>Progress bar</h2>
<div class="states">
  <zq-progress value="10"></zq-progress>
  <zq-progress value="60"></zq-progress>
  <zq-progress value="-1"></zq-progress>
</div>

<h2>Selection boxes of a collection</h2>
<p class="gallery-row">
  <zq-selector aria-label="All" selection-mode="all" selected-keys="{{keys}}"></zq-selector>
  <zq-selector aria-label="Press 1" row-key="[[1]]" selected-keys="{{keys}}"></zq-selector>
  <zq-selector aria-label="Press 2" row-key="[[2]]" selected-keys="{{keys}}"></zq-selector>
  <zq-selector aria-label="Some" indeterminate></zq-selector>
</p>

<h2>Action card</h2>
<div class="states">
  <zq-action-card on-zq-action="[[count]]">
    <div style="padding: 1rem">
      <h3>Press 1</h3>
      <p>Opened <zq-bind-text value="[[opened]]"></zq-bind-text> times. <a href="#help">Help</a></p>
    </div>
  </zq-action-card>
</div>`;

export default class SmallControls {
  /**
   * The keys are numbers, as are the row keys in the view, so "Press 1" starts selected and "Press
   * 2" does not. All three bound boxes must keep using this same observable to stay in step.
   */
  readonly keys = ko.observable<KeySet>(new KeySetImpl([1]));
  readonly opened = ko.observable(0);

  readonly count = () => this.opened(this.opened() + 1);
}
