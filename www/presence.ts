import ko from 'knockout';

/** Whether somebody may be looking, and the server can be asked. */
export function isPresent(): boolean {
  return !document.hidden && navigator.onLine;
}

/** Tells that this is so again, and for how many milliseconds the app was out of sight. */
export const cameBack = new ko.subscribable<number>();

/** The user may have left before this was loaded. */
let hiddenSince = document.hidden ? Date.now() : undefined;

function follow(): void {
  if (document.hidden) hiddenSince ??= Date.now();
  if (!isPresent()) return;
  const absence = Date.now() - (hiddenSince ?? Date.now());
  hiddenSince = undefined;
  cameBack.notifySubscribers(absence);
}

document.addEventListener('visibilitychange', follow);
addEventListener('online', follow);
