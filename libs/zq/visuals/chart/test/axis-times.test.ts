/*
 * Builds time axes for given spans and widths and checks what comes out: the step and text of the
 * labels, the ticks, and the way from a time to a coordinate and back. getMixed takes a span and
 * getRegular a list of group times, and both go through getTimes. Dates are made in local time and
 * label text follows the locale of the page, so a test that switches the locale does it before it
 * makes its axis.
 */
import { afterAll, beforeAll, describe, expect, it, test } from 'vitest';
import { switchLocale, travelTo } from '../../../test/page';
import type { AxisOptions } from '../../axis/axis-options';
import { LumoTimeAxisInfo } from '../../axis/time-axis';
import { getInfo, readLabels } from './make-axis';

const { TIME_DAY, TIME_HOUR, TIME_MINUTE, TIME_MONTH_MIN, TIME_SECOND, TIME_YEAR_MIN } = LumoTimeAxisInfo;
const MORNING = new Date(2026, 11, 23, 9).getTime();

/**
 * What a caller gives is spread last and wins over the position and the buffers. Coordinates still
 * run from 0 to the width, not from 40.
 */
function getTimes(options: Partial<AxisOptions>, width = 400): LumoTimeAxisInfo {
  const common = { position: 'bottom', leftBuffer: 40, rightBuffer: 40 } as const;
  return getInfo<LumoTimeAxisInfo>({ ...common, ...options }, width);
}

/** Each item has its own time. */
function getMixed(dataMin: number, range: number, width?: number): LumoTimeAxisInfo {
  const options = { dataMin, dataMax: dataMin + range, _content: { itemCount: 11 } };
  return getTimes({ ...options, timeAxisType: 'mixedFrequency' }, width);
}

/** Items share the times of their groups. */
function getRegular(times: number[], options: Partial<AxisOptions> = {}): LumoTimeAxisInfo {
  return getTimes({ timeAxisType: 'regular', _content: { times }, ...options });
}

describe('the labels of a time axis', () => {
  test.each([
    [TIME_DAY, 3 * TIME_HOUR, TIME_HOUR],
    [23 * TIME_HOUR, TIME_HOUR, TIME_HOUR],
    [59 * TIME_MINUTE, 5 * TIME_MINUTE, TIME_MINUTE],
    [25 * TIME_SECOND, TIME_SECOND, TIME_SECOND],
    [200 * TIME_DAY, TIME_MONTH_MIN, TIME_MONTH_MIN],
    [7 * TIME_YEAR_MIN, TIME_YEAR_MIN, TIME_YEAR_MIN],
  ])('over %d ms are %d ms apart', (range, step, granularity) => {
    const info = getMixed(MORNING, range);
    expect([info._step, info._calculateGranularity()]).toEqual([step, granularity]);
  });

  // The first labels are compared only as far as a row names them, the second level in full. From
  // nine on the 23rd the next midnight is that of the 24th, so the days begin there and the months
  // with January.
  test.each<[string, number, number, string[], string[]]>([
    ['hours', MORNING, 5 * TIME_HOUR, ['9 AM', '10 AM', '11 AM', '12 PM', '1 PM', '2 PM'], ['Dec 23']],
    ['days', MORNING, 10 * TIME_DAY, ['24', '25', '26'], ['Dec 2026', 'Jan 2027']],
    ['the first of each month', MORNING, 200 * TIME_DAY, ['Jan', 'Feb', 'Mar'], ['2027']],
    ['years', MORNING, 8 * TIME_YEAR_MIN, ['2027', '2028', '2029'], []],
  ])('name %s and the periods that these lie in', async (_, start, range, moments, periods) => {
    await switchLocale('en-US');
    const info = getMixed(start, range);
    expect(readLabels(info).slice(0, moments.length)).toEqual(moments);
    expect(readLabels(info, 1)).toEqual(periods);
  });

  it('stand at whole hours, months and years where there is no room for all', () => {
    // Twenty-three hours from 9 AM end at 8 AM. The labels are six hours apart and stand at
    // multiples of six on the clock, not at 3 PM and 9 PM as they would if counted from the start.
    expect(readLabels(getMixed(MORNING, 23 * TIME_HOUR, 250))).toEqual(['12 PM', '6 PM', '12 AM', '6 AM']);
    expect(readLabels(getMixed(new Date(2026, 0, 1).getTime(), 300 * TIME_DAY, 160))).toEqual([
      'Jan',
      'Apr',
      'Jul',
      'Oct',
    ]);
    // Not even one label for every twelve hours would fit.
    expect(readLabels(getMixed(MORNING, 5 * TIME_DAY, 150))).toEqual(['24', '25', '26', '27', '28']);
  });

  it('of groups stand at these', () => {
    const months = [3, 4, 5, 6].map((month) => new Date(2026, month, 1).getTime());
    const info = getRegular(months);
    expect(info._step).toBe(TIME_MONTH_MIN);
    expect(readLabels(info)).toHaveLength(4);
    expect(info._level1Coords).toEqual(months.map((time) => info.getCoordAt(time)));
  });

  it('of groups are those that people expect where there is no room for all', async () => {
    await switchLocale('en-US');
    const minutes = Array.from({ length: 60 }, (_, i) => MORNING + i * TIME_MINUTE);
    expect(readLabels(getRegular(minutes))).toEqual(['9:00 AM', '9:15 AM', '9:30 AM', '9:45 AM']);
  });

  it('keep within their bounds', () => {
    const info = getMixed(MORNING, TIME_DAY);
    // A label of 40 around 10 reaches from -10 to 30, 10 beyond the lower bound, hence -10. Around
    // 990 it passes 1000 by 10, and around 500 it fits and gives 0.
    Object.assign(info.Options, { _minOverflowCoord: 0, _maxOverflowCoord: 1000 });
    expect([10, 500, 990].map((coord) => info._getLabelOverflow(coord, 40, false, false))).toEqual([
      -10, 0, 10,
    ]);
    // With both flags set the whole length counts on one side: 10 - 40 = -30.
    expect(info._getLabelOverflow(10, 40, true, true)).toBe(-30);
  });

  it('mark where periods begin, except the first, which has begun before', () => {
    const info = getMixed(MORNING, 2 * TIME_DAY);
    // The axis runs from nine on the 23rd to nine on the 25th. The 23rd began before it, so just
    // two midnights get a tick.
    const midnights = [24, 25].map((day) => info.getCoordAt(new Date(2026, 11, day).getTime()));
    expect(info.getMajorTickCoords()).toEqual(midnights);
    expect(info.getMinorTickCoords()).toHaveLength(readLabels(info).length);
    expect(getMixed(MORNING, 8 * TIME_YEAR_MIN).getMinorTickCoords()).toEqual([]);
  });
});

