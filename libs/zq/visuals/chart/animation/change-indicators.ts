import { type Displayable, Playable, SimpleMarker } from 'zqs/zqlumo-toolkit';

/** The side of an indicator, in pixels. */
const SIZE = 8;

/** With more items than this, indicators would hide what they speak of. */
export const MAX_INDICATORS = 60;

/**
 * A mark that tells while an item moves whether its value has grown or shrunk. It lies over the item's neighbours, can't
 * be seen until it has its place, and goes when the animation ends.
 */
export function createIndicator(shape: Displayable, isUp: boolean, animation: Playable): SimpleMarker {
  const type = isUp ? SimpleMarker.TRIANGLE_UP : SimpleMarker.TRIANGLE_DOWN;
  const indicator = new SimpleMarker(shape.getCtx(), type, 0, 0, SIZE, SIZE);
  indicator.setSolidFill('currentColor');
  indicator.setMouseEnabled(false);
  indicator.setAlpha(0);
  shape.getParent()?.addChild(indicator);
  Playable.appendOnEnd(animation, () => {
    indicator.removeFromParent();
    indicator.destroy();
  });
  return indicator;
}
