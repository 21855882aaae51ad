/** What takes the focus, and what of it Tab reaches. */

const EDITABLE = '[contenteditable]:not([contenteditable="false"])';

/** What the user can act on as it is, without a tab index of its own. */
export const CONTROLS =
  'a[href], button, input:not([type="hidden"]), select, textarea, details > summary:first-of-type, iframe, ' +
  `audio[controls], video[controls], ${EDITABLE}`;

export const FOCUSABLE = `:is(${CONTROLS}, [tabindex]):not(:disabled)`;

export function isVisible(element: Element): boolean {
  return element.checkVisibility({ visibilityProperty: true });
}

/** The tab index by which Tab goes. Browsers don't tell that of an editable region unless the page has set it. */
export function getTabIndex(element: HTMLElement): number {
  return element.matches(EDITABLE) && !element.hasAttribute('tabindex') ? 0 : element.tabIndex;
}
