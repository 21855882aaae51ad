/*
 * Shows a list of spare parts grouped by first letter, with an indexer beside it, and a second
 * indexer in a space of limited height. The names are turned into a tree of letters and parts,
 * which feeds the list, while both indexers share one model.
 */
import { ArrayTreeDataProvider } from 'zqs/zqarraytreedataprovider';
import 'zqs/zqbindings';
import { ListViewIndexerModel } from 'zqs/zqindexer';
import { KeySetImpl } from 'zqs/zqkeyset';
import 'zqs/zqlistview';
import '../../navigation.css';

const LIST = `
  <zq-list-view id="parts" aria-label="Spare parts" data="[[parts]]" expanded="[[letters]]" drill-mode="none">
    <template slot="itemTemplate"><zq-bind-text value="[[$current.data.name]]"></zq-bind-text></template>
  </zq-list-view>`;

export const view = `
<h2>Letters beside a list</h2>
<div class="gallery-indexed">
  ${LIST}
  <zq-indexer aria-label="Sections" data="[[sections]]"></zq-indexer>
</div>

<h2>Without room for all</h2>
<div style="height: 14rem">
  <zq-indexer aria-label="Sections, folded" data="[[sections]]"></zq-indexer>
</div>`;

const PARTS = [
  'Axle',
  'Belt',
  'Bearing',
  'Clutch',
  'Cylinder',
  'Drill',
  'Fan',
  'Filter',
  'Gasket',
  'Hose',
  'Motor',
];
const MORE_PARTS = [
  'Nozzle',
  'Piston',
  'Pump',
  'Relay',
  'Rotor',
  'Sensor',
  'Shaft',
  'Spring',
  'Valve',
  '3-way cock',
];

/**
 * Letters come in the order of their first appearance, and names keep their order within a group:
 * Belt stays before Bearing, and the group 3 comes last. Names serve as keys, so they must be
 * unique, not empty and longer than one character, or they would clash with a letter.
 */
function groupByLetter(names: string[]) {
  const letters = [...new Set(names.map(([letter]) => letter))];
  return letters.map((letter) => ({
    id: letter,
    name: letter,
    children: names.filter((name) => name.startsWith(letter)).map((name) => ({ id: name, name })),
  }));
}

export default class Indexer {
  readonly #groups = groupByLetter([...PARTS, ...MORE_PARTS]);
  readonly parts = new ArrayTreeDataProvider(this.#groups, { keyAttributes: 'id' });
  /**
   * Holds the key of every group, so all sections start open.
   */
  readonly letters = new KeySetImpl(this.#groups.map(({ id }) => id));
  /**
   * Must equal the id of the list view in the markup, which happens to be the field name as well.
   */
  readonly sections = new ListViewIndexerModel('parts');
}
