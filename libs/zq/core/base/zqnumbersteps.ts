import { clamp } from './clamp';

/** A number next to a step counts as on it: fractions aren't exact. */
const TOLERANCE = 1e-9;

/** The digits behind the point of a number. */
export function countDecimals(value: number): number {
  const [digits, exponent = '0'] = String(value).split('e');
  return Math.max(0, (digits.split('.')[1]?.length ?? 0) - Number(exponent));
}

export interface StepRange {
  min?: number | null;
  max?: number | null;
  step: number;
}

/**
 * The next number up (1) or down (-1). Steps count from the least number that is allowed, else from 0, and end at the
 * bounds. No number counts as 0.
 */
export function stepNumber(value: number | null, direction: 1 | -1, { min, max, step }: StepRange): number {
  const base = min ?? 0;
  const steps = ((value ?? 0) - base) / step;
  const nearest = Math.round(steps);
  const isOnStep = Math.abs(steps - nearest) < TOLERANCE;
  const whole = isOnStep ? nearest + direction : direction > 0 ? Math.ceil(steps) : Math.floor(steps);
  return getNumberOfStep(whole, { min, max, step });
}

/** The number on a step that is nearest to any number, halves up. Steps are as in `stepNumber`. */
export function roundToStep(value: number, range: StepRange): number {
  const steps = (value - (range.min ?? 0)) / range.step;
  return getNumberOfStep(Math.floor(steps + 0.5 + TOLERANCE), range);
}

function getNumberOfStep(whole: number, { min, max, step }: StepRange): number {
  const base = min ?? 0;
  const decimals = Math.max(countDecimals(step), countDecimals(base));
  const number = Number((base + whole * step).toFixed(Math.min(decimals, 20)));
  return clamp(number, min ?? Number.NEGATIVE_INFINITY, max ?? Number.POSITIVE_INFINITY);
}
