/*
 * Checks what the locale helpers derive from the current locale and time zone: region, first
 * weekday, month names, weekend areas, the time zone list and metazones. Most helpers take no
 * locale argument, so a test first calls switchLocale, and travelTo for the zone, and then reads
 * the result. The metazone and dates-node tests instead pass in small hand-made data and depend on
 * no page state.
 */
import { afterEach, expect, it } from 'vitest';
import { AvailableTimeZones } from 'zqs/zqavailabletimezones';
import { CalendarUtils } from 'zqs/zqcalendarutils';
import { LocaleData, type LocaleElements, type MetazonePeriods } from 'zqs/zqlocaledata';
import { TimeUtils } from 'zqs/zqtimeutils';
import { getAvailableTimeZones } from 'zqs/zqtimezoneutils';
import { switchLocale, travelTo } from '../../test/page';

// A hook rather than a last step in the test, so that it also runs after a failed one and the next
// test doesn't inherit a zone such as Europe/Berlin.
afterEach(() => travelTo(''));

// Days count from Sunday as 0, so Germany starts on 1 and Egypt on 6. A tag without a region gets
// the likely one: zh-Hant gives TW, but zh-Hant-HK keeps HK. Three digits can be a region (419),
// while the four of de-1996 are a variant and must not be taken for one.
it.each([
  ['en-US', 'US', 0],
  ['de', 'DE', 1],
  ['ar-u-nu-arab', 'EG', 6],
  ['zh-Hant', 'TW', 0],
  ['zh-Hant-HK', 'HK', 0],
  ['es-419', '419', 1],
  ['de-1996', 'DE', 1],
  ['pt-PT', 'PT', 0],
])('finds for %s the region %s and the first day of its week', async (locale, region, firstDay) => {
  await switchLocale(locale);
  expect(LocaleData._getRegion()).toBe(region);
  expect(LocaleData.getFirstDayOfWeek()).toBe(firstDay);
});

it('names the months of the current locale', async () => {
  expect(LocaleData.getMonthNames().slice(0, 3)).toEqual(['January', 'February', 'March']);
  await switchLocale('ru');
  // The names are those that stand alone: «январь», not the genitive «января» used within a date.
  // Here "short" gives the full name and "abbreviated" the cut one.
  expect(LocaleData.getMonthNames('short')[0]).toBe('январь');
  expect(LocaleData.getMonthNames('abbreviated')[0]).toBe('янв.');
  expect(LocaleData.getMonthNames('narrow')).toHaveLength(12);
});

it('reads the names of a calendar off the platform, within dates and alone', () => {
  const { months, days, dayPeriods, eras } = CalendarUtils.getCalendar('ru', 'gregory');
  expect(months.format.wide['1']).toBe('января');
  expect(months['stand-alone'].wide['1']).toBe('январь');
  // The order matters as much as the words, as the list must begin with Sunday.
  expect(Object.values(days.format.abbreviated)).toEqual(['вс', 'пн', 'вт', 'ср', 'чт', 'пт', 'сб']);
  expect(dayPeriods.format.wide).toEqual({ am: 'AM', pm: 'PM' });
  expect(eras.eraAbbr['1']).toBe('н. э.');
});

// Bounds are instants in UTC, the last one a millisecond before midnight. A start on Sunday still
// yields the weekend from its Saturday on. In Berlin the weekend begins at 23:00Z, midnight at
// UTC+1, and ends at 21:59:59.999Z, midnight at UTC+2, so it lasts 47 hours.
it.each([
  ['a Wednesday', 'en', 'UTC', '2024-05-01T12:00', ['2024-05-04T00:00:00.000Z', '2024-05-05T23:59:59.999Z']],
  ['a Sunday', 'en', 'UTC', '2024-05-05T12:00', ['2024-05-04T00:00:00.000Z', '2024-05-05T23:59:59.999Z']],
  [
    'a Thursday in Egypt',
    'ar',
    'UTC',
    '2024-05-02',
    ['2024-05-03T00:00:00.000Z', '2024-05-04T23:59:59.999Z'],
  ],
  [
    'the day before a clock change',
    'en',
    'Europe/Berlin',
    '2024-03-30',
    ['2024-03-29T23:00:00.000Z', '2024-03-31T21:59:59.999Z'],
  ],
] as const)('shades the weekend from %s on', async (_day, locale, timeZone, start, [from, to]) => {
  await switchLocale(locale);
  await travelTo(timeZone);
  const [first, second] = TimeUtils.getWeekendReferenceObjects(start, '2024-05-12T00:00');
  expect(first).toEqual({ type: 'area', start: from, end: to });
  // The next weekend must begin at local midnight too. Adding 7 × 24 hours to the Berlin start
  // would give 01:00, because the clocks moved forward in between.
  expect(new Date(second.start).getHours()).toBe(0);
  // An empty range holds no weekend, even if its start lies in one, as in the Sunday case.
  expect(TimeUtils.getWeekendReferenceObjects(start, start)).toEqual([]);
});

