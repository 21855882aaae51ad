import { FOCUSABLE, getTabIndex, isVisible } from './tab-stops';
import { getFocusableElementsInNode } from './zqkeyboardfocus-utils';

/** Whether the focus is on the tab stop. The radio buttons of one name are a single stop. */
function isActiveTabStop(tabStop: HTMLElement | undefined): boolean {
  const { activeElement } = document;
  if (!tabStop || tabStop === activeElement) return Boolean(tabStop);
  const [radio, activeRadio] = [tabStop, activeElement] as HTMLInputElement[];
  return radio.type === 'radio' && activeRadio?.type === 'radio' && radio.name === activeRadio.name;
}

function isRadio(element: HTMLElement | undefined): boolean {
  return Boolean(element?.classList.contains('zq-radio'));
}

function isChosenRadio(element: HTMLElement): boolean {
  return isRadio(element) && element.classList.contains('zq-selected');
}

/** Finds the tab stops at the two ends of a container, where dialogs and popups wrap Tab around. */
export const FocusUtils = {
  isFirstActiveElement(container: Element): boolean {
    return isActiveTabStop(getFocusableElementsInNode(container)[0]);
  },

  isLastActiveElement(container: Element): boolean {
    return isActiveTabStop(getFocusableElementsInNode(container).at(-1));
  },

  /** The container itself when Tab reaches it, else the first stop inside it; of a radio set the chosen one. */
  getFirstTabStop(container: HTMLElement): HTMLElement | null {
    if (FocusUtils.isFocusable(container) && getTabIndex(container) >= 0) return container;
    const tabStops = getFocusableElementsInNode(container);
    const [first] = tabStops;
    return (isRadio(first) && tabStops.find(isChosenRadio)) || first || null;
  },

  /** The last stop inside the container; of a radio set the chosen one. */
  getLastTabStop(container: HTMLElement): HTMLElement | null {
    const tabStops = getFocusableElementsInNode(container).reverse();
    const [last] = tabStops;
    return (isRadio(last) && tabStops.find(isChosenRadio)) || last || null;
  },

  isFocusable(element: Element): boolean {
    return element.matches(FOCUSABLE) && isVisible(element);
  },

  containsFocus(element: Element | null | undefined): boolean {
    return Boolean(element?.contains(document.activeElement));
  },

  focusElement(element: HTMLElement): void {
    element.focus();
  },

  /** Focuses the first tab stop and gives it; gives nothing when there is none. */
  focusFirstTabStop(container: HTMLElement): HTMLElement | undefined {
    const tabStop = FocusUtils.getFirstTabStop(container) ?? undefined;
    tabStop?.focus();
    return tabStop;
  },
};
