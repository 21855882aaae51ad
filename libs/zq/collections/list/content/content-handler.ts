import type { PageData, PlainRecord } from 'zqs/zqcore-base';
import type { DataProvider, ItemMetadata } from 'zqs/zqdataprovider';
import type { ScrollPolicyOptions } from '../list-options';
import type { ListClasses } from '../style-classes';

/** What templates and renderers get to know about an item. */
export interface ItemContext<K = unknown, D = unknown> extends PlainRecord {
  key: K;
  /** The row's data; the element of an item that is the page's own markup. */
  data: D;
  /** What the data provider says about the row. */
  metadata: ItemMetadata<K>;
  /** The item's place among those with the same parent, from 0. */
  index: number;
  /** The element that the item's content goes into. */
  parentElement: HTMLElement;
  /** Only in hierarchical lists: whether the item has no children. */
  leaf: boolean;
  /** Only in hierarchical lists: how many items are around it. */
  depth: number;
  /** Only in hierarchical lists: the key of the item around it, if there is one. */
  parentKey: K | null;
}

/** The element of an item, which knows what it shows. */
export interface ItemElement extends HTMLElement {
  key: unknown;
  zqItemContext: ItemContext;
}

/** Fills an item. What it gives is put into the item's element. */
export type ItemRenderer = (context: ItemContext<PageData, PageData>) => unknown;

/** What a content handler asks of the list that it renders for. */
export interface ContentHost {
  readonly classes: ListClasses;
  /** False while the list is out of the page. */
  isAvailable(): boolean;
  /** Keeps the list busy until the function that it gives is called. */
  signalTaskStart(description: string): () => void;
  getTranslatedString(key: string): string;

  ShouldUseGridRole(): boolean;
  isCardLayout(): boolean;
  isExpandable(): boolean;
  /** Whether rows are fetched while the user scrolls, not all at once. */
  isLoadMoreOnScroll(): boolean;
  getScrollPolicyOptions(): ScrollPolicyOptions;
  /** Whether skeletons stand for what is still to come, not an icon. */
  usesSkeletons(): boolean;
  /** Milliseconds until the list tells that its items are late. */
  _getShowStatusDelay(): number;

  GetRootElement(): HTMLElement;
  _getScroller(): HTMLElement;
  /** The element that takes the focus in place of the item, such as its only link; else the item. */
  getSingleFocusableElement(item: HTMLElement): HTMLElement;
  getFocusItem(item: HTMLElement): HTMLElement;
  disableAllTabbableElements(item: HTMLElement): void;
  /** Gives an item its structure and roles where they aren't a list's. */
  arrangeItem?(item: HTMLElement, group?: HTMLElement): void;
  /** Gives an item of the page's own markup back what `arrangeItem` has put into a structure. */
  dismantleItem?(item: HTMLElement): void;

  getItemTemplate(): HTMLTemplateElement | null;
  _getItemRenderer(): ItemRenderer | null;
  _GetCustomElement(): HTMLElement;
  _FixRendererContext(context: PlainRecord): PlainRecord;
  getWidgetConstructor(): unknown;

