/*
 * Times how numbers are written and read by a converter against Intl.NumberFormat on the same
 * 100,000 values, and checks how large the data of a locale may be. A timed run goes over a whole
 * array, so it stands for as many conversions as there are values. The ratios and the size are
 * asserted, while the time of a first number is only logged. The change of locale comes last,
 * after the comparisons with the platform's English format.
 */
import { expect, it } from 'vitest';
import elements, { locales } from 'zqs/locale-elements';
import { Config } from 'zqs/zqconfig';
import { IntlNumberConverter } from 'zqs/zqconverter-number';
import { measureRatio } from './measure';

/** Converts each value and lets the result go. */
function forEachOf<T>(values: T[], convert: (value: T) => unknown): () => void {
  return () => {
    for (const value of values) convert(value);
  };
}

/**
 * Runs from -6,172,850 up to 6,172,726.543 by way of 0 at index 50,000, so both signs and many
 * lengths occur.
 */
const NUMBERS = Array.from({ length: 100_000 }, (_, i) => (i - 50_000) * 123.457);

it.each([
  ['decimal numbers', {}, {}],
  ['percentages', { style: 'percent' }, { style: 'percent' }],
  ['currencies', { style: 'currency', currency: 'EUR' }, { style: 'currency', currency: 'EUR' }],
] as const)('writes %s', async (title, options, platformOptions) => {
  const converter = new IntlNumberConverter(options);
  const platform = new Intl.NumberFormat('en', platformOptions);
  const ratio = await measureRatio(
    `Writing 100,000 ${title}`,
    forEachOf(NUMBERS, (value) => converter.format(value)),
    forEachOf(NUMBERS, (value) => platform.format(value)),
  );
  expect(ratio).toBeLessThan(1.5);
});

it('reads numbers about as fast as the platform writes them', async () => {
  const converter = new IntlNumberConverter();
  const platform = new Intl.NumberFormat('en');
  // The texts are written before the timing starts, so the reading side is timed for parsing
  // alone.
  const texts = NUMBERS.map((value) => platform.format(value));
  const ratio = await measureRatio(
    'Reading 100,000 numbers',
    forEachOf(texts, (text) => converter.parse(text)),
    forEachOf(NUMBERS, (value) => platform.format(value)),
  );
  // People also type signs, blanks and separators that the platform never writes.
  expect(ratio).toBeLessThan(4.5);
});

it('keeps the data of a locale small', async () => {
  const data = [elements, ...(await Promise.all(Object.values(locales).map((load) => load())))];
  // A Blob counts bytes in UTF-8, where a Japanese character mostly takes three, while the length
  // of the text would count it as one.
  const sizes = data.map((locale) => new Blob([JSON.stringify(locale)]).size / 1024);
  console.log(`Data of a locale: ${Math.min(...sizes).toFixed(1)} to ${Math.max(...sizes).toFixed(1)} kB`);
  expect(Math.max(...sizes)).toBeLessThan(8);

  for (const locale of ['de', 'ja', 'ar']) {
    await new Promise<void>((resolve) => Config.setLocale(locale, () => resolve()));
    // Timed once and without a warm-up, since a second number would no longer be the first of its
    // locale.
    const start = performance.now();
    new IntlNumberConverter().format(1234.5);
    console.log(`First number in ${locale}: ${(performance.now() - start).toFixed(1)} ms`);
  }
});
