import { Rectangle } from '../geometry/rectangle';
import type { Displayable } from './displayable';
import type { LumoContext } from './rendering-context';

/** The box that an element's drawing fills inside its own transform. Without area for what isn't on the page. */
export function getSvgDimensions(element: Element): Rectangle {
  try {
    const { x, y, width, height } = (element as SVGGraphicsElement).getBBox();
    return new Rectangle(x, y, width, height);
  } catch {
    // Some browsers refuse to measure what they don't show.
    return new Rectangle();
  }
}

/** The box with a margin on each side. */
export function addMargin({ x, y, w, h }: Rectangle, margin: number): Rectangle {
  return new Rectangle(x - margin, y - margin, w + 2 * margin, h + 2 * margin);
}

/** Measures a displayable that may be in no drawing yet. Puts it back to where it was. */
export function getDimensionsForced(context: LumoContext, displayable: Displayable): Rectangle {
  const parent = displayable.getParent();
  const index = parent?.getChildIndex(displayable);
  const stage = context.getStage();
  stage.addChild(displayable);
  const dimensions = displayable.getDimensions();
  stage.removeChild(displayable);
  if (parent) parent.addChildAt(displayable, index as number);
  return dimensions;
}

export const DisplayableUtils = {
  /** What a group around an element must carry in its place, since SVG would apply it inside the transform. */
  ATTRS_TRANSFERABLE_TO_OUTER: ['clip-path', 'mask', 'filter'],

  getDimensionsForced,
  getDimForced: getDimensionsForced,
  getSvgDimensions,
};
