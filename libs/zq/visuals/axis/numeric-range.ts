import { clamp } from 'zqs/zqcore-base';

/** Steps that people count in, between 1 and 10. */
const USUAL_STEPS = [1, 2, 5, 10];
/** What else is readable when the number of steps is given. */
const ALL_STEPS = [1, 1.5, 2, 2.5, 3, 4, 5, 6, 8, 10];

/** By how much of a step sums of fractions may miss a whole one. */
const TOLERANCE = 1e-9;

/** How many times longer than its values an axis may get to have its labels where another one has them. */
const MOST_EXCESS = 10;

export type Ends = [low: number, high: number];

/** What an axis must begin and end with; null where it is free. */
export interface FixedEnds {
  min: number | null;
  max: number | null;
}

/** The steps of another axis that this one must take over. */
export interface GivenSteps {
  /** The last step may be cut. */
  count: number;
  /** Where the first one begins, in steps from the start of the axis. */
  offset: number;
}

/** Takes off what sums of fractions are wrong by, which is far less than a step. */
export function clean(value: number, step: number): number {
  const decimals = clamp(9 - Math.floor(Math.log10(step)), 0, 100);
  // What was a little less than 0 would be written as "-0".
  return Number(value.toFixed(decimals)) + 0;
}

/** The steps from a least one upwards. */
function* walkSteps(least: number, steps: readonly number[]): Generator<number, never> {
  for (let power = Math.floor(Math.log10(least)); ; power++) {
    for (const step of steps) {
      const value = Number(`${step}e${power}`);
      if (value >= least * (1 - TOLERANCE)) yield value;
    }
  }
}

/** The least step that people count in which isn't below some value. */
export function getUsualStep(least: number): number {
  return walkSteps(least, USUAL_STEPS).next().value;
}

/** The whole steps between two numbers, of which there are no more than a few. */
export function listSteps([low, high]: Ends, maxCount: number): number[] {
  const step = getUsualStep((high - low) / maxCount);
  const [first, last] = [Math.ceil(low / step - TOLERANCE), Math.floor(high / step + TOLERANCE)];
  return Array.from({ length: last - first + 1 }, (_, i) => clean((first + i) * step, step));
}

/** Lets the free ends fall on whole steps. */
export function fitSteps([low, high]: Ends, fixed: FixedEnds, step: number): Ends {
  return [
    fixed.min ?? clean(Math.floor(low / step + TOLERANCE) * step, step),
    fixed.max ?? clean(Math.ceil(high / step - TOLERANCE) * step, step),
  ];
}

/** Takes over the steps of another axis, in the least size at which they hold all values. */
export function fitGivenSteps([low, high]: Ends, fixed: FixedEnds, { count, offset }: GivenSteps): Ends {
  const { min: fixedMin, max: fixedMax } = fixed;
  if (fixedMin !== null && fixedMax !== null) return [fixedMin, fixedMax];
  const least = (high - low) / count;
  const steps = walkSteps(least, ALL_STEPS);
  for (;;) {
    const step = steps.next().value;
    // A single step can't reach over both sides of 0. Odd labels are better than values that lie flat, or none.
    if (step > MOST_EXCESS * least) return [fixedMin ?? low, fixedMax ?? high];
    const freeMin = (Math.floor(low / step + offset + TOLERANCE) - offset) * step;
    const min = fixedMin ?? (fixedMax === null ? freeMin : fixedMax - count * step);
    const max = min + count * step;
    const margin = step * TOLERANCE;
    if (min <= low + margin && max >= high - margin) return [clean(min, step), clean(max, step)];
  }
}
