/*
 * Answers a data grid's requests for cells and headers with the rows of a flattened tree. The base
 * class holds the rows; `_layout` turns a batch of them into cells and headers. A request for row
 * headers reads nothing: it waits in `_headers` until `_readCells` has fetched rows, and then
 * succeeds or fails with them. Changes arrive through the overridden row methods and leave as
 * "change" events in the grid's own form.
 */
import { registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import { type CallbackObjects, type Callbacks, callBack } from '../../grid/callbacks';
import { GridLayout, type GridRow } from '../../grid/flat-grid';
import {
  type AxisRange,
  type CellSet,
  findBlock,
  type GridAxis,
  type GridChange,
  type GridDataSource,
  type GridIndexes,
  type GridKeys,
  type GridSortOrder,
  type HeaderSet,
} from '../../grid/grid-data-source';
import { PendingHeaders } from '../../grid/pending-headers';
import { listNodes, type NodeSet, type TreeDataSource } from './tree-data-source';
import {
  FlattenedTreeDataSource,
  type FlattenedTreeOptions,
  type RemovedRow,
} from './zqflattenedtreedatasource';

export interface FlattenedTreeDataGridOptions extends FlattenedTreeOptions {
  /** The attributes to show, in the order of the columns. */
  columns: string[];
  /** The attribute that is the header of each row. Default: none. */
  rowHeader?: string | null;
}

function toRows(nodes: NodeSet<unknown, object>): GridRow[] {
  return listNodes(nodes).map(({ data, metadata }) => ({ key: metadata.key, data }));
}

/** Shows a tree in a data grid whose rows can be expanded. */
export class FlattenedTreeDataGridDataSource
  extends FlattenedTreeDataSource<unknown, object>
  implements GridDataSource
{
  declare _layout: GridLayout;
  declare _headers: PendingHeaders;

  constructor(tree: TreeDataSource<unknown, object>, options: FlattenedTreeDataGridOptions) {
    super(tree, options);
  }

  override Init(tree: TreeDataSource<unknown, object>, options: FlattenedTreeDataGridOptions): void {
    super.Init(tree, options);
    this._layout = new GridLayout(options.columns, options.rowHeader ?? null);
    this._headers = new PendingHeaders();
  }

  /** -1 for rows until the last one has been read. */
  getCount(axis: GridAxis): number {
    if (axis === 'column') return this._layout.columns?.length ?? 0;
    // With rows 0 to 9 held and none to follow, `end` is 9 and the count 10. A complete but empty
    // tree has `end` -1, which gives 0.
    return this.isComplete() ? this.getFetchedRange().end + 1 : -1;
  }

  getCountPrecision(axis: GridAxis): 'exact' | 'estimate' {
    // A count of 0 is exact too; only -1 makes it an estimate.
    return this.getCount(axis) < 0 ? 'estimate' : 'exact';
  }

  /** Those of rows are answered with the cells of the same rows. */
  fetchHeaders(
    range: AxisRange,
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    // Column headers need no rows, so they are answered at once, before this method returns.
    if (range.axis === 'row') this._headers.add(range, callbacks, callbackObjects);
    else
      callbacks?.success?.call(callbackObjects?.success, this._layout.makeColumnHeaders(range), range, null);
  }

  fetchCells(
    ranges: AxisRange[],
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    callBack(this._readCells(ranges), callbacks, callbackObjects, ranges);
  }

  /** Finds only rows that have been read. */
  async keys({ row, column }: GridIndexes): Promise<GridKeys> {
    return { row: this.getKey(row), column: this._layout.columns?.[column] ?? null };
  }

  async indexes({ row, column }: GridKeys): Promise<GridIndexes> {
    // A column that isn't shown gives -1, like a row that isn't held.
    return { row: this.getIndex(row), column: this._layout.columns?.indexOf(column as string) ?? -1 };
  }

  /** Sorts the children of each row. */
  sort(
    criteria: GridSortOrder,
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    // The axis is set after the criteria are spread, so it is "column" whatever they say.
    this._tree.sort(
      { ...criteria, axis: 'column' },
      {
        success: () => {
          // Noted only when the tree has sorted, so a failure keeps the former order. It must be
          // in place before `refresh`, and the caller hears of success last.
          this._layout.order = criteria;
          this.refresh();
          callbacks?.success?.call(callbackObjects?.success);
        },
        error: (status: unknown) => callbacks?.error?.call(callbackObjects?.error, status),
      },
    );
  }

  getCapability(feature: string): string | null {
    // A tree that sorts in full lets the grid sort by column; anything else means no sorting.
    return feature === 'sort' && this._tree.getCapability('sort') === 'full' ? 'column' : null;
  }

  async _readCells(ranges: AxisRange[]): Promise<CellSet> {
    const { rows, columns } = findBlock(ranges);
    const { start } = rows;
    let fetched: GridRow[];
    try {
      fetched = toRows(await this._readRows(rows));
    } catch (error) {
      // The waiting header requests fail with the same error, or they would stay unanswered.
      // Throwing it again passes it to the callbacks of `fetchCells`.
      this._headers.fail(start, error);
      throw error;
    }
    // Headers are made from the rows just fetched, which saves a second read and keeps them in
    // step with the cells.
    this._headers.answer(start, () => this._layout.makeRowHeaders(fetched, start));
    return this._layout.makeCells(fetched, start, columns);
  }

  /**
   * The parent doesn't matter here, since `index` is already the position in the flat list.
   */
  override insertRows(index: number, _parentKey: unknown, nodes: NodeSet<unknown, object>): void {
    this._tellNodes('insert', index, nodes);
  }

  override updateRows(index: number, nodes: NodeSet<unknown, object>): void {
    this._tellNodes('update', index, nodes);
  }

  /**
   * Only keys and indexes are told, as there are no cells to show for rows that are gone.
   */
  override removeRows(rows: RemovedRow[]): void {
    this._tell('delete', rows);
  }

  override resetRows(): void {
    this.handleEvent('change', { source: this, operation: 'refresh' });
  }

  /**
   * Nodes follow one another from `index` on: two of them at 5 become rows 5 and 6. When the
   * layout makes no row headers, the change has no `header` at all.
   */
  _tellNodes(operation: 'insert' | 'update', index: number, nodes: NodeSet<unknown, object>): void {
    const rows = toRows(nodes);
    const header = this._layout.makeRowHeaders(rows, index);
    const result = this._layout.makeCells(rows, index);
    this._tell(
      operation,
      rows.map(({ key }, i) => ({ key, index: index + i })),
      { result, ...(header && { header }) },
    );
  }

  /**
   * Keys and indexes run in parallel, one entry per row. Whole rows are meant, so the column is
   * null or -1: key "a" at 5 gives `{ row: "a", column: null }` and `{ row: 5, column: -1 }`.
   */
  _tell(
    operation: GridChange['operation'],
    rows: { key: unknown; index: number }[],
    sets?: { result: CellSet; header?: HeaderSet },
  ): void {
    const change: GridChange = {
      source: this,
      operation,
      ...sets,
      keys: rows.map(({ key }) => ({ row: key, column: null })),
      indexes: rows.map(({ index }) => ({ row: index, column: -1 })),
    };
    this.handleEvent('change', change);
  }
}
ZqObject.createSubclass(
  FlattenedTreeDataGridDataSource,
  FlattenedTreeDataSource,
  'zq.FlattenedTreeDataGridDataSource',
);

registerLegacyNamespaceProp('FlattenedTreeDataGridDataSource', FlattenedTreeDataGridDataSource);

export default FlattenedTreeDataGridDataSource;
