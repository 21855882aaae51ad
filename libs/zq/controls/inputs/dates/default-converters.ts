import { type DateTimeConverterOptions, IntlDateTimeConverter } from 'zqs/zqconverter-datetime';
import { type DateTimePreferences, getDateTimePreferences } from 'zqs/zqconverter-preferences';
import { getPickerTheme } from './picker/picker-theme';

export type DateTimeKind = 'date' | 'time' | 'datetime';

const TIME: DateTimeConverterOptions = { hour: '2-digit', minute: '2-digit' };

/** The converters of all fields that have none of their own, each with the preferences that it was made for. */
const converters = new Map<DateTimeKind, [Readonly<DateTimePreferences>, IntlDateTimeConverter]>();

function getOptions(kind: DateTimeKind, preferences: DateTimePreferences): DateTimeConverterOptions {
  const hasDate = kind === 'time' || preferences.dateStyle?.short;
  const hasTime = kind === 'date' || preferences.timeStyle?.short;
  // The converter puts in what the user prefers.
  if (hasDate && hasTime) return { formatType: kind, dateFormat: 'short', timeFormat: 'short' };
  if (kind === 'time') return TIME;
  const year = getPickerTheme().converterYear ?? 'numeric';
  return { day: '2-digit', month: '2-digit', year, ...(kind === 'datetime' && TIME) };
}

/** The converter of fields that have none of their own, as the user prefers it now. */
export function getDefaultConverter(kind: DateTimeKind): IntlDateTimeConverter {
  const preferences = getDateTimePreferences();
  const [knownPreferences, known] = converters.get(kind) ?? [];
  if (known && knownPreferences === preferences) return known;
  const converter = new IntlDateTimeConverter(getOptions(kind, preferences));
  converters.set(kind, [preferences, converter]);
  return converter;
}
