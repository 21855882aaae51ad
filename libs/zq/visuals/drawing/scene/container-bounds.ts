import type { Rectangle } from '../geometry/rectangle';
import type { Container } from './container';
import type { Displayable } from './displayable';

/** A displayable that may keep its children out of the boxes around it. */
interface BoundsHook {
  includeChildSubtree?(): boolean;
}

function getChildren(displayable: Displayable): Displayable[] {
  const length = displayable.getNumChildren();
  return Array.from({ length }, (_, i) => (displayable as Container).getChildAt(i) as Displayable);
}

/** The box around all that is inside, made from the boxes of each, where the page can't measure the whole. */
export function uniteDescendantBounds(container: Container): Rectangle | null {
  let bounds: Rectangle | null = null;
  const queue = getChildren(container);
  for (const displayable of queue) {
    const own = displayable.getDimensions(container);
    bounds = bounds ? bounds.getUnion(own) : own;
    if ((displayable as BoundsHook).includeChildSubtree?.() !== false)
      queue.push(...getChildren(displayable));
  }
  return bounds;
}
