/**
 * Components act when a key is released, and the focus may move between press and release: the Enter that opens a
 * list must not choose its first row as well.
 */

/** Where the keys went down that are held, by the key's place on the keyboard. */
const origins = new Map<string, EventTarget | null>();
const originsOfReleases = new WeakMap<Event, EventTarget | null>();

const getPlace = ({ code, key }: KeyboardEvent) => code || key;

addEventListener(
  'keydown',
  (event) => {
    // A key that is held repeats wherever the focus is now.
    if (!event.repeat) origins.set(getPlace(event), event.target);
  },
  true,
);
addEventListener(
  'keyup',
  (event) => {
    const place = getPlace(event);
    if (origins.has(place)) originsOfReleases.set(event, origins.get(place)!);
    origins.delete(place);
  },
  true,
);
// Keys that are released elsewhere tell nobody.
addEventListener('blur', () => origins.clear());

/** Whether the key that is released went down inside the element, or nobody knows where. */
export function isPressedInside(element: Element, release: KeyboardEvent): boolean {
  const origin = originsOfReleases.get(release);
  return !(origin instanceof Node) || element.contains(origin);
}
