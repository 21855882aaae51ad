/*
 * Checks number handling on decimal digits kept as text, which stays exact where a double would
 * lose digits. parse splits a text into sign, whole and decimal digits; multiplyCoefficient shifts
 * the point, round shortens the decimals, and _scale and scalePercent combine such steps.
 * BigDecimalStringConverter, tested last, runs from a text to a finished localized text.
 */
import { expect, it } from 'vitest';
import {
  _getNativeOptions,
  _loadData,
  _scale,
  _scaleNumber,
  BigDecimalStringConverter,
  multiplyCoefficient,
  parse,
  round,
  scalePercent,
} from 'zqs/zqconverter-nativenumber';

// Exponents are written out, so 1.5e3 becomes 1500. Trailing zeros of the decimals go, but leading
// ones hold the place value and stay: 0.0500 keeps 05. The whole part is "0" rather than empty.
it.each([
  ['-0.0500', { negative: true, whole: '0', decimal: '05' }],
  ['1.5e3', { negative: false, whole: '1500', decimal: '' }],
  ['.5', { negative: false, whole: '0', decimal: '5' }],
  ['0012E-4', { negative: false, whole: '0', decimal: '0012' }],
])('reads the digits of %s', (text, digits) => {
  expect(parse(text)).toEqual(digits);
});

// The huge exponent is well formed, but writing it out would take about a hundred million digits.
// The comma fails because parse knows no locale.
it.each(['abc', '', '.', '1e99999999', '1,5'])('refuses "%s"', (text) => {
  expect(() => parse(text)).toThrow('Not a valid number');
});

it('multiplies by powers of ten', () => {
  expect(multiplyCoefficient({ whole: '1', decimal: '5' }, 3)).toEqual({ whole: '1500', decimal: '' });
  expect(multiplyCoefficient({ whole: '12', decimal: '' }, -4)).toEqual({ whole: '0', decimal: '0012' });
});

// Ties are decided on the digits: 1.50000000000000000000001 lies above the half and goes to 2 even
// with HALF_DOWN, whereas a double would see exactly 1.5. A carry can run through to a new digit,
// as from 9.96 to 10.
it.each([
  ['1.449', 1, 'HALF_UP', '1.4'],
  ['1.45', 1, 'HALF_UP', '1.5'],
  ['1.45', 1, 'HALF_DOWN', '1.4'],
  ['1.451', 1, 'HALF_DOWN', '1.5'],
  ['1.45', 1, 'HALF_EVEN', '1.4'],
  ['1.55', 1, 'HALF_EVEN', '1.6'],
  ['1.50000000000000000000001', 0, 'HALF_DOWN', '2.'],
  ['1.401', 1, 'UP', '1.5'],
  ['1.49', 1, 'DOWN', '1.4'],
  ['-1.41', 1, 'CEILING', '1.4'],
  ['-1.41', 1, 'FLOOR', '1.5'],
  ['9.96', 1, 'HALF_UP', '10.'],
  ['999999999999999999.5', 0, 'HALF_UP', '1000000000000000000.'],
] as const)('rounds %s to %d fraction digits, %s, as %s', (text, shown, mode, rounded) => {
  const { whole, decimal } = round(parse(text), shown, mode);
  // The sign is left out here, yet it steers the rounding: CEILING takes -1.41 towards zero, FLOOR
  // away from it.
  expect(`${whole}.${decimal}`).toBe(rounded);
});

