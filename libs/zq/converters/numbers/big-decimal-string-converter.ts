import { Config } from 'zqs/zqconfig';
import { getNumberFormat } from '../dates/platform-formatters';
import { type DecimalString, multiplyCoefficient, parse, toText } from './decimal-strings';
import { findDigitalScale } from './digital-units';
import { _getNativeOptions, getNativeRoundingMode } from './native-number-options';
import type { NumberConverterOptions } from './number-options';

export interface BigDecimalOptions extends NumberConverterOptions {
  /** Stand in for the separators of the locale. */
  separators?: { decimal?: string; group?: string };
}

/** Halves the value as often as asked. Half of a unit is five tenths, so the result has an end. */
function halve({ negative, whole, decimal }: DecimalString, times: number): DecimalString {
  const digits = BigInt(whole + decimal) * 5n ** BigInt(times);
  const halved = multiplyCoefficient({ whole: String(digits), decimal: '' }, -times - decimal.length);
  return { negative, ...halved };
}

/** Shows decimal numbers that are given as text, and loses none of their digits to the precision of a number. */
export class BigDecimalStringConverter {
  readonly #options: BigDecimalOptions;
  readonly #locale: string;

  constructor(options: BigDecimalOptions = {}, locale = Config.getLocale()) {
    this.#options = options;
    this.#locale = locale;
  }

  format(value: string): string {
    if (typeof value !== 'string') throw new Error('the value must be a string');
    let digits = parse(value);
    const native = this.#getNativeOptions();
    if (native.unit) {
      const { prefix, size } = findDigitalScale(Number(digits.whole));
      digits = halve(digits, Math.log2(size));
      native.unit = prefix + native.unit;
    }
    const { decimal, group } = this.#options.separators ?? {};
    const separators: Partial<Record<Intl.NumberFormatPartTypes, string>> = { decimal, group };
    return getNumberFormat(this.#locale, native)
      .formatToParts(toText(digits) as Intl.StringNumericLiteral)
      .map((part) => separators[part.type] ?? part.value)
      .join('');
  }

  #getNativeOptions(): Intl.NumberFormatOptions {
    const { minimumIntegerDigits, minimumFractionDigits, maximumFractionDigits, useGrouping } = this.#options;
    return {
      ..._getNativeOptions(this.#options),
      minimumIntegerDigits,
      minimumFractionDigits,
      maximumFractionDigits,
      useGrouping: useGrouping === false ? false : undefined,
      roundingMode: getNativeRoundingMode(this.#options),
    };
  }
}
