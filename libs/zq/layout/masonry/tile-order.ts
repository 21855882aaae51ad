/**
 * The order in which the tiles were placed by the page and the user. It is that of the page's nodes, but for tiles that
 * a binding has made: these stay where they are when the user moves them, until the page moves their record.
 */
export class TileOrder {
  #tiles: HTMLElement[] = [];

  get tiles(): readonly HTMLElement[] {
    return this.#tiles;
  }

  indexOf(tile: HTMLElement): number {
    return this.#tiles.indexOf(tile);
  }

  /** @param index among the other tiles; a negative one stands for the end */
  move(tile: HTMLElement, index: number): void {
    const others = this.#tiles.filter((other) => other !== tile);
    others.splice(index < 0 ? others.length : index, 0, tile);
    this.#tiles = others;
  }

  set(tiles: readonly HTMLElement[]): void {
    this.#tiles = [...tiles];
  }

  /**
   * Takes in what the page has changed. New tiles, and those that it has moved, follow the one before them.
   * @param present all tiles, as they stand in the page
   * @param moved among them may also be old ones
   */
  follow(present: HTMLElement[], moved: ReadonlySet<Node>): void {
    const staying = new Set(present);
    const known = new Set(this.#tiles);
    this.#tiles = this.#tiles.filter((tile) => staying.has(tile) && !moved.has(tile));
    for (const [i, tile] of present.entries()) {
      if (known.has(tile) && !moved.has(tile)) continue;
      this.move(tile, i === 0 ? 0 : this.indexOf(present[i - 1]) + 1);
    }
  }
}
