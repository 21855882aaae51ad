/*
 * Translates converter options into those of Intl.NumberFormat. Style and rounding mode are
 * translated separately, and the caller merges the two; the fraction digits come from asking the
 * platform what it resolves for options already translated.
 */
import { getNumberFormat } from '../dates/platform-formatters';
import type { NumberConverterOptions, RoundingMode } from './number-options';

type NativeOptions = Intl.NumberFormatOptions;

/**
 * For 2.5, "halfExpand" gives 3, while "halfTrunc" and "halfEven" give 2; for -2.5 the signs are
 * mirrored.
 */
const NATIVE_ROUNDING_MODES: Record<RoundingMode, NativeOptions['roundingMode']> = {
  UP: 'expand',
  DOWN: 'trunc',
  CEILING: 'ceil',
  FLOOR: 'floor',
  HALF_UP: 'halfExpand',
  HALF_DOWN: 'halfTrunc',
  HALF_EVEN: 'halfEven',
};

export function getNativeRoundingMode({ roundingMode = 'HALF_UP' }: NumberConverterOptions) {
  // An own-key test also refuses inherited names such as "toString", which a plain lookup would
  // find.
  if (!Object.hasOwn(NATIVE_ROUNDING_MODES, roundingMode)) throw new Error('Invalid rounding mode');
  return NATIVE_ROUNDING_MODES[roundingMode];
}

/** Style, notation, currency and unit in the platform's words. */
export function _getNativeOptions(options: NumberConverterOptions): NativeOptions {
  const {
    style = 'decimal',
    decimalFormat = 'standard',
    currencyFormat = 'standard',
    currency,
    unit,
  } = options;
  switch (style) {
    case 'decimal':
      if (decimalFormat === 'standard') return { style };
      if (decimalFormat !== 'short' && decimalFormat !== 'long') {
        throw new Error(`Invalid decimalFormat: ${decimalFormat}`);
      }
      return { style, notation: 'compact', compactDisplay: decimalFormat };
    case 'currency': {
      if (!currency) throw new Error('Currency option is required for currency style');
      const { currencyDisplay = 'symbol' } = options;
      // Other values, "narrowSymbol" among them, turn into "name".
      const isSign = currencyDisplay === 'symbol' || currencyDisplay === 'code';
      const native: NativeOptions = { style, currency, currencyDisplay: isSign ? currencyDisplay : 'name' };
      if (currencyFormat === 'standard') return native;
      if (currencyFormat !== 'short') throw new Error(`Invalid currencyFormat: ${currencyFormat}`);
      return { ...native, notation: 'compact', compactDisplay: 'short' };
    }
    case 'percent':
      return { style };
    case 'unit':
      // The unit stays bare here because BigDecimalStringConverter puts the scale before it:
      // "mega" and "byte" become "megabyte".
      if (unit !== 'byte' && unit !== 'bit') throw new Error('invalid unit name');
      return { style, unit, unitDisplay: 'short' };
    // "perMill" ends here too and throws.
    default:
      throw new Error('Invalid format style');
  }
}

export function _getDefaultFractionDigits(options: NativeOptions, locale: string) {
  // Without explicit counts the currency decides: two digits for USD, none for JPY.
  const resolved = getNumberFormat(locale, options).resolvedOptions();
  return {
    defaultMinFractionDigits: resolved.minimumFractionDigits ?? 0,
    defaultMaxFractionDigits: resolved.maximumFractionDigits ?? 0,
  };
}
