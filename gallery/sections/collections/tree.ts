/*
 * Shows tree views with different selection modes and states of data. Four of them read the one
 * plant provider, but those that bind expanded or selected keys have separate observables, so
 * opening a part in one leaves the others as they are. The slow tree loses answers by a counter.
 * The live tree has one fixed root whose children are the observable #parts, which the
 * constructor's timer edits.
 */
import ko from 'knockout';
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqbindings';
import { KeySetImpl } from 'zqs/zqkeyset';
import 'zqs/zqtreeview';
import { makePlant, type PlantPart } from '../../plant';
import { slowDown } from '../../slow-data';
import '../../icons.css';
import '../../lists.css';

/**
 * The kind of a part becomes a class name: 'line' gets the class gallery-line, so a new kind needs
 * a matching style to show an icon.
 */
const TEMPLATE = `
  <template slot="itemTemplate" data-zq-as="item">
    <span :class="[['zq-component-icon zq-treeview-item-icon gallery-' + item.data.kind]]"></span>
    <zq-bind-text value="[[item.data.name]]"></zq-bind-text>
  </template>`;

const makeTree = (label: string, attributes: string) => `
  <figure>
    <figcaption>${label}</figcaption>
    <zq-tree-view class="gallery-list" aria-label="${label}" ${attributes}>${TEMPLATE}</zq-tree-view>
  </figure>`;

export const view = `
<h2>The plant, in 2,000 parts</h2>
<div class="states">
  ${makeTree('Nothing can be selected', 'data="[[plant]]"')}
  ${makeTree('One part', 'data="[[plant]]" selection-mode="single" expanded="{{open}}" selected="{{one}}"')}
  ${makeTree('Several parts', 'data="[[plant]]" selection-mode="multiple" expanded="{{openToo}}" selected="{{several}}"')}
  ${makeTree('Sensors, also by what they are in', 'data="[[plant]]" selection-mode="leafOnly" expanded="{{openLeaves}}" selected="{{sensors}}"')}
</div>

<h2>Other states</h2>
<div class="states">
  <figure>
    <figcaption>Markup of the page</figcaption>
    <zq-tree-view class="gallery-list" aria-label="Shifts" selection-mode="single">
      <ul>
        <li id="weekday">Weekdays<ul><li id="early">Early shift</li><li id="late">Late shift</li></ul></li>
        <li id="weekend">Weekend<ul><li id="night">Night shift</li></ul></li>
        <li id="holiday">Holidays</li>
      </ul>
    </zq-tree-view>
  </figure>
  ${makeTree('Slow, and every third answer is lost', 'data="[[slow]]" expanded="{{openSlow}}" selection-mode="single"')}
  ${makeTree('Changes ten times a second', 'data="[[live]]" expanded="{{openLive}}" selection-mode="multiple"')}
  ${makeTree('Nothing to show', 'data="[[nothing]]"')}
</div>`;

type Plant = ArrayTreeDataProvider<unknown, PlantPart>;

function toProvider(parts: PlantPart[]): Plant {
  return new ArrayTreeDataProvider(parts, { keyAttributes: 'id' });
}

export default class Tree {
  readonly plant = toProvider(makePlant([4, 5, 10, 9]));
  readonly open = ko.observable(new KeySetImpl(['1', '1.2', '1.2.3']));
  readonly openToo = ko.observable(new KeySetImpl(['1', '1.1']));
  readonly openLeaves = ko.observable(new KeySetImpl(['1', '1.1', '1.1.1']));
  readonly one = ko.observable(new KeySetImpl(['1.2']));
  readonly several = ko.observable(new KeySetImpl(['1', '1.1', '1.1.1', '1.1.3', '1.1.5', '1.1.6']));
  readonly sensors = ko.observable(new KeySetImpl(['1.1.1.1', '1.1.1.2']));
  /**
   * The callback returns true on calls 3, 6, 9 and so on. It reads #answerCount, which is
   * initialised further down, so it must not run before that.
   */
  readonly slow = slowDown(toProvider(makePlant([2, 2, 2, 2])), () => ++this.#answerCount % 3 === 0);
  readonly openSlow = ko.observable(new KeySetImpl([]));
  readonly openLive = ko.observable(new KeySetImpl(['line']));
  readonly nothing = new ArrayTreeDataProvider([]);
  #answerCount = 0;
  readonly #parts = ko.observableArray<PlantPart>([]);
  /**
   * The root holds the observable array itself and not its contents, so that later changes to
   * #parts can reach the tree; #parts must be initialised first.
   */
  readonly live = new ArrayTreeDataProvider(
    [{ id: 'line', name: 'Line', kind: 'line', children: this.#parts }],
    { keyAttributes: 'id' },
  );

  constructor() {
    let count = 0;
    setInterval(() => {
      count++;
      const machine = {
        id: `${count % 12}`,
        name: `Machine ${count % 12}, ${count} pieces`,
        kind: 'machine',
      };
      const place = this.#parts().findIndex(({ id }) => id === machine.id);
      // Counts 1 to 12 add a machine each. Later, 13 replaces '1', 16 removes '4', and 28 brings
      // '4' back at the end of the list. As 12 is itself divisible by four, only '0', '4' and '8'
      // come and go; the others are replaced under the same id.
      if (place < 0) this.#parts.push(machine);
      else if (count % 4 === 0) this.#parts.splice(place, 1);
      else this.#parts.splice(place, 1, machine);
    }, 100);
  }
}
