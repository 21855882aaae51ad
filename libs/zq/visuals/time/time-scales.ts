import {
  getPeriodStart,
  TIME_DAY,
  TIME_HOUR,
  TIME_MINUTE,
  TIME_MONTH_MIN,
  TIME_QUARTER_MIN,
  TIME_SECOND,
  TIME_WEEK,
  TIME_YEAR_MIN,
} from 'zqs/zqlumo-axis';

/** The scales that time axes know by themselves, from the shortest. */
export const VALID_SCALES = [
  'seconds',
  'minutes',
  'hours',
  'days',
  'weeks',
  'months',
  'quarters',
  'years',
] as const;

export type StandardScale = (typeof VALID_SCALES)[number];

/** A scale of the application's own, such as shifts. */
export interface CustomScale {
  /** Names the scale in events, and in records by scale. */
  name: string;
  /** Where the label stands in its interval. Default: "auto", which is the middle. */
  labelPosition?: LabelPosition | 'auto';
  /** Tells when the interval after that of a date begins. */
  getNextDate(date: Date): Date | string | number;
}

export type LabelPosition = 'start' | 'center' | 'end';

/** The name of a scale of the toolkit or of the application, or the latter itself. */
export type Scale = string | CustomScale;

/** How far a date is moved by a scale: by the clock, or by days, months and years of the calendar. */
const UNITS: Record<string, readonly [kind: 'clock' | 'days' | 'months', amount: number]> = {
  milliseconds: ['clock', 1],
  seconds: ['clock', TIME_SECOND],
  minutes: ['clock', TIME_MINUTE],
  hours: ['clock', TIME_HOUR],
  days: ['days', 1],
  weeks: ['days', 7],
  months: ['months', 1],
  quarters: ['months', 3],
  years: ['months', 12],
};

const PERIODS: Record<string, number> = {
  days: TIME_DAY,
  weeks: TIME_WEEK,
  months: TIME_MONTH_MIN,
  quarters: TIME_QUARTER_MIN,
  years: TIME_YEAR_MIN,
};

const SIXTIETHS = [1, 2, 5, 10, 15, 30, 60];

/** Into groups of so many, a minute, an hour, a day or a year falls without a rest. The last is all of it. */
const GROUP_SIZES: Record<string, readonly number[]> = {
  seconds: SIXTIETHS,
  minutes: SIXTIETHS,
  hours: [1, 2, 3, 6, 12, 24],
  months: [1, 2, 3, 6, 12],
  quarters: [1, 2, 4],
};

/** What intervals by the clock fill together. */
const LONGER_SCALES: Record<string, string> = { seconds: 'minutes', minutes: 'hours', hours: 'days' };

export function isCustomScale(scale: unknown): scale is CustomScale {
  return typeof scale === 'object' && scale !== null && 'getNextDate' in scale;
}

/** By this, scales are compared: options are copied, and the copies of a custom scale are not the same object. */
export function getScaleName(scale: Scale): string;
export function getScaleName(scale?: Scale | null): string | null;
export function getScaleName(scale?: Scale | null): string | null {
  return isCustomScale(scale) ? scale.name : (scale ?? null);
}

/** Whether the toolkit can step by a scale of this name, of which "milliseconds" is for keyboard drags alone. */
export function isSteppable(name: string): boolean {
  return Object.hasOwn(UNITS, name);
}

/** The start of the interval that holds a time. Hours and shorter ones are counted from the hour on the clock. */
export function getIntervalStart(time: number, scale: string, firstDayOfWeek: number): number {
  const period = PERIODS[scale];
  if (period) return getPeriodStart(time, period, firstDayOfWeek);
  // When clocks go back, an hour comes twice. The platform's setters would always lead to the first one.
  const date = new Date(time);
  const [, unit] = UNITS[scale] ?? UNITS.milliseconds;
  const inHour = date.getMinutes() * TIME_MINUTE + date.getSeconds() * TIME_SECOND + date.getMilliseconds();
  return time - (inHour % unit);
}

/** The start of the interval after the one that holds a time. */
export function getNextStart(time: number, scale: string, firstDayOfWeek: number): number {
  return addSteps(getIntervalStart(time, scale, firstDayOfWeek), scale, 1);
}

/**
 * Of how many intervals a group has to be so that none is shorter than a length, and their starts read well. Hours and
 * shorter ones that would fill the next scale are groups of that, which knows when clocks change.
 */
export function chooseGroup(scale: string, leastLength: number): { scale: string; count: number } {
  const shortest = PERIODS[scale] ?? (UNITS[scale] ?? UNITS.milliseconds)[1];
  const count = Math.ceil(leastLength / shortest);
  const sizes = GROUP_SIZES[scale] ?? [1];
  const whole = sizes[sizes.length - 1];
  const size = sizes.find((candidate) => candidate >= count) ?? Math.ceil(count / whole) * whole;
  const longer = LONGER_SCALES[scale];
  return longer && size >= whole ? chooseGroup(longer, leastLength) : { scale, count: size };
}

/** Numbers the intervals of a scale: each has the next number. @param start of an interval */
export function getIntervalNumber(start: number, scale: string): number {
  const [kind, amount] = UNITS[scale] ?? UNITS.milliseconds;
  const date = new Date(start);
  const [year, month] = [date.getFullYear(), date.getMonth()];
  const count = {
    clock: start,
    days: Date.UTC(year, month, date.getDate()) / TIME_DAY,
    months: 12 * year + month,
  }[kind];
  return Math.floor(count / amount);
}

/** Moves a time by whole units of a scale. It keeps its place in the day, and in the month as far as that goes. */
export function addSteps(time: number, scale: string, steps: number): number {
  const [kind, amount] = UNITS[scale] ?? UNITS.milliseconds;
  if (kind === 'clock') return time + steps * amount;
  const date = new Date(time);
  if (kind === 'days') return date.setDate(date.getDate() + steps * amount);
  const day = date.getDate();
  date.setMonth(date.getMonth() + steps * amount, 1);
  const lastDay = new Date(date.getFullYear(), date.getMonth() + 1, 0).getDate();
  return date.setDate(Math.min(day, lastDay));
}
