import { registerLegacyNamespaceProp } from 'zqs/zqcore-base';
import type { CoreRoute, CoreUrlAdapter, DeclaredPathParams } from './core-routes';
import { decodeText } from './query-text';

/** The signs that build a route's text are encoded wherever they belong to a name or value. */
function encode(value: unknown): string {
  return encodeURIComponent(String(value ?? ''));
}

/** Reads "path;name=value". The parameters have no prototype, since anybody can write an address. */
function readRoute(text: string): { path: string; params: Record<string, string> } {
  const [path, ...parts] = text.split(';');
  const params = Object.create(null);
  for (const part of parts.filter(Boolean)) {
    const [name, value = ''] = part.split('=');
    params[decodeText(name)] = decodeText(value);
  }
  return { path: decodeText(path), params };
}

function writeRoute({ path, params, pathParams = [] }: CoreRoute): string {
  const named = Object.keys(params)
    .filter((name) => params[name] != null && !pathParams.includes(name))
    .sort()
    .map((name) => `;${encode(name)}=${encode(params[name])}`);
  return [encode(path) + named.join(''), ...pathParams.map((name) => encode(params[name]))].join('/');
}

/** Keeps the routes of the core routers in the address's path: "/base/machines;sort=name/machine/42". */
export class UrlPathAdapter implements CoreUrlAdapter {
  readonly #baseUrl: string;

  constructor(baseUrl = '/') {
    this.#baseUrl = baseUrl && !baseUrl.endsWith('/') ? `${baseUrl}/` : baseUrl;
  }

  getRoutesForUrl(declared?: DeclaredPathParams, address = location.pathname): CoreRoute[] {
    const routes = address.slice(this.#baseUrl.length).split('/').map(readRoute);
    if (declared) {
      const { offset, pathParams } = declared;
      const values = routes.splice(offset + 1, pathParams.length);
      for (const [i, { path }] of values.entries()) if (path) routes[offset].params[pathParams[i]] = path;
    }
    return routes;
  }

  getUrlForRoutes(routes: CoreRoute[]): string {
    const text = routes.map(writeRoute).join('/');
    // After an empty first route, two slashes would make the second one look like the name of a host.
    const isHostLike = this.#baseUrl === '/' && text.startsWith('/');
    return (isHostLike ? '/./' : this.#baseUrl) + text;
  }
}

registerLegacyNamespaceProp('UrlPathAdapter', UrlPathAdapter);
