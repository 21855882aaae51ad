import { BINDING_PROVIDER_ATTR } from 'zqs/zqattributes';
import { Context } from 'zqs/zqcontext';
import { KeyUtils, type PlainRecord } from 'zqs/zqcore-base';
import type { DataProvider } from 'zqs/zqdataprovider';
import 'zqs/zqhighlighttext';
import { KeySetImpl } from 'zqs/zqkeyset';
import 'zqs/zqlistview';
import type { ActedItem, ItemContext } from 'zqs/zqlistview';
import { Translations } from 'zqs/zqtranslation';
import { createValueItem, isTreeDataProvider, type ValueItem } from './lov-utils';

const CURRENT_CLASS = 'zq-searchselect-current';

/** The rows that a select offers, however they show. */
export interface LovCollection {
  readonly element: HTMLElement;
  /** Whether the page has made it. Then Space may do something else there than choose a row. */
  readonly isOfPage: boolean;
  /** Marks in the rows what the user looks for. */
  showSearchText(text: string): void;
  /** @param key null for none */
  showSelected(key: unknown): void;
  /** Shows which row Enter would choose. */
  showCurrent(key: unknown): void;
  /** @param labelIds the elements that name the field, separated by blanks */
  setName(labelIds: string, text: string | null): void;
  /** Brings the keyboard to the rows. */
  focus(): void;
  /** The row that the keyboard is at; null for none. */
  getCurrentKey(): unknown;
}

export interface ListCollectionOwner {
  readonly data: DataProvider;
  getItemText(item: ValueItem): string;
  /** Fills a row from the page's template; nothing where the page has none. */
  renderTemplate?(context: ItemContext, searchText: string): void;
  select(item: ValueItem, event: Event): void;
}

/** Shows the rows in a list view. */
export class ListCollection implements LovCollection {
  readonly element = document.createElement('zq-list-view');
  readonly isOfPage = false;
  #searchText = '';

  constructor(private readonly owner: ListCollectionOwner) {
    const { element } = this;
    element.setAttribute(BINDING_PROVIDER_ATTR, 'none');
    element.className = 'zq-select-results';
    element.data = owner.data;
    element.selectionMode = 'single';
    element.scrollPolicy = 'loadMoreOnScroll';
    // Groups only order the rows: nobody has to open them to see what fits, and they can't be chosen.
    element.drillMode = 'none';
    element.translations = { msgNoData: Translations.getTranslatedString('zq-zqCombobox.noMatchesFound') };
    element.gridlines = { item: 'hidden' };
    const isRow = (context: PlainRecord) => context.leaf !== false;
    const renderer = (context: unknown) => this.#renderItem(context as ItemContext);
    element.item = { renderer, focusable: isRow, selectable: isRow };
    element.addEventListener('zqItemAction', (event) => {
      const { key, data, metadata } = (event as CustomEvent<ActedItem>).detail.context;
      if (!this.#isGroup(key)) owner.select(createValueItem(key, data, metadata), event);
    });
  }

  #isGroup(key: unknown): boolean {
    const { data } = this.owner;
    return isTreeDataProvider(data) && data.getChildDataProvider(key) !== null;
  }

  showSearchText(text: string): void {
    this.#searchText = text;
  }

  showSelected(key: unknown): void {
    this.element.selected = new KeySetImpl(key == null ? [] : [key]);
  }

  /** The list itself shows its current item only while it has the focus. */
  async showCurrent(key: unknown): Promise<void> {
    const { element } = this;
    element.currentItem = key;
    await this.#busyContext.whenReady();
    // The rows may have been made anew meanwhile.
    if (!element.isConnected || !KeyUtils.equals(key, element.currentItem)) return;
    element.querySelector(`.${CURRENT_CLASS}`)?.classList.remove(CURRENT_CLASS);
    element.getNodeBySubId({ subId: 'zq-listview-item', key })?.classList.add(CURRENT_CLASS);
  }

  getCurrentKey(): unknown {
    return this.element.currentItem;
  }

  setName(labelIds: string, text: string | null): void {
    this.element.setAttribute('aria-labelledby', labelIds);
    this.element.setAttribute('aria-label', labelIds ? '' : (text ?? ''));
  }

  /** Rows that are about to be replaced would take the focus with them. */
  async focus(): Promise<void> {
    const { activeElement } = document;
    if (!this.#busyContext.isReady()) await this.#busyContext.whenReady();
    if (document.activeElement === activeElement) this.element.focus();
  }

  get #busyContext() {
    return Context.getContext(this.element).getBusyContext();
  }

  /** Groups of a tree are no matches, only what is in them. */
  #renderItem(context: ItemContext): Node | undefined {
    if (this.owner.renderTemplate) {
      this.owner.renderTemplate(context, this.#searchText);
      return undefined;
    }
    const text = this.owner.getItemText(createValueItem(context.key, context.data, context.metadata));
    if (context.leaf === false) {
      const group = document.createElement('span');
      group.textContent = text;
      return group;
    }
    const highlight = document.createElement('zq-highlight-text');
    highlight.setAttribute(BINDING_PROVIDER_ATTR, 'none');
    highlight.setAttribute('text', text);
    highlight.setAttribute('match-text', this.#searchText);
    return highlight;
  }
}
