/*
 * Lets a table work with a flattened tree. Reads, expansion and key lookups go down to the wrapped
 * rows, whose nodes are reshaped into table rows, while changes in those rows come back up as
 * table events through functions that Init puts on them. Sorting reaches past the flattened rows
 * to the tree beneath and then has them refreshed.
 */
import { type EventHandler, registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import type { SizeConfidence } from '../../contract/zqpagingmodel';
import {
  type RowSet,
  type SortOrder,
  type SortResult,
  TableDataSource,
  type TableFetchResult,
  type TableRow,
  toRowSet,
  toSortResult,
} from './table-data-source';
import { listNodes, type NodeMetadata, type NodeSet, type TreeDataSource } from './tree-data-source';
import type { FlattenedTreeDataSource } from './zqflattenedtreedatasource';

const EXPANDER_EVENTS = ['expand', 'collapse'];

/** Shows a tree in a table whose rows can be expanded. */
export class FlattenedTreeTableDataSource<K = unknown, D = unknown> extends TableDataSource<K, D> {
  /**
   * Only declared, so that no field initializer can run after super() and wipe out what Init has
   * set by then.
   */
  declare _rows: FlattenedTreeDataSource<K, D>;

  constructor(rows: FlattenedTreeDataSource<K, D>) {
    super(rows);
  }

  override Init(rows: FlattenedTreeDataSource<K, D>): void {
    super.Init();
    this._rows = rows;
    const { EventType } = TableDataSource;
    // These four are assigned, not added: a second table source over the same rows would take the
    // calls away from the first. Removed rows go to toRowSet as they come, while node sets have to
    // be unpacked first.
    rows.insertRows = (_index, _parentKey, nodes) => this.handleEvent(EventType.ADD, describeNodes(nodes));
    rows.removeRows = (removed) => this.handleEvent(EventType.REMOVE, toRowSet(removed));
    rows.updateRows = (_index, nodes) => this.handleEvent(EventType.CHANGE, describeNodes(nodes));
    rows.resetRows = () => this.handleEvent(EventType.RESET, null);
  }

  /**
   * The wrapped rows end together with this source, so they can't be shared with one that lives
   * longer.
   */
  Destroy(): void {
    this._rows.Destroy();
  }

  override on(eventType: string, handler: EventHandler): void {
    // The choice here has to match the one in off, or a handler would be looked for where it was
    // never registered.
    if (EXPANDER_EVENTS.includes(eventType)) this._rows.on(eventType, handler);
    else super.on(eventType, handler);
  }

  override off(eventType: string, handler?: EventHandler): void {
    if (EXPANDER_EVENTS.includes(eventType)) this._rows.off(eventType, handler);
    else super.off(eventType, handler);
  }

  expand(key: K): void {
    this._rows.expand(key);
  }

  collapse(key: K): void {
    this._rows.collapse(key);
  }

  _isExpanded(key: K): boolean {
    return this._rows._isExpanded(key);
  }

  getWrappedDataSource(): TreeDataSource<K, D> {
    return this._rows.getWrappedDataSource();
  }

  override async at(index: number): Promise<TableRow<K, D> | null> {
    const { data, keys } = await this._readRows(index, 1);
    // An empty block means that there is no row at this position.
    return data.length > 0 ? { data: data[0], key: keys[0], index } : null;
  }

  /** Finds only rows that have been read. */
  override async get(key: K): Promise<TableRow<K, D> | null> {
    const index = this._rows.getIndex(key);
    return index < 0 ? null : this.at(index);
  }

  /** Sorts the children of each row. */
  override async sort(criteria?: SortOrder | null): Promise<SortResult> {
    // Without criteria the last order is applied again; if there has been none, nothing is sorted
    // and no event is sent.
    const order = criteria ?? this.sortCriteria;
    if (!order) return toSortResult(null);
    await new Promise((success, error) =>
      this._rows.getWrappedDataSource().sort({ ...order, axis: 'column' }, { success, error }),
    );
    // Kept only now, since a failed sort rejects above and must leave the earlier order in place.
    this.sortCriteria = order;
    // Whoever has asked for it finishes first.
    await new Promise((resolve) => setTimeout(resolve));
    this._rows.refresh();
    this.handleEvent(TableDataSource.EventType.RESET, null);
    return toSortResult(order);
  }

  /** -1 until the last row has been read. */
  override totalSize(): number {
    // The range ends with the last row itself, so an end of 9 makes 10 rows.
    return this._rows.isComplete() ? this._rows.getFetchedRange().end + 1 : -1;
  }

  override totalSizeConfidence(): SizeConfidence {
    return this._rows.isComplete() ? 'actual' : 'atLeast';
  }

  override getCapability(feature: string): string | null {
    return this._rows.getWrappedDataSource().getCapability(feature);
  }

  /** What the row expanders in the table need to know. */
  override _getMetadata(index: number): NodeMetadata<K> | null {
    return this._rows.getRowMetadata(index);
  }

  override async _readRows(startIndex: number, pageSize: number): Promise<TableFetchResult<K, D>> {
    const nodes = await this._rows._readRows({ start: startIndex, count: pageSize });
    const { data, keys } = describeNodes(nodes);
    return { data, keys, startIndex };
  }
}
ZqObject.createSubclass(FlattenedTreeTableDataSource, TableDataSource, 'zq.FlattenedTreeTableDataSource');

function describeNodes<K, D>(nodes: NodeSet<K, D>): RowSet<K, D> {
  return toRowSet(listNodes(nodes).map(({ data, metadata, index }) => ({ data, key: metadata.key, index })));
}

registerLegacyNamespaceProp('FlattenedTreeTableDataSource', FlattenedTreeTableDataSource);

export default FlattenedTreeTableDataSource;
