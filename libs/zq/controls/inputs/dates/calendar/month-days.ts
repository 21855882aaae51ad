import { type Day, getDayOfMonth, getWeekday, type Month } from '../date-parts';

/** A month takes up to this many rows. All have as many, so that nothing moves when others show. */
export const WEEKS = 6;
export const WEEKDAYS = 7;
const THURSDAY = 4;

/**
 * The first day of the month's first row, which may lie in the month before.
 * @param firstWeekday 0 for Sunday to 6 for Saturday
 */
export function getGridStart(month: Month, firstWeekday: number): Day {
  const first = getDayOfMonth(month, 1);
  return first - getDistance(firstWeekday, getWeekday(first));
}

/** The day that tells which week a row is: wherever weeks begin, each row has one Thursday. */
export function getThursday(firstDay: Day): Day {
  return firstDay + getDistance(getWeekday(firstDay), THURSDAY);
}

/** The days from one weekday to the next time that it is another one. */
export function getDistance(from: number, to: number): number {
  return (to - from + WEEKDAYS) % WEEKDAYS;
}
