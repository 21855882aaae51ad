import type { ConverterInstance } from 'zqs/zqconverter';
import { IntlDateTimeConverter } from 'zqs/zqconverter-datetime';
import { IntlConverterUtils } from 'zqs/zqconverterutils-i18n';
import { type Clock, findShownClock } from '../clock';

const { _dateTime, toShownClock } = IntlConverterUtils;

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
  const typed = read(picked.text);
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
 * the year that the value has.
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
    const kept = readInCentury();
    if (kept) return kept;
    throw error;
  }
  if (typeof typed !== 'string') return typed;
  const centuries = (getYear(typed) - year) / 100;
  return centuries !== 0 && Number.isInteger(centuries) ? (readInCentury() ?? typed) : typed;
}
