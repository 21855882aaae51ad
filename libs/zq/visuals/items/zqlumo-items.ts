/** What visualizations of single items have in common, such as the tag cloud and the picto chart. */
export { ItemComponent, type ItemObject } from './item-component';
export { findNextInOrder, ItemEventManager, isEnterPress } from './item-events';
export { getItemCategories, type ItemOptions, isItemHidden } from './item-options';
export { placeKeyboardFocus } from './keyboard-place';
