/*
 * Checks how the date converter writes and reads dates by styles, fields, patterns and
 * preferences, and how it follows the locale and the device's time zone. Locale, zone and
 * preferences are state of the whole page, which tests change through helpers before they convert.
 * Preferences and zone are reset after each test. Expected texts are fixed, except where the
 * platform's own formatter serves as the measure.
 */
import { afterEach, expect, it, onTestFinished, vi } from 'vitest';
import { type DateTimeConverterOptions, IntlDateTimeConverter } from 'zqs/zqconverter-datetime';
import { type DateTimePreferences, setDateTimePreferences } from 'zqs/zqconverter-preferences';
import { ConverterError } from 'zqs/zqvalidation-error';
import { switchLocale, travelTo } from '../../test/page';

afterEach(async () => {
  setDateTimePreferences({});
  await travelTo('');
});

it.each(['en', 'de', 'ar', 'ja', 'th', 'zh-Hant'])(
  'writes in %s what the platform writes',
  async (locale) => {
    await switchLocale(locale);
    const common = { timeZone: 'Asia/Kolkata', numberingSystem: 'latn', calendar: 'gregory' };
    for (const style of ['full', 'long', 'medium', 'short'] as const) {
      const options = { dateStyle: style, timeStyle: style, timeZone: common.timeZone };
      // The common options come last, because the converter uses Latin digits and the Gregorian
      // calendar in each locale, while the platform by default would write Thai dates in Buddhist
      // years.
      const platform = new Intl.DateTimeFormat(locale, { ...options, ...common });
      const text = platform.format(Date.parse('2024-05-14T20:45:31Z'));
      const converter = new IntlDateTimeConverter(options);
      expect(converter.format('2024-05-14T20:45:31Z')).toBe(text);
      // A text without an offset is wall time in the converter's zone. Kolkata is 5:30 ahead of
      // UTC, so 20:45:31Z is 02:15:31 on the next day, the same moment as above.
      expect(converter.format('2024-05-15T02:15:31')).toBe(text);
    }
  },
);

// A single field outweighs the type, so a month beside 'date' gives just "May". A pattern
// outweighs the fields, though the choice of a clock still changes it: HH:mm with hour12 gives
// 03:45.
it.each<[string, DateTimeConverterOptions | undefined, string]>([
  ['no options', undefined, '5/14/2024'],
  ['a time', { formatType: 'time' }, '3:45 PM'],
  ['both in older words', { formatType: 'datetime', dateFormat: 'long' }, 'May 14, 2024 at 3:45 PM'],
  ['a style beside a type', { dateStyle: 'long', formatType: 'datetime' }, 'May 14, 2024 at 3:45 PM'],
  ['a time format without a type', { timeFormat: 'short' }, '5/14/24'],
  ['a field beside a type', { formatType: 'date', month: 'long' }, 'May'],
  ['milliseconds', { second: 'numeric', millisecond: 'numeric' }, '31.120'],
  ['milliseconds of a time', { formatType: 'time', millisecond: 'numeric' }, '3:45:31.120 PM'],
  [
    'milliseconds after a date',
    { formatType: 'datetime', dateFormat: 'long', millisecond: 'numeric', hour12: false },
    'May 14, 2024 at 15:45:31.120',
  ],
  ['a field beside a pattern', { pattern: 'HH:mm', year: 'numeric' }, '15:45'],
  ['a clock of twelve hours beside a pattern', { pattern: 'HH:mm', hour12: true }, '03:45'],
])('understands %s', (_options, options, text) => {
  const converter = new IntlDateTimeConverter(options);
  // The platform may put a narrow no-break space before AM and PM, so all white space is made
  // equal before comparing.
  expect(converter.format('2024-05-14T15:45:31.12').replace(/\s/g, ' ')).toBe(text);
  // Resolved options must describe the format completely: a converter made from them writes the
  // same text. This is checked only without a pattern.
  const copy = new IntlDateTimeConverter(converter.resolvedOptions());
  if (!options?.pattern) expect(copy.format('2024-05-14T15:45:31.12').replace(/\s/g, ' ')).toBe(text);
});

