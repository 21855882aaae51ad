/*
 * Checks the texts that IntlNumberConverter writes. Where the platform has an equal format,
 * Intl.NumberFormat supplies the expected text for a whole range of locales; elsewhere, as for
 * custom patterns, per mille or byte units, the expected texts are fixed. The converter takes its
 * locale from the page, so tests switch it before they format. Some texts are also parsed again,
 * to show that writing and reading fit together.
 */
import { expect, it } from 'vitest';
import { locales } from 'zqs/locale-elements';
import { IntlNumberConverter, type NumberConverterOptions } from 'zqs/zqconverter-number';
import { Logger } from 'zqs/zqlogger';
import { switchLocale } from '../../test/page';

/** Beside locales with data of their own, some whose region writes numbers otherwise than its language. */
const LOCALES = ['en', ...Object.keys(locales), 'de-CH', 'es-MX', 'en-IN', 'ar-u-nu-arab', 'zh-u-nu-hanidec'];

/** The toolkit's options and the platform's for the same text. */
const SAME_TEXT: [NumberConverterOptions, Intl.NumberFormatOptions][] = [
  [{}, {}],
  [{ minimumFractionDigits: 5 }, { minimumFractionDigits: 5 }],
  [
    { useGrouping: false, maximumFractionDigits: 1 },
    { useGrouping: false, maximumFractionDigits: 1 },
  ],
  [{ style: 'percent' }, { style: 'percent' }],
  [
    { style: 'currency', currency: 'EUR' },
    { style: 'currency', currency: 'EUR' },
  ],
  [
    { style: 'currency', currency: 'JPY' },
    { style: 'currency', currency: 'JPY' },
  ],
  [{ decimalFormat: 'short' }, { notation: 'compact' }],
  [{ decimalFormat: 'long' }, { notation: 'compact', compactDisplay: 'long' }],
  [
    { style: 'currency', currency: 'USD', currencyFormat: 'short', maximumFractionDigits: 1 },
    { style: 'currency', currency: 'USD', notation: 'compact', maximumFractionDigits: 1 },
  ],
];

// The first loop compares with the platform, the second needs no platform format: it writes a
// value and reads it back.
it.each(LOCALES)('writes numbers as the platform does in %s, and reads them back', async (locale) => {
  await switchLocale(locale);
  // Other digits than Latin ones only where the locale asks for them.
  const tag = locale.includes('-u-nu-') ? locale : `${locale}-u-nu-latn`;
  for (const [options, platformOptions] of SAME_TEXT) {
    const converter = new IntlNumberConverter(options);
    const platform = new Intl.NumberFormat(tag, platformOptions);
    // 1234.567 needs rounding and grouping, and 1e21 is where JavaScript itself starts to write
    // numbers with an exponent, which must not show in the text.
    for (const value of [0, 0.25, -12, 1234.567, -9876543.21, 1e21]) {
      expect(converter.format(value), JSON.stringify(options)).toBe(platform.format(value));
    }
  }
  // Compact formats are missing here since parse refuses them.
  for (const options of [
    {},
    { style: 'percent' },
    { style: 'perMill' },
    { style: 'currency', currency: 'EUR' },
    { style: 'currency', currency: 'CHF', currencyDisplay: 'code' },
    { style: 'currency', currency: 'USD', currencyDisplay: 'name' },
    { style: 'unit', unit: 'byte' },
    { style: 'unit', unit: 'bit' },
    { pattern: '#,##0.00;(#)' },
  ] as NumberConverterOptions[]) {
    // Strict reading, so the converter must recognise its own signs, units and spaces without the
    // leniency granted to typed text.
    const converter = new IntlNumberConverter({ ...options, lenientParse: 'none' });
    // These values fit each format without rounding, or they could not come back equal: 0.25 is
    // 25% or 250‰, 1536 bytes are 1.5 kB, and the last is -2.5 GB.
    for (const value of [0, 0.25, -12, 1536, -2.5 * 1024 ** 3]) {
      const text = converter.format(value);
      expect(converter.parse(text), `${JSON.stringify(options)} ${text}`).toBe(value);
    }
  }
});

const EURO: NumberConverterOptions = { style: 'currency', currency: 'EUR' };

