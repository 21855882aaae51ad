/*
 * Checks how IntlNumberConverter reads typed text: which spellings it accepts, when it refuses
 * rather than guesses, and what its errors contain. Lenient reading is the default; lenientParse
 * "none" asks for strict reading, and several tests compare the two. Failures reach the caller as
 * a ConverterError whose cause holds an error code and parameters, which getFailure unpacks. The
 * last tests cover invalid options and the keyboard hint.
 */
import { expect, it } from 'vitest';
import { IntlNumberConverter, type NumberConverterOptions } from 'zqs/zqconverter-number';
import { ConverterError } from 'zqs/zqvalidation-error';
import { switchLocale } from '../../test/page';

const DOLLAR: NumberConverterOptions = { style: 'currency', currency: 'USD' };
const EURO: NumberConverterOptions = { style: 'currency', currency: 'EUR' };
const PERCENT: NumberConverterOptions = { style: 'percent' };

// Reading is generous with digits of other scripts, kinds of dash and spaces. A dash counts as a
// minus next to the number or currency, but not after a word: "Halle - 5" is 5. Brackets around
// the number negate it, those in "5 (net)" don't. The dash of "5,-" or "5:-" stands for absent
// cents. With a percent style a bare 37 is 0.37, and units multiply: "5 megabytes" is 5 × 1024².
it.each<[string, NumberConverterOptions, string, number]>([
  ['en', {}, '  12  ', 12],
  ['en', {}, '1,234.5', 1234.5],
  ['en', {}, '+.5', 0.5],
  ['en', {}, '1.5e-3', 0.0015],
  ['en', {}, '-Infinity', Number.NEGATIVE_INFINITY],
  ['en', {}, 'about 12.5 kg', 12.5],
  ['en', {}, '１２．５', 12.5],
  ['ar', {}, '١٢٣', 123],
  ['ar', {}, '١٬٢٣٤٫٥', 1234.5],
  ['en', {}, '–5', -5],
  ['de', {}, '\u20115', -5],
  ['en', {}, '—5 °C', -5],
  ['sv', {}, '-1 234,5', -1234.5],
  ['fr', {}, '1\u00a0234,5', 1234.5],
  ['de-CH', {}, "1'234.5", 1234.5],
  ['en', DOLLAR, '5', 5],
  ['en', DOLLAR, '$.50', 0.5],
  ['en', DOLLAR, '-$ 5', -5],
  ['en', DOLLAR, '5 dollars-', -5],
  ['de', EURO, '€ - 5', -5],
  ['de', EURO, 'Halle - 5', 5],
  ['de', EURO, '(1.250,00)', -1250],
  ['de', EURO, '(5) €', -5],
  ['de', { ...EURO, currency: 'CHF' }, '(CHF 5.00)', -5],
  ['en', PERCENT, '(5%)', -0.05],
  ['en', {}, '5 (net)', 5],
  ['de', { pattern: "#,##0 'k€'" }, '5 k', 5],
  ['nb', { ...DOLLAR, currency: 'NOK' }, 'kr 5,-', 5],
  ['de-CH', { ...DOLLAR, currency: 'CHF' }, '12.–', 12],
  ['sv', { ...DOLLAR, currency: 'SEK' }, '5:-', 5],
  ['en', { ...DOLLAR, currency: 'INR' }, 'Rs.500', 500],
  ['en', PERCENT, '37', 0.37],
  ['en', { ...PERCENT, roundDuringParse: true }, '37%', 0.37],
  ['en', { ...PERCENT, roundDuringParse: true }, '37.4%', 0.37],
  ['en', { style: 'unit', unit: 'byte' }, '1.5 mb', 1.5 * 1024 ** 2],
  ['en', { style: 'unit', unit: 'byte' }, '5 megabytes', 5 * 1024 ** 2],
])('reads in %s with %o "%s" as %d', async (locale, options, text, value) => {
  await switchLocale(locale);
  expect(new IntlNumberConverter(options).parse(text)).toBe(value);
});

