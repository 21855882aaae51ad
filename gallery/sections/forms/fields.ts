/*
 * Shows one text field in many states, so that looks and behaviour can be compared side by side.
 * The template reads its texts, messages and validators from the fields of the view model below
 * it. Messages are handed in ready-made, except in the order field, where a pretended server
 * judges what is typed and its answer arrives after a delay. Nothing typed here is written back,
 * as the bindings in double square brackets only read.
 */
import ko from 'knockout';
import 'zqs/zqbindings';
import { Message } from 'zqs/zqmessaging';
import 'zqs/zqinputtext';
import { ValidatorError } from 'zqs/zqvalidation-error';

/**
 * One sentence serves as label, as value and, doubled, as error text, so a change here shows in
 * all the long cases at once.
 */
const LONG = 'How the night shift found the conveyor when it took over from the late shift';

export const view = `
<h2>States</h2>
<div class="states">
  <zq-input-text label-hint="Machine"></zq-input-text>
  <zq-input-text label-hint="Machine" value="Press 4"></zq-input-text>
  <zq-input-text label-hint="Machine" required></zq-input-text>
  <zq-input-text label-hint="Machine" placeholder="As it stands on the plate" help.instruction="The number is on the plate beside the door."
    help-hints.source="/help"></zq-input-text>
  <zq-input-text label-hint="Machine" value="Press 4" disabled></zq-input-text>
  <zq-input-text label-hint="Machine" disabled></zq-input-text>
  <zq-input-text label-hint="Machine" value="Press 4" readonly></zq-input-text>
  <zq-input-text label-hint="Machine" readonly></zq-input-text>
  <zq-input-text label-hint="Machine" value="Press 44" messages-custom="[[errors]]"></zq-input-text>
  <zq-input-text label-hint="Machine" value="Press 4" messages-custom="[[warnings]]"></zq-input-text>
  <zq-input-text label-hint="Machine" value="Press 4" messages-custom="[[others]]"></zq-input-text>
  <zq-input-text label-hint="Order, checked by a slow server" async-validators="[[checks]]"></zq-input-text>
  <zq-input-text label-edge="none" label-hint="Machine" placeholder="No label, only a placeholder"></zq-input-text>
</div>

<h2>Long texts</h2>
<div class="states">
  <zq-input-text label-hint="[[long]]" required></zq-input-text>
  <zq-input-text label-hint="[[long]]" value="[[long]]"></zq-input-text>
  <zq-input-text label-hint="[[long]]" value="[[long]]" readonly></zq-input-text>
  <zq-input-text label-hint="Machine" value="Press 44" messages-custom="[[longErrors]]"></zq-input-text>
</div>

<h2>Densities</h2>
<div class="states">
  <zq-input-text user-assistance-density="reflow" label-hint="Reflow" required help-hints.definition="[[help]]"></zq-input-text>
  <zq-input-text user-assistance-density="efficient" label-hint="Efficient" required help-hints.definition="[[help]]"></zq-input-text>
  <zq-input-text user-assistance-density="compact" label-hint="Compact" required help-hints.definition="[[help]]"
    messages-custom="[[errors]]"></zq-input-text>
  <zq-input-text user-assistance-density="compact" label-hint="Compact, read only" value="Press 4" readonly
    help.instruction="[[help]]"></zq-input-text>
</div>

<h2>A plain label for a field</h2>
<div class="states">
  <div>
    <zq-label for="own" show-required="true" help.definition="[[help]]">Machine</zq-label>
    <zq-input-text id="own" label-edge="provided"></zq-input-text>
  </div>
</div>`;

/** Takes its time, and knows only orders that begin with a 4. */
const server = {
  hint: Promise.resolve('Orders begin with a 4.'),
  // Resolving without a value means that the order is accepted, and a rejection carries the
  // message to show. An empty order passes as well, since being required is a separate matter. So
  // 4711 is accepted, while 512 is rejected with "There is no order 512."
  async validate(order: unknown) {
    // The wait comes before the check, so good and bad orders alike keep the field pending for 1.5
    // seconds.
    await new Promise((resolve) => setTimeout(resolve, 1500));
    if (order && !String(order).startsWith('4'))
      throw new ValidatorError('Unknown order', `There is no order ${order}.`);
  },
};

export default class Fields {
  /**
   * The field expects a list of validators, even for a single one.
   */
  readonly checks = [server];
  readonly long = LONG;
  readonly help = 'The number is on the plate beside the door.';
  /**
   * Two fields read this same array, one among the states and one among the densities, so a change
   * to it reaches both.
   */
  readonly errors = ko.observableArray([new Message('Unknown machine', 'There is no press 44.', 'error')]);
  readonly longErrors = [
    new Message('', `${LONG}. ${LONG}.`, 'error'),
    new Message('', 'And more.', 'warning'),
  ];
  readonly warnings = [new Message('', 'This press stands still since yesterday.', 'warning')];
  readonly others = [
    new Message('', 'Saved.', 'confirmation'),
    new Message('', 'Others see it, too.', 'info'),
  ];
}
