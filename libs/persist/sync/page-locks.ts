/**
 * Locks that all pages of an application share, since they also share their stores. Pages of insecure addresses can't
 * know of each other: there each has locks of its own.
 */

type Mode = 'shared' | 'exclusive';

interface Turns {
  /** Ends with the latest work that wants to be alone. */
  alone: Promise<unknown>;
  /** Ends with all other work that came since. */
  together: Promise<unknown>;
}

const IDLE: Turns = { alone: Promise.resolve(), together: Promise.resolve() };
const turnsByName = new Map<string, Turns>();

/** Does for one page what `navigator.locks` does for all. */
function runInPage<T>(name: string, mode: Mode, work: () => Promise<T>): Promise<T> {
  const { alone, together } = turnsByName.get(name) ?? IDLE;
  const result = (mode === 'shared' ? alone : Promise.all([alone, together])).then(work);
  const end = result.then(
    () => {},
    () => {},
  );
  const next = mode === 'shared' ? { alone, together: together.then(() => end) } : { ...IDLE, alone: end };
  turnsByName.set(name, next);
  return result;
}

function run<T>(name: string, mode: Mode, work: () => Promise<T>): Promise<T> {
  if (!navigator.locks) return runInPage(name, mode, work);
  let hasTurn = false;
  const take = () => {
    hasTurn = true;
    return work();
  };
  return navigator.locks.request(`persist/${name}`, { mode }, take).catch((error) => {
    if (hasTurn) throw error;
    // Browsers that keep nothing for a page give it no locks either.
    return runInPage(name, mode, work);
  });
}

/** Runs work while no other work of that name goes on. */
export const runAlone = <T>(name: string, work: () => Promise<T>): Promise<T> => run(name, 'exclusive', work);

/** Runs work beside other such work of that name, but not beside what wants to be alone. */
export const runTogether = <T>(name: string, work: () => Promise<T>): Promise<T> => run(name, 'shared', work);
