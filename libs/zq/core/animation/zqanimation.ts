import {
  addTransition,
  fadeIn,
  fadeOut,
  flipIn,
  flipOut,
  slideIn,
  slideOut,
  zoomIn,
  zoomOut,
} from './effects';
import { animateHero } from './hero';
import { collapse, expand } from './resize-effects';
import { ripple } from './ripple';
import { startAnimation } from './start-animation';

export { createAnimationHost } from './animation-host';
export type {
  EffectOptions,
  FadeOptions,
  FlipOptions,
  ResizeOptions,
  RippleOptions,
  SlideOptions,
  TransitionOptions,
  ZoomOptions,
} from './effect-options';
export type { HeroContext, HeroOptions } from './hero';
export type { AnimationDetail, EffectDescription, EffectRecord } from './start-animation';
export {
  addTransition,
  animateHero,
  collapse,
  expand,
  fadeIn,
  fadeOut,
  flipIn,
  flipOut,
  ripple,
  slideIn,
  slideOut,
  startAnimation,
  zoomIn,
  zoomOut,
};

/**
 * The transition effects. Each takes an element and its options, and gives a promise that resolves when the
 * effect is over, also on an element that is hidden or removed meanwhile.
 */
export const AnimationUtils = {
  startAnimation,
  fadeIn,
  fadeOut,
  expand,
  collapse,
  zoomIn,
  zoomOut,
  slideIn,
  slideOut,
  ripple,
  flipIn,
  flipOut,
  addTransition,
  animateHero,
};
