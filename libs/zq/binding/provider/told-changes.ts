/**
 * Lets an element tell a change to the end, also where the new value takes it away. The page's bindings end with the
 * element, but what listens to the change is still to hear of it.
 */

/** What ends the listeners that have to wait, by the type of the event that they wait for. */
type Waiting = Map<string, (() => void)[]>;

/** By the elements that tell a change. */
const tellers = new WeakMap<Node, Waiting>();

function getWaiting(element: Node): Waiting {
  const known = tellers.get(element);
  if (known) return known;
  // The browser's own event may be on its way through the element, or come as the element goes.
  const waiting: Waiting = new Map([['change', []]]);
  tellers.set(element, waiting);
  setTimeout(() => {
    endNow(element);
    tellers.delete(element);
  });
  return waiting;
}

/** @param write takes in what the event tells, before all others hear of it */
export function whileTelling(element: Element, { type }: Event, write: () => void): void {
  const waiting = getWaiting(element);
  const ends: (() => void)[] = [];
  waiting.set(type, ends);
  try {
    write();
  } finally {
    waiting.delete(type);
    if (ends.length > 0) element.addEventListener(type, () => runAll(ends), { once: true });
  }
}

/** Ends a listener, but lets it hear first of a change that its element tells. */
export function endWhenTold(element: Node, type: string, end: () => void): void {
  const ends = tellers.get(element)?.get(type);
  if (ends) ends.push(end);
  else end();
}

/** Ends the listeners that wait, since others take their place. */
export function endNow(element: Node): void {
  for (const ends of tellers.get(element)?.values() ?? []) runAll(ends);
}

function runAll(ends: (() => void)[]): void {
  for (const end of ends.splice(0)) end();
}
