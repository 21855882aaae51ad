import { expect, it } from 'vitest';
import { type DateTimeConverterOptions, IntlDateTimeConverter } from 'zqs/zqconverter-datetime';
import { measureRatio } from './measure';

const COUNT = 100_000;
const HOUR = 3_600_000;
const START = Date.UTC(2020, 0, 1);
const TIMES = Array.from({ length: COUNT }, (_, i) => START + i * HOUR);

/** Converts each value and lets the result go. */
function forEachOf<T>(values: T[], convert: (value: T) => unknown): () => void {
  return () => {
    for (const value of values) convert(value);
  };
}

it.each<[string, DateTimeConverterOptions, (time: number) => string]>([
  ['instants', { dateStyle: 'short', timeStyle: 'short' }, (time) => new Date(time).toISOString()],
  ['dates', {}, (time) => new Date(time).toISOString().slice(0, 10)],
  [
    'dates by a pattern',
    { pattern: 'dd.MM.yyyy HH:mm' },
    (time) => new Date(time).toISOString().slice(0, 19),
  ],
  [
    'wall clocks of a named zone',
    { dateStyle: 'short', timeStyle: 'short', timeZone: 'America/New_York' },
    (time) => new Date(time).toISOString().slice(0, 19),
  ],
])('writes %s', async (title, options, toIsoString) => {
  const converter = new IntlDateTimeConverter(options);
  const platform = new Intl.DateTimeFormat('en', converter.getOptions());
  const isoStrings = TIMES.map(toIsoString);
  const ratio = await measureRatio(
    `Writing 100,000 ${title}`,
    forEachOf(isoStrings, (isoString) => converter.format(isoString)),
    forEachOf(TIMES, (time) => platform.format(time)),
  );
  expect(ratio).toBeLessThan(1.5);
});
it.each<[string, DateTimeConverterOptions]>([
  ['dates', {}],
  ['dates and times', { dateStyle: 'medium', timeStyle: 'short' }],
  [
    'dates and times of a named zone',
    { dateStyle: 'medium', timeStyle: 'short', timeZone: 'America/New_York' },
  ],
])('reads %s', async (title, options) => {
  const converter = new IntlDateTimeConverter(options);
  const platform = new Intl.DateTimeFormat('en', converter.getOptions());
  const texts = TIMES.map((time) => platform.format(time));
  const ratio = await measureRatio(
    `Reading 100,000 ${title}`,
    forEachOf(texts, (text) => converter.parse(text)),
    forEachOf(TIMES, (time) => platform.format(time)),
  );
  expect(ratio).toBeLessThan(3);
});
