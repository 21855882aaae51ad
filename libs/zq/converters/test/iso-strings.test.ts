/*
 * Checks the functions that take ISO strings apart, validate them, join them and move them between
 * zones, and those that combine a date with the time of another string. Strings without an offset
 * are read in the zone of the device, and times without a date belong to today, so the tests
 * concerned set the zone or freeze the clock first. Lookups of options and numbering systems
 * follow at the end.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { IntlConverterUtils, KesI18nUtils } from 'zqs/zqconverterutils-i18n';
import { LocaleData } from 'zqs/zqlocaledata';
import { switchLocale, travelTo } from '../../test/page';

afterEach(async () => {
  vi.useRealTimers();
  await travelTo('');
});

// The parts are year, month from 1, day, hours, minutes, seconds and milliseconds. Missing time
// parts become 0. A fraction is scaled to milliseconds and cut there: .5 gives 500, .12 gives 120
// and .123456 gives 123.
it.each([
  ['2024-05-14', 'local', '', [2024, 5, 14, 0, 0, 0, 0]],
  ['2024-05-14T09:05', 'local', '', [2024, 5, 14, 9, 5, 0, 0]],
  ['2024-05-14T09:05:07.5', 'local', '', [2024, 5, 14, 9, 5, 7, 500]],
  ['2024-05-14T09:05:07.123456Z', 'zulu', 'Z', [2024, 5, 14, 9, 5, 7, 123]],
  ['2024-05-14T09:05:07.12-03:30', 'offset', '-03:30', [2024, 5, 14, 9, 5, 7, 120]],
  ['2024-05-14T09:05+0530', 'offset', '+0530', [2024, 5, 14, 9, 5, 0, 0]],
  ['-0044-03-15', 'local', '', [-44, 3, 15, 0, 0, 0, 0]],
])('takes %s apart', (isoString, format, timeZone, isoStrParts) => {
  // What remains without the zone suffix is the dateTime expected; an offset keeps its spelling,
  // with or without a colon.
  const dateTime = isoString.slice(0, isoString.length - timeZone.length);
  const info = { format, dateTime, timeZone, isoStrParts };
  expect(KesI18nUtils.getISOStrFormatInfo(isoString)).toEqual(info);
  expect(KesI18nUtils.getISOStrFormatType(isoString)).toBe(format);
});

// Two kinds of refusal: text that isn't an ISO string at all, an offset of 25 hours included, and
// well-formed text with a part out of range. The limit for days follows the month and year: 28 for
// February 2023, and 1900 was no leap year either.
it.each([
  ['5/14/2024', 'invalidISOString', {}],
  ['2024', 'invalidISOString', {}],
  ['T10:00+25:00', 'invalidISOString', {}],
  ['2024-13-01', 'isoStringOutOfRange', { propertyName: 'month', value: 13, minValue: 1, maxValue: 12 }],
  ['2023-02-29', 'isoStringOutOfRange', { propertyName: 'day', value: 29, minValue: 1, maxValue: 28 }],
  ['1900-02-29', 'isoStringOutOfRange', { propertyName: 'day' }],
  ['2024-05-14T24:00:00', 'isoStringOutOfRange', { propertyName: 'hour', minValue: 0, maxValue: 23 }],
  ['T10:60', 'isoStringOutOfRange', { propertyName: 'minute' }],
])('refuses %s', (isoString, errorCode, parameterMap) => {
  const error = expect.objectContaining({
    errorInfo: { errorCode, parameterMap: expect.objectContaining({ isoString, ...parameterMap }) },
  });
  expect(() => KesI18nUtils._IsoStrParts(isoString)).toThrow(error);
});

// Milliseconds are padded to three digits before trailing zeros go: 5 becomes .005, 120 becomes
// .12, and 0 leaves no fraction. A negative year keeps four digits after its sign.
it.each([
  [[2024, 5, 4, 3, 2, 1, 0], '2024-05-04T03:02:01'],
  [[2024, 5, 4, 3, 2, 1, 5], '2024-05-04T03:02:01.005'],
  [[2024, 5, 4, 3, 2, 1, 120], '2024-05-04T03:02:01.12'],
  [[-5, 5, 4, 3, 2, 1, 500], '-0005-05-04T03:02:01.5'],
])('puts %o together', (parts, isoString) => {
  expect(KesI18nUtils.partsToIsoString(parts)).toBe(isoString);
});

// The flags are reverseSign and alwaysMinutes. Without the second, hours aren't padded and zero
// minutes are dropped, so an hour is "+1". Reversing suits values like those of
// Date.getTimezoneOffset, which are positive west of UTC.
it.each([
  [[0], 'Z'],
  [[330], '+5:30'],
  [[330, false, true], '+05:30'],
  [[-210, false, true], '-03:30'],
  [[-60, true], '+1'],
  [[60, true, true], '-01:00'],
] as const)('writes the offset %o as %s', ([offset, reverseSign, alwaysMinutes], text) => {
  expect(KesI18nUtils.getTimeStringFromOffset('', offset, reverseSign, alwaysMinutes)).toBe(text);
});

it('adds the zone of the device, with the offset of the day', async () => {
  await travelTo('America/New_York');
  // The function is called apart from its class here, so it must not depend on "this". The same
  // holds for the functions taken out in the tests below.
  const { convertISOString } = KesI18nUtils;
  // The offset belongs to the date in the string, not to today: five hours in January, four in
  // July.
  expect(convertISOString('2024-01-15T22:00:00', 'offset')).toBe('2024-01-15T22:00:00-05:00');
  expect(convertISOString('2024-07-15T22:00:00', 'offset')).toBe('2024-07-15T22:00:00-04:00');
  expect(convertISOString('2024-07-15', 'offset')).toBe('2024-07-15T00:00:00-04:00');
  // 22:00 plus four hours passes midnight, so the date moves on as well; the fraction survives.
  expect(convertISOString('2024-07-15T22:00:00.12', 'zulu')).toBe('2024-07-16T02:00:00.12Z');
  expect(convertISOString('2024-07-15T22:00:00', 'auto')).toBe('2024-07-15T22:00:00');
});

it('turns strings into dates and back', async () => {
  await travelTo('America/New_York');
  const { _isoToLocalDateIgnoreTimezone, dateToLocalIso, isoToLocalDate } = KesI18nUtils;
  // A bare date means local midnight. Date itself would read it as midnight in UTC, which is still
  // the evening of the 13th in New York.
  expect(dateToLocalIso(isoToLocalDate('2024-05-14'))).toBe('2024-05-14T00:00:00');
  expect(dateToLocalIso(isoToLocalDate('2024-05-14T02:00:00+02:00'))).toBe('2024-05-13T20:00:00');
  expect(dateToLocalIso(_isoToLocalDateIgnoreTimezone('2024-05-14T02:00:00+02:00'))).toBe(
    '2024-05-14T02:00:00',
  );
  // The Date constructor maps years 0 to 99 given as numbers to 1900 and later, so year 50 must
  // not turn into 1950.
  expect(isoToLocalDate('0050-03-01').getFullYear()).toBe(50);
  expect(isoToLocalDate('0050-03-01T00:00:00Z').toISOString()).toBe('0050-03-01T00:00:00.000Z');
});

it('copies a time over to another date', () => {
  const { _copyTimeOver } = IntlConverterUtils;
  // Time and offset come from the first string, the date from the second. If the first has no
  // time, midnight is used and the time of the second is dropped.
  expect(_copyTimeOver('2024-05-14T09:05:00+02:00', '2025-01-02')).toBe('2025-01-02T09:05:00+02:00');
  expect(_copyTimeOver('2024-05-14', '2025-01-02T09:05:00Z')).toBe('2025-01-02T00:00:00');
  expect(() => _copyTimeOver('', '2025-01-02')).toThrow('Provided invalid arguments');
});

it('makes values and limits comparable', () => {
  // Built from local parts, the frozen moment is 14 May in whatever zone the device has; month 4
  // is May.
  vi.useFakeTimers({ now: new Date(2024, 4, 14, 12), toFake: ['Date'] });
  const { _makeIsoDateStringsDateComparable, _minMaxIsoString } = IntlConverterUtils;
  // A limit that is only a time borrows the date of the value. It stays a bare time if the value
  // has no time, and takes today's date if there is no value.
  expect(_minMaxIsoString('T17:00:00', '2025-01-02T09:05:00')).toBe('2025-01-02T17:00:00');
  expect(_minMaxIsoString('T17:00:00', '2025-01-02')).toBe('T17:00:00');
  expect(_minMaxIsoString('T17:00:00')).toBe('2024-05-14T17:00:00');
  expect(_minMaxIsoString('2025-01-01', '2025-01-02')).toBe('2025-01-01');

  // Strings of different kinds are both filled up, the date with midnight and the time with today.
  // Two dates are left as they are.
  expect(_makeIsoDateStringsDateComparable('2025-01-02', 'T09:05:00')).toEqual([
    '2025-01-02T00:00:00',
    '2024-05-14T09:05:00',
  ]);
  expect(_makeIsoDateStringsDateComparable('2025-01-02', '2025-01-03')).toEqual(['2025-01-02', '2025-01-03']);
});

it('reads parts of a string, and puts others in their place', () => {
  const { _dateTime } = IntlConverterUtils;
  const value = '2024-01-31T23:30:15.25+02:00';
  // Months count from 0 here, as in Date, so January is 0 and the 2 below means March.
  expect(_dateTime(value, ['month', 'hours'])).toEqual({ month: 0, hours: 23 });
  // Replacing parts drops the offset but keeps the fraction.
  expect(_dateTime(value, { fullYear: 1945, month: 2 })).toBe('1945-03-31T23:30:15.25');
  expect(_dateTime('2024-01-31', { hours: 9 })).toBe('2024-01-31T09:00:00');
});

it('names the value or limit that is no ISO string', () => {
  const { _verifyValueMinMax } = IntlConverterUtils;
  expect(() => _verifyValueMinMax('2024-05-14', null, '')).not.toThrow();
  // The message starts with the name of the argument at fault; a null limit is simply passed over.
  expect(() => _verifyValueMinMax('2024-05-14', '5/1/2024')).toThrow(/^min must be an iso string: /);
});

it('lists the accepted values of an option', () => {
  const { _getOptionValueDetailMessage } = IntlConverterUtils;
  expect(_getOptionValueDetailMessage('style', 'short')).toBe('Accepted value for “style”: short');
  expect(_getOptionValueDetailMessage('style', ['short', 'long'])).toBe(
    'Accepted values for “style”: short, long',
  );
  expect(_getOptionValueDetailMessage('style')).toBe('');
});

it('reads options as their types and refuses values that are not accepted', () => {
  const getOption = KesI18nUtils.getGetOption(
    { grouping: 'true', digits: '2', style: 'medium' },
    'Clock.format',
  );
  expect(getOption('grouping', 'boolean')).toBe(true);
  expect(getOption('digits', 'number')).toBe(2);
  // The default is returned unchecked: "long" is not among the accepted values.
  expect(getOption('missing', 'string', ['short'], 'long')).toBe('long');
  expect(() => getOption('style', 'string', ['short', 'long'])).toThrow(
    "The value 'medium' is out of range for 'Clock.format' options property 'style'. Valid values: short,long",
  );
  // Missing options already fail when the getter is made, not at its first use.
  expect(() => KesI18nUtils.getGetOption(null, 'Clock.format')).toThrow('Default options missing');
});

it('takes the numbering system from the tag if the locale has it', async () => {
  // The bundle is fetched at each call, so the same helper sees the new locale after the switch.
  const findSystem = (tag?: string) => KesI18nUtils.getNumberingSystemKey(LocaleData.__getBundle(), tag);
  expect(findSystem('ar-u-nu-arab')).toBe('latn');
  await switchLocale('ar');
  // Only a system that the locale data contains is taken from the tag; "thai" or no tag falls back
  // to "latn".
  expect([findSystem('ar-u-nu-arab'), findSystem('ar-u-nu-thai'), findSystem()]).toEqual([
    'arab',
    'latn',
    'latn',
  ]);
});
