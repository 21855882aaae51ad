import { Animator, CustomAnimation, type Displayable } from 'zqs/zqlumo-toolkit';

/** A shape whose geometry can be read and set as one list of numbers. */
export interface AnimatedShape extends Displayable {
  getAnimParams(): readonly number[];
  setAnimParams(params: readonly number[]): void;
}

/** Moves a shape from one state to another. It stands in the first one at once. */
export function animateParams(
  shape: AnimatedShape,
  duration: number,
  start: readonly number[],
  end: readonly number[],
): CustomAnimation {
  const animation = new CustomAnimation(shape.getCtx(), shape, duration);
  addParams(animation, shape, end);
  shape.setAnimParams(start);
  return animation;
}

/** Lets an animation also take the shape to a state. */
export function addParams(animation: CustomAnimation, shape: AnimatedShape, end: readonly number[]): void {
  const { getAnimParams, setAnimParams } = shape;
  animation.getAnimator().addProp(Animator.TYPE_NUMBER_ARRAY, shape, getAnimParams, setAnimParams, end);
}

/** Lets an animation also bring in a shape, which can't be seen until then. */
export function addFadeIn<A extends CustomAnimation>(animation: A, shape: Displayable): A {
  shape.setAlpha(0);
  return addAlpha(animation, shape, 1);
}

export function addAlpha<A extends CustomAnimation>(animation: A, shape: Displayable, end: number): A {
  animation.getAnimator().addProp(Animator.TYPE_NUMBER, shape, shape.getAlpha, shape.setAlpha, end);
  return animation;
}

/** Takes a shape to a state while it fades out. */
export function animateRemoval(
  shape: AnimatedShape,
  duration: number,
  end: readonly number[],
): CustomAnimation {
  const animation = new CustomAnimation(shape.getCtx(), shape, duration);
  addParams(animation, shape, end);
  return addAlpha(animation, shape, 0);
}
