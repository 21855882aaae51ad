/**
 * The way that the user has come by, as the history of the page keeps it. Entries with the address of the one before
 * lie over its screen as a menu or a warning does: going back closes that, and nothing else.
 */

/** As many addresses as one might go back at once. */
const LONGEST_WAY = 5;

/** Closes what lies over the screen, the uppermost last. */
const covers: (() => void)[] = [];

/** The address of the present entry when it is one for a cover. */
let covered = isCover() ? location.href : undefined;

function isCover(): boolean {
  return history.state?.isCover === true;
}

/** The addresses that lie before the present entry. */
export function getWay(): string[] {
  return history.state?.way ?? [];
}

function push(state: object, address = location.search): void {
  history.pushState({ ...state, way: [...getWay(), location.search].slice(-LONGEST_WAY) }, '', address);
}

/** @param replace leaves no way back to the present address */
export function writeAddress(address: string, replace: boolean): void {
  if (replace || covered) history.replaceState({ ...history.state, isCover: false }, '', address);
  else push({}, address);
  covered = undefined;
}

/** Goes back to the screen before, also from below a cover. */
export function goBack(): void {
  history.go(covered ? -2 : -1);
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

/** Covers share one entry. It stays when they close another way, until the next address takes its place. */
function addEntry(): void {
  if (covered) return;
  push({ isCover: true });
  covered = location.href;
}

// Before all others, who would take it for a way to another screen.
addEventListener(
  'popstate',
  (event) => {
    const left = covered;
    covered = isCover() ? location.href : undefined;
    if (!left || covered || left !== location.href) return;
    event.stopImmediatePropagation();
    const close = covers.pop();
    if (!close) {
      history.back();
      return;
    }
    close();
    if (covers.length > 0) addEntry();
  },
  { capture: true },
);
