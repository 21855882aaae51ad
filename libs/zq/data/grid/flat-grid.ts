import { Assert } from 'zqs/zqcore-base';
import { makeCell, readCell, readCells } from './cell-record';
import type {
  AxisRange,
  CellSet,
  GridAxis,
  GridCell,
  GridIndexes,
  GridKeys,
  HeaderMetadata,
  HeaderSet,
} from './grid-data-source';

/** Makes the keys of the rows their headers. */
export const KEY_HEADERS: unique symbol = Symbol('keys');

/** The attribute that is the header of each row, or a record that asks for none or for the row's key. */
export type RowHeaderOption = string | { default?: 'none' | 'index' };

export function readRowHeader(
  option: RowHeaderOption | null | undefined,
): string | typeof KEY_HEADERS | null {
  if (typeof option === 'string') return option;
  return option?.default === 'none' ? null : KEY_HEADERS;
}

/** A row of a grid whose columns are its attributes. */
export interface GridRow {
  key: unknown;
  data: object | null;
  /** What a data provider says about the row. */
  metadata?: object;
}

/** Whether and how the rows are sorted by a column. */
export interface ColumnOrder {
  key: string;
  direction: string;
}

interface Header {
  data: unknown;
  metadata: HeaderMetadata;
}

/** The cells of some rows. */
export class FlatCellSet implements CellSet {
  constructor(
    private readonly rows: GridRow[],
    private readonly columns: string[],
    private readonly start: GridIndexes,
  ) {}

  getData(indexes: GridIndexes): GridCell | null {
    const row = this.#getRow(indexes)?.data;
    return row ? makeCell(row, this.#getColumn(indexes)) : null;
  }

  getMetadata(indexes: GridIndexes): { keys: GridKeys; metadata?: object } {
    const { key = null, metadata } = this.#getRow(indexes) ?? {};
    return { keys: { row: key, column: this.#getColumn(indexes) }, ...(metadata && { metadata }) };
  }

  getRecord(indexes: GridIndexes): object | null {
    const row = this.#getRow(indexes)?.data;
    return row ? readCells(row, this.columns) : null;
  }

  getStart(axis: GridAxis): number {
    return this.start[axis];
  }

  getCount(axis: GridAxis): number {
    return axis === 'row' ? this.rows.length : this.columns.length;
  }

  #getRow({ row }: GridIndexes): GridRow | undefined {
    const index = row - this.start.row;
    Assert.assert(this.rows.length === 0 || index in this.rows, 'row out of bounds');
    return this.rows[index];
  }

  #getColumn({ column }: GridIndexes): string {
    const index = column - this.start.column;
    Assert.assert(this.columns.length === 0 || index in this.columns, 'column out of bounds');
    return this.columns[index];
  }
}

/** Headers on one level. */
export class FlatHeaderSet implements HeaderSet {
  constructor(
    private readonly start: number,
    private readonly headers: Header[],
  ) {}

  getData(index: number, level?: number): unknown {
    return this.#getHeader(index, level)?.data ?? null;
  }

  getMetadata(index: number, level?: number): HeaderMetadata | null {
    return this.#getHeader(index, level)?.metadata ?? null;
  }

  getStart(): number {
    return this.start;
  }

  getCount(): number {
    return this.headers.length;
  }

  getLevelCount(): 1 {
    return 1;
  }

  getExtent(): 1 {
    return 1;
  }

  getDepth(): 1 {
    return 1;
  }

  #getHeader(index: number, level = 0): Header | undefined {
    Assert.assert(index - this.start in this.headers, 'index out of bounds');
    Assert.assert(level === 0, 'level out of bounds');
    return this.headers[index - this.start];
  }
}

/** Which attributes of the rows are columns, and which one is the header of the row. */
export class GridLayout {
  /** Absent until a row has shown its attributes. */
  columns?: string[];
  /** The order of the rows, for the headers to tell. */
  order: ColumnOrder | null = null;

  /**
   * @param rowHeader the attribute, `KEY_HEADERS`, or null for none
   */
  constructor(
    columns: string[] | null | undefined,
    readonly rowHeader: string | typeof KEY_HEADERS | null,
  ) {
    this.columns = columns ?? undefined;
  }

  /** The first row decides, unless the application has. */
  learn(attributes: Iterable<string>): void {
    const columns = Array.from(attributes).filter((name) => name !== this.rowHeader);
    if (columns.length > 0) this.columns ??= columns;
  }

  makeCells(rows: GridRow[], rowStart: number, columnRange?: AxisRange): CellSet {
    const { start = 0, count = Number.POSITIVE_INFINITY } = columnRange ?? {};
    const columns = (this.columns ?? []).slice(start, start + count);
    return new FlatCellSet(rows, columns, { row: rowStart, column: start });
  }

  /** @param orders by default the one order that the rows have. Of several for a column, the last one shows. */
  makeColumnHeaders(
    { start, count }: AxisRange,
    orders: ColumnOrder[] = this.order ? [this.order] : [],
  ): HeaderSet {
    const names = (this.columns ?? []).slice(start, start + count);
    const headers = names.map((name) => {
      const order = orders.findLast(({ key }) => key === name);
      return { data: name, metadata: { key: name, ...(order && { sortDirection: order.direction }) } };
    });
    return new FlatHeaderSet(start, headers);
  }

  /** Null where rows have no headers. */
  makeRowHeaders(rows: GridRow[], start: number): HeaderSet | null {
    const { rowHeader } = this;
    if (rowHeader === null) return null;
    const read = ({ key, data }: GridRow) =>
      rowHeader === KEY_HEADERS ? key : data && readCell(data, rowHeader);
    return new FlatHeaderSet(
      start,
      rows.map((row) => ({ data: read(row), metadata: { key: row.key } })),
    );
  }
}
