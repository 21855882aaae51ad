import type ko from 'knockout';
import type { Router, RouterStateConfig } from 'zqs/zqrouter';
import { Translations } from 'zqs/zqtranslation';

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

/** Names the page after the screen that it shows, for screen readers and the browser's tabs and history. */
function makeTitle(key: string): () => string {
  return () => [key, 'iotMobileLogo'].map((name) => Translations.getTranslatedString(name)).join(' – ');
}

/** The app's screens. The first one is shown after sign-in. */
export const top: StateRecord = {
  states: {
    orgs: { value: 'orgs/orgs', title: makeTitle('orgs') },
    about: { value: 'about/about', title: makeTitle('about') },
    eula: { value: 'eula/eula', title: makeTitle('legalTerms') },
  },
};
