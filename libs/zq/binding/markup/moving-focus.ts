/** Moves nodes in which somebody may be working, so that the focus and what is being typed stay. */
import { DomUtils } from 'zqs/zqdomutils';
import { isPressed } from 'zqs/zqmousepress';

/** Past the operation of a toolkit element, which would take the nodes for new content of its slots. */
export function moveNodes(nodes: readonly Node[], parent: Node | null, next: Node | null): void {
  const isInPage = parent instanceof Element && parent.isConnected;
  for (const node of nodes) {
    if (isInPage && node.isConnected) Element.prototype.moveBefore.call(parent, node, next);
    else Node.prototype.insertBefore.call(parent, node, next);
  }
  const { activeElement } = document;
  const isAway = activeElement && !isFocusInSight;
  if (isAway && nodes.some((node) => node.contains(activeElement))) keepPlace(activeElement);
}

/** As it was when something scrolled last. Asking while a list changes would lay out a half-filled one. */
let isFocusInSight = true;

function lookForFocus({ target }: Event): void {
  const { activeElement, documentElement } = document;
  const box = target instanceof Element ? target : documentElement;
  // Fields also scroll what is typed in them.
  if (!activeElement || box === activeElement || !box.contains(activeElement)) return;
  const { top, bottom } = activeElement.getBoundingClientRect();
  const boxTop = box === documentElement ? 0 : box.getBoundingClientRect().top;
  // Browsers may leave out the fraction of a pixel when they scroll to it.
  isFocusInSight = top > boxTop - 1 && bottom < boxTop + box.clientHeight + 1;
}

document.addEventListener('scroll', lookForFocus, { capture: true, passive: true });

/** Where the focus is, or was before it went nowhere, as it does while a field that people leave hands on their entry. */
let lastFocused: Element | undefined;

document.addEventListener(
  'focusin',
  ({ target }) => {
    isFocusInSight = true;
    lastFocused = target as Element;
  },
  true,
);

/** Whether people work or press in one of the nodes, or in what was opened from there. */
export function isInHand(nodes: readonly Node[]): boolean {
  const holdsHand = (node: Element) =>
    isPressed(node) || (lastFocused && DomUtils.isLogicalAncestorOrSelf(node, lastFocused));
  return nodes.some((node) => node instanceof Element && holdsHand(node));
}

/**
 * Browsers scroll to a focus that has moved when they lay out the page next. That is right for who presses "Move up" again
 * and again, but not for who has left the focus far behind. To what is hidden then they don't scroll. A field would lose
 * its caret by that, so only its content is hidden, and it is so high that it reaches into sight from anywhere.
 */
function keepPlace(focused: Element): void {
  const isField = focused.matches('input, textarea, [contenteditable]');
  const look = isField ? { contentVisibility: 'hidden', scale: '1 1e5' } : { visibility: 'hidden' };
  const animation = focused.animate([look, look], 1000);
  queueMicrotask(() => {
    focused.getBoundingClientRect();
    animation.cancel();
  });
}
