import { ActionableMode } from 'zqs/zqactionablemode';
import { Context } from 'zqs/zqcontext';
import { CurrentItem } from 'zqs/zqcurrentitem';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import { letTabThrough } from 'zqs/zqkeyboardfocus-utils';
import { getPressedKey } from 'zqs/zqpressedkey';
import { getItemKey } from './item-nodes';
import type { ReadRow } from './row-reader';

/** Leads the keyboard through the items of a virtual-DOM collection, and into their controls. */
export abstract class ItemFocus {
  readonly #current: CurrentItem;
  readonly #actionableMode: ActionableMode;
  /** The items whose controls are out of the tab order, with the rows that they showed then. */
  readonly #prepared = new WeakMap<Element, ReadRow>();
  /** The item that takes the place of the current one, which is about to go. */
  #successor?: { key: unknown; takesFocus: boolean };
  /** What had the focus before the list showed other rows. */
  #focused: HTMLElement | null = null;

  /**
   * @param list has the items among its children
   * @param selector tells them from what else is there
   */
  constructor(
    protected readonly list: HTMLElement,
    private readonly selector: string,
  ) {
    this.#current = new CurrentItem(list, (item) => item);
    this.#actionableMode = new ActionableMode({
      root: list,
      focusItem: () => this.#current.focus(),
      leave: () => this.#current.giveTabStopBack(),
    });
    list.addEventListener('mousedown', (event) => this.#notePress(event));
    list.addEventListener('focusin', (event) => this.#handleFocusIn(event));
    list.addEventListener('focusout', (event) => this.#handleFocusOut(event));
    list.addEventListener('click', (event) => this.#handleClick(event));
    list.addEventListener('keydown', (event) => this.#handleKeyDown(event));
  }

  /** Whether the key of the keyboard is for the item. */
  protected abstract handleKey(key: string, item: HTMLElement): boolean;

  /** Called when an item is clicked that has the focus by now. */
  protected handleClick(_item: HTMLElement): void {}

  protected getItems(): HTMLElement[] {
    return [...this.list.querySelectorAll<HTMLElement>(this.selector)];
  }

  /** To be called before the list shows other rows. */
  foresee(rows: readonly ReadRow[], nextRows: readonly ReadRow[]): void {
    const { element, key } = this.#current;
    const focused = document.activeElement as HTMLElement | null;
    this.#focused = this.list.contains(focused) ? focused : null;
    if (!element || rows === nextRows) return;
    const staying = new Set(nextRows.map((row) => row.key));
    if (staying.has(key as never)) return;
    const place = rows.findIndex((row) => row.key === key);
    const stays = (row: ReadRow) => staying.has(row.key);
    // The items of a group go with it, so the next one may be far away.
    const next = rows.slice(place + 1).find(stays) ?? rows.slice(0, Math.max(place, 0)).findLast(stays);
    this.#successor = { key: next?.key, takesFocus: element.contains(document.activeElement) };
  }

  /** To be called when the rows show. */
  follow(rows: readonly ReadRow[]): void {
    const successor = this.#successor;
    const { element, key } = this.#current;
    this.#successor = undefined;
    if (successor) {
      this.#actionableMode.exit();
      const item = successor.key === undefined ? null : this.#find(successor.key);
      this.#current.moveTo(item, item ? successor.key : undefined);
      if (successor.takesFocus && item) this.#current.focus();
      else if (successor.takesFocus) this.list.focus({ preventScroll: true });
    } else {
      // A row that comes far away from its old place is rendered anew.
      if (element && !element.isConnected) this.#current.moveTo(this.#find(key), key);
      this.#giveFocusBack(element);
    }
    // It had the focus while it was empty.
    if (document.activeElement === this.list) this.#goToCurrent();
    this.#takeControlsOutOfTabOrder(rows);
  }

  /**
   * An item that comes to another place loses the focus on its way.
   * @param item what was the current item's element
   */
  #giveFocusBack(item: HTMLElement | null): void {
    const focused = this.#focused;
    if (!focused || focused === document.activeElement) return;
    if (focused.isConnected && focused !== item) {
      focused.focus({ preventScroll: true });
    } else if (item?.contains(focused)) {
      this.#actionableMode.exit();
      this.#current.focus();
    }
  }

  /** The press gives the focus to the list, which leads it on to the current item. */
  #notePress({ target }: MouseEvent): void {
    const item = this.#findItem(target);
    if (item && !this.#actionableMode.isOn()) this.#current.moveTo(item, getItemKey(item));
  }

  #handleFocusIn({ target }: FocusEvent): void {
    if (target === this.list) {
      this.#goToCurrent();
      return;
    }
    const item = this.#findItem(target);
    const isInMode = this.#actionableMode.isOn() && item === this.#current.element;
    if (!item || item === target || isInMode) return;
    // A pointer leads straight to a control.
    this.#actionableMode.exit();
    this.#current.moveTo(item, getItemKey(item));
  }

  #handleFocusOut({ relatedTarget }: FocusEvent): void {
    // That mode knows by itself when the user is done.
    if (this.#actionableMode.isOn() || this.list.contains(relatedTarget as Node | null)) return;
    if (document.hasFocus()) this.#current.giveTabStopBack();
  }

  #handleClick(event: MouseEvent): void {
    const item = this.#findItem(event.target);
    if (!item || DataCollectionUtils.isEventClickthroughDisabled(event, this.list)) return;
    const isForControl = DataCollectionUtils.isElementOrAncestorFocusable(
      event.target as Element,
      (element) => element === item,
    );
    if (isForControl) return;
    this.#actionableMode.exit();
    this.#goTo(item);
    this.handleClick(item);
  }

  #handleKeyDown(event: KeyboardEvent): void {
    const isUsed = this.#actionableMode.isOn()
      ? this.#actionableMode.handleKey(event)
      : this.#handleControlKey(event) || this.#handleOwnKey(event);
    if (!isUsed) return;
    event.preventDefault();
    event.stopPropagation();
  }

  /** A control that a click has given the focus keeps its keys, but for those that lead on from it. */
  #handleControlKey(event: KeyboardEvent): boolean {
    const item = this.#findItem(event.target);
    if (!item || item === event.target || event.defaultPrevented) return false;
    const key = getPressedKey(event);
    if (key === 'Tab') {
      this.#current.giveTabStopBack();
      letTabThrough(item);
    }
    if (key !== 'Escape' && key !== 'F2') return false;
    this.#goTo(item);
    return true;
  }

  #handleOwnKey(event: KeyboardEvent): boolean {
    const item = this.#current.element;
    if (!item || event.target !== item || event.altKey || event.ctrlKey || event.metaKey) return false;
    const key = getPressedKey(event);
    switch (key) {
      case 'F2':
        return this.#actionableMode.enter(item);
      case 'Home':
      case 'End':
        return this.show(this.getItems().at(key === 'End' ? -1 : 0));
      default:
        return this.handleKey(key, item);
    }
  }

  /** Takes the focus of what stands behind the items and is about to go. */
  takeFocusAtEnd(): void {
    const last = this.getItems().at(-1);
    if (last) this.#goTo(last);
    else this.list.focus({ preventScroll: true });
  }

  /** Gives the focus to an item, if there is one. */
  protected show(item: HTMLElement | undefined): boolean {
    if (!item) return true;
    this.#goTo(item);
    item.scrollIntoView({ block: 'nearest' });
    return true;
  }

  #goToCurrent(): void {
    const item = this.#current.element ?? this.list.querySelector<HTMLElement>(this.selector);
    if (item) this.#goTo(item);
  }

  #goTo(item: HTMLElement): void {
    this.#current.moveTo(item, getItemKey(item));
    this.#current.focus();
  }

  #findItem(target: EventTarget | null): HTMLElement | null {
    const item = target instanceof Element ? target.closest<HTMLElement>(this.selector) : null;
    return item?.parentElement === this.list ? item : null;
  }

  #find(key: unknown): HTMLElement | null {
    const items = [...this.list.children] as HTMLElement[];
    return items.find((item) => item.matches(this.selector) && getItemKey(item) === key) ?? null;
  }

  /** Tab goes from the list to what follows it. Components inside the items need time to make their controls. */
  async #takeControlsOutOfTabOrder(rows: readonly ReadRow[]): Promise<void> {
    const items: Element[] = [];
    let item = this.list.firstElementChild;
    for (const row of rows) {
      while (item && !item.matches(this.selector)) item = item.nextElementSibling;
      if (!item) break;
      if (this.#prepared.get(item) !== row) items.push(item);
      this.#prepared.set(item, row);
      item = item.nextElementSibling;
    }
    if (items.length === 0) return;
    await Context.getContext(this.list).getBusyContext().whenReady();
    for (const each of items) {
      const isInUse = this.#actionableMode.isOn() && each === this.#current.element;
      if (!isInUse) DataCollectionUtils.disableAllFocusableElements(each);
    }
  }
}
