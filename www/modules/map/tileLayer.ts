import { type Coords, type DoneCallback, GridLayer } from 'leaflet';
import App from '../../app';
import config from '../../config';

/** The ground of the map, in square images of the server. */
export class ServerTileLayer extends GridLayer {
  #hasGaps = false;

  constructor() {
    super();
    this.on('tileerror', () => {
      this.#hasGaps = true;
    });
  }

  /** Loads again what could not be loaded. */
  fillGaps(): void {
    if (this.#hasGaps) this.redraw();
    this.#hasGaps = false;
  }

  protected override createTile(coords: Coords, done: DoneCallback): HTMLElement {
    const tile = document.createElement('img');
    tile.alt = '';
    const load = () => this.#load(tile, coords);
    // On a bad line, the second try often succeeds.
    load()
      .catch(load)
      .then(
        () => done(undefined, tile),
        (error: Error) => done(error, tile),
      );
    return tile;
  }

  async #load(tile: HTMLImageElement, { x, y, z }: Coords): Promise<void> {
    const address = URL.createObjectURL(await App.images.load(`${config.IMAGES_URL}/tiles/${z}/${x}/${y}`));
    try {
      tile.src = address;
      await tile.decode();
    } finally {
      URL.revokeObjectURL(address);
    }
  }
}
