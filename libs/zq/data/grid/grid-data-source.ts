import { type PageData, registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import type { CallbackObjects, Callbacks } from './callbacks';
import { DataSource } from './data-source';

export type GridAxis = 'row' | 'column';

/** What a grid asks for. It knows the answer by the very record that it gets back. */
export interface AxisRange {
  axis: GridAxis;
  start: number;
  count: number;
  /** Grids add fields of their own. */
  [field: string]: unknown;
}

/** Positions. A column of -1 stands for the whole row. */
export interface GridIndexes {
  row: number;
  column: number;
}

/** Null is the key of what doesn't exist. In events, a column of null stands for the whole row. */
export interface GridKeys {
  row: PageData;
  column: PageData;
}

/** What a cell holds: written to, it changes the row. */
export interface GridCell {
  data: unknown;
}

/** How far something spans in a block, and whether it goes on before or behind that. */
export interface GridExtent {
  extent: number;
  more: { before: boolean; after: boolean };
}

/** A block of cells, asked for by their positions in the whole grid. */
export interface CellSet {
  getData(indexes: GridIndexes): GridCell | null;
  getMetadata(indexes: GridIndexes): { keys: GridKeys; [field: string]: unknown } | null;
  /** The row around a cell, on which its look may depend. Absent where the metadata has it. */
  getRecord?(indexes: GridIndexes): object | null;
  getStart(axis: GridAxis): number;
  getCount(axis: GridAxis): number;
  /** Absent where no cell spans others. */
  getExtent?(indexes: GridIndexes): Record<GridAxis, GridExtent>;
}

export interface HeaderMetadata {
  key: unknown;
  /** Set where the data is sorted. */
  sortDirection?: string | null;
  /** Sources add fields of their own. */
  [field: string]: unknown;
}

/** What names a level of headers. */
export interface GridLabel {
  data: unknown;
  metadata: object;
}

/** The headers of one axis. Level 0 is the outermost. */
export interface HeaderSet {
  getData(index: number, level?: number): unknown;
  getMetadata(index: number, level?: number): HeaderMetadata | null;
  getStart(): number;
  getCount(): number;
  getLevelCount(): number;
  /** How many positions a header spans. */
  getExtent(index: number, level?: number): number | GridExtent;
  /** All positions that a header spans, also outside of the block. Absent where the source can't tell. */
  getSpan?(index: number, level?: number): { start: number; end: number };
  /** How many levels a header spans. */
  getDepth(index: number, level?: number): number;
  /** Absent where levels have no names. */
  getLabel?(level: number): GridLabel | null;
}

export interface GridSortOrder {
  axis?: GridAxis;
  key: string;
  direction: 'ascending' | 'descending';
}

/** What a "change" event tells. A row of -1 in its positions stands for whole columns. */
export interface GridChange {
  source: unknown;
  /** "reread" says that the rows may stand elsewhere by now, and that the grid should stay where it is. */
  operation: 'insert' | 'delete' | 'update' | 'refresh' | 'reset' | 'sync' | 'reread';
  keys?: GridKeys | GridKeys[];
  indexes?: GridIndexes | GridIndexes[];
  /** The new cells of the rows. */
  result?: CellSet;
  /** The new headers of the rows. */
  header?: HeaderSet;
  /** Whether new rows have come with a list that was loaded anew, so that nobody has to be led to them. */
  isReload?: boolean;
  /** The keys of rows that go and come back at once in another place. */
  movedKeys?: Set<unknown>;
  pageSize?: number;
}

/** What a data grid reads from. */
export interface GridDataSource {
  /** -1 when the source can't tell. */
  getCount(axis: GridAxis): number;
  getCountPrecision(axis: GridAxis): 'exact' | 'estimate';
  /** Calls back with the headers, null for none, the range, and the headers at the other end. */
  fetchHeaders(
    range: AxisRange,
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void;
  /** Calls back with the cells and the ranges, one for each axis. */
  fetchCells(
    ranges: AxisRange[],
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void;
  keys(indexes: GridIndexes): GridKeys | Promise<GridKeys>;
  /** -1 is the position of what doesn't exist. */
  indexes(keys: GridKeys): GridIndexes | Promise<GridIndexes>;
  sort(criteria: GridSortOrder, callbacks?: Callbacks | null, callbackObjects?: CallbackObjects | null): void;
  /** For "sort", the axis whose headers sort, or "full" for both. */
  getCapability(feature: string): string | null;
}

/** What moving a row fails with. */
export const NO_SUCH_ROW = 'A row can only move before one that is there';

/** Finds the range of an axis. Of several, the last one counts. */
export function findRange(ranges: AxisRange[], axis: GridAxis): AxisRange | undefined {
  return ranges.findLast((range) => range.axis === axis);
}

/** Finds the ranges of both axes, and fails without one of them. */
export function findBlock(ranges: AxisRange[]): { rows: AxisRange; columns: AxisRange } {
  const [rows, columns] = [findRange(ranges, 'row'), findRange(ranges, 'column')];
  if (!rows || !columns) throw new Error('Cells need a range of rows and one of columns');
  return { rows, columns };
}

/** The older way to feed a data grid. */
export abstract class DataGridDataSource extends DataSource implements GridDataSource {
  abstract getCount(axis: GridAxis): number;
  abstract getCountPrecision(axis: GridAxis): 'exact' | 'estimate';
  abstract fetchHeaders(
    range: AxisRange,
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void;
  abstract fetchCells(
    ranges: AxisRange[],
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void;
  abstract keys(indexes: GridIndexes): GridKeys | Promise<GridKeys>;
  abstract indexes(keys: GridKeys): GridIndexes | Promise<GridIndexes>;
  abstract sort(
    criteria: GridSortOrder,
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void;
  abstract getCapability(feature: string): string | null;

  /** Moves a row before another one, or to the end for null. The position isn't used. */
  abstract move(
    key: unknown,
    referenceKey: unknown,
    position?: unknown,
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void;

  _announce(change: Omit<GridChange, 'source'>): void {
    this.handleEvent('change', { source: this, ...change });
  }
}
ZqObject.createSubclass(DataGridDataSource, DataSource, 'zq.DataGridDataSource');

registerLegacyNamespaceProp('DataGridDataSource', DataGridDataSource);
