/** The widget side of what visualizations of single items have in common. */
export { ItemWidget } from './item-widget';
