import type {
  Action,
  CancelableAction,
  MetadataOf,
  PropertyChanged,
  SubIdLocator,
} from 'zqs/zqcomponentcore';
import type { PageData, PlainRecord } from 'zqs/zqcore-base';
import type { ItemMetadata, TreeDataProvider } from 'zqs/zqdataprovider';
import { type KeyArray, type KeySet, KeySetImpl } from 'zqs/zqkeyset';
import {
  type DndOptions,
  type ItemContext,
  type ItemDetail,
  type ItemOptions,
  LIST_METADATA,
  type ListOptions,
  type Reordering,
} from 'zqs/zqlistview';
import type { ITEM_SUB_ID } from './tree-classes';

export type TreeSelectionMode = 'none' | 'single' | 'multiple' | 'leafOnly';

/** What a tree view tells about an item. */
export interface TreeItemContext<K = unknown, D = unknown> extends PlainRecord {
  subId: typeof ITEM_SUB_ID;
  key: K;
  /** The item's place among those with the same parent, from 0. */
  index: number;
  /** Null at the uppermost level, whose `depth` is 1. */
  parentKey: K | null;
  depth: number;
  /** Whether the item has no children. */
  leaf: boolean;
  componentElement: Element;
  /** The row's data, what its provider says about it, and that provider. Markup of the page has none. */
  data?: D;
  metadata?: ItemMetadata<K>;
  datasource?: unknown;
}

/** The item that the keyboard moves to, and the one that it leaves. */
export interface CurrentItemChange<K = unknown> extends ItemDetail<K> {
  previousItem?: Element;
  previousKey?: K;
}

export interface TreeViewProps<K = PageData, D = PageData> {
  /** The rows to show. Without it the tree shows the items of its own markup: nested lists, whose keys are their ids. */
  data?: TreeDataProvider<K, D> | null;
  /** How items are filled, and which of them the keyboard can go to and the user can select. */
  item?: ItemOptions;
  /** The keys of the open items. */
  expanded?: KeySet<K>;
  /**
   * How many items the user can select. With "leafOnly" only leaves are selected, and a parent stands for all of them
   * below it: then the tree reads all levels first, and takes in no single changes of its rows. Default: "none".
   */
  selectionMode?: TreeSelectionMode;
  /** The keys of the selected items. */
  selected?: KeySet<K>;
  /** The same as a list. With `inverted` it holds those that are not selected. */
  selection?: K[] | KeyArray<K>;
  /**
   * The key of the item that the keyboard is at. When that item goes, it is the next one, so a page that asks before it
   * deletes notes the key when it asks.
   */
  currentItem?: K | null;
  /** `maxCount` is the most items that the tree shows, on all levels together. Without it there is no limit. */
  scrollPolicyOptions?: { maxCount?: number };
  /** What the user can drag out of the tree, into it and within it. */
  dnd?: DndOptions | null;

  onExpandedChanged?: PropertyChanged<KeySet<K>>;
  onSelectedChanged?: PropertyChanged<KeySet<K>>;
  onSelectionChanged?: PropertyChanged<K[] | KeyArray<K>>;
  onCurrentItemChanged?: PropertyChanged<K | null>;

  /** The user goes to another item. A listener that cancels it keeps the old one current. */
  onZqBeforeCurrentItem?: CancelableAction<CurrentItemChange<K>>;
  /** The user opens an item. A listener that cancels it keeps it closed. */
  onZqBeforeExpand?: CancelableAction<ItemDetail<K>>;
  /** An item has opened, with its children. `expanded` changes right after. */
  onZqExpand?: Action<ItemDetail<K>>;
  /** The user closes a group. A listener that cancels it keeps it open. */
  onZqBeforeCollapse?: CancelableAction<ItemDetail<K>>;
  /** A group has closed. */
  onZqCollapse?: Action<ItemDetail<K>>;
  /** Raised by the commands for items, in the context menu and by key. */
  onZqCut?: Action<{ items: Element[] }>;
  /** The user has copied items. */
  onZqCopy?: Action<{ items: Element[] }>;
  /** The user has pasted what was cut or copied, at this item. */
  onZqPaste?: Action<{ item: Element }>;
  /** The user wants items elsewhere. The page moves their rows. */
  onZqReorder?: Action<Reordering>;
}

export interface TreeViewMethods {
  /** Makes the items anew, such as after a change of the template or of the tree's own markup. */
  refresh(): void;
  /** Tells which item a node of the tree belongs to, and where that stands. */
  getContextByNode(node: Node): TreeItemContext | null;
  /** A part of the tree by its name for tests: "zq-treeview-item" or "zq-treeview-disclosure" with a `key`. */
  getNodeBySubId(locator: SubIdLocator | null): Element | null;
  /** The name of the part that a node is in. */
  getSubIdByNode(node: Node): SubIdLocator | null;
}

/** Those of the list underneath, some of them narrower or wider. */
export interface TreeViewOptions extends Omit<ListOptions, 'selectionMode' | 'expanded'> {
  selectionMode: TreeSelectionMode;
  expanded: KeySet;
}

const { item, dnd } = LIST_METADATA.properties;

export const TREE_METADATA: MetadataOf<TreeViewProps, TreeViewMethods> = {
  properties: {
    data: { type: 'object' },
    item,
    dnd,
    expanded: { type: 'object', writeback: true, value: new KeySetImpl() },
    selectionMode: { type: 'string', enumValues: ['none', 'single', 'multiple', 'leafOnly'], value: 'none' },
    selected: { type: 'object', writeback: true, value: new KeySetImpl() },
    selection: { type: 'Array<any>', writeback: true, value: [] },
    currentItem: { type: 'any', writeback: true },
    scrollPolicyOptions: { type: 'object', properties: { maxCount: { type: 'number' } } },
  },
  events: {
    zqBeforeCurrentItem: { cancelable: true },
    zqBeforeExpand: { cancelable: true },
    zqExpand: {},
    zqBeforeCollapse: { cancelable: true },
    zqCollapse: {},
    zqCut: {},
    zqCopy: {},
    zqPaste: {},
    zqReorder: {},
  },
  methods: { refresh: {}, getContextByNode: {}, getNodeBySubId: {}, getSubIdByNode: {} },
  slots: {
    /** Fills an item. */
    itemTemplate: { data: {} as ItemContext },
    contextMenu: {},
  },
  extension: {
    _WIDGET_NAME: 'zqTreeView',
    _INNER_ELEM: 'ul',
    _GLOBAL_TRANSFER_ATTRS: ['aria-label', 'aria-labelledby', 'aria-describedby'],
  },
};
