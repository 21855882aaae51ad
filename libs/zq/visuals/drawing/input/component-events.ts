import { itemEvents } from './item-events';
import { viewEvents } from './view-events';

/** Makes the events that components send, so that all send the same for the same. */
export const EventFactory = { ...itemEvents, ...viewEvents };

export { ComponentEventType } from './event-types';
export type { CategoryHighlightEvent, ComponentEvent, SelectionEvent } from './item-events';
export type { MarqueeEvent, PanZoomEvent, SimpleScrollbarEvent } from './view-events';
