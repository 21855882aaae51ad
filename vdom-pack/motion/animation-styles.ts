/** The styles and configurations of animations, and what the browser makes of them. */
import type { CSSProperties } from 'preact';

type Length = number | string;

/** Styles, where the parts of a transform may stand alone. Bare numbers are pixels, degrees or factors. */
export interface AnimationStyles extends Omit<CSSProperties, 'translate' | 'rotate' | 'scale'> {
  translateX?: Length;
  translateY?: Length;
  translateZ?: Length;
  rotateX?: Length;
  rotateY?: Length;
  rotateZ?: Length;
  scaleX?: Length;
  scaleY?: Length;
  scaleZ?: Length;
  skewX?: Length;
  skewY?: Length;
}

/** What a change of state looks like. */
export interface AnimationConfig {
  /** Where the element starts; without it, as it looks at that moment. */
  from?: AnimationStyles;
  /** What the element moves towards. */
  to: AnimationStyles;
  /** What stays on the element afterwards, beside `to`. */
  end?: AnimationStyles;
  /** The theme's by default. */
  easing?: string;
}

export type AnimationStates = Readonly<
  Record<string, Partial<AnimationConfig> | ((element: HTMLElement) => Partial<AnimationConfig>)>
>;

/** The units of bare numbers, in the order in which the parts make up a transform. */
const TRANSFORM_UNITS = {
  translateX: 'px',
  translateY: 'px',
  translateZ: 'px',
  rotateX: 'deg',
  rotateY: 'deg',
  rotateZ: 'deg',
  scaleX: '',
  scaleY: '',
  scaleZ: '',
  skewX: 'deg',
  skewY: 'deg',
} satisfies Partial<Record<keyof AnimationStyles, string>>;

export function convertUseAnimationCssPropertiesToRegularCSS(styles?: AnimationStyles): CSSProperties {
  const regular = { ...styles } as Record<string, Length | undefined>;
  const transforms = [styles?.transform];
  for (const [name, unit] of Object.entries(TRANSFORM_UNITS)) {
    const value = regular[name];
    delete regular[name];
    if (value !== null && value !== undefined) {
      transforms.push(`${name}(${value}${typeof value === 'number' ? unit : ''})`);
    }
  }
  const transform = transforms.filter(Boolean).join(' ');
  return transform ? { ...regular, transform } : regular;
}

export function convertUseAnimationCssPropertiesToWAAPIKeyframe(styles?: AnimationStyles): Keyframe {
  // In a keyframe this name stands for its place in time.
  const { offset: cssOffset, ...keyframe } = convertUseAnimationCssPropertiesToRegularCSS(styles);
  return (cssOffset ? { ...keyframe, cssOffset } : keyframe) as Keyframe;
}

/** What the change from one state to another looks like, if it is to be seen. */
export function getConfig(
  animationStates: AnimationStates,
  element: HTMLElement,
  state: string,
  previousState?: string,
): AnimationConfig | undefined {
  const entry = animationStates[`${previousState} => ${state}`] ?? animationStates[state];
  const config = typeof entry === 'function' ? entry(element) : entry;
  return config && Object.keys(config).length > 0 ? { to: {}, ...config } : undefined;
}

/** Writes what stays after an animation onto the element. */
export function setEndStyle(element: HTMLElement, isToTaken: boolean, config: AnimationConfig): void {
  const styles = isToTaken ? convertUseAnimationCssPropertiesToRegularCSS(config.to) : {};
  Object.assign(element.style, styles, convertUseAnimationCssPropertiesToRegularCSS(config.end));
}
