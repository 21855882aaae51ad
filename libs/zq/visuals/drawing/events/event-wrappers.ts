/** The events of the page in the form that displayables and their listeners get. */
export { BaseEvent } from './base-event';
export { DomEventFactory } from './event-factory';
export { LumoFocusEvent } from './focus-event';
export { LumoKeyboardEvent } from './keyboard-event';
export { LumoMouseEvent } from './mouse-event';
export { LumoTouch, LumoTouchEvent } from './touch-event';
