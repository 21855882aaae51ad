import { findAddedPlace, type RowPlaces } from 'zqs/zqaddedplace';
import { KeyUtils } from 'zqs/zqcore-base';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import {
  type DataProvider,
  type DataProviderAddOperationEventDetail,
  type DataProviderMutationEvent,
  type DataProviderMutationEventDetail,
  DataProviderRefreshEvent,
  refreshWhole,
  waitUnlessAborted,
} from 'zqs/zqdataprovider';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import { getFocusArrival } from 'zqs/zqfocusway';
import { type HeldEvent, HeldEvents } from 'zqs/zqheldevents';
import { isPressed } from 'zqs/zqmousepress';
import ZqSet from 'zqs/zqset';
import { ChangingItems, isChanging } from './changing-items';
import type { ContentHandler, ContentHost, ItemElement } from './content-handler';
import { isInHand } from './item-in-hand';
import { findSpot, findSpotOf, getSpotBehind, locate, type Spot } from './item-places';
import { LateRows } from './late-rows';
import { ParkedRows } from './parked-rows';

type Added<K, D> = DataProviderAddOperationEventDetail<K, D>;

/** The most changes at once that the user can follow. More come without animations. */
const MAXIMUM_ANIMATED = 10;
/** The most rows that are moved one by one. */
const MAXIMUM_MOVED = 500;
/** Rows whose order changes each time while they are read are read so often again. */
const MOST_READS = 10;

function toRows<K, D>({ keys, data, metadata }: Added<K, D>): KeyedItem<K, D>[] {
  return Array.from(keys, (key, i) => ({
    key,
    data: data?.[i] as D,
    metadata: metadata?.[i] ?? { key },
  }));
}

