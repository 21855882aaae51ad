/*
 * Shows two tab bars over the same tabs and the same selection, one in a row and one in a column.
 * The bars only report that a tab was closed or dragged; the handlers here change the array, and
 * the provider around it passes the change to both bars.
 */
import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import type { Reordering } from 'zqs/zqlistview';
import 'zqs/zqmenu';
import 'zqs/zqnavigationlist';

const CONTENT = `
  <template slot="itemTemplate" data-zq-as="item">
    <li class="zq-removable"><a href="#"><zq-bind-text value="[[item.data.name]]"></zq-bind-text></a></li>
  </template>`;

export const view = `
<h2>Tabs that can be removed and moved</h2>
<zq-tab-bar aria-label="Open machines" data="[[machines]]" selection="{{machine}}" dnd='{"reorder": {"items": "enabled"}}'
    on-zq-remove="[[remove]]" on-zq-reorder="[[reorder]]">
  ${CONTENT}
  <zq-menu slot="contextMenu" aria-label="Tab">
    <zq-option data-zq-command="zq-tabbar-remove"></zq-option>
  </zq-menu>
</zq-tab-bar>
<p>Selected: <zq-bind-text value="[[machine]]"></zq-bind-text></p>

<h2>At the end of the page</h2>
<zq-tab-bar style="width: 14rem" aria-label="Machines in a column" data="[[machines]]" edge="end" selection="{{machine}}"
    on-zq-remove="[[remove]]">
  ${CONTENT}
</zq-tab-bar>`;

interface Tab {
  id: number;
  name: string;
}

export default class TabBar {
  readonly #tabs = ko.observableArray<Tab>(
    ['Press 1', 'Lathe 2', 'Robot 3', 'Oven 4', 'Mixer 6'].map((name, id) => ({ id, name })),
  );
  readonly machines = new ArrayDataProvider<number, Tab>(this.#tabs, { keyAttributes: 'id' });
  /**
   * The key of the selected tab, at first Lathe 2, as keys are positions in the starting list. It
   * is null once no tab is left.
   */
  readonly machine = ko.observable<number | null>(1);

  readonly remove = ({ detail }: CustomEvent<{ key: number }>) => {
    this.#tabs.remove(({ id }) => id === detail.key);
    // Runs after the removal, so the first tab found is never the one just closed. The ?? matters
    // because 0 is the key of Press 1, and || would turn it into null.
    if (this.machine() === detail.key) this.machine(this.#tabs()[0]?.id ?? null);
  };

  readonly reorder = ({ detail: { items, position, reference } }: CustomEvent<Reordering>) => {
    const getKey = (item: Element) => (item as Element & { key: number }).key;
    const [moved] = this.#tabs().filter(({ id }) => id === getKey(items[0]));
    const others = this.#tabs().filter((tab) => tab !== moved);
    // The place is looked up among the other tabs, so taking the moved one out cannot shift it.
    // Press 1 dropped after Robot 3: the others are 1, 2, 3, 4, the place is 1, the tab goes in at
    // 2, and the order is 1, 2, 0, 3, 4.
    const place = others.findIndex(({ id }) => id === getKey(reference));
    others.splice(position === 'before' ? place : place + 1, 0, moved);
    this.#tabs(others);
  };
}
