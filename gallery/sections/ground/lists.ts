/*
 * Shows a list that follows an observable array through a data provider, while two buttons add and
 * remove records.
 */
import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import 'zqs/zqbutton';

export const view = `
<h2>Rows of a data provider</h2>
<p class="gallery-row">
  <zq-button label="Add a machine" on-zq-action="[[add]]"></zq-button>
  <zq-button label="Remove the first" on-zq-action="[[remove]]"></zq-button>
</p>
<ul>
  <zq-bind-for-each data="[[machines]]">
    <template data-zq-as="row">
      <li><zq-bind-text value="[[row.data.name]]"></zq-bind-text></li>
    </template>
  </zq-bind-for-each>
</ul>`;

export default class Lists {
  readonly records = ko.observableArray([
    { id: 1, name: 'Press 1' },
    { id: 2, name: 'Lathe 7' },
  ]);
  /**
   * Has to stay below records, since fields are initialised in order.
   */
  readonly machines = new ArrayDataProvider(this.records, { keyAttributes: 'id' });
  /**
   * Counts up and never back, so keys stay unique. After one removal and one addition the length
   * is 2 again, but the new record gets 3.
   */
  #lastId = 2;

  readonly add = () => {
    this.#lastId += 1;
    this.records.push({ id: this.#lastId, name: `Robot ${this.#lastId}` });
  };
  readonly remove = () => this.records.shift();
}
