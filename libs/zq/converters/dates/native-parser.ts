import type { LocaleElements } from '../locale-bundle';
import { toLatinDigits, unifyCharacters } from '../typed-text';
import { _getTimeZoneOffset, getTimeZoneCurrentDate, getTimeZoneCurrentOffset } from '../zones/zone-offsets';
import { _ISO_DATE_REGEXP } from './iso-strings';
import { _matchPMSymbol } from './parse-day-periods';
import * as errors from './parse-errors';
import { _getParseRegExp, matchPattern } from './parse-exact';
import { _expandYear, _parseTimezoneOffset, _validateTimePart, readFields } from './parse-fields';
import { _parseLenient } from './parse-lenient';
import { _getDayIndex, _getMonthIndex, _getNameIndex, _getWeekdayName, foldAccents } from './parse-names';
import { _createISOStrParts, _dateTimeStyle, finishIsoString, type ParseOptions } from './parse-result';
import type { CalendarNames } from './zqcalendarutils';

export { getISODateOffset } from '../zones/zone-offsets';
export type { ParseOptions } from './parse-result';

function readText(text: string, pattern: string, options: ParseOptions, calendar: CalendarNames): string {
  const isLenient = options.lenientParse !== 'none';
  const fields = matchPattern(text, pattern, options, calendar);
  if (!fields) {
    if (isLenient) return _parseLenient(text, pattern, options, calendar).value;
    errors._throwDateFormatMismatch(text, pattern, _dateTimeStyle(options));
  }
  try {
    return readFields(fields, options, calendar);
  } catch (error) {
    if (!isLenient) throw error;
    try {
      return _parseLenient(text, pattern, options, calendar).value;
    } catch {
      // The text has the expected form, so what is wrong with its fields tells most.
      throw error;
    }
  }
}

/**
 * Reads a typed date or time, or takes an ISO string as it is, and gives the ISO string that a converter with the
 * options returns. ISO strings need neither pattern nor calendar.
 */
function parseImpl(
  text: string,
  pattern: string,
  options: ParseOptions,
  _localeElements: LocaleElements,
  calendar?: CalendarNames,
): { value: string } {
  const typed = foldAccents(toLatinDigits(unifyCharacters(text)).trim());
  if (!_ISO_DATE_REGEXP.test(typed)) {
    const isoString = readText(typed, pattern, options, calendar!);
    return { value: finishIsoString(isoString, _dateTimeStyle(options), true, options) };
  }
  const timeStart = typed.indexOf('T');
  const style = timeStart < 0 ? 0 : timeStart === 0 ? 1 : 2;
  return { value: finishIsoString(typed, style, false, options) };
}

/** Reads dates and times, and knows the offsets of time zones. */
export const NativeParserImpl = {
  parseImpl,
  _getParseRegExp,
  _dateTimeStyle,
  _getMonthIndex,
  _getDayIndex,
  _getNameIndex,
  _getWeekdayName,
  _validateTimePart,
  _matchPMSymbol,
  _expandYear,
  _parseTimezoneOffset,
  _createISOStrParts,
  _parseLenient,
  ...errors,
  _getTimeZoneOffset,
  getTimeZoneCurrentDate,
  getTimeZoneCurrentOffset,
};
