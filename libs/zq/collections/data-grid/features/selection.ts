import { KeyUtils } from 'zqs/zqcore-base';
import { DomUtils } from 'zqs/zqdomutils';
import type { GridAxis, GridIndexes } from 'zqs/zqgriddatasource';
import type { GridOptions, SelectionRange } from '../element/grid-options';
import { getIndexes } from '../engine/contexts';
import type { LumoDataGrid } from '../engine/data-grid-engine';
import type { AxisMove, GridFeature } from '../engine/grid-feature';
import {
  type GridCell,
  type GridHeader,
  type GridItem,
  getDirection,
  getWholeSpan,
} from '../engine/grid-items';
import { addKeys, addKnownKeys, findMoved, isInPlace } from './range-keys';
import { SelectionMarks } from './selection-marks';
import {
  ALL,
  areSame,
  covers as coversAll,
  cut,
  follow,
  followPlace,
  followRectangle,
  getStart,
  isAll,
  isInside,
  type Rectangle,
  type Side,
  span,
  toFirstCells,
  toRange,
  toRectangle,
  unite,
} from './selection-ranges';

type HeaderPlace = Pick<GridHeader, 'axis' | 'index' | 'level'>;

/** How a new range comes to the others. */
type Way = 'replace' | 'add' | 'extend';

/** Lets users select cells or rows. */
export class GridSelection implements GridFeature {
  ranges: SelectionRange[] = [];
  /** Whether new ranges come to the others without Ctrl, as users of a touch screen need it. */
  isDiscontiguous = false;
  readonly marks: SelectionMarks;
  /** What users have begun with: a cell, or all that is behind a header. */
  #anchor: Rectangle | null = null;
  /** How far they have dragged or led the selection from there. */
  frontier: GridIndexes | null = null;
  /** Whether nothing is selected at the anchor, so that what goes on from there is a range of its own. */
  #isApart = false;
  /** The header that the keyboard has led the selection to, while it isn't in the page. It may stand for several. */
  #unread: { header: HeaderPlace; event: Event } | null = null;
  /** What was selected before a press has released some of it, as the drag does that may follow. */
  #unreleased: SelectionRange[] | null = null;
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
  canSelectBy({ axis, index, level }: HeaderPlace): boolean {
    if (!this.isRowMode()) return this.isMultiple();
    const band = this.grid.headers[axis];
    return getDirection(axis) === 'row' && (this.isMultiple() || band.get(index, level) === band.get(index));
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
    if (!DomUtils.isMainPress(event) && isSelected) return;
    this.#unreleased = null;
    // In whole rows, too, the keyboard goes on in its column.
    const place = item.type === 'cell' ? getIndexes(item) : getStart(wanted);
    if (isExtending && this.#anchor) {
      // From a header to a cell, it is the cells between them; from that of a column to that of a row, the first rows.
      const isAlong = isAll(this.#anchor.rows) ? isAll(wanted.rows) : isAll(wanted.columns);
      if (!isAlong) this.#anchor = toFirstCells(this.#anchor);
      this.#extend(wanted, event);
      this.frontier = place;
      return;
    }
    this.#begin(wanted, place);
    const isToggling = DomUtils.isMainPress(event) && this.isMultiple() && (isAdding || this.isDiscontiguous);
    if (isToggling && isSelected) {
      this.#unreleased = this.ranges;
      this.#release(wanted, event);
    } else this.select(wanted, isToggling ? 'add' : 'replace', event);
  }

  /** Follows a drag that began with a press on an item. Headers of the same level count whole. */
  dragTo(place: GridIndexes, from: GridItem, event: Event): void {
    const reached =
      from.type === 'header'
        ? this.#getHeaderRectangle({ ...from, index: place[getDirection(from.axis)] })
        : span(place, place);
    if (this.#unreleased && this.#anchor) {
      this.#release(this.#widen(unite(this.#anchor, reached)), event, this.#unreleased);
    } else this.#extend(reached, event);
  }

  /** Selects all from where users have begun to another place. */
  extendTo(place: GridIndexes, event: Event): void {
    this.#extend(span(place, place), event);
  }

  #extend(reached: Rectangle, event: Event, way: Way = this.#isApart ? 'add' : 'extend'): void {
    // Who has come by Tab, or whose selection has gone, begins at the active cell.
    const { spot } = this.grid.active;
    this.#anchor ??= span(spot, spot);
    this.#unread = null;
    this.frontier = getStart(reached);
    const rectangle = unite(this.#anchor, reached);
    if (this.isRowMode()) rectangle.columns = ALL;
    this.select(rectangle, way, event);
    this.#isApart = false;
  }

  #begin(rectangle: Rectangle, place = getStart(rectangle)): void {
    this.#anchor = rectangle;
    this.#unread = null;
    this.frontier = place;
    this.#isApart = false;
  }

