/**
 * Components act when a key is released, and the focus may move between press and release: the Enter that opens a
 * list must not choose its first row as well.
 */

interface Press {
  origin: EventTarget | null;
  event: KeyboardEvent;
}

/** The keys that are held, by their places on the keyboard. */
const presses = new Map<string, Press>();
const pressesOfReleases = new WeakMap<object, Press>();

const getPlace = ({ code, key }: KeyboardEvent) => code || key;

addEventListener(
  'keydown',
  (event) => {
    // A key that is held repeats wherever the focus is now.
    if (!event.repeat) presses.set(getPlace(event), { origin: event.target, event });
  },
  true,
);
addEventListener(
  'keyup',
  (event) => {
    const place = getPlace(event);
    const press = presses.get(place);
    if (press) pressesOfReleases.set(event, press);
    presses.delete(place);
  },
  true,
);
// Keys that are released elsewhere tell nobody.
addEventListener('blur', () => presses.clear());

/** The press that a key event belongs to: itself, or the one that is released. */
export function getPress<T extends object>(event: T): T | KeyboardEvent {
  return pressesOfReleases.get(event)?.event ?? event;
}

/** Whether the key that is released went down inside the element, or nobody knows where. */
export function isPressedInside(element: Element, release: KeyboardEvent): boolean {
  const origin = pressesOfReleases.get(release)?.origin;
  return !(origin instanceof Node) || element.contains(origin);
}

/** Whether somebody has acted on the key already when it went down, as a field that closes its list by Escape. */
export function isPressUsed(release: KeyboardEvent): boolean {
  return pressesOfReleases.get(release)?.event.defaultPrevented ?? false;
}