// A left-out fourth entry means that strict reading gives the same. In German the point groups
// thousands, so 1.500 is 1500, but 1.5 and 12.34 can't be groups and pass leniently as fractions.
// A date, a list or a fraction sign gives no number at all. For de-CH a comma before three digits
// could mean either, so "1,234" is refused while "1,5" is read.
it.each<[string, string, number | null, (number | null)?]>([
  ['de', '1.5', 1.5, null],
  ['de', '12.34', 12.34, null],
  ['de', '-0.125', -0.125, null],
  ['de', '.5', 0.5, null],
  ['de', '1.500', 1500],
  ['de', '1,234.5', 1234.5, null],
  ['de', '1.234,50 kg', 1234.5, null],
  ['de', '1 234,5 kg', 1234.5, null],
  ['de', '12.05.2024', null],
  ['en', '1,5', 1.5, null],
  ['en', '1,2,3', null],
  ['en', '1.234.567,8', 1234567.8, null],
  ['en', '5, 10', null],
  ['en', '1..5', null],
  ['en', '12 / 24', null],
  ['en', '1½', null],
  ['en', '5 m² in 2 halls', 5, null],
  ['en-IN', '12,34,567', 1234567],
  ['de-CH', '1,5', 1.5, null],
  ['de-CH', '1,234', null],
  ['de-CH', "1'5", null],
  ['sv', '1 234.5', 1234.5],
  ['sv', '12 50', null],
])('reads in %s "%s" as %s, and strictly as %s', async (locale, text, value, strict = value) => {
  await switchLocale(locale);
  const read = (lenientParse: 'full' | 'none') => {
    // Turns a refusal into null, so that both modes fit into one comparison.
    try {
      return new IntlNumberConverter({ lenientParse }).parse(text);
    } catch {
      return null;
    }
  };
  expect([read('full'), read('none')]).toEqual([value, strict]);
});

// These texts are easily misread. Padding 123 to five digits gives 00.123 with German grouping,
// which must not become a fraction, and the pattern #,#### forms groups of four: 12,3456.
it.each<[string, NumberConverterOptions, number]>([
  ['de-AT', { ...DOLLAR, maximumFractionDigits: 0 }, 12345],
  ['de', { minimumIntegerDigits: 5 }, 123],
  ['en', { pattern: '#,####' }, 123456],
])('reads back in %s with %o what it writes for %d', async (locale, options, value) => {
  await switchLocale(locale);
  const converter = new IntlNumberConverter({ ...options, lenientParse: 'none' });
  expect(converter.parse(converter.format(value))).toBe(value);
});

// Words for thousands or millions must lead to an error, since dropping them would turn 5 million
// into 5. Units that merely look alike are ignored. Case counts: in English "5 k" is refused, but
// "5 K" and "5m" are read as 5. The bar separates the texts of one row.
it.each<[string, NumberConverterOptions, string, string]>([
  ['de', EURO, '1,5 Mio. € | 5 Tsd. | 2 Millionen | 5 TEUR', '5 Stück'],
  ['en', {}, '5k | 5 k | 1.5M | $2bn | 3 thousand', '5 kg | 5 K | 5m | 5M² | 5 km/h'],
  ['da', {}, '5 mio. kr.', '5 t'],
  ['pt-PT', EURO, '5 mil | 5 M€', '5 mm'],
  ['sv', { ...EURO, currency: 'SEK' }, '5 mn kr', '5 MN'],
  ['ja', {}, '5万円', '5円'],
])(
  'takes in %s with %o none of "%s" for a small number, but all of "%s"',
  async (locale, options, large, small) => {
    await switchLocale(locale);
    const converter = new IntlNumberConverter(options);
    for (const text of large.split(' | ')) {
      // The text is passed as the message, so a failure names the one of the row that caused it.
      expect(() => converter.parse(text), text).toThrow(ConverterError);
    }
    for (const text of small.split(' | ')) expect(converter.parse(text), text).toBe(5);
  },
);

it('reads nothing from an empty text', () => {
  const converter = new IntlNumberConverter();
  // Absent and empty texts mean no value and give null. Blanks are different: they fail, as a case
  // below shows.
  expect([null, undefined, ''].map((text) => converter.parse(text))).toEqual([null, null, null]);
});

