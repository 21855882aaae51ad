/** The focus at the ends of a region, and the way back once the region is gone. */
import type { RefObject } from 'preact';
import { DomUtils } from 'zqs/zqdomutils';
import { FocusUtils } from 'zqs/zqfocusutils';
import { getFocusableElementsInNode } from 'zqs/zqkeyboardfocus-utils';

/** Whether the focus, or the element that is about to get it, is in one of the elements. */
export function hasFocus(elements: readonly Element[], target?: Element | null): boolean {
  const focused = target ?? elements[0]?.ownerDocument.activeElement ?? null;
  return elements.some((element) => element.contains(focused));
}

/** The element itself, which may be a control in a row that Tab doesn't reach now, or else its first control. */
function findTarget(element: HTMLElement): HTMLElement | null {
  return FocusUtils.isFocusable(element) ? element : FocusUtils.getFirstTabStop(element);
}

/** Focuses an element, or else its first control. What has neither leaves the focus to its surroundings. */
export function focusOn(element: HTMLElement, surroundings: HTMLElement): void {
  (findTarget(element) ?? surroundings).focus();
}

/** Focuses the first or the last control in a region, or the region itself where there is none. */
export function focusOnEnd(region: HTMLElement, end: 'first' | 'last'): void {
  const stops = getFocusableElementsInNode(region);
  (stops.at(end === 'first' ? 0 : -1) ?? region).focus();
}

/** What gets the focus back next, from a surface that has just closed. */
let awaited: HTMLElement | undefined;

/**
 * Remembers what has the focus now. That may be gone later, as when a menu closes because an item has opened a dialog:
 * then the element that the menu belongs to stands for it.
 */
export function rememberFocus(): RefObject<HTMLElement> {
  const way = new Set<Element>();
  let element: Element | null | undefined = awaited ?? document.activeElement;
  while (element && element !== document.body && !way.has(element)) {
    way.add(element);
    element = DomUtils.findLauncher(element);
  }
  return {
    get current() {
      const targets = [...way].map((place) => findTarget(place as HTMLElement));
      return targets.find(Boolean) ?? null;
    },
  };
}

/**
 * Gives the focus back to an element, or to its first control, once the render that takes the surface away is over,
 * unless the user has gone on meanwhile.
 */
export function restoreFocusAfterUnmount(place?: HTMLElement | null): void {
  const element = place && findTarget(place);
  if (!element) return;
  const { activeElement } = document;
  awaited = element;
  setTimeout(() => {
    if (awaited === element) awaited = undefined;
    const current = document.activeElement;
    if (!current || current === document.body || current === activeElement) element.focus();
  });
}
