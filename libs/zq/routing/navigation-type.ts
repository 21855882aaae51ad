/** How a router moved: on to a state, or back to the one before. */
export const NAVIGATION = { FORWARD: 'forward', BACK: 'back' } as const;

export type NavigationType = (typeof NAVIGATION)[keyof typeof NAVIGATION];

/** Tells how a router moves, from the ids on the way to its current state, and brings these up to date. */
export function noteMove(way: string[], id: string): NavigationType {
  if (way.at(-2) === id) {
    way.pop();
    return NAVIGATION.BACK;
  }
  way.push(id);
  return NAVIGATION.FORWARD;
}
