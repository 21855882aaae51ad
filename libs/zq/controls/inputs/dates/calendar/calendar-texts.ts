/** How the parts of a calendar are called in the page's language. */
import { CalendarUtils } from 'zqs/zqcalendarutils';
import { Config } from 'zqs/zqconfig';
import { IntlDateTimeConverter } from 'zqs/zqconverter-datetime';
import { cutPattern } from 'zqs/zqconverter-nativedatetime';
import { LocaleData } from 'zqs/zqlocaledata';
import { type Day, dayToIso, getDayOfMonth, getYear, type Month } from '../date-parts';
import { getThursday } from './month-days';

/** They follow the locale by themselves. */
const years = new IntlDateTimeConverter({ year: 'numeric' });
const days = new IntlDateTimeConverter({ dateStyle: 'full' });

export function formatYear(year: number): string {
  return years.format(dayToIso(getDayOfMonth(year * 12, 1)));
}

export function formatDay(day: Day): string {
  return days.format(dayToIso(day));
}

/** By the ISO standard, from 1 to 53. */
export function getWeekNumber(firstDay: Day): number {
  return years.calculateWeek(dayToIso(getThursday(firstDay)));
}

/** Whether the language names the month before the year. */
export function isMonthPriorToYear(): boolean {
  const pieces = cutPattern(days.resolvedOptions().patternFromOptions ?? '');
  const find = (letter: string) => pieces.findIndex(({ token }) => token?.startsWith(letter));
  return find('M') < find('y');
}

/** The name of a month with its year, in the order of the language. */
export function formatMonth(month: Month, monthNames: readonly string[]): string {
  const year = getYear(month);
  const names = [monthNames[month - year * 12], formatYear(year)];
  return (isMonthPriorToYear() ? names : names.reverse()).join(' ');
}

/** Letters that fit above a column of days. */
const LONGEST_WEEKDAY = 4;

/** From Sunday on: the whole names, and what fits above a column. */
export function getWeekdayNames(): { long: string[]; short: string[] } {
  const { days } = CalendarUtils.getCalendar(Config.getLocale(), 'gregory');
  const { wide, abbreviated, narrow } = days['stand-alone'];
  const hasRoom = Object.values(abbreviated).every((name) => name.length <= LONGEST_WEEKDAY);
  return { long: Object.values(wide), short: Object.values(hasRoom ? abbreviated : narrow) };
}

export function getFirstWeekday(): number {
  return LocaleData.getFirstDayOfWeek();
}

/** What the language calls a part of dates, such as "month" or "hour". */
export function getFieldName(field: Intl.DateTimeFormatPartTypes | 'weekOfYear'): string {
  const names = new Intl.DisplayNames(Config.getLocale(), { type: 'dateTimeField' });
  return names.of(field) ?? '';
}
