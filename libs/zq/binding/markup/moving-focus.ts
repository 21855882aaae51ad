/** Moves nodes in which somebody may be working, so that the focus and what is being typed stay. */

/** Whether the browser leaves the focus to what moves. */
export function canMoveFocus(): boolean {
  return 'moveBefore' in Element.prototype;
}

/** Past the operation of a toolkit element, which would take the nodes for new content of its slots. */
export function moveNodes(nodes: readonly Node[], parent: Node | null, next: Node | null): void {
  const isInPage = parent instanceof Element && parent.isConnected;
  for (const node of nodes) {
    if (isInPage && node.isConnected && canMoveFocus()) Element.prototype.moveBefore.call(parent, node, next);
    else Node.prototype.insertBefore.call(parent, node, next);
  }
  const { activeElement } = document;
  if (activeElement && nodes.some((node) => node.contains(activeElement))) keepPlace(activeElement);
}

/**
 * Browsers scroll to a focus that has moved, which the reader may have left far behind. They do so when they lay out the
 * page next, unless the element is so high then that it reaches into sight from anywhere.
 */
function keepPlace(focused: Element): void {
  const { display } = getComputedStyle(focused);
  // Links don't grow while they are part of a line.
  const shape = display === 'inline' ? 'inline-block' : display;
  const growth = focused.animate({ scale: ['1 1e5', '1 1e5'], display: [shape, shape] }, 1000);
  queueMicrotask(() => {
    focused.getBoundingClientRect();
    growth.cancel();
  });
}

/** Some browsers take the focus from what moves. The page never gets it, since that would lay out a half-filled list. */
export function giveBackFocus(element: HTMLElement): void {
  const { activeElement, body } = document;
  const isLost = activeElement === body && element !== body && document.contains(element);
  if (isLost) element.focus({ preventScroll: true });
}
