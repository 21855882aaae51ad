import { Obj } from '../scene/obj';

/** Numbers by column and row, 0 until they are written. */
class Grid {
  readonly #columns: (Float64Array | undefined)[] = [];

  /** @param height the rows of a new column; it grows when need be */
  constructor(private readonly height: number) {}

  get(column: number, row: number): number {
    return this.#columns[column]?.[row] ?? 0;
  }

  set(column: number, row: number, value: number): void {
    let cells = this.#columns[column];
    if (!cells || row >= cells.length) {
      const grown = new Float64Array(Math.max(this.height, row * 2));
      if (cells) grown.set(cells);
      cells = this.#columns[column] = grown;
    }
    cells[row] = value;
  }
}

/**
 * Knows which pixels are covered, so that what nobody would see needn't be drawn. Maps of larger cells over one of
 * single pixels answer for whole blocks at once: `new PixelMap(10, new PixelMap())`. What lies left of the drawing or
 * above it counts as covered.
 */
export class PixelMap extends Obj<[scale?: number, innerMap?: PixelMap | null]> {
  /** Pixels from the top that a map has room for from the start. */
  static readonly _INITIAL_SIZE = 1000;

  /** The side of a cell in pixels. */
  declare private scale: number;
  /** How much covers a cell. */
  declare private capacity: number;
  declare private grid: Grid;
  declare private innerMap: PixelMap | null;
  declare private outerMap: PixelMap | null;

  override Init(scale = 1, innerMap: PixelMap | null = null): void {
    super.Init();
    this.scale = scale;
    this.capacity = scale * scale;
    this.grid = new Grid(Math.ceil(PixelMap._INITIAL_SIZE / scale));
    this.innerMap = innerMap;
    this.outerMap = null;
    if (innerMap) innerMap.outerMap = this;
  }

  /** Whether every pixel of a rectangle is covered; both corners belong to it. */
  isObscured(x1: number, y1: number, x2: number, y2: number): boolean {
    return this.#everyOpenCell(x1, y1, x2, y2, (left, top, right, bottom) =>
      Boolean(this.innerMap?.isObscured(left, top, right, bottom)),
    );
  }

  /**
   * Covers each pixel of a rectangle a little more.
   * @param alpha 1 covers a pixel at once
   */
  obscure(x1: number, y1: number, x2: number, y2: number, alpha: number): void {
    this.#everyOpenCell(x1, y1, x2, y2, (left, top, right, bottom) => {
      if (this.innerMap) this.innerMap.obscure(left, top, right, bottom, alpha);
      else this._increment(left, top, alpha);
      return true;
    });
  }

  _increment(x: number, y: number, amount: number): void {
    const [column, row] = [this._adjustForScale(x), this._adjustForScale(y)];
    const covered = this.grid.get(column, row) + amount;
    this.grid.set(column, row, covered);
    if (covered >= this.capacity) this.outerMap?._increment(x, y, this.capacity);
  }

  _adjustForScale(pixel: number): number {
    return Math.floor(pixel / this.scale);
  }

  /** Asks about the part of the rectangle in each cell that isn't covered yet, until an answer is no. */
  #everyOpenCell(
    x1: number,
    y1: number,
    x2: number,
    y2: number,
    test: (left: number, top: number, right: number, bottom: number) => boolean,
  ): boolean {
    const { scale, capacity, grid } = this;
    const [firstColumn, lastColumn] = [Math.max(this._adjustForScale(x1), 0), this._adjustForScale(x2)];
    const [firstRow, lastRow] = [Math.max(this._adjustForScale(y1), 0), this._adjustForScale(y2)];
    for (let column = firstColumn; column <= lastColumn; column++) {
      const left = Math.max(x1, column * scale);
      const right = Math.min(x2, (column + 1) * scale - 1);
      for (let row = firstRow; row <= lastRow; row++) {
        if (grid.get(column, row) >= capacity) continue;
        const [top, bottom] = [Math.max(y1, row * scale), Math.min(y2, (row + 1) * scale - 1)];
        if (!test(left, top, right, bottom)) return false;
      }
    }
    return true;
  }
}
