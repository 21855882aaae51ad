/*
 * Shows drawers that lie above the page and drawers arranged around content. One boolean
 * observable stands for each drawer and is bound to it in both directions, so buttons open or
 * close a drawer by writing the observable. The handlers are written inline in the view: calling
 * an observable with a value writes it, calling it without one reads it.
 */
import ko from 'knockout';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import 'zqs/zqdrawerlayout';
import 'zqs/zqdrawerpopup';
import 'zqs/zqinputtext';
import { makeMachines } from '../../machines';
import '../../lists.css';

/**
 * The filter drawer is modeless, so its button stays within reach while it is open and therefore
 * toggles. The buttons for the menu and the note just set true. The view has no handler that sets
 * the menu back to false; that value comes through the two-way binding.
 */
export const view = `
<h2>Above the page</h2>
<div class="states">
  <zq-button label="Menu" on-zq-action="[[() => menu(true)]]"></zq-button>
  <zq-button label="Filters" on-zq-action="[[() => filters(!filters())]]"></zq-button>
  <zq-button label="Note" on-zq-action="[[() => note(true)]]"></zq-button>
</div>
<zq-drawer-popup opened="{{menu}}" aria-label="Menu">
  <nav class="gallery-drawer">
    <h2>Halls</h2>
    <zq-bind-for-each data="[[machines]]">
      <template data-zq-as="machine"><a class="gallery-link zq-choosable" href="#"><zq-bind-text value="[[machine.data.name]]"></zq-bind-text></a></template>
    </zq-bind-for-each>
  </nav>
</zq-drawer-popup>
<zq-drawer-popup opened="{{filters}}" edge="end" modality="modeless" aria-label="Filters">
  <div class="gallery-drawer">
    <h2>Filters</h2>
    <zq-input-text label-hint="Machine"></zq-input-text>
    <zq-button label="Done" on-zq-action="[[() => filters(false)]]"></zq-button>
  </div>
</zq-drawer-popup>
<zq-drawer-popup opened="{{note}}" edge="bottom" aria-label="Note">
  <div class="gallery-drawer">
    <h2>Note</h2>
    <zq-text-area label-hint="What happened?"></zq-text-area>
    <zq-button chroming="solid" label="Save" on-zq-action="[[() => note(false)]]"></zq-button>
  </div>
</zq-drawer-popup>

<h2>Around content: beside it in wide windows, above it in others</h2>
<div class="states">
  <zq-button label="Start" on-zq-action="[[() => start(!start())]]"></zq-button>
  <zq-button label="End" on-zq-action="[[() => end(!end())]]"></zq-button>
  <zq-button label="Bottom" on-zq-action="[[() => bottom(!bottom())]]"></zq-button>
</div>
<zq-drawer-layout class="gallery-layout" start-opened="{{start}}" end-opened="{{end}}" bottom-opened="{{bottom}}">
  <div slot="start" class="gallery-drawer"><h3>Machines</h3><zq-button label="Press 4"></zq-button></div>
  <div slot="end" class="gallery-drawer"><h3>Details</h3><zq-button label="More"></zq-button></div>
  <div slot="bottom" class="gallery-drawer"><h3>Messages</h3><p>Nothing new since 6:00.</p></div>
  <p class="gallery-drawer">The plan of the hall, with all its machines.</p>
</zq-drawer-layout>`;

export default class Drawers {
  /**
   * Feeds the links in the menu drawer, which use just the name of each machine.
   */
  readonly machines = makeMachines(6);
  readonly menu = ko.observable(false);
  readonly filters = ko.observable(false);
  readonly note = ko.observable(false);
  /**
   * The one drawer that is open at the beginning; the other five start closed.
   */
  readonly start = ko.observable(true);
  readonly end = ko.observable(false);
  readonly bottom = ko.observable(false);
}