it('moves up a scale when rounding reaches it', () => {
  const thresholds = [1e3, 1e6, 1e9];
  const scale = (text: string) => {
    // The callback asks for no fraction digits. An index of 0 means no threshold was reached; n
    // stands for the n-th threshold.
    const { scaled, scaleIndex } = _scale(parse(text), () => 0, thresholds, {});
    return [scaled.whole, scaleIndex];
  };
  expect(scale('999.4')).toEqual(['999', 0]);
  expect(scale('1234')).toEqual(['1', 1]);
  expect(scale('999999.7')).toEqual(['1', 2]);
  // Divided by 1e6 this is 999.999999, which rounds to 1000 and so moves on to 1e9 as 1. With
  // twelve nines there is no higher threshold, and 1000 stays.
  expect(scale('999999999')).toEqual(['1', 3]);
  expect(scale('999999999999')).toEqual(['1000', 3]);
  // With the last argument set, the rounded value returns to its full size: 1 million as 1000000.
  expect(_scale(parse('1234567'), () => 0, thresholds, {}, true).scaled.whole).toBe('1000000');
  // Rounding decides the scale, but the number handed back is not rounded itself.
  expect(_scaleNumber(-999999999, thresholds, { maximumFractionDigits: 0 })).toEqual({
    scaled: -0.999999999,
    scaleIndex: 3,
  });
});

it('scales percentages', () => {
  const options = { roundingMode: 'DOWN' } as const;
  // The callback gets the count of fraction digits at hand and allows one: 0.12349 becomes 12.349,
  // then 12.3 with DOWN.
  expect(scalePercent(parse('0.12349'), options, (available) => Math.min(available, 1))).toEqual({
    whole: '12',
    decimal: '3',
  });
});

it.each([
  [{ style: 'currency' }, 'Currency option is required for currency style'],
  [{ style: 'currency', currency: 'EUR', currencyFormat: 'long' }, 'Invalid currencyFormat: long'],
  [{ decimalFormat: 'tiny' }, 'Invalid decimalFormat: tiny'],
  [{ style: 'unit', unit: 'stone' }, 'invalid unit name'],
  [{ style: 'fraction' }, 'Invalid format style'],
])('has no platform options for %o', (options, message) => {
  expect(() => _getNativeOptions(options as object)).toThrow(message);
});

it('finds the symbols of a locale', () => {
  // The digit map is split off so that the plain symbols can be compared as one object. The minus
  // is U+2212, not the hyphen.
  const { localToAsciiNumbers, ...symbols } = _loadData('sv');
  expect(symbols).toEqual({
    decimalSeparator: ',',
    negativeSign: '−',
    positiveSign: '+',
    percentSign: '%',
    exponentSeparator: '×10^',
  });
  expect(localToAsciiNumbers.get('7')).toBe('7');
  expect(_loadData('ar-u-nu-arab').localToAsciiNumbers.get('٧')).toBe('7');
});

// The long values exceed what a double holds exactly, and rounding still carries: …890.999 becomes
// …891.00. Bytes go by 1024, so 1649267441664 is 1.5 × 1024⁴. A separator given as an option
// replaces just that one, hence two kinds of comma in 1,234,5.
it.each([
  [{}, '-12345678901234567890.25', '-12,345,678,901,234,567,890.25'],
  [{ minimumFractionDigits: 3 }, '1.05', '1.050'],
  [{ separators: { decimal: ',' } }, '1234.5', '1,234,5'],
  [{ style: 'percent', maximumFractionDigits: 2 }, '0.123456', '12.35%'],
  [{ style: 'currency', currency: 'EUR' }, '12345678901234567890.999', '€12,345,678,901,234,567,891.00'],
  [{ decimalFormat: 'long', maximumFractionDigits: 0 }, '999999999', '1 billion'],
  [{ style: 'unit', unit: 'byte' }, '1649267441664', '1.5 TB'],
] as const)('shows with %o the text %s as %s', (options, value, text) => {
  expect(new BigDecimalStringConverter(options).format(value)).toBe(text);
});

it('takes texts only', () => {
  const format = (value: unknown) => () => new BigDecimalStringConverter().format(value as string);
  // The type is checked before the text is read, so a number gets an error of its own.
  expect(format(12)).toThrow('the value must be a string');
  expect(format('twelve')).toThrow('Not a valid number');
});
