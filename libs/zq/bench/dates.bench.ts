/*
 * Measures how fast the converter writes and reads dates, with the platform's own formatter as the
 * yardstick in both directions. All input is derived from one list of times and prepared outside
 * the measured loops. The last test has no yardstick and no limit: it only logs what the first use
 * of a locale costs.
 */
import { expect, it } from 'vitest';
import { Config } from 'zqs/zqconfig';
import { type DateTimeConverterOptions, IntlDateTimeConverter } from 'zqs/zqconverter-datetime';
import { measureRatio } from './measure';

const HOUR = 3_600_000;
/**
 * 100,000 hours are more than eleven years, so the times cover all hours and seasons, and with
 * them the changes to and from daylight saving time.
 */
const TIMES = Array.from({ length: 100_000 }, (_, i) => Date.UTC(2020, 0, 1) + i * HOUR);

const SHORT: DateTimeConverterOptions = { dateStyle: 'short', timeStyle: 'short' };
const NEW_YORK = 'America/New_York';

/** Converts each value and lets the result go. */
function forEachOf<T>(values: T[], convert: (value: T) => unknown): () => void {
  return () => {
    for (const value of values) convert(value);
  };
}

// The number is how much of the full ISO text is kept: 10 characters leave the date, 19 a local
// date and time, and 24 the whole instant with its Z.
it.each<[string, DateTimeConverterOptions, number]>([
  ['dates', {}, '2024-05-14'.length],
  ['dates and times', SHORT, '2024-05-14T12:00:00'.length],
  ['dates and times of a named zone', { ...SHORT, timeZone: NEW_YORK }, '2024-05-14T12:00:00'.length],
  ['instants', SHORT, '2024-05-14T12:00:00.000Z'.length],
  ['dates by a pattern', { pattern: 'EEE dd.MM.yyyy HH:mm' }, '2024-05-14T12:00:00'.length],
])('writes %s', async (title, options, length) => {
  const converter = new IntlDateTimeConverter(options);
  // The platform knows no pattern and ignores it, so in that case it writes a plain date.
  const platform = new Intl.DateTimeFormat('en', options);
  const isoStrings = TIMES.map((time) => new Date(time).toISOString().slice(0, length));
  const ratio = await measureRatio(
    `Writing 100,000 ${title}`,
    forEachOf(isoStrings, (isoString) => converter.format(isoString)),
    forEachOf(TIMES, (time) => platform.format(time)),
  );
  // The platform is given times, while a converter has to read a text first, of which instants have the longest.
  expect(ratio).toBeLessThan(2);
});

it.each<[string, DateTimeConverterOptions, number]>([
  ['dates', { dateStyle: 'short' }, 4],
  ['dates and times', SHORT, 5],
  // Each takes the platform's formatter twice or more to find the offset.
  ['dates and times of a named zone', { ...SHORT, timeZone: NEW_YORK }, 9],
])('reads %s at the rate at which the platform writes them', async (title, options, limit) => {
  const converter = new IntlDateTimeConverter(options);
  const platform = new Intl.DateTimeFormat('en', options);
  // The platform's own output is what the converter has to read, such as 5/14/24, 12:00 PM. The
  // platform has no counterpart for reading, so the limit is given in terms of its writing.
  const texts = TIMES.map((time) => platform.format(time));
  const ratio = await measureRatio(
    `Reading 100,000 ${title}`,
    forEachOf(texts, (text) => converter.parse(text)),
    forEachOf(TIMES, (time) => platform.format(time)),
  );
  expect(ratio).toBeLessThan(limit);
});

it('tells how long the first date of a locale takes', async () => {
  for (const locale of ['de', 'ja', 'ar']) {
    // The locale has to be in place before the converter is made, so the callback is turned into a
    // promise to wait for.
    await new Promise<void>((resolve) => Config.setLocale(locale, () => resolve()));
    const start = performance.now();
    // Made inside the timed span, so that its set-up counts towards the first writing. The reading
    // after it uses the same converter and is spared that cost.
    const converter = new IntlDateTimeConverter(SHORT);
    const text = converter.format('2024-05-14T12:00:00');
    const written = performance.now();
    converter.parse(text);
    const times = [written - start, performance.now() - written].map((time) => `${time.toFixed(1)} ms`);
    console.log(`First date in ${locale}: written in ${times[0]}, read in ${times[1]}`);
  }
});
