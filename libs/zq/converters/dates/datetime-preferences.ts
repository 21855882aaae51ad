import type { DateEngineOptions } from './date-options';
import { NativeDateTimeConverter } from './native-datetime-converter';
import { getDateTimePreferences } from './zqconverter-preferences';

type Style = 'dateStyle' | 'timeStyle';

const STYLES: Style[] = ['dateStyle', 'timeStyle'];

/** The user's own form of a short style. There is none for a clock that the options choose. */
function findPreference(style: Style, options: DateEngineOptions): string | undefined {
  const isOpen = options[style] === 'short' && (style === 'dateStyle' || options.hour12 == null);
  return isOpen ? getDateTimePreferences()[style]?.short : undefined;
}

function findPattern(style: Style, options: DateEngineOptions): string | undefined {
  if (!options[style]) return undefined;
  const native = () => new NativeDateTimeConverter({ [style]: options[style], hour12: options.hour12 });
  return findPreference(style, options) ?? native()._getPatternFromOptions();
}

export const DateTimePreferencesUtils = {
  /** Lets the user's preferences take the place of the locale's short forms. What the options say themselves wins. */
  getPreferencesMergedWithConverterOptions(options: DateEngineOptions | null | undefined): DateEngineOptions {
    const given = options ?? {};
    if (!STYLES.some((style) => given[style] === 'short') || given.pattern) return given;
    const merged = { ...given, timeZone: given.timeZone || getDateTimePreferences().timeZone };
    if (!STYLES.some((style) => findPreference(style, given))) return merged;
    const patterns = STYLES.map((style) => findPattern(style, given));
    return { ...merged, pattern: patterns.filter(Boolean).join(' ') };
  },
};
