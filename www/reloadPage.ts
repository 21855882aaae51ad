import { forgetWay } from './way';

/** An object, so that tests can replace what would end them. */
export const appPage = {
  /** Loads the page anew for whoever signs in next: nothing of this user or server reaches them. */
  reload(): void {
    forgetWay();
    location.reload();
  },
};
