import ko from 'knockout';
import { registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import { endWithView, makeWeakListener } from '../../contract/listening';
import type { CallbackObjects, Callbacks } from '../../grid/callbacks';
import { readCell } from '../../grid/cell-record';
import { GridLayout, type GridRow, type RowHeaderOption, readRowHeader } from '../../grid/flat-grid';
import {
  type AxisRange,
  type CellSet,
  DataGridDataSource,
  findBlock,
  type GridAxis,
  type GridChange,
  type GridIndexes,
  type GridKeys,
  type GridSortOrder,
  NO_SUCH_ROW,
} from '../../grid/grid-data-source';
import { compareKeys } from '../item-order';
import { readValue } from '../read-value';

export interface ArrayDataGridDataSourceOptions {
  /** The attributes to show, in the order of the columns. Default: those of the first row. */
  columns?: string[];
  /** Default: the keys of the rows. */
  rowHeader?: RowHeaderOption;
}

type Rows<D> = D[] | ko.ObservableArray<D>;
type ArrayChanges<D> = ko.utils.ArrayChanges<D>;

/** Feeds a data grid with rows in memory, and follows an observable list. Sorting leaves the application's list alone. */
export class ArrayDataGridDataSource<D extends object = object> extends DataGridDataSource {
  declare data: Rows<D>;
  declare _layout: GridLayout;
  /** The rows in the order in which the grid shows them. */
  declare _rows: D[];
  /** The application's rows as they were when `_rows` was made of them. */
  declare _known: D[];
  /** The keys of the rows, which they keep wherever they go. */
  declare _keys: WeakMap<D, number>;
  declare _lastKey: number;
  /** Rows of an observable list that have come, gone or moved, of which nobody was told yet. */
  declare _touched: Set<D>;

  constructor(data: Rows<D>, options?: ArrayDataGridDataSourceOptions) {
    super(data, options);
  }

  override Init(data: Rows<D>, options: ArrayDataGridDataSourceOptions = {}): void {
    this.data = data;
    this._layout = new GridLayout(options.columns, readRowHeader(options.rowHeader));
    this._keys = new WeakMap();
    this._lastKey = -1;
    this._known = [];
    this._rows = [];
    this._touched = new Set();
    this._update();
    if (ko.isObservableArray(data)) followRows(data, this);
    super.Init();
  }

  /** The application's rows. */
  getDataArray(): D[] {
    return ko.utils.peekObservable(this.data) as D[];
  }

  override getCount(axis: GridAxis): number {
    // Who only counts needn't have everybody told of changes.
    if (axis === 'row') return this.getDataArray().length;
    this._learnColumns();
    return (this._layout.columns ?? []).length;
  }

  override getCountPrecision(): 'exact' {
    return 'exact';
  }

  override fetchHeaders(
    range: AxisRange,
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    this._update();
    const headers =
      range.axis === 'column'
        ? this._layout.makeColumnHeaders(range)
        : this._layout.makeRowHeaders(this._describe(range), range.start);
    callbacks?.success?.call(callbackObjects?.success, headers, range, null);
  }

  override fetchCells(
    ranges: AxisRange[],
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    let cells: CellSet;
    try {
      const { rows, columns } = findBlock(ranges);
      this._update();
      cells = this._layout.makeCells(this._describe(rows), rows.start, columns);
    } catch (error) {
      callbacks?.error?.call(callbackObjects?.error, error, ranges);
      return;
    }
    callbacks?.success?.call(callbackObjects?.success, cells, ranges);
  }

  override keys({ row, column }: GridIndexes): GridKeys {
    return { row: this._keys.get(this._rows[row]) ?? null, column: this._layout.columns?.[column] ?? null };
  }

  override indexes({ row, column }: GridKeys): GridIndexes {
    return {
      row: this._findRow(row),
      column: this._layout.columns?.indexOf(column as string) ?? -1,
    };
  }

  override sort(
    { key, direction }: GridSortOrder,
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    this._update();
    this._layout.order = { key, direction };
    this._sort();
    callbacks?.success?.call(callbackObjects?.success);
  }

  override getCapability(feature: string): string | null {
    return feature === 'sort' ? 'column' : null;
  }

  /** The application's list follows. */
  override move(
    key: unknown,
    referenceKey: unknown,
    _position?: unknown,
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    this._update();
    const row = this._rows[this._findRow(key)];
    const reference = referenceKey == null ? null : this._rows[this._findRow(referenceKey)];
    if (!row || reference === undefined) {
      callbacks?.error?.call(callbackObjects?.error, new Error(NO_SUCH_ROW));
      return;
    }
    // Before itself it stays where it is.
    const follower = reference === row ? this._rows[this._rows.indexOf(row) + 1] : reference;
    const { data } = this;
    data.splice(data.indexOf(row), 1);
    if (follower) data.splice(data.indexOf(follower), 0, row);
    else data.push(row);
    this._touched.add(row);
    this._tellTouched();
    callbacks?.success?.call(callbackObjects?.success);
  }

  /** A plain list tells nobody of its changes. */
  _update(): void {
    this._tellTouched();
    const rows = this.getDataArray();
    const isKnown = rows.length === this._known.length && rows.every((row, i) => row === this._known[i]);
    if (!isKnown) {
      this._known = [...rows];
      this._rows = [...rows];
      for (const row of rows) if (!this._keys.has(row)) this._keys.set(row, ++this._lastKey);
      this._sort();
    }
    this._learnColumns();
  }

  _learnColumns(): void {
    const [first] = this.getDataArray();
    if (first) this._layout.learn(Object.keys(first));
  }

  _sort(): void {
    const { order } = this._layout;
    if (!order) return;
    const direction = order.direction === 'descending' ? -1 : 1;
    const read = (row: D) => readValue(readCell(row, order.key), row);
    this._rows = this._rows.toSorted((row1, row2) => direction * compareKeys(read(row1), read(row2)));
  }

  _findRow(key: unknown): number {
    return this._rows.findIndex((row) => this._keys.get(row) === key);
  }

  _describe({ start, count }: AxisRange): GridRow[] {
    return this._rows.slice(start, start + count).map((data) => ({ key: this._keys.get(data), data }));
  }

  /** Takes in changes of an observable list, and tells of them when the code that makes them has ended. */
  _touch(rows: D[]): void {
    if (this._touched.size === 0) queueMicrotask(() => this._tellTouched());
    for (const row of rows) this._touched.add(row);
  }

  /** A row that pages take out and put in again by two changes has moved. */
  _tellTouched(): void {
    const touched = this._touched;
    if (touched.size === 0) return;
    this._touched = new Set();
    const updated = this._takeOver(touched);
    const select = (list: D[]) => list.filter((row) => touched.has(row) && !updated.has(row));
    const come = select(this.getDataArray());
    this._remove(select(this._known), come);
    this._insert(come, updated.size > 0);
    if (updated.size > 0) this._announce({ operation: 'update', ...this._describeChange(updated) });
  }

  /**
   * Lets new records go on as the rows whose headers or ids they have. Gives those that stay where they are; others have
   * moved.
   */
  _takeOver(touched: Set<D>): Set<D> {
    const layout = this._layout;
    const { rowHeader } = layout;
    const rows = this.getDataArray();
    const present = new Set(rows);
    const gone = this._known.filter((row) => !present.has(row));
    const come = rows.filter((row) => !this._keys.has(row));
    const identify = (row: D) => readCell(row, typeof rowHeader === 'string' ? rowHeader : 'id');
    const heirs = findHeirs(gone, come, identify);
    // Where nothing else tells records apart, their place does.
    const [first] = gone;
    const isReplaced =
      gone.length === 1 && come.length === 1 && this._known.indexOf(first) === rows.indexOf(come[0]);
    if (isReplaced && !layout.order && identify(first) == null) heirs.set(first, come[0]);
    // A list of other records comes in the page's order, and its headers tell of none.
    const isOtherList = gone.length === this._known.length && heirs.size < Math.max(gone.length, rows.length);
    if (isOtherList) layout.order = null;
    if (heirs.size === 0) return new Set();
    for (const [old, row] of heirs) {
      this._keys.set(row, this._keys.get(old) as number);
      this._keys.delete(old);
    }
    const replace = (row: D) => heirs.get(row) ?? row;
    this._known = this._known.map(replace);
    this._rows = this._rows.map(replace);
    const updated = new Set(heirs.values());
    const select = (list: D[]) => list.filter((row) => !touched.has(row) || updated.has(row));
    const places = select(rows);
    // Sorted rows stay where they are, whatever their order in the application's list.
    const isInPlace = layout.order || select(this._rows).every((row, i) => row === places[i]);
    return isInPlace ? updated : new Set();
  }

  /** @param moved those that come back at once in another place, among others */
  _remove(rows: D[], moved: D[]): void {
    const removed = new Set(rows);
    const change = this._describeChange(removed);
    this._rows = this._rows.filter((row) => !removed.has(row));
    this._known = [...this.getDataArray()];
    const movedKeys = new Set(moved.map((row) => this._keys.get(row)));
    if (rows.length > 0) this._announce({ operation: 'delete', ...change, movedKeys });
  }

  /** @param isReload whether the page has loaded the other rows anew with them */
  _insert(rows: D[], isReload: boolean): void {
    this._known = [...this.getDataArray()];
    for (const row of rows) if (!this._keys.has(row)) this._keys.set(row, ++this._lastKey);
    if (this._layout.order) this._insertSorted(rows);
    else this._rows = [...this._known];
    const change = this._describeChange(new Set(rows));
    if (rows.length > 0) this._announce({ operation: 'insert', ...change, isReload });
  }

  /** Each row goes before the one that it precedes in the application's list: it was put there on purpose. */
  _insertSorted(rows: D[]): void {
    for (const row of rows.toReversed()) {
      const place = this._rows.indexOf(this._known[this._known.indexOf(row) + 1]);
      this._rows.splice(place < 0 ? this._rows.length : place, 0, row);
    }
  }

  _describeChange(rows: Set<D>): Pick<GridChange, 'keys' | 'indexes'> {
    const places = this._rows.flatMap((row, place) => (rows.has(row) ? place : []));
    return {
      keys: places.map((place) => ({ row: this._keys.get(this._rows[place]), column: null })),
      indexes: places.map((row) => ({ row, column: -1 })),
    };
  }
}
ZqObject.createSubclass(ArrayDataGridDataSource, DataGridDataSource, 'zq.ArrayDataGridDataSource');

/** Finds the new record for each row whose record has gone. What several of them have tells nothing. */
function findHeirs<D>(gone: D[], come: D[], read: (row: D) => unknown): Map<D, D> {
  const index = (rows: D[]) => {
    const byIdentity = new Map<unknown, D | null>();
    for (const row of rows) {
      const identity = read(row);
      byIdentity.set(identity, byIdentity.has(identity) ? null : row);
    }
    return byIdentity;
  };
  const heirs = new Map<D, D>();
  const byIdentity = index(come);
  for (const [identity, row] of index(gone)) {
    const heir = byIdentity.get(identity);
    if (identity != null && row && heir) heirs.set(row, heir);
  }
  return heirs;
}

// Apart from the class, so that nothing here holds the source.
function followRows<D extends object>(rows: ko.ObservableArray<D>, source: ArrayDataGridDataSource<D>): void {
  const listener = makeWeakListener(source, (alive, changes: ArrayChanges<D>) =>
    alive._touch(changes.map(({ value }) => value)),
  );
  const subscription = rows.subscribe(listener, null, 'arrayChange');
  endWithView(source, subscription, (held) => held.dispose());
}

registerLegacyNamespaceProp('ArrayDataGridDataSource', ArrayDataGridDataSource);

export default ArrayDataGridDataSource;
