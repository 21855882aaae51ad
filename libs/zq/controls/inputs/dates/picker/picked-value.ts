import type { ConverterInstance } from 'zqs/zqconverter';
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
