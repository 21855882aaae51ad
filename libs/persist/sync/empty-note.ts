/**
 * Notes for all pages on whether something waits in the log, so that none has to open its database to find that out. They
 * stand beside the stores, whatever their kind: they can be read at once. Where applications have cleared them, nobody
 * knows.
 */
const EMPTY_KEY = 'persist/empty-sync-log';
const FILLED_KEY = 'persist/filled-sync-log';

/** Where the browser keeps nothing for the page, nobody knows. */
function attempt<T>(work: (storage: Storage) => T): T | undefined {
  try {
    return work(localStorage);
  } catch {
    return undefined;
  }
}

const isNoted = (key: string): boolean => attempt((storage) => storage.getItem(key)) != null;

export const isNotedEmpty = (): boolean => isNoted(EMPTY_KEY);
export const isNotedFilled = (): boolean => isNoted(FILLED_KEY);

export function noteEmpty(isEmpty: boolean): void {
  attempt((storage) => {
    storage.removeItem(isEmpty ? FILLED_KEY : EMPTY_KEY);
    storage.setItem(isEmpty ? EMPTY_KEY : FILLED_KEY, '');
  });
}
