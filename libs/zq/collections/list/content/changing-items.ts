import { Context } from 'zqs/zqcontext';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import { Logger } from 'zqs/zqlogger';
import ZqMap from 'zqs/zqmap';
import { REMOVED_CLASS, TRANSITION_CLASS } from '../style-classes';
import type { ItemElement } from './content-handler';
import { hasFields, hasOpenedPopup, isInHand, whenLetGo } from './item-in-hand';
import { getIndex, type Spot } from './item-places';
import { ParkedRows } from './parked-rows';
import { RenderedItems } from './rendered-items';

/** A text also finds the number that it spells, and a number its text. */
function toOtherType(key: unknown): unknown {
  if (typeof key === 'number') return String(key);
  return typeof key === 'string' && key.trim() !== '' ? Number(key) : undefined;
}

/** Milliseconds between two looks for controls that new items have got. */
const SWEEP_PAUSE = 300;

function ignore(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}

/** Whether an animation of the item is under way. */
export function isChanging(item: Element): boolean {
  return item.classList.contains(TRANSITION_CLASS);
}

/** Puts single items into the list, replaces and removes them, and knows where each one is. */
export abstract class ChangingItems<K = unknown, D = unknown> extends RenderedItems<K, D> {
  /** What stands in the list for each row: its item, or the parked rows that it is among. */
  protected readonly places = new ZqMap<K, ItemElement | ParkedRows<K, D>>();
  protected isDestroyed = false;
  /** New items, whose controls are still in the tab order, and the sweeps since they came. */
  readonly #newItems = new Map<HTMLElement, number>();
  /** Those that keep what the user has entered while their rows move. */
  readonly #movingItems = new ZqMap<K, ItemElement>();
  /** What items in the user's hands are still to show. */
  readonly #lateRows = new Map<ItemElement, KeyedItem<K, D>>();

  GetKey(item: HTMLElement): K {
    return (item as ItemElement).key as K;
  }

  FindElementByKey(key: K): ItemElement | null {
    const place = this.places.get(key) ?? this.places.get(toOtherType(key) as K);
    return place instanceof HTMLElement ? place : null;
  }

  FindData(key: K): D | undefined {
    const place = this.places.get(key);
    if (place instanceof ParkedRows) return place.rows[place.find(key)].data;
    return place?.zqItemContext.data as D | undefined;
  }

  /** Gives the new item, unless it is among parked rows. */
  protected insertRow(row: KeyedItem<K, D>, { element, offset }: Spot, list: HTMLElement, index?: number) {
    const parked = element && (ParkedRows.of(element) as ParkedRows<K, D> | undefined);
    if (!parked) return this.insertItem(row, element, list, index ?? (element ? getIndex(element) : 0));
    parked.insert(row, offset);
    this.places.set(row.key, parked);
    return undefined;
  }

  protected insertItem(
    row: KeyedItem<K, D>,
    next: Element | null,
    list: HTMLElement,
    index: number,
  ): ItemElement {
    const { host } = this;
    const moving = this.#movingItems.get(row.key);
    if (moving) {
      // First, since a field may hand on its entry when it moves, and pages save that by the place.
      this.updateIndex(moving, index);
      this.showIndex(moving, index);
      return this.#moveItem(moving, row, next, list);
    }
    const [item, context] = this.renderItem(row, index, list);
    this.showIndex(item, index);
    host.BeforeInsertItem?.();
    list.insertBefore(item, next);
    this.places.set(row.key, item);
    host.itemRenderComplete(item, context);
    this.takeControlsOutOfTabOrder(item);
    return item;
  }

  /** Whether the user may have begun something in the item. Groups go with what is in them. */
  protected mayHold(item: ItemElement): boolean {
    return item.zqItemContext.leaf !== false && (hasFields(item) || hasOpenedPopup(item));
  }

  /** Keeps the item of a row that is about to come back at another place. Meanwhile it counts for nothing. */
  protected holdItem(item: ItemElement): void {
    this.#movingItems.set(item.key as K, item);
    Reflect.deleteProperty(item, 'key');
  }

