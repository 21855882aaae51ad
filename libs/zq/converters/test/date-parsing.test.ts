/*
 * Feeds text to IntlDateTimeConverter and checks the ISO string or the error that comes back.
 * Texts come from the converter's own format method, from tables of what people may type, and from
 * ISO strings, which parse accepts as well. The last tests turn to the offset and current-date
 * functions beneath it. Locale, device zone and clock are shared state, so a test sets what it
 * needs before it builds a converter.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { locales } from 'zqs/locale-elements';
import { type DateTimeConverterOptions, IntlDateTimeConverter } from 'zqs/zqconverter-datetime';
import { getISODateOffset, NativeParserImpl } from 'zqs/zqconverter-nativedatetime';
import { Logger } from 'zqs/zqlogger';
import { switchLocale, travelTo } from '../../test/page';

afterEach(async () => {
  // The last test replaces Date; left in place, the frozen clock would reach whatever runs next.
  vi.useRealTimers();
  await travelTo('');
});

const DATE: DateTimeConverterOptions = { dateStyle: 'short' };
const TIME: DateTimeConverterOptions = { timeStyle: 'short' };
/**
 * A long day period writes phrases such as "at night" instead of AM and PM, so the half of the day
 * has to be worked out from words.
 */
const DAY_PERIODS: DateTimeConverterOptions = { hour: 'numeric', minute: 'numeric', dayPeriod: 'long' };
const BOTH: DateTimeConverterOptions = { dateStyle: 'short', timeStyle: 'short' };

/**
 * Wall clock times without an offset, chosen around clock changes. In Berlin 01:59 and 03:00
 * enclose the skipped hour of March, and 02:30 in October happens twice. Lord Howe shifts by only
 * 30 minutes. The quarter past twelve in St. John's, at night and at noon, tests hour 12 of a
 * 12-hour clock. Seconds must stay zero, because the short time style doesn't write them and they
 * couldn't be read back.
 */
const WALL_CLOCKS: [timeZone: string, ...isoStrings: string[]][] = [
  [
    'Europe/Berlin',
    '2024-03-31T01:59:00',
    '2024-03-31T03:00:00',
    '2024-10-27T02:30:00',
    '2024-10-27T03:00:00',
  ],
  [
    'America/New_York',
    '2024-03-10T01:59:00',
    '2024-03-10T03:00:00',
    '2024-11-03T01:30:00',
    '2024-11-03T02:00:00',
  ],
  ['Australia/Lord_Howe', '2024-04-07T01:29:00', '2024-04-07T02:00:00', '2024-10-06T02:30:00'],
  ['America/St_Johns', '2024-12-31T00:15:00', '2024-05-14T12:15:00'],
  ['UTC', '2024-02-29T23:59:00', '2024-09-03T00:00:00'],
];

it.each(['en', ...Object.keys(locales)])('reads in %s every date that it writes', async (locale) => {
  await switchLocale(locale);
  for (const style of ['full', 'long', 'medium', 'short'] as const) {
    // Undefined leaves the choice of clock to the locale; true forces twelve hours, so the text
    // must also carry the half of the day.
    for (const hour12 of [undefined, true]) {
      for (const [timeZone, ...isoStrings] of WALL_CLOCKS) {
        const options = { dateStyle: style, timeStyle: style, hour12, timeZone };
        // Without lenient parsing the text has to fit the converter's own pattern, so a guess
        // can't hide a mismatch between format and parse.
        const converter = new IntlDateTimeConverter({ ...options, lenientParse: 'none' });
        const texts = isoStrings.map((isoString) => converter.format(isoString));
        // The first 19 characters end with the seconds, which cuts off any offset. For an hour
        // that happens twice, either offset is therefore accepted.
        const results = texts.map((text) => converter.parse(text)?.slice(0, 19));
        expect(results, texts.join('\n')).toEqual(isoStrings);
      }
    }
  }
});

