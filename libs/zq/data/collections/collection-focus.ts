import { TABMOD_ATTR } from 'zqs/zqattributes';

const _FOCUSABLE_ELEMENTS_TAG = ['input', 'select', 'button', 'a', 'textarea', 'object', 'iframe'];
const _CHANGEABLE = ':enabled:not([readonly], [aria-readonly="true"])';

/** Whether a press on the element is meant for something that takes the focus, up to where the condition holds. */
export function isElementOrAncestorFocusable(
  element: Element | null,
  stopCondition?: (element: Element) => boolean,
): boolean {
  for (let current = element; current && !stopCondition?.(current); current = current.parentElement) {
    if (current.hasAttribute(TABMOD_ATTR) || (current as HTMLElement).tabIndex >= 0) return true;
    if (_FOCUSABLE_ELEMENTS_TAG.includes(current.localName)) return true;
    // A press on a label goes to its control, if that can be changed.
    if (current instanceof HTMLLabelElement && current.control?.matches(_CHANGEABLE)) return true;
  }
  return false;
}

function hasAncestor(event: Event, selector: string, root?: Element): boolean {
  const match = (event.target as Element | null)?.closest(selector);
  return Boolean(match && (!root || root.contains(match)));
}

/** Whether the event comes from content that acts for itself, so that the component must leave it alone. */
export function isEventClickthroughDisabled(event: Event, root: Element): boolean {
  return hasAncestor(event, '[data-zq-clickthrough="disabled"], .zq-clickthrough-disabled', root);
}

/** Whether the event comes from the checkbox by which the component selects an item. */
export function isFromDefaultSelector(event: Event): boolean {
  return hasAncestor(event, 'zq-selector');
}
