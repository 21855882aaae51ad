import { _PROPERTIES_MAP, type DateField } from './date-tokens';
import { findDayPeriod } from './parse-day-periods';
import { _throwDateFormatMismatch } from './parse-errors';
import { _getParseRegExp } from './parse-exact';
import { readFields, type TypedField } from './parse-fields';
import { findName } from './parse-names';
import { _dateTimeStyle, type ParseOptions } from './parse-result';
import type { CalendarNames } from './zqcalendarutils';

/** The letters for the numbers of a date. */
type DateLetter = 'y' | 'M' | 'd';

const CLOCK = /(\d{1,2})\s*:\s*(\d{1,2})(?:\s*:\s*(\d{1,2})(?:[.,](\d{1,3}))?)?/;
/** Other zones have no names that mean the same everywhere. */
const UTC = /(?<!\p{L})(?:UTC|GMT)(?: ?[+-]\d{1,2}(?::?\d\d)?)?(?!\p{L})|(?<=\d ?)Z$/iu;
const LETTERS: Partial<Record<DateField, DateLetter>> = { year: 'y', month: 'M', date: 'd' };

/** Cuts a date without signs between its numbers, such as "130524" or "13052024". */
function cutDate(numbers: string[], order: DateLetter[]): string[] {
  const yearWidth = (numbers[0]?.length ?? 0) - 2 * (order.length - 1);
  if (numbers.length !== 1 || numbers[0].length < 6 || (yearWidth !== 2 && yearWidth !== 4)) return numbers;
  let start = 0;
  return order.map((letter) => {
    const end = start + (letter === 'y' ? yearWidth : 2);
    const number = numbers[0].slice(start, end);
    start = end;
    return number;
  });
}

/** Gives the numbers of a date their letters. They stand in the pattern's order, unless the year tells otherwise. */
function assignDate(numbers: string[], patternOrder: DateLetter[]): TypedField[] | undefined {
  const cut = cutDate(numbers, patternOrder);
  // A digit of the year is missing.
  if (cut.some(({ length }) => length === 3)) return undefined;
  const sort = (order: string) => [...patternOrder].sort((a, b) => order.indexOf(a) - order.indexOf(b));
  const isYear = (number?: string) => number !== undefined && number.length > 2;
  let order = patternOrder;
  if (isYear(cut[0])) order = sort('yMd');
  else if (isYear(cut.at(-1)) && order[0] === 'y') order = sort('dMy');
  if (cut.length < order.length && !cut.some(isYear)) order = order.filter((letter) => letter !== 'y');
  return order.length === cut.length ? order.map((letter, i) => [letter, cut[i]]) : undefined;
}

/** Gives the numbers of a time their letters. Hours run to 12 only beside a day period. */
function assignTime(numbers: string[], dayPeriod: string | undefined): TypedField[] | undefined {
  // "1545" and "345" are times too.
  const cut = numbers.length === 1 ? numbers[0].match(/\d{1,2}(?=(?:\d\d)*$)/g)! : numbers;
  if (cut.length === 0 || cut.length > 4) return undefined;
  const tokens = [dayPeriod && Number(cut[0]) <= 12 ? 'h' : 'H', 'm', 's', 'SSS'];
  const fields = cut.map((number, i): TypedField => [tokens[i], number]);
  return dayPeriod ? [...fields, ['a', dayPeriod]] : fields;
}

/**
 * Reads a text that isn't in the form of the pattern. Other signs may stand between the numbers and other words
 * around them, names may take the place of numbers, and the year, minutes and seconds may be missing.
 */
export function _parseLenient(
  text: string,
  pattern: string,
  options: ParseOptions,
  calendar: CalendarNames,
): { value: string } {
  const style = _dateTimeStyle(options);
  const zone = style === 0 ? undefined : UTC.exec(text)?.[0];
  // "3p" is short for "3 pm".
  let rest = text.replace(zone ?? '', ' ').replace(/(?<=\d *)p$/i, 'pm');
  const clock = style === 0 ? null : CLOCK.exec(rest);
  rest = rest.replace(clock?.[0] ?? '', ' ');
  const { groups } = _getParseRegExp(pattern, options);
  let order = groups.flatMap((token) => LETTERS[_PROPERTIES_MAP.get(token)!.field] ?? []);
  const fields: TypedField[] = zone ? [['z', zone]] : [];
  const takeName = (kind: 'months' | 'days', token: string) => {
    const found = findName(calendar, kind, rest);
    if (!found) return false;
    fields.push([token, found.name]);
    rest = found.rest;
    return true;
  };
  if (style !== 1) {
    if (takeName('months', 'MMMM')) order = order.filter((letter) => letter !== 'M');
    takeName('days', 'EEEE');
  }
  const numbers: string[] = rest.match(/\d+/g) ?? [];
  const dateNumbers = clock || style === 0 ? numbers : numbers.slice(0, order.length);
  const date = assignDate(dateNumbers, order);
  const timeNumbers = clock ? clock.slice(1).filter(Boolean) : numbers.slice(dateNumbers.length);
  const dayPeriod = style === 0 ? undefined : findDayPeriod(calendar, rest);
  const time = style === 0 ? [] : assignTime(timeNumbers, dayPeriod);
  // Behind a time of half a day, an unknown word can be a mistyped "pm". Signs for hour and minute have no case.
  const isUnclear = style !== 0 && !dayPeriod && groups.includes('a') && /[\p{Lu}\p{Ll}]\.?\s*$/u.test(rest);
  if (!date || !time || isUnclear) _throwDateFormatMismatch(text, pattern, style);
  return { value: readFields([...fields, ...date, ...time], options, calendar) };
}
