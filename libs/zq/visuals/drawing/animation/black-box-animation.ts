/*
 * Turns an animation type given as a string into a playable that brings a drawing in, or that
 * replaces one drawing with another. Both getters flatten their objects first and then choose the
 * playable by type. Slides shift the incoming objects as soon as the playable is created, while
 * fades and zooms set their start states only when it is initialized.
 */
import { Point } from '../geometry/point';
import type { Rectangle } from '../geometry/rectangle';
import type { Displayable } from '../scene/displayable';
import type { LumoContext } from '../scene/rendering-context';
import { BaseAnimation } from './base-animation';
import { AnimFadeIn, AnimMoveBy, AnimScaleFadeIn } from './canned-animations';
import { CombinedAnimMoveBy, LumoCombinedAnimFade, LumoCombinedAnimScaleFade } from './combined-animations';
import type { Playable } from './playable';

/** Displayables as one, as a list, or as lists in a list. */
export type NestedDisplayables = Displayable | readonly NestedDisplayables[];

const ALPHA_FADE = 'alphaFade';
const ZOOM = 'zoom';
const SLIDE_TO_LEFT = 'slideToLeft';
const SLIDE_TO_RIGHT = 'slideToRight';

const MIN_SCALE = 0.5;

/**
 * Flattens any depth by calling itself on each nested list; a single object becomes a list of one.
 */
function toList(objects: NestedDisplayables): Displayable[] {
  return Array.isArray(objects) ? objects.flatMap(toList) : [objects as Displayable];
}

/**
 * Adds to the translation that is there, so a second call shifts the objects further.
 */
function _offsetObjects(objects: NestedDisplayables, offsetX: number, offsetY: number): void {
  for (const object of toList(objects)) {
    object.setTranslate(object.getTranslateX() + offsetX, object.getTranslateY() + offsetY);
  }
}

/** How far a slide goes across; nothing for what is no slide. */
function getSlide(type: string, { w }: Rectangle): Point | null {
  if (type === SLIDE_TO_RIGHT) return new Point(w, 0);
  return type === SLIDE_TO_LEFT ? new Point(-w, 0) : null;
}

/** Animates whole drawings in the ways that components offer by name. */
export const BlackBoxAnimationHandler = {
  ALPHA_FADE,
  SLIDE_TO_LEFT,
  SLIDE_TO_RIGHT,
  ZOOM,

  isSupported(type: string): boolean {
    return [ALPHA_FADE, SLIDE_TO_LEFT, SLIDE_TO_RIGHT, ZOOM].includes(type);
  },

  /** Lets a drawing appear. Nothing for another type. */
  getInAnimation(
    context: LumoContext,
    type: string,
    objects: NestedDisplayables,
    bounds: Rectangle,
    duration?: number,
  ): Playable | null {
    const list = toList(objects);
    if (type === ALPHA_FADE) return new AnimFadeIn(context, list, duration);
    if (type === ZOOM) {
      return new AnimScaleFadeIn(context, list, bounds, BaseAnimation.DIR_C, MIN_SCALE, duration);
    }
    const slide = getSlide(type, bounds);
    if (!slide) return null;
    // Must come before the playable is initialized, which takes the end as current place plus
    // slide. With a width of 400 to the right, an object at 10 is put at -390 and ends at 10
    // again.
    _offsetObjects(list, -slide.x, 0);
    return new AnimMoveBy(context, list, slide, duration);
  },

  /** Lets one drawing take the place of another. Nothing for another type. */
  getCombinedAnimation(
    context: LumoContext,
    type: string,
    outObjects: NestedDisplayables,
    inObjects: NestedDisplayables,
    bounds: Rectangle,
    duration?: number,
  ): Playable | null {
    const [outList, inList] = [toList(outObjects), toList(inObjects)];
    if (type === ALPHA_FADE) return new LumoCombinedAnimFade(context, outList, inList, duration);
    if (type === ZOOM) {
      const { DIR_C } = BaseAnimation;
      // The outgoing objects stay visible and unchanged beneath; only the incoming ones grow,
      // after a delay.
      return new LumoCombinedAnimScaleFade(
        context,
        outList,
        inList,
        bounds,
        DIR_C,
        DIR_C,
        MIN_SCALE,
        duration,
      );
    }
    const slide = getSlide(type, bounds);
    if (!slide) return null;
    // Only the incoming objects are shifted. The outgoing ones start where they are, and the same
    // slide carries them out.
    _offsetObjects(inList, -slide.x, 0);
    return new CombinedAnimMoveBy(context, outList, inList, slide, slide, duration);
  },

  _offsetObjects,
};
