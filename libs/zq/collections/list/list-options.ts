import type {
  Action,
  CancelableAction,
  ComponentOptions,
  PropertyChanged,
  ReadOnlyPropertyChanged,
  SubIdLocator,
} from 'zqs/zqcomponentcore';
import type { PageData, PlainRecord } from 'zqs/zqcore-base';
import type { DataProvider, ItemMetadata } from 'zqs/zqdataprovider';
import type { KeyArray, KeySet } from 'zqs/zqkeyset';
import type { ScrollPosition } from 'zqs/zqscrollposition';
import type { ItemContext, ItemRenderer } from './content/content-handler';

/** What a list asks about single items: one answer for all, or a function of the item's context. */
type ItemTest = boolean | ((context: ItemContext<PageData, PageData>) => boolean);

export interface ItemOptions {
  /**
   * Fills the element of an item, in place of the template in the slot "itemTemplate". It gets the item's context, and
   * may give a node or a text to put in.
   */
  renderer?: ItemRenderer | null;
  /** Which items the keyboard can go to. All when absent. */
  focusable?: ItemTest;
  /** Which items can be selected. All when absent. */
  selectable?: ItemTest;
}

export interface ScrollPolicyOptions {
  /** Rows that are fetched at a time. */
  fetchSize?: number;
  /** The most rows that the list shows. Without it there is no limit. */
  maxCount?: number;
  /** The element that scrolls, or a selector for it, when that is one around the list. */
  scroller?: string | Element | null;
}

/** Where an item stands. */
export interface ItemPlace {
  subId: 'zq-listview-item';
  key: unknown;
  /** Its place among those with the same parent, from 0. */
  index: number;
  /** The group that it belongs to. */
  parent?: Element;
  /** Whether it is a group itself. */
  group: boolean;
}

/** An item as events tell of it. */
export interface ItemDetail<K = unknown> {
  item: Element;
  key: K;
}

export interface ActedItem<K = unknown, D = unknown> {
  context: { key: K; data: D; metadata: ItemMetadata<K> };
}

export interface FirstSelectedItem<K = unknown, D = unknown> {
  key: K | null;
  data: D | null;
}

/** Called with the drag's event, whose default the callback may prevent, and what the drag is about. */
type DragCallback<D = PlainRecord> = (event: DragEvent, details: D) => unknown;

export interface DragOptions {
  /** The types under which the data of the items is offered, as JSON. */
  dataTypes?: string | string[];
  /** Preventing the event's default keeps the items where they are. */
  dragStart?: DragCallback<{ items: unknown[] }>;
  drag?: DragCallback;
  dragEnd?: DragCallback;
}

export interface DropOptions {
  /** The types that the list takes in. */
  dataTypes?: string | string[];
  dragEnter?: DragCallback;
  dragOver?: DragCallback<{ item: Element | null }>;
  dragLeave?: DragCallback<{ item: Element | null }>;
  /** `reorder` tells that the items come from this list; then it also raises "zqReorder". */
  drop?: DragCallback<{ item: Element | null; position: 'before' | 'after' | 'inside'; reorder: boolean }>;
}

export interface DndOptions {
  /** Lets the user drag items out of the list. */
  drag?: { items?: DragOptions | null } | null;
  /** What may be dropped on it. */
  drop?: { items?: DropOptions | null } | null;
  /** Whether the user may change the order of the items. */
  reorder?: { items?: 'enabled' | 'disabled' };
}

/** Items that the user wants elsewhere. The page moves their rows. */
export interface Reordering {
  items: Element[];
  position: 'before' | 'after' | 'inside';
  /** The item that the position refers to. */
  reference: Element;
}

export interface ListTexts {
  msgFetchingData?: string;
  msgNoData?: string;
  msgFetchFailed?: string;
  accessibleExpandCollapseInstructionText?: string;
  accessibleNavigateSkipItems?: string;
}

