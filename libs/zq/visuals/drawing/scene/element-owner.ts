import type { Displayable } from './displayable';
import type { SvgNode } from './svg-node';

const OWNER = Symbol('displayable');

type OwnedNode = Node & { [OWNER]?: SvgNode };

/** Lets an element of the page lead to the displayable that draws it. */
export function setOwner(element: Element, displayable: SvgNode): void {
  (element as OwnedNode)[OWNER] = displayable;
}

/** The displayable that draws a node or the nearest one around it. */
export function findDisplayable(node?: EventTarget | null): Displayable | null {
  for (let current = node as OwnedNode | null | undefined; current; current = current.parentNode) {
    const owner = current[OWNER];
    if (owner) return owner as Displayable;
  }
  return null;
}
