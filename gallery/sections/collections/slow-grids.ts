/*
 * Puts a slow, a failing and an empty provider behind three grids. The checkbox sets #isDown,
 * which the slow provider asks through a callback at each fetch; the failing one has a callback
 * fixed to true, so neither the checkbox nor a restart changes it. A restart puts a new slow
 * provider into the observable that the grid is bound to.
 */
import ko from 'knockout';
import { ArrayDataProvider } from 'zqs/zqarraydataprovider';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import 'zqs/zqdatagrid';
import type { FetchByOffsetParameters } from 'zqs/zqdataprovider';
import { type Machine, makeMachines } from '../../machines';
import '../../lists.css';

const makeGrid = (label: string, data: string) => `
  <figure>
    <figcaption>${label}</figcaption>
    <zq-data-grid class="gallery-list" data="[[${data}]]" scroll-policy="scroll" aria-label="${label}"
        style="height: 16rem"></zq-data-grid>
  </figure>`;

export const view = `
<h2>Empty, slow and failing data</h2>
<p class="gallery-row">
  <label><input type="checkbox" on-change="[[toggle]]"> The server is down</label>
  <zq-button label="Read again" on-zq-action="[[restart]]"></zq-button>
</p>
<div class="states">
  ${makeGrid('Slow', 'slow')}
  ${makeGrid('Never there', 'missing')}
  ${makeGrid('Empty', 'empty')}
</div>`;

/** Milliseconds that each answer takes. */
const DELAY = 1200;

/** Answers late, or not at all. */
class SlowProvider extends ArrayDataProvider<unknown, Machine> {
  constructor(private readonly isDown: () => boolean) {
    super(makeMachines(2000), { keyAttributes: 'id' });
  }

  override async fetchByOffset(parameters: FetchByOffsetParameters<Machine>) {
    // Being async, the method turns the throw below into a rejected promise. The flag is read
    // after the wait, so unticking the box in time lets a pending fetch go on.
    await new Promise((resolve) => setTimeout(resolve, DELAY));
    if (this.isDown()) throw new Error('The server is down');
    return super.fetchByOffset(parameters);
  }
}

export default class SlowGrids {
  readonly #isDown = ko.observable(false);
  readonly slow = ko.observable(new SlowProvider(() => this.#isDown()));
  readonly missing = new SlowProvider(() => true);
  readonly empty = new ArrayDataProvider<unknown, Machine>([], { keyAttributes: 'id' });

  readonly toggle = ({ target }: Event) => this.#isDown((target as HTMLInputElement).checked);
  readonly restart = () => this.slow(new SlowProvider(() => this.#isDown()));
}
