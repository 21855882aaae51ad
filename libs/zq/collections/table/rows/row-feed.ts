import { DataProviderFeatureChecker } from 'zqs/zqcomponentcore';
import {
  type DataProvider,
  type DataProviderMutationEvent,
  type DataProviderRefreshEvent,
  type FetchListIterable,
  type FetchListIterator,
  type FetchListParameters,
  refreshWhole,
  waitUnlessAborted,
} from 'zqs/zqdataprovider';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import { readBlock, toRows } from 'zqs/zqfetchedblock';
import { getRowClick } from 'zqs/zqfocusway';
import { type HeldEvent, HeldEvents } from 'zqs/zqheldevents';
import { IdleWork } from 'zqs/zqidlework';
import { Logger } from 'zqs/zqlogger';
import { adaptOlderTable, isOlderTable, type OlderSourceAdapter } from 'zqs/zqoldersource';
import { iterateBehind } from 'zqs/zqrowsbehind';
import ZqSet from 'zqs/zqset';
import type { Table } from '../table';
import { MoreRows } from './more-rows';
import type { TableRow } from './row-list';

const DEFAULT_FETCH_SIZE = 25;
/** So many rows may have come above what someone reads, and it is still among those that are read again. */
const SPARE_ROWS = 15;

/** Rows that change each time while they are read are read so often again. */
const MOST_READS = 10;

/** Why rows are read from the first one on: for other data, in another order, or because they may have changed. */
export type Reason = 'data' | 'sort' | 'refresh';

interface PagingProvider extends DataProvider {
  getStartItemIndex?(): number;
}

/** What a fetch says beyond what all providers know. The last two are for the adapters of older sources. */
type FetchParameters = FetchListParameters & {
  size: number;
  silent: true;
  offset: number;
  fetchType?: 'init';
};

/** Takes events to the end of another list. */
function move(from: HeldEvents, to: HeldEvents): void {
  for (let event = from.take(); event; event = from.take()) to.hold(event);
}

/** Reads the rows of a table from its data, and follows what happens to them there. */
export class RowFeed {
  provider?: DataProvider;
  #data: unknown;
  #hasOldRows = false;
  /** Whether the rows should have been read again, and couldn't be. */
  #mayBeWrong = false;
  /** Lets providers tell the table from others who read them. */
  readonly #clientId = Symbol('table');
  readonly #events = new HeldEvents();
  /** Events that the answer to a fetch will make needless, unless it fails. */
  readonly #answered = new HeldEvents();
  #areEventsDue = false;
  readonly #rendering = new IdleWork();
  #reading = new AbortController();
  /** Whether all rows are about to be read, so that events tell nothing new. */
  #isReadDue = false;
  /** How often events have led to another read since the table was ready, so that they can't do so for ever. */
  #readAgainCount = 0;
  readonly #more: MoreRows;

