/** What pickers compute: days, limits and wheels. */
import { describe, expect, it, test } from 'vitest';
import { IntlDateTimeConverter } from 'zqs/zqconverter-datetime';
import { getDayByKey } from '../dates/calendar/calendar-keys';
import { type CalendarView, canTurn } from '../dates/calendar/calendar-pages';
import { getWeekNumber } from '../dates/calendar/calendar-texts';
import { _getMetaData } from '../dates/calendar/day-meta-data';
import { getDayRange, getOfferedYears, getReach, getTimeRange } from '../dates/date-limits';
import { addMonths, dayToIso, isoToDay, toMonth } from '../dates/date-parts';
import { _getTimePickerConverter } from '../dates/wheels/time-converter';
import { getIncrementMinutes, splitTimeIncrement } from '../dates/wheels/time-increment';
import { _getTimePositioning, getTimeLayout } from '../dates/wheels/time-layout';
import { TimePickerModel, type WheelName } from '../dates/wheels/time-model';

/**
 * The widest span of days, and what getDayRange returns when neither limit names a day. Days are
 * plain numbers, so they can be compared and subtracted.
 */
const ALL = { first: isoToDay('0001-01-01'), last: isoToDay('9999-12-31') };

// A day that the target month lacks becomes that month's last: January 31 gives February 29 in
// 2024 but February 28 in 1900, which was no leap year. The year 99 is here because the Date
// constructor takes years below 100 as 19xx.
test.each([
  ['2024-01-31', 1, '2024-02-29'],
  ['2024-03-31', -1, '2024-02-29'],
  ['2024-12-15', 1, '2025-01-15'],
  ['1900-01-31', 1, '1900-02-28'],
  ['0099-12-31', 1, '0100-01-31'],
])('%s and %i months give %s', (start, months, end) => {
  expect(dayToIso(addMonths(isoToDay(start), months))).toBe(end);
});

// A week belongs to the year that holds its Thursday. January 3, 2021 is a Sunday whose Thursday
// was December 31, so it is still in week 53, and week 1 begins a day later.
test.each([
  ['2021-01-03', 53],
  ['2021-01-04', 1],
  ['2020-12-31', 53],
  ['2016-01-03', 53],
])('%s is in week %i', (date, week) => {
  // In weeks that begin on Monday, the day before a Sunday's row would begin another week.
  const day = isoToDay(date);
  // getUTCDay counts from Sunday as 0, so the shift gives 0 for Monday and 6 for Sunday:
  // 2021-01-03 goes back to 2020-12-28. A date without a time is parsed as UTC, so the weekday
  // doesn't depend on the machine's time zone.
  const monday = day - ((new Date(date).getUTCDay() + 6) % 7);
  expect(getWeekNumber(monday)).toBe(week);
});

