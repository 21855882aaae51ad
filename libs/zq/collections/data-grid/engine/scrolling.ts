import { clamp, KeyUtils } from 'zqs/zqcore-base';
import type { GridAxis, GridIndexes, GridKeys } from 'zqs/zqgriddatasource';
import { Logger } from 'zqs/zqlogger';
import { getWantedPosition, type ItemNames } from 'zqs/zqscrollposition';
import { services } from 'zqs/zqservices';
import type { GridScrollPosition } from '../element/grid-options';
import type { LumoDataGrid } from './data-grid-engine';
import type { Spans } from './loading';
import { ScrollSpace } from './scroll-space';

/** Milliseconds after which the user has come to rest. */
const REST_TIME = 100;

const NAMES: ItemNames<GridScrollPosition> = {
  x: [['columnKey'], ['columnIndex']],
  y: [['rowKey'], ['rowIndex']],
};

interface Place {
  x: number;
  y: number;
}

/** Where the grid is scrolled to. Places are pixels from the start edge and the top of all cells. */
export class GridScrolling {
  readonly space = new ScrollSpace();
  place: Place = { x: 0, y: 0 };
  #restTimer?: ReturnType<typeof setTimeout>;
  /** Whether the browser still has to go to the place, since it can't scroll what is hidden. */
  #isDue = false;
  /** What the page knows of the place. */
  #reported?: GridScrollPosition;
  /** Whether the page has said where to go since the user has scrolled. */
  #isOverruled = false;

  constructor(private readonly grid: LumoDataGrid) {}

  /** Follows the browser, whoever has made it scroll. */
  follow(): void {
    const { databody, headerWay } = this.grid.frame;
    if (this.#isDue || databody.clientHeight === 0) {
      this.restore();
      return;
    }
    const { shift } = this.space;
    // From right to left, browsers count down from 0.
    const x = Math.max(Math.abs(databody.scrollLeft) - headerWay, 0);
    const place = { x, y: this.space.follow(databody.scrollTop) };
    if (shift !== this.space.shift) this.grid.placeRows();
    if (place.x === this.place.x && place.y === this.place.y) return;
    this.place = place;
    this.#isOverruled = false;
    clearTimeout(this.#restTimer);
    this.#restTimer = setTimeout(() => this.#rest(), REST_TIME);
    this.grid.loading.follow();
  }

  getVisible(): Spans {
    const { sizes, frame } = this.grid;
    const { width, height } = frame.viewport;
    const { x, y } = this.place;
    const getSpan = (axis: GridAxis, start: number, length: number) => ({
      start: sizes[axis].getIndexAt(start),
      end: sizes[axis].getIndexAt(start + Math.max(length - 1, 0)) + 1,
    });
    return { row: getSpan('row', y, height), column: getSpan('column', x, width) };
  }

  /** The row and column at a point of the window, or next to it. */
  getIndexesAt({ clientX, clientY }: Pick<MouseEvent, 'clientX' | 'clientY'>): GridIndexes {
    const { sizes, frame, moves } = this.grid;
    const isRightToLeft = this.grid.isRightToLeft();
    const box = frame.getViewBox(isRightToLeft);
    const x = clamp(isRightToLeft ? box.right - clientX : clientX - box.left, 0, box.width - 1);
    const y = clamp(clientY - box.top, 0, box.height - 1);
    return moves.limit({
      row: sizes.row.getIndexAt(this.place.y + y),
      column: sizes.column.getIndexAt(this.place.x + x),
    }).indexes;
  }

  /** Goes as far as the content reaches. A hidden grid is there when it is shown. */
  scrollTo(wanted: Partial<Place>): void {
    const { frame } = this.grid;
    const { databody, viewport } = frame;
    const size = this.grid.getContentSize();
    const x = clamp(wanted.x ?? this.place.x, 0, size.width - viewport.width);
    const y = clamp(wanted.y ?? this.place.y, 0, size.height - viewport.height);
    if (databody.clientHeight === 0) {
      this.place = { x, y };
      this.restore();
      return;
    }
    this.#isDue = false;
    const { shift } = this.space;
    databody.scrollTop = this.space.lead(y);
    this.#leadAcross(x);
    if (shift !== this.space.shift) this.grid.placeRows();
    this.follow();
  }

  /** Moves on with the rows when some before them have come, gone or changed their size. */
  keepPlace(change: number): void {
    if (change !== 0) this.scrollTo({ y: this.place.y + change });
  }

  /**
   * Shows a row and a column, with as little movement as possible.
   * @param extents how many of them, from these on
   */
  reveal({ row, column }: Partial<GridIndexes>, extents: GridIndexes = { row: 1, column: 1 }): void {
    const { sizes, frame } = this.grid;
    const find = (axis: GridAxis, index: number | undefined, place: number, length: number) => {
      if (index === undefined || index < 0) return undefined;
      const start = sizes[axis].getStart(index);
      const end = sizes[axis].getStart(index + extents[axis]);
      if (start < place) return start;
      // Of what is larger than the room, the start counts.
      return end > place + length ? Math.min(end - length, start) : undefined;
    };
    const { width, height } = frame.viewport;
    const x = find('column', column, this.place.x, width);
    const y = find('row', row, this.place.y, height);
    if (x !== undefined || y !== undefined) this.scrollTo({ x, y });
    if (column !== undefined && column >= 0) this.#uncover(column);
  }

  /** Brings back the headers beside the rows, where they have made way for the first column. */
  revealRowHeaders(): void {
    if (this.place.x === 0) this.grid.frame.databody.scrollLeft = 0;
  }

  /** Has the headers make way as far as they hide the end of a column. */
  #uncover(column: number): void {
    const { frame, sizes } = this.grid;
    const rest = frame.getRestOfHeaderWay();
    const hidden = sizes.column.getStart(column + 1) - this.place.x - (frame.viewport.width - rest);
    if (rest > 0 && hidden > 0) this.#scrollAcross(frame.headerWay - rest + Math.min(hidden, rest));
  }

