import { unifyCharacters } from '../typed-text';
import {
  _ESCAPE_REGEXP,
  _PROPERTIES_MAP,
  cutPattern,
  type DateField,
  type PatternPiece,
} from './date-tokens';
import { getDayPeriodSource } from './parse-day-periods';
import { _throwInvalidDateFormat } from './parse-errors';
import type { TypedField } from './parse-fields';
import { foldAccents, getNamesSource } from './parse-names';
import type { ParseOptions } from './parse-result';
import type { CalendarNames } from './zqcalendarutils';

export interface ParseExpression {
  /** The text of a regular expression with one group for each letter group. */
  regExp: string;
  groups: string[];
}

interface PatternExpressions {
  groups: string[];
  /** Takes only names that the calendar has, which shows where each ends. */
  withKnownNames: RegExp;
  /** Takes any text as a name, to tell later what is wrong with it. */
  withAnyNames: RegExp;
}

/** By pattern. An application uses few. */
const expressions = new WeakMap<CalendarNames, Map<string, PatternExpressions>>();

/** The names that the calendar has for a field. */
function findNames(calendar: CalendarNames, field: DateField): string | undefined {
  if (field === 'month') return getNamesSource(calendar, 'months');
  if (field === 'weekday') return getNamesSource(calendar, 'days');
  return field === 'dayPeriod' ? getDayPeriodSource(calendar) : undefined;
}

/** @param calendar limits names to its own */
export function _getParseRegExp(
  pattern: string,
  options: ParseOptions,
  calendar?: CalendarNames,
): ParseExpression {
  const groups: string[] = [];
  const pieces = cutPattern(pattern);
  const isNumber = (piece?: PatternPiece) => Boolean(_PROPERTIES_MAP.get(piece?.token ?? '')?.range);
  const sources = pieces.map((piece, i) => {
    const { token, literal } = piece;
    if (token === undefined) {
      return foldAccents(unifyCharacters(literal)).replace(_ESCAPE_REGEXP, '\\$&').replace(/\s+/g, '\\s+');
    }
    const { field, expression } =
      _PROPERTIES_MAP.get(token) ?? _throwInvalidDateFormat(token, pattern, options);
    groups.push(token);
    // Only its width shows where a number ends that the next one follows at once.
    if (isNumber(piece)) {
      const isAttached = isNumber(pieces[i - 1]) || isNumber(pieces[i + 1]);
      return isAttached && token.length > 1 ? `(\\d{${token.length}})` : expression;
    }
    const names = calendar && findNames(calendar, field);
    return names ? `((?:${names})\\.?)` : expression;
  });
  return { regExp: `^${sources.join('')}$`, groups };
}

function getExpressions(pattern: string, options: ParseOptions, calendar: CalendarNames): PatternExpressions {
  const byPattern = expressions.get(calendar) ?? new Map<string, PatternExpressions>();
  expressions.set(calendar, byPattern);
  let found = byPattern.get(pattern);
  if (!found) {
    const { regExp, groups } = _getParseRegExp(pattern, options);
    const withKnownNames = new RegExp(_getParseRegExp(pattern, options, calendar).regExp, 'i');
    found = { groups, withKnownNames, withAnyNames: new RegExp(regExp, 'i') };
    byPattern.set(pattern, found);
  }
  return found;
}

/** The fields of a text in the form of the pattern, any amount of white space aside. */
export function matchPattern(
  text: string,
  pattern: string,
  options: ParseOptions,
  calendar: CalendarNames,
): TypedField[] | undefined {
  const { groups, withKnownNames, withAnyNames } = getExpressions(pattern, options, calendar);
  const match = withKnownNames.exec(text) ?? withAnyNames.exec(text);
  return match ? groups.map((token, i) => [token, match[i + 1]]) : undefined;
}
