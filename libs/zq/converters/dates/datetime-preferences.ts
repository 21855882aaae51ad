import type { DateEngineOptions } from './date-options';
import { NativeDateTimeConverter } from './native-datetime-converter';
import { getDateTimePreferences } from './zqconverter-preferences';

/** The pattern of a style, which is the user's own for a short one that they have a preference for. */
function findPattern(style: 'dateStyle' | 'timeStyle', options: DateEngineOptions): string | undefined {
  if (!options[style]) return undefined;
  const preferred = options[style] === 'short' ? getDateTimePreferences()[style]?.short : undefined;
  return preferred ?? new NativeDateTimeConverter({ [style]: options[style] })._getPatternFromOptions();
}

export const DateTimePreferencesUtils = {
  /** Lets the user's preferences take the place of the locale's short forms. What the options say themselves wins. */
  getPreferencesMergedWithConverterOptions(options: DateEngineOptions | null | undefined): DateEngineOptions {
    const given = options ?? {};
    const shortStyles = (['dateStyle', 'timeStyle'] as const).filter((style) => given[style] === 'short');
    if (shortStyles.length === 0 || given.pattern) return given;
    const preferences = getDateTimePreferences();
    const merged = { ...given, timeZone: given.timeZone || preferences.timeZone };
    if (!shortStyles.some((style) => preferences[style]?.short)) return merged;
    const patterns = [findPattern('dateStyle', given), findPattern('timeStyle', given)];
    return { ...merged, pattern: patterns.filter(Boolean).join(' ') };
  },
};
