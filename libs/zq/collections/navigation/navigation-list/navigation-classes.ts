import { makeListClasses } from 'zqs/zqlistview';

const PREFIX = 'zq-navigationlist';

/** The classes of a navigation list's parts, in place of a list view's. */
export const NAVIGATION_LIST_CLASSES = makeListClasses(PREFIX);

/** The link of an item, or whatever holds its icon and label. */
export const CONTENT_CLASS = `${PREFIX}-item-content`;
export const LABEL_CLASS = `${PREFIX}-item-label`;
/** Pages put these on the title and the icon of an item. */
export const TITLE_CLASS = `${PREFIX}-item-title`;
export const ICON_CLASS = `${PREFIX}-item-icon`;

/** On the component: shows icons only. */
export const ICON_ONLY_CLASS = `${PREFIX}-icon-only`;
/** On the component: icons stand above their labels. Pages may put it there too. */
export const STACKED_CLASS = `${PREFIX}-stack-icon-label`;
/** On the component: choosing an item doesn't follow its link. */
export const NO_FOLLOW_CLASS = `${PREFIX}-no-follow-link`;
export const APPLICATION_LEVEL_CLASS = `${PREFIX}-app-level`;
export const PAGE_LEVEL_CLASS = `${PREFIX}-page-level`;
/** On the component: it stands at the end of the page. */
export const END_EDGE_CLASS = `${PREFIX}-end-edge`;
