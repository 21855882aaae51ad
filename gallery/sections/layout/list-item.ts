/*
 * Shows the same list item layout with four fillings, from a bare text to one with a checkbox,
 * icons, several short texts and a button. The class holds a single flag, which puts the word Late
 * into the last item or takes it out.
 */
import ko from 'knockout';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import 'zqs/zqlistitemlayout';
import '../../icons.css';
import '../../lists.css';

/**
 * Content without a slot attribute falls into the default slot, as the main text does here. The
 * other parts are placed by the name of their slot, so renaming or dropping a slot attribute moves
 * that part in among the main text.
 */
export const view = `
  <ul class="gallery-items">
    <li><zq-list-item-layout>Press 4</zq-list-item-layout></li>
    <li>
      <zq-list-item-layout>
        <span slot="leading" class="zq-component-icon gallery-machine"></span>
        Press 4
        <span slot="secondary">Hall 1, line 2</span>
        <span slot="metadata">6:42</span>
      </zq-list-item-layout>
    </li>
    <li>
      <zq-list-item-layout>
        <input slot="selector" type="checkbox" aria-label="Select">
        <span slot="leading" class="zq-component-icon gallery-machine"></span>
        <span slot="overline">Incident 1207</span>
        Oil pressure too low
        <span slot="secondary">Press 4</span>
        <span slot="tertiary">Reported by Olga</span>
        <span slot="quaternary">Urgent</span>
        <span slot="metadata">6:42</span>
        <zq-button slot="action" display="icons" chroming="borderless" label="More">
          <span slot="startIcon" class="zq-component-icon gallery-more"></span>
        </zq-button>
        <span slot="navigation" class="zq-component-icon zq-icon-directional gallery-next"></span>
      </zq-list-item-layout>
    </li>
    <li>
      <zq-list-item-layout>
        A text that is far too long for one line, and goes on in the next and in the one after that
        <zq-bind-if test="[[isLate]]"><b slot="metadata">Late</b></zq-bind-if>
        <span slot="trailing" class="zq-component-icon gallery-machine"></span>
      </zq-list-item-layout>
    </li>
  </ul>
<p><label><input type="checkbox" on-change="[[() => isLate(!isLate())]]"> The last one is late</label></p>`;

export default class ListItem {
  /**
   * The checkbox turns this over without reading its own tick. The two agree because both begin as
   * off; a start with true would set them against each other.
   */
  readonly isLate = ko.observable(false);
}
