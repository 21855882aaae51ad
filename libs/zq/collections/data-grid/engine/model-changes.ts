/*
 * Turns change events from the data into steps on the page. Changes that call for a full refresh
 * go straight to the grid; the others queue in the loading and are applied one at a time, between
 * reads. Updates repaint cells from the result they carry or mark rows stale, while moved columns
 * correct sizes and counts first and then have the cells read again.
 */
import type { GridAxis, GridChange, GridIndexes } from 'zqs/zqgriddatasource';
import type { LumoDataGrid } from './data-grid-engine';
import type { GridItem } from './grid-items';
import { RowMoves } from './row-moves';
import { contains } from './spans';

/** Keeps what is in the page in step with the data. */
export class ModelChanges {
  readonly #rows: RowMoves;

  constructor(private readonly grid: LumoDataGrid) {
    this.#rows = new RowMoves(grid);
  }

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
    // Everything but an update counts as moving rows, so a block being read when it arrives may be
    // dropped and read again.
    grid.loading.add({ movesRows: operation !== 'update', run: () => this.#apply(change) });
  };

  /** All changes so far are in the page. */
  settle(): void {
    this.#rows.settle();
  }

  #apply(change: GridChange): void {
    const indexes = [change.indexes ?? []].flat() as GridIndexes[];
    const { grid } = this;
    if (change.operation === 'reread') {
      grid.followReorder();
    } else if (change.operation === 'update') {
      this.#update(indexes, change);
    } else if (indexes.some(({ row }) => row < 0)) {
      // One index with a negative row makes the whole change a matter of columns.
      this.#moveColumns(change.operation as 'insert' | 'delete', indexes);
    } else {
      grid.keepFocus(() => this.#rows.follow(change, indexes));
    }
  }

  #update(indexes: GridIndexes[], { result, header }: GridChange): void {
    const { grid } = this;
    const rows = indexes.map(({ row }) => row).filter((row) => contains(grid.cells.getSpan('row'), row));
    if (rows.length === 0) return;
    if (!result) {
      // The end is exclusive and gaps are included: rows 4 and 7 give 4 to 8, so 5 and 6 are read
      // too.
      grid.loading.markRowsStale({ start: Math.min(...rows), end: Math.max(...rows) + 1 });
      return;
    }
    grid.keepFocus(() => {
      const painted: GridItem[] = grid.cells.update(result);
      if (header) painted.push(...grid.headers.row.update(header));
      grid.tame(painted);
    });
  }

  /** Columns come and go rarely: what is in the page is read again. */
  #moveColumns(operation: 'insert' | 'delete', indexes: GridIndexes[]): void {
    const { grid } = this;
    const axis: GridAxis = 'column';
    const places = indexes.map(({ column }) => column);
    // Highest first, so that each removal leaves the remaining indexes valid: with 2 and 5,
    // removing 2 first would shift 5 to 4.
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
