import { forgetWay } from './way';

const UPDATED = 'QV_UPDATED';

/** An object, so that tests can replace what would end them. */
export const appPage = {
  /** Loads the page anew for whoever signs in next: nothing of this user or server reaches them. */
  reload(): void {
    forgetWay();
    location.reload();
  },

  /** Loads the newest version of the app, in which the user goes on at the same place after signing in. */
  update(): void {
    sessionStorage.setItem(UPDATED, 'true');
    location.reload();
  },
};

/** Whether the page was loaded anew for a new version. Says so once. */
export function takeUpdate(): boolean {
  const isUpdated = sessionStorage.getItem(UPDATED) !== null;
  sessionStorage.removeItem(UPDATED);
  return isUpdated;
}
