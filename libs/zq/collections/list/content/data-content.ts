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
import ZqSet from 'zqs/zqset';
import { type HeldEvent, HeldEvents } from '../common/held-events';
import { ChangingItems } from './changing-items';
import type { ContentHandler, ContentHost, ItemElement } from './content-handler';
import { findSpot, type Spot } from './item-places';
import { ParkedRows } from './parked-rows';

type Added<K, D> = DataProviderAddOperationEventDetail<K, D>;

/** The most changes at once that the user can follow. More come without animations. */
const MAXIMUM_ANIMATED = 10;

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
  /** Fetches, renderings and look-ups under way. Events wait for their end. */
  #steps = 0;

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
  protected abstract refresh(event: DataProviderRefreshEvent<K>): void;
  /** Called when nothing is under way and no event waits. */
  protected abstract settle(): void;

  Destroy(): void {
    this.isDestroyed = true;
    this.dataProvider.removeEventListener('mutate', this.handleModelMutateEvent);
    this.dataProvider.removeEventListener('refresh', this.handleModelRefreshEvent);
    this.empty();
  }

  IsReady(): boolean {
    return this.#steps === 0;
  }

  readonly handleModelMutateEvent = (event: DataProviderMutationEvent<K, D>): void =>
    this.receive({ type: 'mutate', event });

  /** The list has no way yet to keep the rows before those that may have changed. */
  readonly handleModelRefreshEvent = (event: DataProviderRefreshEvent<K>): void =>
    this.receive({ type: 'refresh', event: refreshWhole(event) });

  protected receive(event: HeldEvent<K, D>): void {
    if (!this.host.isAvailable()) return;
    this.events.hold(event);
    this.#goOn();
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
      const next = this.events.take();
      if (!next) {
        this.settle();
        return;
      }
      if (next.type === 'mutate') this.#applyMutation(next.event.detail);
      else this.refresh(next.event);
    }
  }

  /** What the event doesn't tell of its rows is looked up first, so that no later event can overtake it. */
  async #applyMutation({ remove, add, update }: DataProviderMutationEventDetail<K, D>): Promise<void> {
    const endStep = this.startStep('handling a change of the rows');
    try {
      const complete = (part?: Added<K, D> | null) =>
        part ? DataCollectionUtils.getEventDetail(this.dataProvider, part) : null;
      const parts = Promise.all([complete(add), complete(update)]);
      const [added, updated] = (await waitUnlessAborted(parts, this.events.signal)) ?? [];
      if (this.isDestroyed || this.events.hasFullRefresh()) return;
      if (remove) this.#removeRows([...remove.keys], new ZqSet(add?.keys));
      if (added && this.#isNewList(added)) this.handleModelRefreshEvent(new DataProviderRefreshEvent());
      else if (added) this.#addRows(added);
      if (updated) this.#updateRows(toRows(updated));
      this.afterChange(Boolean(remove || added));
      if (remove) this.host.enforceSelectionRequired();
    } finally {
      endStep();
    }
  }

  /** @param hasMoved whether items have come or gone, not only changed */
  protected afterChange(_hasMoved: boolean): void {
    this.host.ClearCache();
    this.host.renderComplete(true);
  }

  /** @param movedKeys those that come back at another place */
  #removeRows(keys: K[], movedKeys: Set<K>): void {
    // All of them first, so that the keyboard moves on to an item that stays.
    const items = keys.map((key) => this.forgetRow(key)).filter((item) => item !== undefined);
    const animated = items.length > MAXIMUM_ANIMATED ? undefined : this.getVisible(items);
    for (const item of items) {
      this.removeItem(item, Boolean(animated?.has(item)), movedKeys.has(this.GetKey(item)));
    }
  }

  /** Rows that fill an empty list are fetched like any others: those that can't be seen only when they are wanted. */
  #isNewList({ keys }: Added<K, D>): boolean {
    return this.places.size === 0 && keys.size > MAXIMUM_ANIMATED;
  }

  #addRows(detail: Added<K, D>): void {
    const { indexes, parentKeys } = detail;
    const afterKeys = detail.afterKeys && [...detail.afterKeys];
    let last: ItemElement | undefined;
    const added = toRows(detail).map((row, i) => {
      const previous = last;
      last = undefined;
      // A block may have brought the row already.
      if (this.places.has(row.key) || this.places.size >= this.getMaxCount()) return undefined;
      const list = this.findList(parentKeys?.[i]);
      if (!list) return undefined;
      // Of thousands that come together, nobody should look for each one's place.
      const isNext = previous?.parentElement === list && indexes?.[i] === Number(indexes?.[i - 1]) + 1;
      const spot = isNext
        ? this.#getSpotBehind({ element: previous, offset: 0 })
        : this.#findSpot(detail, i, list, afterKeys?.[i]);
      last = spot && this.insertRow(row, spot, list, indexes?.[i]);
      return last;
    });
    this.#animateChanged(added, 'add');
  }

  #updateRows(rows: KeyedItem<K, D>[]): void {
    this.#animateChanged(
      rows.map((row) => this.replaceRow(row)),
      'update',
    );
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
    { indexes, addBeforeKeys }: Added<K, D>,
    i: number,
    list: HTMLElement,
    afterKey?: K | null,
  ): Spot | undefined {
    const next = this.#findSpotOf(addBeforeKeys?.[i]);
    if (next) return next;
    const previous = this.#findSpotOf(afterKey);
    if (previous) return this.#getSpotBehind(previous);

    const index = indexes?.[i];
    const found = index === undefined ? undefined : findSpot(list, index);
    if (found) return found;
    // Behind the last row that was fetched, nobody knows whether the next block brings it: then it is there twice for
    // a moment.
    const isNext = index !== undefined && findSpot(list, index - 1) !== undefined;
    return isNext || index === 0 || !this.mayFetchInto(list) ? this.getEnd(list) : undefined;
  }

  #findSpotOf(key: K | null | undefined): Spot | undefined {
    const place = key == null ? undefined : this.places.get(key);
    if (place instanceof ParkedRows) return { element: place.element, offset: place.find(key as K) };
    return place && { element: place, offset: 0 };
  }

  #getSpotBehind({ element, offset }: Spot): Spot {
    const isParked = element && ParkedRows.of(element);
    return isParked
      ? { element, offset: offset + 1 }
      : { element: element?.nextElementSibling ?? null, offset: 0 };
  }

  /** Where items go at the end of a list: before the sign that more will come. */
  protected getEnd(list: HTMLElement): Spot {
    return { element: list === this.root ? this.getLoadingIndicator() : null, offset: 0 };
  }
}
