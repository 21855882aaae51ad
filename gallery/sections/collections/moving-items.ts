/*
 * Lets items be moved by dragging or by menu commands, in a flat list and in a tree of halls. The
 * views only report a move; the handlers here carry it out on the observable arrays, and the
 * providers over those arrays pass the result on. The list and the cards share one array, and the
 * grouped list and the tree share another set of machines, so a move in one view applies to its
 * partner as well.
 */
import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqbindings';
import { KeySetImpl } from 'zqs/zqkeyset';
import 'zqs/zqlistview';
import type { Reordering } from 'zqs/zqlistview';
import 'zqs/zqlistviewdnd';
import 'zqs/zqmenu';
import 'zqs/zqtreeview';
import { type Machine, makeMachines } from '../../machines';
import '../../lists.css';

const template = `
  <template slot="itemTemplate" data-zq-as="item">
    <zq-bind-text value="[[item.data.name]]"></zq-bind-text>
  </template>`;

export const view = `
<h2>Moving items</h2>
<p>Drag items, or use the context menu and Ctrl with X, C and V.</p>
<div class="states">
  <figure>
    <figcaption>Rows: several at once when they are selected</figcaption>
    <zq-list-view class="gallery-list" aria-label="Order of work" data="[[rows]]" selection-mode="multiple"
        dnd="[[dnd]]" on-zq-reorder="[[moveRows]]">
      ${template}
      <zq-menu slot="contextMenu" aria-label="Machine">
        <zq-option data-zq-command="zq-listview-cut"></zq-option>
        <zq-option data-zq-command="zq-listview-paste-before"></zq-option>
        <zq-option data-zq-command="zq-listview-paste-after"></zq-option>
      </zq-menu>
    </zq-list-view>
  </figure>
  <figure>
    <figcaption>Groups: a drop on the middle of a header goes into it</figcaption>
    <zq-list-view class="gallery-list" aria-label="Machines by hall" data="[[tree]]" expanded="{{open}}"
        dnd="[[dnd]]" on-zq-reorder="[[moveInTree]]">
      ${template}
    </zq-list-view>
  </figure>
  <figure>
    <figcaption>A tree</figcaption>
    <zq-tree-view class="gallery-list" aria-label="Machines by hall, as a tree" data="[[tree]]"
        expanded="{{openInTree}}" dnd="[[dnd]]" on-zq-reorder="[[moveInTree]]">
      ${template}
      <zq-menu slot="contextMenu" aria-label="Machine">
        <zq-option data-zq-command="zq-listview-cut"></zq-option>
        <zq-option data-zq-command="zq-listview-paste-before"></zq-option>
        <zq-option data-zq-command="zq-listview-paste-after"></zq-option>
      </zq-menu>
    </zq-tree-view>
  </figure>
</div>
<zq-list-view class="gallery-list" aria-label="Order of work, as cards" data="[[rows]]" display="card"
    dnd="[[dnd]]" on-zq-reorder="[[moveRows]]">
  ${template}
</zq-list-view>`;

type Level = ko.ObservableArray<object>;

/**
 * The event hands over elements, and the row behind each is known only by the key on it.
 */
const getKey = (item: Element) => (item as Element & { key: unknown }).key;

export default class MovingItems {
  readonly dnd = { reorder: { items: 'enabled' } };
  readonly #machines = ko.observableArray<Machine>(makeMachines(8));
  readonly rows = new ArrayDataProvider(this.#machines, { keyAttributes: 'id' });
  /**
   * Each hall takes its own three out of nine, the second those at 3 to 5. The children are
   * observable arrays, so machines can be moved in and out without rebuilding the hall.
   */
  readonly #halls = ['Hall 1', 'Hall 2', 'Yard'].map((name, i) => ({
    id: name,
    name,
    children: ko.observableArray<object>(makeMachines(9).slice(3 * i, 3 * i + 3)),
  }));
  readonly tree = new ArrayTreeDataProvider(ko.observableArray<object>(this.#halls), { keyAttributes: 'id' });
  readonly open = ko.observable(new KeySetImpl(['Hall 1', 'Hall 2']));
  readonly openInTree = ko.observable(new KeySetImpl(['Hall 1', 'Hall 2']));

  readonly moveRows = ({ detail: { items, position, reference } }: CustomEvent<Reordering>) => {
    const keys = items.map(getKey);
    // A dropped item cannot serve as its own landmark, because it is missing from the list in
    // which the place is sought.
    if (keys.includes(getKey(reference))) return;
    const isMoved = ({ id }: Machine) => keys.includes(id);
    const others = this.#machines().filter((machine) => !isMoved(machine));
    // Counted after the moved rows are taken out. With A to E, moving B and D after E leaves A, C,
    // E, and place 3 gives A, C, E, B, D. The moved rows keep their order in the list, whatever
    // the order of the items.
    const place = others.findIndex(({ id }) => id === getKey(reference)) + (position === 'after' ? 1 : 0);
    this.#machines(others.toSpliced(place, 0, ...this.#machines().filter(isMoved)));
  };

  /** Halls stay where they are. */
  readonly moveInTree = ({ detail: { items, position, reference } }: CustomEvent<Reordering>) => {
    // Only the first item is moved. The search covers machines alone, so a dragged hall yields
    // nothing and the next check ends the move.
    const [machine, target] = [items[0], reference].map((item) => this.#find(getKey(item)));
    const hall = this.#halls.find(({ id }) => id === getKey(reference));
    if (!machine || machine.row === target?.row || (!target && !hall)) return;
    // Removal comes before the position is read. Moving A after B in A, B, C leaves B, C, so B
    // stands at 0 and A goes in at 1.
    machine.level.remove(machine.row);
    // A drop on a hall appends to its machines, whatever the position says.
    if (hall) hall.children.push(machine.row);
    else if (target) {
      const place = target.level.indexOf(target.row) + (position === 'after' ? 1 : 0);
      target.level.splice(place, 0, machine.row);
    }
  };

  /**
   * Returns the row along with the array that holds it, so the caller can remove it there or
   * insert next to it.
   */
  #find(key: unknown): { level: Level; row: object } | undefined {
    for (const { children: level } of this.#halls) {
      const row = level().find((each) => (each as Machine).id === key);
      if (row) return { level, row };
    }
    return undefined;
  }
}
