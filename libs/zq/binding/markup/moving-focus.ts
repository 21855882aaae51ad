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
}

/** Some browsers take the focus from what moves. The page never gets it, since that would lay out a half-filled list. */
export function giveBackFocus(element: HTMLElement): void {
  const { activeElement, body } = document;
  const isLost = activeElement === body && element !== body && document.contains(element);
  if (isLost) element.focus({ preventScroll: true });
}

/** How much of an element the user sees, from 0 to 1. */
export function getShareInSight(element: Element): number {
  const { x, y, width, height } = element.getBoundingClientRect();
  const parts = [0.05, 0.5, 0.95];
  const isSeen = (part: number) =>
    document.elementsFromPoint(x + width / 2, y + part * height).includes(element);
  return parts.filter(isSeen).length / parts.length;
}
