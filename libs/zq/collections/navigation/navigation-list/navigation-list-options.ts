import type {
  Action,
  BaseComponent,
  CancelableAction,
  ComponentOptions,
  MetadataOf,
  OwnProperties,
  PropertyChanged,
  SubIdLocator,
} from 'zqs/zqcomponentcore';
import type { PageData } from 'zqs/zqcore-base';
import type { DataProvider } from 'zqs/zqdataprovider';
import type { KeySet } from 'zqs/zqkeyset';
import {
  _zqListViewExpandedKeySet,
  type DndOptions,
  type ItemContext,
  type ItemDetail,
  type ItemOptions,
  type Reordering,
} from 'zqs/zqlistview';

export interface NavigationListTexts {
  /** Of the command that removes a tab from a tab bar. */
  labelRemove?: string;
  /** Of the menu that holds the tabs for which a row has no room. */
  overflowItemLabel?: string;
  /** Of the button that leads back to the level above. */
  previousIcon?: string;
  /** Of the menu of all levels above. */
  hierMenuBtnLabel?: string;
  /** Of the uppermost level, when the element has no `aria-label`. */
  rootLabel?: string;
}

export interface NavigationListProps<K = PageData, D = PageData> {
  /** The items, also those of a tree. Without it the list shows the items of its own markup. */
  data?: DataProvider<K, D> | null;
  /** How items are made and what the user can do with them. */
  item?: ItemOptions;
  /** What shows of the items: icon and label, the icon only, or the icon above its label. Default: "all". */
  display?: 'all' | 'icons' | 'stacked';
  /**
   * How people get into groups: they open and close in their place ("collapsible"), or one level shows at a time
   * ("sliding"). With "none", the default, they are always open.
   */
  drillMode?: 'none' | 'collapsible' | 'sliding';
  /**
   * With "sliding": how many levels deep people have to be for a menu of the levels above. -1 never shows it. The
   * default is the theme's.
   */
  hierarchyMenuDisplayThresholdLevel?: number;
  /** The side of the page on which the list stands: at the start a column, else a row of tabs. Default: "start". */
  edge?: 'top' | 'bottom' | 'start';
  /** Whether the tabs of a row share its whole width, or take only what they need. Default: "stretch". */
  layout?: 'stretch' | 'condense';
  /** Whether a menu at the end of a row holds the tabs that have no room, or they are cut off. Default: "popup". */
  overflow?: 'popup' | 'hidden';
  /** Whether the labels of a row are cut short before tabs have to leave it. Default: "progressive". */
  truncation?: 'none' | 'progressive';
  /** The keys of the open groups. */
  expanded?: KeySet<K>;
  /** The key of the selected item. Setting it also follows the item's link. */
  selection?: K | null;
  /** The key of the item that the keyboard is at. */
  currentItem?: K | null;
  /** The list's own texts, in place of those that come with the page's language. */
  translations?: NavigationListTexts;

  onExpandedChanged?: PropertyChanged<KeySet<K>>;
  onSelectionChanged?: PropertyChanged<K | null>;
  onCurrentItemChanged?: PropertyChanged<K | null>;

  /** Raised before an item is selected, by the user or the page. A listener that cancels it keeps the old one. */
  onZqBeforeSelect?: CancelableAction<ItemDetail<K>>;
  /** The user opens a group. A listener that cancels it keeps it closed. */
  onZqBeforeExpand?: CancelableAction<ItemDetail<K>>;
  /** A group has opened. */
  onZqExpand?: Action<ItemDetail<K>>;
  /** The user closes a group. A listener that cancels it keeps it open. */
  onZqBeforeCollapse?: CancelableAction<ItemDetail<K>>;
  /** A group has closed. */
  onZqCollapse?: Action<ItemDetail<K>>;
}

/** The tab that is about to lose the selection, and the one that gets it. */
export interface TabDeselection<K = unknown> {
  fromItem: Element | null;
  fromKey: K | null;
  toItem: Element | null;
  toKey: K;
}

type ForTrees = `${'on' | 'onZqBefore' | 'onZq'}${'Expand' | 'Collapse'}${string}`;

export interface TabBarProps<K = PageData, D = PageData>
  extends Omit<
    NavigationListProps<K, D>,
    'edge' | 'drillMode' | 'expanded' | 'hierarchyMenuDisplayThresholdLevel' | ForTrees
  > {
  /** The side of the page on which the tabs stand: a row at the top or bottom, else a column. Default: "top". */
  edge?: 'top' | 'bottom' | 'start' | 'end';
  /** Whether the tabs are those of the application, or of a page in it. Default: "page". */
  navigationLevel?: 'application' | 'page';
  /** `reorder.items` "enabled" lets people move the tabs. */
  dnd?: Pick<DndOptions, 'reorder'> | null;

  /** Raised before "zqBeforeSelect". A listener that cancels it keeps the selection. */
  onZqBeforeDeselect?: CancelableAction<TabDeselection<K>>;
  /** Raised when people want to remove a tab, which its item's class "zq-removable" allows. */
  onZqBeforeRemove?: CancelableAction<ItemDetail<K>>;
  /** The page then takes the item out of its data. */
  onZqRemove?: Action<ItemDetail<K>>;
  /** People want tabs elsewhere. The page moves their rows. */
  onZqReorder?: Action<Reordering>;
}

