/** An object, so that tests can replace what would end them. */
export const appPage = {
  /**
   * Loads the page anew, without a screen in its address: nothing of this user or server reaches the next. It stays the
   * page to which the older entries of the history belong, so that going back never loads it once more.
   */
  reload(): void {
    history.replaceState(null, '', location.pathname);
    location.reload();
  },
};
