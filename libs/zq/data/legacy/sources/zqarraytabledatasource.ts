import ko from 'knockout';
import { registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import { endWithView, makeWeakListener } from '../../contract/listening';
import type { SizeConfidence } from '../../contract/zqpagingmodel';
import { compareKeys, type ItemOrder, makeItemComparator } from '../item-order';
import { readValue } from '../read-value';
import { RowKeys } from './row-keys';
import { RowStore, type StoredRow, storeRow } from './row-store';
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

export interface ArrayTableDataSourceOptions {
  /** The attribute that holds a row's key, or several for a key of several values. Default: "id", else all of them. */
  idAttribute?: string | string[];
}

interface ChangeOptions {
  silent?: boolean;
}

type Rows<D> = D[] | ko.ObservableArray<D>;
type ArrayChanges<D> = ko.utils.ArrayChanges<D>;

/** Feeds a table or list with rows in memory. It keeps copies of them, and follows an observable list. */
export class ArrayTableDataSource<K = unknown, D = unknown> extends TableDataSource<K, D> {
  declare data: Rows<D>;
  declare options: ArrayTableDataSourceOptions;
  /** The order for `sort`, in place of its criteria: see `ItemOrder`. */
  declare comparator?: ItemOrder<D> | null;
  /** Absent until somebody reads. */
  declare _store?: RowStore<K, D>;
  /** The order that the rows are in since they were sorted. */
  declare _compare?: (row1: D, row2: D) => number;
  declare _subscription?: ko.Subscription;

  constructor(data: Rows<D>, options?: ArrayTableDataSourceOptions) {
    super(data, options);
  }

  override Init(data: Rows<D>, options: ArrayTableDataSourceOptions = {}): void {
    super.Init();
    this.data = data;
    this.options = options;
  }

  override async at(index: number): Promise<TableRow<K, D> | null> {
    return this._load().at(index);
  }

  override async get(key: K): Promise<TableRow<K, D> | null> {
    return this._load().find(key);
  }

  /** Puts rows at the end, or where they belong when the source has been sorted. */
  async add(rows: D | D[], options: ChangeOptions = {}): Promise<RowSet<K, D>> {
    const { length } = this._load();
    const added = [rows].flat().map((row, i) => ({ row: storeRow(row as D), index: length + i }));
    return this._insert(added, options.silent);
  }

  /** Removes rows. Records that hold only their keys will do. */
  async remove(rows: D | D[], options: ChangeOptions = {}): Promise<RowSet<K, D>> {
    const store = this._load();
    const given = [rows].flat().filter((row) => row != null);
    const keys = given.map((row) => store.keys.read(row));
    const indexes = keys.map((key) => store.find(key)?.index ?? -1);
    return this._removeAt(indexes, options.silent);
  }

  /** Replaces the rows, or reads the same ones again. */
  async reset(
    data?: Rows<D> | null,
    options: ChangeOptions & { previousRows?: unknown } = {},
  ): Promise<void> {
    options.previousRows = this._store;
    if (data) this.data = data;
    this._store = undefined;
    this._compare = undefined;
    this._subscription?.dispose();
    this._subscription = undefined;
    if (!options.silent) this.handleEvent(TableDataSource.EventType.RESET, null);
  }

  override async sort(criteria?: SortOrder | null): Promise<SortResult> {
    const order = criteria ?? this.sortCriteria;
    const compare = this._makeComparator(order);
    if (compare) this._load().sort(compare);
    this._compare = compare;
    this.sortCriteria = order;
    const result = toSortResult(order);
    this.handleEvent(TableDataSource.EventType.SORT, result);
    return result;
  }

  override totalSize(): number {
    return this._load().length;
  }

  override totalSizeConfidence(): SizeConfidence {
    return 'actual';
  }

  override getCapability(feature: string): string | null {
    return feature === 'sort' ? 'full' : null;
  }

  override async _readRows(start: number, pageSize: number): Promise<TableFetchResult<K, D>> {
    const store = this._load();
    const startIndex = Math.min(start, store.length);
    const end = pageSize < 0 ? store.length : Math.min(startIndex + pageSize, store.length);
    const rows = Array.from(
      { length: end - startIndex },
      (_, i) => store.at(startIndex + i) as TableRow<K, D>,
    );
    const { data, keys } = toRowSet(rows);
    return { data, keys, startIndex };
  }

  _load(): RowStore<K, D> {
    if (!this._store) {
      this._store = new RowStore(ko.utils.peekObservable(this.data), new RowKeys(this.options.idAttribute));
      if (ko.isObservableArray(this.data)) this._subscription = followRows(this.data, this);
    }
    return this._store;
  }

  _makeComparator(order: SortOrder | null): ((row1: D, row2: D) => number) | undefined {
    const direction = order?.direction === 'descending' ? -1 : 1;
    if (this.comparator) return makeItemComparator(this.comparator, { read: readAttribute, direction });
    if (order?.direction === 'ascending') {
      return makeItemComparator((row: D) => readAttribute(row, order.key), { read: readAttribute });
    }
    // Here a text counts as a whole, and not by its parts.
    return order?.direction === 'descending'
      ? (row1, row2) => compareKeys(readAttribute(row2, order.key), readAttribute(row1, order.key))
      : undefined;
  }

  /** @param added the rows with their positions, which hold unless the source has been sorted */
  _insert(added: { row: StoredRow<D>; index: number }[], silent?: boolean): RowSet<K, D> {
    const store = this._load();
    for (const { row, index } of added) {
      const place = this._compare ? store.findPlace(row.data, this._compare) : Math.min(index, store.length);
      store.insert(place, row);
    }
    const rows = store.locate(new Set(added.map(({ row }) => row)));
    return this._announce(TableDataSource.EventType.ADD, rows, silent);
  }

  _removeAt(indexes: number[], silent?: boolean): RowSet<K, D> {
    const store = this._load();
    const known = new Set(indexes.filter((index) => index >= 0));
    const rows = Array.from(known, (index) => store.at(index) as TableRow<K, D>);
    for (const index of [...known].sort((a, b) => b - a)) store.remove(index);
    return this._announce(TableDataSource.EventType.REMOVE, rows, silent);
  }

  _announce(eventType: string, rows: TableRow<K, D>[], silent?: boolean): RowSet<K, D> {
    const rowSet = toRowSet(rows.toSorted((row1, row2) => row1.index - row2.index));
    if (!silent && rows.length > 0) this.handleEvent(eventType, rowSet);
    return rowSet;
  }

  /** Takes over what has changed in the observable list. The source may be in another order, so rows are looked up. */
  _followList(changes: ArrayChanges<D>): void {
    const gone = changes.filter(({ status }) => status === 'deleted').map(({ value }) => value);
    const removed = this._load().findCopies(gone);
    this._removeAt(removed.map(({ index }) => index));
    const added = changes.filter(({ status }) => status === 'added');
    // What a page has written into a row stays when the row only moves.
    const moved = new Map(removed.map(({ row }) => [row.original, row]));
    this._insert(added.map(({ value, index }) => ({ row: moved.get(value) ?? storeRow(value), index })));
  }
}
ZqObject.createSubclass(ArrayTableDataSource, TableDataSource, 'zq.ArrayTableDataSource');

function readAttribute(row: unknown, name: string): unknown {
  return readValue((row as Record<string, unknown> | null)?.[name], row);
}

// Apart from the class, so that nothing here holds the source.
function followRows<D>(
  rows: ko.ObservableArray<D>,
  source: ArrayTableDataSource<unknown, D>,
): ko.Subscription {
  const listener = makeWeakListener(source, (alive, changes: ArrayChanges<D>) => alive._followList(changes));
  const subscription = rows.subscribe(listener, null, 'arrayChange');
  endWithView(source, subscription, (held) => held.dispose());
  return subscription;
}

registerLegacyNamespaceProp('ArrayTableDataSource', ArrayTableDataSource);

export default ArrayTableDataSource;
