import { getISODateOffset, getTimeZoneCurrentDate } from '../zones/zone-offsets';
import { FIRST_YEAR } from './date-options';
import { _PROPERTIES_MAP, type DateToken } from './date-tokens';
import { countDays, partsToIsoString, partsToUtc, writeIsoOffset } from './iso-strings';
import { isAfternoon } from './parse-day-periods';
import { _throwWeekdayMismatch, _validateRange } from './parse-errors';
import { _getNameIndex, isNameOfDay } from './parse-names';
import type { ParseOptions } from './parse-result';
import { getDateTimeFormat } from './platform-formatters';
import type { CalendarNames } from './zqcalendarutils';

/** A letter group, and what was typed for it. */
export type TypedField = [token: string, text: string];

interface TimeFields {
  hours: number;
  minutes: number;
  seconds: number;
  milliseconds: number;
  /** The letters of an hour that runs to 24, which no day period changes. */
  htoken?: string;
}

interface DateFields {
  year?: number;
  month?: number;
  date?: number;
}

type DateParts = [year: number, month: number, date: number];

/** The hour that each of these clocks shows in place of 0. */
const HOUR_OF_ZERO: Record<string, number> = { h: 12, K: 12, k: 24 };

/** Puts a year of two digits into the hundred years that begin with the first one. */
export function _expandYear(firstYear: number, year: number): number {
  if (year >= 100) return year;
  const start = firstYear % 100;
  return firstYear - start + year + (year < start ? 100 : 0);
}

/** Hours and minutes of an offset, both with its sign. */
export function _parseTimezoneOffset(text: string): [hours: number, minutes: number] {
  const [, sign, hours, minutes = '0'] = /^([+-]?)(\d{1,2})[:.]?(\d{2})?$/.exec(text) ?? [];
  const direction = sign === '-' ? -1 : 1;
  return [direction * Number(hours), direction * Number(minutes)];
}

function validateNumber(name: string, value: number, [low, high]: [number, number]): number {
  _validateRange({ name, value, low, high, displayValue: value, displayLow: low, displayHigh: high });
  return value;
}

/** Sets a field of the time to a typed number, hours on the clock from 0 to 23. */
export function _validateTimePart(
  value: number,
  time: TimeFields,
  description: DateToken,
  token: string,
): void {
  const field = description.field as 'hours' | 'minutes' | 'seconds' | 'milliseconds';
  const zero = field === 'hours' ? HOUR_OF_ZERO[token[0]] : undefined;
  const [low, high] = description.range!;
  time[field] = value === zero ? 0 : value;
  if (zero === 24) time.htoken = token;
  _validateRange({
    name: field,
    value: time[field],
    low: 0,
    high: zero ? zero - 1 : high,
    displayValue: value,
    displayLow: low,
    displayHigh: high,
  });
}

/** What wasn't typed is of today, or the beginning of the year or month that was. */
function completeDate({ year, month, date }: DateFields, { timeZone, missingYear }: ParseOptions): DateParts {
  if (year !== undefined) return [year, month ?? 1, date ?? 1];
  const [thisYear, thisMonth, today] = getTimeZoneCurrentDate(timeZone).split('-').map(Number);
  return month === undefined
    ? [thisYear, thisMonth, date ?? today]
    : [missingYear ?? thisYear, month, date ?? 1];
}

function checkWeekday(text: string, date: DateParts, calendar: CalendarNames): void {
  const time = partsToUtc(date);
  const day = new Date(time).getUTCDay();
  if (isNameOfDay(calendar, text, day) || _getNameIndex(calendar, 'days', text, 'weekday') === day) return;
  const formatter = getDateTimeFormat(calendar.locale, {
    dateStyle: 'long',
    calendar: 'gregory',
    numberingSystem: 'latn',
    timeZone: 'UTC',
  });
  _throwWeekdayMismatch(text, formatter.format(time));
}

/** Minutes east of UTC by a typed zone; undefined for a mere name, behind which stands the converter's zone. */
function readOffset(token: string, text: string, parts: number[]): number | undefined {
  if (token === 'VV') {
    const [year, month, date, hours, minutes] = parts;
    return getISODateOffset({ year, month, date, hours, minutes }, text);
  }
  if (/^(?:Z|GMT|UTC)$/i.test(text)) return 0;
  const [offset] = /[+-]\d[\d:.]*$/.exec(text) ?? [];
  if (!offset) return undefined;
  const [hours, minutes] = _parseTimezoneOffset(offset);
  return hours * 60 + minutes;
}

/** The ISO string of the date and time that typed fields make up. It names a zone only if they do. */
export function readFields(fields: TypedField[], options: ParseOptions, calendar: CalendarNames): string {
  const date: DateFields = {};
  const time: TimeFields = { hours: 0, minutes: 0, seconds: 0, milliseconds: 0 };
  let weekday: string | undefined;
  let zone: TypedField | undefined;
  let dayPeriod: string | undefined;
  for (const [token, text] of fields) {
    const description = _PROPERTIES_MAP.get(token)!;
    switch (description.field) {
      case 'year':
        date.year = _expandYear(
          options.twoDigitYearStart ?? FIRST_YEAR,
          validateNumber('year', Number(text), description.range!),
        );
        break;
      case 'month':
        date.month = description.range
          ? validateNumber('month', Number(text), description.range)
          : _getNameIndex(calendar, 'months', text, 'month') + 1;
        break;
      case 'date':
        date.date = Number(text);
        break;
      case 'weekday':
        // One letter can stand for several days.
        if (token.length < 5) weekday = text;
        break;
      case 'dayPeriod':
        dayPeriod = text;
        break;
      case 'timeZone':
        zone = [token, text];
        break;
      case 'milliseconds':
        _validateTimePart(Number(text.padEnd(3, '0')), time, description, token);
        break;
      case 'hours':
      case 'minutes':
      case 'seconds':
        _validateTimePart(Number(text), time, description, token);
        break;
    }
  }
  const isHalfDay = time.hours < 12 && !time.htoken;
  if (dayPeriod && isHalfDay && isAfternoon(calendar, dayPeriod, time, options.dayPeriod)) time.hours += 12;
  const dateParts = completeDate(date, options);
  validateNumber('date', dateParts[2], [1, countDays(dateParts[0], dateParts[1])]);
  if (weekday) checkWeekday(weekday, dateParts, calendar);
  const parts = [...dateParts, time.hours, time.minutes, time.seconds, time.milliseconds];
  const offset = zone && readOffset(...zone, parts);
  const designator = offset === undefined ? '' : writeIsoOffset(offset);
  return partsToIsoString(parts) + designator;
}
