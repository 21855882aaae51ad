import { KeyUtils } from 'zqs/zqcore-base';
import type { GridAxis, GridIndexes } from 'zqs/zqdatasource-common';
import type { GridOptions, SelectionRange } from '../element/grid-options';
import type { LumoDataGrid } from '../engine/data-grid-engine';
import type { AxisMove, GridFeature } from '../engine/grid-feature';
import { type GridCell, type GridHeader, type GridItem, getDirection } from '../engine/grid-items';
import { findIndexes, findKeys } from '../engine/scrolling';
import { covers } from '../engine/spans';
import { SelectionMarks } from './selection-marks';
import {
  areSame,
  covers as coversAll,
  cut,
  follow,
  followPlace,
  isInside,
  type Rectangle,
  span,
  toRange,
  toRectangle,
} from './selection-ranges';

const ALL: [number, number] = [0, Number.POSITIVE_INFINITY];

/** How a new range comes to the others. */
type Way = 'replace' | 'add' | 'extend';

/** Lets users select cells or rows. */
export class GridSelection implements GridFeature {
  ranges: SelectionRange[] = [];
  /** Whether new ranges come to the others without Ctrl, as users of a touch screen need it. */
  isDiscontiguous = false;
  readonly marks: SelectionMarks;
  /** Where the last range begins, and where users drag or lead its other end. */
  #anchor: GridIndexes | null = null;
  frontier: GridIndexes | null = null;
  /** Whole rows or columns that users go on selecting. */
  #axis: GridAxis | null = null;
  /** Counts the changes, so that keys which come late don't bring an old selection back. */
  #change = 0;
  #mayBeWrong = false;
  /** What was selected before some rows moved. */
  #unmoved: SelectionRange[] | null = null;
  #isUnreported = false;

  constructor(private readonly grid: LumoDataGrid) {
    this.marks = new SelectionMarks(grid, this);
  }

  // Modes

  isRowMode(): boolean {
    return (this.grid.options.selectionMode?.row ?? 'none') !== 'none';
  }

  isEnabled(): boolean {
    return this.isRowMode() || (this.grid.options.selectionMode?.cell ?? 'none') !== 'none';
  }

  isMultiple(): boolean {
    const { row, cell } = this.grid.options.selectionMode ?? {};
    return row === 'multiple' || cell === 'multiple';
  }

  /** Whether a click on the header selects something. */
  canSelectBy({ axis }: Pick<GridHeader, 'axis'>): boolean {
    if (this.isRowMode()) return getDirection(axis) === 'row';
    return this.isEnabled() && this.isMultiple();
  }

  // Questions

  getRectangles(): Rectangle[] {
    return this.ranges.map(toRectangle);
  }

  isSelected({ row, column }: GridCell): boolean {
    return this.getRectangles().some((each) => isInside(each, { row: row.index, column: column.index }));
  }

  /** The rows or columns that are selected as a whole, if the one at the index is among them. */
  getWholeSpan(axis: GridAxis, index: number): [number, number] | undefined {
    const [along, across] = axis === 'row' ? (['rows', 'columns'] as const) : (['columns', 'rows'] as const);
    const range = this.getRectangles().find(
      (each) =>
        each[across][0] === 0 &&
        !Number.isFinite(each[across][1]) &&
        index >= each[along][0] &&
        index <= each[along][1],
    );
    return range && [range[along][0], Math.min(range[along][1], this.grid.moves.getLast(axis))];
  }

  // What users do

  /** Takes in a press on a cell, header or label. */
  press(item: GridItem, event: MouseEvent): void {
    if (!this.isEnabled()) return;
    const [isAdding, isExtending] = [event.ctrlKey || event.metaKey, event.shiftKey && this.isMultiple()];
    const wanted = this.#getRectangle(item);
    if (!wanted) return;
    const isSelected = this.getRectangles().some((each) => coversAll(each, wanted));
    // The context menu is for what is selected already.
    if (event.button !== 0 && isSelected) return;
    const place = { row: wanted.rows[0], column: wanted.columns[0] };
    this.#axis = item.type === 'header' ? getDirection(item.axis) : null;
    if (isExtending && this.#anchor) {
      this.extendTo(place, event);
      return;
    }
    this.#anchor = this.frontier = place;
    const isToggling = event.button === 0 && this.isMultiple() && (isAdding || this.isDiscontiguous);
    if (isToggling && isSelected) this.remove(wanted, event);
    else this.select(wanted, isToggling ? 'add' : 'replace', event);
  }

