import { SLOTTED_INTO } from 'zqs/zqattributes';

type SlottedNode = Node & { [SLOTTED_INTO]?: Element };

/**
 * The composite that has put the node into a slot. What a binding repeats or removes there is not marked itself, but
 * the comment that stands before it is.
 */
export function getSlottedInto(node: SlottedNode): Element | undefined {
  if (node[SLOTTED_INTO]) return node[SLOTTED_INTO];
  let depth = 0;
  let sibling: SlottedNode | null = node.previousSibling;
  for (; sibling; sibling = sibling.previousSibling) {
    const [marker] = (sibling instanceof Comment && /^\s*\/?ko\b/.exec(sibling.data)) || [];
    if (marker) depth = marker.includes('/') ? depth + 1 : Math.max(depth - 1, 0);
    if (depth === 0 && sibling[SLOTTED_INTO]) return sibling[SLOTTED_INTO];
  }
  return undefined;
}