export interface ListViewProps<K = PageData, D = PageData> {
  /**
   * The rows to show, also those of a tree. Without it the list shows the items of its own markup. Rows that change belong
   * into the observable array of one lasting provider: a new provider begins anew, also in a field where somebody types.
   */
  data?: DataProvider<K, D> | null;
  /** How items are made and what the user can do with them. */
  item?: ItemOptions;
  /** Rows below each other, or cards side by side. */
  display?: 'list' | 'card';
  /** Whether the user can expand and collapse the groups of a tree. */
  drillMode?: 'collapsible' | 'none';
  /** The keys of the expanded groups. */
  expanded?: KeySet<K>;
  /** Lines between the items. */
  gridlines?: { item?: 'visible' | 'hidden' };
  /** Whether the header of a group stays in sight while the user scrolls through it. */
  groupHeaderPosition?: 'static' | 'sticky';
  /**
   * When rows are fetched: "loadAll" at once, "loadMoreOnScroll" as the user scrolls. "auto" does the latter for data
   * providers.
   */
  scrollPolicy?: 'auto' | 'loadMoreOnScroll' | 'loadAll';
  /** How many rows are read at once, and in which element the user scrolls. */
  scrollPolicyOptions?: ScrollPolicyOptions;
  /** Follows the user, and scrolls the list when it is set. */
  scrollPosition?: ScrollPosition<K>;
  /**
   * Whether the list may fetch rows to get to the item of a key. "auto" allows it for data that is there at once.
   * Where it may not, the index in the position counts.
   */
  scrollToKey?: 'auto' | 'always' | 'never';
  /** How many items the user can select. */
  selectionMode?: 'none' | 'single' | 'multiple';
  /** The keys of the selected items. */
  selected?: KeySet<K>;
  /** The same as a list. With `inverted` it holds those that are not selected. */
  selection?: K[] | KeyArray<K>;
  /** Whether one item at least is always selected. */
  selectionRequired?: boolean;
  /**
   * The key of the item that the keyboard is at. When that item goes, it is the next one, so a page that asks before it
   * deletes notes the key when it asks.
   */
  currentItem?: K | null;
  /** Drag and drop, once the module `zqs/zqlistviewdnd` is loaded. */
  dnd?: DndOptions | null;
  /** The list's own texts, in place of those that come with the page's language. */
  translations?: ListTexts;

  onExpandedChanged?: PropertyChanged<KeySet<K>>;
  onScrollPositionChanged?: PropertyChanged<ScrollPosition<K>>;
  onSelectedChanged?: PropertyChanged<KeySet<K>>;
  onSelectionChanged?: PropertyChanged<K[] | KeyArray<K>>;
  onCurrentItemChanged?: PropertyChanged<K | null>;
  /** The first of the selected items; both members are null when there is none. */
  onFirstSelectedItemChanged?: ReadOnlyPropertyChanged<FirstSelectedItem<K, D>>;

  /** The user has tapped an item, or pressed Enter on it. */
  onZqItemAction?: Action<ActedItem<K, D>>;
  /** The user opens a group. A listener that cancels it keeps it closed. */
  onZqBeforeExpand?: CancelableAction<ItemDetail<K>>;
  /** A group has opened. */
  onZqExpand?: Action<ItemDetail<K>>;
  /** The user closes a group. A listener that cancels it keeps it open. */
  onZqBeforeCollapse?: CancelableAction<ItemDetail<K>>;
  /** A group has closed. */
  onZqCollapse?: Action<ItemDetail<K>>;
  /** The user has cut items. */
  onZqCut?: Action<{ items: Element[] }>;
  /** The user has copied items. */
  onZqCopy?: Action<{ items: Element[] }>;
  /** The user has pasted what was cut or copied, at this item. */
  onZqPaste?: Action<{ item: Element }>;
  /** The user has moved items to another place. */
  onZqReorder?: Action<Reordering>;
}

export interface ListViewMethods {
  /** Makes the items anew, such as after a change of the template. */
  refresh(): void;
  /** Scrolls until the item of a key can be seen. Nothing happens for a key that the list hasn't fetched. */
  scrollToItem(item: { key?: unknown }): void;
  /** Tells which item a node of the list belongs to, and where that stands. */
  getContextByNode(node: Node): ItemPlace | null;
  /** The data of an item by its key, or else by its place; null for a group. */
  getDataForVisibleItem(place: { key?: unknown; index?: number; parent?: Element }): unknown;
  /** A part of the list by its name for tests: "zq-listview-item" or "zq-listview-disclosure" with a `key`. */
  getNodeBySubId(locator: SubIdLocator | null): Element | null;
  /** The name of the part that a node is. */
  getSubIdByNode(node: Node): SubIdLocator | null;
}

type Properties = {
  [N in keyof ListViewProps as N extends `on${string}` ? never : N]-?: ListViewProps[N];
};

/** What engines read. The widget on a plain element takes some more than the element `zq-list-view`. */
export interface ListOptions
  extends ComponentOptions,
    Omit<Properties, 'data' | 'expanded' | 'translations'> {
  translations: PlainRecord;
  /** Also one of the older data sources. */
  data: unknown;
  expanded: KeySet | 'auto' | 'all' | unknown[];
  firstSelectedItem: FirstSelectedItem;
  /** Only on a plain element: where the list is scrolled to, in pixels. */
  scrollTop?: number;
}
