import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import { Logger } from 'zqs/zqlogger';
import { services } from 'zqs/zqservices';
import { Announcement } from './announcement';
import {
  type CoreRoute,
  type CoreRouteConfig,
  type CoreRouterState,
  CoreRoutes,
  type CoreTransition,
  type CoreUrlAdapter,
} from './core-routes';
import { UrlPathAdapter } from './zqurlpathadapter';

export type { Wait } from './announcement';
export type {
  CoreRoute,
  CoreRouteConfig,
  CoreRouterState,
  CoreTransition,
  CoreUrlAdapter,
  DeclaredPathParams,
} from './core-routes';

export interface CoreRouterOptions {
  /** Stands in errors. */
  name?: string;
  /** False keeps the states of this router, and of those below it, out of the address. */
  tracksHistory?: boolean;
  /** The form of the page's address. The root router decides for all. */
  urlAdapter?: CoreUrlAdapter;
}

let root: CoreRouter | undefined;
let urlAdapter: CoreUrlAdapter;
/**
 * What the address doesn't tell, by level: the states of routers without history, and the transitions that `go`
 * was given for levels whose routers are yet to come.
 */
const untold: (CoreTransition | undefined)[] = [];
/** Counts the moves of application and user, so that one that fails can tell whether another has followed. */
let moves = 0;

/**
 * Shows one level of the page's address: a path with its parameters, which a list of routes turns into a state.
 * What the state shows may have a router of its own for the next level. That one goes with the state.
 */
export class CoreRouter {
  /** A subscriber may hold up the change with a promise, or prevent it with one that rejects. */
  readonly beforeStateChange = new Announcement((state, accept) => ({ state, accept }));
  /** A subscriber may hand in a promise for the time that it needs to show the state. */
  readonly currentState = new Announcement((state, complete) => ({ state, complete }));
  childRouter?: CoreRouter;
  _activeState?: CoreRouterState;
  /** A state that nobody could show. Who goes there again tries once more. */
  #failedState?: CoreRouterState;
  /** Of several changes that wait for subscribers only the latest counts. */
  _activeSync?: Promise<void>;
  readonly _name: string;
  /** The place of this level in the address's path, where parameters take places too. */
  readonly _urlOffset: number;
  readonly _noHistory: boolean;
  /** The level, which is the place for what the address doesn't tell. */
  readonly _noHistoryOffset: number;
  #routes!: CoreRoutes;

  constructor(
    routes: CoreRouteConfig[],
    options: CoreRouterOptions = {},
    private readonly parent?: CoreRouter,
  ) {
    this.configure(routes);
    this._name = options.name ?? parent?._activeState?.path ?? 'root';
    this._noHistory = parent?._noHistory || options.tracksHistory === false;
    this._noHistoryOffset = parent ? parent._noHistoryOffset + 1 : 0;
    this._urlOffset = parent ? parent._urlOffset + 1 + (parent._activeState?.pathParams.length ?? 0) : 0;
    if (parent) return;
    if (root) throw new Error('The page has a root router already.');
    root = this;
    urlAdapter = options.urlAdapter ?? new UrlPathAdapter();
    if (!this._noHistory) addEventListener('popstate', this.#followHistory);
  }

  /** Sets the routes. What is shown stays until the next `go` or `sync`. */
  configure(routes: CoreRouteConfig[]): void {
    this.#routes = new CoreRoutes(routes);
  }

  /** Creates the router for what the current state shows inside itself. */
  createChildRouter(routes: CoreRouteConfig[], options?: Omit<CoreRouterOptions, 'urlAdapter'>): CoreRouter {
    this.childRouter = new CoreRouter(routes, options, this);
    return this.childRouter;
  }

  /** Moves to a state, and with further transitions the levels below to theirs. */
  go(...transitions: CoreTransition[]): Promise<CoreRouterState> {
    moves++;
    return this.#go(transitions, 'pushState');
  }

  /** Brings the router, and those below it, in line with the address. */
  sync(): Promise<CoreRouterState> {
    moves++;
    return this.#sync();
  }

  /** Ends the root router, so that the page can have another one. Other routers go with their states. */
  destroy(): void {
    if (this !== root) return;
    removeEventListener('popstate', this.#followHistory);
    root = undefined;
    untold.length = 0;
    this._activeSync = undefined;
  }

  async #go(
    [own = {}, ...below]: (CoreTransition | undefined)[],
    entry: 'pushState' | 'replaceState',
  ): Promise<CoreRouterState> {
    const state = await this.#prepare(own);
    const level = this._noHistoryOffset;
    untold[level] = this._noHistory ? state : undefined;
    if (this.#isCurrent(state) && this.childRouter) {
      await this.childRouter.#go(below, entry);
      return state;
    }
    untold.splice(level + 1, Number.POSITIVE_INFINITY, ...below);
    if (this.#isCurrent(state)) return state;
    if (!this._noHistory) {
      const above = CoreRouter.#getActiveRoutes().slice(0, level);
      const step = this.#hasAddressOf(state) ? 'replaceState' : entry;
      history[step](null, '', urlAdapter.getUrlForRoutes([...above, state]));
    }
    return this.#publish(state);
  }

  async #sync(): Promise<CoreRouterState> {
    const level = this._noHistoryOffset;
    const told = untold.slice(level);
    if (!this._noHistory) untold[level] = undefined;
    if (told[0] || this._noHistory) return this.#go(told, 'replaceState');
    const state = await this.#prepare(this.#readAddress());
    if (!this.#isCurrent(state)) {
      untold.length = level;
      return this.#publish(state);
    }
    if (this.childRouter && !this.childRouter._noHistory) await this.childRouter.#sync();
    return state;
  }

  #readAddress(): CoreTransition {
    const offset = this._urlOffset;
    const path = urlAdapter.getRoutesForUrl()[offset]?.path ?? '';
    const pathParams = this.#routes.findRoute(path)?.pathParams ?? [];
    return urlAdapter.getRoutesForUrl({ offset, pathParams })[offset] ?? {};
  }

