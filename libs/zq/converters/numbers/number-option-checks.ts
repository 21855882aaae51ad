/*
 * Checks number options before the engine works with them, and settles how many digits to write.
 * NumberFormat runs checkOptions ahead of creating or reusing its settings, naming the operation,
 * since parsing allows less than formatting. The digit counts are left to resolveDigits, which
 * needs the pattern as well. Errors made here carry a code and parameters for the user's message.
 */
import { withErrorInfo } from '../engine-error';
import { KesI18nUtils } from '../zqconverterutils-i18n';
import type { NumberConverterOptions, NumberForm, NumberStyle, RoundingMode } from './number-options';
import type { NumberPattern } from './number-pattern';

/** How many digits to write. A compact form chooses by itself where a count is absent. */
export interface DigitOptions {
  minimumIntegerDigits?: number;
  minimumFractionDigits?: number;
  maximumFractionDigits?: number;
}

const STYLES: NumberStyle[] = ['decimal', 'currency', 'percent', 'unit', 'perMill'];
const FORMS: NumberForm[] = ['standard', 'short', 'long'];
const UNITS = ['byte', 'bit'];
const ROUNDING_MODES: RoundingMode[] = [
  'UP',
  'DOWN',
  'FLOOR',
  'CEILING',
  'HALF_UP',
  'HALF_DOWN',
  'HALF_EVEN',
];
const CURRENCY_CODE = /^[a-z]{3}$/i;

const MAXIMUM_INTEGER_DIGITS = 21;
const MAXIMUM_FRACTION_DIGITS = 100;

/** The option that selects the short and long forms of a style. */
function getFormOption(style: NumberStyle | undefined): 'decimalFormat' | 'currencyFormat' | undefined {
  if (style === 'currency') return 'currencyFormat';
  // Percent, per mill and unit have no such option, so a decimalFormat given beside them has no
  // effect on getCompactForm.
  return style === 'decimal' || style === undefined ? 'decimalFormat' : undefined;
}

/** Whether large numbers are shortened, and how. */
export function getCompactForm(options: NumberConverterOptions): 'short' | 'long' | undefined {
  const option = getFormOption(options.style);
  const form = option && options[option];
  return form === 'standard' ? undefined : form;
}

/** The styles "currency" and "unit" each require the option of their own name. */
function createRequirementError(name: 'currency' | 'unit', valid: string, quoted = valid): Error {
  // The message shows the quoted wording, while the error's parameters carry the plain one.
  const message =
    `The property "${name}" is required when the property "style" is "${name}".` +
    ` An accepted value is ${quoted}.`;
  return withErrorInfo(new TypeError(message), 'optionTypesMismatch', {
    propertyName: 'style',
    propertyValue: name,
    requiredPropertyName: name,
    requiredPropertyValueValid: valid,
  });
}

/** Throws for the first option that the engine can't work with. */
export function checkOptions(options: NumberConverterOptions, operation: string): void {
  const getOption = KesI18nUtils.getGetOption(options, `KesNumberConverter.${operation}`);
  const style = getOption('style', 'string', STYLES, 'decimal') as NumberStyle;
  const formOption = getFormOption(style);
  if (formOption) getOption(formOption, 'string', FORMS);
  // The same options can pass for "format" and fail for "parse", so the check must run for each
  // operation, even when settings exist already.
  if (formOption && operation === 'parse' && getCompactForm(options)) {
    const message = `long and short ${formOption} are not supported for parsing`;
    throw withErrorInfo(new Error(message), 'unsupportedParseFormat', { shortFormats: formOption });
  }
  // An absent currency becomes an empty text and fails like "EURO" does. Lower case passes, and so
  // do three letters that name no currency.
  if (style === 'currency' && !CURRENCY_CODE.test(options.currency ?? '')) {
    throw createRequirementError('currency', 'a three-letter ISO 4217 currency code');
  }
  if (style === 'unit') {
    // A missing unit gets the requirement error; a given one goes on to be compared with the list.
    if (!options.unit) throw createRequirementError('unit', 'byte or bit', '"byte" or "bit"');
    getOption('unit', 'string', UNITS);
  }
  getOption('roundingMode', 'string', ROUNDING_MODES);
  getOption('roundDuringParse', 'boolean', [true, false]);
}

function readCount(
  options: NumberConverterOptions,
  propertyName: keyof DigitOptions,
  minValue: number,
  maxValue: number,
): number | undefined {
  const given = options[propertyName];
  // Null counts as absent, as undefined does; zero goes on to the range check.
  if (given == null) return undefined;
  const value = Number(given);
  // NaN fails both comparisons and so ends in the RangeError. The range is tested before rounding
  // down: 2.9 becomes 2, but 100.5 is refused where 100 is the limit.
  if (value >= minValue && value <= maxValue) return Math.floor(value);
  const range = `Enter a value between ${minValue} and ${maxValue} for ${propertyName}`;
  const parameters = { value, minValue, maxValue, propertyName };
  throw withErrorInfo(
    new RangeError(`${value} is out of range.  ${range}`),
    'numberOptionOutOfRange',
    parameters,
  );
}

/** The counts that the options give, completed from the pattern. */
export function resolveDigits(options: NumberConverterOptions, pattern: NumberPattern): DigitOptions {
  const integer = readCount(options, 'minimumIntegerDigits', 1, MAXIMUM_INTEGER_DIGITS);
  const minimum = readCount(options, 'minimumFractionDigits', 0, MAXIMUM_FRACTION_DIGITS);
  // The minimum must be read first, as it is the lower bound here: a minimum of 3 with a maximum
  // of 2 throws.
  const maximum = readCount(options, 'maximumFractionDigits', minimum ?? 0, MAXIMUM_FRACTION_DIGITS);
  if (getCompactForm(options)) {
    return { minimumIntegerDigits: integer, minimumFractionDigits: minimum, maximumFractionDigits: maximum };
  }
  // A given count wins and the pattern's other count gives way, so the minimum can't exceed the
  // maximum. With "0.00", a maximum of 0 lowers the minimum to 0; with "#,##0.###", a minimum of 5
  // raises the maximum to 5.
  return {
    minimumIntegerDigits: integer ?? Math.max(pattern.minimumIntegerDigits, 1),
    minimumFractionDigits: minimum ?? Math.min(pattern.minimumFractionDigits, maximum ?? Infinity),
    maximumFractionDigits: maximum ?? Math.max(pattern.maximumFractionDigits, minimum ?? 0),
  };
}
