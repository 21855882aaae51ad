/*
 * Merges the user's preferred short date and time forms into a converter's options, as a pattern,
 * and fills in the preferred time zone.
 */
import type { DateEngineOptions } from './date-options';
import { NativeDateTimeConverter } from './native-datetime-converter';
import { getDateTimePreferences } from './zqconverter-preferences';

export const DateTimePreferencesUtils = {
  /**
   * Lets the user's preferred forms take the place of the locale's short ones. What the options say themselves wins.
   */
  getPreferencesMergedWithConverterOptions(options: DateEngineOptions | null | undefined): DateEngineOptions {
    const given = options ?? {};
    const { dateStyle: date, timeStyle: time, timeZone } = getDateTimePreferences();
    const { dateStyle, timeStyle, pattern } = given;
    // An absent style counts as short, but one must be present: a short date with a long time is
    // left as given.
    const isShort =
      [dateStyle, timeStyle].every((style) => !style || style === 'short') && (dateStyle || timeStyle);
    if (!isShort || pattern) return given;
    const preferred = [dateStyle && date?.short, timeStyle && time?.short];
    const merged = { ...(timeZone && { timeZone }), ...given };
    if (!preferred.some(Boolean)) return merged;
    const getPattern = (style: DateEngineOptions) =>
      new NativeDateTimeConverter(style)._getPatternFromOptions();
    // When one of two styles has a preference, the locale's own pattern fills the other half,
    // since a pattern must describe the whole text.
    const patterns = [
      dateStyle && (date?.short ?? getPattern({ dateStyle })),
      timeStyle && (time?.short ?? getPattern({ timeStyle })),
    ];
    return { ...merged, pattern: patterns.filter(Boolean).join(' ') };
  },
};
