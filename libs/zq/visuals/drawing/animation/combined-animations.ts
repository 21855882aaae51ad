import type { Rectangle } from '../geometry/rectangle';
import type { Displayable } from '../scene/displayable';
import type { LumoContext } from '../scene/rendering-context';
import type { AnimatedObjects } from './base-animation';
import { AnimFadeIn, AnimFadeOut, AnimMoveBy, AnimScaleFadeIn, type ObjectPoints } from './canned-animations';
import { ParallelPlayable } from './composite-playables';

type Objects = AnimatedObjects<Displayable>;

/** Seconds that objects wait before they grow into the place of others. */
const SCALE_DELAY = 0.3;

/** Lets some objects fade out and others fade in, from the middle of the way. */
export class LumoCombinedAnimFade extends ParallelPlayable {
  constructor(
    context: LumoContext,
    outObjects: Objects,
    inObjects: Objects,
    duration?: number | null,
    delay?: number | null,
  ) {
    const fadeOut = new AnimFadeOut(context, outObjects, duration, delay);
    const inDelay = (delay ?? 0) + fadeOut.getDuration() / 2;
    super(context, fadeOut, new AnimFadeIn(context, inObjects, duration, inDelay));
  }
}

/** Moves some objects out and others in. */
export class CombinedAnimMoveBy extends ParallelPlayable {
  constructor(
    context: LumoContext,
    outObjects: Objects,
    inObjects: Objects,
    outOffsets?: ObjectPoints,
    inOffsets?: ObjectPoints,
    duration?: number | null,
    delay?: number | null,
  ) {
    super(
      context,
      new AnimMoveBy(context, outObjects, outOffsets, duration, delay),
      new AnimMoveBy(context, inObjects, inOffsets, duration, delay),
    );
  }
}

/** Lets objects grow and fade in over others, which stay as they are. */
export class LumoCombinedAnimScaleFade extends ParallelPlayable {
  constructor(
    context: LumoContext,
    _outObjects: Objects,
    inObjects: Objects,
    bounds: Rectangle,
    _outDirection?: string | null,
    inDirection?: string | null,
    minScale?: number | null,
    duration?: number | null,
    delay?: number | null,
  ) {
    const inDelay = (delay ?? 0) + SCALE_DELAY;
    const direction = inDirection ?? undefined;
    super(context, new AnimScaleFadeIn(context, inObjects, bounds, direction, minScale, duration, inDelay));
  }
}
