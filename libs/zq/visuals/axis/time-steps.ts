/** The calendar of time axes. Months and years are stepped through as they are, whatever their length. */

export const TIME_SECOND = 1000;
export const TIME_MINUTE = 60 * TIME_SECOND;
export const TIME_HOUR = 60 * TIME_MINUTE;
export const TIME_DAY = 24 * TIME_HOUR;
export const TIME_WEEK = 7 * TIME_DAY;
export const TIME_MONTH_MIN = 28 * TIME_DAY;
export const TIME_MONTH_MAX = 31 * TIME_DAY;
export const TIME_QUARTER_MIN = 90 * TIME_DAY;
export const TIME_YEAR_MIN = 365 * TIME_DAY;
export const TIME_YEAR_MAX = 366 * TIME_DAY;

/** From the largest unit to the smallest. Months and years are known by their least length. */
const UNITS = [TIME_YEAR_MIN, TIME_MONTH_MIN, TIME_DAY, TIME_HOUR, TIME_MINUTE, TIME_SECOND];

/** With this many of a unit in sight, its smaller parts are of no interest. */
const MANY = 6;

/** How far labels are apart, by the least range that it suits. */
const STEPS: readonly (readonly [range: number, step: number])[] = [
  [MANY * TIME_YEAR_MIN, TIME_YEAR_MIN],
  [MANY * TIME_MONTH_MIN, TIME_MONTH_MIN],
  [MANY * TIME_DAY, TIME_DAY],
  [TIME_DAY, 3 * TIME_HOUR],
  [MANY * TIME_HOUR, TIME_HOUR],
  [TIME_HOUR, 15 * TIME_MINUTE],
  [30 * TIME_MINUTE, 5 * TIME_MINUTE],
  [MANY * TIME_MINUTE, TIME_MINUTE],
  [TIME_MINUTE, 15 * TIME_SECOND],
  [30 * TIME_SECOND, 5 * TIME_SECOND],
  [0, TIME_SECOND],
];

/** The units above one, from the smallest. */
export function getLargerUnits(unit: number): number[] {
  return UNITS.filter((candidate) => candidate > unit).reverse();
}

/** The unit that labels are written in. */
export function getGranularity(step: number, timeRange: number): number {
  return UNITS.find((unit) => step >= unit || timeRange >= MANY * unit) ?? TIME_SECOND;
}

/** The distance of labels where each item has a time of its own. */
export function getMixedFrequencyStep(timeRange: number): number {
  return STEPS.find(([range]) => timeRange >= range)?.[1] ?? TIME_SECOND;
}

/** How many units lie between two dates. Clocks that have gone forward in between take nothing away. */
export function countUnits(previous: Date, current: Date, unit: number): number {
  const years = current.getFullYear() - previous.getFullYear();
  if (unit === TIME_YEAR_MIN) return years;
  if (unit === TIME_MONTH_MIN) return 12 * years + current.getMonth() - previous.getMonth();
  const lost = (previous.getTimezoneOffset() - current.getTimezoneOffset()) * TIME_MINUTE;
  return Math.round((current.getTime() - previous.getTime() + Math.max(lost, 0)) / unit);
}

/** The greatest common divisor of whole numbers. */
export function getGCD([first, ...others]: readonly number[]): number {
  let divisor = first;
  for (const number of others) {
    if (divisor === 1) return 1;
    let [a, b] = [divisor, number];
    while (a !== 0) [a, b] = [b % a, a];
    divisor = b;
  }
  return divisor;
}

const stepsOfTimes = new WeakMap<readonly number[], number>();

/** The largest step that meets all times of a list. It is worked out once for each list. */
export function getRegularStep(times: readonly number[]): number {
  let step = stepsOfTimes.get(times);
  if (step === undefined) {
    step = findRegularStep(times);
    stepsOfTimes.set(times, step);
  }
  return step;
}

function findRegularStep(times: readonly number[]): number {
  const distances = times.slice(1).map((time, i) => time - times[i]);
  const least = distances.reduce((a, b) => Math.min(a, b), Number.POSITIVE_INFINITY);
  if (least === Number.POSITIVE_INFINITY) return 0;
  const unit = UNITS.find((candidate) => least >= candidate) ?? TIME_SECOND;
  const dates = times.map((time) => new Date(time));
  const counts = dates.slice(1).map((date, i) => countUnits(dates[i], date, unit));
  return Math.max(getGCD(counts), 1) * unit;
}

/**
 * The start of the period that a time lies in, in local time.
 * @param unit from seconds to years
 * @param firstDayOfWeek 0 is Sunday
 */
export function getPeriodStart(time: number, unit: number, firstDayOfWeek = 0): number {
  const date = new Date(time);
  const [year, month, day] = [date.getFullYear(), date.getMonth(), date.getDate()];
  if (unit === TIME_YEAR_MIN) return new Date(year, 0, 1).getTime();
  if (unit === TIME_QUARTER_MIN) return new Date(year, month - (month % 3), 1).getTime();
  if (unit === TIME_MONTH_MIN) return new Date(year, month, 1).getTime();
  if (unit === TIME_WEEK) {
    return new Date(year, month, day - ((date.getDay() - firstDayOfWeek + 7) % 7)).getTime();
  }
  if (unit === TIME_DAY) return new Date(year, month, day).getTime();
  if (unit === TIME_HOUR) return date.setMinutes(0, 0, 0);
  return unit === TIME_MINUTE ? date.setSeconds(0, 0) : date.setMilliseconds(0);
}

/** All times in a range that are whole steps on the calendar, beginning with a day, a month or a year. */
export function listTimes(min: number, max: number, step: number): number[] {
  const unit = UNITS.find((candidate) => step >= candidate) ?? TIME_SECOND;
  const start = getPeriodStart(min, Math.max(unit, TIME_DAY));
  const multiple = Math.max(Math.round(step / unit), 1);
  const getTime = getTimeByStep(new Date(start), unit, multiple);
  const times: number[] = [];
  // The steps of the day that are already over needn't be walked.
  for (let i = Math.max(Math.floor((min - start) / (multiple * unit)) - 1, 0); getTime(i) <= max; i++) {
    const time = getTime(i);
    // An hour that the clock leaves out is the same time as the next one.
    if (time >= min && time !== times.at(-1)) times.push(time);
  }
  return times;
}

/** Counts by the clock and the calendar, so that hours and days are the same whatever their length. */
function getTimeByStep(start: Date, unit: number, multiple: number): (index: number) => number {
  const [year, month, day] = [start.getFullYear(), start.getMonth(), start.getDate()];
  if (unit === TIME_YEAR_MIN) return (i) => new Date(year + i * multiple, 0).getTime();
  if (unit === TIME_MONTH_MIN) return (i) => new Date(year, month + i * multiple).getTime();
  if (unit === TIME_DAY) return (i) => new Date(year, month, day + i * multiple).getTime();
  if (unit === TIME_HOUR) return (i) => new Date(year, month, day, i * multiple).getTime();
  return (i) => start.getTime() + i * multiple * unit;
}

/** The first time in each period. That of all counts only if its period begins there, or if hardly any others do. */
export function keepFirstOfPeriods(times: readonly number[], unit: number): number[] {
  const starts = times.map((time) => getPeriodStart(time, unit));
  const first = times.filter((time, i) => (i > 0 ? starts[i] !== starts[i - 1] : time === starts[0]));
  return first.length > 1 ? first : [...new Set([...times.slice(0, 1), ...first])];
}
