import { _zh_tw_locales, _zh_tw_pm_symbols, zh_tw_am_symbols } from './date-tokens';
import { _validateRange } from './parse-errors';
import { simplify } from './parse-names';
import { getDateTimeFormat } from './platform-formatters';
import type { CalendarNames } from './zqcalendarutils';

/** Words for each half of the day, without blanks and periods. */
type DayPeriodNames = Record<'am' | 'pm', string[]>;

/** The width of words such as "at night", which some converters show. */
type DayPeriodWidth = Intl.DateTimeFormatOptions['dayPeriod'];

/** A time on the clock of twelve hours, the hour from 0. */
interface HalfDayTime {
  hours: number;
  minutes: number;
}

const namesOfCalendars = new WeakMap<CalendarNames, DayPeriodNames>();

/** Some languages write "p. m.", where people type "pm". */
function joinLetters(text: string, locale: string): string {
  return simplify(text, locale).replace(/[\s.]/g, '');
}

/** The words of the calendar. "AM" and "PM" are understood everywhere. */
function getNames(calendar: CalendarNames): DayPeriodNames {
  let names = namesOfCalendars.get(calendar);
  if (!names) {
    const { locale, dayPeriods } = calendar;
    const { am = 'AM', pm = 'PM' } = dayPeriods.format.wide;
    const isChinese = _zh_tw_locales.includes(locale);
    names = {
      am: [joinLetters(am, locale), 'AM', ...(isChinese ? zh_tw_am_symbols : [])],
      pm: [joinLetters(pm, locale), 'PM', ...(isChinese ? _zh_tw_pm_symbols : [])],
    };
    namesOfCalendars.set(calendar, names);
  }
  return names;
}

function includesPM(calendar: CalendarNames, joinedText: string): boolean {
  return getNames(calendar).pm.some((name) => joinedText.includes(name));
}

export function _matchPMSymbol(calendar: CalendarNames, text: string): boolean {
  return includesPM(calendar, joinLetters(text, calendar.locale));
}

/** The words that the platform writes for the time in the morning and in the afternoon. */
function writeBoth({ locale }: CalendarNames, { hours, minutes }: HalfDayTime, dayPeriod: DayPeriodWidth) {
  const options = { hour: 'numeric', minute: 'numeric', hour12: true, dayPeriod, timeZone: 'UTC' } as const;
  const formatter = getDateTimeFormat(locale, options);
  return [hours, hours + 12].map((hour) => {
    const parts = formatter.formatToParts(Date.UTC(2024, 0, 1, hour, minutes));
    return joinLetters(parts.find(({ type }) => type === 'dayPeriod')?.value ?? '', locale);
  });
}

/** Whether the word beside a time puts it into the afternoon. An unknown one is out of range. */
export function isAfternoon(
  calendar: CalendarNames,
  text: string,
  time: HalfDayTime,
  dayPeriod: DayPeriodWidth,
): boolean {
  const typed = joinLetters(text, calendar.locale);
  if (dayPeriod) {
    // "At night" is before and after midnight: only the time beside it tells which one is meant.
    const written = writeBoth(calendar, time, dayPeriod);
    if (written.includes(typed)) return written[1] === typed;
  }
  if (includesPM(calendar, typed)) return true;
  const { am = 'AM', pm = 'PM' } = calendar.dayPeriods.format.wide;
  const isMorning = getNames(calendar).am.some((name) => typed.startsWith(name));
  const display = { displayValue: text, displayLow: am, displayHigh: pm };
  _validateRange({ name: 'dayPeriod', value: isMorning ? 0 : -1, low: 0, high: 1, ...display });
  return false;
}

/** The text of a regular expression for all words of the calendar. */
export function getDayPeriodSource(calendar: CalendarNames): string {
  const { am, pm } = getNames(calendar);
  return [...am, ...pm].map((name) => Array.from(name).join('[\\s.]*')).join('|');
}

/** The word of a text that tells the half of the day. Chinese and Japanese write it without a blank. */
export function findDayPeriod(calendar: CalendarNames, text: string): string | undefined {
  const letter = '[^\\P{L}\\p{Script=Han}]';
  const expression = new RegExp(`(?<!${letter})(?:${getDayPeriodSource(calendar)})(?!${letter})`, 'iu');
  return expression.exec(text)?.[0];
}