// Rows hold locale, options, typed text and result. Digits without separators follow the order of
// the locale: 05142024 is month first in English, 140524 day first in German. Two-digit years fall
// into 1950 to 2049 by default, so 50 gives 1950 and 49 gives 2049; a start of 2000 turns 99 into
// 2099. Italian "mar" is both a weekday and a month. A typed zone is kept unless the options name
// one: 14:30Z then becomes 16:30+02:00 in Berlin. Hour 24 of "kk" is midnight, and hour 0 PM of
// "K" is noon.
it.each<[string, DateTimeConverterOptions, string, string]>([
  ['en', DATE, '5/14/24', '2024-05-14'],
  ['en', DATE, '5-14-2024', '2024-05-14'],
  ['en', DATE, '05142024', '2024-05-14'],
  ['en', DATE, '2024/5/14', '2024-05-14'],
  ['en', DATE, 'Tuesday, 14 May 2024', '2024-05-14'],
  ['en', { dateStyle: 'medium' }, 'MAY.  14,\t2024', '2024-05-14'],
  ['en', { ...DATE, twoDigitYearStart: 2000 }, '1/2/99', '2099-01-02'],
  ['en', DATE, '1/2/50', '1950-01-02'],
  ['en', DATE, '1/2/49', '2049-01-02'],
  ['de', DATE, '14.5.24', '2024-05-14'],
  ['de', DATE, '14 Mai 2024', '2024-05-14'],
  ['de', DATE, '140524', '2024-05-14'],
  ['it', { dateStyle: 'full' }, 'mar 5 mar 2024', '2024-03-05'],
  ['it', DATE, '6 mar 2024', '2024-03-06'],
  // Without accents, Wednesday and Thursday are both "st".
  ['sk', { pattern: 'EEE d.M.y' }, 'st 30.12.2026', '2026-12-30'],
  ['sk', { pattern: 'EEE d.M.y' }, 'št 31.12.2026', '2026-12-31'],
  ['ja', DATE, '2024年5月14日', '2024-05-14'],
  ['ar', DATE, '١٤/٥/٢٠٢٤', '2024-05-14'],
  ['el', DATE, '14 μαρτιου 2024', '2024-03-14'],
  ['vi', DATE, '14 tháng 12 2024', '2024-12-14'],
  ['en', TIME, '12:05 AM', 'T00:05:00'],
  ['en', TIME, '3pm', 'T15:00:00'],
  ['en', TIME, '15:45', 'T15:45:00'],
  ['en', TIME, '1545', 'T15:45:00'],
  ['es', { ...TIME, hour12: true }, '3:45 pm', 'T15:45:00'],
  ['fi', TIME, '15.45', 'T15:45:00'],
  ['en', DAY_PERIODS, '9:30 at night', 'T21:30:00'],
  ['en', DAY_PERIODS, '12:30 in the morning', 'T00:30:00'],
  ['zh-Hant', TIME, '晚上7:30', 'T19:30:00'],
  ['ar', BOTH, 'الخميس 2 مايو 2024 3:45 ص', '2024-05-02T03:45:00'],
  ['en', BOTH, '5/14/24 3.45pm', '2024-05-14T15:45:00'],
  ['de', BOTH, '2024-05-14 14:30 UTC', '2024-05-14T14:30:00Z'],
  ['de', { ...BOTH, timeZone: 'Europe/Berlin' }, '14.05.24, 14:30:00Z', '2024-05-14T16:30:00+02:00'],
  ['en', BOTH, '5/14/24, 2:30 PM GMT', '2024-05-14T14:30:00Z'],
  ['en', BOTH, 'Tue May 14 2024 14:30:00 GMT-0330', '2024-05-14T14:30:00-03:30'],
  ['en', { pattern: 'kk:mm' }, '24:10', 'T00:10:00'],
  ['en', { pattern: 'K:mm a' }, '0:10 PM', 'T12:10:00'],
  ['en', { pattern: "h 'hh' mm" }, '3 hh 10', 'T03:10:00'],
  ['en', { pattern: 'mm:ss.SSS' }, '10:20.5', 'T00:10:20.5'],
  ['en', { pattern: 'y-MM-dd HH:mm XXX' }, '2024-05-14 12:00 -03:30', '2024-05-14T12:00:00-03:30'],
  ['en', { pattern: 'y-MM-dd HH:mm VV' }, '2024-05-14 12:00 Asia/Tokyo', '2024-05-14T12:00:00+09:00'],
])('reads in %s with %o "%s" as %s', async (locale, options, text, isoString) => {
  // The switch comes before the converter is built, so that constructor and parse both see the
  // locale of the row.
  await switchLocale(locale);
  expect(new IntlDateTimeConverter(options).parse(text)).toBe(isoString);
});

