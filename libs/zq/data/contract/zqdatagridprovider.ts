import { GenericEvent, type GenericListener } from './zqeventtarget';

/** A block of cells. A count of -1 stands for all that follow. */
export interface DataGridBlock {
  rowOffset: number;
  rowCount: number;
  columnOffset: number;
  columnCount: number;
}

export interface DataGridBodyItem {
  rowIndex: number;
  rowExtent: number;
  columnIndex: number;
  columnExtent: number;
  metadata: Record<string, unknown>;
  data: { data: unknown };
}

export interface DataGridHeaderItem {
  /** The first row or column that the header stands for, and how many. */
  index: number;
  extent: number;
  /** The first level that the header covers, and how many. Level 0 is the outermost. */
  level: number;
  depth: number;
  metadata: Record<string, unknown>;
  data: { data: unknown };
}

export interface DataGridLabelItem {
  metadata: Record<string, unknown>;
  data: { data: unknown };
}

/** What there is of the block asked for. Headers that reach beyond it come whole. */
export interface DataGridFetchResult extends DataGridBlock {
  /** That of the provider when it was asked. */
  version: number;
  /** True when no row, or no column, follows. */
  rowDone: boolean;
  columnDone: boolean;
  results: {
    databody?: DataGridBodyItem[];
    rowHeader?: DataGridHeaderItem[];
    rowEndHeader?: DataGridHeaderItem[];
    columnHeader?: DataGridHeaderItem[];
    columnEndHeader?: DataGridHeaderItem[];
    rowHeaderLabel?: DataGridLabelItem[];
    rowEndHeaderLabel?: DataGridLabelItem[];
    columnHeaderLabel?: DataGridLabelItem[];
    columnEndHeaderLabel?: DataGridLabelItem[];
  };
}

/** The contract between a data grid and what holds its cells. Having no `fetchFirst` tells it from other providers. */
export interface DataGridProvider {
  fetchByOffset(params: DataGridBlock): Promise<DataGridFetchResult>;
  getCapability(name: string): unknown;
  isEmpty(): 'yes' | 'no' | 'unknown';
  /** The number of rows, -1 when the provider can't tell. Without it, users get no further than grids have read. */
  getTotalSize?(): Promise<number>;
  /** The same for columns, asked for after each read. */
  getColumnCount?(): number;
  addEventListener(type: string, listener: GenericListener): void;
  removeEventListener(type: string, listener: GenericListener): void;
}

/** Positions hold as long as the provider's version is the same. */
interface Versioned {
  version: number;
}

export interface DataGridProviderRangeDetail extends Versioned {
  axis: 'row' | 'column';
  ranges: { offset: number; count: number }[];
  /** The keys of the rows, range by range, where the provider knows them. By these, grids find rows that have moved. */
  keys?: unknown[];
  /** The keys of removed rows that are added again at once, in another place. */
  movedKeys?: Set<unknown>;
}

export interface DataGridProviderUpdateDetail extends Versioned {
  ranges: DataGridBlock[];
}

class DataGridProviderEvent<T> extends GenericEvent<T> {
  static readonly _DETAIL = 'detail';

  constructor(type: string, detail: T) {
    super(type, { [DataGridProviderEvent._DETAIL]: detail });
  }
}

export class DataGridProviderRefreshEvent extends DataGridProviderEvent<Versioned> {
  constructor(detail: Versioned) {
    super('refresh', detail);
  }
}

export class DataGridProviderAddEvent extends DataGridProviderEvent<DataGridProviderRangeDetail> {
  constructor(detail: DataGridProviderRangeDetail) {
    super('add', detail);
  }
}

export class DataGridProviderRemoveEvent extends DataGridProviderEvent<DataGridProviderRangeDetail> {
  constructor(detail: DataGridProviderRangeDetail) {
    super('remove', detail);
  }
}

export class DataGridProviderUpdateEvent extends DataGridProviderEvent<DataGridProviderUpdateDetail> {
  constructor(detail: DataGridProviderUpdateDetail) {
    super('update', detail);
  }
}
