import { Context } from 'zqs/zqcontext';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import { Logger } from 'zqs/zqlogger';
import ZqMap from 'zqs/zqmap';
import { REMOVED_CLASS, TRANSITION_CLASS } from '../style-classes';
import type { ItemElement } from './content-handler';
import { getIndex, type Spot } from './item-places';
import { ParkedRows } from './parked-rows';
import { RenderedItems } from './rendered-items';

/** A text also finds the number that it spells, and a number its text. */
function toOtherType(key: unknown): unknown {
  if (typeof key === 'number') return String(key);
  return typeof key === 'string' && key.trim() !== '' ? Number(key) : undefined;
}

/** Puts single items into the list, replaces and removes them, and knows where each one is. */
export abstract class ChangingItems<K = unknown, D = unknown> extends RenderedItems<K, D> {
  /** What stands in the list for each row: its item, or the parked rows that it is among. */
  protected readonly places = new ZqMap<K, ItemElement | ParkedRows<K, D>>();
  protected isDestroyed = false;
  /** New items, whose controls are still in the tab order. */
  readonly #newItems = new Set<HTMLElement>();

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
    const [item, context] = this.renderItem(row, index, list);
    this.showIndex(item, index);
    host.BeforeInsertItem?.();
    list.insertBefore(item, next);
    this.places.set(row.key, item);
    host.itemRenderComplete(item, context);
    this.takeControlsOutOfTabOrder(item);
    return item;
  }

  /** Tab goes from the list to what follows it. Components inside the items need time to make their controls. */
  protected async takeControlsOutOfTabOrder(item: HTMLElement): Promise<void> {
    const items = this.#newItems.add(item);
    if (items.size > 1) return;
    await Context.getContext(this.root).getBusyContext().whenReady();
    if (!this.isDestroyed) for (const each of items) this.host.disableAllTabbableElements(each);
    items.clear();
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

  /** Shows a row that has changed. Gives its new item. */
  protected replaceRow(row: KeyedItem<K, D>): ItemElement | undefined {
    const place = this.places.get(row.key);
    if (!(place instanceof HTMLElement)) {
      place?.replace(row);
      return undefined;
    }
    const hadFocus = place.contains(document.activeElement);
    const index = getIndex(place);
    const [item, context] = this.renderItem(row, index, place.parentElement as HTMLElement);
    this.showIndex(item, index);
    place.before(item);
    this.places.set(row.key, item);
    this.host.itemRenderComplete(item, context);
    this.takeControlsOutOfTabOrder(item);
    if (hadFocus) this.host.restoreFocus(item, place);
    this.discard(place);
    return item;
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
