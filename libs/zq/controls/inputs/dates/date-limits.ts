/** Turns the limits of a field into days and times that can be picked. */
import type { ConverterInstance } from 'zqs/zqconverter';
import { IntlConverterUtils } from 'zqs/zqconverterutils-i18n';
import { type Clock, findShownClock } from './clock';
import { type Day, getDayOfMonth, getLastDay, isoToDay, toMonth } from './date-parts';

/** What a field is limited to: ISO strings. One that is only a time holds for each day. */
export interface Limits {
  min?: string | null;
  max?: string | null;
}

/** Both ends belong to it. */
export interface Range {
  first: number;
  last: number;
}

/** What ISO strings can name. */
const ALL_DAYS: Range = { first: isoToDay('0001-01-01'), last: isoToDay('9999-12-31') };
const LAST_MINUTE = 24 * 60 - 1;

/** The days that are within the limits, as the user sees them. */
export function getDayRange({ min, max }: Limits, converter: ConverterInstance): Range {
  const toDay = (limit: string | null | undefined, none: Day) => {
    const shown = limit?.startsWith('T') ? undefined : findShownClock(limit, converter);
    return shown ? isoToDay(shown) : none;
  };
  return { first: toDay(min, ALL_DAYS.first), last: toDay(max, ALL_DAYS.last) };
}

/** The times, in minutes since midnight, that are within the limits on the day of the clock. */
export function getTimeRange({ min, max }: Limits, clock: Clock, converter: ConverterInstance): Range {
  const [day] = clock.split('T');
  const toMinutes = (limit: string | null | undefined, none: number, round: (minutes: number) => number) => {
    const shown = findShownClock(limit, converter);
    if (!shown || !(limit!.startsWith('T') || shown.startsWith(day))) return none;
    const { hours, minutes, seconds } = IntlConverterUtils._dateTime(shown, ['hours', 'minutes', 'seconds']);
    return round(hours * 60 + minutes + seconds / 60);
  };
  return { first: toMinutes(min, 0, Math.ceil), last: toMinutes(max, LAST_MINUTE, Math.floor) };
}

/** The year that one half of a range stands for. One that begins with "c" counts from the year that shows. */
function readYear(half: string | undefined, presentYear: number, shownYear?: number): number | undefined {
  const isFromShown = /^\s*c[+-]/.test(half ?? '');
  const number = Number.parseInt(isFromShown ? half!.trim().slice(1) : (half ?? ''), 10);
  const base = isFromShown ? shownYear : /[+-]/.test(half ?? '') ? presentYear : 0;
  return Number.isNaN(number) || base === undefined ? undefined : base + number;
}

/**
 * The years that a text such as "1990:2030", "-10:+5" or "c-10:c+10" offers: whole ones, or years before and after the
 * present one or the one that shows. Without a second half they end with the present year.
 */
export function getOfferedYears(text: string, presentYear: number, shownYear: number): Range {
  const [first, last] = text.split(':').map((half) => readYear(half, presentYear, shownYear));
  const start = first ?? presentYear;
  return { first: start, last: Math.max(start, last ?? presentYear) };
}

/**
 * The days that a calendar goes to: those of a range, in the years of such a text. What counts from the year that shows
 * sets no end.
 */
export function getReach(
  { first, last }: Range,
  text: string | null | undefined,
  presentYear: number,
): Range {
  const [firstYear, lastYear] = (text ?? '').split(':').map((half) => readYear(half, presentYear));
  return {
    first: firstYear === undefined ? first : Math.max(first, getDayOfMonth(toMonth(firstYear, 0), 1)),
    last: lastYear === undefined ? last : Math.min(last, getLastDay(toMonth(lastYear, 11))),
  };
}
