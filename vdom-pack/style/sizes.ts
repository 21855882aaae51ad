/** A multiple of the theme's spacing, such as "1.5x", or a CSS length such as "50%". A number is in pixels. */
export type Size = string | number;

const UNITS = /(px|%|em|rem|vh|vw)$/;
/** The steps for which themes have a length of their own. */
const SPACING_STEPS = 12;
const SPACING = '--zq-c-PRIVATE-DO-NOT-USE-core-spacing';

export function isNumber(value: unknown): boolean {
  return value?.constructor === Number || value instanceof Number;
}

export function isZero(value: unknown): boolean {
  return value === 0 || value === '0';
}

export function hasUnit(value: unknown): boolean {
  return typeof value === 'string' && UNITS.test(value);
}

/** A bare number as a length in pixels. Whatever else comes stays as it is, and so does zero. */
export function px<T>(value: T): T | string {
  const isNumeral = !Number.isNaN(Number.parseFloat(String(value))) && !Number.isNaN(Number(value));
  return isNumeral && !isZero(value) && !hasUnit(value) ? `${value}px` : value;
}

export function sizeToCSS(size: Size): string {
  const multiple = /^(-?(?:\d+\.?\d*|\.\d+))x$/.exec(String(size))?.[1];
  if (!multiple) return String(px(size));
  const steps = Number(multiple);
  return Number.isInteger(steps) && steps >= 1 && steps <= SPACING_STEPS
    ? `var(${SPACING}-${steps}x)`
    : `calc(${steps} * var(${SPACING}-1x))`;
}
