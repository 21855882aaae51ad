import { decodeText, joinSlashes } from './query-text';
import type { NamedState, RouterUrlAdapter } from './router-addresses';
import { getRootRouter } from './routing';
import { findChanges, type StateChange } from './state-changes';

/** A slash inside an id must not look like the one between two ids, also after a server has decoded it. */
function escapeSlashes(id: string): string {
  return id.replaceAll('~', '~0').replaceAll('/', '~1');
}

function unescapeSlashes(segment: string): string {
  return segment.replaceAll('~1', '/').replaceAll('~0', '~');
}

/** Keeps the states in the address's path: "/base/incidents/details". */
export class PathSegmentAdapter implements RouterUrlAdapter {
  #baseUrl = '/';

  init(baseUrl: string): void {
    this.#baseUrl = joinSlashes(baseUrl.endsWith('/') ? baseUrl : `${baseUrl}/`);
  }

  parse(): StateChange[] {
    const address = joinSlashes(location.pathname);
    const path = address.startsWith(this.#baseUrl) ? address.slice(this.#baseUrl.length) : '';
    const ids = path.split('/').map((segment) => unescapeSlashes(decodeText(segment)));
    return findChanges(getRootRouter(), (_, depth) => ids[depth]);
  }

  buildUrlFromStates(states: NamedState[]): string {
    return this.#baseUrl + states.map(({ stateId }) => encodeURIComponent(escapeSlashes(stateId))).join('/');
  }
}
