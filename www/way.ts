/**
 * The way that the user has come by, as the history of the page keeps it. Entries may lie over the screen of the one
 * before as a menu or a warning does: going back closes that, and nothing else.
 */

/** What the history keeps with each address of the app. */
interface Entry {
  /** How many entries of the app lie before this one. */
  place: number;
  /** The addresses of the latest of them. */
  way: string[];
  /** How many of them belong to the same screen, as those under a menu do. */
  under: number;
  isCover?: boolean;
  /** The addresses that lay before this one when the page was loaded anew. */
  lostWay?: string[];
}

/** As many addresses as one might go back at once. */
const LONGEST_WAY = 5;

/** Closes what lies over the screen, the uppermost last. */
const covers: (() => void)[] = [];

let present = readEntry();

function readEntry(): Entry {
  return { place: 0, way: [], under: 0, ...history.state };
}

/** How many entries lie before the present one. Browsers keep only the latest, so it may be fewer than its place. */
function countEntriesBefore(): number {
  // Web views without the first only tell how many there are with those ahead.
  return window.navigation?.currentEntry?.index ?? history.length - 1;
}

/** The addresses that lie before the present entry. */
export function getWay(): string[] {
  const { way } = present;
  return way.slice(Math.max(0, way.length - countEntriesBefore()));
}

/** Joined links begin with two slashes, after which browsers read the name of a host. */
export const getPath = () => location.pathname.replace(/^\/+/, '/');

function rewrite(entry: Entry, address: string): void {
  present = entry;
  history.replaceState(entry, '', getPath() + address);
}

function push(address: string, entry?: Partial<Entry>): void {
  const way = [...present.way, location.search].slice(-LONGEST_WAY);
  present = { place: present.place + 1, way, under: 0, ...entry };
  history.pushState(present, '', getPath() + address);
}

/** @param replace leaves no way back to the present address */
export function writeAddress(address: string, replace: boolean): void {
  if (replace) rewrite({ ...present, isCover: false }, address);
  else if (present.isCover) rewrite({ ...present, isCover: false, under: 0 }, address);
  else push(address);
  addEntry();
}

/** Goes back to the screen before, also from below a cover. */
export function goBack(): void {
  history.go(-1 - present.under);
}

/**
 * Lets Back close what has just opened over the screen.
 * @returns what to call when it has closed
 */
export function coverScreen(close: () => void): () => void {
  covers.push(close);
  addEntry();
  return () => {
    if (covers.includes(close)) covers.splice(covers.indexOf(close), 1);
  };
}

/**
 * Covers share one entry, also over a screen that has come below them. It stays when they close another way, until the
 * next address takes its place.
 */
function addEntry(): void {
  if (covers.length === 0 || present.isCover) return;
  push(location.search, { isCover: true, under: present.under + 1 });
}

/** Leaves nothing of this user to the next, for whom the page is about to be loaded anew. */
export function forgetWay(): void {
  rewrite({ place: present.place, way: [], under: 0 }, '');
}

/** Lets a page that was loaded anew begin at the app's first entry: no screen lies before its sign-in. */
function beginAnew(): void {
  const [{ search }, lostWay] = [location, present.way];
  const takeFirst = (event?: Event) => {
    event?.stopImmediatePropagation();
    rewrite({ place: 0, way: [], under: 0, lostWay }, search);
  };
  const steps = Math.min(present.place, countEntriesBefore());
  if (steps === 0) {
    // A step of none would load the page again.
    takeFirst();
    return;
  }
  addEventListener('popstate', takeFirst, { capture: true, once: true });
  history.go(-steps);
}

/**
 * Lays the way once more that the user had come by when the page was loaded anew.
 * @param lead gives the address to which another one leads by now
 */
export function restoreWay(lead: (address: string) => string): void {
  const way = [...(present.lostWay ?? []), location.search].map(lead);
  const [first, ...others] = way.filter((address, i) => address !== way[i - 1]);
  rewrite({ ...present, lostWay: undefined }, first);
  for (const address of others) push(address);
}

if (present.place > 0) beginAnew();

// Before all others, who would take it for a way to another screen.
addEventListener(
  'popstate',
  (event) => {
    const left = present;
    present = readEntry();
    const steps = left.place - present.place;
    if (steps < 1 || steps > left.under) {
      addEntry();
      return;
    }
    event.stopImmediatePropagation();
    const close = left.isCover ? covers.pop() : undefined;
    if (!close) {
      history.go(steps - left.under - 1);
      return;
    }
    close();
    addEntry();
  },
  { capture: true },
);