describe('a calendar', () => {
  const today = isoToDay('2024-05-14');
  // Takes months from 1, as people write them, and passes them on from 0. The end is exclusive,
  // and a count of 120 makes a page of ten years.
  const page = (year: number, month: number, count = 1) => {
    const start = toMonth(year, month - 1);
    return { start, end: start + count };
  };

  // A page may be turned to if at least one of its days is within reach. With February 10 as the
  // first day, March turns back to February, but February doesn't turn to January. The years
  // narrow this further: "-5:+0" counts from 2024 and stops at its December, while "c-5:c+5" moves
  // along with the page shown and so still lets 2054 go on.
  it.each([
    [-1, page(2024, 3), { first: isoToDay('2024-02-10'), last: ALL.last }, null, true],
    [-1, page(2024, 2), { first: isoToDay('2024-02-10'), last: ALL.last }, null, false],
    // The other limit has no say.
    [1, page(2024, 5), { first: isoToDay('2024-06-05'), last: ALL.last }, null, true],
    [-1, page(2024, 5), { first: ALL.first, last: isoToDay('2006-05-14') }, null, true],
    [1, page(2024, 1, 2), { first: ALL.first, last: isoToDay('2024-03-15') }, null, true],
    [1, page(2024, 2, 2), { first: ALL.first, last: isoToDay('2024-03-15') }, null, false],
    [-1, page(2020, 1, 120), ALL, '2020:2040', false],
    [1, page(2020, 1, 120), ALL, '2020:2040', true],
    [1, page(2024, 12), ALL, '-5:+0', false],
    [1, page(2054, 12), ALL, 'c-5:c+5', true],
  ] as const)(
    'turns %i from %o in %o with the years %s: %s',
    (direction, shown, range, yearRange, expected) => {
      expect(canTurn(direction, shown, getReach(range, yearRange, 2024))).toBe(expected);
    },
  );

  // Plain offsets count from this year, 2025, and those with a c from the year shown, 2000. A
  // single year runs up to this year, and a range written backwards shrinks to its first year.
  it.each([
    ['c-10:c+10', { first: 1990, last: 2010 }],
    ['-5:+5', { first: 2020, last: 2030 }],
    ['1990', { first: 1990, last: 2025 }],
    ['2030:2020', { first: 2030, last: 2030 }],
  ])('offers the years %s', (text, years) => {
    expect(getOfferedYears(text, 2025, 2000)).toEqual(years);
  });

  interface Situation {
    shiftKey?: boolean;
    view?: CalendarView;
    isLeftToRight?: boolean;
  }

  // May 14, 2024 is a Tuesday, so in weeks from Monday Home goes to the 13th and End to the 19th.
  // Views of months and years keep the day of the month. Down in the month view moves by three
  // months, and Page Down in the year view by ten years.
  it.each<[string, Situation, string]>([
    ['ArrowRight', {}, '2024-05-15'],
    ['ArrowRight', { isLeftToRight: false }, '2024-05-13'],
    ['ArrowUp', {}, '2024-05-07'],
    ['Home', {}, '2024-05-13'],
    ['End', {}, '2024-05-19'],
    ['PageUp', {}, '2024-04-14'],
    ['PageDown', { shiftKey: true }, '2025-05-14'],
    ['ArrowDown', { view: 'month' }, '2024-08-14'],
    ['Home', { view: 'month' }, '2024-01-14'],
    ['ArrowLeft', { view: 'year' }, '2023-05-14'],
    ['PageDown', { view: 'year' }, '2034-05-14'],
  ])('goes by %s with %o to %s', (key, { shiftKey = false, ...others }, date) => {
    // The row's own surroundings come last and so replace these defaults.
    const surroundings = { view: 'day' as const, isLeftToRight: true, firstWeekday: 1, ...others };
    expect(dayToIso(getDayByKey(today, { key, shiftKey }, surroundings)!)).toBe(date);
  });
});

test('limits are those that the user sees', () => {
  const inTokyo = new IntlDateTimeConverter({
    timeZone: 'Asia/Tokyo',
    dateStyle: 'short',
    timeStyle: 'short',
  });
  // 20:00 UTC on May 10 is 05:00 on May 11 in Tokyo, so the first day is the 11th. The maximum has
  // a time but no date and therefore limits no day.
  const limits = { min: '2024-05-10T20:00:00Z', max: 'T17:00:00' };
  expect(getDayRange(limits, inTokyo)).toEqual({ first: isoToDay('2024-05-11'), last: ALL.last });
  // A limit that cannot be read counts as none, just like null.
  expect(getDayRange({ min: 'soon', max: null }, inTokyo)).toEqual(ALL);
  // Minutes since midnight: 5 * 60 = 300 and 17 * 60 = 1020. The minimum binds only on its own
  // day, so the next day starts at 0, while the maximum without a date holds on both.
  expect(getTimeRange(limits, '2024-05-11T12:00:00', inTokyo)).toEqual({ first: 300, last: 1020 });
  expect(getTimeRange(limits, '2024-05-12T12:00:00', inTokyo)).toEqual({ first: 0, last: 1020 });
});

test('metadata of a day is found by its keys, the exact ones first', () => {
  const record = { 2024: { 5: { 1: { disabled: true } }, '*': { 1: { className: 'first' } } }, '*': {} };
  expect(_getMetaData(record, 0, [2024, 5, 1])).toEqual({ disabled: true });
  expect(_getMetaData(record, 0, [2024, 6, 1])).toEqual({ className: 'first' });
  // The exact key "a" leads nowhere, so the search has to come back and try "*" instead of
  // stopping there.
  expect(_getMetaData({ a: {}, '*': { b: { c: 1 } } }, 0, ['a', 'b'])).toEqual({ c: 1 });
  expect(_getMetaData(null, 0, [2024, 5, 2])).toBeUndefined();
});

