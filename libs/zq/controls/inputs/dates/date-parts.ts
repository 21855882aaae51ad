/** Days and months as numbers, so that they compare and add up like numbers. */
import { KesI18nUtils } from 'zqs/zqconverterutils-i18n';

const { _IsoStrParts, countDays, partsToIsoString, partsToUtc, utcToParts } = KesI18nUtils;

/** Days since 1 January 1970. */
export type Day = number;
/** Months since January of the year 0. */
export type Month = number;

const MILLISECONDS = 86_400_000;

export function isoToDay(isoString: string): Day {
  const [year, month, date] = _IsoStrParts(isoString);
  return partsToUtc([year, month, date]) / MILLISECONDS;
}

/** Such as "2024-05-14". */
export function dayToIso(day: Day): string {
  return partsToIsoString(utcToParts(day * MILLISECONDS)).split('T')[0];
}

/** Months count from 0 to 11. */
export function getDayParts(day: Day): { fullYear: number; month: number; date: number } {
  const [fullYear, month, date] = utcToParts(day * MILLISECONDS);
  return { fullYear, month: month - 1, date };
}

export function toMonth(fullYear: number, month: number): Month {
  return fullYear * 12 + month;
}

export function getMonth(day: Day): Month {
  const { fullYear, month } = getDayParts(day);
  return toMonth(fullYear, month);
}

export function getYear(month: Month): number {
  return Math.floor(month / 12);
}

/** The day with this date in the month, or the month's last one when it is shorter. */
export function getDayOfMonth(month: Month, date: number): Day {
  const year = getYear(month);
  const number = month - year * 12 + 1;
  return partsToUtc([year, number, Math.min(date, countDays(year, number))]) / MILLISECONDS;
}

export function getLastDay(month: Month): Day {
  return getDayOfMonth(month, 31);
}

/** The same date some months on or back. */
export function addMonths(day: Day, count: number): Day {
  return getDayOfMonth(getMonth(day) + count, getDayParts(day).date);
}

/** 0 for Sunday to 6 for Saturday. */
export function getWeekday(day: Day): number {
  // 1 January 1970 was a Thursday.
  return (((day + 4) % 7) + 7) % 7;
}
