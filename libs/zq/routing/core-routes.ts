/** What a core router can be asked to show. */
export interface CoreTransition {
  path?: string;
  params?: Record<string, unknown>;
}

/** One level of an address. */
export interface CoreRoute {
  path: string;
  params: Readonly<Record<string, unknown>>;
  /** The parameters whose values stand in the address's path. */
  pathParams?: readonly string[];
}

/** The parameters whose values follow a route in the path; `offset` is the route's place there. */
export interface DeclaredPathParams {
  offset: number;
  pathParams: readonly string[];
}

/** Translates between the page's address and the routes of the core routers, one for each level. */
export interface CoreUrlAdapter {
  /** @param address read in place of the page's own */
  getRoutesForUrl(declared?: DeclaredPathParams, address?: string): CoreRoute[];
  /** Equivalent routes have the same address. */
  getUrlForRoutes(routes: CoreRoute[]): string;
}

export interface CoreRouteConfig {
  /**
   * A text is read as a regular expression for the whole path of a state. Parameters whose values are to stand in
   * the address's path follow it: "machine/{id}".
   */
  path: string | RegExp;
  /** Comes with the states of the route. */
  detail?: Readonly<Record<string, unknown>>;
  /** The path to go to instead. */
  redirect?: string;
}

interface ConfiguredRoute {
  readonly path: string | RegExp;
  readonly pathParams: readonly string[];
  readonly detail: Readonly<Record<string, unknown>>;
  readonly redirect?: string;
  readonly _match: RegExp;
}

/** What a core router shows. */
export interface CoreRouterState extends CoreRoute {
  readonly pathParams: readonly string[];
  readonly detail: Readonly<Record<string, unknown>>;
  readonly redirect?: string;
  readonly _match?: RegExp;
}

/** The routes of one router, the first of which that matches a path serves it. */
export class CoreRoutes {
  readonly #routes: ConfiguredRoute[];

  constructor(configs: CoreRouteConfig[]) {
    this.#routes = configs.map(configureRoute);
  }

  findRoute(path: string): ConfiguredRoute | undefined {
    // Unlike test(), search() isn't thrown off by what an expression remembers of its last match.
    return this.#routes.find(({ _match }) => path.search(_match) >= 0);
  }

  /** @param orEmpty gives a state without any detail where no route matches */
  findState({ path = '', params = {} }: CoreTransition, orEmpty = false): CoreRouterState | undefined {
    const route = this.findRoute(path);
    if (!route) return orEmpty ? { path, params: {}, detail: {}, pathParams: [] } : undefined;
    const { redirect, detail, pathParams, _match } = route;
    if (redirect !== undefined) return this.findState({ path: redirect, params }, orEmpty);
    return Object.freeze({ path, params, detail, pathParams, redirect, _match });
  }
}

function configureRoute({ path, detail = {}, redirect }: CoreRouteConfig): ConfiguredRoute {
  if (path instanceof RegExp) return Object.freeze({ path, pathParams: [], detail, redirect, _match: path });
  if (typeof path !== 'string') throw new Error('Router path must be a string or RegExp');
  const [name, ...segments] = path.split('/');
  const pathParams = segments.map((segment) => {
    const parameter = segment.match(/^\{(\w+)\}$/)?.[1];
    if (!parameter) throw new Error(`no path parameter found for segment ${segment}`);
    return parameter;
  });
  return Object.freeze({ path: name, pathParams, detail, redirect, _match: new RegExp(`^(?:${name})$`) });
}
