/*
 * Fills three lists from providers that wait before each answer and can fail instead. Rows and
 * cards have a provider each but ask the same #isDown flag, which the checkbox sets; the provider
 * of the third list always fails. The flag is read again for each answer, so the checkbox also
 * affects providers made earlier. Reading again means putting new providers into the observables
 * that the lists are bound to.
 */
import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import type { FetchListIterable, FetchListParameters } from 'zqs/zqdataprovider';
import 'zqs/zqlistview';
import { type Machine, makeMachines } from '../../machines';
import '../../lists.css';

const makeList = (label: string, data: string, display = 'list') => `
  <figure>
    <figcaption>${label}</figcaption>
    <zq-list-view class="gallery-list" aria-label="${label}" data="[[${data}]]" display="${display}"
        scroll-policy-options.fetch-size="15" style="height: 20rem">
      <template slot="itemTemplate" data-zq-as="item">
        <zq-bind-text value="[[item.data.name]]"></zq-bind-text>
      </template>
    </zq-list-view>
  </figure>`;

export const view = `
<h2>Slow and failing data</h2>
<p class="gallery-row">
  <label><input type="checkbox" on-change="[[toggle]]"> The server is down</label>
  <zq-button label="Read again" on-zq-action="[[restart]]"></zq-button>
</p>
<div class="states">
  ${makeList('Rows', 'rows')}
  ${makeList('Cards', 'cards', 'card')}
  ${makeList('Never there', 'missing')}
</div>`;

/** Milliseconds that each answer takes. */
const DELAY = 1200;

/** Answers late, or not at all. */
class SlowProvider extends ArrayDataProvider<unknown, Machine> {
  constructor(private readonly isDown: () => boolean) {
    super(makeMachines(100), { keyAttributes: 'id' });
  }

  override fetchFirst(parameters: FetchListParameters<Machine>): FetchListIterable<unknown, Machine> {
    // One iterator is taken per fetchFirst call and shared by whatever loops over the result, so a
    // second loop goes on where the first stopped.
    const iterator = super.fetchFirst(parameters)[Symbol.asyncIterator]();
    const next = async () => {
      // The wait comes before the check, so an answer under way fails if the server goes down
      // within those 1200 ms.
      await new Promise((resolve) => setTimeout(resolve, DELAY));
      if (this.isDown()) throw new Error('The server is down');
      return iterator.next();
    };
    return { [Symbol.asyncIterator]: () => ({ next }) };
  }
}

export default class SlowData {
  readonly #isDown = ko.observable(false);
  readonly rows = ko.observable(this.#makeProvider());
  readonly cards = ko.observable(this.#makeProvider());
  readonly missing = new SlowProvider(() => true);

  readonly toggle = ({ target }: Event) => this.#isDown((target as HTMLInputElement).checked);

  readonly restart = () => {
    this.rows(this.#makeProvider());
    this.cards(this.#makeProvider());
  };

  #makeProvider(): SlowProvider {
    return new SlowProvider(() => this.#isDown());
  }
}
