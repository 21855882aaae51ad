import { type ListClasses, makeListClasses } from 'zqs/zqlistview';

const PREFIX = 'zq-treeview';

/** The classes of a tree's parts, in place of a list view's. */
export const TREE_CLASSES: ListClasses = {
  ...makeListClasses(PREFIX),
  list: `${PREFIX}-root`,
  itemElement: `${PREFIX}-item`,
  item: `${PREFIX}-leaf`,
  groupItem: `${PREFIX}-item-content`,
  focusedElement: `${PREFIX}-item-text`,
};

/** Every list of items, the uppermost one included. */
export const LIST_CLASS = `${PREFIX}-list`;
/** Moves the content of an item in, by its level. */
export const SPACER_CLASS = `${PREFIX}-spacer`;
export const DISCLOSURE_CLASS = `${PREFIX}-disclosure-icon`;
/** On what shows an item, and on its disclosure icon, where the pointer isn't. */
export const DEFAULT_CLASS = 'zq-default';
export const HOVER_CLASS = 'zq-hover';
/** Around the checkbox of an item. */
export const BOX_CLASS = `${PREFIX}-selector`;
/** Pages put it on the icon of an item. */
export const ICON_CLASS = `${PREFIX}-item-icon`;
/** On a tree in which one item at most is selected. */
export const SINGLE_CLASS = `${PREFIX}-select-single`;
/** On the first and the last of several selected items that stand one below the other. */
export const TOP_CLASS = `${PREFIX}-selected-top-item`;
export const BOTTOM_CLASS = `${PREFIX}-selected-bottom-item`;

/** What locators call the parts of a tree. */
export const ITEM_SUB_ID = `${PREFIX}-item`;
export const DISCLOSURE_SUB_ID = `${PREFIX}-disclosure`;