// Per mille rounds 12.5 up to 13. A quoted percent sign is plain text, so 12 stays 12, while an
// unquoted one multiplies: 0.57 gives 57.0%. The groups of #,##,##0 are three digits and then two.
// 1.005 gives 1.01 although the double lies slightly below the half, because its decimal digits
// are what is rounded.
it.each<[string, NumberConverterOptions, number | string, string]>([
  ['en', { style: 'perMill' }, 0.0125, '13‰'],
  ['en', { ...EURO, currencyDisplay: 'code' }, -1234.5, '-EUR 1,234.50'],
  ['de', { ...EURO, currencyDisplay: 'code' }, -1234.5, '-1.234,50\u00a0EUR'],
  ['en', { ...EURO, currencyDisplay: 'name' }, -1234.5, '-1,234.50\u00a0Euro'],
  ['ar', { ...EURO, currencyDisplay: 'name' }, -1234.5, '1,234.50\u200e-\u00a0يورو'],
  ['en', { style: 'unit', unit: 'byte' }, 300 * 1024 ** 2, '300MB'],
  ['en', { style: 'unit', unit: 'byte' }, 1024, '1kB'],
  ['en', { style: 'unit', unit: 'bit' }, -1023, '-1,023bit'],
  ['de', { pattern: '¤ #,##0.0#;(¤ #)', currency: 'USD' }, -1234.567, '($ 1.234,57)'],
  ['en', { pattern: "0.0 'kg'" }, 2, '2.0 kg'],
  ['en', { pattern: "#0'%'" }, 12, '12%'],
  ['en', { pattern: '#0.0%' }, 0.57, '57.0%'],
  ['en', { pattern: '#,##,##0' }, 12345678, '1,23,45,678'],
  ['en', { pattern: '0.0#E0' }, 12345, '1.23E4'],
  ['en', { minimumIntegerDigits: 3 }, '7.5', '007.5'],
  ['en', { maximumFractionDigits: 2 }, 1.005, '1.01'],
])('writes in %s with %o the number %s as %s', async (locale, options, value, text) => {
  await switchLocale(locale);
  expect(new IntlNumberConverter(options).format(value)).toBe(text);
});

it('rounds in each mode', () => {
  // 2.5 and 3.5 tell HALF_EVEN from the other half modes, as they go to 2 and 4. The negative
  // values tell UP, away from zero, from CEILING, towards positive infinity.
  const values = [2.5, 3.5, -1.2, -1.8, -2.5];
  const rounded = {
    UP: ['3', '4', '-2', '-2', '-3'],
    DOWN: ['2', '3', '-1', '-1', '-2'],
    CEILING: ['3', '4', '-1', '-1', '-2'],
    FLOOR: ['2', '3', '-2', '-2', '-3'],
    HALF_UP: ['3', '4', '-1', '-2', '-3'],
    HALF_DOWN: ['2', '3', '-1', '-2', '-2'],
    HALF_EVEN: ['2', '4', '-1', '-2', '-2'],
  } as const;
  for (const [mode, texts] of Object.entries(rounded)) {
    const roundingMode = mode as keyof typeof rounded;
    // roundDuringParse makes parse obey the same mode and limit; by default it keeps the digits it
    // reads.
    const converter = new IntlNumberConverter({
      roundingMode,
      maximumFractionDigits: 0,
      roundDuringParse: true,
    });
    // The second argument of map serves as "this", which the detached method would otherwise lose.
    expect(values.map(converter.format, converter), mode).toEqual(texts);
    expect(
      values.map((value) => converter.parse(String(value))),
      mode,
    ).toEqual(texts.map(Number));
  }
});

it('follows a locale switch', async () => {
  // One converter lives through the switch, so whatever it has worked out for English must not
  // outlast the locale.
  const converter = new IntlNumberConverter();
  expect(converter.format(1234.5)).toBe('1,234.5');
  await switchLocale('de');
  expect(converter.format(1234.5)).toBe('1.234,5');
  expect(converter.parse('1.234,5')).toBe(1234.5);
});

it('gives no text for absent values and logs what is no number', () => {
  const log: unknown[] = [];
  // Collects errors in a list instead of printing them, so the test can tell silence from a
  // message.
  Logger.option('writer', { error: (message) => log.push(message) });
  const converter = new IntlNumberConverter();
  // NaN and blank texts count as absent, just like null.
  expect([null, undefined, Number.NaN, '', '   '].map((value) => converter.format(value))).toEqual(
    Array(5).fill(''),
  );
  // Checked before the next call, to show that absent values log nothing.
  expect(log).toEqual([]);
  // A text that is no number doesn't throw: it is written as NaN and reported in the log.
  expect(converter.format('abc')).toBe('NaN');
  expect(log).toEqual([expect.stringContaining('abc')]);
});