export interface NavigationListMethods {
  /** Makes the items anew, such as after a change of the template. */
  refresh(): void;
  /** A part of the list by its name for tests: "zq-navigationlist-item" with a `key`. */
  getNodeBySubId(locator: SubIdLocator | null): Element | null;
  /** The name of the part that a node is. */
  getSubIdByNode(node: Node): SubIdLocator | null;
}

export type NavigationListOptions = ComponentOptions &
  Omit<OwnProperties<NavigationListProps>, 'edge'> &
  Pick<OwnProperties<TabBarProps>, 'edge' | 'navigationLevel' | 'dnd'>;

/** The widget that an engine works for. */
export interface NavigationListComponent extends BaseComponent {
  options: NavigationListOptions;
}

/** What options may be. */
const VALUES = {
  display: ['all', 'icons', 'stacked'],
  drillMode: ['none', 'collapsible', 'sliding'],
  edge: ['top', 'bottom', 'start'],
};

/** Refuses values that don't exist. */
export function checkValues(options: NavigationListOptions, isTabBar: boolean): void {
  for (const [key, values] of Object.entries(VALUES)) {
    const value = options[key as keyof typeof VALUES] as string;
    const isKnown = values.includes(value) || (isTabBar && key === 'edge' && value === 'end');
    if (!isKnown) throw new Error(`Invalid value: ${value} for key: ${key}`);
  }
}

/** Refuses options that don't go together. */
export function checkCombination({ drillMode, display, edge }: NavigationListOptions): void {
  if (drillMode === 'none') return;
  if (display === 'icons') {
    throw new Error("Icon only navigation list should have drillMode set to 'none'.");
  }
  if (display === 'stacked') {
    throw new Error("Stack only navigation list should have drillMode set to 'none'.");
  }
  if (edge === 'top') {
    throw new Error("Horizontal navigation list should have drillMode set to 'none'.");
  }
}

type CommonProperty = Exclude<keyof TabBarProps & keyof NavigationListProps, 'edge' | `on${string}`>;

const COMMON_PROPERTIES: Pick<
  NonNullable<MetadataOf<NavigationListProps, NavigationListMethods>['properties']>,
  CommonProperty
> = {
  data: { type: 'object' },
  item: {
    type: 'object',
    properties: {
      renderer: { type: 'function' },
      focusable: { type: 'boolean|function' },
      selectable: { type: 'boolean|function' },
    },
  },
  display: { type: 'string', enumValues: ['all', 'icons', 'stacked'], value: 'all' },
  layout: { type: 'string', enumValues: ['stretch', 'condense'], value: 'stretch' },
  overflow: { type: 'string', enumValues: ['popup', 'hidden'], value: 'popup' },
  truncation: { type: 'string', enumValues: ['none', 'progressive'], value: 'progressive' },
  selection: { type: 'any', writeback: true },
  currentItem: { type: 'any', writeback: true },
  translations: {
    type: 'object',
    properties: {
      labelRemove: { type: 'string' },
      overflowItemLabel: { type: 'string' },
      previousIcon: { type: 'string' },
      hierMenuBtnLabel: { type: 'string' },
      rootLabel: { type: 'string' },
    },
  },
};

const COMMON = {
  methods: { refresh: {}, getNodeBySubId: {}, getSubIdByNode: {} },
  slots: {
    /** Fills an item. */
    itemTemplate: { data: {} as ItemContext },
    contextMenu: {},
  },
  extension: { _WIDGET_NAME: 'zqNavigationList', _INNER_ELEM: 'ul' },
};

export const NAVIGATION_LIST_METADATA: MetadataOf<NavigationListProps, NavigationListMethods> = {
  ...COMMON,
  properties: {
    ...COMMON_PROPERTIES,
    edge: { type: 'string', enumValues: ['top', 'bottom', 'start'], value: 'start' },
    drillMode: { type: 'string', enumValues: ['none', 'collapsible', 'sliding'], value: 'none' },
    hierarchyMenuDisplayThresholdLevel: { type: 'number' },
    expanded: { type: 'object', writeback: true, value: new _zqListViewExpandedKeySet() },
  },
  events: {
    zqBeforeSelect: { cancelable: true },
    zqBeforeExpand: { cancelable: true },
    zqExpand: {},
    zqBeforeCollapse: { cancelable: true },
    zqCollapse: {},
  },
};

export const TAB_BAR_METADATA: MetadataOf<TabBarProps, NavigationListMethods> = {
  ...COMMON,
  properties: {
    ...COMMON_PROPERTIES,
    edge: { type: 'string', enumValues: ['top', 'bottom', 'start', 'end'], value: 'top' },
    navigationLevel: { type: 'string', enumValues: ['application', 'page'], value: 'page' },
    dnd: {
      type: 'object',
      properties: {
        reorder: {
          type: 'object',
          properties: { items: { type: 'string', enumValues: ['enabled', 'disabled'] } },
        },
      },
    },
  },
  events: {
    zqBeforeSelect: { cancelable: true },
    zqBeforeDeselect: { cancelable: true },
    zqBeforeRemove: { cancelable: true },
    zqRemove: {},
    zqReorder: {},
  },
};
