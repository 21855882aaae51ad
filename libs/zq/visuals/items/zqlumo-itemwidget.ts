/** The widget side of what visualizations of single items have in common. */
export { ITEM_VISUAL_PROPERTIES, type ItemVisualProps } from './item-props';
export { type ItemNames, ItemWidget } from './item-widget';
