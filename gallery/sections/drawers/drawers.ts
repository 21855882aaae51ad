import ko from 'knockout';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import 'zqs/zqdrawerlayout';
import 'zqs/zqdrawerpopup';
import 'zqs/zqinputtext';
import '../../lists.css';

export const view = `
<h2>Above the page</h2>
<div class="states">
  <zq-button label="Menu" on-zq-action="[[() => menu(true)]]"></zq-button>
  <zq-button label="Filters" on-zq-action="[[() => filters(true)]]"></zq-button>
  <zq-button label="Note" on-zq-action="[[() => note(true)]]"></zq-button>
</div>
<zq-drawer-popup opened="{{menu}}" aria-label="Menu"><div class="gallery-drawer">
  <h2>Menu</h2><p><a href="#machines">Machines</a></p><p><a href="#orders">Orders</a></p></div></zq-drawer-popup>
<zq-drawer-popup opened="{{filters}}" edge="end" modality="modeless" aria-label="Filters"><div class="gallery-drawer">
  <h2>Filters</h2><zq-input-text label-hint="Machine"></zq-input-text></div></zq-drawer-popup>
<zq-drawer-popup opened="{{note}}" edge="bottom" aria-label="Note"><div class="gallery-drawer">
  <h2>Note</h2><zq-text-area label-hint="What happened?"></zq-text-area></div></zq-drawer-popup>

<h2>Around content: beside it in wide windows, above it in others</h2>
<div class="states">
  <zq-button label="Start" on-zq-action="[[() => start(!start())]]"></zq-button>
  <zq-button label="End" on-zq-action="[[() => end(!end())]]"></zq-button>
  <zq-button label="Bottom" on-zq-action="[[() => bottom(!bottom())]]"></zq-button>
</div>
<zq-drawer-layout class="gallery-layout" start-opened="{{start}}" end-opened="{{end}}" bottom-opened="{{bottom}}">
  <div slot="start" class="gallery-drawer">Machines <button>Press 4</button></div>
  <div slot="end" class="gallery-drawer">Details <button>More</button></div>
  <div slot="bottom" class="gallery-drawer">Messages <button>Read</button></div>
  <p class="gallery-drawer">The plan of the hall, with all its machines.</p>
</zq-drawer-layout>`;

export default class Drawers {
  readonly menu = ko.observable(false);
  readonly filters = ko.observable(false);
  readonly note = ko.observable(false);
  readonly start = ko.observable(true);
  readonly end = ko.observable(false);
  readonly bottom = ko.observable(false);
}