describe('places on a time axis', () => {
  it('leave out the time between groups on request', () => {
    const [monday, friday] = [new Date(2026, 5, 1).getTime(), new Date(2026, 5, 5).getTime()];
    const week = Array.from({ length: 5 }, (_, i) => monday + i * TIME_DAY);
    // Six groups make five equal spaces of 400 / 5 = 80, so the weekend takes no more room than a
    // night.
    const times = [...week, monday + 7 * TIME_DAY];
    const info = getRegular(times, { timeAxisType: 'skipGaps' });
    expect(times.map((time) => info.getCoordAt(time))).toEqual([0, 80, 160, 240, 320, 400]);
    // Friday stands at 320 and Monday, three days later, at 400. A day and a half is half of that
    // gap, so 320 + 40 = 360, and the way back must give the same time.
    expect(info.getUnboundedCoordAt(friday + 1.5 * TIME_DAY)).toBe(360);
    expect(info.getUnboundedValAt(360)).toBe(friday + 1.5 * TIME_DAY);
    expect(info.getGroupWidth()).toBe(80);
    expect(info._timeToIndex(times[5] + info._averageInterval)).toBe(6);
    expect(info._indexToTime(-1)).toBe(monday - info._averageInterval);
  });

  // With a single time the range is zero and there is nothing to divide by. The middle of 400 and
  // a width above zero are expected all the same.
  test.each([
    ['reading', getMixed(MORNING, 0)],
    ['group', getRegular([MORNING], { timeAxisType: 'skipGaps' })],
  ])('exist for a single %s, in the middle', (_, info) => {
    expect(info.getCoordAt(MORNING)).toBe(200);
    expect(info.getGroupWidth()).toBeGreaterThan(0);
  });

  it('give bars half their width at both ends', () => {
    const times = [0, 1, 2, 3].map((day) => MORNING + day * TIME_DAY);
    // Half a group at each end adds one group width to the three intervals: 400 / 4 = 100, so the
    // first bar stands at 50.
    const info = getRegular(times, { _content: { times, offset: 0.5 } });
    expect(times.map((time) => info.getCoordAt(time))).toEqual([50, 150, 250, 350]);
  });
});

