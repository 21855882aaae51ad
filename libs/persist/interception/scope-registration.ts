import type { InterceptedFetchEvent } from './fetch-event';
import type { Scope } from './scope';

/** What the manager tells listeners of. Only "fetch" events come from the layer itself. */
export type PersistenceEvent = InterceptedFetchEvent | { type: string; request: Request };

/** Answers a "fetch" event by its `respondWith`. Of other events it may cancel one by giving false. */
// biome-ignore lint/suspicious/noExplicitAny: each type of event has a record of its own
export type PersistenceListener = (event: any) => unknown;

interface ListenerEntry {
  type: string;
  listener: PersistenceListener;
}

/** The addresses that an application wants looked after, with who does so. */
export class ScopeRegistration {
  _eventListeners: ListenerEntry[] = [];

  constructor(
    readonly scope: Scope,
    private readonly remove: (registration: ScopeRegistration) => boolean,
  ) {}

  /** Adds a listener, such as that of a `DefaultResponseProxy` for "fetch". */
  addEventListener(type: string, listener: PersistenceListener): void {
    this._eventListeners.push({ type, listener });
  }

  removeEventListener(type: string, listener: PersistenceListener): void {
    this._eventListeners = this._eventListeners.filter(
      (entry) => entry.type !== type || entry.listener !== listener,
    );
  }

  /** Leaves the addresses to the server again. Tells whether they were looked after. */
  unregister(): boolean {
    return this.remove(this);
  }
}
