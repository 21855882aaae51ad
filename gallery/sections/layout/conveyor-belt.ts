/*
 * Shows machine cards on conveyor belts, as rows and as a column, with arrows always or never
 * shown, and with contents that change or are few. The strings given to makeMachineCards are the
 * names of fields in the class, so a field and its string must be renamed together.
 */
import ko from 'knockout';
import 'zqs/zqconveyorbelt';
import { makeMachineCards } from '../../machine-cards';
import { makeMachines } from '../../machines';

export const view = `
<h2>Machines in a row</h2>
<zq-conveyor-belt id="belt" tabindex="0" aria-label="Machines" role="group" scroll-position="{{position}}">${makeMachineCards('machines')}</zq-conveyor-belt>
<p>It has moved to <zq-bind-text value="[[position]]"></zq-bind-text>.</p>

<h2>Always with arrows, and never</h2>
<zq-conveyor-belt arrow-visibility="visible">${makeMachineCards('machines')}</zq-conveyor-belt>
<zq-conveyor-belt arrow-visibility="hidden">${makeMachineCards('machines')}</zq-conveyor-belt>

<h2>Other states</h2>
<div class="states">
  <figure>
    <figcaption>A column</figcaption>
    <div style="height: 22rem; width: 100%"><zq-conveyor-belt orientation="vertical">${makeMachineCards('machines')}</zq-conveyor-belt></div>
  </figure>
  <figure>
    <figcaption>Changes ten times a second</figcaption>
    <zq-conveyor-belt style="width: 100%">${makeMachineCards('live')}</zq-conveyor-belt>
  </figure>
  <figure>
    <figcaption>All fits</figcaption>
    <zq-conveyor-belt style="width: 100%">${makeMachineCards('few')}</zq-conveyor-belt>
  </figure>
</div>`;

export default class ConveyorBelt {
  readonly machines = makeMachines(20);
  readonly few = makeMachines(1);
  /**
   * The first belt starts from 300 instead of its beginning, and the paragraph shows what the belt
   * writes back here.
   */
  readonly position = ko.observable(300);
  readonly live = ko.observableArray(makeMachines(6));

  constructor() {
    let count = 6;
    setInterval(() => {
      // Replaces one card in place, so the length stays at six: order 6 goes to index 0, 7 to
      // index 1, and 12 to index 0 again. The id is read before count++ runs in the name, so both
      // carry the same number.
      this.live.splice(count % 6, 1, { id: count, name: `Order ${count++}`, place: 'In work' });
    }, 100);
  }
}
