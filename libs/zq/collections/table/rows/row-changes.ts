import { findAddedPlace, type RowPlaces } from 'zqs/zqaddedplace';
import { fadeIn } from 'zqs/zqanimation';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import type {
  DataProvider,
  DataProviderAddOperationEventDetail,
  DataProviderMutationEventDetail,
  DataProviderOperationEventDetail,
} from 'zqs/zqdataprovider';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import { getFocusArrival } from 'zqs/zqfocusway';
import ZqMap from 'zqs/zqmap';
import ZqSet from 'zqs/zqset';
import type { Table } from '../table';
import type { TableRow } from './row-list';

type Changed = DataProviderOperationEventDetail;
type Added = DataProviderAddOperationEventDetail;

/** More rows that come together into an empty table are read like any others: only as many as can be seen. */
const MAXIMUM_FOR_EMPTY = 25;

/** More rows that come together appear at once, and those that nobody sees get their elements later. */
const MOST_TO_NOTICE = 20;

const toList = <T>(value: T | T[] | null | undefined) =>
  value == null ? undefined : ([value].flat() as T[]);

/** Events about a single row may tell of it without a list. */
function withLists<T extends Changed>(detail: T): T {
  return { ...detail, data: toList(detail.data), metadata: toList(detail.metadata) };
}

function toItems({ keys, data, metadata }: Changed): KeyedItem[] {
  return Array.from(keys, (key, i) => ({ key, data: data?.[i], metadata: metadata?.[i] ?? { key } }));
}

/** Applies to the rows of a table what its data provider tells of changes. */
export class RowChanges {
  /** How many new rows have come in changes that are taken in together. */
  #newCount = 0;
  readonly #moved = new Set<TableRow>();
  /** Those of the rows of one change that were fetched before, and not only told of. */
  #fetched = new Set<TableRow>();
  /** The rows of a block that has come while changes waited, and that may be from after these. */
  readonly #lateKeys = new ZqSet<unknown>();
  /** Where rows are, by their index. */
  readonly #places: RowPlaces<unknown, number>;

