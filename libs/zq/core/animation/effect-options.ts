import { ThemeUtils } from '../page/zqthemeutils';

/** The marker class under which the theme keeps the default options of each effect. */
const DEFAULTS_MARKER = 'zq-animation-effect-default-options';

/** Times are CSS times such as "200ms". What neither the caller nor the theme gives has the effect's own default. */
export interface EffectOptions {
  duration?: string;
  delay?: string;
  /** A CSS timing function. */
  timingFunction?: string;
  /** "all" leaves the end state on the element; otherwise the element gets its earlier inline styles back. */
  persist?: string;
}

export interface FadeOptions extends EffectOptions {
  startOpacity?: number | string;
  endOpacity?: number | string;
}

export interface ZoomOptions extends EffectOptions {
  axis?: 'both' | 'x' | 'y';
  transformOrigin?: string;
}

export interface SlideOptions extends EffectOptions {
  /** Where the element moves to. "start" and "end" follow the reading direction. */
  direction?: 'left' | 'right' | 'top' | 'bottom' | 'start' | 'end';
  /** CSS lengths from the element's place to where it comes from or goes to. They replace the direction. */
  offsetX?: string;
  offsetY?: string;
}

/** The limits are CSS lengths. Without them the element grows from nothing to its size, or shrinks back. */
export interface ResizeOptions extends EffectOptions {
  direction?: 'height' | 'width';
  startMaxHeight?: string;
  endMaxHeight?: string;
  startMaxWidth?: string;
  endMaxWidth?: string;
}

export interface RippleOptions extends EffectOptions {
  /** Pixels, or a percentage of the element's smaller side. */
  diameter?: string;
  /** The centre: pixels, or a percentage of the element's width or height. */
  offsetX?: string;
  offsetY?: string;
  color?: string;
  /** The effect that takes the ripple away; "none" removes it at once. */
  removeEffect?: string;
}

/** Angles are CSS angles such as "180deg". */
export interface FlipOptions extends EffectOptions {
  axis?: 'x' | 'y';
  startAngle?: string;
  endAngle?: string;
  /** "children" turns the element's first two children as the front and the back of one card. */
  faces?: 'children';
}

export interface TransitionOptions extends EffectOptions {
  /** The names of the style properties whose changes are to run smoothly; without them all do. */
  transitionProperties?: string[];
}

/** Gives an effect its options: the caller's over the theme's over the common ones. */
export function mergeOptions<T extends EffectOptions>(effect: string, options: T | undefined): T {
  const themeDefaults = ThemeUtils.parseJSONFromFontFamily<Record<string, T>>(DEFAULTS_MARKER);
  return { duration: '400ms', ...themeDefaults?.[effect], ...options } as T;
}