it('shows no part of the day that nobody but the browser has asked for', () => {
  // Fetched before the spy takes its place; the mock would otherwise call itself without end.
  const { resolvedOptions } = Intl.DateTimeFormat.prototype;
  const resolve = vi.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions');
  onTestFinished(() => resolve.mockRestore());
  // As Safari does.
  resolve.mockImplementation(function (this: Intl.DateTimeFormat) {
    return { ...resolvedOptions.call(this), dayPeriod: 'short' };
  });
  // Goes through resolved options once, so that a part of the day added by the browser would reach
  // the second converter if it were not dropped.
  const write = (options: DateTimeConverterOptions) =>
    new IntlDateTimeConverter(new IntlDateTimeConverter(options).resolvedOptions()).format(
      '2024-05-14T15:45',
    );
  expect(write({ hour: 'numeric', minute: 'numeric' })).toMatch(/^3:45\sPM$/);
  expect(write({ hour: 'numeric', dayPeriod: 'short' })).toBe('3 in the afternoon');
});

// A doubled quote inside quoted text yields no apostrophe, as "oclock" shows; a backslash does,
// and it also turns a letter into plain text. Russian months take another form beside a day
// ("мая") than alone ("май").
it.each([
  ['en', 'MM/dd/yy hh:mm:ss a', '05/04/24 03:09:08 PM'],
  ['en', 'd.M.yyyy H:m:s.SS', '4.5.2024 15:9:8.12'],
  ['en', "h 'o''clock' a", '3 oclock PM'],
  ['en', "h 'o\\'clock' \\a\\\\", "3 o'clock a\\"],
  ['en', 'EEEE dd MMMM GGGG', 'Saturday 04 May Anno Domini'],
  ['en', 'kk K', '15 3'],
  ['de', 'EEE, d. MMM yyyy', 'Sa., 4. Mai 2024'],
  ['ru', 'd MMMM yyyy', '4 мая 2024'],
  ['ru', 'MMMM yyyy', 'май 2024'],
  // The platform writes these months as numbers.
  ['bg', 'dd MMM yyyy', '04 май 2024'],
  ['ja', 'yyyy年 MMM d日', '2024年 5月 4日'],
  ['ar', 'yyyy/MM/dd', '2024/05/04'],
])('writes in %s by the pattern "%s"', async (locale, pattern, text) => {
  await switchLocale(locale);
  const converter = new IntlDateTimeConverter({ pattern });
  expect(converter.format('2024-05-04T15:09:08.12')).toBe(text);
  expect(converter.resolvedOptions().patternFromOptions).toBe(pattern);
});

// The first two moments are in UTC and move to Berlin time, by two hours in summer and one in
// winter. The last has no offset and stays at 12:00.
it.each([
  ['2024-07-01T12:00:00Z', 'XXX XX X Z VV', '+02:00 +0200 +02 +0200 Europe/Berlin'],
  ['2024-01-01T12:00:00Z', 'HH:mm XXX', '13:00 +01:00'],
  ['2024-07-01T12:00:00', 'HH:mm z', '12:00 GMT+2'],
])('writes the zone of %s by the pattern "%s"', (isoString, pattern, text) => {
  expect(new IntlDateTimeConverter({ pattern, timeZone: 'Europe/Berlin' }).format(isoString)).toBe(text);
});

// Read as midnight in UTC, such a date would fall on the evening before in Los Angeles.
it.each([
  ['America/Los_Angeles', '2024-05-14'],
  // Its clocks skip the hour that begins this day.
  ['America/Santiago', '2024-09-08'],
])('keeps the day of a date without a time in %s', async (timeZone, isoString) => {
  await travelTo(timeZone);
  // The conversion drops a leading zero, so "08" is compared as "8".
  const day = String(Number(isoString.slice(-2)));
  // The zone is once named in the options and once left to the device.
  for (const options of [{ timeZone }, {}]) {
    expect(new IntlDateTimeConverter({ ...options, day: 'numeric' }).format(isoString)).toBe(day);
    const full = new IntlDateTimeConverter({ ...options, dateStyle: 'full', timeStyle: 'full' });
    const text = full.format(isoString);
    expect(text).toContain(` ${day}, 2024`);
    expect(full.parse(text)?.slice(0, 10)).toBe(isoString);
  }
});

