/*
 * Checks how relative dates are worded against a clock that is fixed before each test. Only Date
 * is faked, so timers that a locale switch may wait for keep running. RelativeDateTimeFormatter is
 * called directly in most tests and takes the page's locale; IntlDateTimeConverter adds a time
 * zone. Local times without a zone are used throughout, so that the results don't depend on where
 * the tests run.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { IntlDateTimeConverter, RelativeDateTimeFormatter } from 'zqs/zqconverter-datetime';
import { switchLocale } from '../../test/page';

// A Wednesday.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2024, 4, 15, 12), toFake: ['Date'] }));
afterEach(() => void vi.useRealTimers());

// Without a unit, the largest fitting one is chosen and rounded: 90 seconds give 2 minutes. With
// calendar set, the coming days go by weekday; a full week ahead, or three days back, gives a
// plain date.
it.each([
  ['2024-05-15T12:00:30', {}, 'in 30 seconds'],
  ['2024-05-15T12:01:30', {}, 'in 2 minutes'],
  ['2024-05-15T09:00:00', {}, '3 hours ago'],
  ['2024-05-17T12:00:00', {}, 'in 2 days'],
  ['2024-05-29T12:00:00', {}, 'in 2 weeks'],
  ['2024-02-15T12:00:00', {}, '3 months ago'],
  ['2026-05-15T12:00:00', {}, 'in 2 years'],
  ['2024-05-17T12:00:00', { unit: 'hour' }, 'in 48 hours'],
  ['2024-05-16T12:00:00', { unit: 'day', numeric: 'auto' }, 'tomorrow'],
  ['2024-05-18T12:00:00', { unit: 'week', numeric: 'auto' }, 'this week'],
  ['2024-05-20T12:00:00', { unit: 'week', numeric: 'auto' }, 'next week'],
  ['2024-05-16', {}, 'in 1 day'],
  ['2024-05-15', { numeric: 'auto' }, 'today'],
  ['2024-05-15T23:59:00', { numeric: 'auto', dateOnly: true }, 'today'],
  ['2024-05-15T18:00:00', { calendar: true }, 'today at 6:00 PM'],
  ['2024-05-16', { calendar: true }, 'tomorrow'],
  ['2024-05-14T23:59:00', { calendar: true, dateOnly: true }, 'yesterday'],
  ['2024-05-18T08:05:00', { calendar: true }, 'Saturday at 8:05 AM'],
  ['2024-05-22T08:05:00', { calendar: true }, '5/22/2024'],
  ['2024-05-12T08:05:00', { calendar: true }, '5/12/2024'],
] as const)('writes %s with %o as "%s"', (isoString, options, text) => {
  // The platform may put a narrow or no-break space before AM and PM, so every kind of space is
  // made plain first.
  expect(RelativeDateTimeFormatter.format(isoString, options).replace(/\s/g, ' ')).toBe(text);
});

// With numeric "auto", midnights are counted instead of hours. From Saturday 22:00 to Monday 09:00
// is 35 hours, about 1.5 days, yet two midnights: "2 days ago". With "always" the same span is 1
// day. Likewise 21 hours within one date stay "today".
it.each([
  // On Monday morning, then late in the evening.
  ['2024-05-13T09:00', '2024-05-11T22:00:00', {}, '2 days ago'],
  ['2024-05-13T09:00', '2024-05-12T22:00:00', { unit: 'day' }, 'yesterday'],
  ['2024-05-13T09:00', '2024-05-11T22:00:00', { numeric: 'always' }, '1 day ago'],
  ['2024-05-13T22:00', '2024-05-13T01:00:00', { unit: 'day' }, 'today'],
  ['2024-05-13T22:00', '2024-05-15T08:00:00', {}, 'in 2 days'],
] as const)('begins days at midnight in words: at %s, %s with %o is "%s"', (now, value, options, text) => {
  vi.setSystemTime(new Date(now));
  // The spread comes last so that a row can override "auto".
  expect(RelativeDateTimeFormatter.format(value, { numeric: 'auto', ...options })).toBe(text);
});

it.each([
  ['de', 'morgen um 15:00'],
  ['ja', '明日 15:00'],
  ['ru', 'завтра в 15:00'],
  ['vi', 'Ngày mai lúc 15:00'],
  ['zh-Hant', '明天 下午3:00'],
])('joins day and time as in %s', async (locale, text) => {
  await switchLocale(locale);
  expect(RelativeDateTimeFormatter.format('2024-05-16T15:00:00', { calendar: true })).toBe(text);
});

it('takes a value without a zone for what clocks of the given one show', () => {
  // A UTC clock reading with its Z cut off. Taken as Kolkata time, 5:30 ahead of UTC, it names a
  // moment 330 minutes ago; with the Z it is now.
  const now = new Date().toISOString().slice(0, 19);
  const converter = new IntlDateTimeConverter({ dateStyle: 'short', timeZone: 'Asia/Kolkata' });
  expect(converter.formatRelative(now, { unit: 'minute' })).toBe('330 minutes ago');
  expect(converter.formatRelative(`${now}Z`)).toBe('in 0 seconds');
});

it('begins weeks as the region does', async () => {
  // 19 May is the Sunday after the fixed Wednesday: a new week in the US, the end of the current
  // one where weeks begin on Monday.
  const writeSunday = () => RelativeDateTimeFormatter.format('2024-05-19', { unit: 'week', numeric: 'auto' });
  expect(writeSunday()).toBe('next week');
  // Its language has the data of another region.
  await switchLocale('en-AU');
  expect(writeSunday()).toBe('this week');
});