  constructor(private readonly table: Table) {
    this.#more = new MoreRows(table, {
      getParameters: () => this.#makeParameters('refresh', this.#getFetchSize()),
      hasEvents: () => this.#areEventsDue,
      isLeaving: (key) => this.#events.takesAway(key),
      show: (items, isAwaited) => this.#appendRows(items, isAwaited),
    });
  }

  /** Begins to follow the data that the page has given, and reads its rows. */
  connect(): void {
    const data = this.table.getOption('data');
    const isNew = data !== this.#data;
    this.#data = data;
    this.#hasOldRows ||= isNew;
    if (isNew) this.table.scrolling.expectOthers();
    if (data != null) {
      this.provider = this.#toProvider(data);
      this.provider.addEventListener('mutate', this.#handleMutation);
      this.provider.addEventListener('refresh', this.#handleRefresh);
    }
    this.read(isNew ? 'data' : 'refresh');
  }

  disconnect(): void {
    this.#stopReading();
    this.#events.clear();
    this.#answered.clear();
    this.provider?.removeEventListener('mutate', this.#handleMutation);
    this.provider?.removeEventListener('refresh', this.#handleRefresh);
    (this.provider as OlderSourceAdapter | undefined)?.destroy?.();
    this.provider = undefined;
  }

  /** Reads the rows from the first one on. What is being read now doesn't matter any more. */
  read(reason: Reason): Promise<void> {
    this.#stopReading();
    this.#isReadDue = true;
    const { signal } = this.#reading;
    return this.table.queue.run('is waiting for data.', () => this.#readRows(reason, signal));
  }

  /** Whether the rows in the table belong to data that the page has replaced. */
  isOutdated(): boolean {
    return this.#hasOldRows;
  }

  /** Whether rows may come that are still to be fetched. */
  hasMore(): boolean {
    return this.#more.hasMore;
  }

  /** Whether a paging control decides which rows there are. */
  hasPages(): boolean {
    return typeof (this.provider as PagingProvider | undefined)?.getStartItemIndex === 'function';
  }

  /** The place of the first row among those of all pages. */
  getStartIndex(): number {
    return (this.provider as PagingProvider | undefined)?.getStartItemIndex?.() ?? 0;
  }

  loadsOnScroll(): boolean {
    const policy = this.table.getOption('scrollPolicy');
    return policy === 'auto' ? !isOlderTable(this.#data) : policy === 'loadMoreOnScroll';
  }

  /** Fetches more while the rows don't fill what can be seen. `isForced` asks for them in any case. */
  fillViewport(isForced: boolean): void {
    this.#readAgainCount = 0;
    this.#more.fillViewport(isForced);
  }

  getMaxCount(): number {
    return this.table.getOption('scrollPolicyOptions')?.maxCount ?? Number.POSITIVE_INFINITY;
  }

  #toProvider(data: unknown): DataProvider {
    if (isOlderTable(data)) return adaptOlderTable(data);
    if (DataProviderFeatureChecker.isDataProvider(data)) return data as DataProvider;
    throw new Error('Invalid data type\nThe data of a table must be a data provider or a table data source.');
  }

  #stopReading(): void {
    this.#reading.abort();
    this.#reading = new AbortController();
    this.#rendering.cancel();
    this.#more.stop();
  }

  // Reading

  #getFetchSize(): number {
    return this.table.getOption('scrollPolicyOptions')?.fetchSize ?? DEFAULT_FETCH_SIZE;
  }

  #fetch(reason: Reason, size: number, signal?: AbortSignal): FetchListIterable {
    return (this.provider as DataProvider).fetchFirst(this.#makeParameters(reason, size, signal));
  }

  #makeParameters(reason: Reason, size: number, signal?: AbortSignal): FetchParameters {
    const sortCriteria = this.table.sorting.getCriteria(reason);
    return {
      clientId: this.#clientId,
      size,
      silent: true,
      offset: 0,
      ...(reason === 'data' && isOlderTable(this.#data) && { fetchType: 'init' }),
      ...(sortCriteria && { sortCriteria }),
      ...(signal && { signal }),
    };
  }

  /** Gives the next rows. After a read that had to be large, smaller ones follow where that is possible. */
  #goOnBehind(iterator: FetchListIterator, size: number): FetchListIterator {
    const fetchSize = this.#getFetchSize();
    if (size <= fetchSize) return iterator;
    const parameters = this.#makeParameters('refresh', fetchSize);
    return iterateBehind(this.provider as DataProvider, this.#more, parameters) ?? iterator;
  }

  async #readRows(reason: Reason, signal: AbortSignal): Promise<void> {
    const { table } = this;
    const click = this.#hasOldRows && getRowClick(table.element);
    if (click) await click;
    if (signal.aborted) return;
    this.#isReadDue = false;
    if (!this.provider) {
      this.#more.hasMore = false;
      table.rest.endWait();
      table.rest.clear();
      table.removeRows([...table.rows]);
      return;
    }
    if (reason !== 'refresh' || table.rows.size === 0) table.rest.wait(this.#hasOldRows);
    try {
      await this.#readBlocks(reason, signal);
      if (!signal.aborted) table.sorting.confirm();
    } catch (error) {
      if (signal.aborted) return;
      this.#fail(reason, error);
    } finally {
      if (!signal.aborted) table.rest.endWait();
    }
  }

  async #readBlocks(reason: Reason, signal: AbortSignal): Promise<void> {
    const { table } = this;
    await waitUnlessAborted(table.templates.load(), signal);
    const fetchSize = this.#getFetchSize();
    // Who reads far down finds the same rows there afterwards, and they come at once.
    const inUse = reason === 'refresh' ? table.scrolling.countRowsInUse() : 0;
    const wanted = inUse > 0 ? inUse + SPARE_ROWS : 1;
    const isPiecemeal = this.loadsOnScroll();
    const size = isPiecemeal ? Math.ceil(wanted / fetchSize) * fetchSize : -1;
    const iterator = this.#fetch(reason, size, signal)[Symbol.asyncIterator]();
    move(this.#events, this.#answered);
    let rows: KeyedItem[] = [];
    let isFirst = true;
    for (let hasMore = true; hasMore && (isFirst || !isPiecemeal); ) {
      const count = isFirst ? rows.length : table.rows.size;
      const block = await waitUnlessAborted(readBlock(iterator, count, this.getMaxCount()), signal);
      if (!block || signal.aborted) return;
      table.sorting.follow(block.fetchParameters);
      hasMore = !block.done && !block.maxCountReached;
      rows = rows.concat(toRows(block));
      // What takes the place of old rows comes as a whole. An event counts only for rows that were asked for before it.
      const isPart = rows.length < wanted && this.#events.isEmpty;
      if (isFirst && hasMore && (isPart || (reason === 'refresh' && !isPiecemeal))) continue;
      this.#more.hasMore = hasMore;
      const click = isFirst && getRowClick(table.element);
      if (click) {
        this.#spareRows(rows);
        await click;
        if (signal.aborted) return;
      }
      const isShown = await (isFirst ? this.#replaceRows(rows, reason) : this.#appendRows(rows, false));
      // Something else may be wanted by now.
      if (!isShown || signal.aborted) return;
      isFirst = false;
      rows = [];
    }
    if (this.#more.hasMore) this.#more.follow(this.#goOnBehind(iterator, size));
  }

  /** Leaves the rows where they are while people press one of them, which has its new record when they have clicked. */
  #spareRows(items: KeyedItem[]): void {
    const { rows, rest } = this.table;
    // Signs that the new rows are late would take their place.
    rest.endWait();
    for (const { key, data } of this.#hasOldRows ? [] : items) {
      const row = rows.get(key);
      if (row) row.data = data;
    }
  }

  /**
   * Shows rows behind those that were fetched before. False when they needn't be shown any more.
   * @param isAwaited whether the user sees that they are missing
   */
  async #appendRows(items: KeyedItem[], isAwaited: boolean): Promise<boolean> {
    const { rows, rendering, farRows, sight, changes } = this.table;
    if (this.#areEventsDue) changes.noteLate(items);
    const wasAtPlace = sight.isAtPlace();
    const placed = items.map((item) => ({ item, row: this.#placeRow(item) }));
    rows.bodies.makeRoom();
    // A row that somebody edits may have moved behind them, and browsers scroll to the focus when they move it.
    if (wasAtPlace && !sight.isAtPlace()) sight.stay();
    const needed = new Set(farRows.findNeeded());
    const due = placed.filter(({ row }) => row.made || needed.has(row));
    if (due.length === 0) return true;
    const show = ({ item, row }: (typeof due)[number]) => {
      if (row.made) rendering.update(row, item, rows.indexOf(row), false);
      else farRows.makeRow(row);
    };
    return this.#rendering.run(due, show, isAwaited);
  }

  /** Shows rows in the place of those that are there. The elements of the same rows stay. */
  async #replaceRows(items: KeyedItem[], reason: Reason): Promise<boolean> {
    const { table } = this;
    this.#answered.clear();
    // Signs that rows are late would come between those that are being rendered.
    table.rest.endWait();
    table.rest.clear();
    const keys = new ZqSet(items.map(({ key }) => key));
    const hasOldRows = this.#hasOldRows;
    this.#hasOldRows = false;
    this.#mayBeWrong = false;
    const restorePlace = table.scrolling.keepPlace(reason);
    table.selection.expectOthers(hasOldRows);
    const { hasMore } = this.#more;
    // Live data may take a row further down than the table has read, also while somebody edits it.
    const isKept = (row: TableRow) => keys.has(row.key) || (hasMore && table.editing.isAt(row));
    const others = [...table.rows].filter((row) => hasOldRows || !isKept(row));
    table.removeRows(others, hasMore, keys);
    if (hasOldRows) table.layout.forgetContent();
    table.rows.goOnBehind(-1);
    table.rows.loosen(items.flatMap(({ key }) => table.rows.get(key) ?? []));
    const isShown = await this.#appendRows(items, true);
    if (isShown) restorePlace();
    return isShown;
  }

  /** A row that was fetched before stays where it is, or where events have taken it: some providers give it again. */
  #placeRow(item: KeyedItem): TableRow {
    const { rows, rendering, farRows } = this.table;
    const known = rows.get(item.key);
    const row = known ?? farRows.create(item);
    const isFetched = rows.hasFetched(item.key);
    const index = isFetched ? rows.indexOf(row) : rows.fetchedCount;
    if (!isFetched) {
      rows.place(row, index);
      rows.goOnBehind(index);
    }
    if (known && !known.made) rendering.update(known, item, index, false);
    return row;
  }

  /** The old rows stay, unless they are of other data. While they are right, more of them can be fetched. */
  #fail(reason: Reason, error: unknown): void {
    Logger.error(error);
    // What the answer would have made needless is older than what has come since, and goes before it.
    move(this.#events, this.#answered);
    move(this.#answered, this.#events);
    this.#followEvents();
    const { rest, sorting, rows } = this.table;
    if (this.#hasOldRows) this.table.removeRows([...rows]);
    rest.showFailure(sorting.takeBack(reason) ?? (() => this.read(reason)));
    this.#mayBeWrong ||= reason !== 'sort';
    if (!this.#mayBeWrong && rows.size > 0 && this.hasMore()) this.#more.follow();
  }

  // Events

  readonly #handleMutation = (event: DataProviderMutationEvent) => this.#receive({ type: 'mutate', event });

  /** The rows before those that may have changed keep their elements anyway. */
  readonly #handleRefresh = (event: DataProviderRefreshEvent) =>
    this.#receive({ type: 'refresh', event: refreshWhole(event) });

  #receive(event: HeldEvent): void {
    this.#events.hold(event);
    if (event.type === 'mutate') {
      const { changes } = this.table;
      changes.takeRecords(event.event.detail);
      changes.showEarly(event.event.detail.update);
    }
    this.#followEvents();
  }

  #followEvents(): void {
    if (this.#areEventsDue) return;
    this.#areEventsDue = true;
    this.table.queue.run('is taking in changes of its rows', () => this.#takeInChanges());
  }

  async #takeInChanges(): Promise<void> {
    this.#areEventsDue = false;
    this.table.changes.begin();
    while (!this.#isReadDue) {
      const next = this.#events.take();
      if (!next) {
        const { changes, farRows } = this.table;
        changes.end();
        this.#more.followChanges();
        await this.#rendering.run(farRows.findNeeded(), (row) => farRows.makeRow(row), true);
        return;
      }
      // Without the rows that they are about, changes say nothing. The next answer holds them all.
      if (this.#hasOldRows && next.type === 'mutate') continue;
      const { changes } = this.table;
      const needsAll =
        next.type === 'refresh' ||
        (await changes.apply(next.event.detail, this.#readAgainCount < MOST_READS));
      if (!needsAll || this.#isReadDue) continue;
      this.#readAgainCount++;
      this.#more.stop();
      await this.#readRows('refresh', this.#reading.signal);
    }
  }
}
