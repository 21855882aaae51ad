/*
 * Checks the arithmetic of time scales first, then the placing of labels, and last the axis that
 * draws with both. Calendar cases compare exact milliseconds, many of them in Berlin around the
 * days when clocks change, because lengths in hours and places on the clock differ there. Axis
 * cases render into a stage or a page and read back the text elements, so they depend on the
 * labels' real sizes.
 */
import { afterEach, describe, expect, it, test } from 'vitest';
import 'zqs/zqbindings';
import 'zqs/zqtimeaxis';
import { bind, travelTo } from '../../../test/page';
import { makeContext } from '../../engines/test/hands';
import { LumoTimeAxisCalendar } from '../calendar';
import { getDefaultConverters } from '../converters';
import { placeLabel } from '../interval-labels';
import { addSteps, type CustomScale } from '../time-scales';
import { TimeAxis, type TimeAxisOptions } from '../zqtimeaxis-toolkit';

const HOUR = 3_600_000;
const at = (text: string) => new Date(text).getTime();

afterEach(() => travelTo(''));

/**
 * Weeks begin on Monday here. Without a start, joined intervals count from time 0 and the search
 * for a custom start has no lower limit.
 */
function makeCalendar(start?: string) {
  const calendar = new LumoTimeAxisCalendar();
  calendar.set({
    firstDayOfWeek: 1,
    start: start ? at(start) : undefined,
    toTime: (value) => Number(value),
  });
  return calendar;
}

/** Shifts of eight hours, the first of which begins at 6 in the morning. */
const SHIFTS: CustomScale = {
  name: 'shifts',
  // The answer has to be later than the date, also at a boundary: 13:59 UTC gives 14:00, and 14:00
  // gives 22:00. Boundaries lie at 6, 14 and 22 UTC, whatever the zone of the page.
  getNextDate: (date) =>
    new Date(Math.floor((date.getTime() + 2 * HOUR) / (8 * HOUR) + 1) * 8 * HOUR - 2 * HOUR),
};

