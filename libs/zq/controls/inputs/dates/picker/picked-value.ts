import type { ConverterInstance } from 'zqs/zqconverter';
import { IntlDateTimeConverter } from 'zqs/zqconverter-datetime';
import { IntlConverterUtils } from 'zqs/zqconverterutils-i18n';
import { type Clock, findShownClock } from '../clock';

const { _dateTime, toShownClock } = IntlConverterUtils;

/** Reads a text without a year as one of the year that a clock shows. Nothing when that is of another day. */
function readSameDay(text: string, clock: Clock, converter: ConverterInstance): string | undefined {
  if (!(converter instanceof IntlDateTimeConverter)) return undefined;
  const { fullYear } = _dateTime(clock, ['fullYear']);
  const options = { ...converter.getOptions(), twoDigitYearStart: fullYear, missingYear: fullYear };
  const getDay = (date: string) => date.split('T')[0];
  try {
    const date = new IntlDateTimeConverter(options).parse(text);
    return date && getDay(toShownClock(date, converter)) === getDay(clock) ? date : undefined;
  } catch {
    return undefined;
  }
}

/**
 * Turns what was picked into a value. It is read from the text that the field shows of it, as if it had been typed, but
 * for the year: that may have only two digits there, or none. Whoever picks what the value shows already keeps it.
 * @param read reads a text, and throws what says why it can't
 */
export function readPicked(
  picked: { clock: Clock; text: string },
  value: unknown,
  converter: ConverterInstance,
  read: (text: string) => unknown,
): unknown {
  if (findShownClock(value, converter) === picked.clock) return value;
  let typed: unknown;
  try {
    typed = read(picked.text);
  } catch (error) {
    // Its weekday, or February 29, may only be right in its own year.
    typed = readSameDay(picked.text, picked.clock, converter);
    if (!typed) throw error;
  }
  // A time alone has no year.
  if (typeof typed !== 'string' || typed.startsWith('T')) return typed;
  const shown = toShownClock(typed, converter);
  const { fullYear } = _dateTime(picked.clock, ['fullYear']);
  if (_dateTime(shown, ['fullYear']).fullYear === fullYear) return typed;
  const mended = _dateTime(shown, { fullYear });
  return read(shown.includes('T') ? mended : mended.split('T')[0]);
}

/** Four digits in any script. */
const FULL_YEAR = /(?<!\p{Nd})\p{Nd}{4}(?!\p{Nd})/u;

/**
 * Turns what was typed into a value. Where the field shows a year as "44", whoever corrects the day beside it still means
 * the year that the value has, and where it shows none, whoever corrects the time does.
 */
export function readTyped(
  text: unknown,
  value: unknown,
  converter: ConverterInstance,
  read: (text: unknown) => unknown,
): unknown {
  const shown = findShownClock(value, converter);
  if (!shown || typeof text !== 'string' || !(converter instanceof IntlDateTimeConverter)) return read(text);
  if (FULL_YEAR.test(converter.format(shown))) return read(text);
  const getYear = (date: string) => _dateTime(toShownClock(date, converter), ['fullYear']).fullYear;
  const year = getYear(shown);
  const readInCentury = () => {
    const options = { ...converter.getOptions(), twoDigitYearStart: year };
    const kept = new IntlDateTimeConverter(options).parse(text);
    return kept && getYear(kept) === year ? kept : undefined;
  };
  let typed: unknown;
  try {
    typed = read(text);
  } catch (error) {
    // The weekday beside it may be right for that year.
    const kept = readSameDay(text, shown, converter) ?? readInCentury();
    if (kept) return kept;
    throw error;
  }
  if (typeof typed !== 'string') return typed;
  const centuries = (getYear(typed) - year) / 100;
  if (centuries === 0) return typed;
  const kept = readSameDay(text, shown, converter);
  return kept ?? (Number.isInteger(centuries) ? readInCentury() : undefined) ?? typed;
}
