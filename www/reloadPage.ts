/** Loads the page anew, without a screen in its address: nothing of this user or server reaches the next. */
export function reloadPage(): void {
  location.replace(location.pathname);
}
