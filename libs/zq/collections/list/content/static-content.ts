/*
 * Makes list items of markup that the page already holds, and gives the markup back when the list
 * goes. RenderContent finds out whether there are groups, may move the nodes into a card row, and
 * then walks down the tree, giving each item an id, a key and a context before its structure
 * changes. The attributes noted on the way are what Destroy works from. An item's key is its id
 * and its data is the element itself, so lookups go through the document and nothing is fetched.
 */
import { Context } from 'zqs/zqcontext';
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import { CARD_ROW_CLASS, CELL_CLASS } from '../style-classes';
import { makeCardRow } from './card-row';
import type { ContentHandler, ContentHost, ItemContext, ItemElement } from './content-handler';
import { arrangeGroup, arrangeItem } from './item-structure';

/** What the list writes on items and their parts. */
const ATTRIBUTES = ['role', 'tabindex', 'aria-selected'];
/**
 * Destroy puts "zq-" before each of these to get the classes that it removes, so "focus" stands
 * for "zq-focus".
 */
const STATES = ['choosable', 'selected', 'focus', 'focus-highlight', 'hover', 'expanded', 'collapsed'];

/** Makes a list of the page's own markup: each "li" is an item, and one that holds a "ul" is a group. */
export class StaticContentHandler implements ContentHandler {
  #isDestroyed = false;
  /**
   * False until RenderContent has looked at the top level; one item there with a "ul" is enough to
   * make the whole list a tree.
   */
  #isHierarchical = false;
  /** The items and their parts, with the attributes that the page gave them. */
  readonly #attributes = new Map<HTMLElement, Map<string, string | null>>();

  constructor(
    private readonly host: ContentHost,
    private readonly list: HTMLElement,
  ) {}

  /**
   * The kind of list has to be known first, since both the card row and the context of each item
   * depend on it.
   */
  RenderContent(): void {
    const { host, list } = this;
    this.#isHierarchical = list.querySelector(':scope > li > ul') !== null;
    let root = list;
    // Only flat lists that aren't empty get a card row. The child nodes are copied beforehand,
    // because appending them elsewhere changes the live collection.
    if (host.isCardLayout() && host.ShouldUseGridRole() && !this.#isHierarchical && list.firstElementChild) {
      const cards = [...list.childNodes];
      root = makeCardRow(list, host);
      root.append(...cards);
    }
    this.#arrangeItems(root, 0, null);
    host.renderComplete(false);
    this.#takeControlsOutOfTabOrder();
  }

  /** Takes off what the list has put on the page's markup, which may hold other lists. */
  Destroy(): void {
    // Set before all else, so that work still waiting for components doesn't touch the controls
    // once they are given back.
    this.#isDestroyed = true;
    const { list, host } = this;
    // The element with the empty text is removed whole, so its class is kept apart from those that
    // are merely taken off.
    const { emptyText, ...classes } = host.classes;
    list.querySelector(`:scope > .${emptyText}`)?.remove();
    const cardRow = list.querySelector(`:scope > .${CARD_ROW_CLASS}`);
    // The nodes inside the row's first child take the place of the row; without such a child the
    // row just disappears.
    cardRow?.replaceWith(...(cardRow.firstElementChild?.childNodes ?? []));
    DataCollectionUtils.enableAllFocusableElements(list);
    const added = [...Object.values(classes), ...STATES.map((state) => `zq-${state}`)];
    // The map also holds groups and focusable parts. Only items have a key, which is why that test
    // comes before the properties are deleted below.
    for (const [element, attributes] of this.#attributes) {
      if ('key' in element) this.#restoreContent(element);
      element.classList.remove(...added);
      if (element.classList.length === 0) element.removeAttribute('class');
      for (const [name, value] of attributes) {
        // Null means that the page hadn't set the attribute, which differs from an empty value.
        if (value === null) element.removeAttribute(name);
        else element.setAttribute(name, value);
      }
      // Only the element's own properties go, so an "insertBefore" set on it gives way to the
      // inherited method.
      for (const name of ['key', 'zqItemContext', 'insertBefore']) Reflect.deleteProperty(element, name);
    }
  }