  /** The first columns can be seen with all of the headers beside them, or with those that stay. */
  #leadAcross(x: number): void {
    const { databody, headerWay } = this.grid.frame;
    this.#scrollAcross(x > 0 ? x + headerWay : Math.min(Math.abs(databody.scrollLeft), headerWay));
  }

  #scrollAcross(offset: number): void {
    this.grid.frame.databody.scrollLeft = this.grid.isRightToLeft() ? -offset : offset;
  }

  /** The row and column to begin with, by what the page wants. */
  async findStart(): Promise<GridIndexes> {
    const { rowIndex, columnIndex, x = 0, y = 0 } = this.#getWanted();
    const found = await this.#findKeys();
    const { sizes } = this.grid;
    return {
      row: found.row ?? rowIndex ?? sizes.row.getIndexAt(y),
      column: found.column ?? columnIndex ?? sizes.column.getIndexAt(x),
    };
  }

  /** Goes where the page wants. Where not everything is reachable yet, as far as that is. */
  async goToWanted(): Promise<void> {
    const wanted = this.#getWanted();
    const found = await this.#findKeys();
    const { sizes } = this.grid;
    const find = (axis: GridAxis, index: number | undefined, offset = 0) =>
      index === undefined ? undefined : sizes[axis].getStart(index) + offset;
    this.scrollTo({
      x: find('column', found.column ?? wanted.columnIndex, wanted.offsetX) ?? wanted.x,
      y: find('row', found.row ?? wanted.rowIndex, wanted.offsetY) ?? wanted.y,
    });
  }

  /**
   * Puts the browser back to where the grid was: it forgets that for elements that move in the page, and doesn't know
   * how much of the headers makes way.
   */
  restore(): void {
    const { databody } = this.grid.frame;
    const wasDue = this.#isDue;
    this.#isDue = databody.clientHeight === 0;
    if (this.#isDue) {
      // It may be shown before anybody sees that its size has changed.
      if (!wasDue) requestAnimationFrame(() => this.#isDue && this.restore());
      return;
    }
    const { x, y } = this.place;
    databody.scrollTop = this.space.lead(y);
    this.#leadAcross(x);
    if (wasDue) this.grid.loading.follow();
  }

  /** Tells the page where the grid is. */
  report(): void {
    clearTimeout(this.#restTimer);
    this.#restTimer = undefined;
    const { grid } = this;
    const { x, y } = this.place;
    const { row, column } = this.getVisible();
    const [firstRow, firstColumn] = [grid.cells.getRow(row.start), grid.cells.getColumn(column.start)];
    const position: GridScrollPosition = {
      x,
      y,
      ...(firstRow && {
        rowIndex: row.start,
        rowKey: firstRow.key,
        offsetY: y - grid.sizes.row.getStart(row.start),
      }),
      ...(firstColumn && {
        columnIndex: column.start,
        columnKey: firstColumn.key,
        offsetX: x - grid.sizes.column.getStart(column.start),
      }),
    };
    this.#reported = position;
    if (!KeyUtils.equals(position, grid.options.scrollPosition)) grid.setOption('scrollPosition', position);
  }

  /** What the page wants counts more than where the user has just scrolled to. */
  overrule(): void {
    this.#isOverruled = true;
  }

  /** Who leaves before coming to rest is to come back to the same place. */
  stop(): void {
    if (this.#restTimer !== undefined && !this.#isOverruled) this.report();
    clearTimeout(this.#restTimer);
    this.#restTimer = undefined;
  }

  #rest(): void {
    const { grid } = this;
    const { scrollPosition } = grid.options;
    // What the page wants by now counts more than where the user has come to, also when bindings are still to tell it.
    services.deliverBindingUpdates?.();
    if (this.#restTimer === undefined) return;
    // Keys of rows that are still on their way would be missing.
    if (grid.loading.isBusy() || grid.options.scrollPosition !== scrollPosition) {
      this.#restTimer = setTimeout(() => this.#rest(), REST_TIME);
      return;
    }
    const { place } = this;
    // The browser may have scrolled on without having told yet.
    this.follow();
    if (place !== this.place) return;
    const { x, y } = place;
    if (this.space.isShortened) {
      grid.frame.databody.scrollTop = this.space.lead(y, true);
      grid.placeRows();
    } else grid.placeFeatures();
    this.report();
    grid.fireEvent('scroll', null, { scrollX: x, scrollY: y });
  }

  #getWanted(): GridScrollPosition {
    return getWantedPosition(this.grid.options.scrollPosition ?? {}, this.#reported, NAMES);
  }

  /** Where the row and column stand that the page has named by their keys. */
  async #findKeys(): Promise<Partial<GridIndexes>> {
    const { rowKey, columnKey } = this.#getWanted();
    if (rowKey == null && columnKey == null) return {};
    const { row, column } = await findIndexes(this.grid, { row: rowKey ?? null, column: columnKey ?? null });
    return { ...(row >= 0 && { row }), ...(column >= 0 && { column }) };
  }
}

/** Asks the data where keys are. -1 stands for what isn't there, also when the data can't tell. */
export async function findIndexes(grid: LumoDataGrid, keys: GridKeys): Promise<GridIndexes> {
  const row = grid.cells.findRow(keys.row);
  const column = grid.cells.findColumn(keys.column);
  const isKnown = (keys.row == null || row) && (keys.column == null || column);
  if (isKnown) return { row: row?.index ?? -1, column: column?.index ?? -1 };
  try {
    const found = await grid.source?.indexes(keys);
    return { row: found?.row ?? -1, column: found?.column ?? -1 };
  } catch (error) {
    Logger.warn('A data grid could not find a row or column by its key: %o', error);
    return { row: -1, column: -1 };
  }
}

/** Asks the data for the keys of places. Null stands for what isn't there, also when the data can't tell. */
export async function findKeys(grid: LumoDataGrid, indexes: Partial<GridIndexes>): Promise<GridKeys> {
  const { row = -1, column = -1 } = indexes;
  const [ownRow, ownColumn] = [grid.cells.getRow(row), grid.cells.getColumn(column)];
  if ((row < 0 || ownRow) && (column < 0 || ownColumn)) {
    return { row: ownRow?.key ?? null, column: ownColumn?.key ?? null };
  }
  try {
    const found = await grid.source?.keys({ row, column });
    return {
      row: row < 0 ? null : (found?.row ?? null),
      column: column < 0 ? null : (found?.column ?? null),
    };
  } catch (error) {
    Logger.warn('A data grid could not find the keys of a place: %o', error);
    return { row: null, column: null };
  }
}
