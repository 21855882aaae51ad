/*
 * Shows two masonry layouts: a dashboard whose tiles can be added, removed and reordered, and one
 * whose values a timer keeps changing. Both take their tiles from one piece of markup and one
 * function that derives a tile from its id. The layout only reports a move; the class changes the
 * array behind it.
 */
import ko from 'knockout';
import 'zqs/zqbindings';
import 'zqs/zqbutton';
import 'zqs/zqmasonrylayout';
import 'zqs/zqmenu';
import '../../cards.css';

interface Tile {
  id: number;
  name: string;
  size: string;
  value: number;
}

interface Reorder {
  detail: { fromIndex: number; toIndex: number };
}

/**
 * The first argument lands inside a binding, so it must name a field of the class. The second is
 * raw attribute text for the h3, the element that the dashboard uses as its reorder handle.
 */
const makeTiles = (tiles: string, handle = '') => `
  <zq-bind-for-each data="[[${tiles}]]">
    <template data-zq-as="tile">
      <section :class="[['gallery-tile zq-masonrylayout-tile-' + tile.data.size]]">
        <h3 ${handle}><zq-bind-text value="[[tile.data.name]]"></zq-bind-text></h3>
        <p><zq-bind-text value="[[tile.data.value]]"></zq-bind-text></p>
      </section>
    </template>
  </zq-bind-for-each>`;

export const view = `
<h2>A dashboard whose tiles can be dragged, also by the context menu</h2>
<p class="gallery-row">
  <zq-button label="Add" on-zq-action="[[add]]"></zq-button>
  <zq-button label="Remove the first" on-zq-action="[[() => tiles.shift()]]"></zq-button>
</p>
<zq-masonry-layout reorder-handle="h3" on-zq-reorder="[[reorder]]">
  ${makeTiles('tiles', 'tabindex="0"')}
  <zq-menu slot="contextMenu" aria-label="Tile"></zq-menu>
</zq-masonry-layout>

<h2>Changes ten times a second</h2>
<zq-masonry-layout>${makeTiles('live')}</zq-masonry-layout>`;

const NAMES = ['Pieces', 'Oil pressure', 'Temperature', 'Stops', 'Energy', 'Scrap', 'Orders'];
const SIZES = ['2x1', '1x1', '1x2', '1x1', '2x2', '1x1', '1x1'];

/**
 * Everything follows from the id, and both tables wrap round after seven: id 8 gives Oil pressure,
 * 1x1 and 1096 % 1000 = 96.
 */
const makeTile = (id: number): Tile => ({
  id,
  name: NAMES[id % NAMES.length],
  size: SIZES[id % SIZES.length],
  value: (id * 137) % 1000,
});

export default class Masonry {
  readonly tiles = ko.observableArray(Array.from({ length: 12 }, (_, id) => makeTile(id)));
  readonly live = ko.observableArray(Array.from({ length: 7 }, (_, id) => makeTile(id)));
  /**
   * The next free id, as the first twelve tiles use 0 to 11. It never goes down, so an id is not
   * used again after its tile was removed.
   */
  #count = 12;

  constructor() {
    let count = 0;
    setInterval(() => {
      const place = count++ % 7;
      // A new object takes the old one's place, because Knockout reports the splice but would not
      // notice a changed property. Id, name and size stay; the value is the number of ticks so
      // far.
      this.live.splice(place, 1, { ...this.live()[place], value: count });
    }, 100);
  }

  readonly add = () => {
    this.tiles.unshift(makeTile(this.#count++));
  };

  readonly reorder = ({ detail: { fromIndex, toIndex } }: Reorder) => {
    const tiles = [...this.tiles()];
    // The inner splice runs first, so toIndex counts in the list without the moved tile: A, B, C,
    // D with a move from 0 to 2 becomes B, C, A, D. Working on a copy means that subscribers see
    // one change, not two.
    tiles.splice(toIndex, 0, ...tiles.splice(fromIndex, 1));
    this.tiles(tiles);
  };
}
