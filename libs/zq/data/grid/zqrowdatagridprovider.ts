/*
 * Turns the rows of a data provider into the cells, headers and labels of a grid. A fetch notes
 * the keys of its rows by position, settles the columns, then the column headers made from them,
 * then the labels made from both, and cuts the wanted block out of the result. Mutations,
 * refreshes and expanded tree rows are looked up in the same cache of keys and sent on as grid
 * events. The version goes along with results and events, and keeps a fetch that began before rows
 * moved from filling the cache.
 */
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import type {
  DataProvider,
  DataProviderAddOperationEventDetail,
  DataProviderCapabilities,
  DataProviderMutationEventDetail,
  DataProviderOperationEventDetail,
  DataProviderRefreshEventDetail,
  FetchByOffsetResults,
  FetchListParameters,
  Item,
  SortCriterion,
} from '../contract/data-provider';
import { isPartial } from '../contract/data-provider-events';
import { getMovedKeys } from '../contract/event-rows';
import { type Criteria, giveAllInOrder, haveSameCriteria } from '../contract/fetch-criteria';
import { makeJoiningListener, type ProviderEvent } from '../contract/joined-events';
import { listenWhileAlive } from '../contract/listening';
import {
  type DataGridBlock,
  type DataGridBodyItem,
  type DataGridFetchResult,
  type DataGridHeaderItem,
  type DataGridLabelItem,
  type DataGridProvider,
  DataGridProviderAddEvent,
  DataGridProviderRefreshEvent,
  DataGridProviderRemoveEvent,
  DataGridProviderUpdateEvent,
} from '../contract/zqdatagridprovider';
import { GenericEventTarget } from '../contract/zqeventtarget';
import type { KeySet } from '../keys/key-sets';
import { addRows, divideRows, findRows, noteRows, removeRows } from '../providers/row-positions';
import {
  type ExpandedChange,
  type ExpandedObservable,
  FlattenedTreeDataProviderView,
} from '../views/zqflattenedtreedataproviderview';
import {
  type AttributesOption,
  getFromOptions,
  type HeadersOption,
  type RowDataGridProviderOptions,
} from './grid-options';
import { getColumnHeaderItem, type ParsedHeaders, parseNestedHeaders } from './nested-headers';

export type { RowDataGridProviderOptions } from './grid-options';

type RowAxis = 'rowHeader' | 'rowEndHeader';

/**
 * Needs rising positions: the rows 3, 4, 7 become a range of 2 from 3 on and a range of 1 from 7
 * on.
 */
const toRanges = (rows: number[]) =>
  divideRows(rows).map(([start, end]) => ({ offset: rows[start], count: end - start }));

/** Labels are listed from the innermost level of headers to the outermost. */
function toLabelItems(labels: unknown[] = []): DataGridLabelItem[] {
  // The labels must not be reversed in place. They are kept for later blocks, and with
  // 'attributeName' they are the very array that names the row header columns, which would then
  // change places with each fetch.
  return labels.toReversed().map((label) => ({ metadata: {}, data: { data: label } }));
}

/**
 * Shows the rows of a data provider as a grid: some of their attributes as row headers, the others as columns. What
 * the options leave to the rows is settled by the first one that is read.
 */
