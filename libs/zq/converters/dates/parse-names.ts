import type { NameForms } from '../locale-bundle';
import { unifyCharacters } from '../typed-text';
import { _ESCAPE_REGEXP } from './date-tokens';
import { _validateRange } from './parse-errors';
import type { CalendarNames } from './zqcalendarutils';

type NameKind = 'months' | 'days';

interface NameIndex {
  /** Positions in the calendar, from 0, by simplified name. */
  positions: Map<string, number>;
  /** Matches any of the names, the longest first. */
  source: string;
  /** Finds them in a simplified text. */
  expression: RegExp;
}

export interface FoundName {
  name: string;
  /** The text without the name. */
  rest: string;
}

const indexes = new WeakMap<NameForms, NameIndex>();

/** Leaves out what people don't type on the keyboard of another language: "fevrier". */
export function foldAccents(text: string): string {
  return text
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .normalize('NFC');
}

/** What is left of a text when case, accents, kinds of blanks and a period at its end don't matter. */
export function simplify(text: string, locale: string): string {
  return foldAccents(unifyCharacters(text).trim().replace(/\.$/, '').toLocaleUpperCase(locale));
}

/** Adds the beginnings that belong to one month or weekday alone, such as "Sept". */
function addShortForms(positions: Map<string, number>): void {
  const shortForms = new Map<string, number | undefined>();
  for (const [name, position] of positions) {
    for (let length = 3; length < name.length; length++) {
      const start = name.slice(0, length);
      const isShared = shortForms.has(start) && shortForms.get(start) !== position;
      shortForms.set(start, isShared ? undefined : position);
    }
  }
  for (const [start, position] of shortForms) {
    if (position !== undefined && !positions.has(start)) positions.set(start, position);
  }
}

/** The names in their order, in each of their forms. */
function listForms({ format, 'stand-alone': standAlone }: NameForms): string[][] {
  const forms = [format.wide, format.abbreviated, standAlone.wide, standAlone.abbreviated];
  return forms.map((names) => Object.values(names));
}

function getIndex(calendar: CalendarNames, kind: NameKind): NameIndex {
  let index = indexes.get(calendar[kind]);
  if (index) return index;
  const positions = new Map<string, number>();
  for (const names of listForms(calendar[kind])) {
    names.forEach((name, position) => {
      positions.set(simplify(name, calendar.locale), position);
    });
  }
  addShortForms(positions);
  const longestFirst = [...positions.keys()].sort((name1, name2) => name2.length - name1.length);
  const source = longestFirst.map((name) => name.replace(_ESCAPE_REGEXP, '\\$&')).join('|');
  // Neither within a word nor behind a number: Japanese dates end in the sign that is also short for Sunday.
  const expression = new RegExp(`(?<![\\p{L}\\p{N}])(?:${source})(?![\\p{L}\\p{N}])`, 'gu');
  index = { positions, source, expression };
  indexes.set(calendar[kind], index);
  return index;
}

/** Finds the last name in a text: where months and weekdays share one, as in Italian "mar", the month comes last. */
export function findName(calendar: CalendarNames, kind: NameKind, text: string): FoundName | undefined {
  const { positions, expression } = getIndex(calendar, kind);
  const simplified = simplify(text, calendar.locale);
  const match = [...simplified.matchAll(expression)].at(-1);
  if (!match) return undefined;
  const name = Object.values(calendar[kind].format.wide)[positions.get(match[0])!];
  const end = match.index + match[0].length;
  return { name, rest: `${simplified.slice(0, match.index)} ${simplified.slice(end)}` };
}

/** The month that a text names, from 0; -1 for none. */
export function _getMonthIndex(calendar: CalendarNames, text: string): number {
  return getIndex(calendar, 'months').positions.get(simplify(text, calendar.locale)) ?? -1;
}

/** The weekday that a text names, from 0 for Sunday; -1 for none. */
export function _getDayIndex(calendar: CalendarNames, text: string): number {
  return getIndex(calendar, 'days').positions.get(simplify(text, calendar.locale)) ?? -1;
}

/** Whether a weekday is called so. Without accents, two may share a name, as "st" in Slovak. */
export function isNameOfDay({ days, locale }: CalendarNames, text: string, day: number): boolean {
  return listForms(days).some((names) => simplify(names[day], locale) === simplify(text, locale));
}

/** The position of a typed month or weekday; an unknown name is out of range, which the first and last one show. */
export function _getNameIndex(calendar: CalendarNames, kind: NameKind, text: string, field: string): number {
  const value = kind === 'months' ? _getMonthIndex(calendar, text) : _getDayIndex(calendar, text);
  const names = Object.values(calendar[kind].format.wide);
  _validateRange({
    name: field,
    value,
    low: 0,
    high: names.length - 1,
    displayValue: text,
    displayLow: names[0],
    displayHigh: names[names.length - 1],
  });
  return value;
}

/** The weekday that is named anywhere in a text. */
export function _getWeekdayName(text: string, calendar: CalendarNames): string | null {
  return findName(calendar, 'days', text)?.name ?? null;
}

/** The text of a regular expression for all names. */
export function getNamesSource(calendar: CalendarNames, kind: NameKind): string {
  return getIndex(calendar, kind).source;
}
