import { Config } from 'zqs/zqconfig';
import { LocaleData, type LocaleElements } from '../zqlocaledata';
import { _clearTime } from './iso-comparison';
import {
  _IsoStrParts,
  _isoToLocalDateIgnoreTimezone,
  dateToLocalIso,
  getISOStrFormatType,
  isoToLocalDate,
  partsToUtc,
} from './iso-strings';
import { NativeParserImpl } from './native-parser';
import { getDateTimeFormat, getRelativeTimeFormat } from './platform-formatters';

type Unit = 'second' | 'minute' | 'hour' | 'day' | 'week' | 'month' | 'year';
/** "always" writes numbers, "auto" words where the language has them: "tomorrow". */
type Numeric = 'always' | 'auto';

export interface RelativeDateOptions {
  /** Names the day as in "tomorrow at 3 PM" or "Friday", in place of an amount of time. */
  calendar?: boolean;
  /** For amounts; by their size when absent. */
  unit?: Unit;
  numeric?: Numeric;
  /** Leaves out the time of a named day, as for values that have none. */
  dateOnly?: boolean;
  /** The zone whose clocks show a value that names no zone itself; the device's own when absent. */
  timeZone?: string;
}

/** An amount of time in each unit. */
type Units = Record<Unit | 'millisecond', number>;

const DAY = 86_400_000;
const DAYS_OF_MONTH = 365.2425 / 12;

/** A unit serves for amounts below its threshold. */
const THRESHOLDS = { s: 60, m: 60, h: 24, d: 7, w: 4, M: 12 };

function formatAmount(amount: number, unit: Unit, numeric: Numeric): string {
  return getRelativeTimeFormat(Config.getLocale(), { numeric, numberingSystem: 'latn' }).format(amount, unit);
}

/** The platform's formatter for wall clocks, which are passed on as if they showed UTC. */
function getFormatter(options: Intl.DateTimeFormatOptions): Intl.DateTimeFormat {
  const common = { timeZone: 'UTC', calendar: 'gregory', numberingSystem: 'latn' };
  return getDateTimeFormat(Config.getLocale(), { ...options, ...common });
}

function findUnit({ second, minute, hour, day, week, month }: Units): Unit {
  if (second < THRESHOLDS.s) return 'second';
  if (minute < THRESHOLDS.m) return 'minute';
  if (hour < THRESHOLDS.h) return 'hour';
  if (day < THRESHOLDS.d) return 'day';
  if (week < THRESHOLDS.w) return 'week';
  return month < THRESHOLDS.M ? 'month' : 'year';
}

/**
 * Writes dates as seen from now, such as "in 3 hours" or "tomorrow at 15:00". The values that its parts compare are
 * wall clocks of the device, so that clock changes don't count as time.
 */
export class RelativeDateTimeFormatter {
  static format(isoString: string, options: RelativeDateOptions = {}): string {
    const { calendar, unit, numeric = 'always', dateOnly = !isoString.includes('T') } = options;
    const bundle = LocaleData.__getBundle();
    const localValue = RelativeDateTimeFormatter._convertToLocalDate(isoString, options, bundle);
    const clocks = [dateToLocalIso(new Date()), localValue];
    // Dates without a time are whole days apart.
    const [now, value] = dateOnly ? clocks.map(_clearTime) : clocks;
    if (calendar) return RelativeDateTimeFormatter._formatRelativeCalendar(now, value, dateOnly);
    // In words, the Sunday that follows a Monday is this week, though nearly seven days away.
    const [date1, date2] = [now, value].map(_isoToLocalDateIgnoreTimezone);
    const isThisWeek = unit === 'week' && numeric === 'auto';
    if (isThisWeek && RelativeDateTimeFormatter._isSameWeek(date1, date2)) {
      return formatAmount(0, 'week', 'auto');
    }
    const isToday = dateOnly && value === now;
    return RelativeDateTimeFormatter._formatRelativeImplicit(
      now,
      value,
      unit ?? (isToday ? 'day' : null),
      numeric,
    );
  }

  /** What clocks of the device show at the time of a value. */
  static _convertToLocalDate(
    isoString: string,
    options: { timeZone?: string },
    bundle: LocaleElements,
  ): string {
    if (getISOStrFormatType(isoString) !== 'local') return dateToLocalIso(isoToLocalDate(isoString));
    if (!options.timeZone) return isoString;
    return RelativeDateTimeFormatter._convertFromTimeZone(isoString, options, bundle);
  }

