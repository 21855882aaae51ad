/** The engines behind the date and time converters. */
import {
  _ESCAPE_REGEXP,
  _LOCAL,
  _PROPERTIES_MAP,
  _TOKEN_REGEXP,
  _zh_tw_locales,
  _zh_tw_pm_symbols,
} from './date-tokens';

export { NativeConverterErrorHandler } from '../converter-errors';
export type { DateEngineOptions, ResolvedDateOptions } from './date-options';
export { cutPattern, type PatternPiece } from './date-tokens';
export { DateTimePreferencesUtils } from './datetime-preferences';
export { NativeDateTimeConverter } from './native-datetime-converter';
export { getISODateOffset, NativeParserImpl } from './native-parser';
export { NativeDateTimePatternConverter } from './pattern-datetime-converter';

/**
 * Groups the token tables and expressions under one name. They are imported above because `export
 * … from` creates no local binding to use here. The members are the same objects, not copies, so a
 * change to one shows everywhere.
 */
export const NativeDateTimeConstants = {
  _ESCAPE_REGEXP,
  _LOCAL,
  _PROPERTIES_MAP,
  _TOKEN_REGEXP,
  _zh_tw_locales,
  _zh_tw_pm_symbols,
};
