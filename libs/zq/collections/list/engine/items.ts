import type { SubIdLocator } from 'zqs/zqcomponentcore';
import type { FocusHandler } from 'zqs/zqdomutils';
import type { ItemContext, ItemElement } from '../content/content-handler';
import { findSpot, getIndex } from '../content/item-places';
import { ParkedRows } from '../content/parked-rows';
import type { ItemPlace } from '../list-options';
import { CARD_ROW_CLASS, CLICKABLE_ICON_CLASS, REMOVED_CLASS } from '../style-classes';
import { ListEngineBase } from './engine-base';

export type ItemState = 'expanded' | 'collapsed' | 'leaf';

const CONTROLS = 'a, input, select, textarea, button';

/** Finds the items of a list and shows their states. */
export class ListItems extends ListEngineBase {
  #items?: HTMLElement[];
  /** Put the focus classes on an element, and take them away. */
  #focusIn!: FocusHandler;
  #focusOut!: FocusHandler;

  init(): void {
    const setupHandlers = (focusIn: FocusHandler, focusOut: FocusHandler) => {
      this.#focusIn = focusIn;
      this.#focusOut = focusOut;
    };
    this.component._focusable({ element: this.component.element, applyHighlight: true, setupHandlers });
  }

  /** The item that a node belongs to. What is in another list inside of an item belongs to that item. */
  FindItem(node: Node | null): HTMLElement | null {
    const selector = `.${this.classes.itemElement}`;
    const element = node instanceof Element ? node : node?.parentElement;
    let item = element?.closest<HTMLElement>(selector) ?? null;
    while (item && !this.isOwn(item)) item = item.parentElement?.closest<HTMLElement>(selector) ?? null;
    return item;
  }

  /** False for what belongs to another list inside of an item. */
  isOwn(element: Element): boolean {
    return element.closest(`.${this.classes.list}`) === this.list;
  }

  GetKey(item: HTMLElement): unknown {
    return this.contentHandler?.GetKey(item);
  }

  FindElementByKey(key: unknown): HTMLElement | null {
    return this.contentHandler?.FindElementByKey(key) ?? null;
  }

  /** The same, also for an item that a long list keeps out of the page until the user comes near. */
  protected bringItem(key: unknown): HTMLElement | null {
    return this.contentHandler?.RestoreItem?.(key) ?? this.FindElementByKey(key);
  }

  /** What the items of a group stand in, or those that are in none. */
  protected getItemList(groupItem?: HTMLElement): HTMLElement | null {
    if (groupItem) return this.getGroup(groupItem);
    return this.list.querySelector<HTMLElement>(`:scope > .${CARD_ROW_CLASS} > ul`) ?? this.list;
  }

  protected bringItemAt(list: HTMLElement, index: number): HTMLElement | null {
    const spot = findSpot(list, index);
    const parked = spot?.element && ParkedRows.of(spot.element);
    return parked ? this.bringItem(parked.rows[spot.offset].key) : ((spot?.element as HTMLElement) ?? null);
  }

