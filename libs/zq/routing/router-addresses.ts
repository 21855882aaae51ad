import type { Router } from './router';
import type { StateChange } from './state-changes';

/** A state that an address is to name. */
export interface NamedState {
  router: Router;
  stateId: string;
}

/** Translates between the page's address and the states of the routers. */
export interface RouterUrlAdapter {
  /** Called once, when routing starts. */
  init(baseUrl: string): void;
  /** The states that the current address names, root first. */
  parse(): StateChange[];
  /** @param states root first */
  buildUrlFromStates(states: NamedState[]): string;
}
