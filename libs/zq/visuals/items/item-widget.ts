import { __registerWidget, type SubIdLocator } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';
import { LumoBaseComponent, makeItemLocators } from 'zqs/zqlumo-base';

/**
 * The widget of a visualization of single items. Those come from a list, from a data provider or from elements inside
 * of it. For tests they have names such as "zq-tagcloud-item".
 */
export abstract class ItemWidget extends LumoBaseComponent {
  static override options: object = {};
  declare options: LumoBaseComponent['options'] & { items?: unknown; data?: unknown };
  /** Ends listening to the elements of items. */
  declare _stopFollowingItems?: () => void;

  /** What the names for tests have in their middle, and the tag of the elements that say what an item is. */
  abstract _GetItemNames(): { locator: string; element: string };

  override _SetupResources(): void {
    super._SetupResources();
    this._stopFollowingItems = this._followItemElements();
  }

  override _ReleaseResources(): void {
    super._ReleaseResources();
    this._stopFollowingItems?.();
  }

  override _GetSimpleDataProviderConfigs() {
    const { element: templateElementName } = this._GetItemNames();
    return { data: { templateName: 'itemTemplate', templateElementName, resultPath: 'items' } };
  }

  override _GetComponentRendererOptions() {
    return [{ path: 'tooltip/renderer', slot: 'tooltipTemplate' }];
  }

  override _PrepareOptions(options: PlainRecord): void {
    options.items ??= options.data ? null : this._readItemElements();
    super._PrepareOptions(options);
  }

  _readItemElements(): PlainRecord[] {
    const { element } = this._GetItemNames();
    const names = [...this.getElementPropertyNames(element)];
    return [...this.element[0].children]
      .filter(({ localName }) => localName === element)
      .map((child) => {
        const values = names.map((name) => [name, (child as unknown as PlainRecord)[name]]);
        const record = Object.fromEntries(values.filter(([, value]) => value !== undefined));
        return child.id ? { ...record, id: child.id } : record;
      });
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
    const observer = new MutationObserver((records) => {
      const nodes = records.flatMap(({ addedNodes, removedNodes }) => [...addedNodes, ...removedNodes]);
      if (nodes.some(isItem)) this._RequestRender();
    });
    observer.observe(host, { childList: true });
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
