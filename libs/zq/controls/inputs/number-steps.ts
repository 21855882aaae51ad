/** The digits behind the point of a number. */
function countDecimals(value: number): number {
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
  // A number next to a step counts as on it: fractions aren't exact.
  const nearest = Math.round(steps);
  const isOnStep = Math.abs(steps - nearest) < 1e-9;
  const whole = isOnStep ? nearest + direction : direction > 0 ? Math.ceil(steps) : Math.floor(steps);
  const decimals = Math.max(countDecimals(step), countDecimals(base));
  const next = Number((base + whole * step).toFixed(Math.min(decimals, 20)));
  return Math.max(min ?? Number.NEGATIVE_INFINITY, Math.min(next, max ?? Number.POSITIVE_INFINITY));
}
