/** Changes the pace of an animation: takes how far it has come, from 0 to 1, and gives how far that looks. */
export type EasingFunction = (progress: number) => number;

type Curve = (progress: number) => number;

/** How far the back curves go the other way first. */
const OVERSHOOT = 1.70158;
const PERIOD = 0.45;

/** The curve run backwards: slow where it was fast. */
function reverse(curve: Curve): Curve {
  return (progress) => 1 - curve(1 - progress);
}

/** The curve up to the middle, and from there backwards. */
function mirror(curve: Curve): Curve {
  const second = reverse(curve);
  return (progress) => (progress < 0.5 ? curve(progress * 2) / 2 : (second(progress * 2 - 1) + 1) / 2);
}

const quadraticIn: Curve = (progress) => progress ** 2;
const cubicIn: Curve = (progress) => progress ** 3;
const backIn: Curve = (progress) => progress ** 2 * ((OVERSHOOT + 1) * progress - OVERSHOOT);

/**
 * @param amplitude how far it swings; at least 1
 * @param period how long a swing takes, as a part of the whole
 */
function elasticIn(progress: number, amplitude?: number, period?: number): number {
  if (progress <= 0 || progress >= 1) return progress;
  const swing = period || PERIOD;
  const isWide = amplitude !== undefined && amplitude >= 1;
  const height = isWide ? amplitude : 1;
  const shift = isWide ? (swing / (2 * Math.PI)) * Math.asin(1 / amplitude) : swing / 4;
  const time = progress - 1;
  return -(height * 2 ** (10 * time) * Math.sin(((time - shift) * 2 * Math.PI) / swing));
}

function elasticOut(progress: number, amplitude?: number, period?: number): number {
  return 1 - elasticIn(1 - progress, amplitude, period);
}

export const Easing = {
  linear: (progress: number): number => progress,
  quadraticIn,
  quadraticOut: reverse(quadraticIn),
  quadraticInOut: mirror(quadraticIn),
  cubicIn,
  cubicOut: reverse(cubicIn),
  cubicInOut: mirror(cubicIn),
  backIn,
  backOut: reverse(backIn),
  elasticIn,
  elasticOut,
};