  /** Selects all from where users have begun to another place. */
  extendTo(place: GridIndexes, event: Event, way: Way = 'extend'): void {
    this.frontier = place;
    // Who has come by Tab, or whose selection has gone, begins at the active cell.
    this.#anchor ??= this.grid.active.spot;
    const rectangle = span(this.#anchor, place);
    if (this.#axis === 'column') rectangle.rows = ALL;
    if (this.#axis === 'row' || this.isRowMode()) rectangle.columns = ALL;
    this.select(rectangle, way, event);
  }

  /** Selects all that is behind a header. */
  selectHeader(header: GridHeader, event: Event): void {
    const wanted = this.#getRectangle(header);
    if (wanted) this.select(wanted, 'replace', event);
  }

  /** Holds the corner across from the one that users are about to drag. */
  holdCorner({ rows, columns }: Rectangle, isFirst: boolean): void {
    const [isWholeRow, isWholeColumn] = [!Number.isFinite(columns[1]), !Number.isFinite(rows[1])];
    this.#axis = isWholeRow ? 'row' : isWholeColumn ? 'column' : null;
    const corner = isFirst ? 1 : 0;
    const hold = (side: [number, number]) => (Number.isFinite(side[corner]) ? side[corner] : 0);
    this.#anchor = { row: hold(rows), column: hold(columns) };
  }

  /** The same along headers, whatever was selected before. */
  extendHeaders({ axis, index }: Pick<GridHeader, 'axis' | 'index'>, to: number, event: Event): void {
    const along = getDirection(axis);
    const isNew = this.#axis !== along;
    this.#axis = along;
    if (isNew) this.#anchor = { row: 0, column: 0, [along]: index };
    this.extendTo({ row: 0, column: 0, [along]: to }, event, isNew ? 'replace' : 'extend');
  }

  /** Selects the cell that the keyboard has come to. */
  selectActive({ indexes }: { indexes: GridIndexes }, event: Event): void {
    this.#axis = null;
    this.#anchor = this.frontier = indexes;
    if (!this.isEnabled() || this.isDiscontiguous) return;
    this.select(span(indexes, indexes), 'replace', event);
  }

  /** Selects or releases a whole row or column, or the rows and columns of a cell. */
  toggle(item: GridItem, event: Event): void {
    const wanted = this.isEnabled() && this.#getRectangle(item);
    if (!wanted) return;
    this.#anchor = this.frontier = { row: wanted.rows[0], column: wanted.columns[0] };
    if (this.getRectangles().some((each) => coversAll(each, wanted))) this.remove(wanted, event);
    else this.select(wanted, this.isDiscontiguous ? 'add' : 'replace', event);
  }

  /** Selects the whole rows or columns that the selection touches. */
  selectWhole(axis: GridAxis, event: Event): void {
    const last = this.getRectangles().at(-1);
    const { spot } = this.grid.active;
    const { rows, columns } = last ?? span(spot, spot);
    if (!this.isMultiple() || (this.isRowMode() && axis === 'column')) return;
    this.select(axis === 'row' ? { rows, columns: ALL } : { rows: ALL, columns }, 'extend', event);
  }

  selectAll(event: Event): boolean {
    if (!this.isMultiple()) return false;
    this.#axis = null;
    this.select({ rows: ALL, columns: ALL }, 'replace', event);
    return true;
  }

  clear(event: Event | null): void {
    this.#anchor = this.frontier = null;
    this.#set([], event);
  }

  select(rectangle: Rectangle, way: Way, event: Event): void {
    const range = toRange(this.#widen(rectangle), this.isRowMode());
    const others = way === 'replace' ? [] : way === 'extend' ? this.ranges.slice(0, -1) : this.ranges;
    this.#set([...others, range], event);
  }

  remove(rectangle: Rectangle, event: Event): void {
    const isRowMode = this.isRowMode();
    const left = this.ranges.flatMap((range) => {
      const pieces = cut(toRectangle(range), rectangle);
      return pieces.length === 1 && coversAll(pieces[0], toRectangle(range))
        ? range
        : pieces.map((piece) => toRange(piece, isRowMode));
    });
    this.#set(left, event);
  }

  // What the grid tells

  dress(item: GridItem): void {
    this.marks.show(item);
  }

  leave(item: GridItem): void {
    this.marks.forget(item);
  }

  place(): void {
    this.marks.place();
  }

  followOptions(options: Partial<GridOptions>): void {
    if ('selectionMode' in options) {
      this.#showMode();
      this.clear(null);
    }
    if (!('selection' in options)) return;
    const ranges = this.isEnabled() ? (options.selection ?? []) : [];
    if (ranges === this.ranges) return;
    this.#change++;
    this.ranges = ranges;
    this.#show();
  }

  followMove({ axis, operation, index, isMove }: AxisMove): void {
    const isOwn = ({ rows: [first, last] }: Rectangle) => index >= first && index <= last;
    if (isMove && !this.#unmoved && this.getRectangles().some(isOwn)) this.#unmoved = this.ranges;
    // Users may be in the middle of selecting.
    const move = (place: GridIndexes | null, other: GridIndexes | null) =>
      place && followPlace(place, axis, operation, index, other !== null && place[axis] > other[axis]);
    [this.#anchor, this.frontier] = [move(this.#anchor, this.frontier), move(this.frontier, this.#anchor)];
    const ranges = follow(this.ranges, axis, operation, index);
    if (KeyUtils.equals(ranges, this.ranges)) return;
    this.#change++;
    this.ranges = ranges;
    this.#isUnreported = true;
  }

  followReorder(): void {
    this.#mayBeWrong = this.ranges.length > 0;
  }

  reset(): void {
    this.followReorder();
  }

  settle(isFirst: boolean): void {
    this.#showMode();
    if (isFirst && this.ranges.length === 0) this.followOptions({ selection: this.grid.options.selection });
    else if (this.#mayBeWrong) this.#dropMoved();
    else if (this.#unmoved) this.#goAlong(this.#unmoved);
    else this.#reportMove();
  }

  /** Rows that have moved stay selected when they stand together as before. */
  async #goAlong(unmoved: SelectionRange[]): Promise<void> {
    this.#unmoved = null;
    const change = this.#change;
    const endTask = this.grid.startQuietTask('looking for the selected rows');
    const moved = await Promise.all(unmoved.map((range) => findMoved(this.grid, range)));
    if (change === this.#change && !moved.includes(null) && !KeyUtils.equals(moved, this.ranges)) {
      this.#change++;
      this.ranges = moved as SelectionRange[];
      this.#anchor = this.frontier = null;
      this.#isUnreported = true;
    }
    this.#reportMove();
    endTask();
  }

  #reportMove(): void {
    if (!this.#isUnreported) return;
    this.#isUnreported = false;
    this.#show();
    this.#report(null);
  }

  #showMode(): void {
    const { root } = this.grid;
    root.ariaMultiSelectable = this.isEnabled() ? String(this.isMultiple()) : null;
  }

  /** Ranges whose rows stand elsewhere by now would mark others. */
  async #dropMoved(): Promise<void> {
    this.#mayBeWrong = false;
    const change = ++this.#change;
    const { ranges, grid } = this;
    const endTask = grid.startQuietTask('looking for the selected rows');
    const isRight = await Promise.all(ranges.map((range) => isInPlace(grid, range)));
    // What has changed meanwhile may be wrong as well.
    if (change !== this.#change) this.followReorder();
    else if (isRight.includes(false)) {
      this.#anchor = this.frontier = null;
      this.#set(
        ranges.filter((_, i) => isRight[i]),
        null,
      );
    }
    this.#reportMove();
    endTask();
  }

  /** What a press selects. Headers stand for all that is behind them, the labels for everything. */
  #getRectangle(item: GridItem): Rectangle | undefined {
    const isRowMode = this.isRowMode();
    if (item.type === 'cell') {
      const { row, column, rowExtent, columnExtent } = item;
      const columns: [number, number] = [column.index, column.index + columnExtent - 1];
      return { rows: [row.index, row.index + rowExtent - 1], columns: isRowMode ? ALL : columns };
    }
    if (item.type === 'label' || !this.canSelectBy(item)) return undefined;
    const along: [number, number] = [item.index, item.index + item.extent - 1];
    return getDirection(item.axis) === 'row' ? { rows: along, columns: ALL } : { rows: ALL, columns: along };
  }

  /** Takes in whole cells that span several rows or columns, and what those touch in turn. */
  #widen({ rows, columns }: Rectangle): Rectangle {
    const wide: Rectangle = { rows: [...rows], columns: [...columns] };
    for (const cell of this.grid.cells.getSpanning()) {
      const own: Rectangle = {
        rows: [cell.row.index, cell.row.index + cell.rowExtent - 1],
        columns: [cell.column.index, cell.column.index + cell.columnExtent - 1],
      };
      if (cut(wide, own)[0] === wide || coversAll(wide, own)) continue;
      return this.#widen({
        rows: [Math.min(wide.rows[0], own.rows[0]), Math.max(wide.rows[1], own.rows[1])],
        columns: [Math.min(wide.columns[0], own.columns[0]), Math.max(wide.columns[1], own.columns[1])],
      });
    }
    return wide;
  }

  #set(ranges: SelectionRange[], event: Event | null): void {
    if (areSame(ranges, this.ranges)) return;
    this.#change++;
    this.ranges = ranges;
    this.#show();
    if (event && this.isMultiple()) this.marks.announce();
    this.#report(event);
  }