describe('the calendar', () => {
  const { _calculateGranularInterval: count, _getGCDInterval: getGCD } = LumoTimeAxisInfo;

  it('counts months and years as they are', () => {
    // Boundaries are counted, not lengths: 31 January to 1 March is 29 days but two new months,
    // and the single day over New Year counts as a year.
    expect(count(new Date(2026, 0, 31), new Date(2026, 2, 1), TIME_MONTH_MIN)).toBe(2);
    expect(count(new Date(2025, 11, 31), new Date(2026, 0, 1), TIME_YEAR_MIN)).toBe(1);
    expect([getGCD([6, 9, 15]), getGCD([4, 7]), getGCD([5])]).toEqual([3, 1, 5]);
  });
});

describe('on a day that the clock makes shorter', () => {
  beforeAll(() => travelTo('America/New_York'));
  afterAll(() => travelTo(''));

  it('hours are counted and labelled by the clock', async () => {
    await switchLocale('en-US');
    // On 8 March 2026 the clock in New York goes from 2 to 3 AM. The dates are made inside the
    // test because the body of describe runs before beforeAll has changed the zone.
    const days = [8, 9].map((day) => new Date(2026, 2, day));
    expect(days[1].getTime() - days[0].getTime()).toBe(23 * TIME_HOUR);
    expect(LumoTimeAxisInfo._calculateGranularInterval(days[0], days[1], TIME_HOUR)).toBe(24);
    // Thirty-five hours that pass are 36 on the clock, so the axis ends at noon on the 9th. Adding
    // six hours of real time to the first midnight would give 7 AM instead of 6 AM.
    const texts = readLabels(getMixed(days[0].getTime(), 35 * TIME_HOUR));
    expect(texts).toEqual(['12 AM', '6 AM', '12 PM', '6 PM', '12 AM', '6 AM', '12 PM']);
  });
});

describe('the words of a time axis', () => {
  const early = new Date(2026, 0, 5, 9, 5, 7);
  test.each([
    ['en-US', 'MDY', 'Jan 5 2026', '9:05 AM'],
    ['en-GB', 'DMY', '5 Jan 2026', '09:05'],
    ['ja', 'YMD', '2026年 1月 5日', '09:05'],
    ['ko', 'YMD', '2026년 1월 5일', '오전 9:05'],
    ['de', 'DMY', '5 Jan 2026', '09:05'],
  ])('follow the locale %s', async (locale, order, date, time) => {
    await switchLocale(locale);
    const info = getMixed(MORNING, TIME_DAY);
    expect(LumoTimeAxisInfo._getDMYOrder(locale.toLowerCase())).toBe(order);
    expect([info._formatDate(early, true, true, true), info._formatTime(early, false, false)]).toEqual([
      date,
      time,
    ]);
  });

  it('tell all that there is to know of a single time', async () => {
    await switchLocale('en-US');
    const time = early.getTime();
    const months = [0, 1, 2].map((month) => new Date(2026, month, 1).getTime());
    expect(getMixed(time, TIME_DAY).formatLabel(time)).toBe('Jan 5 2026 9:05 AM');
    expect(getMixed(time, 60 * TIME_DAY).formatLabel(time)).toBe('Jan 5 2026');
    expect(getMixed(time, 8 * TIME_DAY).formatLabel(time)).toBe('Jan 5 2026 9:05 AM');
    expect(getMixed(time, TIME_MINUTE).formatLabel(time)).toBe('Jan 5 2026 9:05:07 AM');
    expect(getRegular(months).formatLabel(months[1])).toBe('Feb 2026');
  });

  it('come from the converter of the page, if it has one', () => {
    const converter = { format: (iso: string) => iso.slice(0, 4) };
    const tickLabel = { converter } as never;
    const info = getTimes({
      timeAxisType: 'mixedFrequency',
      dataMin: MORNING,
      dataMax: MORNING + TIME_HOUR,
      tickLabel,
    });
    // The converter gets ISO text and keeps the year. A set is compared because the number of
    // labels does not matter, as long as there are some.
    expect(new Set(readLabels(info))).toEqual(new Set(['2026']));
    expect(info.formatLabel(MORNING)).toBe('2026');
  });
});