  /** Finds the state and asks whether it may come. Where a level isn't told anything, it may be without a state. */
  async #prepare(transition: CoreTransition): Promise<CoreRouterState> {
    if (!this.#isInUse()) throw new Error(`Router(${this._name}) has gone with its state`);
    const state = this.#routes.findState(transition, !transition.path);
    if (!state) throw new Error(`Router(${this._name}) has no state matching "${transition.path}"`);
    await this.#prePublish(state, !this.#isCurrent(state));
    return state;
  }

  /** @param isChange whether the routers below lose their place */
  async #prePublish(state: CoreRouterState, isChange: boolean): Promise<void> {
    const sync = Promise.resolve().then(async () => {
      await this.beforeStateChange.publish(state);
      if (isChange && this.childRouter) await this.childRouter.#prePublish(state, true);
    });
    // Known before anybody is asked, since subscribers may rather go elsewhere.
    this._activeSync = sync;
    await sync;
    if (this._activeSync !== sync) return Promise.reject();
  }

  async #publish(state: CoreRouterState): Promise<CoreRouterState> {
    this.childRouter = undefined;
    this._activeState = state;
    try {
      await this.currentState.publish(state);
    } catch (reason) {
      if (state === this._activeState) this.#failedState = state;
      throw reason;
    }
    return state;
  }

  /** Follows Back and Forward. Where a subscriber refuses, the address of what is shown comes back. */
  readonly #followHistory = async (): Promise<void> => {
    tellEntry();
    const move = ++moves;
    try {
      await this.#sync();
    } catch (reason) {
      if (move !== moves) return;
      if (reason instanceof Error) Logger.error('The page could not follow its history: %o', reason);
      const shown = urlAdapter.getUrlForRoutes(CoreRouter.#getActiveRoutes());
      if (new URL(shown, location.href).href !== location.href) history.pushState(null, '', shown);
    }
  };

  /** What is shown, root first, and the default of the first router that shows nothing yet. */
  static #getActiveRoutes(): CoreRoute[] {
    const routes: CoreRoute[] = [];
    for (let router = root; router && !router._noHistory; router = router.childRouter) {
      const state = router._activeState ?? router.#routes.findState({});
      if (state) routes.push(state);
      if (!router._activeState) break;
    }
    return routes;
  }

  #isInUse(): boolean {
    return this.parent ? this.parent.childRouter === this && this.parent.#isInUse() : this === root;
  }

  #isCurrent(state: CoreRouterState): boolean {
    return this._activeState !== this.#failedState && this.#hasAddressOf(state);
  }

  #hasAddressOf(state: CoreRouterState): boolean {
    const active = this._activeState;
    return (
      active !== undefined && urlAdapter.getUrlForRoutes([active]) === urlAdapter.getUrlForRoutes([state])
    );
  }
}

/**
 * Lets subscribers know what is being typed. Back has moved the address already, and what the page now keeps there isn't
 * for the page that it leads to.
 */
function tellEntry(): void {
  const { state } = history;
  const { href } = location;
  services.tellEntry?.(document.body);
  if (location.href !== href) history.replaceState(state, '', href);
}

registerLegacyNamespaceProp('CoreRouter', CoreRouter);
