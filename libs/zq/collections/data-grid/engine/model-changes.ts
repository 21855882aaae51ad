import type {
  CellSet,
  GridAxis,
  GridChange,
  GridIndexes,
  GridKeys,
  HeaderSet,
} from 'zqs/zqdatasource-common';
import type { LumoDataGrid } from './data-grid-engine';
import { glideRows } from './row-animation';
import { learnSizes } from './sizing';
import { contains, type Span } from './spans';

const NO_HEADERS = { row: null, column: null, rowEnd: null, columnEnd: null };

/** Keeps what is in the page in step with the data. */
export class ModelChanges {
  constructor(private readonly grid: LumoDataGrid) {}

  /** Takes in a change, or has it wait for what is being read. */
  readonly handle = (change: GridChange): void => {
    const { grid } = this;
    if (!grid.isShown()) {
      grid.markForRefresh();
      return;
    }
    const { operation } = change;
    if (operation === 'refresh' || operation === 'reset' || operation === 'sync') {
      grid.refreshData();
      return;
    }
    grid.loading.add({ movesRows: operation !== 'update', run: () => this.#apply(change) });
  };

  #apply(change: GridChange): void {
    const indexes = [change.indexes ?? []].flat() as GridIndexes[];
    const { grid } = this;
    if (change.operation === 'reread') {
      grid.followReorder();
    } else if (change.operation === 'update') {
      this.#update(indexes, change);
    } else if (indexes.some(({ row }) => row < 0)) {
      this.#moveColumns(change.operation as 'insert' | 'delete', indexes);
    } else {
      grid.keepFocus(() => this.#moveRows(change, indexes));
    }
  }

  #update(indexes: GridIndexes[], { result, header }: GridChange): void {
    const { grid } = this;
    const rows = indexes.map(({ row }) => row).filter((row) => contains(grid.cells.getSpan('row'), row));
    if (rows.length === 0) return;
    if (!result) {
      this.#readAgain({ start: Math.min(...rows), end: Math.max(...rows) + 1 });
      return;
    }
    grid.keepFocus(() => {
      grid.cells.update(result);
      if (header) grid.headers.row.update(header);
    });
  }

  /** Where cells or headers span several rows, a change of one row may part or join others. */
  #readAgain(rows: Span): void {
    const { cells, headers, loading } = this.grid;
    const isJoined = cells.hasSpanning() || headers.row.hasGroups() || headers.rowEnd.hasGroups();
    loading.markStale(isJoined ? undefined : rows);
  }

  #moveRows({ operation, keys, result, header, isMove = false }: GridChange, indexes: GridIndexes[]): void {
    const { grid } = this;
    const allKeys = [keys ?? []].flat() as GridKeys[];
    const moves = indexes.map(({ row }, i) => ({ index: row, key: allKeys[i]?.row ?? null }));
    // Removals tell their places from before all of them, additions one after the other.
    if (operation === 'delete') moves.sort((a, b) => b.index - a.index);
    if (grid.cells.rows.length === 0) {
      // Where there were none, nothing tells the sizes, and perhaps not even the columns.
      for (const move of moves)
        grid.followMove({ axis: 'row', operation: operation as 'insert', isMove, ...move });
      grid.loading.reload();
      return;
    }
    const change = () => {
      let way = 0;
      for (const move of moves) {
        way += operation === 'delete' ? this.#remove(move.index) : this.#insert(move, result, header);
        grid.followMove({ axis: 'row', operation: operation as 'insert', isMove, ...move });
      }
      grid.layOut();
      grid.scrolling.keepPlace(way);
    };
    glideRows(grid, change);
    // The older sources expect that the user sees what comes without its cells.
    if (operation === 'insert' && !result && !grid.isProvided && moves[0] && !grid.isInUse()) {
      grid.scrolling.reveal({ row: moves[0].index });
    }
  }

  /** Gives by how many pixels what the user sees has moved. */
  #insert({ index, key }: { index: number; key: unknown }, set?: CellSet, headers?: HeaderSet): number {
    const { grid } = this;
    const { cells, sizes, scrolling } = grid;
    sizes.row.insert(index);
    grid.counts.shift('row', 1);
    if (set) learnSizes(grid, set, NO_HEADERS);
    const isAbove = scrolling.place.y > 0 && sizes.row.getStart(index) <= scrolling.place.y;
    const { start, end } = cells.getSpan('row');
    if (index < start || (index === start && start > 0)) {
      cells.shiftRows(1);
      for (const band of [grid.headers.row, grid.headers.rowEnd]) band.shift(1);
    } else if (index < end || (index === end && end - start < grid.getVisibleLength('row'))) {
      grid.tame(cells.insertRow(index, key, set ?? null));
      grid.headers.row.insert(index, headers ?? null);
      grid.headers.rowEnd.insert(index, null);
      const isComplete = set && (headers || grid.levels.row.length === 0);
      if (!isComplete) this.#readAgain({ start: index, end: index + 1 });
    }
    return isAbove ? sizes.row.getSize(index) : 0;
  }

  #remove(index: number): number {
    const { grid } = this;
    const { cells, sizes, scrolling } = grid;
    const size = sizes.row.getSize(index);
    const isAbove = sizes.row.getStart(index) + size <= scrolling.place.y;
    sizes.row.remove(index);
    grid.counts.shift('row', -1);
    const span = cells.getSpan('row');
    if (index < span.start) {
      cells.shiftRows(-1);
      for (const band of [grid.headers.row, grid.headers.rowEnd]) band.shift(-1);
    } else if (index < span.end) {
      cells.removeRow(index);
      for (const band of [grid.headers.row, grid.headers.rowEnd])
        if (contains(band.getSpan(), index)) band.remove(index);
    }
    return isAbove ? -size : 0;
  }

  /** Columns come and go rarely: what is in the page is read again. */
  #moveColumns(operation: 'insert' | 'delete', indexes: GridIndexes[]): void {
    const { grid } = this;
    const axis: GridAxis = 'column';
    const places = indexes.map(({ column }) => column);
    if (operation === 'delete') places.sort((a, b) => b - a);
    for (const index of places) {
      if (operation === 'insert') grid.sizes.column.insert(index);
      else grid.sizes.column.remove(index);
      grid.counts.shift(axis, operation === 'insert' ? 1 : -1);
      grid.followMove({ axis, operation, index, key: null, isMove: false });
    }
    grid.loading.markStale();
  }
}
