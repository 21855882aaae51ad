import { Context } from 'zqs/zqcontext';
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import { CARD_ROW_CLASS, CELL_CLASS } from '../style-classes';
import { makeCardRow } from './card-row';
import type { ContentHandler, ContentHost, ItemContext, ItemElement } from './content-handler';
import { arrangeGroup, arrangeItem } from './item-structure';

/** What the list writes on items and their parts. */
const ATTRIBUTES = ['role', 'tabindex', 'aria-selected', 'aria-expanded', 'aria-colspan'];
const STATES = ['choosable', 'selected', 'focus', 'focus-highlight', 'hover', 'expanded', 'collapsed'];

/** Makes a list of the page's own markup: each "li" is an item, and one that holds a "ul" is a group. */
export class StaticContentHandler implements ContentHandler {
  #isDestroyed = false;
  #isHierarchical = false;

  constructor(
    private readonly host: ContentHost,
    private readonly list: HTMLElement,
  ) {}

  RenderContent(): void {
    const { host, list } = this;
    this.#isHierarchical = list.querySelector('li > ul') !== null;
    let root = list;
    if (host.isCardLayout() && host.ShouldUseGridRole() && !this.#isHierarchical && list.firstElementChild) {
      const cards = [...list.childNodes];
      root = makeCardRow(list, host);
      root.append(...cards);
    }
    this.#arrangeItems(root, 0, null);
    host.renderComplete(false);
    this.#takeControlsOutOfTabOrder();
  }

  /** Takes off what the list has put on the page's markup. */
  Destroy(): void {
    this.#isDestroyed = true;
    const { list, host } = this;
    const { groupItem, expandIcon, collapseIcon, ...classes } = host.classes;
    for (const icon of list.querySelectorAll(`.${expandIcon}, .${collapseIcon}`)) icon.remove();
    for (const wrapper of list.querySelectorAll(`.${CELL_CLASS}, .${groupItem}`)) {
      wrapper.replaceWith(...wrapper.childNodes);
    }
    const cardRow = list.querySelector(`:scope > .${CARD_ROW_CLASS}`);
    cardRow?.replaceWith(...(cardRow.firstElementChild?.childNodes ?? []));
    const added = [...Object.values(classes), ...STATES.map((state) => `zq-${state}`)];
    for (const element of list.querySelectorAll<ItemElement>('li, li > ul, li > :only-child')) {
      element.classList.remove(...added);
      if (element.classList.length === 0) element.removeAttribute('class');
      for (const name of ATTRIBUTES) element.removeAttribute(name);
      for (const name of ['key', 'zqItemContext', 'insertBefore']) Reflect.deleteProperty(element, name);
    }
    DataCollectionUtils.enableAllFocusableElements(list);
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
    return item && 'key' in item && this.list.contains(item) ? item : null;
  }

  FindData(key: unknown): unknown {
    return this.FindElementByKey(key) ?? undefined;
  }

  async Expand(item: HTMLElement): Promise<HTMLElement | null> {
    return item.querySelector<HTMLElement>(':scope > ul');
  }

  Collapse(): void {}

  notifyShown(): void {}

  notifyAttached(): void {}

  #arrangeItems(parent: HTMLElement, depth: number, parentKey: string | null): void {
    const items = [...parent.children].filter((child) => child instanceof HTMLLIElement);
    items.forEach((element, index) => {
      const item = element as HTMLElement as ItemElement;
      item.id ||= ElementUtils.getUniqueId();
      const group = item.querySelector<HTMLElement>(':scope > ul');
      const context = this.#createContext(item, index);
      if (this.#isHierarchical) Object.assign(context, { leaf: !group, depth, parentKey });
      item.key = item.id;
      item.zqItemContext = context;
      if (group) this.#arrangeGroup(item, group, depth);
      else arrangeItem(item, this.host, this.#isHierarchical);
      this.host.itemRenderComplete(item, context);
    });
  }

  #arrangeGroup(item: HTMLElement, group: HTMLElement, depth: number): void {
    const count = group.childElementCount;
    arrangeGroup(item, this.host, group);
    // The header of cards is as wide as all of them.
    if (this.host.isCardLayout() && count > 1) {
      this.host.getFocusItem(item).setAttribute('aria-colspan', String(count));
    }
    this.#arrangeItems(group, depth + 1, item.id);
  }

  #createContext(item: HTMLElement, index: number): ItemContext {
    const { host } = this;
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
    await Context.getContext(this.list).getBusyContext().whenReady();
    if (this.#isDestroyed) return;
    for (const item of this.list.querySelectorAll<HTMLElement>(`.${this.host.classes.itemElement}`)) {
      this.host.disableAllTabbableElements(item);
    }
  }
}
