import { __registerWidget, type SubIdLocator } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import { type DataProviderConfigs, LumoBaseComponent, makeItemLocators } from 'zqs/zqlumo-base';

/** How a visualization calls its items. */
export interface ItemNames {
  /** In the middle of names for tests. */
  locator: string;
  /** The tag of the elements that say what an item is. */
  element: string;
  /** The option that lists the items. Items within an item stand there under the same name. Default: "items". */
  option?: string;
  /** The template that makes an item of a row. Default: "itemTemplate". */
  slot?: string;
}

/**
 * The widget of a visualization of single items. Those come from a list, from a data provider or from elements inside
 * of it. For tests they have names such as "zq-tagcloud-item".
 */
export abstract class ItemWidget extends LumoBaseComponent {
  static override options: object = {};
  declare options: LumoBaseComponent['options'] & { data?: unknown };
  /** Ends listening to the elements of items. */
  declare _stopFollowingItems?: () => void;

  abstract _GetItemNames(): ItemNames;

  override _SetupResources(): void {
    super._SetupResources();
    this._stopFollowingItems = this._followItemElements();
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    this._stopFollowingItems?.();
  }

  override _GetSimpleDataProviderConfigs(): DataProviderConfigs {
    const { element, option = 'items', slot = 'itemTemplate' } = this._GetItemNames();
    return { data: { templateName: slot, templateElementName: element, resultPath: option } };
  }

  override _GetComponentRendererOptions() {
    return [{ path: 'tooltip/renderer', slot: 'tooltipTemplate' }];
  }

  override _PrepareOptions(options: PlainRecord): void {
    const { option = 'items' } = this._GetItemNames();
    options[option] ??= options.data ? null : this._readItemElements(this.element[0]);
    super._PrepareOptions(options);
  }

  /** The records of the items that stand in an element, with those of the items inside them. */
  _readItemElements(parent: Element): PlainRecord[] {
    const { element, option = 'items' } = this._GetItemNames();
    const names = [...this.getElementPropertyNames(element)];
    return this._findItemElements(parent).map((child) => {
      const values = names.map((name) => [name, (child as unknown as PlainRecord)[name]]);
      const record = Object.fromEntries(values.filter(([, value]) => value !== undefined));
      const items = this._readItemElements(child);
      if (items.length > 0) record[option] = items;
      return child.id ? { ...record, id: child.id } : record;
    });
  }

  _findItemElements(parent: Element): Element[] {
    const { element } = this._GetItemNames();
    return [...parent.children].filter(({ localName }) => localName === element);
  }

  /** Their properties may be bound, and they may come and go with the page's data. */
  _followItemElements(): () => void {
    const [host] = this.element;
    const { element } = this._GetItemNames();
    const isItem = (node: EventTarget | null) => node instanceof Element && node.localName === element;
    const events = [...this.getElementPropertyNames(element)].map((name) => `${name}Changed`);
    const draw = ({ target }: Event) => {
      if (isItem(target)) this._RequestRender();
    };
    // One by one, since the drawing changes inside the host all the time.
    const observe = (parent: Element) => {
      observer.observe(parent, { childList: true });
      for (const item of this._findItemElements(parent)) observe(item);
    };
    const observer = new MutationObserver((records) => {
      const added = records.flatMap(({ addedNodes }) => [...addedNodes]).filter(isItem);
      const isRemoved = records.some(({ removedNodes }) => [...removedNodes].some(isItem));
      for (const item of added) observe(item as Element);
      if (added.length > 0 || isRemoved) this._RequestRender();
    });
    observe(host);
    for (const type of events) host.addEventListener(type, draw, true);
    return () => {
      observer.disconnect();
      for (const type of events) host.removeEventListener(type, draw, true);
    };
  }

  // For tests

  override _ConvertLocatorToSubId(locator: SubIdLocator): string {
    return makeItemLocators(this._GetItemNames().locator).toSubId(locator);
  }

  override _ConvertSubIdToLocator(subId: string): Partial<SubIdLocator> {
    return makeItemLocators(this._GetItemNames().locator).toLocator(subId);
  }
}

__registerWidget('zq.lumoItemWidget', LumoBaseComponent, ItemWidget, true);
