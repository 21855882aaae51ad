import { Config } from 'zqs/zqconfig';
import type { PlainRecord } from 'zqs/zqcore-base';
import { ElementUtils } from 'zqs/zqcustomelement-utils';
import type { DataProvider } from 'zqs/zqdataprovider';
import type { KeyedItem } from 'zqs/zqdataproviderhandler';
import $ from 'zqs/zqjquery';
import { Logger } from 'zqs/zqlogger';
import { insertOutput } from 'zqs/zqrendereroutput';
import type { TemplateEngine } from 'zqs/zqtemplateengine-utils';
import type { ContentHost, ItemContext, ItemElement } from './content-handler';
import { arrangeItem } from './item-structure';

/** What changes with an item's row. The data come last, since most bindings read them. */
const CHANGING = ['metadata', 'index', 'data'] as const;

/** Makes the elements of items from their data, and takes them away again. */
export abstract class RenderedItems<K = unknown, D = unknown> {
  protected templateEngine: TemplateEngine | null = null;
  /** Renderers may put another element in the place of the one that they get, so it needs a parent. */
  readonly #holder = document.createDocumentFragment();
  /** Items whose content follows their context. */
  readonly #following = new WeakSet<Element>();

  /** @param root holds the items */
  constructor(
    protected readonly host: ContentHost,
    protected root: HTMLElement,
    protected readonly dataProvider: DataProvider<K, D>,
  ) {}

  abstract IsHierarchical(): boolean;

  getDataProvider(): DataProvider<K, D> {
    return this.dataProvider;
  }

  /** Needed only for items that come from a template. */
  async loadTemplateEngine(): Promise<void> {
    const { host } = this;
    if (!host.getItemTemplate() || host._getItemRenderer()) return;
    try {
      const customElement = host._GetCustomElement();
      const engine = await Config.__getTemplateEngine({ customElement, needsTrackableProperties: true });
      this.templateEngine = engine as TemplateEngine;
    } catch (reason) {
      throw new Error(`Error loading template engine: ${reason}`);
    }
  }

  /**
   * The element for an item, not yet in the page.
   * @param index the item's place among those in the same list
   */
  protected renderItem(
    row: KeyedItem<K, D>,
    index: number,
    list: HTMLElement,
  ): [ItemElement, ItemContext<K, D>] {
    const element = document.createElement('li') as HTMLElement;
    this.#holder.replaceChildren(element);
    const context = this.createContext(row, index, element, list);
    try {
      this.#renderContent(element, context);
    } catch (error) {
      Logger.error('The item %o of a list could not be rendered: %o', row.key, error);
    }
    const item = this.#holder.firstElementChild as ItemElement;
    if (item === element) item.classList.add(this.host.classes.itemLayout);
    item.id ||= ElementUtils.getUniqueId();
    item.key = row.key;
    item.zqItemContext = context;
    this.arrange(item, context);
    return [item, context];
  }

  /**
   * Shows a row that has changed in the item that it has, so that what the user does there goes on. False when it needs
   * another item.
   */
  protected updateItem(item: ItemElement, row: KeyedItem<K, D>, index: number): boolean {
    if (!this.#following.has(item)) return false;
    const values = { ...row, index };
    try {
      for (const name of CHANGING) item.zqItemContext[name] = values[name] as never;
    } catch {
      // The attempt to render another one tells why.
      return false;
    }
    const { focusedElement } = this.host.classes;
    return item.classList.contains(focusedElement) || item.querySelector(`.${focusedElement}`) !== null;
  }

  protected updateIndex(item: ItemElement, index: number): void {
    const { zqItemContext: context } = item;
    try {
      if (context.index !== index) context.index = index;
    } catch (error) {
      // Others have to follow theirs all the same.
      Logger.error('The item %o of a list could not show its place: %o', item.key, error);
    }
  }

  /** Gives a rendered item its structure, classes and roles. */
  protected arrange(item: ItemElement, _context: ItemContext<K, D>): void {
    arrangeItem(item, this.host, this.IsHierarchical());
  }

  protected createContext(
    row: KeyedItem<K, D>,
    index: number,
    parentElement: HTMLElement,
    list: HTMLElement,
  ): ItemContext<K, D> {
    const { host, dataProvider } = this;
    const context = host._FixRendererContext({
      parentElement,
      index,
      data: row.data,
      component: host.getWidgetConstructor(),
      datasource: dataProvider,
    });
    const itemMetadata = this.getMetadata(row.key, list);
    return Object.assign(context as ItemContext<K, D>, { metadata: row.metadata }, itemMetadata);
  }

  /** What the list itself knows of an item. */
  protected getMetadata(key: K, _list: HTMLElement): PlainRecord & { key: K } {
    return { key };
  }

  /** Takes an item out of the page, with all that is bound to it. */
  protected discard(item: Element): void {
    this.templateEngine?.clean(item);
    $(item).remove();
  }

  /** The same at once for all that is in an element. */
  protected discardContent(element: Element): void {
    this.templateEngine?.clean(element);
    $(element).empty();
  }

  #renderContent(element: HTMLElement, context: ItemContext<K, D>): void {
    const { host, templateEngine } = this;
    const renderer = host._getItemRenderer();
    const template = host.getItemTemplate();
    if (renderer) {
      insertOutput(element, renderer(context));
    } else if (template && templateEngine) {
      for (const name of CHANGING) templateEngine.defineTrackableProperty(context, name, context[name]);
      const nodes = templateEngine.execute(host._GetCustomElement(), template, context, null, this.root);
      // A template may give the item itself.
      const item = nodes.find((node) => node instanceof HTMLLIElement);
      if (item) element.replaceWith(item);
      else element.append(...nodes);
      // A binding that chooses between items can't put another one here.
      if (!item || !nodes.some((node) => node instanceof Comment)) this.#following.add(item ?? element);
    } else {
      element.append(String(context.data ?? ''));
    }
  }
}
