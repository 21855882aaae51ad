import type { LumoTimeAxisInfo } from './time-axis';
import { getPeriodUnit } from './time-choice';
import {
  getPeriodStart,
  TIME_DAY,
  TIME_HOUR,
  TIME_MINUTE,
  TIME_MONTH_MIN,
  TIME_YEAR_MIN,
} from './time-steps';

/** What a label says, and apart from that the period that it lies in. */
export type TimeTexts = [text: string, period: string | null];

/** The texts of both rows of labels. The period is told once, where it begins. */
export function getRowTexts(axis: LumoTimeAxisInfo, date: Date, previous: Date | null): TimeTexts {
  const granularity = axis._labelUnit;
  const unit = getPeriodUnit(granularity);
  const text = formatMoment(axis, date, granularity);
  if (unit === null) return [text, null];
  const isSame =
    previous && getPeriodStart(date.getTime(), unit) === getPeriodStart(previous.getTime(), unit);
  return [text, isSame ? null : formatPeriod(axis, date, unit)];
}

function formatMoment(axis: LumoTimeAxisInfo, date: Date, granularity: number): string {
  if (granularity >= TIME_DAY) {
    const isMonth = granularity === TIME_MONTH_MIN;
    return axis._formatDate(date, granularity === TIME_DAY, isMonth, granularity === TIME_YEAR_MIN);
  }
  return axis._formatTime(date, granularity < TIME_HOUR, granularity < TIME_MINUTE);
}

/** Days need their year only where there are two of them. */
function formatPeriod(axis: LumoTimeAxisInfo, date: Date, unit: number): string {
  const years = [axis.MinValue, axis.MaxValue].map((time) => new Date(time).getFullYear());
  const showYear = unit !== TIME_DAY || years[0] !== years[1];
  return axis._formatDate(date, unit === TIME_DAY, unit !== TIME_YEAR_MIN, showYear);
}

/** All that tells one item from the next, for a text that stands by itself. */
export function getWholeTexts(axis: LumoTimeAxisInfo, date: Date): TimeTexts {
  const interval = axis.getDataInterval();
  if (interval >= TIME_YEAR_MIN) return [axis._formatDate(date, false, false, true), null];
  if (interval >= TIME_MONTH_MIN) {
    return [axis._formatDate(date, false, true, false), axis._formatDate(date, false, false, true)];
  }
  const day = axis._formatDate(date, true, true, true);
  if (interval >= TIME_DAY) return [day, null];
  const time = axis._formatTime(date, true, interval < TIME_MINUTE);
  return axis._calculateGranularity() < TIME_DAY ? [time, day] : [`${day} ${time}`, null];
}
