import type { Router } from './router';
import type { RouterState } from './router-state';

/** A state that a router is to move to, or none. */
export interface StateChange {
  router: Router;
  value: string | undefined;
  /** Found by the value where an address adapter leaves it out. */
  state?: RouterState;
}

/** The changes that leave a router and everything below it without a state, root first. */
function clearStates(router: Router): StateChange[] {
  if (!router.currentState.peek()) return [];
  return [{ router, value: undefined }, ...router._childRouters.flatMap(clearStates)];
}

/**
 * The changes that bring a router and those below it to the named states, root first. An absent or unknown name
 * means the default state. Child routers that serve other states lose theirs.
 * @param findStateId gives the name for a router on the way, `depth` levels below the first
 */
export function findChanges(
  router: Router,
  findStateId: (router: Router, depth: number) => string | undefined,
  depth = 0,
): StateChange[] {
  const state = router.getState(findStateId(router, depth)) ?? router.getState(router._defaultStateId);
  if (!state) return clearStates(router);
  const child = router._findChildRouter(state.id);
  return [
    { router, value: state.id, state },
    ...(child ? findChanges(child, findStateId, depth + 1) : []),
    ...router._childRouters.filter((other) => other !== child).flatMap(clearStates),
  ];
}
