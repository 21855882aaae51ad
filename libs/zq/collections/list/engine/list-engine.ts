import { DataProviderFeatureChecker } from 'zqs/zqcomponentcore';
import { KeyUtils, type PlainRecord, registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import { DataCollectionUtils } from 'zqs/zqdatacollection-common';
import type { DataProvider, TreeDataProvider } from 'zqs/zqdataprovider';
import { DomUtils } from 'zqs/zqdomutils';
import { getRowClick } from 'zqs/zqfocusway';
import $ from 'zqs/zqjquery';
import { skipScroller } from 'zqs/zqkeyboardfocus-utils';
import { Logger } from 'zqs/zqlogger';
import {
  adaptOlderTable,
  adaptOlderTree,
  isOlderSource,
  isOlderTable,
  type OlderSourceAdapter,
} from 'zqs/zqoldersource';
import ZqSet from 'zqs/zqset';
import type { ContentHandler } from '../content/content-handler';
import { TreeDataProviderContentHandler } from '../content/grouped-content';
import { IteratingDataProviderContentHandler } from '../content/iterating-content';
import { StaticContentHandler } from '../content/static-content';
import type { ListOptions } from '../list-options';
import { ListContentHost } from './content-host';
import { LIST_THEME_NAMES, readThemeRecord } from './theme-defaults';

/** Options whose change makes the items anew. */
const REFRESHING: (keyof ListOptions)[] = [
  'data',
  'display',
  'drillMode',
  'gridlines',
  'groupHeaderPosition',
  'item',
  'scrollPolicy',
  'scrollPolicyOptions',
];

/** The engine of the list view. */
export class _zqListView extends ListContentHost {
  static _CSS_Vars = LIST_THEME_NAMES;
  static getComplexCSSVariable = readThemeRecord;

  #isSetUp = false;
  /** Tells what is being made for the list from what has taken its place. */
  #build = 0;
  /** All items are made anew once people have clicked one of them. */
  #isClickAwaited = false;
  #adapter?: OlderSourceAdapter;
  /** What has come, and not because people scroll, since no group was opening. */
  readonly #arrived = new ZqSet<unknown>();
  readonly #handleResize = (width: number, height: number) => this.HandleResize(width, height);

  /** Makes what stands around the items. */
  override init(): void {
    const { list, container, classes } = this;
    if (!container.contains(list)) list.replaceWith(container);
    container.prepend(list);
    container.classList.add(classes.container, 'zq-component');
    list.classList.add(classes.list);
    DataCollectionUtils.disableDefaultBrowserStyling(list);
    container.append(this.status.element, this.announcer.element);
    skipScroller(container);
    super.init();
  }

  override isAvailable(): boolean {
    return this.#isSetUp;
  }

  /** Runs each time the list has come into the page. */
  setupResources(): void {
    this.#isSetUp = true;
    this._syncSelectionWithKeySet();
    this.#buildContent();
    DomUtils.addResizeListener(this.container, this.#handleResize, 0, true);
  }

  /** Runs each time the list has left the page. */
  releaseResources(): void {
    this.#isSetUp = false;
    DomUtils.removeResizeListener(this.container, this.#handleResize);
    this.#reset();
  }

  /** Makes the items anew. Cards leave before the user's eyes. */
  async refresh(): Promise<void> {
    const build = ++this.#build;
    const click = getRowClick(this.list);
    if (click) {
      const endTask = this.signalTaskStart('waiting for a click');
      this.#isClickAwaited = true;
      await click;
      this.#isClickAwaited = false;
      endTask();
    }
    const cards = this.list.querySelectorAll<HTMLElement>(`.${this.classes.card}`);
    if (cards.length > 0 && this.getAnimationEffect('cardExit')) {
      const endTask = this.signalTaskStart('Exit animation');
      await Promise.all(Array.from(cards, (card) => this.StartAnimation(card, 'cardExit')));
      endTask();
    }
    // Something else may have made them anew, or the list has left the page.
    if (build !== this.#build) return;
    this.prepareRefresh();
    this.#reset();
    this.#buildContent();
  }

  /** Called right before all items are made anew. Until then, people may press them. */
  protected prepareRefresh(): void {}

  /** Takes in options that the page is about to set. Whether the items are then to be made anew. */
  setOptions(options: Partial<ListOptions>): boolean {
    this.HandleSelectionOption(options);
    if (this.isExpandedEcho(options.expanded)) delete options.expanded;
    return this.ShouldRefresh(options);
  }

  ShouldRefresh(options: Partial<ListOptions>): boolean {
    return REFRESHING.some((name) => name in options);
  }

  /** Shows options that the page has set, where the items can stay. */
  showOptions(options: Partial<ListOptions>): void {
    if ('selectionMode' in options) this.UpdateItemAriaProperties();
    if ('selected' in options || 'selection' in options) this.showSelection();
    if ('selectionMode' in options || 'selected' in options || 'selectionRequired' in options) {
      this.enforceSelectionRequired();
    }
    if ('translations' in options) {
      // Rows may be on their way.
      if (this.contentHandler?.IsReady()) this.showText();
      this.showInstructions();
    }
    if ('dnd' in options) this.prepareDragging();
    // Groups that open or close would take away what people press.
    if ('expanded' in options && !this.#isClickAwaited) this.showExpanded();
    if ('scrollPosition' in options) this.syncScrollPosition();
    if ('currentItem' in options) this.#followCurrentItem();
  }

  override followLateItem(keys: Iterable<unknown>): void {
    for (const key of keys) this.#arrived.add(key);
    if (this.isOpeningGroups()) return;
    const { element, key } = this.current;
    const late = this.GetOption('currentItem');
    const isBehind = this.#arrived.size > 0 && element && !KeyUtils.equals(key, late);
    let item = isBehind ? this.bringItem(late) : null;
    while (item && !this.#arrived.has(this.GetKey(item))) item = this.FindItem(item.parentElement);
    this.#arrived.clear();
    if (!item) return;
    // Nobody is to lose a field that they are typing in.
    if (this.isControlInUse() && this.isForControl(document.activeElement as Node)) return;
    this.#followCurrentItem();
  }

  #followCurrentItem(): void {
    const key = this.GetOption('currentItem');
    const item = key == null ? null : this.bringItem(key);
    // What can't be seen, as in a closed group, can't take the focus.
    if (item && this.getItems().includes(item) && !this.SkipFocus(item)) this.SetCurrentItem(item, null);
  }

  /** The elements of the items that an option names, for those who hear of its change. */
  getItemsOf(option: string, value: unknown): PlainRecord | undefined {
    if (option === 'currentItem') return { item: this.present(this.FindElementByKey(value)) };
    if (option !== 'selection') return undefined;
    const items = ((value ?? []) as unknown[]).map((key) => this.FindElementByKey(key));
    return { items: this.presentAll(items.filter((item) => item !== null)) };
  }

  HandleResize(width: number, height: number): void {
    if (width === 0 || height === 0) return;
    this.continueScrolling();
    this.contentHandler?.HandleResize?.();
  }

  // Browsers may have put the list back to its top meanwhile.

  notifyAttached(): void {
    if (!this.contentHandler?.IsReady()) return;
    this.syncScrollPosition();
    this.contentHandler.notifyAttached();
  }

  notifyShown(): void {
    if (!this.contentHandler?.IsReady()) return;
    this.syncScrollPosition();
    this.announcer.clear();
    this.contentHandler.notifyShown();
  }

  notifyDetached(): void {
    this.forgetFocus();
    this.forgetPointer();
  }

  /** Gives the plain element back that the list was created on. */
  destroy(): void {
    this.list.classList.remove(this.classes.list);
    DomUtils.unwrap($(this.list), $(this.container));
  }

  SetAriaProperties(): void {
    this.list.setAttribute('role', this.ShouldUseGridRole() ? 'grid' : 'listbox');
    this.UpdateItemAriaProperties();
  }

  /** Gives the handler that shows the rows of a provider. */
  CreateDataContentHandler(data: DataProvider): ContentHandler {
    return DataProviderFeatureChecker.isTreeDataProvider(data)
      ? new TreeDataProviderContentHandler(this, this.list, data as TreeDataProvider)
      : new IteratingDataProviderContentHandler(this, this.list, data);
  }

  #buildContent(): void {
    const data = this.GetOption('data');
    this.SetAriaProperties();
    this.#showLook();
    const build = ++this.#build;
    if (data == null) {
      this.#install(new StaticContentHandler(this, this.list));
    } else if (DataProviderFeatureChecker.isDataProvider(data)) {
      this.#install(this.CreateDataContentHandler(data as DataProvider));
    } else if (isOlderSource(data)) {
      this.#adaptOlderSource(data, build);
    } else {
      throw new Error('Invalid data or missing module');
    }
  }

  async #adaptOlderSource(source: unknown, build: number): Promise<void> {
    const endTask = this.signalTaskStart('Initialize ContentHandler');
    try {
      const adapter = isOlderTable(source) ? adaptOlderTable(source) : await adaptOlderTree(source);
      if (build !== this.#build) {
        adapter.destroy();
        return;
      }
      this.#adapter = adapter;
      this.#install(this.CreateDataContentHandler(adapter));
    } catch (error) {
      Logger.error('The data source of a list could not be read: %o', error);
    } finally {
      endTask();
    }
  }

  #install(handler: ContentHandler): void {
    this.contentHandler = handler;
    this.trackScrolling();
    handler.RenderContent();
  }

  /** Forgets everything that has to do with the items. */
  #reset(): void {
    this.#build++;
    this.itemsLeave();
    this.status.hide();
    this.contentHandler?.Destroy();
    this.contentHandler = null;
    this.#adapter?.destroy();
    this.#adapter = undefined;
    this.forgetItemTemplate();
    this.forgetScroller();
    this.forgetPointer();
    this.ClearCache();
    this.GetDnDContext()?.reset();
    this.tasks.clear();
  }

  /** Tells the style sheet what the options say. */
  #showLook(): void {
    const { gridlines } = this._getOptionDefaults();
    const item = this.GetOption('gridlines')?.item ?? gridlines.item;
    const { classList } = this.GetRootElement();
    classList.toggle('zq-listview-gridlines-hidden', item === 'hidden');
    classList.toggle('gridline-top-hidden', gridlines.top === 'hidden');
    classList.toggle('gridline-bottom-hidden', gridlines.bottom === 'hidden');
    classList.toggle('zq-listview-expandable', this.isExpandable());
    classList.toggle('zq-listview-static-headers', this.GetOption('groupHeaderPosition') === 'static');
  }
}

registerLegacyNamespaceProp('_zqListView', _zqListView);
