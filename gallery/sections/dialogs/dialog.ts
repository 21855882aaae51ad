/*
 * Shows three dialogs that are opened and closed by buttons and menus. The handlers are made by
 * two small factories that tie an element id to a call on the dialog, so the ids in the view and
 * those given in the class must match. The form fields of the report dialog are bound to
 * observables, and the page repeats the report's text outside the dialog.
 */
import ko from 'knockout';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import 'zqs/zqdialog';
import 'zqs/zqinputtext';
import 'zqs/zqmenu';
import 'zqs/zqselectcombobox';

/**
 * Returns a function and looks the element up when that function runs, so handlers can be made
 * before the dialogs are in the page. By the time of the press an element with this id must exist.
 */
const open = (id: string) => () => (document.getElementById(id) as HTMLElementTagNameMap['zq-dialog']).open();
const close = (id: string) => () =>
  (document.getElementById(id) as HTMLElementTagNameMap['zq-dialog']).close();

export const view = `
<div class="states">
  <zq-button label="Report an incident" on-zq-action="[[openReport]]"></zq-button>
  <zq-button label="Ask for a decision" on-zq-action="[[openQuestion]]"></zq-button>
  <zq-button label="Long text, can be resized" on-zq-action="[[openLong]]"></zq-button>
  <zq-menu-button label="From a menu">
    <zq-menu slot="menu" on-zq-action="[[openQuestion]]"><zq-option value="stop">Stop press 4</zq-option></zq-menu>
  </zq-menu-button>
</div>
<p>Last report: <zq-bind-text value="[[report]]"></zq-bind-text></p>

<zq-dialog id="report" dialog-title="Report an incident">
  <zq-input-text label-hint="Machine" value="{{machine}}" required></zq-input-text>
  <br>
  <zq-select-one label-hint="Hall" options="[[halls]]" value="{{hall}}"></zq-select-one>
  <br>
  <zq-text-area label-hint="What happened?" value="{{report}}" max-rows="5"></zq-text-area>
  <zq-menu-button slot="footer" label="More" chroming="borderless">
    <zq-menu slot="menu" on-zq-action="[[openQuestion]]"><zq-option value="stop">Stop the machine</zq-option></zq-menu>
  </zq-menu-button>
  <zq-button slot="footer" label="Cancel" chroming="borderless" on-zq-action="[[closeReport]]"></zq-button>
  <zq-button slot="footer" label="Send" chroming="solid" on-zq-action="[[closeReport]]"></zq-button>
</zq-dialog>

<zq-dialog id="question" dialog-title="Stop press 4?" cancel-behavior="none" drag-affordance="none">
  <p>The order that runs on it will wait until somebody starts it again.</p>
  <zq-button slot="footer" label="Keep it running" chroming="borderless" on-zq-action="[[closeQuestion]]"></zq-button>
  <zq-button slot="footer" label="Stop" chroming="solid" on-zq-action="[[closeQuestion]]"></zq-button>
</zq-dialog>

<zq-dialog id="long" dialog-title="How the night shift found the conveyor when it took over from the late shift"
    resize-behavior="resizable" modality="modeless">
  <zq-bind-for-each data="[[lines]]">
    <template><p>The belt stood still. We cleaned the sensor. It runs again.</p></template>
  </zq-bind-for-each>
</zq-dialog>`;

export default class Dialogs {
  readonly machine = ko.observable('Press 4');
  /**
   * Has to be one of the values made for the list of halls; "hall_1" is shown there as "Hall 1".
   */
  readonly hall = ko.observable('hall_1');
  readonly halls = [1, 2, 3].map((hall) => ({ value: `hall_${hall}`, label: `Hall ${hall}` }));
  readonly report = ko.observable('');
  /**
   * Only the number of entries counts: the template repeats its paragraph 30 times and ignores the
   * values, which makes the dialog's text long.
   */
  readonly lines = Array.from({ length: 30 }, (_, line) => line);
  readonly openReport = open('report');
  readonly closeReport = close('report');
  /**
   * Used by a page button, a page menu and the menu in the report dialog's footer, so the question
   * can also open while the report is open.
   */
  readonly openQuestion = open('question');
  readonly closeQuestion = close('question');
  readonly openLong = open('long');
}