  #show(): void {
    this.marks.showAll();
    this.grid.followSelection();
  }

  /** Tells the page, once the keys are there. */
  async #report(event: Event | null): Promise<void> {
    const change = this.#change;
    const known = this.ranges.map((range) => this.#addKnownKeys(range));
    const isComplete = known.every((range) => range !== null);
    let ranges = known as SelectionRange[];
    if (!isComplete) {
      const endTask = this.grid.startQuietTask('looking for the keys of the selection');
      ranges = await Promise.all(this.ranges.map((range, i) => known[i] ?? this.#addKeys(range)));
      endTask();
    }
    if (change !== this.#change) return;
    this.ranges = ranges;
    if (!KeyUtils.equals(ranges, this.grid.options.selection ?? []))
      this.grid.setOption('selection', ranges, event);
  }

  /** The range with the keys of its corners. */
  async complete(range: SelectionRange): Promise<SelectionRange> {
    return this.#addKnownKeys(range) ?? this.#addKeys(range);
  }

  /** Nothing when the data has to be asked. */
  #addKnownKeys(range: SelectionRange): SelectionRange | null {
    const { startIndex, endIndex = startIndex, startKey, endKey } = range;
    const isComplete = [startKey, endKey].every((keys) => keys && !Object.values(keys).includes(undefined));
    if (isComplete) return range;
    const loaded = this.grid.getLoaded();
    const isKnown = [startIndex, endIndex].every(({ row = -1, column = -1 }) =>
      [
        { index: row, all: loaded.row },
        { index: column, all: loaded.column },
      ].every(({ index, all }) => index < 0 || covers(all, { start: index, end: index + 1 })),
    );
    if (!isKnown) return null;
    const { cells } = this.grid;
    const read = ({ row, column }: Partial<GridIndexes>) => ({
      ...(row !== undefined && { row: cells.getRow(row)?.key ?? null }),
      ...(column !== undefined && { column: cells.getColumn(column)?.key ?? null }),
    });
    return { startIndex, endIndex, startKey: read(startIndex), endKey: read(endIndex) };
  }

  async #addKeys({ startIndex, endIndex = startIndex }: SelectionRange): Promise<SelectionRange> {
    const read = async (indexes: Partial<GridIndexes>) => {
      const { row, column } = await findKeys(this.grid, indexes);
      return { row, ...(indexes.column !== undefined && { column }) };
    };
    const [startKey, endKey] = await Promise.all([read(startIndex), read(endIndex)]);
    return { startIndex, endIndex, startKey, endKey };
  }
}

