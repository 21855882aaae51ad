/*
 * Shifts row numbers between a page and the full list, so that a grid counts from the page's first
 * row while the wrapped set keeps its own numbering. Row indexes going in get the page's start
 * added, and starts coming out get it subtracted; columns, levels and counts pass through
 * unchanged. Each call reads the wrapped set anew, and no rows are held here.
 */
import type {
  CellSet,
  GridAxis,
  GridCell,
  GridExtent,
  GridIndexes,
  GridKeys,
  HeaderMetadata,
  HeaderSet,
} from '../../grid/grid-data-source';

/** Cells whose rows count from the first one of a page. */
export class PagingCellSet implements CellSet {
  constructor(
    private readonly cells: CellSet,
    private readonly startIndex: number,
  ) {}

  getData({ row, column }: GridIndexes): GridCell | null {
    // With a start index of 50, row 3 of the page is row 53 of the wrapped set.
    return this.cells.getData({ row: row + this.startIndex, column });
  }

  getMetadata({ row, column }: GridIndexes): { keys: GridKeys } | null {
    return this.cells.getMetadata({ row: row + this.startIndex, column });
  }

  getRecord({ row, column }: GridIndexes): object | null {
    // The wrapped set may lack this method; the answer is then null, as for a missing record.
    return this.cells.getRecord?.({ row: row + this.startIndex, column }) ?? null;
  }

  getStart(axis: GridAxis): number {
    // The reverse of the shift in getData: a wrapped start of 50 becomes 0 on a page that begins
    // at 50. Column starts stay as they are.
    return this.cells.getStart(axis) - (axis === 'row' ? this.startIndex : 0);
  }

  getCount(axis: GridAxis): number {
    // Not cut to the page size: the count is whatever the wrapped set holds.
    return this.cells.getCount(axis);
  }
}

/** Row headers that count from the first one of a page. */
export class PagingHeaderSet implements HeaderSet {
  constructor(
    private readonly headers: HeaderSet,
    private readonly startIndex: number,
  ) {}

  getData(index: number, level?: number): unknown {
    return this.headers.getData(index + this.startIndex, level);
  }

  getMetadata(index: number, level?: number): HeaderMetadata | null {
    return this.headers.getMetadata(index + this.startIndex, level);
  }

  getStart(): number {
    // Without the subtraction, an index taken from here would be shifted twice by getData, to 100
    // instead of 50.
    return this.headers.getStart() - this.startIndex;
  }

  getCount(): number {
    return this.headers.getCount();
  }

  getLevelCount(): number {
    return this.headers.getLevelCount();
  }

  getExtent(index: number, level?: number): number | GridExtent {
    return this.headers.getExtent(index + this.startIndex, level);
  }

  getDepth(index: number, level?: number): number {
    return this.headers.getDepth(index + this.startIndex, level);
  }
}

/** The cells and headers of a grid that shows no page yet. */
export const EMPTY_SET = {
  getData: () => null,
  getMetadata: () => null,
  getStart: () => 0,
  // The same for rows and columns, so a loop over either axis ends before it asks for a cell.
  getCount: () => 0,
  getLevelCount: () => 0,
  getExtent: () => 0,
  getDepth: () => 1,
};
