import type { CellSet, GridChange, GridIndexes, GridKeys, HeaderSet } from 'zqs/zqgriddatasource';
import type { LumoDataGrid } from './data-grid-engine';
import type { AxisMove } from './grid-feature';
import type { GridItem, GridRow } from './grid-items';
import { glideRows, notePlaces, type RowPlaces } from './row-animation';
import { learnSizes } from './sizing';
import { contains, type Span } from './spans';

const NO_HEADERS = { row: null, column: null, rowEnd: null, columnEnd: null };

/** Lets rows come, go and move in the page as in the data. Users stay with what they see, type and have active. */
export class RowMoves {
  /** By how many pixels what users see has moved since rows have gone that come back at once. */
  #way = 0;
  /** Where the rows were before that. */
  #before?: RowPlaces;
  /** Whether all that users see moves. They stay at their place then, instead of with a row. */
  #isFree = false;

  constructor(private readonly grid: LumoDataGrid) {}

  follow({ operation, keys, movedKeys, result, header, isReload }: GridChange, indexes: GridIndexes[]): void {
    const { grid } = this;
    const { cells } = grid;
    const allKeys = [keys ?? []].flat() as GridKeys[];
    const moves = indexes.map(({ row: index }, i): AxisMove => {
      const key = allKeys[i]?.row ?? null;
      const isMove = movedKeys?.has(key) ?? false;
      return { axis: 'row', operation: operation as AxisMove['operation'], index, key, isMove };
    });
    // Removals tell their places from before all of them, additions one after the other.
    if (operation === 'delete') moves.sort((a, b) => b.index - a.index);
    if (cells.columns.length === 0) {
      // Where there never was a row, nothing tells the columns and the sizes.
      for (const move of moves) grid.followMove(move);
      grid.loading.reload();
      return;
    }
    if (moves.some(({ isMove }) => isMove)) {
      // The rest of the change comes at once.
      this.#before ??= notePlaces(grid);
      this.#isFree = this.#moveAllInSight(moves);
      this.#change(moves);
      return;
    }
    const change = () => {
      this.#change(moves, result, header);
      grid.layOut();
      grid.scrolling.keepPlace(this.#way);
    };
    glideRows(grid, change, this.#before);
    this.#forget();
    grid.editing.followRow();
    if (grid.isVirtual() && !grid.editing.isOpen()) grid.loading.trim();
    // The older sources expect that the user sees what comes without its cells.
    const leads = operation === 'insert' && !result && !isReload && !grid.isProvided;
    if (leads && moves[0] && !grid.isInUse()) {
      grid.scrolling.reveal({ row: moves[0].index });
    }
  }

  /** Rows that have found no new place go. */
  settle(): void {
    this.#forget();
    const { aside } = this.grid.cells;
    if (aside.size > 0) {
      this.grid.keepFocus(() => {
        for (const row of [...aside]) this.#letGo(row);
      });
    }
    for (const axis of ['row', 'rowEnd'] as const) this.grid.headers[axis].dropAside();
  }

  #forget(): void {
    this.#way = 0;
    this.#before = undefined;
    this.#isFree = false;
  }

  #moveAllInSight(moves: AxisMove[]): boolean {
    const moving = new Set(moves.filter(({ isMove }) => isMove).map(({ index }) => index));
    const visible = this.grid.getVisible().row;
    return this.grid.cells.rows.every(({ index }) => !contains(visible, index) || moving.has(index));
  }

