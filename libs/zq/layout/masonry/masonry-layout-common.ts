import { addTransition } from 'zqs/zqanimation';
import { _getTileSpan, packTiles, type TileCell } from './tile-packing';

/** Steps of a change, each of which begins when the animations that the one before has started are over. */
export type CycleStep = () => Promise<unknown>[];

/** An attribute, since the page may bind a tile's classes. */
const PLACED_ATTR = 'data-zq-placed';

/** What a tile's inline style says of its place. */
const PLACE_PROPERTIES = ['top', 'inset-inline-start', 'width', 'height'];

/** Runs the steps of one change after the other. */
export class LayoutCycle {
  #isHasty = false;

  constructor(private readonly steps: CycleStep[]) {}

  start(): void {
    this.#next();
  }

  /** Does at once all that is left. Animations that end later change nothing any more. */
  finish(): void {
    this.#isHasty = true;
    while (this.steps.length > 0) this.steps.shift()?.();
  }

  #next(): void {
    const step = this.steps.shift();
    if (!step) return;
    const animations = step();
    const goOn = () => !this.#isHasty && this.#next();
    if (animations.length === 0) goOn();
    else Promise.allSettled(animations).then(goOn);
  }
}

/** Packs the tiles of an element into a grid of equal cells. It knows neither events nor options. */
export class MasonryLayoutCommon {
  #cells = new Map<HTMLElement, TileCell>();
  #cellSize?: { w: number; h: number };
  readonly #sizeDiv = document.createElement('div');

  constructor(private readonly root: HTMLElement) {
    this.#sizeDiv.className = 'zq-masonrylayout-cell';
    root.append(this.#sizeDiv);
  }

  /** The size of a cell in pixels, once there was a layout. */
  getCellSize(): { w: number; h: number } | undefined {
    return this.#cellSize;
  }

  /** The tile that covers a cell. */
  findTile({ column, row }: TileCell): HTMLElement | undefined {
    for (const [tile, cell] of this.#cells) {
      const { colSpan, rowSpan } = _getTileSpan(tile);
      const isBeside = column < cell.column || column >= cell.column + colSpan;
      if (!isBeside && row >= cell.row && row < cell.row + rowSpan) return tile;
    }
    return undefined;
  }

  /**
   * Gives each tile its place and size.
   * @returns the moves of those that had another one
   */
  layOut(tiles: readonly HTMLElement[], isAnimated: boolean): Promise<unknown>[] {
    const width = this.root.clientWidth;
    // The tiles keep their places while nobody sees them.
    if (width === 0) return [];
    const columnCount = Math.max(1, Math.floor(width / this.#sizeDiv.offsetWidth));
    // Columns share what is left of the width.
    const size = { w: width / columnCount, h: this.#sizeDiv.offsetHeight };
    const spans = tiles.map(_getTileSpan);
    const { cells, rowCount } = packTiles(spans, columnCount);
    const moves: Promise<unknown>[] = [];
    for (const [i, tile] of tiles.entries()) {
      const place = [
        cells[i].row * size.h,
        cells[i].column * size.w,
        Math.min(spans[i].colSpan, columnCount) * size.w,
        spans[i].rowSpan * size.h,
      ].map((pixels) => `${Math.round(pixels * 100) / 100}px`);
      if (PLACE_PROPERTIES.every((property, p) => tile.style.getPropertyValue(property) === place[p]))
        continue;
      if (isAnimated && tile.hasAttribute(PLACED_ATTR)) {
        moves.push(addTransition(tile, { transitionProperties: PLACE_PROPERTIES }));
      }
      for (const [p, property] of PLACE_PROPERTIES.entries()) tile.style.setProperty(property, place[p]);
      tile.setAttribute(PLACED_ATTR, '');
    }
    this.#cells = new Map(tiles.map((tile, i) => [tile, cells[i]]));
    this.#cellSize = size;
    this.root.style.height = `${rowCount * size.h}px`;
    return moves;
  }

  /** Gives a tile back as the page has made it. */
  release(tile: HTMLElement): void {
    tile.removeAttribute(PLACED_ATTR);
    for (const property of PLACE_PROPERTIES) tile.style.removeProperty(property);
  }

  destroy(): void {
    for (const tile of this.#cells.keys()) this.release(tile);
    this.#sizeDiv.remove();
    this.root.style.removeProperty('height');
  }
}
