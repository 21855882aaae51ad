import ko from 'knockout';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import { type OffcanvasDisplay, OffcanvasUtils } from 'zqs/zqoffcanvas';
import { PullToRefreshUtils } from 'zqs/zqpulltorefresh';
import 'zqs/zqswipeactions';
import { makeMachines } from '../../machines';
import '../../lists.css';

/**
 * The message joins the pressed option's text with the machine's name, as in 'Stop: ' and then the
 * name. Trimming removes the white space around the option's text.
 */
export const view = `
<h2>Pull down to refresh, swipe an item for its actions</h2>
<div class="gallery-list" id="pulled" style="height: 18rem; overflow: auto">
  <zq-bind-for-each data="[[machines]]">
    <template data-zq-as="machine">
      <div class="gallery-row" tabindex="-1">
        <zq-swipe-actions on-zq-action="[[(event) => chosen(event.target.textContent.trim() + ': ' + machine.data.name)]]">
          <template slot="start"><zq-option class="zq-swipetoreveal-default">Done</zq-option></template>
          <template slot="end"><zq-option>Comment</zq-option><zq-option>Stop</zq-option></template>
          <div class="gallery-drawer"><zq-bind-text value="[[machine.data.name]]"></zq-bind-text></div>
        </zq-swipe-actions>
      </div>
    </template>
  </zq-bind-for-each>
</div>
<p><zq-bind-text value="[[chosen]]"></zq-bind-text></p>

<h2>A panel beyond the edge</h2>
<div class="states">
  <zq-button label="Over the content" on-zq-action="[[() => toggle('overlay')]]"></zq-button>
  <zq-button label="Pushing it" on-zq-action="[[() => toggle('push')]]"></zq-button>
  <zq-button label="Beside it" on-zq-action="[[() => toggle('reflow')]]"></zq-button>
  <zq-button label="Alone" on-zq-action="[[() => toggle('overlay', 'modal')]]"></zq-button>
</div>
<div class="gallery-layout zq-offcanvas-outer-wrapper">
  <div class="zq-offcanvas-inner-wrapper">
    <div id="panel" class="zq-offcanvas-start gallery-drawer"><h3>Machines</h3><zq-button label="Press 4"></zq-button></div>
    <p id="plan" class="gallery-drawer">The plan of the hall, with all its machines.</p>
  </div>
</div>`;

export default class Touch {
  readonly machines = ko.observableArray(makeMachines(12));
  readonly chosen = ko.observable('Nothing chosen');

  /**
   * Finds the list by its id, so it has to run when the view is already in the document; the
   * non-null assertion relies on that.
   */
  handleBindingsApplied(): void {
    // Resolves after 1.5 seconds and leaves the machines as they are. The promise is how the
    // pull-to-refresh learns that the work is done.
    const refresh = () => new Promise((resolve) => setTimeout(resolve, 1500));
    PullToRefreshUtils.setupPullToRefresh(document.getElementById('pulled')!, refresh, {
      primaryText: 'Reading the machines',
      secondaryText: 'Last at 6:00',
    });
  }

  /**
   * Three of the buttons rely on the modeless default; 'Alone' is the one that asks for a modal
   * panel, as an overlay.
   */
  toggle(displayMode: OffcanvasDisplay, modality: 'modal' | 'modeless' = 'modeless'): void {
    OffcanvasUtils.toggle({ selector: '#panel', displayMode, modality, content: '#plan' });
  }
}
