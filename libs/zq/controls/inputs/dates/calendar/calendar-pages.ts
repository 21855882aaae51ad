/** What a calendar turns like pages: months of days, years of months, and decades of years. */
import { getYearLimits, type Range } from '../date-limits';
import {
  type Day,
  getDayOfMonth,
  getDayParts,
  getLastDay,
  getMonth,
  getYear,
  type Month,
} from '../date-parts';

/** What shows to choose from. */
export type CalendarView = 'day' | 'month' | 'year';

export const MONTHS = 12;
export const YEARS = 10;

/** The months that one choice stands for. */
export const CHOICE_MONTHS = { month: 1, year: MONTHS };
/** By how many months each view turns. */
export const PAGE_MONTHS = { day: 1, month: MONTHS, year: YEARS * MONTHS };

/** The months that show, without the one at the end. */
export interface Page {
  start: Month;
  end: Month;
}

/** The year or decade that the day is in. */
export function getChoicePage(view: 'month' | 'year', day: Day): Page {
  const size = PAGE_MONTHS[view];
  const start = Math.floor(getMonth(day) / size) * size;
  return { start, end: start + size };
}

/** Whether anything behind or before the page can be chosen. The other end of the range has no say in that. */
export function canTurn(
  direction: 1 | -1,
  { start, end }: Page,
  { range, today, yearRange }: { range: Range; today: Day; yearRange?: string | null },
): boolean {
  const years = getYearLimits(yearRange, getDayParts(today).fullYear);
  return direction < 0
    ? getLastDay(start - 1) >= range.first && getYear(start - 1) >= years.first
    : getDayOfMonth(end, 1) <= range.last && getYear(end) <= years.last;
}
