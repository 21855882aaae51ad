import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import { KeySetImpl } from 'zqs/zqkeyset';
import 'zqs/zqlistview';
import { makeMachines } from '../../machines';
import '../../lists.css';

export const view = `
<h2>Rows and cards</h2>
<div class="states">
  <figure>
    <figcaption>One can be selected</figcaption>
    <zq-list-view class="gallery-list" aria-label="Machines" data="[[machines]]" selection-mode="single"
        selected="{{selected}}" scroll-policy-options.fetch-size="15">
      <template slot="itemTemplate" data-zq-as="item">
        <b><zq-bind-text value="[[item.data.name]]"></zq-bind-text></b>
        <p class="gallery-note"><zq-bind-text value="[[item.data.place]]"></zq-bind-text></p>
      </template>
    </zq-list-view>
  </figure>
  <figure>
    <figcaption>Several can be selected, without lines</figcaption>
    <zq-list-view class="gallery-list" aria-label="Machines" data="[[machines]]" selection-mode="multiple"
        selected="{{marked}}" gridlines.item="hidden">
      <template slot="itemTemplate" data-zq-as="item">
        <zq-bind-text value="[[item.data.name]]"></zq-bind-text>
      </template>
    </zq-list-view>
  </figure>
  <figure>
    <figcaption>Controls inside: F2 goes into an item</figcaption>
    <zq-list-view class="gallery-list" aria-label="Machines" data="[[machines]]">
      <template slot="itemTemplate" data-zq-as="item">
        <zq-bind-text value="[[item.data.name]]"></zq-bind-text>
        <button type="button">Start</button>
        <button type="button">Stop</button>
      </template>
    </zq-list-view>
  </figure>
</div>
<zq-list-view class="gallery-list" aria-label="Machines" data="[[machines]]" display="card" selection-mode="single">
  <template slot="itemTemplate" data-zq-as="item">
    <b><zq-bind-text value="[[item.data.name]]"></zq-bind-text></b>
    <p class="gallery-note"><zq-bind-text value="[[item.data.place]]"></zq-bind-text></p>
  </template>
</zq-list-view>`;

export default class List {
  readonly machines = new ArrayDataProvider(makeMachines(200), { keyAttributes: 'id' });
  readonly selected = ko.observable(new KeySetImpl([2]));
  readonly marked = ko.observable(new KeySetImpl([1, 3, 4]));
}