it('lists each time zone once, in the words of the locale', async () => {
  const zones = getAvailableTimeZones();
  expect(zones).toContainEqual({
    id: 'America/Argentina/Salta',
    displayName: '(UTC-03:00) Salta - Argentina Time',
  });
  // Zones that would read the same appear once, so a user can't meet two equal entries.
  expect(new Set(zones.map(({ displayName }) => displayName)).size).toBe(zones.length);
  const ids = zones.map(({ id }) => id);
  expect(ids).toContain('Asia/Ho_Chi_Minh');
  expect(ids.filter((id) => id.startsWith('Etc/') || id === 'Asia/Saigon')).toEqual([]);
  // The order goes by offset, from west to east. By id, Asia/Tokyo would come first.
  expect(ids.indexOf('Pacific/Honolulu')).toBeLessThan(ids.indexOf('Asia/Tokyo'));

  await switchLocale('de-AT');
  expect(getAvailableTimeZones()).toContainEqual({
    id: 'Europe/Vienna',
    displayName: '(UTC+01:00) Wien - Mitteleuropäische Zeit',
  });
});

it('leaves out a time zone that the platform does not know yet', () => {
  // The bundle is the live data that the zone list is built from, so the invented zone has to be
  // put into it and taken out again.
  const { timezone } = LocaleData.__getBundle().supplemental.metaZones!.metazoneInfo;
  timezone.Atlantis = [{ usesMetazone: { _mzone: 'GMT' } }];
  const ids = getAvailableTimeZones().map(({ id }) => id);
  // Removed before the assertions, since a failing one would end the test and leave the zone in
  // the shared data.
  delete timezone.Atlantis;
  expect(ids).toContain('Europe/Rome');
  expect(ids).not.toContain('Atlantis');
});

it('finds the metazone of a time', () => {
  const mzone = (name: string, _from?: string, _to?: string) => ({
    usesMetazone: { _mzone: name, _from, _to },
  });
  const periods: MetazonePeriods = {
    Europe: {
      Istanbul: [
        mzone('Europe_Eastern', undefined, '1978-06-28 21:00'),
        mzone('Turkey', '1978-06-29', '1984-10-31 23:00'),
        mzone('Europe_Eastern', '1984-11-01'),
      ],
    },
  };
  const find = (...parts: [number, number, number, number, number, number]) =>
    AvailableTimeZones._getMetazone(parts, 'Europe/Istanbul', periods);
  // The first period, which has no start, includes its end to the second; one second later falls
  // into the gap before 1978-06-29 and finds nothing.
  expect(find(1978, 6, 28, 21, 0, 0)).toBe('Europe_Eastern');
  expect(find(1978, 6, 28, 21, 0, 1)).toBeUndefined();
  expect(find(1984, 10, 31, 22, 59, 59)).toBe('Turkey');
  // A period with both bounds excludes its end: 22:59:59 is still Turkey, 23:00:00 no longer.
  expect(find(1984, 10, 31, 23, 0, 0)).toBeUndefined();
  expect(find(2024, 1, 1, 0, 0, 0)).toBe('Europe_Eastern');
  // A zone without any periods gives null, unlike a gap between periods, which gives undefined.
  expect(AvailableTimeZones._getMetazone([2024, 1, 1, 0, 0, 0], 'Asia/Tokyo', periods)).toBeNull();
});

it('takes the dates of a more general locale, else of English', () => {
  const dates = (name: string) => ({ dates: name }) as never;
  const elements = {
    main: { 'zh-Hant': dates('Chinese'), 'en-US': dates('English') },
  } as unknown as LocaleElements;
  // The exact tag has no entry, so its last part is dropped until one fits: zh-Hant-TW becomes
  // zh-Hant. For sr-Latn-RS nothing fits, which leaves en-US.
  expect(AvailableTimeZones.getDatesNode({ ...elements, _zqLocale_: 'zh-Hant-TW' })).toBe('Chinese');
  expect(AvailableTimeZones.getDatesNode({ ...elements, _zqLocale_: 'sr-Latn-RS' })).toBe('English');
});
