import type ko from 'knockout';
import type { Router, RouterStateConfig } from 'zqs/zqrouter';

/** One screen, with the screens that it shows inside itself. */
export interface StateRecord extends RouterStateConfig {
  states?: StateTree;
  /** Further states that are found by their ids only. */
  idStates?: StateTree;
  /** The router that serves `states`, once there is one. */
  router?: Router;
  /** Goes into `value` when the state's own router is ready, so that nothing shows before. */
  lazyValue?: string;
  value?: string | ko.Observable<string | undefined>;
}

export type StateTree = Record<string, StateRecord>;

/** The app's screens. The first one is shown after sign-in. */
export const top: StateRecord = {
  states: {
    orgs: { value: 'orgs/orgs' },
    about: { value: 'about/about' },
    eula: { value: 'eula/eula' },
  },
};