/** What the engine threw, which the converter keeps as the cause of its error. */
function getFailure(convert: () => unknown): { errorCode?: string; parameterMap: object } {
  try {
    convert();
  } catch (error) {
    expect(error).toBeInstanceOf(ConverterError);
    // The ConverterError wraps the engine's error, and the code and parameters sit there rather
    // than on the wrapper.
    return ((error as Error).cause as { errorInfo: ReturnType<typeof getFailure> }).errorInfo;
  }
  // Stands outside the try block, where its own error would be caught and taken for the failure.
  return expect.fail('It did not fail.');
}

// The parameters are compared in part, so an empty object asks for no particular entry. The value
// is reported without surrounding blanks, and the format as the pattern in force. Compact formats
// fail even on "1", as they can't be read at all.
it.each<[object, string, string | undefined, object]>([
  [{}, 'abc', 'decimalFormatMismatch', { value: 'abc', format: '#,##0.###' }],
  [{}, '   ', 'decimalFormatMismatch', { value: '' }],
  [{ lenientParse: 'none' }, '12 kg', 'decimalFormatMismatch', {}],
  [DOLLAR, 'abc', 'currencyFormatMismatch', { format: '¤#,##0.00' }],
  [PERCENT, 'abc', 'percentFormatMismatch', { format: '#,##0%' }],
  [{ style: 'perMill' }, 'abc', undefined, { format: '#,##0‰' }],
  [{ decimalFormat: 'short' }, '1', 'unsupportedParseFormat', { shortFormats: 'decimalFormat' }],
  [{ ...DOLLAR, currencyFormat: 'long' }, '1', 'unsupportedParseFormat', { shortFormats: 'currencyFormat' }],
])('explains with %o why "%s" is no number', (options, text, errorCode, parameters) => {
  const failure = getFailure(() => new IntlNumberConverter(options).parse(text));
  expect(failure).toMatchObject({ parameterMap: parameters });
  // Compared on its own because the per mille case expects that there is no code.
  expect(failure.errorCode).toBe(errorCode);
});

it.each([
  [{ style: 'currency' }, 'optionTypesMismatch', { requiredPropertyName: 'currency' }],
  [{ style: 'unit' }, 'optionTypesMismatch', { requiredPropertyName: 'unit' }],
  [{ style: 'unit', unit: 'stone' }, 'optionOutOfRange', { propertyName: 'unit', propertyValue: 'stone' }],
  [{ roundingMode: 'half_up' }, 'optionOutOfRange', { propertyName: 'roundingMode' }],
  [{ maximumFractionDigits: 101 }, 'numberOptionOutOfRange', { value: 101, minValue: 0, maxValue: 100 }],
  [{ pattern: '#;#;#' }, 'optionValueInvalid', { propertyValue: '#;#;#', propertyValueHint: '#,##0.###' }],
])('refuses the options %o', (options, errorCode, parameters) => {
  // Bad options don't show here but at the first use, and they block format and parse alike.
  const converter = new IntlNumberConverter(options as NumberConverterOptions);
  expect(getFailure(() => converter.format(1))).toMatchObject({ errorCode, parameterMap: parameters });
  expect(getFailure(() => converter.parse('1'))).toMatchObject({ errorCode });
});

// A number field suits plain digits with a point. Grouping, a decimal comma, a unit or any other
// literal text calls for a text field. The German pattern 000 has no decimals, so its comma can't
// occur and "number" is right.
it.each<[string, NumberConverterOptions, 'number' | 'text']>([
  ['en', { useGrouping: false }, 'number'],
  ['en', {}, 'text'],
  ['de', { useGrouping: false }, 'text'],
  ['en', { decimalFormat: 'short', useGrouping: false }, 'text'],
  ['en', { style: 'unit', unit: 'byte', useGrouping: false }, 'text'],
  ['en', { style: 'perMill', useGrouping: false }, 'text'],
  ['en', { pattern: '0.00' }, 'number'],
  ['de', { pattern: '000' }, 'number'],
  ['en', { pattern: '0 kg' }, 'text'],
])('asks in %s with %o for the keyboard of a %s field', async (locale, options, hint) => {
  await switchLocale(locale);
  expect(new IntlNumberConverter(options).resolvedOptions().virtualKeyboardHint).toBe(hint);
});
