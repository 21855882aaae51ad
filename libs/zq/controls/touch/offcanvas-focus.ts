import { DomUtils } from 'zqs/zqdomutils';
import { FocusUtils } from 'zqs/zqfocusutils';
import $ from 'zqs/zqjquery';
import { getFocusableElementsInNode } from 'zqs/zqkeyboardfocus-utils';
import { focusInside } from 'zqs/zqpopupcore';

/**
 * Moves the focus into a drawer that opens: to what asks for it, to the first thing that takes it, or to the drawer.
 * @returns gives the focus back, unless the user has taken it elsewhere
 */
export function moveFocusInto(drawer: HTMLElement): () => void {
  const opener = document.activeElement as HTMLElement | null;
  const [first = drawer] = getFocusableElementsInNode(drawer);
  const target = drawer.querySelector<HTMLElement>('[autofocus]') ?? first;
  const tabIndex = target === drawer ? drawer.getAttribute('tabindex') : null;
  // A press on its text leads the focus to the drawer, or else to what is around that.
  if (target === drawer || !drawer.hasAttribute('tabindex')) drawer.tabIndex = -1;
  if (target === drawer) DomUtils.makeFocusable({ element: $(drawer), applyHighlight: true });
  // The drawer is still outside, and its wrapper must not scroll there.
  focusInside(drawer, [target, first], { preventScroll: true });
  return () => {
    if (FocusUtils.containsFocus(drawer)) opener?.focus({ preventScroll: true });
    DomUtils.makeFocusable({ element: $(drawer), remove: true });
    if (tabIndex === null) drawer.removeAttribute('tabindex');
    else drawer.setAttribute('tabindex', tabIndex);
  };
}
