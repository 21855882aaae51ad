/**
 * Numbers brought to the scale in which they are shown: hundredths for percentages, thousands for compact forms,
 * powers of 1024 for digital units.
 */

import { getNumberFormat } from '../dates/platform-formatters';
import { type DecimalDigits, type DecimalString, multiplyCoefficient, round } from './decimal-strings';
import { getNativeRoundingMode } from './native-number-options';
import type { NumberConverterOptions } from './number-options';

/** Gives how many fraction digits to show of those that there are. */
type CountShownDigits = (available: number) => number;

function shiftAndRound(
  digits: DecimalString,
  exponent: number,
  countShown: CountShownDigits,
  { roundingMode = 'HALF_UP' }: NumberConverterOptions,
): DecimalDigits {
  const shifted = multiplyCoefficient(digits, exponent);
  const shown = countShown(shifted.decimal.length);
  return round({ ...shifted, negative: digits.negative }, shown, roundingMode);
}

function reachesNextScale(roundedWhole: string, scaleIndex: number, thresholds: readonly number[]): boolean {
  return roundedWhole === '1000' && scaleIndex > 0 && scaleIndex < thresholds.length;
}

export function scalePercent(
  digits: DecimalString,
  options: NumberConverterOptions,
  countShown: CountShownDigits,
): DecimalDigits {
  return shiftAndRound(digits, 2, countShown, options);
}

/**
 * Scales to the highest power of a thousand that the number reaches, or that it reaches once rounded: 999,999
 * without fraction digits is 1 million, not 1000 thousand.
 * @param thresholds the powers of a thousand for which there are words, ascending from 1000
 * @param unscaleWhole gives the whole part multiplied back to its full size
 * @returns with the scale's index, 0 standing for no scale
 */
export function _scale(
  digits: DecimalString,
  countShown: CountShownDigits,
  thresholds: readonly number[],
  options: NumberConverterOptions,
  unscaleWhole = false,
): { scaled: DecimalDigits; scaleIndex: number } {
  const whole = BigInt(digits.whole);
  let scaleIndex = thresholds.filter((threshold) => whole >= BigInt(threshold)).length;
  let scaled = shiftAndRound(digits, -3 * scaleIndex, countShown, options);
  if (reachesNextScale(scaled.whole, scaleIndex, thresholds)) {
    scaleIndex++;
    scaled = shiftAndRound(digits, -3 * scaleIndex, countShown, options);
  }
  if (unscaleWhole) scaled.whole = multiplyCoefficient({ ...scaled, decimal: '' }, 3 * scaleIndex).whole;
  return { scaled, scaleIndex };
}

/**
 * As `_scale`, for a number.
 * @returns the scaled number as it is, not rounded
 */
export function _scaleNumber(
  value: number,
  thresholds: readonly number[],
  options: NumberConverterOptions,
): { scaled: number; scaleIndex: number } {
  const { minimumFractionDigits, maximumFractionDigits } = options;
  const rounder = getNumberFormat('en-US', {
    minimumFractionDigits,
    maximumFractionDigits,
    useGrouping: false,
    roundingMode: getNativeRoundingMode(options),
  });
  const scaleBy = (index: number) => value / 1000 ** index;

  let scaleIndex = thresholds.filter((threshold) => Math.abs(value) >= threshold).length;
  const rounded = Math.abs(Number(rounder.format(scaleBy(scaleIndex))));
  if (reachesNextScale(String(rounded), scaleIndex, thresholds)) scaleIndex++;
  return { scaled: scaleBy(scaleIndex), scaleIndex };
}
