import ko from 'knockout';
import { Assert } from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
import { services } from 'zqs/zqservices';
import { type Bookmarks, readBookmarks, replaceBookmarks } from './bookmarks';
import { followModuleConfig, observeModuleConfig, type RouterModuleConfig } from './module-config';
import type { ShowAgain } from './module-region';
import { type NavigationType, noteMove } from './navigation-type';
import { updatePageTitle } from './page-title';
import { PathSegmentAdapter } from './path-segment-adapter';
import { QueryParameterAdapter } from './query-parameter-adapter';
import { decodeText } from './query-text';
import type { NamedState, RouterUrlAdapter } from './router-addresses';
import { RouterState, type RouterStateConfig } from './router-state';
import { getRootRouter, setRootRouter } from './routing';
import { findChanges, type StateChange } from './state-changes';
import {
  canEnter,
  canExit,
  NO_CHANGE,
  type Transition,
  TransitionQueue,
  type TransitionResult,
} from './transitions';

const DEFAULT_ROOT_NAME = 'root';
const DEFAULT_BASE_URL = '/';

type States = Record<string, RouterStateConfig>;
type StateFinder = (id: string) => RouterState | RouterStateConfig | undefined;

let urlAdapter: RouterUrlAdapter | undefined;
let baseUrl = DEFAULT_BASE_URL;
let initialized = false;
let initialTitle = '';
/** The address of the states that are shown. A refused Back or Forward puts it back. */
let shownAddress = '';

function assertNotInitialized(what: string): void {
  if (initialized)
    throw new Error(`Incorrect operation. Cannot change ${what} after calling sync() or go().`);
}