it('writes and reads in the current locale, also after a switch', async () => {
  const converter = new IntlDateTimeConverter({ dateStyle: 'long' });
  expect(converter.format('2024-03-14')).toBe('March 14, 2024');
  await switchLocale('fr');
  expect(converter.format('2024-03-14')).toBe('14 mars 2024');
  expect(converter.parse('14 mars 2024')).toBe('2024-03-14');
  // The hint is an example date in the converter's style, and it changes its language with the
  // locale too.
  expect(converter.getHint()).toBe('29 novembre 1998');
});

it('follows the device to another time zone', async () => {
  const converter = new IntlDateTimeConverter({ dateStyle: 'short', timeStyle: 'short' });
  for (const [timeZone, text] of [
    ['America/New_York', '5/14/24, 10:45 PM'],
    // Its clocks agree with those of New York for all but a part of the year.
    ['America/Santiago', '5/14/24, 10:45 PM'],
    ['Asia/Kolkata', '5/15/24, 8:15 AM'],
  ]) {
    await travelTo(timeZone);
    // Browsers optimize what runs often.
    for (let i = 0; i < 20_000; i++) converter.resolvedOptions();
    // New York and Santiago are both four hours behind UTC in May, so 02:45Z is 10:45 PM of the
    // day before in each. Kolkata is 5:30 ahead and shows 8:15 AM.
    expect(converter.format('2024-05-15T02:45:00Z').replace(/\s/g, ' ')).toBe(text);
    // Only the zone's name tells the first two apart, so a check of offsets alone would miss that
    // move. Platforms may use the older spelling Calcutta.
    expect(converter.resolvedOptions().timeZone.replace('Calcutta', 'Kolkata')).toBe(timeZone);
  }
});

it('gives nothing for nothing, and fails for what it can’t write', () => {
  const converter = new IntlDateTimeConverter();
  // NaN is outside the accepted type, hence the cast, but it counts as nothing just like null.
  for (const nothing of [null, undefined, '', '  ', Number.NaN as never])
    expect(converter.format(nothing)).toBe('');
  for (const nothing of [null, undefined, '', '  ']) expect(converter.parse(nothing)).toBeNull();
  expect(() => converter.format('soon')).toThrow(ConverterError);
  // The function covers both construction and formatting, so the test holds whichever of them
  // refuses the pattern.
  expect(() => new IntlDateTimeConverter({ pattern: 'MM/qq' }).format('2024-05-14')).toThrow(
    'A valid example: MM/dd/yy',
  );
});

it('always uses Latin digits and the Gregorian calendar', async () => {
  await switchLocale('th');
  const converter = new IntlDateTimeConverter({ numberingSystem: 'thai', calendar: 'buddhist' });
  expect(converter.getOptions()).toMatchObject({ numberingSystem: 'latn', calendar: 'gregory' });
  // The Buddhist calendar would show the year 2567.
  expect(converter.format('2024-05-14')).toBe('14/5/2024');
});

it('shows the options in force, the older ones too', () => {
  const converter = new IntlDateTimeConverter({ formatType: 'time', timeFormat: 'medium' });
  const options = converter.resolvedOptions();
  // The older timeFormat is kept as given and also appears as the timeStyle that it stands for.
  expect(options).toMatchObject({
    locale: 'en',
    timeStyle: 'medium',
    timeFormat: 'medium',
    isoStrFormat: 'auto',
    twoDigitYearStart: 1950,
    lenientParse: 'full',
    patternFromOptions: 'h:mm:ss a',
  });
  // The same record is returned again, not merely an equal one.
  expect(converter.resolvedOptions()).toBe(options);
});