describe('the calendar', () => {
  test.each([
    ['minutes', '2026-02-11T15:47:12', '2026-02-11T15:47:00', '2026-02-11T15:48:00'],
    ['hours', '2026-02-11T15:47:12', '2026-02-11T15:00:00', '2026-02-11T16:00:00'],
    ['days', '2026-02-11T15:47:12', '2026-02-11T00:00:00', '2026-02-12T00:00:00'],
    ['weeks', '2026-02-11T15:47:12', '2026-02-09T00:00:00', '2026-02-16T00:00:00'],
    ['months', '2026-02-11T15:47:12', '2026-02-01T00:00:00', '2026-03-01T00:00:00'],
    ['quarters', '2026-02-11T15:47:12', '2026-01-01T00:00:00', '2026-04-01T00:00:00'],
    ['years', '2026-02-11T15:47:12', '2026-01-01T00:00:00', '2027-01-01T00:00:00'],
  ])('knows %s', (scale, time, start, next) => {
    const calendar = makeCalendar();
    expect([calendar.getStart(at(time), scale), calendar.getNext(at(time), scale)]).toEqual([
      at(start),
      at(next),
    ]);
    // The last millisecond of an interval still belongs to it, so its next start is the one right
    // after.
    expect(calendar.getNext(at(next) - 1, scale)).toBe(at(next));
  });

  it('has an hour twice when clocks go back, and days of their own lengths', async () => {
    await travelTo('Europe/Berlin');
    const calendar = makeCalendar();
    // Given in UTC, since 02:00 in Berlin would be ambiguous that night. The range runs from local
    // midnight to 05:00, which makes six hours with 2 twice.
    const range = { start: at('2026-10-24T22:00:00Z'), end: at('2026-10-25T04:00:00Z') };
    const hours = calendar.listIntervals(range, 'hours');
    expect(hours.map(({ start }) => new Date(start).getHours())).toEqual([0, 1, 2, 2, 3, 4]);
    const [day] = calendar.listIntervals(range, 'days');
    expect(day.end - day.start).toBe(25 * HOUR);
  });

  it('finds the start of a custom interval by what comes next alone', () => {
    const calendar = makeCalendar('2026-01-01T00:00:00Z');
    const time = at('2026-03-05T13:59:00Z');
    // The search goes back 1, 2, 4 minutes and so on. At 512 it reaches 05:27, whose next start,
    // 06:00, is no longer after the time; the one following, 14:00, is, so 06:00 is the answer.
    expect(calendar.getStart(time, SHIFTS)).toBe(at('2026-03-05T06:00:00Z'));
    expect(calendar.getStart(at('2026-03-05T14:00:00Z'), SHIFTS)).toBe(at('2026-03-05T14:00:00Z'));
    // A scale that never gets on would loop forever; the list ends after one empty interval
    // instead.
    const stuck = { name: 'stuck', getNextDate: (date: Date) => date };
    expect(calendar.listIntervals({ start: time, end: time + HOUR }, stuck)).toHaveLength(1);
  });

  it('joins intervals in the same way wherever people look', () => {
    const calendar = makeCalendar('2026-01-01T00:00:00');
    const [start, end] = [at('2026-01-01T00:00:00'), at('2026-02-01T00:00:00')];
    const all = calendar.listIntervals({ start, end }, 'minutes', 7 * HOUR);
    // The 31 days have 744 hours, so pieces of at least 7 hours can't be many more than 106.
    expect(all.length).toBeLessThan(110);
    const some = calendar.listIntervals(
      { start: start + 100 * HOUR, end: start + 150 * HOUR },
      'minutes',
      7 * HOUR,
    );
    // Both lists must cut at the same places, or labels would jump while people scroll. The part
    // asked for may begin in the middle of a piece, so its ends may only reach beyond the range.
    expect(all).toEqual(expect.arrayContaining(some));
    expect([some[0].start <= start + 100 * HOUR, some.at(-1)!.end >= start + 150 * HOUR]).toEqual([
      true,
      true,
    ]);
  });

  // The least lengths come out as 5 days, 2 weeks, 3 months and 7 days. Counting starts at the
  // interval that holds the axis start: March 28 is 86 days after January 1, and 86 % 5 is 1, so
  // its group begins on the 27th.
  it.each([
    ['days', 100, ['3/27', '4/1', '4/6', '4/11']],
    ['weeks', 300, ['3/23', '4/6']],
    ['months', 2000, ['1/1', '4/1']],
    ['hours', 150, ['3/26', '4/2', '4/9']],
  ])('joins as many %s each time, also when clocks change', async (scale, hours, days) => {
    await travelTo('Europe/Berlin');
    const calendar = makeCalendar('2026-01-01T00:00:00');
    const range = { start: at('2026-03-28T12:00:00'), end: at('2026-04-12T00:00:00') };
    const starts = calendar.listIntervals(range, scale, hours * HOUR).map(({ start }) => new Date(start));
    expect(starts.map((date) => `${date.getMonth() + 1}/${date.getDate()}`)).toEqual(days);
  });

  it.each(['hours', 'minutes'])('joins %s from each midnight on, also when clocks change', async (scale) => {
    await travelTo('Europe/Berlin');
    const calendar = makeCalendar('2026-01-01T00:00:00');
    const getHours = (start: string, end: string) =>
      calendar
        .listIntervals({ start: at(start), end: at(end) }, scale, 2.5 * HOUR)
        .map((interval) => new Date(interval.start).getHours());
    // At least 2.5 hours makes groups of 3. Their starts are set by the local clock, so they stay
    // at 0, 3 and 6 although the first group lasts two hours in March and four in October.
    expect(getHours('2026-07-01T05:00:00', '2026-07-01T14:00:00')).toEqual([3, 6, 9, 12]);
    expect(getHours('2026-03-28T22:00:00', '2026-03-29T07:00:00')).toEqual([21, 0, 3, 6]);
    expect(getHours('2026-10-24T22:00:00', '2026-10-25T07:00:00')).toEqual([21, 0, 3, 6]);
  });

  it('keeps the place in the day and, as far as it goes, in the month', () => {
    // February has no 31st, so the day falls back to the last one there is, and the time of day
    // stays.
    expect(addSteps(at('2026-01-31T14:30:00'), 'months', 1)).toBe(at('2026-02-28T14:30:00'));
    expect(addSteps(at('2026-01-31T14:30:00'), 'weeks', -1)).toBe(at('2026-01-24T14:30:00'));
  });
});

// A label of 40 pixels with 6 free on either side takes 52, so its middle stays 26 away from both
// ends. In the third case the visible part, 200 to 220, has its middle at 210, which is held back
// to 220 - 26 = 194.
test.each([
  ['in the middle of its interval', [0, 100], [0, 400], 50],
  ['in the middle of what is seen of it', [0, 400], [200, 300], 250],
  ['at the end of its interval', [0, 220], [200, 300], 194],
  ['nowhere without room', [0, 30], [0, 400], null],
])('a label stands %s', (_, [start, end], [from, to], middle) => {
  expect(placeLabel({ start, end }, { start: from, end: to }, 40, 'center')).toBe(middle);
});

