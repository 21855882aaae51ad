/*
 * Puts a list with fields and buttons in its items under constant change. Every tick counts up one
 * of the first 30 rows, then inserts, removes or moves one in turn. The Count button uses the same
 * counting method as the timer.
 */
import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import 'zqs/zqinputtext';
import { KeySetImpl } from 'zqs/zqkeyset';
import 'zqs/zqlistview';
import { makeMachines } from '../../machines';
import '../../lists.css';

export const view = `
<h2>Rows that come, change and go ten times a second</h2>
<zq-list-view class="gallery-list" aria-label="Machines" data="[[data]]" selection-mode="multiple" selected="{{selected}}">
  <template slot="itemTemplate" data-zq-as="item">
    <div class="gallery-row">
      <b><zq-bind-text value="[[item.data.name]]"></zq-bind-text></b>
      <zq-bind-text value="[[item.data.count]]"></zq-bind-text>
      <zq-input-text label-hint="Note" placeholder="Note"></zq-input-text>
      <zq-button label="Count" on-zq-action="[[() => count(item.key)]]"></zq-button>
    </div>
  </template>
</zq-list-view>`;

const PAUSE = 100;

export default class LiveRows {
  readonly #rows = ko.observableArray(makeMachines(2000).map((machine) => ({ ...machine, count: 0 })));
  readonly data = new ArrayDataProvider(this.#rows, { keyAttributes: 'id' });
  readonly selected = ko.observable(new KeySetImpl([]));
  #changes = 0;

  constructor() {
    const timer = setInterval(() => this.#change(), PAUSE);
    addEventListener('pagehide', () => clearInterval(timer));
  }

  readonly count = (key: unknown) => {
    // Looks the row up by key, since its position may have changed since it was drawn. The key has
    // to belong to a present row.
    const place = this.#rows().findIndex(({ id }) => id === key);
    const row = this.#rows()[place];
    this.#rows.splice(place, 1, { ...row, count: row.count + 1 });
  };

  /** Changes some of the first rows, which people see, moves them, and lets others come and go among them. */
  #change(): void {
    const place = Math.floor(Math.random() * 30);
    const row = this.#rows()[place];
    this.count(row.id);
    this.#changes++;
    if (this.#changes % 3 === 0) {
      const rows = [...this.#rows()];
      // The inner splice runs first, so a row at 4 ends up at 7. Working on a copy makes this one
      // notification instead of two.
      rows.splice(place + 3, 0, ...rows.splice(place, 1));
      this.#rows(rows);
    } else if (this.#changes % 3 === 1) {
      // Negative and taken from the running count, so no two inserted rows share an id.
      const id = -this.#changes;
      this.#rows.splice(place, 0, { ...row, id, name: `New machine ${this.#changes}`, count: 0 });
    } else {
      // Follows each insertion by one tick, which brings the list back to its former length.
      const gone = this.#rows().find(({ id }) => id < 0);
      if (gone) this.#rows.remove(gone);
    }
  }
}