// A preference applies only to the style that it names, so one for short dates leaves medium ones
// alone. An explicit clock or zone in the options outweighs the preference. In Tokyo, nine hours
// ahead, 15:45Z is 12:45 AM.
it.each<[string, DateTimePreferences, DateTimeConverterOptions, string]>([
  ['a short date', { dateStyle: { short: 'dd-MM-yyyy' } }, { dateStyle: 'short' }, '14-05-2024'],
  ['a longer date', { dateStyle: { short: 'dd-MM-yyyy' } }, { dateStyle: 'medium' }, 'May 14, 2024'],
  [
    'a short time',
    { timeStyle: { short: 'HH:mm' } },
    { dateStyle: 'short', timeStyle: 'short' },
    '5/14/24 15:45',
  ],
  [
    'a clock of twelve hours',
    { timeStyle: { short: 'HH:mm' } },
    { timeStyle: 'short', hour12: true },
    '3:45 PM',
  ],
  [
    'a date beside a clock of 24 hours',
    { dateStyle: { short: 'dd-MM-yyyy' }, timeStyle: { short: 'hh:mm a' } },
    { dateStyle: 'short', timeStyle: 'short', hour12: false },
    '14-05-2024 15:45',
  ],
  ['a zone', { timeZone: 'Asia/Tokyo' }, { timeStyle: 'short' }, '12:45 AM'],
  ['a zone of its own', { timeZone: 'Asia/Tokyo' }, { timeStyle: 'short', timeZone: 'UTC' }, '3:45 PM'],
])('follows for %s the preferences %o', (_case, preferences, options, text) => {
  setDateTimePreferences(preferences);
  // Only the cases about zones need a fixed moment; the others use wall time, which no zone
  // shifts.
  const isoString = `2024-05-14T15:45:00${preferences.timeZone ? 'Z' : ''}`;
  const converter = new IntlDateTimeConverter(options);
  expect(converter.format(isoString).replace(/\s/g, ' ')).toBe(text);
  if (options.timeStyle && !preferences.timeZone) expect(converter.parse(text)).toContain('T15:45:00');
});

it('puts preferences into new converters, beside what the current locale writes', async () => {
  const format = (converter: IntlDateTimeConverter) => converter.format('2024-05-14T15:45:00');
  const options = { dateStyle: 'short', timeStyle: 'short' } as const;
  setDateTimePreferences({ timeStyle: { short: 'HH:mm' } });
  const converter = new IntlDateTimeConverter(options);
  expect(format(converter)).toBe('5/14/24 15:45');
  setDateTimePreferences({ timeStyle: { short: 'HH.mm' } });
  // The first converter keeps the preferences that it started with, and only the new one has the
  // point.
  expect([converter, new IntlDateTimeConverter(options)].map(format)).toEqual([
    '5/14/24 15:45',
    '5/14/24 15.45',
  ]);
  await switchLocale('de');
  // The switch makes the old converter resolve its options anew, so it now takes up the later
  // preference as well.
  expect(format(converter)).toBe('14.05.24 15.45');
});

// These are the weeks of ISO 8601: they start on Monday and belong to the year of their Thursday.
// January 3, 2021 is a Sunday and still in week 53 of 2020; the week of December 30, 2024 has its
// Thursday in 2025 and is week 1.
it.each([
  ['2021-01-03', 53],
  ['2021-01-04', 1],
  ['2024-12-30', 1],
  ['2024-07-01', 27],
])('puts %s into week %i', (isoString, week) => {
  expect(new IntlDateTimeConverter().calculateWeek(isoString)).toBe(week);
});

it('explains a text that it can’t read, with an example', () => {
  const parse = () => new IntlDateTimeConverter({ dateStyle: 'short' }).parse('soon');
  expect(parse).toThrow(ConverterError);
  // The example is in the detail of the error, written in the converter's own short style.
  expect(parse).toThrow(expect.objectContaining({ detail: expect.stringContaining('11/29/98') }));
});
