import { TABMOD_ATTR } from 'zqs/zqattributes';
import { FocusUtils } from 'zqs/zqfocusutils';

/** Also those that are disabled, or one would be taken for its neighbour. */
const CONTROLS = `a, button, input, select, textarea, [contenteditable], [tabindex], [${TABMOD_ATTR}]`;

/** The control of new content that stands for one of the old, if it can take the focus. */
export function findSameControl(control: Element | null, old: Element, content: Element): HTMLElement | null {
  const before = [...old.querySelectorAll(CONTROLS)];
  const now = [...content.querySelectorAll<HTMLElement>(CONTROLS)];
  // Among others nobody knows which it is, and Enter might press the wrong one.
  if (!control || before.length !== now.length) return null;
  const same = now[before.indexOf(control)];
  return same && FocusUtils.isFocusable(same) ? same : null;
}
