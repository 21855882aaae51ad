/** Takes the controls inside an item out of the tab order while its collection manages the focus itself. */
import { AgentUtils } from '../base/agent-utils';
import { getLogicalParent, isAncestor } from '../dom/ancestry';
import { ARIA_READONLY_MOD_ATTR, LOGICAL_PARENT, TABMOD_ATTR } from '../dom/zqattributes';
import { services } from '../page/zqservices';
import { CONTROLS, FOCUSABLE, getTabIndex, isVisible } from './tab-stops';
import { getPressedKey } from './zqpressedkey';

/** Elements keep counting as actionable while they are out of the tab order. */
const _ACTIONABLE_ELEMENTS_QUERY = `:is(${CONTROLS}, [tabindex="0"], [${TABMOD_ATTR}]):not(:disabled)`;
const _ARIA_READONLY = 'aria-readonly';

/** What the user can act on inside an element, whether or not Tab reaches it now. */
export function getActionableElementsInNode(element: Element): HTMLElement[] {
  return [...element.querySelectorAll<HTMLElement>(_ACTIONABLE_ELEMENTS_QUERY)].filter(isVisible);
}

/** What Tab reaches inside an element. */
export function getFocusableElementsInNode(node: Element, skipVisibilityCheck = false): HTMLElement[] {
  // Detached elements have no trustworthy tab index there.
  if (!node.parentNode && AgentUtils.getAgentInfo().browser === AgentUtils.BROWSER.IE) return [];
  return [...node.querySelectorAll<HTMLElement>(FOCUSABLE)].filter(
    (element) => getTabIndex(element) >= 0 && (skipVisibilityCheck || isVisible(element)),
  );
}

/** Takes one element out of the tab order, until `enableAllFocusableElements` of an element around it. */
export function disableElement(element: HTMLElement): void {
  const tabIndex = getTabIndex(element);
  if (tabIndex < 0) return;
  element.setAttribute(TABMOD_ATTR, String(tabIndex));
  element.tabIndex = -1;
}

/**
 * Takes everything inside the element out of the tab order and gives what it changed.
 * @param excludeActiveElement leaves the focused element where it is
 * @param includeReadonly also takes "aria-readonly" away meanwhile
 */
export function disableAllFocusableElements(
  element: Element,
  excludeActiveElement = false,
  includeReadonly = false,
): HTMLElement[] {
  const focusable = getFocusableElementsInNode(element, true);
  if (includeReadonly) {
    for (const target of focusable) moveAttribute(target, _ARIA_READONLY, ARIA_READONLY_MOD_ATTR);
  }
  const changed = focusable.filter((target) => !excludeActiveElement || target !== document.activeElement);
  changed.forEach(disableElement);
  return changed;
}

/** Puts back everything inside the element that was taken out of the tab order, and gives it. */
export function enableAllFocusableElements(element: Element): HTMLElement[] {
  const changed = [...element.querySelectorAll<HTMLElement>(`[${TABMOD_ATTR}]`)];
  for (const target of changed) {
    target.tabIndex = Number(target.getAttribute(TABMOD_ATTR));
    target.removeAttribute(TABMOD_ATTR);
    moveAttribute(target, ARIA_READONLY_MOD_ATTR, _ARIA_READONLY);
  }
  return changed;
}

/**
 * Lets Tab go from a control that a click has given the focus to the others inside the element, and from the last one
 * out. To be called when the key is pressed, since the browser then looks for the next one.
 */
export function letTabThrough(element: Element): void {
  enableAllFocusableElements(element);
  setTimeout(() => disableAllFocusableElements(element));
}

/**
 * Has Tab go straight to what is inside an element that scrolls. Firefox also stops at the element itself. With a tab index
 * of -1 it wouldn't, but then every press beside the items would give the focus to all of them.
 */
export function skipScroller(scroller: HTMLElement): void {
  // A scroller that comes back into the page still has them.
  scroller.addEventListener('focus', goInside);
  scroller.addEventListener('keydown', letTabBack);
}

function goInside({ currentTarget }: FocusEvent): void {
  const scroller = currentTarget as HTMLElement;
  // Custom elements raise the focus of their inner parts again.
  const isHere = scroller === document.activeElement && !scroller.hasAttribute('tabindex');
  if (isHere) getFocusableElementsInNode(scroller)[0]?.focus();
}

function letTabBack(event: KeyboardEvent): void {
  const scroller = event.currentTarget as HTMLElement;
  if (getPressedKey(event) !== 'Tab' || !event.shiftKey || scroller.hasAttribute('tabindex')) return;
  // Until the focus has gone.
  scroller.tabIndex = -1;
  scroller.addEventListener('focusout', () => scroller.removeAttribute('tabindex'), { once: true });
}

function moveAttribute(element: Element, from: string, to: string): void {
  const value = element.getAttribute(from);
  if (value === null) return;
  element.removeAttribute(from);
  element.setAttribute(to, value);
}

/** The open popup that was launched from inside the component, such as the menu of one of its cells. */
export function getLogicalChildPopup(component: Element): Element | null {
  const isInside = (launcher?: Element) => Boolean(launcher && isAncestor(component, launcher));
  for (const layer of services.popups?.findOpenPopups() ?? []) {
    const popup = layer.children().first();
    if (isInside(getLogicalParent(popup)?.[0]) && services.popups?.isOpen(popup)) return popup[0];
  }
  const layers = services.popups?.findOpenVPopups() ?? [];
  const layer = layers.find((host: HTMLElement & { [LOGICAL_PARENT]?: Element }) =>
    isInside(host[LOGICAL_PARENT]),
  );
  return layer?.firstElementChild ?? null;
}
