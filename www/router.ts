import type ko from 'knockout';
import { Logger } from 'zqs/zqlogger';
import { type NamedState, Router, type RouterUrlAdapter, writeQuery } from 'zqs/zqrouter';
import { type StateRecord, type StateTree, top } from './states';
import { getWay, restoreWay, writeAddress } from './way';

/** State ids by router name; a router below the root is named as the state that it serves. */
export type Route = Record<string, string>;

const PAGE_DATA = 'pageData';

const queryAdapter = new Router.urlParamAdapter();
/** Set when a router was configured in the middle of a navigation, whose address is not in the history yet. */
let needsSync = false;

function log(...message: unknown[]): void {
  Logger.log('Router', ...message);
}

/** Gives a router its states, and those with sub-states a router of their own when they are entered. */
export function addRoutes(
  node: StateRecord | undefined,
  states: StateTree | undefined,
  router: Router,
): void {
  if (node) node.router = router;
  for (const [id, state] of Object.entries(states ?? {})) {
    if (state.states) state.enter = () => enterState(id, state, router);
  }
  router.configure(states ?? {});
  if (node?.lazyValue) {
    (node.value as ko.Observable<string | undefined>)(node.lazyValue);
    delete node.lazyValue;
  }
  needsSync = true;
}

function enterState(id: string, state: StateRecord, parent: Router): void {
  const child = parent.getChildRouter(id);
  if (!child) {
    const subStates = Object.keys(state.states ?? {});
    log('Creating router [name:', id, 'parent:', parent.name, 'state:', subStates, 'hasNode:', true, ']');
    addRoutes(state, state.states, parent.createChildRouter(id));
    return;
  }
  log(child.name, 'already created.', '[parent:', parent.name, ']');
  // The state may have been reached another way this time.
  if (child._parentState !== parent.stateId.peek()) {
    child._parentState = parent.stateId.peek();
    log(`* * * Fixing child router parentState to ${child._parentState}`);
  }
}

/** Finds a state anywhere in the tree. */
export function getState(
  id: string | undefined,
  states: StateTree | undefined = top.states,
): StateRecord | null {
  if (!id) return null;
  for (const [key, state] of Object.entries(states ?? {})) {
    if (key === id) return state;
    const found =
      (state.states && getState(id, state.states)) ?? (state.idStates && getState(id, state.idStates));
    if (found) return found;
  }
  return null;
}

/** Adds the states that will be shown inside a state: the current ones, else the first. */
function restoreState(id: string | undefined, query: Route): Route {
  const state = getState(id);
  const subState = state?.router?.stateId.peek() ?? Object.keys(state?.states ?? {})[0];
  return id && subState ? restoreState(subState, { ...query, [id]: subState }) : query;
}

export const iotParamAdapter: RouterUrlAdapter = {
  init: (baseUrl) => queryAdapter.init(baseUrl),
  parse: () => queryAdapter.parse(),
  buildUrlFromStates(newStates: NamedState[]): string {
    const url = queryAdapter.buildUrlFromStates(newStates);
    const added = writeQuery(restoreState(newStates.at(-1)?.stateId, {})).slice(1);
    log('buildUrlFromStates', newStates, url, added);
    return added ? `${url}${url.includes('?') ? '&' : '?'}${added}` : url;
  },
};

const appRouter = {
  /** Moves by writing the address, which the toolkit's routers then follow. */
  goTo(route: Route, pageData?: unknown, replace = false): void {
    const data =
      pageData === undefined ? '' : `&${PAGE_DATA}=${encodeURIComponent(JSON.stringify(pageData))}`;
    // As the page's own address has it, where more signs are encoded.
    const address = new URL(writeQuery(route) + data, location.href).search;
    if (address === location.search) return;
    writeAddress(address, replace);
    Router.sync();
  },

  /** Goes back to where the user has come by, so that what lies behind it is over. Otherwise goes on to there. */
  returnTo(route: Route): void {
    const way = getWay();
    const place = way.lastIndexOf(writeQuery(route));
    if (place < 0) this.goTo(route);
    else history.go(place - way.length);
  },

  /** Lays the way of before the sign-in once more. No record is left of that time, so the lists stand for the details. */
  restoreWay(): void {
    const [first] = Object.keys(top.states ?? {});
    restoreWay((address) => {
      const state = getState(this.readParams({ search: address })[Router.rootInstance.name]);
      const list = address ? state?.list : first;
      return list ? writeQuery(this.findRoute(list)) : address;
    });
  },

  /** The record that came with the current address. */
  getPageData(): Record<string, unknown> {
    const text = this.readParams(location)[PAGE_DATA];
    return text ? JSON.parse(decodeURIComponent(text)) : {};
  },

  /** The query parameters of an address, still encoded. */
  readParams({ search }: Pick<Location, 'search'>): Record<string, string> {
    const pairs = search.slice(1).split('&').filter(Boolean);
    return Object.fromEntries(pairs.map((pair) => [pair.split('=')[0], pair.slice(pair.indexOf('=') + 1)]));
  },

  /** The way to a state, from the root router down. */
  findRoute(
    id: string,
    states: StateTree | undefined = top.states,
    routerName = Router.rootInstance.name,
  ): Route {
    for (const [key, state] of Object.entries(states ?? {})) {
      if (key === id) return { [routerName]: key };
      const below = state.states ? this.findRoute(id, state.states, key) : {};
      if (Object.keys(below).length > 0) return { [routerName]: key, ...below };
    }
    return {};
  },
};

Router.defaults.urlAdapter = iotParamAdapter;
Router.defaults.baseUrl = location.pathname;
addRoutes(top, top.states, Router.rootInstance);
Router._transitionedToState.add(() => {
  if (!needsSync) return;
  needsSync = false;
  Router.sync();
});

export default appRouter;