/**
 * Returns the errorInfo held by the cause of the thrown error, where code and parameters can be
 * compared as data instead of message text.
 */
function getFailure(convert: () => unknown): unknown {
  try {
    convert();
  } catch (error) {
    return ((error as Error).cause as { errorInfo: unknown }).errorInfo;
  }
  // This stands after the try block, because inside it the catch would swallow the failure and
  // look for a cause on it.
  return expect.fail('It did not fail.');
}

// The code for unreadable text depends on whether date, time or both are expected. Text that fits
// but holds an impossible value names the value and its limits: 2/30/24 reports 29 as the maximum,
// since 2024 is a leap year. The same "pn" is out of range for a time alone, but a format mismatch
// for date and time. 14 May 2024 is a Tuesday, so Monday contradicts it.
it.each<[DateTimeConverterOptions, string, string, object]>([
  [DATE, 'soon', 'dateFormatMismatch', { value: 'soon', format: 'M/d/yy' }],
  [TIME, 'soon', 'timeFormatMismatch', {}],
  [BOTH, '5/14/24', 'datetimeFormatMismatch', {}],
  [{ ...DATE, lenientParse: 'none' }, '5-14-24', 'dateFormatMismatch', {}],
  [DATE, '1/2/202', 'dateFormatMismatch', {}],
  [{ ...DATE, lenientParse: 'none' }, '1/2/202', 'dateFormatMismatch', {}],
  [DATE, '13/14/24', 'datetimeOutOfRange', { value: 13, minValue: 1, maxValue: 12 }],
  [DATE, '2/30/24', 'datetimeOutOfRange', { value: 30, minValue: 1, maxValue: 29 }],
  [TIME, '3:45 pn', 'datetimeOutOfRange', { value: 'pn', minValue: 'AM', maxValue: 'PM' }],
  [BOTH, '5/14/24 3:45 pn', 'datetimeFormatMismatch', {}],
  [{ pattern: 'h:mm a' }, '3:75 PM', 'datetimeOutOfRange', { value: 75, minValue: 0, maxValue: 59 }],
  [
    { ...TIME, lenientParse: 'none' },
    '13:00 PM',
    'datetimeOutOfRange',
    { value: 13, minValue: 1, maxValue: 12 },
  ],
  [
    { dateStyle: 'medium' },
    'Foo 14, 2024',
    'datetimeOutOfRange',
    { value: 'Foo', minValue: 'January', maxValue: 'December' },
  ],
  [
    { dateStyle: 'full' },
    'Monday, May 14, 2024',
    'dateToWeekdayMismatch',
    { weekday: 'Monday', date: 'May 14, 2024' },
  ],
  [DATE, 'Monday 5/14/2024', 'dateToWeekdayMismatch', {}],
  [{ pattern: 'MM/dd/qq' }, '5/14/24', 'optionValueInvalid', { propertyValueHint: 'MM/dd/yy' }],
])('explains with %o why "%s" fails', (options, text, errorCode, parameterMap) => {
  // Only the listed parameters are compared; an empty object in a row leaves them open.
  expect(getFailure(() => new IntlDateTimeConverter(options).parse(text))).toMatchObject({
    errorCode,
    parameterMap,
  });
});

