import {
  Animator,
  BlackBoxAnimationHandler,
  type Container,
  type Context,
  CSSStyle,
  CustomAnimation,
  ParallelPlayable,
  type Playable,
  Rectangle,
  type Shape,
} from 'zqs/zqlumo-toolkit';
import type { DrawnGauge } from './drawn-gauge';

/** A shape that tells of the value by numbers, and can show those between two values. */
export type AnimatableShape = Shape & {
  getAnimParams(): readonly number[];
  setAnimParams(params: readonly number[]): void;
  /** From which the shape grows when it is first shown. */
  getInitialAnimParams(): readonly number[];
};

/** Lets a shape begin with some numbers and end with its own. @param duration in seconds */
export function animateFrom(
  context: Context,
  shape: AnimatableShape,
  start: readonly number[],
  duration: number,
): Playable {
  const end = shape.getAnimParams();
  shape.setAnimParams(start);
  const animation = new CustomAnimation(context, shape, duration);
  const { TYPE_NUMBER_ARRAY } = Animator;
  animation.getAnimator().addProp(TYPE_NUMBER_ARRAY, shape, shape.getAnimParams, shape.setAnimParams, end);
  return animation;
}

function getBounds(gauge: DrawnGauge): Rectangle {
  return new Rectangle(0, 0, gauge.getWidth(), gauge.getHeight());
}

/** In seconds. */
export function getDuration(gauge: DrawnGauge): number {
  return CSSStyle.getTimeMilliseconds(gauge.getOptions().animationDuration) / 1000;
}

/** Lets the first drawing of a gauge appear. */
export function animateDisplay(
  gauge: DrawnGauge,
  container: Container,
  shapes: readonly AnimatableShape[],
): Playable | null {
  const { animationOnDisplay: type } = gauge.getOptions();
  const [context, duration] = [gauge.getCtx(), getDuration(gauge)];
  if (type !== 'auto') {
    return BlackBoxAnimationHandler.getInAnimation(context, type, container, getBounds(gauge), duration);
  }
  const animations = shapes.map((shape) =>
    animateFrom(context, shape, shape.getInitialAnimParams(), duration),
  );
  return animations.length > 0 ? new ParallelPlayable(context, animations) : null;
}

/** Lets the drawing of a gauge take the place of the one before as a whole; nothing for other animations. */
export function animateExchange(
  gauge: DrawnGauge,
  oldContainer: Container,
  container: Container,
): Playable | null {
  const { animationOnDataChange: type } = gauge.getOptions();
  return BlackBoxAnimationHandler.getCombinedAnimation(
    gauge.getCtx(),
    type,
    oldContainer,
    container,
    getBounds(gauge),
    getDuration(gauge),
  );
}

/** Lets shapes move from what the ones before them showed. */
export function animateChange(
  context: Context,
  oldShapes: readonly AnimatableShape[],
  newShapes: readonly AnimatableShape[],
  duration: number,
): Playable {
  const pairs = oldShapes.slice(0, newShapes.length);
  const animations = pairs.map((old, i) => animateFrom(context, newShapes[i], old.getAnimParams(), duration));
  return new ParallelPlayable(context, animations);
}
