import { addTransition } from 'zqs/zqanimation';
import { _getTileSpan, packTiles, type TileCell } from './tile-packing';

/** Steps of a change, each of which begins when the animations that the one before has started are over. */
export type CycleStep = () => Promise<unknown>[];

/** An attribute, since the page may bind a tile's classes. */
const PLACED_ATTR = 'data-zq-placed';

/** What a tile's inline style says of its place. */
const PLACE_PROPERTIES = ['top', 'inset-inline-start', 'width', 'height'];

/** Whether a tile takes cells. One that a style sheet only makes invisible, as until it comes in, does. */
function isShown(tile: HTMLElement): boolean {
  return tile.style.visibility !== 'hidden' && getComputedStyle(tile).display !== 'none';
}

/** In the order of reading. */
function compareCells(cell1: TileCell, cell2: TileCell): number {
  return cell1.row - cell2.row || cell1.column - cell2.column;
}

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

  /** The padding of the layout in pixels. The cells lie inside it. */
  getPadding(): { top: number; bottom: number; start: number; end: number } {
    const style = getComputedStyle(this.root);
    const [top, bottom] = [style.paddingTop, style.paddingBottom].map(Number.parseFloat);
    const [start, end] = [style.paddingInlineStart, style.paddingInlineEnd].map(Number.parseFloat);
    return { top, bottom, start, end };
  }

  /**
   * Whether the page has shown or hidden a tile since the last layout, or has written its style anew, its place
   * included. One that nobody sees is laid out later anyway.
   */
  isOutdated(tile: HTMLElement): boolean {
    const isPlaced = this.#cells.has(tile);
    const hasLostPlace = isPlaced && tile.style.top === '';
    return this.root.clientWidth > 0 && (hasLostPlace || isShown(tile) !== isPlaced);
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

  /** Of all tiles but one, the last that begins before a cell. */
  findTileBefore(cell: TileCell, tile: HTMLElement): HTMLElement | undefined {
    return [...this.#cells]
      .filter(([other, start]) => other !== tile && compareCells(start, cell) < 0)
      .toSorted(([, start1], [, start2]) => compareCells(start1, start2))
      .at(-1)?.[0];
  }

  /**
   * Gives each tile that shows its place and size.
   * @returns the moves of those that had another one
   */
  layOut(allTiles: readonly HTMLElement[], isAnimated: boolean): Promise<unknown>[] {
    const { root } = this;
    // The tiles keep their places while nobody sees them.
    if (root.clientWidth === 0) return [];
    const padding = this.getPadding();
    const width = root.clientWidth - padding.start - padding.end;
    const isFrameIncluded = getComputedStyle(root).boxSizing === 'border-box';
    const frame = isFrameIncluded ? padding.top + padding.bottom + root.offsetHeight - root.clientHeight : 0;
    const tiles = allTiles.filter(isShown);
    const columnCount = Math.max(1, Math.floor(width / this.#sizeDiv.offsetWidth));
    // Columns share what is left of the width.
    const size = { w: width / columnCount, h: this.#sizeDiv.offsetHeight };
    const spans = tiles.map(_getTileSpan);
    const { cells, rowCount } = packTiles(spans, columnCount);
    const moves: Promise<unknown>[] = [];
    for (const [i, tile] of tiles.entries()) {
      const place = [
        padding.top + cells[i].row * size.h,
        padding.start + cells[i].column * size.w,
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
    // A hidden tile comes back at once where it belongs then.
    for (const tile of allTiles) if (!this.#cells.has(tile)) this.release(tile);
    this.#cellSize = size;
    root.style.height = `${rowCount * size.h + frame}px`;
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
