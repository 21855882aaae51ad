/**
 * Exact arithmetic on decimal numbers written as text, digit by digit, for values beyond the precision of a
 * number. Results have no needless zeros: 0.50 is the whole part "0" and the fraction "5".
 */
import type { RoundingMode } from './number-options';

export interface DecimalDigits {
  /** The digits before the decimal point. */
  whole: string;
  /** The digits after it, possibly none. */
  decimal: string;
}

export interface DecimalString extends DecimalDigits {
  negative: boolean;
}

// A longer exponent would write out millions of zeros.
const DECIMAL_NUMBER = /^([+-]?)(?=\.?\d)(\d*)\.?(\d*)(?:e([+-]?\d{1,4}))?$/i;

/** Whether the last kept digit grows, given how the cut-off digits compare with one half of its unit. */
const GROWS: Record<RoundingMode, (half: number, isOdd: boolean, negative: boolean) => boolean> = {
  UP: () => true,
  DOWN: () => false,
  CEILING: (_half, _isOdd, negative) => !negative,
  FLOOR: (_half, _isOdd, negative) => negative,
  HALF_UP: (half) => half >= 0,
  HALF_DOWN: (half) => half > 0,
  HALF_EVEN: (half, isOdd) => half > 0 || (half === 0 && isOdd),
};

function normalize(whole: string, decimal: string): DecimalDigits {
  return { whole: whole.replace(/^0+(?=\d)/, '') || '0', decimal: decimal.replace(/0+$/, '') };
}

export function parse(text: string): DecimalString {
  const match = DECIMAL_NUMBER.exec(text);
  if (!match) throw new Error('Not a valid number');
  const [, sign, whole, decimal, exponent = '0'] = match;
  return { negative: sign === '-', ...multiplyCoefficient({ whole, decimal }, Number(exponent)) };
}

/** The value times a power of ten. */
export function multiplyCoefficient({ whole, decimal }: DecimalDigits, exponent: number): DecimalDigits {
  const digits = whole.padStart(-exponent, '0') + decimal.padEnd(exponent, '0');
  const point = Math.max(whole.length, -exponent) + exponent;
  return normalize(digits.slice(0, point), digits.slice(point));
}

/** @param shown how many fraction digits remain */
export function round(
  { whole, decimal, negative }: DecimalString,
  shown: number,
  mode: RoundingMode,
): DecimalDigits {
  if (decimal.length <= shown) return { whole, decimal };
  const kept = (whole || '0') + decimal.slice(0, shown);
  const cutOff = decimal.slice(shown);
  if (/^0*$/.test(cutOff)) return normalize(whole, decimal.slice(0, shown));
  if (!Object.hasOwn(GROWS, mode)) throw new Error(`Invalid rounding mode ${mode}`);

  const half = '5'.padEnd(cutOff.length, '0');
  const comparison = Number(cutOff > half) - Number(cutOff < half);
  const grows = GROWS[mode](comparison, Number(kept.at(-1)) % 2 === 1, negative);
  const digits = String(BigInt(kept) + (grows ? 1n : 0n)).padStart(kept.length, '0');
  const point = digits.length - shown;
  return normalize(digits.slice(0, point), digits.slice(point));
}

export function isDecimalNumber(text: string): boolean {
  return DECIMAL_NUMBER.test(text);
}

export function toText({ negative, whole, decimal }: DecimalString): string {
  return `${negative ? '-' : ''}${whole}${decimal && `.${decimal}`}`;
}

export function roundNumber(value: number, shown: number, mode: RoundingMode): number {
  const digits = parse(String(value));
  return Number(toText({ ...digits, ...round(digits, shown, mode) }));
}

/** The value times a power of ten, exact in its decimal digits: 0.07 times 100 is 7, not 7.000000000000001. */
export function shiftNumber(value: number, exponent: number): number {
  if (exponent === 0 || !Number.isFinite(value)) return value;
  const [coefficient, power = 0] = String(value).split('e');
  return Number(`${coefficient}e${Number(power) + exponent}`);
}
