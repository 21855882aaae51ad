import type { OfflineCache } from '../cache/offline-cache';
import { offlineCacheManager } from '../cache/offline-cache-manager';
import { logger } from '../logger';
import { writeForm } from '../records/forms';
import { PersistenceSyncManager } from '../sync/sync-manager';
import { InterceptedFetchEvent } from './fetch-event';
import { PersistenceXMLHttpRequest } from './request-object';
import { isInScope, type Scope } from './scope';
import { type PersistenceEvent, ScopeRegistration } from './scope-registration';

const PREFIX = 'Stowvane Toolkit PersistenceManager: ';
const CACHE_NAME = 'systemCache';

const isPage = () => typeof window !== 'undefined';

/** Offers the requests of a page to those who look after their addresses, and knows whether there is a network. */
export class PersistenceManager {
  _registrations: ScopeRegistration[] = [];
  _forceOffline = false;
  _isOffline = false;
  _browserFetchFunc?: typeof fetch;
  /** The request that is being handed to the browser right now. */
  _browserFetchRequest: Request | null = null;
  _addedBrowserEventListeners = false;
  readonly _persistenceSyncManager = new PersistenceSyncManager(
    () => this.isOnline(),
    (names) => this.getCache()._updateShreddedStoreNames(names),
  );

  /**
   * Starts the layer: from now on the page's requests by `fetch` and `XMLHttpRequest` pass through it. Those that no
   * registration matches go on as ever. Does nothing a second time, nor in a worker.
   */
  init(): void {
    if (!isPage() || this._browserFetchFunc) return;
    this._browserFetchFunc = window.fetch;
    window.Request = new Proxy(window.Request, {
      construct: (BrowserRequest, values, caller) => this.#makeRequest(BrowserRequest, values, caller),
    });
    window.fetch = (input, init) => this.#fetch(input, init);
    PersistenceXMLHttpRequest._isBrowserFetching = () => this._browserFetchRequest != null;
    window.XMLHttpRequest = PersistenceXMLHttpRequest as unknown as typeof XMLHttpRequest;
    _addBrowserEventListeners(this);
  }

  /** Makes a request for the page. Whoever looks after its address can read its form, also in Safari. */
  #makeRequest(BrowserRequest: typeof Request, values: unknown[], caller: Function): Request {
    const request: Request = Reflect.construct(BrowserRequest, values, caller);
    const [input, init] = values as ConstructorParameters<typeof Request>;
    if (!(init?.body instanceof FormData)) return request;
    if (!this._registrations.some(({ scope }) => isInScope(request.url, scope))) return request;
    return Reflect.construct(BrowserRequest, [input, { ...init, body: writeForm(init.body) }], caller);
  }

  async #fetch(input: RequestInfo | URL, init?: RequestInit): Promise<Response> {
    // A copy would lose the mark of a replayed request.
    const request = input instanceof Request && !init ? input : new Request(input, init);
    const answer = _dispatchEvent(this, 'fetch', new InterceptedFetchEvent(request));
    return answer instanceof Promise ? answer : this.browserFetch(request);
  }

  /**
   * Looks after the addresses that a pattern is found in. Of several registrations with "fetch" listeners the first
   * answers.
   * @param scope a pattern, also when it is a text: "." stands for any sign
   */
  register(scope: Scope): ScopeRegistration {
    const registration = new ScopeRegistration(scope, (removed) => this.#unregister(removed));
    this._registrations.push(registration);
    return registration;
  }

  #unregister(registration: ScopeRegistration): boolean {
    const isRegistered = this._registrations.includes(registration);
    this._registrations = this._registrations.filter((other) => other !== registration);
    return isRegistered;
  }

  getRegistrations(): readonly ScopeRegistration[] {
    return this._registrations;
  }

  /** Makes the layer work as without a network, until it is called with false. */
  forceOffline(isForced: boolean): void {
    this._forceOffline = isForced;
  }

  isOnline(): boolean {
    // A page that starts without a network gets no event.
    return !this._forceOffline && !this._isOffline && navigator.onLine;
  }

  /** Sends a request to the server, whoever looks after its address. */
  async browserFetch(request: Request): Promise<Response> {
    logger.log(`${PREFIX}browserFetch() for Request with url: ${request.url}`);
    if (!isPage()) return fetch(request);
    logger.log(`${PREFIX}Calling browser fetch function for Request with url: ${request.url}`);
    this._browserFetchRequest = request;
    try {
      return (this._browserFetchFunc ?? window.fetch).call(window, request);
    } finally {
      this._browserFetchRequest = null;
    }
  }

  /**
   * The layer's cache. It holds what the server told whoever was signed in, and credentials make no difference there:
   * call its `clear` when the user changes.
   */
  getCache(): OfflineCache {
    // Resources from the server are older than the edits that wait for it.
    return offlineCacheManager.open(CACHE_NAME, () => this._persistenceSyncManager._redoLog(() => true));
  }

  /** The log of what was written without a network, and what sends it. */
  getSyncManager(): PersistenceSyncManager {
    return this._persistenceSyncManager;
  }
}

export function _addBrowserEventListeners(manager: PersistenceManager): void {
  if (!isPage() || manager._addedBrowserEventListeners) return;
  logger.log(`${PREFIX}Adding browser event listeners`);
  window.addEventListener('offline', () => {
    manager._isOffline = true;
  });
  window.addEventListener('online', () => {
    manager._isOffline = false;
  });
  manager._addedBrowserEventListeners = true;
}

/** Asks the "fetch" listeners of one registration, and gives the first answer. */
function askForResponse(registration: ScopeRegistration, event: InterceptedFetchEvent): Promise<Response> {
  return new Promise((resolve, reject) => {
    event._setPromiseCallbacks(resolve);
    for (const { type, listener } of registration._eventListeners) {
      if (type !== 'fetch') continue;
      logger.log(`${PREFIX}Calling fetch event listener`);
      // One that has merely returned may still answer later, one that has failed won't.
      (async () => listener(event))().catch(reject);
    }
  });
}

/**
 * Offers an event to those who look after its address.
 * @returns the answer to a "fetch" event; otherwise whether nobody has cancelled the event
 */
export function _dispatchEvent(
  manager: PersistenceManager,
  type: string,
  event: PersistenceEvent,
): Promise<Response> | boolean {
  for (const registration of manager._registrations) {
    if (!isInScope(event.request.url, registration.scope)) continue;
    const entries = registration._eventListeners.filter((entry) => entry.type === type);
    if (event instanceof InterceptedFetchEvent) {
      if (entries.length > 0) return askForResponse(registration, event);
      continue;
    }
    for (const { listener } of entries) {
      logger.log(`${PREFIX}Calling event listener`);
      if (listener(event) === false) return false;
    }
  }
  return true;
}

/** The one manager of the page. */
export const persistenceManager = new PersistenceManager();