// An increment is written as hours, minutes, seconds and milliseconds, and is used in whole
// minutes. A missing one counts as 1.
describe('a time increment', () => {
  it.each([
    ['00:15:00:000', 15],
    ['01:30:00:000', 90],
    // Nothing shorter than a minute can be picked.
    ['00:00:30:000', 1],
    [undefined, 1],
  ])('%s has %s minutes', (text, minutes) => {
    expect(getIncrementMinutes(text)).toBe(minutes);
  });

  // A zero increment would never advance, and the four parts are required exactly: neither two nor
  // five will do.
  it.each([
    ['00:00:00:000', 'timeIncrement must have a non 00:00:00:000 value'],
    ['00:15', 'timeIncrement value should be in the format of hh:mm:ss:SSS'],
    ['00:15:00:000:0', 'timeIncrement value should be in the format of hh:mm:ss:SSS'],
  ])('is not %s', (text, message) => {
    expect(() => splitTimeIncrement(text)).toThrow(message);
  });
});

// Wheels are numbered in the order of the pattern, without its date and seconds. The quoted 'at'
// contains an a that must not be taken for AM/PM. In Arabic and Hebrew hour and minute change
// places with each other, while AM/PM keeps its own; without a minute nothing changes.
test.each([
  ['h:mm a', 'en', { hour: 0, minute: 1, ampm: 2 }],
  ['a h:mm', 'ko', { ampm: 0, hour: 1, minute: 2 }],
  ["d. MMMM 'at' HH:mm:ss", 'de', { hour: 0, minute: 1 }],
  ['h:mm a', 'ar', { hour: 1, minute: 0, ampm: 2 }],
  ['H:mm', 'he', { hour: 1, minute: 0 }],
  ['h a', 'ar', { hour: 0, ampm: 1 }],
])('the wheels for %s in %s stand at %o', (pattern, locale, places) => {
  expect(_getTimePositioning(pattern, locale)).toEqual(places);
});

// Only the parts of the time are kept, so the text has no date although the options ask for one.
// The pattern accepts any white space before PM, because Intl may put a narrow no-break space
// there. Options without a time part are an error.
test('the time of a converter is that beside its date', () => {
  const time = (options: object) => _getTimePickerConverter(new IntlDateTimeConverter(options));
  expect(time({ dateStyle: 'short', timeStyle: 'short' }).format!('2024-05-14T14:30:00')).toMatch(
    /^2:30\sPM$/,
  );
  expect(
    time({ day: '2-digit', hour: '2-digit', minute: '2-digit', hour12: false }).format!('T14:30:00'),
  ).toBe('14:30');
  expect(() => time({ day: 'numeric', month: 'numeric' })).toThrow(
    'Empty object for creating a time picker converter',
  );
  // An application's own says nothing of its parts.
  expect(_getTimePickerConverter({ parse: (text) => text }).format!('T14:30:00')).toMatch(/2:30\sPM/);
});

