import type { ConverterInstance } from 'zqs/zqconverter';
import { type DateTimeConverterOptions, IntlDateTimeConverter } from 'zqs/zqconverter-datetime';
import { NativeParserImpl, type ResolvedDateOptions } from 'zqs/zqconverter-nativedatetime';
import { getDefaultConverter } from '../default-converters';

/** The options that say how a time is written and read. */
const TIME_OPTIONS = [
  'hour',
  'hour12',
  'minute',
  'second',
  'fractionalSecondDigits',
  'timeStyle',
  'timeZone',
  'timeZoneName',
  'isoStrFormat',
] as const;

/** A converter that writes the time as another one does beside the date. Throws when that writes no time. */
export function _getTimePickerConverter(
  converter: ConverterInstance,
  options?: DateTimeConverterOptions,
): ConverterInstance {
  const resolved = converter.resolvedOptions?.() as ResolvedDateOptions | undefined;
  // One of an application's own doesn't tell.
  if (!resolved) return getDefaultConverter('time');
  if (NativeParserImpl._dateTimeStyle(resolved) === 0) {
    throw new Error('Empty object for creating a time picker converter');
  }
  const given = TIME_OPTIONS.filter((name) => resolved[name] !== undefined);
  const copy = Object.fromEntries(given.map((name) => [name, resolved[name]]));
  return new IntlDateTimeConverter({ ...copy, ...options });
}
