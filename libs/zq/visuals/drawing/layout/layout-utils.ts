import type { Rectangle } from '../geometry/rectangle';
import { Agent } from '../page/agent';
import type { Displayable } from '../scene/displayable';
import type { LumoContext } from '../scene/rendering-context';

/** "start" and "end" follow the reading direction. */
type Side = 'top' | 'bottom' | 'left' | 'right' | 'start' | 'end';
type Alignment = 'left' | 'center' | 'right' | 'start' | 'end';

function resolveSide<S extends Side | Alignment>(side: S, context: LumoContext): S | 'left' | 'right' {
  if (side !== 'start' && side !== 'end') return side;
  return (side === 'end') === Agent.isRightToLeft(context) ? 'left' : 'right';
}

/** Puts a part at the middle of one side of a space, and takes what it covers off the space. */
function position(
  space: Rectangle,
  side: Side,
  displayable: Displayable | null | undefined,
  width: number,
  height: number,
  gap: number,
): void {
  if (!displayable) return;
  const usedGap = width * height > 0 ? gap : 0;
  const [centeredX, centeredY] = [space.x + (space.w - width) / 2, space.y + (space.h - height) / 2];
  switch (resolveSide(side, displayable.getCtx())) {
    case 'top':
      displayable.setTranslate(centeredX, space.y);
      space.y += height + usedGap;
      space.h -= height + usedGap;
      break;
    case 'bottom':
      displayable.setTranslate(centeredX, space.y + space.h - height);
      space.h -= height + usedGap;
      break;
    case 'left':
      displayable.setTranslate(space.x, centeredY);
      space.x += width + usedGap;
      space.w -= width + usedGap;
      break;
    case 'right':
      displayable.setTranslate(space.x + space.w - width, centeredY);
      space.w -= width + usedGap;
      break;
  }
}

/** Sets the x of something as wide as `width` within a space. */
function align(
  { x, w }: Rectangle,
  alignment: Alignment,
  displayable: Displayable & { setX(x: number): unknown },
  width: number,
): void {
  switch (resolveSide(alignment, displayable.getCtx())) {
    case 'left':
      displayable.setX(x);
      break;
    case 'center':
      displayable.setX(x + (w - width) / 2);
      break;
    case 'right':
      displayable.setX(x + w - width);
      break;
  }
}

/** The size of a bubble whose area grows with its value; 0 for a value that is not above 0. */
function getBubbleSize(
  value: number,
  minValue: number,
  maxValue: number,
  minSize: number,
  maxSize: number,
): number {
  if (value <= 0) return 0;
  const [minArea, maxArea] = [minSize ** 2, maxSize ** 2];
  if (minValue > 0 && maxValue / minValue <= maxArea / minArea) {
    // The values lie closer together than the sizes may, so the areas differ by the same factor as they do.
    return Math.sqrt((minSize * maxSize * value) / Math.sqrt(minValue * maxValue));
  }
  return Math.sqrt(minArea + ((value - minValue) / (maxValue - minValue)) * (maxArea - minArea));
}

export const LayoutUtils = { align, getBubbleSize, position };
