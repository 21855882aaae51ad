/*
 * Shows paging controls as page numbers, as dots and as a way to load more, over one set of 123
 * machines. A list and its control must be given the same view, since that is what links them.
 */
import 'zqs/zqarraydataprovider';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import 'zqs/zqlistview';
import 'zqs/zqpagingcontrol';
import { PagingDataProviderView } from 'zqs/zqpagingdataproviderview';
import { makeMachines } from '../../machines';

export const view = `
<h2>Pages</h2>
<zq-list-view aria-label="Machines" data="[[pages]]" style="height: 16rem">
  <template slot="itemTemplate"><zq-bind-text value="[[$current.data.name]]"></zq-bind-text></template>
</zq-list-view>
<zq-paging-control id="machines" data="[[pages]]" page-size="5"></zq-paging-control>

<h2>Dots</h2>
<zq-paging-control id="dots" data="[[dots]]" page-size="20" page-options='{"type": "dots"}'></zq-paging-control>

<h2>More and more</h2>
<zq-list-view aria-label="Machines" data="[[more]]" style="height: 16rem">
  <template slot="itemTemplate"><zq-bind-text value="[[$current.data.name]]"></zq-bind-text></template>
</zq-list-view>
<zq-paging-control id="more" data="[[more]]" mode="loadMore" page-size="5"></zq-paging-control>`;

export default class Paging {
  readonly #machines = new ArrayDataProvider(makeMachines(123), { keyAttributes: 'id' });
  /**
   * Each field is a view of its own, so turning a page here leaves the dots and the growing list
   * where they are. Five to a page make 25 pages, the last with 3 machines; the dots, with 20 to a
   * page, make 7.
   */
  readonly pages = new PagingDataProviderView(this.#machines);
  readonly dots = new PagingDataProviderView(this.#machines);
  readonly more = new PagingDataProviderView(this.#machines);
}
