/**
 * A write that is replayed and those that people make to its address meanwhile, in whichever page, reach the server one
 * after the other. Who arrives last wins there, and that must be the last edit.
 */
import { runAlone, runTogether } from './page-locks';

const toLockName = (url: string) => `writes ${url}`;

/** Does what belongs to a write that somebody makes now. Such writes don't wait for each other. */
export const takeLiveTurn = <T>(url: string, work: () => Promise<T>): Promise<T> =>
  runTogether(toLockName(url), work);

export const takeReplayTurn = <T>(url: string, work: () => Promise<T>): Promise<T> =>
  runAlone(toLockName(url), work);