export class RowDataGridProvider<K = unknown, D = unknown>
  extends GenericEventTarget
  implements DataGridProvider
{
  columns?: Record<RowAxis | 'databody', string[]>;
  columnHeaders?: { column?: ParsedHeaders; columnEnd?: ParsedHeaders };
  headerLabels?: { row?: unknown[]; rowEnd?: unknown[]; column?: unknown[]; columnEnd?: unknown[] };
  /** The keys of the rows read so far, by their positions. Rows that were skipped leave holes. */
  keyCache: K[] = [];
  /** What the positions of `keyCache` depend on. */
  currentFetchParameters: Criteria<D> = {};
  /** The expanded rows, when the rows are those of a tree. */
  expandedState?: KeySet<K>;
  /** Grows whenever rows change their positions. */
  version = 0;
  #sortCriteria: SortCriterion[] = [];
  /**
   * Stays true through refreshes, and so the settled columns, headers and labels stay too. While
   * it is false, changes of the provider are told as a refresh.
   */
  #hasSeenRow = false;
  readonly #followChange = makeJoiningListener<K, D>(({ type, detail }) => {
    if (type === 'mutate') this.#followMutation(detail as DataProviderMutationEventDetail<K, D>);
    else if (isPartial(detail as DataProviderRefreshEventDetail) && this.#hasSeenRow) this.#tellOfNewOrder();
    else this.#refresh();
  });

  constructor(
    readonly dataProvider: DataProvider<K, D>,
    readonly options: RowDataGridProviderOptions<K, D> = {},
  ) {
    super();
    for (const type of ['mutate', 'refresh'] as const) {
      listenWhileAlive(dataProvider, type, this, (grid, event: ProviderEvent<K, D>) =>
        grid.#followChange(event),
      );
    }
    if (dataProvider instanceof FlattenedTreeDataProviderView) {
      this.#subscribe(dataProvider.getExpandedObservable());
    }
  }

  /** The order of the rows. The application sets it when the user asks for another one, and the grid reads again. */
  get sortCriteria(): SortCriterion[] {
    return this.#sortCriteria;
  }

  /**
   * Each assignment makes the grid read again, even one with the same order. That is why
   * `updateKeyCache` writes the private field: through this setter, a fetch would set off the next
   * one.
   */
  set sortCriteria(sortCriteria: SortCriterion[]) {
    this.#sortCriteria = sortCriteria;
    this.#refresh();
  }

  async fetchByOffset(params: DataGridBlock & FetchListParameters<D>): Promise<DataGridFetchResult> {
    const { rowOffset, rowCount, columnOffset, columnCount, ...listParams } = params;
    const { version } = this;
    // Sort criteria among the parameters win over the current ones, as they are spread later.
    // Offset and size come last, so nothing in the list parameters can replace them.
    const fetched = await this.dataProvider.fetchByOffset({
      sortCriteria: this.#sortCriteria,
      ...listParams,
      offset: rowOffset,
      size: rowCount,
    });
    const rows = fetched.results;
    // Rows that moved meanwhile may stand elsewhere by now.
    if (version === this.version) this.updateKeyCache(fetched, rowOffset);
    // What was settled without a row is settled anew.
    if (!this.#hasSeenRow) this.columns = this.columnHeaders = this.headerLabels = undefined;
    this.#hasSeenRow ||= rows.length > 0;
    this.setupColumns(rows);
    this.setupColumnHeaders();
    this.setupHeaderLabels();

    const columnTotal = this.columns!.databody.length;
    // With 20 columns, a block of 10 from 15 on gets the 5 that are left, and is done as 15 + 5
    // reaches 20. An offset behind the last column gives 0 and not a negative count. A count of -1
    // takes all that are left.
    const columnsLeft = Math.max(columnTotal - columnOffset, 0);
    const block = {
      rowOffset,
      rowCount: rows.length,
      columnOffset,
      columnCount: columnCount < 0 ? columnsLeft : Math.min(columnCount, columnsLeft),
    };
    const { column, columnEnd } = this.columnHeaders!;
    const results = {
      databody: this.getDatabodyResults(rows, block),
      rowHeader: this.getRowHeaderResults('rowHeader', rows, rowOffset),
      rowEndHeader: this.getRowHeaderResults('rowEndHeader', rows, rowOffset),
      columnHeader: this.#getColumnHeaderResults(column, block),
      columnEndHeader: this.#getColumnHeaderResults(columnEnd, block),
      rowHeaderLabel: toLabelItems(this.headerLabels!.row),
      rowEndHeaderLabel: toLabelItems(this.headerLabels!.rowEnd),
      columnHeaderLabel: toLabelItems(this.headerLabels!.column),
      columnEndHeaderLabel: toLabelItems(this.headerLabels!.columnEnd),
    };
    // The version is the one from before the fetch. If rows moved meanwhile, the result carries a
    // lower number than the event that told of it.
    return {
      ...block,
      version,
      rowDone: fetched.done,
      columnDone: columnOffset + block.columnCount >= columnTotal,
      results,
    };
  }

  getCapability<N extends keyof DataProviderCapabilities>(name: N): DataProviderCapabilities[N] | null {
    return this.dataProvider.getCapability(name);
  }

  isEmpty(): 'yes' | 'no' | 'unknown' {
    return this.dataProvider.isEmpty();
  }

  getTotalSize(): Promise<number> {
    return this.dataProvider.getTotalSize();
  }

  /**
   * Gives -1 even when an empty block has settled columns from the options, since the first row
   * will settle them anew.
   */
  getColumnCount(): number {
    return this.#hasSeenRow ? this.columns!.databody.length : -1;
  }

  isSameFetchParameters(fetchParameters: FetchListParameters<D>): boolean {
    return haveSameCriteria(fetchParameters, this.currentFetchParameters);
  }

  updateKeyCache({ fetchParameters, results }: FetchByOffsetResults<K, D>, rowOffset: number): void {
    if (!this.isSameFetchParameters(fetchParameters)) this.keyCache = [];
    // What the provider reports counts, not what was asked for. If it left out a sort, the headers
    // show none, and later changes are followed in the order that the rows really have.
    this.currentFetchParameters = fetchParameters;
    this.#sortCriteria = fetchParameters.sortCriteria ?? [];
    noteRows(
      this.keyCache,
      rowOffset,
      results.map(({ metadata }) => metadata.key),
    );
  }

  setupColumns(rows: Item<K, D>[]): void {
    if (this.columns) return;
    const [firstRow] = rows;
    // A function needs a row to be called with and gives no attributes without one. Other options
    // are read even then.
    const read = (option?: AttributesOption<K, D>) =>
      typeof option === 'function' && !firstRow ? [] : getFromOptions(option, firstRow);
    const { rowHeader, rowEndHeader, databody } = this.options.columns ?? {};
    const headers = { rowHeader: read(rowHeader) ?? [], rowEndHeader: read(rowEndHeader) ?? [] };
    const isCell = (name: string) =>
      !headers.rowHeader.includes(name) && !headers.rowEndHeader.includes(name);
    // With id as row header and a first row of id, name and age, the body gets name and age. An
    // attribute that only later rows have gets no column. A databody option is taken as it is,
    // without leaving out headers.
    this.columns = {
      ...headers,
      databody: read(databody) ?? Object.keys(firstRow?.data ?? {}).filter(isCell),
    };
  }

  setupColumnHeaders(): void {
    const { databody } = this.columns!;
    const parse = (option?: HeadersOption) =>
      parseNestedHeaders(
        option === 'attributeName' ? databody.map((data) => ({ data })) : getFromOptions(option, databody),
      );
    const { column, columnEnd } = this.options.columnHeaders ?? {};
    this.columnHeaders ??= { column: parse(column), columnEnd: parse(columnEnd) };
  }

  setupHeaderLabels(): void {
    const { rowHeader, rowEndHeader } = this.columns!;
    const { row, rowEnd, column, columnEnd } = this.options.headerLabels ?? {};
    this.headerLabels ??= {
      row: row === 'attributeName' ? rowHeader : getFromOptions(row, rowHeader),
      rowEnd: rowEnd === 'attributeName' ? rowEndHeader : getFromOptions(rowEnd, rowEndHeader),
      column: getFromOptions(column, this.columnHeaders!.column?.headerArray ?? []),
      columnEnd: getFromOptions(columnEnd, this.columnHeaders!.columnEnd?.headerArray ?? []),
    };
  }

  getDatabodyResults(
    rows: Item<K, D>[],
    { rowOffset, columnOffset, columnCount }: DataGridBlock,
  ): DataGridBodyItem[] {
    const columns = this.columns!.databody.slice(columnOffset, columnOffset + columnCount);
    // Indexes count in the whole grid, not in the block: in a block from row 20 and column 10 on,
    // the third cell is at row 20, column 12.
    return rows.flatMap((rowItem, row) =>
      columns.map((name, column) => ({
        rowIndex: rowOffset + row,
        columnIndex: columnOffset + column,
        rowExtent: 1,
        columnExtent: 1,
        metadata: { rowItem },
        data: { data: (rowItem.data as Record<string, unknown>)[name] },
      })),
    );
  }

  /** Lists the headers level by level, from the innermost. */
  getRowHeaderResults(axis: RowAxis, rows: Item<K, D>[], rowOffset: number): DataGridHeaderItem[] {
    const levels = this.columns![axis].map((name, level) =>
      rows.map((rowItem, row) => ({
        index: rowOffset + row,
        extent: 1,
        level,
        depth: 1,
        metadata: {
          rowItem,
          expanded: this.#getExpandedState(rowItem),
          treeDepth: rowItem.metadata.treeDepth,
        },
        data: { data: (rowItem.data as Record<string, unknown>)[name] },
      })),
    );
    // Levels are numbered before the list is turned round: with region and city, city has level 1
    // and comes first. Reversing in place is fine here, as `map` has just made the list.
    return levels.reverse().flat();
  }

  getSortState(column: number): SortCriterion['direction'] | 'unsorted' {
    const [criterion] = this.sortCriteria;
    return criterion?.attribute === this.columns!.databody[column] ? criterion.direction : 'unsorted';
  }

  #getExpandedState({ metadata }: Item<K, D>): 'expanded' | 'collapsed' | undefined {
    // The metadata has to say outright that the row is no leaf. A row that leaves this open gets
    // no state at all.
    if (!this.expandedState || metadata.isLeaf !== false) return undefined;
    return this.expandedState.has(metadata.key) ? 'expanded' : 'collapsed';
  }

  /** Only headers with nothing below them sort: they stand for one column. */
  #getColumnHeaderResults(headers: ParsedHeaders | undefined, block: DataGridBlock): DataGridHeaderItem[] {
    if (!headers) return [];
    const blockEnd = block.columnOffset + block.columnCount;
    // A header is kept when it overlaps the block, even if it begins before it. For columns 5 to
    // 9, one at 3 that spans 3 columns is kept, as 6 > 5, but one that spans 2 is not. The level
    // just below is then asked for: a header at level 0 with depth 2 fills levels 0 and 1, so the
    // look goes to level 2.
    return headers.headerArray
      .filter(({ index, extent }) => index < blockEnd && index + extent > block.columnOffset)
      .map(({ index, extent, level, depth, data }) => ({
        index,
        extent,
        level,
        depth,
        metadata: getColumnHeaderItem(headers, index, level + depth)
          ? {}
          : { sortDirection: this.getSortState(index) },
        data: { data },
      }));
  }

  #followMutation(detail: DataProviderMutationEventDetail<K, D>): void {
    const { remove, add, update } = detail;
    // In another order, or with a filter, only the keys tell where rows are. A flattened tree tells positions in its own.
    const isInOrder =
      this.dataProvider instanceof FlattenedTreeDataProviderView ||
      giveAllInOrder(this.currentFetchParameters);
    const removed = remove && !isInOrder ? { ...remove, indexes: undefined } : remove;
    // Who reads on from here sees where the rows have gone.
    if (this.#hasSeenRow && !isInOrder && (add || update)) {
      this.#tellOfNewOrder();
      return;
    }
    // The order matters: the rows of the update are looked up only when its turn comes, after
    // removal and addition have changed the cache. The first step that can't be followed ends the
    // chain, and the new read below makes up for the rest.
    const isFollowed =
      this.#hasSeenRow &&
      (!removed || this.#tellOfRemoval(removed, getMovedKeys(detail))) &&
      (!add || this.#tellOfAddition(add)) &&
      (!update || this.#tellOfUpdate(findRows(this.keyCache, update)));
    if (isFollowed) return;
    // A refresh takes users back to the first row.
    if (this.#hasSeenRow) this.#tellOfNewOrder();
    else this.#refresh();
  }

  /** Follows which rows of a flattened tree are expanded, without being kept alive by that. */
  #subscribe(expanded: ExpandedObservable<K>): void {
    const reference = new WeakRef(this);
    // The callback may hold the grid only weakly, as the observable holds the callback. Once the
    // grid is gone, the next change ends the subscription.
    const subscription = expanded.subscribe((change) => {
      const grid = reference.deref();
      if (grid) grid.#followExpansion(change);
      else subscription.unsubscribe();
    });
  }

  async #followExpansion({ value, completionPromise }: ExpandedChange<K>): Promise<void> {
    // The first change has nothing to be compared with, so it tells of no row.
    const before = this.expandedState ?? value;
    this.expandedState = value;
    // Waits until the change is complete, and goes on even if that failed, since the expanded
    // state was replaced in any case.
    await Promise.allSettled([completionPromise]);
    // Rows are looked up after the wait, as they may have moved during it. `flatMap` passes over
    // holes, so skipped rows are not compared.
    this.#tellOfUpdate(this.keyCache.flatMap((key, row) => (before.has(key) === value.has(key) ? [] : row)));
  }

  #refresh(): void {
    this.keyCache = [];
    // Raised before the event is sent, so that a listener who fetches at once gets the new
    // version, and older fetches leave the emptied cache alone.
    this.dispatchEvent(new DataGridProviderRefreshEvent({ version: ++this.version }));
  }

  /** The grid can stay where it is, and read all rows that it shows anew. */
  #tellOfNewOrder(): void {
    this.keyCache = [];
    const all = { rowOffset: 0, rowCount: -1, columnOffset: 0, columnCount: -1 };
    this.dispatchEvent(new DataGridProviderUpdateEvent({ ranges: [all], version: ++this.version }));
  }

  /** False when the rows are unknown, so that the grid has to be read again. So it is with the next two. */
  #tellOfRemoval(detail: DataProviderOperationEventDetail<K, D>, movedKeys?: Set<K>): boolean {
    const rows = removeRows(this.keyCache, detail);
    if (rows?.length) {
      const change = { axis: 'row' as const, ranges: toRanges(rows), keys: [...detail.keys] };
      this.dispatchEvent(
        new DataGridProviderRemoveEvent({
          ...change,
          version: ++this.version,
          ...(movedKeys && { movedKeys }),
        }),
      );
    }
    // An empty list is true as well: there was nothing to tell. Only null calls for a new read.
    return Boolean(rows);
  }

  #tellOfAddition(detail: DataProviderAddOperationEventDetail<K, D>): boolean {
    const rows = addRows(this.keyCache, detail);
    if (rows?.length) {
      const change = { axis: 'row' as const, ranges: toRanges(rows), keys: [...detail.keys] };
      this.dispatchEvent(new DataGridProviderAddEvent({ ...change, version: ++this.version }));
    }
    return Boolean(rows);
  }

  #tellOfUpdate(rows: number[] | null): boolean {
    if (rows?.length) {
      // `toRanges` needs rising numbers. Without the comparison, sorting would go by text and put
      // 10 before 9.
      const ranges = toRanges(rows.toSorted((a, b) => a - b)).map(({ offset, count }) => ({
        ...{ rowOffset: offset, rowCount: count },
        ...{ columnOffset: 0, columnCount: -1 },
      }));
      // The version stays, as updated rows keep their places. Fetches under way can still note
      // their keys.
      this.dispatchEvent(new DataGridProviderUpdateEvent({ ranges, version: this.version }));
    }
    return Boolean(rows);
  }
}

registerLegacyNamespaceProp('RowDataGridProvider', RowDataGridProvider);
