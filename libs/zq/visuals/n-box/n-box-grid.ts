import type { CellState, NBoxAxisItem, NBoxCellItem, NBoxOptions, NBoxValue } from './n-box-options';

type GridOptions = Pick<NBoxOptions, 'rows' | 'columns' | 'cells' | 'maximizedRow' | 'maximizedColumn'>;
type MaybeValue = NBoxValue | null | undefined;

/** Positions by value. Of several with the same value, the first one counts. */
function makeIndex(items: readonly NBoxAxisItem[]): ReadonlyMap<string, number> {
  return new Map(items.map(({ id }, i) => [String(id), i] as const).reverse());
}

/**
 * Rows by columns. A row, a column or one cell may be maximized while the others shrink. Cells are numbered row by row,
 * from the first on.
 */
export class NBoxGrid {
  readonly rows: readonly NBoxAxisItem[];
  readonly columns: readonly NBoxAxisItem[];
  /** One for each place, also where the application says nothing. */
  readonly cells: readonly NBoxCellItem[];
  /** -1 where no row is maximized. */
  readonly maximizedRow: number;
  readonly maximizedColumn: number;
  readonly #rowIndexes: ReadonlyMap<string, number>;
  readonly #columnIndexes: ReadonlyMap<string, number>;

  constructor({ rows, columns, cells, maximizedRow, maximizedColumn }: GridOptions) {
    this.rows = rows ?? [];
    this.columns = columns ?? [];
    this.#rowIndexes = makeIndex(this.rows);
    this.#columnIndexes = makeIndex(this.columns);
    this.maximizedRow = this.getRowIndex(maximizedRow);
    this.maximizedColumn = this.getColIdx(maximizedColumn);
    const known = new Map(cells?.map((cell) => [this.getCellIndex(cell), cell]));
    this.cells = this.rows.flatMap(({ id: row }, r) =>
      this.columns.map(
        ({ id: column }, c) => known.get(r * this.columns.length + c) ?? { row, column, label: null },
      ),
    );
  }

  /** Without rows or without columns there is nothing to draw. */
  hasValidData(): boolean {
    return this.cells.length > 0;
  }

  /** -1 for what is no row. */
  getRowIndex(value: MaybeValue): number {
    return value == null ? -1 : (this.#rowIndexes.get(String(value)) ?? -1);
  }

  /** -1 for what is no column. */
  getColIdx(value: MaybeValue): number {
    return value == null ? -1 : (this.#columnIndexes.get(String(value)) ?? -1);
  }

  /** -1 for what names no row or no column. */
  getCellIndex({ row, column }: { row?: MaybeValue; column?: MaybeValue }): number {
    const [r, c] = [this.getRowIndex(row), this.getColIdx(column)];
    return r < 0 || c < 0 ? -1 : r * this.columns.length + c;
  }

  /** The positions of a cell's row and column. */
  getPlace(cellIndex: number): [row: number, column: number] {
    const { length } = this.columns;
    return [Math.floor(cellIndex / length), cellIndex % length];
  }

  isCellMinimized(cellIndex: number): boolean {
    const [row, column] = this.getPlace(cellIndex);
    const isInRow = this.maximizedRow < 0 || row === this.maximizedRow;
    const isInColumn = this.maximizedColumn < 0 || column === this.maximizedColumn;
    return !isInRow || !isInColumn;
  }

  /** Whether exactly this cell is maximized, and not only its row or its column. */
  isCellMaximized(cellIndex: number): boolean {
    return cellIndex === this.getMaximizedCellIndex();
  }

  /** Nothing while no single cell is maximized. */
  getMaximizedCellIndex(): number | null {
    const { maximizedRow, maximizedColumn } = this;
    if (maximizedRow < 0 || maximizedColumn < 0) return null;
    return maximizedRow * this.columns.length + maximizedColumn;
  }

  /** Where a row is maximized, all of its cells look so. */
  getCellState(cellIndex: number): CellState {
    if (this.isCellMinimized(cellIndex)) return 'minimized';
    return this.maximizedRow < 0 && this.maximizedColumn < 0 ? 'normal' : 'maximized';
  }

  /** Whether a cell is too narrow for its label, but not too low. */
  _isLabelVertical(cellIndex: number): boolean {
    const { maximizedRow, maximizedColumn } = this;
    const [row, column] = this.getPlace(cellIndex);
    if (maximizedColumn < 0 || column === maximizedColumn) return false;
    return maximizedRow < 0 || row === maximizedRow;
  }
}
