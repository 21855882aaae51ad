import { TIME_DAY, TIME_HOUR, TIME_MINUTE, TIME_MONTH_MIN, TIME_SECOND, TIME_YEAR_MIN } from './time-steps';

/** The periods that the second row of labels names, by the unit of the first row. Years need none. */
export function getPeriodUnit(granularity: number): number | null {
  if (granularity === TIME_YEAR_MIN) return null;
  if (granularity === TIME_MONTH_MIN) return TIME_YEAR_MIN;
  return granularity === TIME_DAY ? TIME_MONTH_MIN : TIME_DAY;
}

/** Of how many units, counted from the start of a day, a month or a year, one may get a label. */
const MULTIPLES = new Map<number, readonly number[]>([
  [TIME_YEAR_MIN, [1, 2, 5, 10, 20, 50, 100]],
  [TIME_MONTH_MIN, [1, 2, 3, 6]],
  [TIME_DAY, [1, 2, 5, 10, 15]],
  [TIME_HOUR, [1, 2, 3, 6, 12]],
  [TIME_MINUTE, [1, 5, 15, 30]],
  [TIME_SECOND, [1, 5, 15, 30]],
]);

/** How many units have gone by since the start of the day, the month or the year. */
function countInPeriod(date: Date, unit: number): number {
  if (unit === TIME_YEAR_MIN) return date.getFullYear();
  if (unit === TIME_MONTH_MIN) return date.getMonth();
  if (unit === TIME_DAY) return date.getDate() - 1;
  const seconds = date.getHours() * 3600 + date.getMinutes() * 60 + date.getSeconds();
  return (seconds * TIME_SECOND) / unit;
}

/** The last days of a month would stand too close to the first of the next one. */
function isAtMonthEnd(date: Date, multiple: number): boolean {
  const daysInMonth = new Date(date.getFullYear(), date.getMonth() + 1, 0).getDate();
  return multiple > 1 && date.getDate() - 1 + multiple > daysInMonth;
}

/**
 * Chooses the times that get a label, at distances that people expect: every third hour or month rather than every
 * fifth. Gives their indexes, or null if even the widest of those distances would be too small.
 * @param hasRoom whether the labels of some times can stand beside each other
 */
export function chooseTimes(
  times: readonly number[],
  unit: number,
  hasRoom: (indexes: readonly number[]) => boolean,
): number[] | null {
  const dates = times.map((time) => new Date(time));
  for (const multiple of MULTIPLES.get(unit)!) {
    const isWhole = (date: Date) =>
      countInPeriod(date, unit) % multiple === 0 && !(unit === TIME_DAY && isAtMonthEnd(date, multiple));
    const fitting = dates.flatMap((date, i) => (isWhole(date) ? i : []));
    // Few times in sight may have none of the wider distances.
    if (fitting.length === 0) return null;
    if (hasRoom(fitting)) return fitting;
  }
  return null;
}