// A plain date stays as it is even if a zone is set, while an instant moves: 02:00Z is 22:00 of
// the day before in New York. With "zulu", 02:00 in Kolkata loses 5:30 and becomes 20:30Z of the
// day before; a time without a date wraps around in the same way.
it.each<[DateTimeConverterOptions, string, string]>([
  [{}, '2024-05-14', '2024-05-14'],
  [{}, '2024-05-14T12:00:00Z', '2024-05-14T12:00:00Z'],
  [{ timeZone: 'America/New_York' }, '2024-05-14', '2024-05-14'],
  [{ timeZone: 'America/New_York' }, '2024-05-14T02:00:00Z', '2024-05-13T22:00:00-04:00'],
  [{ timeZone: 'Asia/Shanghai', isoStrFormat: 'local' }, '2021-01-11T18:00:00Z', '2021-01-12T02:00:00'],
  [{ timeZone: 'Asia/Kolkata', isoStrFormat: 'zulu' }, '2024-05-14T02:00:00', '2024-05-13T20:30:00Z'],
  [
    { timeZone: 'Asia/Kolkata', isoStrFormat: 'offset' },
    '2024-05-14T02:00:00.120',
    '2024-05-14T02:00:00.12+05:30',
  ],
  [{ timeZone: 'Asia/Kolkata', isoStrFormat: 'zulu' }, 'T02:00:00', 'T20:30:00Z'],
])('brings into the form and zone of %o the string %s', (options, isoString, result) => {
  expect(new IntlDateTimeConverter(options).parse(isoString)).toBe(result);
});

it('keeps the zone of a typed date and time that is asked for as a local one, and warns', () => {
  const warn = vi.spyOn(Logger, 'warn').mockReturnValue(undefined as never);
  const converter = new IntlDateTimeConverter({ ...BOTH, timeZone: 'Asia/Kolkata', isoStrFormat: 'local' });
  // The offset stays although "local" was asked for, unlike with an ISO string, which loses it.
  expect(converter.parse('5/14/24, 3:45 PM')).toBe('2024-05-14T15:45:00+05:30');
  expect(warn).toHaveBeenCalledOnce();
  warn.mockRestore();
});

// Offsets are minutes, positive east of UTC, and months count from 1. A skipped time gets the
// offset that holds after the change: 02:30 in Berlin gives 120, not 60, and in New York -240, not
// -300.
it.each([
  ['a summer day', 'Europe/Berlin', [2024, 7, 1, 12, 0], 120],
  ['the last minute before summer time', 'Europe/Berlin', [2024, 3, 31, 1, 59], 60],
  ['a skipped time', 'Europe/Berlin', [2024, 3, 31, 2, 30], 120],
  ['a skipped time west of UTC', 'America/New_York', [2024, 3, 10, 2, 30], -240],
  ['half an hour of summer time', 'Australia/Lord_Howe', [2024, 10, 6, 2, 30], 660],
  ['a negative half hour', 'America/St_Johns', [2024, 1, 1, 0, 0], -210],
  ['a day ahead of UTC', 'Pacific/Kiritimati', [2024, 1, 1, 0, 0], 840],
])('knows the offset at %s', (_time, timeZone, [year, month, date, hours, minutes], offset) => {
  expect(getISODateOffset({ year, month, date, hours, minutes }, timeZone)).toBe(offset);
});

it('tells date and offset of a zone by its own clock, not by that of the device', async () => {
  // At the faked instant it is 18:30 on 30 March in Los Angeles but 03:30 on 31 March in Berlin,
  // so a mix-up of the two zones shows in the date.
  await travelTo('America/Los_Angeles');
  // Summer time has just begun in Berlin.
  vi.useFakeTimers({ now: Date.parse('2024-03-31T01:30:00Z'), toFake: ['Date'] });
  expect(NativeParserImpl.getTimeZoneCurrentOffset('Europe/Berlin')).toBe(120);
  expect(NativeParserImpl.getTimeZoneCurrentDate('Europe/Berlin')).toBe('2024-03-31');
  expect(NativeParserImpl.getTimeZoneCurrentDate()).toBe('2024-03-30');
  const converter = new IntlDateTimeConverter({
    pattern: 'HH:mm',
    timeZone: 'Europe/Berlin',
    isoStrFormat: 'zulu',
  });
  // A time alone takes the offset of the current day and moment: 12:00 less two hours is 10:00Z.
  // The winter offset would give 11:00Z.
  expect(converter.parse('12:00')).toBe('T10:00:00Z');
});
