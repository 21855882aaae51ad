import { FocusUtils } from 'zqs/zqfocusutils';
import $ from 'zqs/zqjquery';
import { getActionableElementsInNode } from 'zqs/zqkeyboardfocus-utils';
import type { ElementOrCollection } from './popup-options';

const DESCRIBED_BY = 'aria-describedby';

/**
 * The element that a popup belongs to: what was given, or else what has the focus. The page itself launches nothing.
 * @param given may be a selector. Of several elements the first outside the popup counts.
 */
export function resolveLauncher(
  given: string | ElementOrCollection | null | undefined,
  popup: HTMLElement,
): HTMLElement | undefined {
  const elements = (typeof given === 'string' ? $(document).find(given) : $(given ?? [])).toArray();
  const launcher =
    elements.find((element) => !popup.contains(element)) ?? elements[0] ?? document.activeElement;
  if (!(launcher instanceof Element) || launcher === document.body) return undefined;
  // Whoever presses an icon means its button. Other parts of a drawing can do the same here as an element.
  const button = launcher instanceof SVGElement ? launcher.closest('a, button') : null;
  return (button ?? launcher) as HTMLElement;
}

/**
 * What takes the focus for a launcher, which may be the element around a native control. In an item of a list Tab may
 * not reach that now.
 */
export function getFocusTarget(launcher: HTMLElement): HTMLElement | null {
  if (FocusUtils.isFocusable(launcher)) return launcher;
  return FocusUtils.getFirstTabStop(launcher) ?? getActionableElementsInNode(launcher)[0] ?? null;
}

/** Has screen readers read the popup with its launcher. */
export function addDescribedBy(launcher: Element, popupId: string): void {
  launcher.setAttribute(DESCRIBED_BY, [...getDescribedBy(launcher), popupId].join(' '));
}

export function removeDescribedBy(launcher: Element, popupId: string): void {
  const ids = getDescribedBy(launcher).filter((id) => id !== popupId);
  if (ids.length > 0) launcher.setAttribute(DESCRIBED_BY, ids.join(' '));
  else launcher.removeAttribute(DESCRIBED_BY);
}

function getDescribedBy(launcher: Element): string[] {
  return launcher.getAttribute(DESCRIBED_BY)?.split(/\s+/).filter(Boolean) ?? [];
}