/**
 * The options come last, so a case can replace any default, the range included. The texts are read
 * anew at each call and thus show the latest rendering.
 */
function makeAxis(options: TimeAxisOptions = {}, width = 300) {
  const axis = new TimeAxis(makeContext());
  const { byScale, date, dateTime } = getDefaultConverters();
  axis.getCtx().getStage().addChild(axis);
  const _resources = { converter: byScale, defaultDateConverter: date, defaultDateTimeConverter: dateTime };
  const range = { start: '2026-01-01T00:00:00', end: '2027-01-01T00:00:00', scale: 'months' };
  axis.render({ ...range, _resources, ...options }, width, 40);
  const getTexts = () => [...axis.getElem().querySelectorAll('text')].map(({ textContent }) => textContent);
  return { axis, getTexts };
}

describe('an axis', () => {
  // An unknown name counts as a scale once times are listed for it. An empty range and a start
  // that is no date can't be drawn.
  it.each([
    [{}, true],
    [{ scale: 'fortnights' }, false],
    [{ scale: 'fortnights', _cts: { fortnights: { times: [at('2026-01-01')], labels: ['1'] } } }, true],
    [{ scale: SHIFTS }, true],
    [{ end: '2026-01-01T00:00:00' }, false],
    [{ start: 'soon' }, false],
  ])('says whether it can be drawn: %o', (options, isValid) => {
    expect(makeAxis(options).axis.hasValidOptions()).toBe(isValid);
  });

  it('draws only what people see of it and what is near', () => {
    const view = { _viewStartTime: at('2026-06-01T00:00:00'), _viewEndTime: at('2026-06-01T06:00:00') };
    // An hour is about 57 pixels wide here. Six hours are in view, so 18 labels mean that some
    // beyond it are drawn too, but far from all 8760.
    const { axis, getTexts } = makeAxis({ scale: 'hours', ...view }, 500_000);
    expect(getTexts()).toHaveLength(18);
    const [text] = axis.getElem().querySelectorAll('text');
    const moved = { _viewStartTime: view._viewStartTime + HOUR, _viewEndTime: view._viewEndTime + HOUR };
    axis.render({ ...moved, _throttle: true }, 500_000, 40);
    // The element itself has to survive a small move of the view, not just its text.
    expect(text.isConnected).toBe(true);
  });

  it('never lets its labels run together', () => {
    // A year has 525,600 minutes on 300 pixels, so they must be joined until a handful of labels
    // is left.
    const { getTexts } = makeAxis({ scale: 'minutes' });
    expect(getTexts().length).toBeGreaterThan(2);
    expect(getTexts().length).toBeLessThan(10);
  });

  it('finds the finest scale whose labels fit', () => {
    const { axis } = makeAxis({ zoomOrder: ['years', 'months', 'days', 'hours'] });
    // At 1000 pixels a month gets about 80 and a day less than 3; at 20,000 a day gets about 55
    // and an hour just over 2.
    expect([100, 1000, 20_000, 900_000].map((length) => axis.findScale(length))).toEqual([
      'years',
      'months',
      'days',
      'hours',
    ]);
  });

  it('has gaps in its frame where it shows no borders', () => {
    const { axis } = makeAxis();
    const getDashes = (...sides: [boolean, boolean, boolean, boolean]) => {
      axis.setBorderVisibility(...sides);
      return axis.calcStrokeDashArray();
    };
    // The outline is 300 + 40 + 300 + 40 = 680 pixels long, and the numbers are dashes and gaps in
    // turn. An empty dash comes first where the first side is hidden: 0 drawn, 340 skipped for two
    // sides, 300 drawn, 40 skipped.
    expect(getDashes(true, true, true, true)).toBe('680');
    expect(getDashes(false, false, true, false)).toBe('0,340,300,40');
    expect(getDashes(true, false, true, false)).toBe('300,40,300,40');
  });
});

it('stands in a page, with the labels that suit its scale', async () => {
  const page = `<zq-time-axis start="2026-01-01T00:00:00" end="2026-01-01T06:00:00" scale="hours"
    style="width: 600px"></zq-time-axis>`;
  const main = await bind(page);
  const texts = [...main.querySelectorAll('text')].map(({ textContent }) => textContent);
  // The space before AM may be a narrow no-break one, depending on the language data of the
  // browser, so any white space will do.
  expect(texts).toEqual(
    ['12 AM', '1 AM', '2 AM', '3 AM', '4 AM', '5 AM'].map((text) =>
      expect.stringMatching(text.replace(' ', '\\s')),
    ),
  );
});
