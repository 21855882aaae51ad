/** What a calendar turns like pages: months of days, years of months, and decades of years. */
import type { Range } from '../date-limits';
import { type Day, getDayOfMonth, getLastDay, getMonth, type Month } from '../date-parts';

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

/** Whether anything behind or before the page can be reached. The other end of the range has no say in that. */
export function canTurn(direction: 1 | -1, { start, end }: Page, reach: Range): boolean {
  return direction < 0 ? getLastDay(start - 1) >= reach.first : getDayOfMonth(end, 1) <= reach.last;
}