  /** As `_convertToLocalDate`, for what clocks of the options' zone show. */
  static _convertFromTimeZone(
    isoString: string,
    { timeZone }: { timeZone?: string },
    bundle: LocaleElements,
  ): string {
    const { value } = NativeParserImpl.parseImpl(isoString, '', { isoStrFormat: 'zulu', timeZone }, bundle);
    return dateToLocalIso(isoToLocalDate(value));
  }

  static _formatRelativeImplicit(
    now: string,
    value: string,
    unit?: Unit | null,
    numeric: Numeric = 'always',
  ): string {
    const difference = RelativeDateTimeFormatter._getTimeDiff(value, now);
    const units = RelativeDateTimeFormatter._getUnits(Math.abs(difference));
    const chosen = unit ?? findUnit(units);
    // In words, days begin at midnight: late on Saturday isn't "yesterday" on Monday morning.
    if (chosen === 'day' && numeric === 'auto')
      return formatAmount(RelativeDateTimeFormatter._getTimeDiff(value, now, true) / DAY, chosen, numeric);
    return formatAmount(difference < 0 ? -units[chosen] : units[chosen], chosen, numeric);
  }

  static _formatRelativeCalendar(now: string, value: string, dateOnly: boolean): string {
    const days = RelativeDateTimeFormatter._getTimeDiff(value, now, true) / DAY;
    const time = partsToUtc(_IsoStrParts(value));
    if (days < -1 || days > 6) {
      return getFormatter({ year: 'numeric', month: 'numeric', day: 'numeric' }).format(time);
    }
    const date =
      days > 1 ? getFormatter({ weekday: 'long' }).format(time) : formatAmount(days, 'day', 'auto');
    if (dateOnly) return date;
    const clock = getFormatter({ hour: 'numeric', minute: 'numeric' }).format(time);
    return date + RelativeDateTimeFormatter._getAtString() + clock;
  }

  /** Milliseconds from the second to the first; with the flag, between the midnights that begin their days. */
  static _getTimeDiff(isoString1: string, isoString2: string, isCalendar = false): number {
    const [time1, time2] = [isoString1, isoString2].map((isoString) => {
      const parts = _IsoStrParts(isoString);
      return partsToUtc(isCalendar ? parts.slice(0, 3) : parts);
    });
    return time1 - time2;
  }

  /** An amount of milliseconds in each of the units, rounded. */
  static _getUnits(milliseconds: number): Units {
    const months = milliseconds / DAY / DAYS_OF_MONTH;
    return {
      millisecond: milliseconds,
      second: Math.round(milliseconds / 1000),
      minute: Math.round(milliseconds / 60_000),
      hour: Math.round(milliseconds / 3_600_000),
      day: Math.round(milliseconds / DAY),
      week: Math.round(milliseconds / DAY / 7),
      month: Math.round(months),
      year: Math.round(months / 12),
    };
  }

  /** What the language puts between a date and a time, such as " at ". */
  static _getAtString(): string {
    const now = Date.now();
    const parts = getFormatter({ dateStyle: 'long', timeStyle: 'short' }).formatToParts(now);
    const timeStart = parts.findIndex(({ type }) => type === 'hour' || type === 'dayPeriod');
    const beforeTime = parts.slice(0, timeStart).map(({ value }) => value);
    // The date itself can end in a word, as in Russian, which other words for a day don't have.
    const date = getFormatter({ dateStyle: 'long' }).format(now);
    const text = beforeTime.join('');
    // Where the time comes first, as in Vietnamese, a word can still introduce it.
    return text.startsWith(date) ? text.slice(date.length) : ` ${beforeTime.at(-1) ?? ''}`;
  }

  static _isSameWeek(date1: Date, date2: Date): boolean {
    const [first, second] = date1 <= date2 ? [date1, date2] : [date2, date1];
    const days =
      RelativeDateTimeFormatter._getTimeDiff(dateToLocalIso(second), dateToLocalIso(first), true) / DAY;
    return days + RelativeDateTimeFormatter._getDayIndex(first.getDay()) <= 6;
  }

  /** The position of a weekday, 0 for Sunday, in the weeks of the current region. */
  static _getDayIndex(day: number): number {
    return (day - LocaleData.getFirstDayOfWeek() + 7) % 7;
  }
}
