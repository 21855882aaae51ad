import { ZqObject } from './object';

// biome-ignore lint/suspicious/noExplicitAny: each event type has arguments of its own
export type EventHandler = (this: any, ...args: any[]) => unknown;

interface Registration {
  eventType: string;
  eventHandlerFunc: EventHandler;
  /** What the handler is called on; the source itself when absent. */
  receiver?: unknown;
}

/** The event source that the older data sources extend. */
export class EventSource extends ZqObject {
  /** Replaced, never changed: handlers may come and go while an event is on its way through the list. */
  declare _eventHandlers: readonly Registration[];

  override Init(): void {
    super.Init();
    this._eventHandlers = [];
  }

  on(eventType: string, eventHandlerFunc: EventHandler, receiver?: unknown): void {
    const entry = { eventType, eventHandlerFunc, receiver };
    if (!this._eventHandlers.some((known) => isSame(known, entry))) {
      this._eventHandlers = [...this._eventHandlers, entry];
    }
  }

  /** Without a handler, all of the type are removed. */
  off(eventType: string, eventHandlerFunc?: EventHandler, receiver?: unknown): void {
    this._eventHandlers = this._eventHandlers.filter((known) =>
      eventHandlerFunc
        ? !isSame(known, { eventType, eventHandlerFunc, receiver })
        : known.eventType !== eventType,
    );
  }

  /** Calls the handlers in the order of their registration. One that returns false cancels the event. */
  handleEvent(eventType: string, ...args: unknown[]): boolean {
    for (const entry of this._eventHandlers) {
      const handles = entry.eventType === eventType && this._eventHandlers.includes(entry);
      if (handles && entry.eventHandlerFunc.apply(entry.receiver ?? this, args) === false) return false;
    }
    return true;
  }
}
ZqObject.createSubclass(EventSource, ZqObject, 'zq.EventSource');

function isSame(entry: Registration, other: Registration): boolean {
  return (
    entry.eventType === other.eventType &&
    entry.eventHandlerFunc === other.eventHandlerFunc &&
    entry.receiver === other.receiver
  );
}