  /** @param ranges what is selected without that */
  #release(rectangle: Rectangle, event: Event, ranges = this.ranges): void {
    const isRowMode = this.isRowMode();
    const left = ranges.flatMap((range) => {
      const pieces = cut(toRectangle(range), rectangle);
      return pieces.length === 1 && coversAll(pieces[0], toRectangle(range))
        ? range
        : pieces.map((piece) => toRange(piece, isRowMode));
    });
    this.#set(left, event);
    this.#isApart = true;
  }

  /** Selects all that is behind a header. */
  selectHeader(header: GridHeader, event: Event): void {
    const wanted = this.#getRectangle(header);
    if (!wanted) return;
    this.#begin(wanted);
    this.select(wanted, 'replace', event);
  }

  /** Holds the corner across from the one that users are about to drag. */
  holdCorner({ rows, columns }: Rectangle, isFirst: boolean): void {
    const corner = isFirst ? 1 : 0;
    const hold = (side: Side): Side => (Number.isFinite(side[1]) ? [side[corner], side[corner]] : ALL);
    this.#begin({ rows: hold(rows), columns: hold(columns) });
  }

  /** Selects whole rows or columns from one header to the next, whatever was selected before. */
  extendHeaders(from: HeaderPlace, to: HeaderPlace, event: Event): void {
    const along = getDirection(from.axis);
    const across = along === 'row' ? 'columns' : 'rows';
    const reached = this.#getHeaderRectangle(to);
    const left = this.#getHeaderRectangle(from);
    const selected = [this.#anchor, this.getRectangles()[this.#findCurrent()]];
    const isWhole = selected.some((each) => each && isAll(each[across]));
    if (this.#anchor && isWhole && this.frontier?.[along] === getStart(left)[along]) {
      this.#extend(reached, event);
    } else {
      this.#begin(left);
      this.#extend(reached, event, this.isDiscontiguous ? 'add' : 'replace');
    }
    if (!this.grid.headers[to.axis].get(to.index, to.level)) this.#unread = { header: to, event };
  }

  /** Selects the cell that the keyboard has come to. */
  selectActive({ indexes }: { indexes: GridIndexes }, event: Event): void {
    const cell = span(indexes, indexes);
    this.#begin(cell);
    this.#isApart = this.isDiscontiguous;
    if (this.isEnabled() && !this.isDiscontiguous) this.select(cell, 'replace', event);
  }

  /** Selects or releases a whole row or column, or the rows and columns of a cell. */
  toggle(item: GridItem, event: Event): void {
    const wanted = this.isEnabled() && this.#getRectangle(item);
    if (!wanted) return;
    this.#begin(wanted, item.type === 'cell' ? getIndexes(item) : undefined);
    if (this.getRectangles().some((each) => coversAll(each, wanted))) this.#release(wanted, event);
    else this.select(wanted, this.isDiscontiguous ? 'add' : 'replace', event);
  }

  /** Selects the whole rows or columns that the selection touches. */
  selectWhole(axis: GridAxis, event: Event): void {
    const { spot } = this.grid.active;
    const current = this.#isApart ? undefined : this.getRectangles()[this.#findCurrent()];
    const { rows, columns } = current ?? this.#anchor ?? span(spot, spot);
    if (!this.isMultiple() || (this.isRowMode() && axis === 'column')) return;
    const way = this.#isApart ? 'add' : 'extend';
    this.select(axis === 'row' ? { rows, columns: ALL } : { rows: ALL, columns }, way, event);
    this.#isApart = false;
  }

  selectAll(event: Event): boolean {
    if (!this.isMultiple()) return false;
    this.select({ rows: ALL, columns: ALL }, 'replace', event);
    return true;
  }

  clear(event: Event | null): void {
    this.#anchor = this.frontier = this.#unread = null;
    this.#isApart = false;
    this.#set([], event);
  }

  select(rectangle: Rectangle, way: Way, event: Event): void {
    const range = toRange(this.#widen(rectangle), this.isRowMode());
    const others =
      way === 'replace' ? [] : way === 'extend' ? this.ranges.toSpliced(this.#findCurrent(), 1) : this.ranges;
    this.#set([...others, range], event);
  }

  /** Where the range stands that users go on with: the last one that holds the anchor, or else the last of all. */
  #findCurrent(): number {
    const anchor = this.#anchor && getStart(this.#anchor);
    const found = anchor ? this.getRectangles().findLastIndex((each) => isInside(each, anchor)) : -1;
    return found < 0 ? this.ranges.length - 1 : found;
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
    if (this.grid.loading.isLoaded()) this.#report(null, true);
  }

  followMove({ axis, operation, index, isMove }: AxisMove): void {
    const isOwn = ({ rows: [first, last] }: Rectangle) => index >= first && index <= last;
    if (isMove && !this.#unmoved && this.getRectangles().some(isOwn)) this.#unmoved = this.ranges;
    // Users go on from the active cell, which goes along with its row.
    if (isMove && this.#anchor && !isAll(this.#anchor.rows) && isOwn(this.#anchor))
      this.#anchor = this.frontier = null;
    // Users may be in the middle of selecting.
    const [anchor, frontier] = [this.#anchor, this.frontier];
    const isBehind = anchor !== null && frontier !== null && getStart(anchor)[axis] > frontier[axis];
    const isBefore = anchor !== null && frontier !== null && getStart(anchor)[axis] < frontier[axis];
    this.#anchor = anchor && followRectangle(anchor, axis, operation, index, isBehind);
    this.frontier = frontier && followPlace(frontier, axis, operation, index, isBefore);
    this.#unreleased &&= follow(this.#unreleased, axis, operation, index);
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
    if (this.#unread) this.#extend(this.#getHeaderRectangle(this.#unread.header), this.#unread.event);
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
    // What the page has selected before there was data has no keys yet.
    const isGiven = (range: SelectionRange) => !range.startKey && grid.options.selection?.includes(range);
    const isRight = await Promise.all(ranges.map((range) => isGiven(range) || isInPlace(grid, range)));
    // What has changed meanwhile may be wrong as well.
    if (change !== this.#change) this.followReorder();
    else if (isRight.includes(false)) {
      this.#anchor = this.frontier = null;
      this.#set(
        ranges.filter((_, i) => isRight[i]),
        null,
      );
    } else this.#report(null, true);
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
    return item.type === 'label' || !this.canSelectBy(item) ? undefined : this.#getHeaderRectangle(item);
  }

  #getHeaderRectangle({ axis, index, level }: HeaderPlace): Rectangle {
    const header = this.grid.headers[axis].get(index, level);
    const { start, end } = header ? getWholeSpan(header) : { start: index, end: index + 1 };
    const along: Side = [start, end - 1];
    return getDirection(axis) === 'row' ? { rows: along, columns: ALL } : { rows: ALL, columns: along };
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
    if (areSame(ranges, this.ranges)) {
      // The handles may have gone meanwhile.
      this.grid.followSelection();
      return;
    }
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

  /**
   * Tells the page, once the keys are there.
   * @param isKnown whether the page knows of it already, so that only the keys are looked for
   */
  async #report(event: Event | null, isKnown = false): Promise<void> {
    const change = this.#change;
    const known = this.ranges.map((range) => addKnownKeys(this.grid, range));
    const isComplete = known.every((range) => range !== null);
    let ranges = known as SelectionRange[];
    if (!isComplete) {
      const endTask = this.grid.startQuietTask('looking for the keys of the selection');
      ranges = await Promise.all(this.ranges.map((range, i) => known[i] ?? addKeys(this.grid, range)));
      endTask();
    }
    if (change !== this.#change) return;
    this.ranges = ranges;
    if (!isKnown && !KeyUtils.equals(ranges, this.grid.options.selection ?? []))
      this.grid.setOption('selection', ranges, event);
  }
}