  #change(moves: AxisMove[], result?: CellSet, header?: HeaderSet): void {
    const { grid } = this;
    const { cells, sizes } = grid;
    // Of so many, most would leave the page again. What is in view is read anew, once.
    const isMany = cells.rows.length === 0 || moves.length > cells.rows.length + cells.aside.size;
    const y = grid.scrolling.place.y + this.#way;
    const top = sizes.row.getIndexAt(y);
    const start = sizes.row.getStart(top);
    // Where rows only come as users scroll, many before the top would all have to be read.
    const staysInPlace = this.#isFree || (isMany && !grid.isVirtual());
    const newTop = staysInPlace ? top : findTop(moves, top, y > 0);
    const span = cells.getSpan('row');
    let isCut = false;
    for (const move of moves) {
      const { index } = move;
      const step = move.operation === 'insert' ? 1 : -1;
      if (step > 0) sizes.row.insert(index);
      else sizes.row.remove(index);
      grid.counts.shift('row', step);
      grid.loading.shiftStale(index, step);
      // What is painted for a new row asks the features about its place.
      if (step > 0) grid.followMove(move);
      if (!isMany && step > 0) this.#insert(move, result, header);
      else if (!isMany) this.#remove(move);
      else if (isBefore(move, span)) {
        span.start += step;
        span.end += step;
      } else isCut ||= index < span.end;
      if (step < 0) grid.followMove(move);
    }
    if (isCut) this.#setAside(newTop - top);
    else if (isMany) this.#shift(span.start - cells.getSpan('row').start);
    else if (result) learnSizes(grid, result, NO_HEADERS);
    this.#way += sizes.row.getStart(newTop) - start;
    // Some may belong to a header that goes on outside of the page.
    if (grid.headers.row.isCut() || grid.headers.rowEnd.isCut()) grid.loading.markStale();
  }

  #insert(move: AxisMove, set?: CellSet, headers?: HeaderSet): void {
    const { grid } = this;
    const { cells } = grid;
    const { index, key } = move;
    const span = cells.getSpan('row');
    const hasRoom = span.end - span.start < grid.getVisibleLength('row');
    if (isBefore(move, span) || index > span.end || (index === span.end && !hasRoom)) {
      if (isBefore(move, span)) this.#shift(1);
      const moved = cells.findAside(key);
      if (moved && !this.#isEdited(moved)) this.#letGo(moved, index);
      return;
    }
    const made: GridItem[] = cells.insertRow(index, key, set ?? null);
    made.push(...grid.headers.row.insert(index, headers ?? null));
    grid.headers.rowEnd.insert(index, null);
    grid.tame(made);
    const isComplete = set && (headers || grid.levels.row.length === 0);
    if (!isComplete) grid.loading.markRowsStale({ start: index, end: index + 1 });
  }

  #remove(move: AxisMove): void {
    const { cells, headers } = this.grid;
    const { index, isMove } = move;
    const span = cells.getSpan('row');
    if (isBefore(move, span)) this.#shift(-1);
    else if (index < span.end) {
      cells.removeRow(index, isMove);
      for (const band of [headers.row, headers.rowEnd])
        if (contains(band.getSpan(), index)) band.remove(index);
    }
  }

  /** A row that has moved out of the page goes, after what users type in it was taken over. */
  #letGo(row: GridRow, index = row.index): void {
    const { cells, editing, painter } = this.grid;
    row.index = index;
    painter.placeRow(row);
    if (this.#isEdited(row)) editing.close(null, 'now');
    painter.takeEntry(row.element);
    cells.aside.delete(row);
    painter.removeRow(row);
  }

  #isEdited({ cells }: GridRow): boolean {
    return cells.some((cell) => cell && this.grid.editing.isEdited(cell));
  }

  /** Follows rows that have come or gone before those in the page. */
  #shift(count: number): void {
    const { cells, headers } = this.grid;
    cells.shiftRows(count);
    for (const band of [headers.row, headers.rowEnd]) band.shift(count);
  }

  /** Leaves all rows in sight until others are read. */
  #setAside(count: number): void {
    const { cells, headers } = this.grid;
    cells.setAside(count);
    for (const band of [headers.row, headers.rowEnd]) band.setAside(count);
  }
}

/** Whether a row comes or goes before those in the page, so that they only move along. */
function isBefore({ index, operation }: AxisMove, { start }: Span): boolean {
  return index < start || (index === start && start > 0 && operation === 'insert');
}

/** Where the row stands afterwards that is at the top of what users see. */
function findTop(moves: AxisMove[], top: number, isScrolled: boolean): number {
  let found = top;
  for (const { index, operation } of moves) {
    if (operation === 'delete') found -= index < found ? 1 : 0;
    // What comes right at the top shows only where users haven't scrolled.
    else if (index < found || (index === found && isScrolled)) found++;
  }
  return found;
}