/** What applies to all routers. It can be set until routing starts. */
const defaults = {
  get urlAdapter(): RouterUrlAdapter {
    urlAdapter ??= new PathSegmentAdapter();
    return urlAdapter;
  },
  set urlAdapter(adapter: RouterUrlAdapter) {
    assertNotInitialized('URL adapter');
    urlAdapter = adapter;
  },
  get baseUrl(): string {
    return baseUrl;
  },
  set baseUrl(url: string | null | undefined) {
    assertNotInitialized('base URL');
    baseUrl = url?.match(/[^?#]+/)?.[0] ?? DEFAULT_BASE_URL;
  },
  get rootInstanceName(): string {
    return getRootRouter().name;
  },
  set rootInstanceName(name: string) {
    assertNotInitialized('the name of the root instance');
    Assert.assertString(name);
    getRootRouter()._name = encodeURIComponent(name.trim());
  },
};

/**
 * Keeps the states shown in the page's regions in step with the page's address. Routers form a tree: each child
 * serves one state of its parent. A change of state asks the states concerned, then updates the routers from the
 * root down, then the title.
 */
export class Router {
  static readonly urlPathAdapter = PathSegmentAdapter;
  static readonly urlParamAdapter = QueryParameterAdapter;
  static readonly defaults = defaults;
  static readonly #queue = new TransitionQueue((transition) => Router.#execute(transition));
  static readonly _transitionedToState = Router.#queue.transitioned;

  readonly currentState: ko.Observable<RouterState | undefined> = ko.observable();
  readonly #stateId: ko.Observable<string | undefined> = ko.observable();
  /**
   * The id of the current state. What writes another one into it, such as the choice of a tab, moves there. No computed,
   * which would tell of changes too late where pages defer their updates.
   */
  readonly stateId = new Proxy(this.#stateId, {
    apply: (stateId, _owner, values: [id?: string]) => {
      if (values.length === 0) return stateId();
      // Records may have numbers as ids. Failures are logged, and nobody waits here.
      if (values[0] && this.getState(String(values[0])))
        this.go(encodeURIComponent(values[0])).catch(() => {});
    },
  });
  _childRouters: Router[] = [];
  _states: RouterState[] | null = [];
  _stateFromIdCallback?: StateFinder;
  _defaultStateId?: string;
  _navigationType?: NavigationType;
  /** The ids of the states on the way to the current one. */
  _navHistory: string[] = [];
  /** Have the regions try again that could not show something of the current state. */
  readonly _retries = new Set<ShowAgain>();
  #observableModuleConfig?: ko.Observable<RouterModuleConfig>;
  #moduleConfig?: RouterModuleConfig;

  constructor(
    public _name: string,
    readonly _parentRouter?: Router,
    /** The parent's state that this router serves. Without one it serves all that have no router of their own. */
    public _parentState?: string,
  ) {}

  static get rootInstance(): Router {
    return getRootRouter();
  }

  static get _updating(): boolean {
    return Router.#queue.updating;
  }

  /** Brings the routers in line with the address, after the application has changed it itself. */
  static sync(): Promise<TransitionResult> {
    initialize();
    return Router.#queue.add({ origin: 'sync' });
  }

  get name(): string {
    return this._name;
  }

  get parent(): Router | undefined {
    return this._parentRouter;
  }

  /**
   * The configuration with which a module region shows the current state, also when it was handed on long ago. A copy
   * of it follows the state only where it is made in a computed.
   */
  get moduleConfig(): RouterModuleConfig {
    this.#moduleConfig ??= followModuleConfig(this._getObservableModuleConfig());
    return this.#moduleConfig;
  }

  _getObservableModuleConfig(): ko.Observable<RouterModuleConfig> {
    this.#observableModuleConfig ??= ko.ignoreDependencies(() => observeModuleConfig(this));
    return this.#observableModuleConfig;
  }

  /** Sets the states, the first of which is the default one, or a function that finds a state by its id. */
  configure(states: States | StateFinder): this {
    if (typeof states === 'function') {
      this._stateFromIdCallback = states;
      this._states = [];
      this._defaultStateId = undefined;
    } else {
      this._stateFromIdCallback = undefined;
      this._states = Object.entries(states).map(([id, config]) => new RouterState(id, config, this));
      this._defaultStateId = this._states[0]?.id;
    }
    return this;
  }

  getState(id: string | undefined): RouterState | undefined {
    if (typeof id !== 'string') return undefined;
    if (!this._stateFromIdCallback) return this._states?.find((state) => state.id === id);
    const found = this._stateFromIdCallback(id);
    return !found || found instanceof RouterState ? found : new RouterState(id, found, this);
  }

  /**
   * Creates a router for the current state. It takes the place of one with the same name, whose view may still be on
   * its way out.
   */
  createChildRouter(name: string): Router {
    const child = new Router(name.trim(), this, this.stateId.peek());
    this._childRouters = [...this._childRouters.filter((other) => other.name !== child.name), child];
    return child;
  }

  getChildRouter(name: string): Router | undefined {
    const wanted = typeof name === 'string' && name.trim();
    return wanted ? this._childRouters.find((child) => child.name === wanted) : undefined;
  }

  /**
   * Moves to a state of this router, and with further ids, joined by "/", to states of the routers below it, as far as
   * these are there once the `enter` of the state above them has run. Ids are encoded as parts of an address. Without a
   * path it moves to the default state. A path that begins with "/" counts from the root router.
   */
  go(path = ''): Promise<TransitionResult> {
    if (path.startsWith('/')) return getRootRouter().go(path.slice(1));
    const { _parentRouter: parent, _parentState: place } = this;
    // What isn't shown is reached through the state that it belongs to.
    if (parent && place !== undefined && place !== parent.stateId.peek())
      return parent.go(`${encodeURIComponent(place)}/${path}`);
    initialize();
    return Router.#queue.add({ router: this, path, deferredHandling: Router._updating });
  }

  /** Keeps data of this router in the address, so that it comes back with a bookmark. */
  store(data: unknown): void {
    const bookmarks = collectBookmarks(this.#getActivePath());
    if (data === undefined) delete bookmarks[this.name];
    else bookmarks[this.name] = data;
    history.replaceState(history.state, '', replaceBookmarks(location.href, bookmarks));
    shownAddress = location.href;
  }

  /** The data that the address keeps for this router. */
  retrieve(): unknown {
    return readBookmarks(location.href)[this.name];
  }

  /** Takes the router and all below it out of service. After the root's, routing can be set up anew. */
  dispose(): void {
    while (this._childRouters.length > 0) this._childRouters[0].dispose();
    if (this._parentRouter) {
      this._parentRouter._childRouters = this._parentRouter._childRouters.filter((child) => child !== this);
      this._parentState = undefined;
    } else {
      this._name = DEFAULT_ROOT_NAME;
      Router.#queue.cancelAll();
      stopRouting();
    }
    this._navigationType = undefined;
    this._navHistory = [];
    this._states = null;
    this._stateFromIdCallback = undefined;
    this._defaultStateId = undefined;
    this.#stateId(undefined);
    this.currentState(undefined);
  }

  /** The child that serves a state: its own, else the last one that serves any. */
  _findChildRouter(stateId: string | undefined): Router | undefined {
    return (
      this._childRouters.find(
        (child) => child._parentState !== undefined && child._parentState === stateId,
      ) ?? this._childRouters.findLast((child) => child._parentState === undefined)
    );
  }

  _getFullName(): string {
    return this._parentRouter ? `${this._parentRouter._getFullName()}.${this.name}` : this.name;
  }

  /** The current states down to this router, as "/a/b/"; nothing when one on the way has none. */
  _getCurrentPath(): string | undefined {
    const parentPath = this._parentRouter ? this._parentRouter._getCurrentPath() : '/';
    const stateId = this.stateId.peek();
    return parentPath && stateId ? `${parentPath}${stateId}/` : undefined;
  }

  /** The routers whose states are shown, from the root through this one to the deepest. */
  #getActivePath(): Router[] {
    const path: Router[] = [];
    for (let router: Router | undefined = this; router; router = router._parentRouter) path.unshift(router);
    for (let router = this.#getActiveChild(); router; router = router.#getActiveChild()) path.push(router);
    return path;
  }

  #getActiveChild(): Router | undefined {
    return this._findChildRouter(this.stateId.peek());
  }

  /** Modules that could not be loaded get another chance, since the line may have been down for a moment only. */
  #retry(changes: StateChange[]): void {
    const changed = changes.map(({ router }) => router);
    for (const router of this.#getActivePath()) {
      if (!changed.includes(router)) for (const showAgain of router._retries) showAgain(false);
    }
  }

  /** Everything happens at once: `enter` creates child routers, which take their parent state from here. */
  #update({ value, state }: StateChange): void {
    if (value !== undefined) this._navigationType = noteMove(this._navHistory, value);
    this.#stateId(value);
    this.currentState(state);
    state?.enter?.();
  }

  static async #execute(transition: Transition): Promise<TransitionResult> {
    const { router, path, hasMovedAddress } = transition;
    try {
      return await (router
        ? router.#go(path ? path.split('/') : [], transition)
        : Router.#followAddress(transition));
    } finally {
      // The states stay, so their address comes back.
      const isAstray = hasMovedAddress && !transition.cancel && location.href !== shownAddress;
      if (isAstray) history.pushState(null, '', shownAddress);
    }
  }

  static async #followAddress(transition: Transition): Promise<TransitionResult> {
    const changes = keepRealChanges(defaults.urlAdapter.parse());
    const mayExit = transition.origin !== 'popState' || (await canExit(changes, transition));
    const isAllowed = mayExit && (await canEnter(changes, transition));
    return isAllowed ? Router.#updateAll(changes, transition) : NO_CHANGE;
  }

  async #go(
    ids: string[],
    transition: Transition,
    entry: 'pushState' | 'replaceState' = 'pushState',
  ): Promise<TransitionResult> {
    const target = findChanges(this, (_, depth) => ids[depth] && decodeText(ids[depth]));
    const changes = keepRealChanges(target);
    this.#retry(changes);
    if (changes.length === 0) return NO_CHANGE;
    if (!(await canExit(changes, transition)) || !(await canEnter(changes, transition))) return NO_CHANGE;

    const above = this.#getActivePath().slice(0, this.#getDepth());
    const states = [
      ...above.map((router) => ({ router, stateId: router.stateId.peek() })),
      ...target.map(({ router, value }) => ({ router, stateId: value })),
    ].filter((state): state is NamedState => state.stateId !== undefined);
    const address = new URL(defaults.urlAdapter.buildUrlFromStates(states), location.href).href;
    // The routers above keep their states, and with them their data.
    history[entry](null, '', replaceBookmarks(address, collectBookmarks(above)));
    const result = await Router.#updateAll(changes, transition);

    // A state may have brought the router for the next id only now that it was entered.
    const reached = target.filter(({ value }) => value !== undefined).length;
    const next = this.#getActivePath()[this.#getDepth() + reached];
    const further = ids.slice(reached);
    if (!next || further.length === 0 || transition.cancel) return result;
    const below = await next.#go(further, transition, 'replaceState');
    return below.hasChanged ? below : result;
  }

  #getDepth(): number {
    return this._parentRouter ? this._parentRouter.#getDepth() + 1 : 0;
  }

  static async #updateAll(changes: StateChange[], transition: Transition): Promise<TransitionResult> {
    if (transition.cancel) return NO_CHANGE;
    // Routers that lose their states come last, and tell nobody what is shown now.
    const last = changes.findLast(({ value }) => value !== undefined) ?? changes.at(-1);
    const oldState = last?.router.currentState.peek();
    shownAddress = location.href;
    Logger.info('Entering _updateAll.');
    Router.#queue.updating = true;
    try {
      for (const change of changes) {
        if (!transition.cancel) change.router.#update(change);
      }
    } finally {
      Router.#queue.updating = false;
    }
    const hasChanged = changes.length > 0 && !transition.cancel;
    Logger.info('_updateAll returns %s.', hasChanged);
    if (!hasChanged) return NO_CHANGE;
    updatePageTitle(getRootRouter(), initialTitle);
    return { hasChanged, router: last?.router, oldState, newState: last?.state };
  }

  /** Queued for every Back and Forward. Who fails is logged by the queue; nobody waits here. */
  static _handlePopState(): void {
    Logger.info('Handling popState event with URL: %s', location.href);
    tellEntry();
    Router.#queue.add({ origin: 'popState', hasMovedAddress: true }).catch(() => {});
  }
}

