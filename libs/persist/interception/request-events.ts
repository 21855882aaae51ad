/** What a request object tells its listeners. */
export class PersistenceXMLHttpRequestEvent {
  readonly bubbles = false;
  readonly cancelable = false;
  readonly defaultPrevented = false;

  constructor(
    readonly type: string,
    readonly target: object | null = null,
  ) {}

  /** Events don't bubble, so the listener is the target's own. */
  get currentTarget(): object | null {
    return this.target;
  }
}

/** Nothing is known of the progress on the way through the layer. */
export class PersistenceXMLHttpRequestProgressEvent extends PersistenceXMLHttpRequestEvent {
  readonly lengthComputable = false;
  readonly loaded = 0;
  readonly total = 0;
}

type Handler = ((event: PersistenceXMLHttpRequestEvent) => void) | null;
export type Listener =
  | ((event: PersistenceXMLHttpRequestEvent) => void)
  | { handleEvent(event: PersistenceXMLHttpRequestEvent): void };

/** Events and their handlers, as request objects and their upload objects have them. */
export class RequestEventTarget {
  _eventListeners: Record<string, Listener[]> = {};
  onabort: Handler = null;
  onerror: Handler = null;
  onload: Handler = null;
  onloadend: Handler = null;
  onloadstart: Handler = null;
  onprogress: Handler = null;
  ontimeout: Handler = null;

  addEventListener(type: string, listener: Listener | null): void {
    const listeners = this._eventListeners[type] ?? [];
    if (listener && !listeners.includes(listener)) this._eventListeners[type] = [...listeners, listener];
  }

  removeEventListener(type: string, listener: Listener | null): void {
    this._eventListeners[type] = (this._eventListeners[type] ?? []).filter((other) => other !== listener);
  }

  _callListeners(event: PersistenceXMLHttpRequestEvent): void {
    for (const listener of this._eventListeners[event.type] ?? []) {
      this.#call(typeof listener === 'function' ? listener : listener.handleEvent.bind(listener), event);
    }
  }

  _callHandler(event: PersistenceXMLHttpRequestEvent): void {
    const handler = (this as unknown as Record<string, unknown>)[`on${event.type}`];
    if (typeof handler === 'function') this.#call(handler, event);
  }

  /** One that fails keeps nobody else from hearing of the event. */
  #call(listener: Function, event: PersistenceXMLHttpRequestEvent): void {
    try {
      listener.call(this, event);
    } catch (error) {
      reportError(error);
    }
  }
}
