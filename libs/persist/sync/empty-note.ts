/**
 * A note for all pages that nothing waits in the log, so that none has to open its database to find that out. It stands
 * beside the stores, whatever their kind: it can be read at once.
 */
const KEY = 'persist/empty-sync-log';

/** Where the browser keeps nothing for the page, nobody knows. */
function attempt<T>(work: (storage: Storage) => T): T | undefined {
  try {
    return work(localStorage);
  } catch {
    return undefined;
  }
}

export const isNotedEmpty = (): boolean => attempt((storage) => storage.getItem(KEY)) != null;

export function noteEmpty(isEmpty: boolean): void {
  attempt((storage) => (isEmpty ? storage.setItem(KEY, '') : storage.removeItem(KEY)));
}
