/*
 * Keeps the text that `UrlPathAdapter` reads and writes in a query parameter: both directions go
 * through one inner adapter.
 */
import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import type { CoreRoute, CoreUrlAdapter, DeclaredPathParams } from './core-routes';
import { joinSlashes, readQueryParameters, replaceParameter } from './query-text';
import { UrlPathAdapter } from './zqurlpathadapter';

const PARAMETER = '_zqCoreRouter';

/** Keeps the routes of the core routers in one query parameter, and leaves the page's others alone. */
export class UrlParamAdapter implements CoreUrlAdapter {
  readonly #routeText = new UrlPathAdapter('');

  constructor(private readonly baseUrl = location.pathname) {}

  /**
   * The default for `address` is read at each call, whereas `baseUrl` is fixed at construction.
   */
  getRoutesForUrl(
    declared?: DeclaredPathParams,
    address = readQueryParameters(location.search)[PARAMETER] ?? '',
  ): CoreRoute[] {
    return this.#routeText.getRoutesForUrl(declared, address);
  }

  getUrlForRoutes(routes: CoreRoute[]): string {
    // The whole text is encoded once more: `;` becomes `%3B`, and a name's own `%2F` becomes
    // `%252F`.
    const text = encodeURIComponent(this.#routeText.getUrlForRoutes(routes));
    return joinSlashes(this.baseUrl) + replaceParameter(location.search, PARAMETER, text);
  }
}

registerLegacyNamespaceProp('UrlParamAdapter', UrlParamAdapter);