describe('wheels', () => {
  // Times are minutes since midnight, and both ends belong to the range: 23 * 60 + 59 = 1439.
  const ALL_DAY = { first: 0, last: 1439 };
  const at = (hours: number, minutes: number) => hours * 60 + minutes;

  function makeTime(
    pattern: string,
    settings: Partial<TimePickerModel> & { value: number },
  ): TimePickerModel {
    const time = new TimePickerModel(getTimeLayout(new IntlDateTimeConverter({ pattern })));
    // The settings follow the defaults, so a test names only what differs from a whole day in
    // steps of one minute.
    time.setProperties({ range: ALL_DAY, increment: 1, ...settings });
    return time;
  }

  /** What stands around the middle of a wheel. */
  function show(time: TimePickerModel, name: WheelName): (string | undefined)[] {
    // Reads relative to the current position, since positions are not indexes into the texts.
    // Undefined means that the wheel has ended there.
    const wheel = time.getWheelModel(name)!;
    return [-2, -1, 0, 1, 2].map((offset) => wheel.getText(wheel.position + offset));
  }

  const turn = (time: TimePickerModel, name: WheelName, steps: number) => {
    const wheel = time.getWheelModel(name)!;
    wheel.turnTo(wheel.position + steps);
  };

  it('show the clock that the converter writes, in its steps', () => {
    const time = makeTime('h:mm a', { value: at(14, 45), increment: 15 });
    // The hours go round, so 12 stands before 1. The four quarters and the two halves of the day
    // don't, and end in undefined. Midnight is 00 with HH but 24 with kk.
    expect(show(time, 'hour')).toEqual(['12', '1', '2', '3', '4']);
    expect(show(time, 'minute')).toEqual(['15', '30', '45', undefined, undefined]);
    expect(show(time, 'ampm')).toEqual([undefined, 'AM', 'PM', undefined, undefined]);
    expect(show(makeTime('HH:mm', { value: at(0, 5) }), 'hour')).toEqual(['22', '23', '00', '01', '02']);
    expect(show(makeTime('kk:mm', { value: at(0, 5) }), 'hour')).toEqual(['22', '23', '24', '01', '02']);
  });

  // Counts the different minutes that the steps can meet: 60 / 15 = 4, while steps of 90 minutes
  // meet only 00 and 30. Whole hours leave a single position.
  it.each([
    [5, 12],
    [15, 4],
    [90, 2],
    [60, 1],
    [720, 1],
  ])('have with steps of %i minutes %i positions for the minute', (increment, size) => {
    expect(makeTime('HH:mm', { value: 0, increment }).getWheelModel('minute')!.size).toBe(size);
    expect(makeTime('h:mm a', { value: 0, increment }).getWheelModel('hour')!.size).toBeGreaterThan(0);
  });

  it('change only what is turned, and show the rest as it is', () => {
    const time = makeTime('HH:mm', { value: at(10, 7), increment: 5 });
    // 10:07 is no multiple of 5, so 07 takes the place of 05 instead of being rounded.
    expect(show(time, 'minute')).toEqual(['55', '00', '07', '10', '15']);
    // A turn by no steps must neither round the 07 nor count as the user's choice, or the minute
    // would not follow to 20 below.
    turn(time, 'minute', 0);
    turn(time, 'hour', 1);
    expect(time.value).toBe(at(11, 7));
    // Another value comes from outside. The hour is in the user's hand.
    time.setProperties({ value: at(8, 20), range: ALL_DAY, increment: 5 });
    expect(time.value).toBe(at(11, 20));
    // Forgets which wheels were turned. The same call as before now takes the hour from outside,
    // too.
    time.reset();
    time.setProperties({ value: at(8, 20), range: ALL_DAY, increment: 5 });
    expect(time.value).toBe(at(8, 20));
  });

  it('go around by the shorter way, and from an end only back', () => {
    const time = makeTime('h:mm a', { value: at(1, 55), increment: 5 });
    const minute = time.getWheelModel('minute')!;
    const start = minute.position;
    time.setProperties({ value: at(1, 5), range: ALL_DAY, increment: 5 });
    // From 55 by 00 to 05 is two steps forward, against ten back. The position runs on past the
    // hour instead of jumping.
    expect(minute.position - start).toBe(2);
    turn(time, 'ampm', 3);
    expect([time.value, show(time, 'ampm')[2]]).toEqual([at(13, 5), 'PM']);
  });

  it('end at the limits, in whole steps', () => {
    const range = { first: at(8, 10), last: at(17, 0) };
    const time = makeTime('HH:mm', { value: at(16, 30), range, increment: 15 });
    turn(time, 'hour', 1);
    // One hour on from 16:30 would be 17:30, beyond the limit, so the minute gives way and shows
    // 00.
    expect([time.value, show(time, 'minute')[2]]).toEqual([at(17, 0), '00']);
    const hour = time.getWheelModel('hour')!;
    // From 17, ten back is 7, before the first hour, and nine back is 8, where 8:10 still leaves
    // something to pick. One further is 18, after the end.
    expect([-10, -9, 0, 1].map((offset) => hour.isDisabled(hour.position + offset))).toEqual([
      true,
      false,
      false,
      true,
    ]);
    turn(time, 'hour', -12);
    // Twelve hours back lands at 5:00, below the limit. The limit of 8:10 is itself no whole step,
    // so the first quarter after it is taken: 8:15.
    expect(time.value).toBe(at(8, 15));
  });

  it('go to what is typed', () => {
    const time = makeTime('h:mm a', { value: at(1, 0) });
    const type = (name: WheelName, text: string) => {
      for (const character of text) time.getWheelModel(name)!.type(character);
    };
    type('minute', '45');
    type('hour', '11');
    type('ampm', 'p');
    expect(time.value).toBe(at(23, 45));
    // Leaves 1 of the typed 11. The afternoon stays, so 1:45 PM is 13:45.
    time.getWheelModel('hour')!.eraseLast();
    expect(time.value).toBe(at(13, 45));
    // A third digit begins anew.
    type('minute', '7');
    expect(time.value).toBe(at(13, 7));
  });
});