/** Keeps the items of a list in step with a data provider. Who extends it fetches the rows. */
export abstract class DataProviderContentHandler<K = unknown, D = unknown>
  extends ChangingItems<K, D>
  implements ContentHandler
{
  protected readonly events = new HeldEvents<K, D>();
  /** Whether the list couldn't even read its first rows. */
  protected hasFailed = false;
  /** Whether the rows that are to be read anew are mostly those that are there. */
  protected isRefilled = false;
  /** Whether the user has only just come to the list, as from a filter, which may bring other rows. */
  protected isFromBeside = false;
  /** Whether the events that have waited together change the places of rows that have come before them. */
  #isRearranged = false;
  readonly #late = new LateRows<K, D>(this.events, this.places);
  /** How often all rows had to come anew for their order since the list was ready. */
  #readAgainCount = 0;
  /** Fetches, renderings and look-ups under way. Events wait for their end. */
  #steps = 0;
  /** Whether a change of the rows is being taken in. */
  #isChanging = false;

  constructor(host: ContentHost, root: HTMLElement, dataProvider: DataProvider<K, D>) {
    super(host, root, dataProvider);
    dataProvider.addEventListener('mutate', this.handleModelMutateEvent);
    dataProvider.addEventListener('refresh', this.handleModelRefreshEvent);
  }

  abstract RenderContent(): void;
  abstract Expand(item: HTMLElement): Promise<HTMLElement | null>;
  abstract Collapse(group: HTMLElement): void;
  abstract notifyShown(): void;
  abstract notifyAttached(): void;
  abstract getLoadingIndicator(): HTMLElement | null;
  /** Whether rows may come that are still to be fetched. */
  abstract hasMoreToFetch(): boolean;
  /** The most rows that the list may hold. */
  protected abstract getMaxCount(): number;
  /** The number of items that aren't below other ones. */
  protected abstract getRootCount(): number;
  protected abstract refresh(event: DataProviderRefreshEvent<K>): void;
  /** Called when nothing is under way and no event waits. */
  protected abstract settle(): void;

  Destroy(): void {
    this.isDestroyed = true;
    this.dataProvider.removeEventListener('mutate', this.handleModelMutateEvent);
    this.dataProvider.removeEventListener('refresh', this.handleModelRefreshEvent);
    this.events.abandon();
    this.dropHeldItems();
    this.empty();
  }

  IsReady(): boolean {
    return this.#steps === 0;
  }

  /** Nobody may compare the rows with a new block meanwhile. */
  hasNews(): boolean {
    return this.#isChanging || !this.events.isEmpty;
  }

  readonly handleModelMutateEvent = (event: DataProviderMutationEvent<K, D>): void =>
    this.receive({ type: 'mutate', event });

  /** The list has no way yet to keep the rows before those that may have changed. */
  readonly handleModelRefreshEvent = (event: DataProviderRefreshEvent<K>): void =>
    this.receive({ type: 'refresh', event: refreshWhole(event) });

  protected receive(event: HeldEvent<K, D>): void {
    if (!this.host.isAvailable()) return;
    this.events.hold(event);
    // The code that changes the rows may not have ended: a row that it puts in again only moves.
    if (this.IsReady()) queueMicrotask(this.startStep('waiting for the end of a change'));
  }

  /** Begins something that events have to wait for, and gives the function that ends it. */
  protected startStep(description: string): () => void {
    const endTask = this.host.signalTaskStart(description);
    this.#steps++;
    return () => {
      this.#steps--;
      this.#goOn();
      // Last, so that the page isn't ready before what comes next has begun.
      endTask();
    };
  }

  /** Not every event begins a step, whose end would lead to the next one. */
  #goOn(): void {
    while (!this.isDestroyed && this.IsReady()) {
      const arrival = this.#mayReplaceTarget() && getFocusArrival();
      if (arrival) {
        if (this.events.hasFullRefresh() && this.findItemInHand()) {
          // What people press may be let go by then, and all rows that come anew would begin at the top.
          this.isRefilled = true;
          this.isFromBeside ||= !this.host.hasFocus();
        }
        arrival.then(this.startStep('waiting for the focus'));
        return;
      }
      const next = this.events.take();
      if (!next) {
        this.#isRearranged = false;
        this.#late.settle();
        this.#readAgainCount = 0;
        this.settle();
        return;
      }
      if (next.type === 'mutate') this.#applyMutation(next.event.detail);
      else this.refresh(next.event);
    }
  }

  /**
   * Whether the next event may replace what the focus is on its way to. Others don't wait for that, or what people type
   * next would come before them.
   */
  #mayReplaceTarget(): boolean {
    const { events, host, root } = this;
    // Who comes by the keyboard from elsewhere, such as from a filter, is to find the new items.
    if (!host.hasFocus() && !isPressed(root)) return false;
    return events.hasFullRefresh() || (!events.isEmpty && host._getItemRenderer() !== null);
  }

  /** What the event doesn't tell of its rows is looked up first, so that no later event can overtake it. */
  async #applyMutation({ remove, add, update }: DataProviderMutationEventDetail<K, D>): Promise<void> {
    const endStep = this.startStep('handling a change of the rows');
    this.#isChanging = true;
    try {
      // Without metadata the keys say enough.
      const complete = (part?: Added<K, D> | null) =>
        !part || part.data ? part : DataCollectionUtils.getEventDetail(this.dataProvider, part);
      const parts = Promise.all([complete(add), complete(update)]);
      const [added, updated] = (await waitUnlessAborted(parts, this.events.signal)) ?? [];
      if (this.isDestroyed || this.events.hasFullRefresh()) return;
      const leavingKeys = this.#getLeavingKeys(remove?.keys, add);
      const movedKeys = new ZqSet(add && leavingKeys.size > 0 ? add.keys : []);
      if (this.#isRefill(leavingKeys, movedKeys) || this.#isMisled(add)) {
        this.isRefilled = true;
        this.handleModelRefreshEvent(new DataProviderRefreshEvent());
        return;
      }
      const newKeys = [...(add?.keys ?? [])].filter((key) => !this.places.has(key));
      const change = () => {
        this.#removeRows([...leavingKeys], movedKeys);
        if (added && this.#isNewList(added)) this.handleModelRefreshEvent(new DataProviderRefreshEvent());
        else if (added) this.#addRows(added, leavingKeys);
        this.dropHeldItems();
        if (updated) this.#updateRows(toRows(updated));
        // In there, a way to a row goes on that has waited for the change.
        this.#isChanging = false;
        this.afterChange(Boolean(remove || added));
      };
      this.keepPlace(change, movedKeys);
      this.host.followLateItem(newKeys);
      if (!remove) return;
      const goneKeys = [...remove.keys].filter((key) => !movedKeys.has(key));
      this.host.enforceSelectionRequired(new ZqSet(goneKeys));
    } finally {
      this.#isChanging = false;
      endStep();
    }
  }

  /** @param movedKeys those of the rows that the change takes elsewhere */
  protected keepPlace(change: () => void, movedKeys: Set<K>): void {
    this.host.keepPlace(change, (item) => movedKeys.has(this.GetKey(item)));
  }

  /** @param hasMoved whether items have come or gone, not only changed */
  protected afterChange(_hasMoved: boolean): void {
    this.host.ClearCache();
    this.host.renderComplete(true);
  }

  /**
   * The rows that leave their places. Also those that an answer has brought before their event was handled: among rows
   * that have moved since, or are still to come, only the event tells where they are.
   */
  #getLeavingKeys(removed: Iterable<K> = [], add?: Added<K, D> | null): Set<K> {
    const addedKeys = [...(add?.keys ?? [])];
    const overtaken = new ZqSet(
      addedKeys.filter((key, i) => this.#isOvertaken(key, add?.addBeforeKeys?.[i])),
    );
    const keys = new ZqSet([...removed].filter((key) => !overtaken.has(key)));
    const known = addedKeys.filter((key) => this.places.has(key));
    const areAmongOthers = () => known.length < addedKeys.length || known.some((key) => keys.has(key));
    this.#isRearranged ||=
      known.length > 0 && (areAmongOthers() || this.#standElsewhere(addedKeys, add?.indexes, keys));
    if (!this.#isRearranged) return keys;
    // Of one that was the last then, the event doesn't tell before which of the later ones it stands.
    const isPlaced = (i: number) => !this.hasMoreToFetch() || add?.addBeforeKeys?.[i] !== null;
    addedKeys.forEach((key, i) => {
      if (this.places.has(key) && isPlaced(i) && !overtaken.has(key)) keys.add(key);
    });
    return keys;
  }

  /** Whether a row has come with a later place than the event tells: the one that followed it then has gone by now. */
  #isOvertaken(key: K, nextKey: K | null | undefined): boolean {
    if (!this.#late.has(key) || nextKey == null || this.places.has(nextKey)) return false;
    const list = locate(this.places, key)?.list;
    return Boolean(list && !this.mayFetchInto(list as HTMLElement));
  }

  protected override empty(): void {
    this.#late.forgetStrays();
    super.empty();
  }

  /** To be called with the rows of each block before they show. */
  protected noteLate(rows: KeyedItem<K, D>[]): void {
    this.#late.note(rows.map(({ key }) => key));
  }

  /** Whether a row that a block brings is in its place already: events have told where that is, or will. */
  protected isInPlace(key: K): boolean {
    return this.places.has(key) && !this.#late.isStray(key);
  }

  /** Takes a row out that a block brings to its place. */
  protected makeWay(key: K): void {
    if (this.#late.isStray(key)) this.#removeRows([key], new ZqSet([key]));
  }

  /** Whether one of the rows will stand elsewhere than the event tells, once others have left. */
  #standElsewhere(keys: K[], indexes: number[] | null | undefined, leavingKeys: Set<K>): boolean {
    const leaving = [...leavingKeys].flatMap((key) => locate(this.places, key) ?? []);
    return keys.some((key, i) => {
      const { list, index } = locate(this.places, key)!;
      const others = leaving.filter((other) => other.list === list && other.index < index);
      return indexes?.[i] !== undefined && indexes[i] !== index - others.length;
    });
  }

  /** @param movedKeys those that come back at another place */
  #removeRows(keys: K[], movedKeys: Set<K>): void {
    this.#late.removeStrays(keys);
    // All of them first, so that the keyboard moves on to an item that stays.
    const leaving = keys.map((key) => this.forgetRow(key)).filter((item) => item !== undefined);
    const isKept = (item: ItemElement) => movedKeys.has(this.GetKey(item)) && this.mayHold(item);
    const items = leaving.filter((item) => !isKept(item));
    for (const item of leaving.filter(isKept)) this.holdItem(item);
    const animated = items.length > MAXIMUM_ANIMATED ? undefined : this.getVisible(items);
    for (const item of items) {
      this.removeItem(item, Boolean(animated?.has(item)), movedKeys.has(this.GetKey(item)));
    }
  }

  /**
   * Whether the page has emptied the list only to fill it again, or has brought very many rows into another order. Then
   * as many are read as there were.
   */
  #isRefill(removedKeys: Set<K>, addedKeys: Set<K>): boolean {
    if (addedKeys.size <= MAXIMUM_ANIMATED) return false;
    // What is in a group goes with it, though the event doesn't tell.
    const isInGroup = (place: unknown) => place instanceof HTMLElement && place.parentElement !== this.root;
    const keys = [...this.places].flatMap(([key, place]) => (isInGroup(place) ? [] : [key]));
    const { length: size } = keys;
    const removed = keys.filter((key) => removedKeys.has(key));
    const moved = removed.filter((key) => addedKeys.has(key));
    return moved.length > size / 2 && (removed.length === size || addedKeys.size > MAXIMUM_MOVED);
  }

  /** Whether only reading anew tells the order of rows that have come meanwhile. */
  #isMisled(add?: Added<K, D> | null): boolean {
    const isMisleading = (key: K | null) => key !== null && this.#late.isAhead(key);
    return Boolean(add?.addBeforeKeys?.some(isMisleading)) && this.#readAgainCount++ < MOST_READS;
  }

  /** Rows that fill an empty list are fetched like any others: those that can't be seen only when they are wanted. */
  #isNewList({ keys }: Added<K, D>): boolean {
    // There are others when the list couldn't be read.
    return this.places.size === 0 && (keys.size > MAXIMUM_ANIMATED || this.hasFailed);
  }

  /** @param leftKeys the rows that were there before the event */
  #addRows(detail: Added<K, D>, leftKeys: Set<K>): void {
    const { indexes, parentKeys } = detail;
    const afterKeys = detail.afterKeys && [...detail.afterKeys];
    const areMany = this.areMany(detail.keys.size);
    const rows = toRows(detail);
    const isLast = (i: number) => detail.addBeforeKeys?.[i] === null;
    const comesLater = (i: number) =>
      this.hasMoreToFetch() && (isLast(i) ? !leftKeys.has(rows[i].key) : !this.#late.isEmpty);
    const findRowSpot = (i: number, list: HTMLElement) =>
      this.#findSpot(detail, i, list, comesLater, afterKeys?.[i]);
    const added: (ItemElement | undefined)[] = [];
    for (let i = 0; i < rows.length; ) {
      const room = this.getMaxCount() - this.places.size;
      const list = this.findList(parentKeys?.[i]);
      // A block may have brought the row already, as it was then.
      const isKnown = this.places.has(rows[i].key);
      if (isKnown && this.FindData(rows[i].key) !== rows[i].data) this.replaceRow(rows[i]);
      if (!list || room <= 0 || isKnown) {
        i++;
        continue;
      }
      // Of thousands that come together, nobody should look for each one's place.
      const count = this.#countRun(detail, rows, i);
      const last = i + count - 1;
      const spot = findRowSpot(i, list) ?? (count > 1 ? findRowSpot(last, list) : undefined);
      if (!spot) {
        for (; i <= last; i++) if (leftKeys.has(rows[i].key)) this.#keepLate(rows[i], list, indexes?.[i]);
        continue;
      }
      const run = rows.slice(i, i + Math.min(count, room));
      if (this.#late.isAmongStrays(spot, list)) this.#late.addStrays(run.map(({ key }) => key));
      if (areMany) this.insertMany(run, spot);
      else added.push(...this.#insertRun(run, spot, list, indexes?.[i]));
      i += run.length;
    }
    this.#animateChanged(added, 'add');
  }

  /** A row whose block was late may have come with its new place. If not, reading on brings it once more. */
  #keepLate(row: KeyedItem<K, D>, list: HTMLElement, index?: number): void {
    if (!this.#late.has(row.key)) return;
    this.insertRow(row, this.getEnd(list), list, index);
    this.#late.addStrays([row.key]);
  }

  /** How many of the rows, from one on, come to stand one behind the other. */
  #countRun({ indexes, parentKeys }: Added<K, D>, rows: KeyedItem<K, D>[], start: number): number {
    let end = start + 1;
    const isNext = () =>
      indexes?.[end] === Number(indexes?.[end - 1]) + 1 &&
      KeyUtils.equals(parentKeys?.[end], parentKeys?.[start]) &&
      !this.places.has(rows[end].key);
    while (end < rows.length && isNext()) end++;
    return end - start;
  }

  #insertRun(rows: KeyedItem<K, D>[], { element, offset }: Spot, list: HTMLElement, index?: number) {
    const isParked = element && ParkedRows.of(element);
    return rows.map((row, i) => {
      const spot = { element, offset: isParked ? offset + i : offset };
      return this.insertRow(row, spot, list, index === undefined ? undefined : index + i);
    });
  }

  /** Whether so many new rows are too many to become items all at once. */
  protected abstract areMany(count: number): boolean;
  protected abstract insertMany(rows: KeyedItem<K, D>[], spot: Spot): void;

  #updateRows(rows: KeyedItem<K, D>[]): void {
    const items = rows.map((row) => this.replaceRow(row));
    // Nothing flickers that changes all the time, or that the user is working in.
    const isCalm = (item?: ItemElement) => item && !isChanging(item) && !isInHand(item);
    this.#animateChanged(items.filter(isCalm), 'update');
  }

  #animateChanged(changed: (ItemElement | undefined)[], action: 'add' | 'update'): void {
    const items = changed.filter((item) => item !== undefined);
    if (items.length > MAXIMUM_ANIMATED) return;
    for (const item of this.getVisible(items)) this.animate(item, action);
  }

  /** The list for the children of an item; nothing when it isn't there. */
  protected findList(_parentKey: K | null | undefined): HTMLElement | undefined {
    return this.root;
  }

  /** Whether further rows of the list are still to be fetched. */
  protected mayFetchInto(_list: HTMLElement): boolean {
    return this.hasMoreToFetch();
  }

  /** Gives nothing for a row that is to be fetched with others later. */
  #findSpot(
    detail: Added<K, D>,
    i: number,
    list: HTMLElement,
    comesLater: (i: number) => boolean,
    afterKey?: K | null,
  ): Spot | undefined {
    const places: RowPlaces<K, Spot> = {
      findKey: (key) => findSpotOf(this.places, key),
      findIndex: (index) => findSpot(list, this.#late.adjustIndex(list, index)),
      getPlaceBehind: getSpotBehind,
      getEnd: () => this.getEnd(list),
      hasMore: () => this.mayFetchInto(list),
      comesLater,
    };
    return findAddedPlace(detail, i, places, afterKey);
  }

  /** Where items go at the end of a list: before the sign that more will come. */
  protected getEnd(list: HTMLElement): Spot {
    return { element: list === this.root ? this.getLoadingIndicator() : null, offset: 0 };
  }
}