  /** The items that the user can get to, in their order. Those in collapsed groups are left out. */
  getItems(): HTMLElement[] {
    const { itemElement, groupCollapsed } = this.classes;
    this.#items ??= [...this.list.querySelectorAll<HTMLElement>(`.${itemElement}`)].filter(
      (item) => this.isOwn(item) && !item.closest(`.${groupCollapsed}, .${REMOVED_CLASS}`),
    );
    return this.#items;
  }

  ClearCache(): void {
    this.#items = undefined;
  }

  _getContextForItem(item: HTMLElement): ItemContext {
    return (item as ItemElement).zqItemContext;
  }

  /** The element that has the role, the focus and the state of an item. */
  getFocusItem(item: HTMLElement): HTMLElement {
    const { focusedElement } = this.classes;
    if (item.classList.contains(focusedElement)) return item;
    return item.querySelector<HTMLElement>(`.${focusedElement}`) ?? item;
  }

  /** An item that holds nothing but one link or button leaves the focus to that. Fields need the keys themselves. */
  getSingleFocusableElement(item: HTMLElement): HTMLElement {
    const [child] = item.children;
    const isSingle =
      item.childElementCount === 1 && child.matches('a, button') && !child.querySelector(CONTROLS);
    return isSingle ? (child as HTMLElement) : item;
  }

  protected getHeader(item: HTMLElement): HTMLElement | null {
    const first = item.firstElementChild as HTMLElement | null;
    return first?.classList.contains(this.classes.groupItem) ? first : null;
  }

  protected getGroup(item: HTMLElement): HTMLElement | null {
    return item.querySelector<HTMLElement>(`:scope > .${this.classes.group}`);
  }

  /** Shows on an item that it is selected, focused or hovered, or that it is not any more. */
  HighlightUnhighlightElem(item: HTMLElement, style: string, isHighlighted: boolean): void {
    if (style === 'zq-selected') this.getFocusItem(item).setAttribute('aria-selected', String(isHighlighted));
    const target = this.getHeader(item) ?? item;
    if (style !== 'zq-focus') target.classList.toggle(style, isHighlighted);
    else if (isHighlighted) this.#focusIn(target);
    else this.#focusOut(target);
  }

  GetState(item: HTMLElement): ItemState {
    const expanded = this.getHeader(item) && this.getFocusItem(item).getAttribute('aria-expanded');
    return expanded ? (expanded === 'true' ? 'expanded' : 'collapsed') : 'leaf';
  }

  SetState(item: HTMLElement, state: ItemState): void {
    if (state === 'leaf') return;
    const isExpanded = state === 'expanded';
    this.getFocusItem(item).setAttribute('aria-expanded', String(isExpanded));
    if (!this.isExpandable()) return;
    item.classList.toggle('zq-expanded', isExpanded);
    item.classList.toggle('zq-collapsed', !isExpanded);
    const { expandIcon, collapseIcon } = this.classes;
    const icon = this.getHeader(item)?.querySelector(`.${isExpanded ? expandIcon : collapseIcon}`);
    icon?.classList.replace(isExpanded ? expandIcon : collapseIcon, isExpanded ? collapseIcon : expandIcon);
  }

  /** Tells where the item stands that a node belongs to. */
  getContextByNode(node: Node): ItemPlace | null {
    const item = this.FindItem(node);
    if (!item) return null;
    const parent = item.parentElement === this.list ? null : this.FindItem(item.parentElement);
    return {
      subId: 'zq-listview-item',
      key: this.GetKey(item),
      index: getIndex(item),
      ...(parent && { parent }),
      group: this.getHeader(item) !== null,
    };
  }

  /** The data of an item, by its key or its place; null for a group. */
  getDataForVisibleItem({
    key,
    index = -1,
    parent,
  }: {
    key?: unknown;
    index?: number;
    parent?: Element;
  }): unknown {
    const list = this.getItemList(parent as HTMLElement);
    const item = (key != null && this.bringItem(key)) || (list && this.bringItemAt(list, index));
    return item?.classList.contains(this.classes.item) ? this._getContextForItem(item).data : null;
  }

  /** A part of the list by its name for tests and automation: an item, or the icon that opens and closes a group. */
  getNodeBySubId(locator: SubIdLocator | null): HTMLElement | null {
    if (!locator) return this.list;
    const { subId, key } = locator;
    const item = key == null ? null : this.FindElementByKey(key);
    if (subId === 'zq-listview-item') return item;
    const isIcon = subId === 'zq-listview-disclosure' || subId === 'zq-listview-icon';
    const icon = isIcon && item ? item.querySelector<HTMLElement>(`.${CLICKABLE_ICON_CLASS}`) : null;
    return icon && this._isExpandCollapseIcon(icon) ? icon : null;
  }

  getSubIdByNode(node: Node): SubIdLocator | null {
    const item = this._isExpandCollapseIcon(node) ? this.FindItem(node) : null;
    return item && { subId: 'zq-listview-disclosure', key: this.GetKey(item) };
  }

  _isExpandCollapseIcon(node: Node): boolean {
    const { expandIcon, collapseIcon } = this.classes;
    return node instanceof Element && node.matches(`.${expandIcon}, .${collapseIcon}`);
  }
}