  constructor(private readonly table: Table) {
    const { rows } = table;
    const orNone = (index: number) => (index >= 0 && index < rows.size ? index : undefined);
    this.#places = {
      findKey: (key) => orNone(rows.indexOf(rows.get(key))),
      findIndex: orNone,
      getPlaceBehind: (index) => index + 1,
      getEnd: () => rows.size,
      hasMore: () => table.feed.hasMore(),
    };
  }

  /** To be called before changes are taken in that have come together. */
  begin(): void {
    this.#newCount = 0;
    this.#moved.clear();
    this.table.sight.update();
  }

  /** To be called afterwards: people go on reading where they were. */
  end(): void {
    this.#lateKeys.clear();
    this.table.sight.stay(this.#moved);
  }

  /** To be called when rows come before changes are taken in that have been told already. */
  noteLate(items: KeyedItem[]): void {
    for (const { key } of items) this.#lateKeys.add(key);
  }

  /**
   * What the event doesn't tell of its rows is looked up first, so that no later event can overtake it.
   * @param mayReadAgain whether rows may be read again only because their order is in doubt
   * @returns whether all rows are to be read again
   */
  async apply(
    { remove, add, update }: DataProviderMutationEventDetail,
    mayReadAgain: boolean,
  ): Promise<boolean> {
    const { provider } = this.table.feed;
    const complete = (detail?: Changed | null) =>
      detail && provider ? this.#complete(provider, detail) : undefined;
    const [added, updated] = await Promise.all([complete(add), complete(update)]);
    if (provider !== this.table.feed.provider) return false;
    const addedKeys = new ZqSet(added?.keys);
    const removedKeys = new ZqSet(remove?.keys);
    // An answer that was on its way knew of the event already, and perhaps of others that come next.
    const isOvertaken = [...addedKeys].some((key) =>
      removedKeys.has(key) ? this.#lateKeys.has(key) : this.table.rows.has(key),
    );
    const areAllLeaving = this.#areAllLeaving(removedKeys);
    if (remove) this.#remove(remove, addedKeys);
    if (areAllLeaving) return true;
    if (added && (this.#needsAll(added) || (isOvertaken && mayReadAgain))) return true;
    if (added) this.#add(added, this.#takeOut(removedKeys, addedKeys));
    if (updated) {
      this.#update(toItems(updated));
      this.table.selection.followUpdate(toItems(updated));
    }
    return false;
  }

  /**
   * Gives rows their new records before they show them, since the tap that ends an entry may be on a button that sends the
   * row. Some providers tell of a new record by taking the old one out.
   */
  takeRecords({ add, update }: DataProviderMutationEventDetail): void {
    for (const detail of [add, update]) {
      if (!detail?.data) continue;
      for (const { key, data } of toItems(withLists(detail))) {
        const row = this.table.rows.get(key);
        if (row) row.data = data;
      }
    }
  }

  /**
   * While other rows are on their way, those that are there already show what is new at once, unless other columns come
   * along with them.
   */
  async showEarly(update: Changed | null | undefined): Promise<void> {
    const { queue, feed, areColumnsDue } = this.table;
    if (!update?.data || queue.isIdle() || areColumnsDue) return;
    const { provider } = feed;
    const arrival = getFocusArrival();
    if (arrival) await arrival;
    // A table that has left the page meanwhile has nothing more to show.
    if (provider === feed.provider) this.#update(toItems(withLists(update)));
  }

  #update(items: KeyedItem[]): void {
    const { rows, rendering } = this.table;
    for (const item of items) {
      const row = rows.get(item.key);
      if (row) rendering.update(row, item, rows.indexOf(row), true);
    }
  }

  async #complete(provider: DataProvider, detail: Changed): Promise<Changed | null> {
    const { data, metadata } = detail;
    // Without metadata the keys say enough.
    if (data)
      return withLists(
        metadata ? detail : { ...detail, metadata: Array.from(detail.keys, (key) => ({ key })) },
      );
    return DataCollectionUtils.getEventDetail(provider, detail);
  }

  #remove({ keys, transient }: Changed, addedKeys: Set<unknown>): void {
    const { rows } = this.table;
    const gone = [...keys].filter((key) => !addedKeys.has(key));
    this.table.removeRows(gone.map((key) => rows.get(key)).filter((row) => row !== undefined));
    if (!transient) this.table.selection.forget(gone);
  }

  /** A row that only moves keeps its element, and all that is going on in it. */
  #takeOut(removedKeys: Set<unknown>, addedKeys: Set<unknown>): Map<unknown, TableRow> {
    const { rows } = this.table;
    const moving = new ZqMap<unknown, TableRow>();
    for (const key of removedKeys) {
      const row = addedKeys.has(key) ? rows.get(key) : undefined;
      if (!row) continue;
      moving.set(key, row);
      this.#moved.add(row);
    }
    this.#fetched = new Set([...moving.values()].filter(({ key }) => rows.hasFetched(key)));
    rows.remove(new Set(moving.values()));
    return moving;
  }

  /**
   * Whether all rows leave their places behind which a late block was read. Some come back only as reading goes on, and
   * that would begin behind the block.
   */
  #areAllLeaving(removedKeys: Set<unknown>): boolean {
    if (this.#lateKeys.size === 0) return false;
    let isAnyLeaving = false;
    for (const { key } of this.table.rows) {
      if (this.#lateKeys.has(key)) continue;
      if (!removedKeys.has(key)) return false;
      isAnyLeaving = true;
    }
    return isAnyLeaving;
  }

  /** Where the table itself has asked for an order, the provider tells places in another one. */
  #needsAll({ keys }: Added): boolean {
    const { rows, sorting } = this.table;
    return sorting.isSending() || (rows.size === 0 && keys.size > MAXIMUM_FOR_EMPTY);
  }

  #add(detail: Added, moving: Map<unknown, TableRow>): void {
    const { rows, rendering, feed, editing } = this.table;
    this.#newCount += detail.keys.size - moving.size;
    const areMany = this.#newCount > MOST_TO_NOTICE;
    const { indexes } = detail;
    const maxCount = feed.getMaxCount();
    const afterKeys = detail.afterKeys && [...detail.afterKeys];
    let last: number | undefined;
    toItems(detail).forEach((item, i) => {
      // A block may have brought the row already, even from where a later event will tell that it has gone.
      const known = rows.indexOf(rows.get(item.key));
      if (known >= 0) {
        if (known === (last === undefined ? indexes?.[i] : last + 1)) last = known;
        return;
      }
      // Of thousands that come together, nobody should look for each one's place.
      const isNext = last !== undefined && indexes?.[i] === Number(indexes?.[i - 1]) + 1;
      const place = isNext ? Number(last) + 1 : findAddedPlace(detail, i, this.#places, afterKeys?.[i]);
      const moved = moving.get(item.key);
      last = rows.size < maxCount ? place : undefined;
      // A row that somebody edits stays even when it belongs further down than the table has read.
      const index = last ?? (moved && editing.isAt(moved) ? rows.size : undefined);
      if (index === undefined) {
        if (moved) this.table.removeRows([moved], true);
      } else if (moved) {
        rows.place(moved, index, this.#fetched.has(moved));
        rendering.update(moved, item, index, false);
      } else this.#insert(item, index, areMany);
    });
    rows.bodies.makeRoom();
  }

  /** Lets the eye find a row that has just come, unless it is one of many. Far from others it needs no element yet. */
  #insert(item: KeyedItem, index: number, isOneOfMany: boolean): void {
    const { rows, rendering, farRows } = this.table;
    const row = farRows.create(item);
    const neighbour = rows.at(index - 1) ?? rows.at(index);
    const isSeen = !isOneOfMany && (!neighbour || neighbour.made);
    if (isSeen) rendering.make(row, index);
    rows.place(row, index);
    if (isSeen) fadeIn(row.element, { duration: '150ms' });
  }
}
