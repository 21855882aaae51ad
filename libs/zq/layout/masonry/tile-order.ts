import ko from 'knockout';
import ZqMap from 'zqs/zqmap';

/** What tells a tile from others also when the page has made it anew: the key of its record, or its id. */
function getKey(tile: HTMLElement): unknown {
  const [row, rowAround] = [tile, tile.parentElement as Element].map((node) => ko.contextFor(node)?.$current);
  return (row === rowAround ? undefined : row?.key) ?? (tile.id || undefined);
}

/**
 * The order in which the tiles were placed by the page and the user. It is that of the page's nodes, but for tiles that
 * a binding has made: these stay where they are when the user moves them, until the page moves their record.
 */
export class TileOrder {
  #tiles: HTMLElement[] = [];
  /** The tiles as they stand in the page, with what tells them apart. */
  #present = new Map<HTMLElement, unknown>();
  /** What the page has made in place of tiles whose records it has replaced. */
  readonly #heirs = new WeakMap<HTMLElement, HTMLElement>();

  get tiles(): readonly HTMLElement[] {
    return this.#tiles;
  }

  indexOf(tile: HTMLElement): number {
    return this.#tiles.indexOf(tile);
  }

  /** The element that a tile has now. Nothing for one that is gone. */
  findPresent(tile: HTMLElement | undefined): HTMLElement | undefined {
    let present = tile;
    while (present && this.indexOf(present) < 0) present = this.#heirs.get(present);
    return present;
  }

  /** @param index among the other tiles; a negative one stands for the end */
  move(tile: HTMLElement, index: number): void {
    const others = this.#tiles.filter((other) => other !== tile);
    others.splice(index < 0 ? others.length : index, 0, tile);
    this.#tiles = others;
  }

  /** @param previous another tile; without one the first place is meant */
  moveBehind(tile: HTMLElement, previous: HTMLElement | undefined): void {
    const others = this.#tiles.filter((other) => other !== tile);
    this.move(tile, previous ? others.indexOf(previous) + 1 : 0);
  }

  /** @param next another tile */
  moveBefore(tile: HTMLElement, next: HTMLElement): void {
    const others = this.#tiles.filter((other) => other !== tile);
    this.move(tile, others.indexOf(next));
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
    this.#noteHeirs(present);
    const staying = new Set(present);
    const known = new Set(this.#tiles);
    this.#tiles = this.#tiles.filter((tile) => staying.has(tile) && !moved.has(tile));
    for (const [i, tile] of present.entries()) {
      if (known.has(tile) && !moved.has(tile)) continue;
      this.move(tile, i === 0 ? 0 : this.indexOf(present[i - 1]) + 1);
    }
  }

  /** A tile without a key is known by its place, as long as there are as many as before. */
  #noteHeirs(present: HTMLElement[]): void {
    const known = new Set(this.#tiles);
    const before = [...this.#present].filter(([tile]) => known.has(tile));
    this.#present = new Map(present.map((tile) => [tile, getKey(tile)]));
    const byKey = new ZqMap([...this.#present].map(([tile, key]) => [key, tile]));
    for (const [i, [old, key]] of before.entries()) {
      if (this.#present.has(old)) continue;
      const inPlace = before.length === present.length ? present[i] : undefined;
      const heir = key === undefined ? inPlace : byKey.get(key);
      if (heir && !known.has(heir)) this.#heirs.set(old, heir);
    }
  }
}
