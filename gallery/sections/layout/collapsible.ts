/*
 * Shows collapsible sections that are closed, open, disabled or nested, and one whose content
 * changes while it is open. The first section and the checkbox at the end work on the same
 * observable. A timer started in the constructor keeps rewriting the list of events, which the
 * markup repeats as paragraphs.
 */
import ko from 'knockout';
import 'zqs/zqbindings';
import 'zqs/zqcollapsible';
import 'zqs/zqinputtext';
import 'zqs/zqswitch';
import '../../lists.css';

export const view = `
<h2>One below the other</h2>
<div class="states">
  <div>
    <zq-collapsible expanded="{{first}}">
      <h3 slot="header">Press 4</h3>
      <p>Runs since 6:00 without a stop. The next service is due on Monday.</p>
    </zq-collapsible>
    <zq-collapsible>
      <h3 slot="header" class="zq-header-border">A header with a line below it, and a name so long that it needs more than one</h3>
      <p>Nothing to report.</p>
    </zq-collapsible>
    <zq-collapsible disabled>
      <h3 slot="header">Disabled</h3>
      <p>Nobody sees this.</p>
    </zq-collapsible>
    <zq-collapsible disabled expanded>
      <h3 slot="header">Disabled while open</h3>
      <p>This stays.</p>
    </zq-collapsible>
  </div>
  <div>
    <zq-collapsible expanded>
      <h3 slot="header">Changes ten times a second</h3>
      <zq-bind-for-each data="[[events]]">
        <template data-zq-as="event"><p><zq-bind-text value="[[event.data]]"></zq-bind-text></p></template>
      </zq-bind-for-each>
    </zq-collapsible>
  </div>
  <div>
    <zq-collapsible expanded expand-area="disclosureIcon">
      <h3 slot="header">Only the arrow opens it</h3>
      <zq-input-text label-hint="Note"></zq-input-text>
    </zq-collapsible>
    <zq-collapsible expanded>
      <label slot="header"><input type="checkbox"> A checkbox in the header</label>
      <zq-collapsible>
        <h4 slot="header">A section inside a section</h4>
        <p>With a text of its own.</p>
      </zq-collapsible>
    </zq-collapsible>
  </div>
</div>
<p><label><input type="checkbox" on-change="[[() => first(!first())]]"> The page opens and closes Press 4</label></p>`;

export default class Collapsible {
  /**
   * The checkbox turns this value over without reading its own tick. The tick is therefore no copy
   * of the state: the box begins empty while the section begins open.
   */
  readonly first = ko.observable(true);
  readonly events = ko.observableArray(['Event 0', 'Event 1', 'Event 2']);

  constructor() {
    let count = 3;
    setInterval(() => {
      this.events.push(`Event ${count++}`);
      // On four ticks of five the oldest event goes, and the length holds. When count has reached
      // a multiple of 5 nothing goes, and the list is one longer: after Event 4, count is 5 and
      // four events remain.
      if (count % 5 > 0) this.events.shift();
      // At nine events the oldest five go at once and four stay, so the content shrinks in one
      // step. This first happens when count reaches 30.
      if (this.events().length > 8) this.events.splice(0, 5);
    }, 100);
  }
}
