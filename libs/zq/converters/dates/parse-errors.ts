/*
 * Builds the errors for typed text, fields and patterns that can't be read. Each error gets an
 * English message, then goes through withErrorInfo with a code and parameters, and the result is
 * thrown. The range check alone can return; the other exported functions end in a throw, so
 * callers need no fallback after them.
 */
import { withErrorInfo } from '../engine-error';
import type { ParseOptions } from './parse-result';

/** A value with its limits, and how all three are shown. */
export interface FieldRange {
  name: string;
  value: number;
  low: number;
  high: number;
  /**
   * Shown in place of the compared numbers, which may be converted: 12 typed for "h" is checked as
   * 0 against 0 to 11, but reported as 12.
   */
  displayValue: number | string;
  displayLow: number | string;
  displayHigh: number | string;
}

const EXPECTED = ['date', 'time', 'date-time'];

export function _validateRange(range: FieldRange): void {
  const { name, value, low, high, displayValue, displayLow, displayHigh } = range;
  // Both limits are allowed values. An unknown month name arrives as -1, below the low of 0, and
  // so throws.
  if (!(value < low || value > high)) return;
  const error = new RangeError(
    `${displayValue} is out of range.  Enter a value between ${displayLow} and ${displayHigh} for ${name}`,
  );
  throw withErrorInfo(error, 'datetimeOutOfRange', {
    value: displayValue,
    minValue: displayLow,
    maxValue: displayHigh,
    propertyName: name,
  });
}

function findSamplePattern(options: ParseOptions): string {
  const hasDate = options.year || options.month || options.weekday || options.day;
  const hasTime = options.hour || options.minute || options.second;
  if (hasDate) return hasTime ? 'MM/dd/yy hh:mm:ss a' : 'MM/dd/yy';
  return 'hh:mm:ss a';
}

export function _throwInvalidDateFormat(token: string, pattern: string, options: ParseOptions): never {
  const sample = findSamplePattern(options);
  const error = new SyntaxError(
    `Unexpected character(s) ${token} encountered in the pattern "${pattern} An example of a valid pattern is "${sample}".`,
  );
  throw withErrorInfo(error, 'optionValueInvalid', {
    propertyName: 'pattern',
    propertyValue: pattern,
    propertyValueHint: sample,
  });
}

export function _throwWeekdayMismatch(weekday: string, date: string): never {
  const error = new Error(`The weekday ${weekday} does not match the date ${date}`);
  throw withErrorInfo(error, 'dateToWeekdayMismatch', { weekday, date });
}

/** @param style 0 for a date, 1 for a time, 2 for both */
export function _throwDateFormatMismatch(value: string, format: string, style: number): never {
  const expected = EXPECTED[style];
  const error = new Error(`The value "${value}" does not match the expected ${expected} format "${format}"`);
  // The code has no hyphen: style 2 gives "date-time" in the message but "datetimeFormatMismatch"
  // here.
  throw withErrorInfo(error, `${expected.replace('-', '')}FormatMismatch`, { value, format });
}