  /**
   * Keeps the items for those of all rows that come again.
   * @param edited stays in the page
   */
  protected holdItems(edited?: ItemElement): void {
    // First, or it would lose the focus with the group that it is in.
    if (edited && edited.parentElement !== this.root) {
      this.host.keepFocus(() => this.root.append(edited));
    }
    for (const item of new Set(this.places.values())) {
      if (!(item instanceof HTMLElement)) continue;
      if (!this.mayHold(item)) {
        if (edited) this.host.itemLeaves(item, true);
        continue;
      }
      this.places.delete(item.key as K);
      this.holdItem(item);
      if (item !== edited) item.remove();
    }
  }

  /**
   * Takes those away that have not come back.
   * @param haveGone their rows may be gone, not only far from what can be seen now
   */
  protected dropHeldItems(haveGone = false): void {
    for (const [key, item] of this.#movingItems) {
      item.key = key;
      this.removeItem(item, false, !haveGone);
    }
    this.#movingItems.clear();
  }

  /** The item that the user types into or presses, if it can be held. */
  protected findItemInHand(): ItemElement | undefined {
    const places = [...this.#movingItems.values(), ...this.places.values()];
    return places.find(
      (place): place is ItemElement => place instanceof HTMLElement && isInHand(place) && this.mayHold(place),
    );
  }

  #moveItem(item: ItemElement, row: KeyedItem<K, D>, next: Element | null, list: HTMLElement): ItemElement {
    this.#movingItems.delete(row.key);
    Object.assign(item, { key: row.key });
    Object.assign(item.zqItemContext, this.getMetadata(row.key, list));
    if (next !== item) {
      if (item.contains(document.activeElement)) this.#openGroups(list);
      this.host.keepFocus(() => list.insertBefore(item, next));
    }
    this.places.set(row.key, item);
    return this.replaceRow(row) ?? item;
  }

