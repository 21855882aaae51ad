/*
 * Lets a grid read a data grid provider by position and keeps positions, totals and keys in step
 * with the provider's events. Header requests are only stored. The next fetch of cells reads a
 * block, answers them from it and then gives the cells. Each event sets the version, adjusts the
 * keys and totals and announces the change to the grid. Reads compare a block's version with that
 * of the last event, so that an older block changes neither the row keys nor a total taken from
 * its end.
 */
import { registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
import type {
  DataGridBlock,
  DataGridFetchResult,
  DataGridProvider,
  DataGridProviderRangeDetail,
  DataGridProviderUpdateDetail,
} from '../contract/zqdatagridprovider';
import type { GenericListener } from '../contract/zqeventtarget';
import { type CallbackObjects, type Callbacks, callBack } from './callbacks';
import {
  type AxisRange,
  type CellSet,
  DataGridDataSource,
  findBlock,
  type GridAxis,
  type GridIndexes,
  type GridKeys,
  type HeaderSet,
} from './grid-data-source';
import { DataGridProviderDataGridDataSourceKeyMap as KeyMap } from './grid-key-map';
import { PendingHeaders } from './pending-headers';
import { DataGridProviderCellSet, DataGridProviderHeaderSet, type ProvidedAxis } from './provided-grid-sets';

/** How often a block is read again that the provider had from before a change. */
const MAXIMUM_ATTEMPTS = 3;

/** Shows what a data grid provider has: spanning cells, and headers on all sides. */
export class DataGridProviderDataGridDataSource extends DataGridDataSource {
  /**
   * These fields are declared without being defined. A real field definition would run after
   * super() returns and could wipe out what Init had set by then.
   */
  declare provider: DataGridProvider;
  declare _headers: PendingHeaders;
  /** -1 until the provider has told that nothing follows. */
  declare _totals: Record<GridAxis, number>;
  declare _keys: Record<GridAxis, KeyMap>;
  /** Whether the provider was asked for the number of rows since all of them were new. */
  declare _wasCounted: boolean;
  /** False when rows came or went while the provider counted them. The next block asks again. */
  declare _isTotalSure: boolean;
  /** That of the last event. */
  declare _version: number;
  declare _listeners: Record<string, GenericListener>;

  constructor(provider: DataGridProvider) {
    super(provider);
  }

  override Init(provider: DataGridProvider): void {
    super.Init();
    this.provider = provider;
    this._headers = new PendingHeaders();
    this._totals = { row: -1, column: -1 };
    this._keys = { row: new KeyMap('row'), column: new KeyMap('column') };
    this._wasCounted = false;
    this._isTotalSure = true;
    this._version = 0;
    // Kept by event type, because Destroy must pass the same functions to removeEventListener for
    // them to be found.
    this._listeners = {
      add: ({ detail }) => this._followMove('insert', detail),
      remove: ({ detail }) => this._followMove('delete', detail),
      update: ({ detail }) => this._followUpdate(detail),
      refresh: ({ detail }) => this._followRefresh(detail),
    };
    for (const [type, listener] of Object.entries(this._listeners)) provider.addEventListener(type, listener);
  }

  /** Lets go of the provider, which the application may use on. */
  Destroy(): void {
    for (const [type, listener] of Object.entries(this._listeners)) {
      this.provider.removeEventListener(type, listener);
    }
  }

  override getCount(axis: GridAxis): number {
    return this._totals[axis];
  }

  override getCountPrecision(axis: GridAxis): 'exact' | 'estimate' {
    // A known number of columns is exact at once, while that of rows must also not have been
    // overtaken by a change during counting.
    const isSure = this._totals[axis] >= 0 && (axis === 'column' || this._isTotalSure);
    return isSure ? 'exact' : 'estimate';
  }

  /** Answered with the next cells. */
  override fetchHeaders(
    range: AxisRange,
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    // A later request for the same axis takes the place of one that still waits.
    this._headers.add(range, callbacks, callbackObjects);
  }

  override fetchCells(
    ranges: AxisRange[],
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    callBack(this._readCells(ranges), callbacks, callbackObjects, ranges);
  }

  override async keys({ row, column }: GridIndexes): Promise<GridKeys> {
    if (row >= 0) {
      // Reading the row first lets its own key be learned, as getAt would otherwise make one up. A
      // column of -1 means none was asked for, so column 0 serves for the read. A row beyond the
      // end gives a count of 0 and null for both keys.
      const block = { rowOffset: row, rowCount: 1, columnOffset: Math.max(column, 0), columnCount: 1 };
      const { rowCount } = await this._readBlock(block);
      if (rowCount === 0) return { row: null, column: null };
    }
    return {
      row: row >= 0 ? this._keys.row.getAt(row) : null,
      column: column >= 0 ? this._keys.column.getAt(column) : null,
    };
  }

  /** Finds only what has been read. */
  override indexes({ row, column }: GridKeys): GridIndexes {
    return { row: this._keys.row.find(row), column: this._keys.column.find(column) };
  }

  /** The application sorts, when the grid tells it that the user wants it. */
  override sort(
    _criteria: unknown,
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    refuse(callbacks, callbackObjects);
  }

  override getCapability(feature: string): string | null {
    return feature === 'sort' ? 'full' : feature === 'move' ? 'none' : null;
  }

  override move(
    _key: unknown,
    _referenceKey: unknown,
    _position?: unknown,
    callbacks?: Callbacks | null,
    callbackObjects?: CallbackObjects | null,
  ): void {
    refuse(callbacks, callbackObjects);
  }

  async _readCells(ranges: AxisRange[]): Promise<CellSet> {
    const { rows, columns } = findBlock(ranges);
    const wanted = {
      rowOffset: rows.start,
      rowCount: rows.count,
      columnOffset: columns.start,
      columnCount: columns.count,
    };
    let block: DataGridFetchResult;
    try {
      // Counting runs beside the read. It catches its own errors, so just a failed block ends up
      // in the catch below.
      [block] = await Promise.all([this._readBlock(wanted), this._countRows()]);
    } catch (error) {
      // Waiting headers have callbacks of their own and must hear of the failure too. The error is
      // then thrown on for the cells.
      this._headers.fail(rows.start, error);
      throw error;
    }
    const makeHeaders = (axis: ProvidedAxis): HeaderSet | null =>
      block.results[`${axis}Header`]?.length
        ? new DataGridProviderHeaderSet(block, axis, this._keys[axis.startsWith('row') ? 'row' : 'column'])
        : null;
    // Done before the cells are returned, so that the headers' callbacks run first. The wanted
    // start is passed because row requests are matched by it.
    this._headers.answer(
      rows.start,
      ({ axis }) => makeHeaders(axis),
      ({ axis }) => makeHeaders(`${axis}End`),
    );
    return new DataGridProviderCellSet(block, this._keys);
  }

  async _countRows(): Promise<void> {
    if (this._wasCounted && this._isTotalSure) return;
    // Set before the wait, so that a read which starts meanwhile does not count a second time.
    this._wasCounted = true;
    const { _version: version } = this;
    try {
      const total = await this.provider.getTotalSize?.();
      // A block may have reached the last row during the wait. Its total is then certain and is
      // kept. Without a total from the provider nothing changes.
      if (total === undefined || (this._totals.row >= 0 && this._isTotalSure)) return;
      // If the version was 3 when counting began and is 4 now, a total of 50 is stored as an
      // estimate and the next read counts again. A negative total is settled as unknown, which
      // spares further counting.
      this._isTotalSure = total < 0 || version === this._version;
      this._totals.row = total;
    } catch (error) {
      Logger.warn('The number of rows could not be read: %o', error);
    }
  }

  /** Reads on until the provider is done, so that whoever gets less knows that no more follows. */
  async _readBlock(wanted: DataGridBlock, attempt = 1): Promise<DataGridFetchResult> {
    let block = await this.provider.fetchByOffset(wanted);
    // The third answer is taken even if it is still too old. It then shows its cells but teaches
    // no keys and sets no total by its end.
    if (block.version < this._version && attempt < MAXIMUM_ATTEMPTS) {
      return this._readBlock(wanted, attempt + 1);
    }
    for (const axis of ['row', 'column'] as const) {
      const [offset, count, done] = [`${axis}Offset`, `${axis}Count`, `${axis}Done`] as const;
      const missing = wanted[count] - block[count];
      // An empty block ends the reading, as asking on from the same offset could go on forever.
      if (missing > 0 && block[count] > 0 && !block[done]) {
        const { rowOffset, rowCount, columnOffset, columnCount } = block;
        const shape = { rowOffset, rowCount, columnOffset, columnCount };
        // If 20 rows were wanted from 40 and 8 came, the rest is 12 rows from 48. The other axis
        // keeps the extent that was really read, so that the two parts fit together.
        const rest = { ...shape, [offset]: block[offset] + block[count], [count]: missing };
        block = join(block, await this._readBlock(rest), axis);
      }
      // An empty block that is done tells the total only at offset 0. At offset 100 it would say
      // that nothing follows, but not where the end lies.
      const isEnd = block[done] && (block[count] > 0 || block[offset] === 0);
      if (isEnd && block.version >= this._version) {
        // Offset 40 and a count of 10 give a total of 50. For rows this is certain, so no further
        // counting is needed.
        this._totals[axis] = block[offset] + block[count];
        if (axis === 'row') this._isTotalSure = true;
      }
    }
    // Asked of the provider only while no block has reached the last column.
    if (this._totals.column < 0) this._totals.column = this.provider.getColumnCount?.() ?? -1;
    this._learnKeys(block);
    return block;
  }

  _learnKeys({ results, version }: DataGridFetchResult): void {
    // The positions in a block from before the last event may belong to other rows by now, and
    // their keys would be filed in the wrong places.
    if (version < this._version) return;
    const learn = (index: number, { rowItem }: Record<string, unknown>) => {
      const { key } = (rowItem as { metadata?: { key: unknown } } | undefined)?.metadata ?? {};
      // Without a key from the provider the row keeps the one it has, or gets a made-up one when
      // asked for.
      if (key != null) this._keys.row.learn(index, key);
    };
    for (const { rowIndex, metadata } of results.databody ?? []) learn(rowIndex, metadata);
    for (const { index, metadata } of results.rowHeader ?? []) learn(index, metadata);
  }

  /** The positions of additions hold one after the other, those of removals from before all of them. */
  _followMove(
    operation: 'insert' | 'delete',
    { axis, ranges, version, keys: givenKeys, movedKeys }: DataGridProviderRangeDetail,
  ): void {
    this._version = version;
    const isInsert = operation === 'insert';
    const places = ranges.flatMap(({ offset, count }) => Array.from({ length: count }, (_, i) => offset + i));
    const keys = this._keys[axis];
    // The keys of removed rows must be fetched here, before the loop below drops them. For
    // additions they are known only if the event brings them.
    const known = givenKeys ?? (isInsert ? undefined : places.map((place) => keys.getAt(place)));
    let told = 0;
    // Removals run from the highest offset down, so that taking out one range does not shift those
    // still to come. With ranges at 2 and 8, the one at 8 goes first. Additions keep their order,
    // since each offset counts on the ones before it.
    for (const { offset, count } of isInsert ? ranges : ranges.toSorted((a, b) => b.offset - a.offset)) {
      // The given keys form one list across the ranges, and told is where the part of this range
      // begins.
      if (isInsert) keys.insert(offset, count, givenKeys?.slice(told, told + count));
      else keys.remove(offset, count);
      told += count;
    }
    // An unknown total stays at -1, since adding to it would make it look like a real one.
    if (this._totals[axis] >= 0) this._totals[axis] += isInsert ? places.length : -places.length;
    // The axis that did not move is filled with the other value: -1 among indexes, null among
    // keys.
    const make = <T>(place: T, other: T) =>
      axis === 'row' ? { row: place, column: other } : { row: other, column: place };
    this._announce({
      operation,
      indexes: places.map((place) => make(place, -1)),
      ...(known && { keys: known.map((key) => make(key, null)) }),
      ...(movedKeys && { movedKeys }),
    });
  }

  _followUpdate({ ranges, version }: DataGridProviderUpdateDetail): void {
    // A negative row count stands for all rows, which can be announced only as a reread.
    const isOfAll = ranges.some(({ rowCount }) => rowCount < 0);
    // With a new version the rows have also moved.
    if (isOfAll && version !== this._version) {
      this._keys.row.clear();
      this._totals.row = -1;
      this._wasCounted = false;
    }
    // Stored after the comparison above, which needs the version from before this event.
    this._version = version;
    if (isOfAll) {
      this._announce({ operation: 'reread' });
      return;
    }
    const rows = ranges.flatMap(({ rowOffset, rowCount }) =>
      Array.from({ length: rowCount }, (_, i) => rowOffset + i),
    );
    this._announce({ operation: 'update', indexes: rows.map((row) => ({ row, column: -1 })) });
  }

  /** Columns keep their keys, and with them the widths that users gave them. */
  _followRefresh({ version }: { version: number }): void {
    this._version = version;
    this._keys.row.clear();
    this._totals = { row: -1, column: -1 };
    // Makes the next read count the rows again, even if the provider was asked before.
    this._wasCounted = false;
    this._announce({ operation: 'refresh' });
  }
}
ZqObject.createSubclass(
  DataGridProviderDataGridDataSource,
  DataGridDataSource,
  'zq.DataGridProviderDataGridDataSource',
);

function refuse(callbacks?: Callbacks | null, callbackObjects?: CallbackObjects | null): void {
  // The refusal goes to the error callback instead of being thrown, and success is not called.
  const error = new Error('The application decides where the rows of a data grid provider stand');
  callbacks?.error?.call(callbackObjects?.error, error);
}

/** Puts a block behind another one. Items that reach into both come twice, which nobody minds. */
function join(block: DataGridFetchResult, next: DataGridFetchResult, axis: GridAxis): DataGridFetchResult {
  // Taken from both blocks, as the later one may have a kind of item that the first lacked.
  const names = new Set([...Object.keys(block.results), ...Object.keys(next.results)]) as Set<
    keyof DataGridFetchResult['results']
  >;
  const results: Record<string, unknown[]> = {};
  for (const name of names) {
    const [own, others] = [block.results[name] ?? [], next.results[name] ?? []];
    // Labels belong to levels, not to positions, so both blocks bring the same kind and adding
    // them up would double them.
    results[name] = name.endsWith('Label') ? own : [...own, ...others];
  }
  return {
    ...block,
    version: Math.min(block.version, next.version),
    [`${axis}Count`]: block[`${axis}Count`] + next[`${axis}Count`],
    [`${axis}Done`]: next[`${axis}Done`],
    results,
  };
}

registerLegacyNamespaceProp('DataGridProviderDataGridDataSource', DataGridProviderDataGridDataSource);

export default DataGridProviderDataGridDataSource;
