/** The style classes of a list's parts. Engines built on the list's may give other ones. */
export interface ListClasses {
  /** Around the list and what belongs to it. */
  container: string;
  list: string;
  /** Every item, also a group. */
  itemElement: string;
  /** An item without children, and the header of a group. */
  item: string;
  groupItem: string;
  /** An item whose template leaves the spacing to the theme. */
  itemLayout: string;
  card: string;
  /** What has the role of an item and takes its focus. */
  focusedElement: string;
  /** The list of a group's items. */
  group: string;
  groupExpanded: string;
  groupCollapsed: string;
  expandIcon: string;
  collapseIcon: string;
  status: string;
  emptyText: string;
}

/** Classes whose names begin alike. */
export function makeListClasses(prefix: string): ListClasses {
  return {
    container: prefix,
    list: `${prefix}-element`,
    itemElement: `${prefix}-item-element`,
    item: `${prefix}-item`,
    groupItem: `${prefix}-group-item`,
    itemLayout: `${prefix}-item-layout`,
    card: `${prefix}-card`,
    focusedElement: `${prefix}-focused-element`,
    group: `${prefix}-group`,
    groupExpanded: `${prefix}-group-expanded`,
    groupCollapsed: `${prefix}-group-collapsed`,
    expandIcon: `${prefix}-expand-icon`,
    collapseIcon: `${prefix}-collapse-icon`,
    status: `${prefix}-status`,
    emptyText: `${prefix}-no-data-item`,
  };
}

export const LIST_CLASSES = makeListClasses('zq-listview');

/** Around the content of an item or header, for its place in the grid. */
export const CELL_CLASS = 'zq-listview-cell-element';
/** The one row that all cards of a list stand in. */
export const CARD_ROW_CLASS = 'zq-listview-group-container';
/** An item on its way out. What it showed is inside, with its classes and key. */
export const REMOVED_CLASS = 'zq-listview-item-remove';
/** An item that comes, goes or changes, during the animation. */
export const TRANSITION_CLASS = 'zq-listview-item-add-remove-transition';
/** An item on its way in. */
export const ADDED_CLASS = 'zq-listview-temp-item';
/** Marks the expand and collapse icons for those who look for parts of a list. */
export const CLICKABLE_ICON_CLASS = 'zq-clickable-icon-nocontext';
/** On the component: shows cards, whatever its options say. */
export const CARD_LAYOUT_CLASS = 'zq-listview-card-layout';
/** Turns while data is being fetched. */
export const LOADING_ICON_CLASS = 'zq-listview-loading-icon';