  #restoreContent(item: HTMLElement): void {
    this.host.dismantleItem?.(item);
    const { groupItem, expandIcon, collapseIcon } = this.host.classes;
    // The icon is removed before its wrapper is dissolved, as it would otherwise move into the
    // item with the page's nodes.
    for (const name of [groupItem, CELL_CLASS]) {
      const wrapper = item.querySelector(`:scope > .${name}`);
      wrapper?.querySelector(`:scope > :is(.${expandIcon}, .${collapseIcon})`)?.remove();
      wrapper?.replaceWith(...wrapper.childNodes);
    }
  }

  IsReady(): boolean {
    return true;
  }

  IsHierarchical(): boolean {
    return this.#isHierarchical;
  }

  GetKey(item: HTMLElement): string {
    return item.id;
  }

  FindElementByKey(key: unknown): HTMLElement | null {
    const item = document.getElementById(String(key));
    // An id can belong to any element of the page, so the one found must have been made an item
    // and lie within this list.
    return item && 'key' in item && this.list.contains(item) ? item : null;
  }

  FindData(key: unknown): unknown {
    return this.FindElementByKey(key) ?? undefined;
  }

  /** What the page has said since the group was closed hasn't reached its items. */
  async Expand(item: HTMLElement): Promise<HTMLElement | null> {
    const group = item.querySelector<HTMLElement>(':scope > ul');
    if (group) this.#showChildren(group);
    return group;
  }

  /**
   * Goes down only into groups that are open. Items below a closed one get their turn when Expand
   * is called for it.
   */
  #showChildren(group: HTMLElement): void {
    for (const item of group.children) {
      if (!('key' in item)) continue;
      this.host.itemReappears(item as ItemElement);
      const openGroup = item.querySelector<HTMLElement>(`:scope > .${this.host.classes.groupExpanded}`);
      if (openGroup) this.#showChildren(openGroup);
    }
  }

  /**
   * The items belong to the page's markup, so they stay in place when their group closes.
   */
  Collapse(): void {}

  notifyShown(): void {}

  notifyAttached(): void {}

  #arrangeItems(parent: HTMLElement, depth: number, parentKey: string | null): void {
    // Other elements are left out and don't count: in "li", "div", "li" the items get the indexes
    // 0 and 1.
    const items = [...parent.children].filter((child) => child instanceof HTMLLIElement);
    items.forEach((element, index) => {
      const item = element as HTMLElement as ItemElement;
      // The context and the key are both made from the id, so it has to exist first.
      item.id ||= ElementUtils.getUniqueId();
      const group = item.querySelector<HTMLElement>(':scope > ul');
      const context = this.#createContext(item, index);
      if (this.#isHierarchical) Object.assign(context, { leaf: !group, depth, parentKey });
      // Has to happen before the arranging below, which may write the very attributes that are
      // noted here.
      for (const part of [item, group, this.host.getSingleFocusableElement(item)]) this.#noteAttributes(part);
      item.key = item.id;
      item.zqItemContext = context;
      if (group) this.#arrangeGroup(item, group, depth);
      else arrangeItem(item, this.host, this.#isHierarchical);
      this.host.itemRenderComplete(item, context);
    });
  }

  #noteAttributes(element: HTMLElement | null): void {
    // The first reading stands. A later one could take the list's own values for those of the
    // page.
    if (!element || this.#attributes.has(element)) return;
    this.#attributes.set(element, new Map(ATTRIBUTES.map((name) => [name, element.getAttribute(name)])));
  }

  #arrangeGroup(item: HTMLElement, group: HTMLElement, depth: number): void {
    const count = group.childElementCount;
    arrangeGroup(item, this.host, group);
    // The header of cards is as wide as all of them.
    if (this.host.isCardLayout() && count > 1) {
      // A group with three cards gets "3"; with a single card or none, the attribute isn't
      // written.
      this.host.getFocusItem(item).setAttribute('aria-colspan', String(count));
    }
    // Items at the top have depth 0 and no parent key; those in their groups get depth 1 and the
    // id of the item around them.
    this.#arrangeItems(group, depth + 1, item.id);
  }

  #createContext(item: HTMLElement, index: number): ItemContext {
    const { host } = this;
    // The item isn't arranged yet, so its first child is still the page's own element, or null
    // when it holds only text.
    const context = host._FixRendererContext({
      key: item.id,
      parentElement: item.firstElementChild,
      index,
      data: item,
      component: host.getWidgetConstructor(),
    });
    return Object.assign(context as ItemContext, { metadata: { key: item.id } });
  }

  /** Components inside the items need time to make their controls. */
  async #takeControlsOutOfTabOrder(): Promise<void> {
    // RenderContent doesn't wait for this, so the list may be destroyed in the meantime.
    await Context.getContext(this.list).getBusyContext().whenReady();
    if (this.#isDestroyed) return;
    for (const item of this.list.querySelectorAll<HTMLElement>(`.${this.host.classes.itemElement}`)) {
      this.host.disableAllTabbableElements(item);
    }
  }
}