/**
 * Lets guards know what is being typed. Back has moved the address already, and what the page now keeps there belongs to
 * the states that it still shows.
 */
function tellEntry(): void {
  const { activeElement } = document;
  if (!activeElement || !services.hasEntry?.(activeElement)) return;
  const { href } = location;
  history.replaceState(history.state, '', shownAddress);
  services.tellEntry?.(document.body);
  history.replaceState(history.state, '', href);
}

function keepRealChanges(changes: StateChange[]): StateChange[] {
  const real = changes
    .filter(({ router, value }) => value !== router.stateId.peek())
    .map(({ router, value, state = router.getState(value) }) => ({ router, value, state }));
  if (Logger.option('level') === Logger.LEVEL_INFO) {
    Logger.info('Potential changes are: ');
    for (const { router, value } of real)
      Logger.info('   { router: %s, value: %s }', router._getFullName(), value);
  }
  return real;
}

/** What the address keeps for these routers. */
function collectBookmarks(routers: Router[]): Bookmarks {
  const names = new Set(routers.map(({ name }) => name));
  return Object.fromEntries(Object.entries(readBookmarks(location.href)).filter(([name]) => names.has(name)));
}

function initialize(): void {
  if (initialized) return;
  defaults.urlAdapter.init(baseUrl);
  initialTitle = document.title;
  shownAddress = location.href;
  addEventListener('popstate', Router._handlePopState);
  Logger.info('Initializing rootInstance.');
  Logger.info('Base URL is %s', baseUrl);
  Logger.info('Current URL is %s', location.href);
  initialized = true;
}

function stopRouting(): void {
  baseUrl = DEFAULT_BASE_URL;
  urlAdapter = undefined;
  if (initialized) document.title = initialTitle;
  removeEventListener('popstate', Router._handlePopState);
  Router._transitionedToState.removeAll();
  initialized = false;
}

setRootRouter(new Router(DEFAULT_ROOT_NAME));
