import ko from 'knockout';

/** Whether somebody may be looking, and the server can be asked. */
export function isPresent(): boolean {
  return !document.hidden && navigator.onLine;
}

/** Tells that this is so again, and for how many milliseconds it was not. */
export const cameBack = new ko.subscribable<number>();

let awaySince: number | undefined;

function follow(): void {
  if (!isPresent()) {
    awaySince ??= Date.now();
    return;
  }
  const absence = Date.now() - (awaySince ?? Date.now());
  awaySince = undefined;
  cameBack.notifySubscribers(absence);
}

document.addEventListener('visibilitychange', follow);
for (const event of ['online', 'offline']) addEventListener(event, follow);