/** The range where its rows stand by now; null when they don't stand together as before. */
async function findMoved(
  grid: LumoDataGrid,
  { startIndex, endIndex = startIndex, startKey, endKey }: SelectionRange,
): Promise<SelectionRange | null> {
  const { row: first = 0 } = startIndex;
  const { row: last = first } = endIndex;
  const range = { startIndex, endIndex, startKey, endKey };
  if (last < 0) return range;
  const find = async (row: unknown) => (await findIndexes(grid, { row: row ?? null, column: null })).row;
  const [start, end] = await Promise.all([find(startKey?.row), find(endKey?.row)]);
  if (start < 0 || end - start !== last - first) return null;
  return { ...range, startIndex: { ...startIndex, row: start }, endIndex: { ...endIndex, row: end } };
}

/**
 * Whether the ends of a range are still the rows that its keys name. Whole columns are always right. Sources can tell
 * which row stands at a place, but often not where a row stands.
 */
export async function isInPlace(
  grid: LumoDataGrid,
  { startIndex, endIndex = startIndex, startKey, endKey }: SelectionRange,
): Promise<boolean> {
  const isWholeColumn = startIndex.row === 0 && endIndex.row === -1;
  if (isWholeColumn || startKey?.row == null) return isWholeColumn;
  const isAt = async (row: number | undefined, key: unknown) =>
    key == null || KeyUtils.equals((await findKeys(grid, { row })).row, key);
  return (await isAt(startIndex.row, startKey.row)) && isAt(endIndex.row, endKey?.row);
}
