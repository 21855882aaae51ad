import { encodeName, joinSlashes, readQueryParameters, writeQuery } from './query-text';
import type { NamedState, RouterUrlAdapter } from './router-addresses';
import { getRootRouter } from './routing';
import { findChanges, type StateChange } from './state-changes';

/** Keeps each router's state in a query parameter named as the router: "?root=incidents&incidents=details". */
export class QueryParameterAdapter implements RouterUrlAdapter {
  #baseUrl = '/';

  /** A page below the base URL keeps its own path, so that a reload finds it again. */
  init(baseUrl: string): void {
    const [path, base] = [location.pathname, baseUrl].map(joinSlashes);
    this.#baseUrl = path.startsWith(base) ? path : base;
  }

  parse(): StateChange[] {
    const parameters = readQueryParameters(location.search);
    return findChanges(getRootRouter(), (router) => parameters[encodeName(router.name)]);
  }

  buildUrlFromStates(states: NamedState[]): string {
    return (
      this.#baseUrl +
      writeQuery(Object.fromEntries(states.map(({ router, stateId }) => [router.name, stateId])))
    );
  }
}
