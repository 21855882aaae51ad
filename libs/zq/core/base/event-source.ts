import { ZqObject } from './object';

// biome-ignore lint/suspicious/noExplicitAny: each event type has arguments of its own
export type EventHandler = (this: any, ...args: any[]) => unknown;

/** The event source that the older data sources extend. */
export class EventSource extends ZqObject {
  /** Replaced, never changed: handlers may come and go while an event is on its way through the list. */
  declare _eventHandlers: readonly { eventType: string; eventHandlerFunc: EventHandler }[];

  override Init(): void {
    super.Init();
    this._eventHandlers = [];
  }

  on(eventType: string, eventHandlerFunc: EventHandler): void {
    const known = this._eventHandlers.some(
      (entry) => entry.eventType === eventType && entry.eventHandlerFunc === eventHandlerFunc,
    );
    if (!known) this._eventHandlers = [...this._eventHandlers, { eventType, eventHandlerFunc }];
  }

  off(eventType: string, eventHandlerFunc: EventHandler): void {
    this._eventHandlers = this._eventHandlers.filter(
      (entry) => entry.eventType !== eventType || entry.eventHandlerFunc !== eventHandlerFunc,
    );
  }

  /** Calls the handlers in the order of their registration. One that returns false cancels the event. */
  handleEvent(eventType: string, ...args: unknown[]): boolean {
    for (const entry of this._eventHandlers) {
      const handles = entry.eventType === eventType && this._eventHandlers.includes(entry);
      if (handles && entry.eventHandlerFunc.apply(this, args) === false) return false;
    }
    return true;
  }
}
ZqObject.createSubclass(EventSource, ZqObject, 'zq.EventSource');
