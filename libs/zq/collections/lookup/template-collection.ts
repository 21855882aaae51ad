import { KeyUtils } from 'zqs/zqcore-base';
import type { DataProvider } from 'zqs/zqdataprovider';
import { type KeySet, KeySetImpl } from 'zqs/zqkeyset';
import type { TemplateEngine } from 'zqs/zqtemplateengine-utils';
import type { LovCollection } from './list-collection';
import { createValueItem, type ValueItem } from './lov-utils';

/** What the page's template knows as `$current`, and may write back. */
export interface CollectionContext {
  /** The select. */
  componentElement: HTMLElement;
  data: DataProvider;
  searchText: string;
  selected: KeySet;
  /** The row that the user chooses. */
  selectedItem: Pick<ValueItem, 'key' | 'data'> | null;
  currentRow: { rowKey: unknown };
}

export interface TemplateCollectionOwner {
  readonly component: HTMLElement;
  readonly data: DataProvider;
  select(item: ValueItem, event: Event): void;
}

/** Shows the rows in whatever the page has a template for, such as a table. */
export class TemplateCollection implements LovCollection {
  readonly element = document.createElement('div');
  readonly isOfPage = true;
  readonly #context: CollectionContext;
  /** What is chosen already. The page's collection tells of it, too. */
  #selectedKey: unknown = null;

  constructor(engine: TemplateEngine, template: HTMLTemplateElement, owner: TemplateCollectionOwner) {
    this.element.className = 'zq-select-results';
    const context = { componentElement: owner.component, data: owner.data } as CollectionContext;
    engine.defineTrackableProperty(context, 'searchText', '');
    engine.defineTrackableProperty(context, 'selected', new KeySetImpl());
    engine.defineTrackableProperty(context, 'currentRow', { rowKey: null });
    engine.defineTrackableProperty(context, 'selectedItem', null, (value) => {
      const item = value as CollectionContext['selectedItem'];
      if (item?.key == null || KeyUtils.equals(item.key, this.#selectedKey)) return;
      owner.select(createValueItem(item.key, item.data), new Event('change'));
    });
    this.#context = context;
    this.element.append(...engine.execute(owner.component, template, context, null, this.element));
  }

  showSearchText(text: string): void {
    this.#context.searchText = text;
  }

  showSelected(key: unknown): void {
    this.#selectedKey = key;
    this.#context.selected = new KeySetImpl(key == null ? [] : [key]);
  }

  showCurrent(key: unknown): void {
    this.#context.currentRow = { rowKey: key };
  }

  /** The toolkit's own collections tell by themselves, also where the page doesn't bind it. */
  getCurrentKey(): unknown {
    const list = this.element.querySelector('zq-list-view');
    const table = this.element.querySelector<HTMLElement & Partial<CollectionContext>>('zq-table');
    return list?.currentItem ?? table?.currentRow?.rowKey ?? this.#context.currentRow.rowKey;
  }

  /** The page names its own collection. */
  setName(): void {}

  focus(): void {
    this.element.querySelector<HTMLElement>('[tabindex="0"]')?.focus();
  }
}
