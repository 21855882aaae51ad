/** The base of views of time, with its event manager and its keyboard handler. */
export { TimeComponent } from './time-component';
export { type PlacedMarqueeEvent, TimeComponentEventManager } from './time-events';
export { TimeComponentKeyboardHandler } from './time-keys';
export { type ParsedTimeOptions, type Time, type TimeOptions, toTime } from './time-options';
export type { TimeWheelEvent } from './time-zoom';
