import { Logger } from 'zqs/zqlogger';
import type { Router } from './router';
import type { Guard, RouterState } from './router-state';
import { Signal } from './signal';
import type { StateChange } from './state-changes';

export interface Transition {
  /** The router that runs a `go`. */
  router?: Router;
  /** What asked for the transition; nothing for a `go`. */
  origin?: 'sync' | 'popState';
  /** The path that a `go` asks for. */
  path?: string;
  /** Set for a `go` asked for while routers change state: no later transition cancels it. */
  deferredHandling?: boolean;
  /** Set when a later transition takes this one's place. */
  cancel?: boolean;
  /** Cancels it while it waits for leave to enter states, which may never come. */
  giveUp?: () => void;
  /** Back or Forward has moved the address, for this transition or one whose place it took. */
  hasMovedAddress?: boolean;
}

export interface TransitionResult {
  hasChanged: boolean;
  /** The router and states of the last change; absent when nothing has changed. */
  router?: Router;
  oldState?: RouterState;
  newState?: RouterState;
}

export const NO_CHANGE: Readonly<TransitionResult> = Object.freeze({ hasChanged: false });

/** Runs one transition; whoever executes it looks at its cancel mark between the steps. */
type Execute = (transition: Transition) => Promise<TransitionResult>;

function describe({ router, origin, path }: Transition): string {
  return `transition ${origin ?? 'go'} of ${router?._getFullName() ?? 'all routers'}${path ? ` to ${path}` : ''}`;
}

function log(label: string, transition: Transition): void {
  Logger.info(() => `${label} ${describe(transition)}`);
}

/**
 * Runs the transitions of all routers strictly one after another. One that arrives while another runs cancels
 * it, so that only the latest wish is carried out.
 */
export class TransitionQueue {
  /** Tells the result of every transition. */
  readonly transitioned = new Signal<TransitionResult>();
  /** True while routers change state. That can't be cancelled half-way, and their callbacks may ask for more. */
  updating = false;
  #queue: Transition[] = [];
  #tail: Promise<TransitionResult> = Promise.resolve(NO_CHANGE);

  constructor(private readonly execute: Execute) {}

  add(transition: Transition): Promise<TransitionResult> {
    log('Queuing  ', transition);
    this.#queue[0]?.giveUp?.();
    const previous = this.#queue.at(-1);
    this.#queue.push(transition);
    const runsUpdates = this.updating && previous === this.#queue[0];
    if (previous && !previous.deferredHandling && !runsUpdates) {
      log('Cancelling', previous);
      previous.cancel = true;
      transition.hasMovedAddress ||= previous.hasMovedAddress;
    }
    // A failure reaches all who wait behind it, and nobody who comes after it.
    const start = previous ? this.#tail : Promise.resolve();
    this.#tail = start.then(() => this.#resolveHead());
    return this.#tail;
  }

  /** Lets nothing change any more that was asked for until now. */
  cancelAll(): void {
    this.#queue[0]?.giveUp?.();
    for (const transition of this.#queue) transition.cancel = true;
  }

  async #resolveHead(): Promise<TransitionResult> {
    const [transition] = this.#queue;
    log('Resolving', transition);
    try {
      const result = await this.#run(transition);
      this.#queue.shift();
      log('Done with', transition);
      this.transitioned.dispatch(result);
      return result;
    } catch (error) {
      // Whoever waits behind the failed transition gets its error too.
      this.#queue = [];
      Logger.error('Error when executing transition: %o', error);
      this.transitioned.dispatch(NO_CHANGE);
      throw error;
    }
  }

  async #run(transition: Transition): Promise<TransitionResult> {
    try {
      if (!transition.cancel) return await this.execute(transition);
      log('Cancelled', transition);
    } catch (error) {
      if (!transition.cancel) throw error;
      // The wish that took its place is still to be carried out.
      Logger.error('Error when executing a cancelled transition: %o', error);
    }
    return NO_CHANGE;
  }
}

/** Asks one after another until one refuses, or nobody wants to know any more. */
async function askAll(guards: (Guard | undefined)[], transition: Transition): Promise<boolean> {
  for (const guard of guards) {
    if (typeof guard === 'function' && !(await guard())) return false;
    if (transition.cancel) return false;
  }
  return true;
}

/** The questions to ask before a router and those below it leave their states, the deepest first. */
function collectExitGuards(router: Router): (Guard | undefined)[] {
  const state = router.currentState.peek();
  return state ? [...router._childRouters.flatMap(collectExitGuards), state.getExitGuard()] : [];
}

/** Whether the states that the changes leave may be left. A guard may be asking the user, so its answer is waited for. */
export async function canExit(changes: StateChange[], transition: Transition): Promise<boolean> {
  if (transition.cancel) return false;
  Logger.info('Start _canExit.');
  // Changes come root first, so the first one's router has all others below it.
  return askAll(changes.length > 0 ? collectExitGuards(changes[0].router) : [], transition);
}

/** Whether the states that the changes lead to may be entered. */
export async function canEnter(changes: StateChange[], transition: Transition): Promise<boolean> {
  if (transition.cancel) return false;
  Logger.info('Start _canEnter.');
  const isGivenUp = new Promise<false>((resolve) => {
    transition.giveUp = () => {
      transition.cancel = true;
      resolve(false);
    };
  });
  const guards = changes.map(({ state }) => state?._canEnter);
  const mayEnter = await Promise.race([askAll(guards, transition), isGivenUp]);
  transition.giveUp = undefined;
  return mayEnter;
}
