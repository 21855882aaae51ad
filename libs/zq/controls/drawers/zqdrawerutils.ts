/** What the drawers of a layout and those above the page have in common. */
export { type DisplayMode, DrawerConstants, type DrawerEdge } from './drawer-constants';
export { DrawerUtils } from './drawer-utils';
