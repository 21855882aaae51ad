/**
 * Lets keyboards and screen readers go on at the heading of a screen when what had the focus has gone. A screen that
 * has put the focus somewhere itself keeps it there.
 */
export function focusScreen(): void {
  const heading = document.querySelector<HTMLElement>('#page-container > :not([hidden]) h1');
  const { activeElement, body } = document;
  // Safari lets the focus into the menu that has been closed, until that has slid out.
  const isGone = activeElement === body || activeElement?.closest('dialog:not([open])');
  if (!heading || !isGone) return;
  heading.tabIndex = -1;
  heading.focus();
}