  /** An item is about to come into the list. */
  BeforeInsertItem?(): void;
  itemRenderComplete(item: HTMLElement, context: ItemContext): void;
  /**
   * An item shows other data now.
   * @param focused had the focus before, inside of the item
   */
  itemChanged(item: HTMLElement, focused: Element | null): void;
  /** A group opens in which the item has been out of reach for the options. */
  itemReappears(item: HTMLElement): void;
  /**
   * An item is about to go. If the keyboard is at it, it moves on to another one.
   * @param isMoved the item comes back at once, and the keyboard with it
   */
  itemLeaves(item: HTMLElement, isMoved?: boolean): void;
  /** Called while a removed item still stands in the list, when its animation is over. */
  itemRemoveComplete(item: HTMLElement): void;
  /** Whether the keyboard is in the list, or about to leave it. */
  hasFocus(): boolean;
  /** Whether the item has to stay in the page. */
  isInUse(item: HTMLElement): boolean;
  /** @param old has the focus and is about to go; the item takes its place */
  restoreFocus(item: HTMLElement, old: HTMLElement): void;
  /**
   * Lets items come, change and go. In a list that is scrolled, what the user reads stays where it is.
   * @param hasMoved tells of an item that goes elsewhere, where nobody wants to follow it
   */
  keepPlace(change: () => void, hasMoved?: (item: HTMLElement) => boolean): void;
  /** The same for a change after which groups get their items anew, one after the other. Follows an item that moves. */
  returnAfter(change: () => void): void;
  /** Puts an item elsewhere. If the focus is in it, it stays there. */
  keepFocus(move: () => void): void;
  /** Has a hidden list look for rows that it lacks once it is displayed. */
  awaitDisplay(): void;
  /** All items are about to go. */
  itemsLeave(): void;
  /** All rows are about to be fetched anew. */
  adjustScrollPositionValueOnFetch(): void;
  /** The same, while the user is at work in one of them and stays there. */
  noteScrollPosition(): void;
  /** The rows that have come are others, and the user is to see the first ones. */
  beginAtTop(): void;
  /** The first rows are on their way. Users are told when they are late. */
  announceLoading(): void;
  /** The items are as the data wants them: for the first time since all were fetched (false), or again. */
  renderComplete(isUpdate: boolean): void;
  /**
   * Selects an item when the selected ones are gone, where the page wants one to be selected at all times.
   * @param removed the keys of rows that have just gone
   */
  enforceSelectionRequired(removed?: ReadonlySet<unknown>): void;
  /**
   * Goes to the item that the page calls the current one, if it has come only now.
   * @param keys those of the items that have come, or have others in them now, and not because people scroll
   */
  followLateItem(keys: Iterable<unknown>): void;
  /** Whether the list is on its way to an item that is still to be fetched. */
  wantsMore(): boolean;
  /** Items have come or gone. */
  ClearCache(): void;
  StartAnimation(element: HTMLElement, action: string): Promise<void>;
}

/** Turns the data of a list into items. A list has one at a time, and a new one for each refresh. */
export interface ContentHandler {
  RenderContent(): void;
  /** Takes away what the handler has made. The page's own markup stays. */
  Destroy(): void;
  /** False while items are being fetched or rendered. */
  IsReady(): boolean;
  IsHierarchical(): boolean;
  GetKey(item: HTMLElement): unknown;
  FindElementByKey(key: unknown): HTMLElement | null;
  /** The data of an item, also where a long list keeps it out of the page; absent when the list doesn't have it. */
  FindData(key: unknown): unknown;
  /** Fills a group before it opens. */
  Expand(item: HTMLElement): Promise<HTMLElement | null>;
  /** Empties a group after it has closed. */
  Collapse(group: HTMLElement): void;
  /** The list was shown, or has come back into the page. */
  notifyShown(): void;
  notifyAttached(): void;
  HandleResize?(): void;
  /** Fetches rows while they don't fill what can be seen, or the list is on its way to one. */
  checkViewport?(): void;
  getDataProvider?(): DataProvider;
  /** Shows that items are on their way. */
  renderInitialSkeletons?(): void;
  /** Gives the item of a key, also where a long list keeps it out of the page. */
  RestoreItem?(key: unknown): HTMLElement | null;
  /** Brings all items into the page that a test holds for. */
  RestoreItems?(isWanted: (key: unknown) => boolean): void;
  /** Brings what stands next to an item into the page. */
  RestoreNeighbours?(item: HTMLElement): void;
  /** Whether more items may come. */
  hasMoreToFetch?(): boolean;
  /** Whether the list still has to show something that it was told of its items. */
  hasNews?(): boolean;
  getLoadingIndicator?(): HTMLElement | null;
}
