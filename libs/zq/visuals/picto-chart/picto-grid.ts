import { clamp } from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
import { isItemHidden } from 'zqs/zqlumo-items';
import { type Cell, CellMap, findNextAvailableCell } from './picto-cells';
import { getPictoId, type PictoChartOptions, type PictoItem } from './picto-options';

/** More shapes could not be told apart, and would keep the page from doing anything else. */
const MAX_SHAPES = 10_000;
const MAX_SPAN = 50;

/** One shape of an item, with its cell. */
export interface PlacedShape extends Cell {
  /** How much of it is drawn: 1 for all. */
  part: number;
}

/** An item with the places of its shapes. */
export interface PlacedItem {
  item: PictoItem;
  id: unknown;
  colSpan: number;
  rowSpan: number;
  shapes: PlacedShape[];
}

/** How the items are laid out. Widths and heights are in pixels. */
export interface LayoutInfo {
  items: PlacedItem[] | null;
  colCount: number;
  colWidth: number;
  rowCount: number;
  rowHeight: number;
}

/** An item before it has a place. */
interface CountedItem extends Omit<PlacedItem, 'shapes'> {
  parts: number[];
}

function toSpan(span?: number | null): number {
  return clamp(Math.floor(span ?? 1) || 1, 1, MAX_SPAN);
}

/** How much is drawn of each shape that a count stands for. */
function toParts(count: number, maxShapes: number): number[] {
  // Sums of fractions miss a whole number by their last digits.
  const exact = clamp(Math.round(count * 1e6) / 1e6 || 0, 0, maxShapes);
  return Array.from({ length: Math.ceil(exact) }, (_, i) => Math.min(exact - i, 1));
}

function countItems(options: PictoChartOptions): CountedItem[] {
  let free = MAX_SHAPES;
  const counted = (options.items ?? []).flatMap((item, i) => {
    const id = getPictoId(item, i);
    const parts = isItemHidden(item, id, options) ? [] : toParts(item.count ?? 1, free);
    free -= parts.length;
    const spans = { colSpan: toSpan(item.columnSpan), rowSpan: toSpan(item.rowSpan) };
    return parts.length > 0 ? [{ item, id, ...spans, parts }] : [];
  });
  if (free === 0)
    Logger.warn(`A picto chart draws only its first ${MAX_SHAPES} shapes. Let each stand for more.`);
  return counted;
}

/** Places all shapes in a grid; nothing where that is too small. */
function fill(items: readonly CountedItem[], colCount: number, rowCount: number, isVertical: boolean) {
  const cellMap = new CellMap();
  const placed: PlacedItem[] = [];
  for (const { parts, ...item } of items) {
    const shapes: PlacedShape[] = [];
    for (const part of parts) {
      const { colSpan, rowSpan } = item;
      const cell = findNextAvailableCell(cellMap, colSpan, rowSpan, colCount, rowCount, isVertical);
      if (!cell) return null;
      shapes.push({ ...cell, part });
    }
    placed.push({ ...item, shapes });
  }
  return placed;
}

/** Decides how many columns and rows there are and how large, by what is given of the room and in the options. */
class GridSize {
  readonly #area: number;
  readonly #widest: number;
  readonly #highest: number;
  /** A cell is a square where only one of its sides is known. */
  readonly #colWidth?: number | null;
  readonly #rowHeight?: number | null;

  constructor(
    private readonly options: PictoChartOptions,
    private readonly width: number,
    private readonly height: number,
    items: readonly CountedItem[],
  ) {
    const areas = items.map(({ colSpan, rowSpan, parts }) => colSpan * rowSpan * parts.length);
    this.#area = areas.reduce((sum, area) => sum + area, 0);
    this.#widest = Math.max(...items.map(({ colSpan }) => colSpan));
    this.#highest = Math.max(...items.map(({ rowSpan }) => rowSpan));
    this.#colWidth = options.columnWidth || options.rowHeight;
    this.#rowHeight = options.rowHeight || options.columnWidth;
  }

  /** The fewest columns and rows that may do. Spans can leave gaps, so that one side has to grow. */
  getCounts(): { colCount: number; rowCount: number; growsDown: boolean } {
    const { columnCount, rowCount } = this.options;
    const { width, height } = this;
    const isFixedDown = Boolean(rowCount) || (!columnCount && !width && height > 0);
    if (isFixedDown && !columnCount) {
      const rows = Math.max(rowCount || this.#countIn(height, this.#rowHeight), this.#highest);
      return { colCount: this.#countFor(rows, this.#widest), rowCount: rows, growsDown: false };
    }
    const cols = Math.max(columnCount || this.#chooseColumns(), this.#widest);
    return {
      colCount: cols,
      rowCount: Math.max(this.#countFor(cols, this.#highest), rowCount ?? 0),
      growsDown: true,
    };
  }

  /** The size of the cells, which fill the room where both of its sides are given. */
  getCellSize(colCount: number, rowCount: number): { colWidth: number; rowHeight: number } {
    const { width, height, options } = this;
    const largest = width && height ? Number.POSITIVE_INFINITY : options._defaultSize;
    const size = Math.min(largest, width ? width / colCount : largest, height ? height / rowCount : largest);
    return { colWidth: this.#colWidth || size, rowHeight: this.#rowHeight || size };
  }

  #chooseColumns(): number {
    const { width, height } = this;
    if (!width) return Math.ceil(Math.sqrt(this.#area));
    if (!height || this.#colWidth) return this.#countIn(width, this.#colWidth);
    return this.#findLargestCells();
  }

  /** The number of columns with which the cells come out largest. */
  #findLargestCells(): number {
    let best = { cols: 1, size: 0 };
    for (let cols = this.#widest; cols <= Math.max(this.#area, this.#widest); cols++) {
      const size = Math.min(this.width / cols, this.height / this.#countFor(cols, this.#highest));
      if (size > best.size) best = { cols, size };
    }
    return best.cols;
  }

  #countIn(room: number, cellSize?: number | null): number {
    return clamp(Math.floor(room / (cellSize || this.options._defaultSize)), 1, this.#area);
  }

  #countFor(otherCount: number, atLeast: number): number {
    return Math.max(Math.ceil(this.#area / otherCount), atLeast);
  }
}

/** Lays out the items for a room. A side of 0 is still open. */
export function getInfo(options: PictoChartOptions, width: number, height: number): LayoutInfo {
  const counted = countItems(options);
  if (counted.length === 0) return { items: null, colCount: 0, colWidth: 0, rowCount: 0, rowHeight: 0 };
  const size = new GridSize(options, width, height, counted);
  const { growsDown, ...counts } = size.getCounts();
  let { colCount, rowCount } = counts;
  let items = fill(counted, colCount, rowCount, options.layout === 'vertical');
  while (!items) {
    if (growsDown) rowCount += 1;
    else colCount += 1;
    items = fill(counted, colCount, rowCount, options.layout === 'vertical');
  }
  return { items, colCount, rowCount, ...size.getCellSize(colCount, rowCount) };
}