  /** Nothing in a closed group can take the focus. One that has just got its items is about to open anyway. */
  #openGroups(list: Element): void {
    const { groupCollapsed, groupExpanded } = this.host.classes;
    const group = list.closest(`.${groupCollapsed}`);
    if (!group) return;
    group.classList.replace(groupCollapsed, groupExpanded);
    this.#openGroups(group);
  }

  /** Tab goes from the list to what follows it. Components inside the items need time to make their controls. */
  protected async takeControlsOutOfTabOrder(item: HTMLElement): Promise<void> {
    const items = this.#newItems.set(item, 0);
    if (items.size > 1) return;
    // A list whose rows change all the time is never ready.
    const timer = setInterval(() => this.#sweepNewItems(), SWEEP_PAUSE);
    await Context.getContext(this.root).getBusyContext().whenReady();
    clearInterval(timer);
    this.#sweepNewItems(true);
    items.clear();
  }

  #sweepNewItems(isLast = false): void {
    for (const [item, sweeps] of this.#newItems) {
      if (this.isDestroyed || !item.isConnected) {
        this.#newItems.delete(item);
        continue;
      }
      this.#newItems.set(item, sweeps + 1);
      // Ever more seldom, since there may be thousands of them for a long time.
      if (isLast || Number.isInteger(Math.log2(sweeps + 1))) this.host.disableAllTabbableElements(item);
    }
  }

  /** Tells assistive technology which of all rows the item is. */
  protected abstract showIndex(item: HTMLElement, index: number): void;

  /** Takes all items away. */
  protected empty(): void {
    for (const place of new Set(this.places.values())) {
      if (place instanceof ParkedRows) place.element.remove();
      else this.discard(place);
    }
    this.places.clear();
  }

  /** Shows a row that has changed. Gives its item, which may be a new one. */
  protected replaceRow(row: KeyedItem<K, D>): ItemElement | undefined {
    const place = this.places.get(row.key);
    if (!(place instanceof HTMLElement)) {
      place?.replace(row);
      return undefined;
    }
    const index = getIndex(place);
    const { activeElement } = document;
    if (this.updateItem(place, row, index)) {
      this.host.itemChanged(place, place.contains(activeElement) ? activeElement : null);
      this.takeControlsOutOfTabOrder(place);
      return place;
    }
    if (isInHand(place)) {
      this.#replaceLater(place, row);
      return undefined;
    }
    return this.remakeItem(place, row, index);
  }

  /** Shows a row that has changed in another item, which takes the place of the old one. */
  protected remakeItem(place: ItemElement, row: KeyedItem<K, D>, index: number): ItemElement {
    // The old item loses the focus as soon as the new one is the current item.
    const hasFocus = place.contains(document.activeElement);
    const [item, context] = this.renderItem(row, index, place.parentElement as HTMLElement);
    this.showIndex(item, index);
    place.before(item);
    this.places.set(row.key, item);
    this.host.itemRenderComplete(item, context);
    this.takeControlsOutOfTabOrder(item);
    if (hasFocus) this.host.restoreFocus(item, place);
    this.discard(place);
    return item;
  }

  /** The newest state of the row shows when the user is done with the item. */
  async #replaceLater(item: ItemElement, row: KeyedItem<K, D>): Promise<void> {
    const isWaiting = this.#lateRows.has(item);
    this.#lateRows.set(item, row);
    if (isWaiting) return;
    await whenLetGo(item);
    const latest = this.#lateRows.get(item) as KeyedItem<K, D>;
    this.#lateRows.delete(item);
    if (this.places.get(row.key) === item) this.replaceRow(latest);
  }

  /** From now on nobody finds the row, or one below it. Gives its item, which is still in the list. */
  protected forgetRow(key: K): ItemElement | undefined {
    const place = this.places.get(key);
    if (place instanceof HTMLElement) {
      this.forget(place);
      return place;
    }
    this.places.delete(key);
    place?.remove(key);
    return undefined;
  }

  /**
   * @param isAnimated lets the items behind it close the gap before the user's eyes
   * @param isMoved the row comes back at another place
   */
  protected removeItem(item: ItemElement, isAnimated: boolean, isMoved: boolean): void {
    this.host.itemLeaves(item, isMoved);
    if (isAnimated) this.#fold(item);
    else this.#takeOut(item);
  }

  protected forget(item: Element): void {
    this.places.delete((item as ItemElement).key as K);
    for (const below of item.querySelectorAll<ItemElement>(`.${this.host.classes.itemElement}`)) {
      // There may also be items of other lists.
      if (this.places.get(below.key as K) === below) this.places.delete(below.key as K);
    }
  }

  /** Those of the items that the user can see. They are measured together, before anything changes. */
  protected getVisible<T extends HTMLElement>(items: T[]): Set<T> {
    const scroller = this.host._getScroller();
    return new Set(
      items.filter((item) => DataCollectionUtils.isElementIntersectingScrollerBounds(item, scroller)),
    );
  }

  protected async animate(item: HTMLElement, action: 'add' | 'remove' | 'update'): Promise<void> {
    const endTask = this.host.signalTaskStart(`kick off animation to ${action} an item`);
    item.classList.add(TRANSITION_CLASS);
    try {
      await this.host.StartAnimation(item, action);
    } catch (error) {
      // The change itself holds all the same.
      Logger.error('An animation failed: %o', error);
    } finally {
      item.classList.remove(TRANSITION_CLASS);
      endTask();
    }
  }

  /** Called when an item that was removed takes up no room any more. */
  protected handleFolded(): void {}

  /** The item may have spacing of its own, so what folds is a bare element around it. */
  async #fold(item: ItemElement): Promise<void> {
    const shell = document.createElement('li');
    shell.className = REMOVED_CLASS;
    shell.setAttribute('role', 'presentation');
    // A dialog that has deleted it would give the focus back to it. Who has clicked a button in it stays there until it
    // has gone, or the next key would press that of the next item.
    item.inert = !this.root.contains(document.activeElement);
    // For the user it has gone already. Neither it nor the list behind it takes the second press of a double click.
    for (const type of ['mousedown', 'click']) shell.addEventListener(type, ignore, { capture: true });
    item.before(shell);
    shell.append(item);
    const endTask = this.host.signalTaskStart('removing an item');
    await this.animate(shell, 'remove');
    if (!this.isDestroyed) this.#takeOut(item);
    shell.remove();
    if (!this.isDestroyed) this.handleFolded();
    endTask();
  }

  #takeOut(item: ItemElement): void {
    this.host.itemRemoveComplete(item);
    this.discard(item);
  }
}
