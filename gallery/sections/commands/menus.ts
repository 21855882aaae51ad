/*
 * Presents menus that hang from buttons, nest in each other or open as a context menu, and reports
 * what was chosen. The action menus share one handler, which reads the value of the option from
 * the event and stores it for the line of text below. The column menu works without a handler: it
 * is bound in both directions to its own observable, so ticking columns leaves the last action as
 * it was.
 */
import ko from 'knockout';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import 'zqs/zqmenu';
import 'zqs/zqmenuselectmany';
import '../../icons.css';

export const view = `
<h2>A button's menu</h2>
<p class="gallery-row">
  <zq-menu-button label="Machine">
    <zq-menu slot="menu" on-zq-action="[[act]]">
      <zq-option value="open"><span slot="startIcon" class="zq-component-icon gallery-next"></span>Open</zq-option>
      <zq-option value="note"><span slot="startIcon" class="zq-component-icon gallery-add"></span>Add a note</zq-option>
      <zq-option disabled value="stop">Stop</zq-option>
      <zq-option>---</zq-option>
      <zq-option>Move to
        <zq-menu>
          <zq-option value="hall1">Hall 1</zq-option>
          <zq-option>Hall 2
            <zq-menu><zq-option value="north">North</zq-option><zq-option value="south">South</zq-option></zq-menu>
          </zq-option>
        </zq-menu>
      </zq-option>
    </zq-menu>
  </zq-menu-button>
  <zq-menu-button label="Columns" chroming="borderless">
    <zq-menu slot="menu">
      <zq-menu-select-many value="{{columns}}">
        <zq-option value="name">Name</zq-option>
        <zq-option value="state">State</zq-option>
        <zq-option value="place">Place, with a text that is much longer than the others and has to wrap</zq-option>
      </zq-menu-select-many>
    </zq-menu>
  </zq-menu-button>
  <zq-menu-button label="More" display="icons" chroming="half">
    <span slot="startIcon" class="zq-component-icon gallery-more"></span>
    <zq-menu slot="menu" on-zq-action="[[act]]"><zq-option value="print">Print</zq-option></zq-menu>
  </zq-menu-button>
  <zq-menu-button label="Disabled" disabled></zq-menu-button>
</p>
<p>Last: <zq-bind-text value="[[last]]"></zq-bind-text>; columns: <zq-bind-text value="[[columns().join()]]"></zq-bind-text></p>

<h2>A context menu</h2>
<p>
  <zq-button label="Press the right button, or hold">
    <zq-menu slot="contextMenu" on-zq-action="[[act]]">
      <zq-option value="copy">Copy</zq-option><zq-option value="paste">Paste</zq-option>
    </zq-menu>
  </zq-button>
</p>`;

export default class Menus {
  readonly last = ko.observable('nothing');
  /**
   * A plain observable around an array notifies when it is given a new array. Pushing into the
   * present one in place would leave the text unchanged.
   */
  readonly columns = ko.observable(['name']);

  /**
   * Reads the event's target, not the element that carries the listener, because the listener sits
   * on the menu while the value belongs to the option. Choosing Print thus stores "print".
   */
  readonly act = ({ target }: Event) =>
    this.last(String((target as HTMLElementTagNameMap['zq-option']).value));
}
