export type NumberStyle = 'decimal' | 'currency' | 'percent' | 'unit' | 'perMill';

/** The two shorter forms write large numbers in words: "1.2K", "1.2 thousand". They can't be parsed. */
export type NumberForm = 'standard' | 'short' | 'long';

/**
 * UP and DOWN round away from zero and toward it, CEILING and FLOOR toward positive and negative infinity, the
 * others to the nearest, each with its own way for ties.
 */
export type RoundingMode = 'UP' | 'DOWN' | 'CEILING' | 'FLOOR' | 'HALF_UP' | 'HALF_DOWN' | 'HALF_EVEN';

export interface NumberConverterOptions {
  /** "decimal" when absent. */
  style?: NumberStyle;
  /** For the style "decimal". */
  decimalFormat?: NumberForm;
  /** For the style "currency". */
  currencyFormat?: NumberForm;
  /** A three-letter ISO 4217 code; the style "currency" needs it. */
  currency?: string;
  /** "symbol" when absent; anything but "symbol" and "code" shows the currency's name. */
  currencyDisplay?: string;
  /** The style "unit" needs it. The value counts this unit and is shown in kilo-, mega-, giga- or terabytes. */
  unit?: 'byte' | 'bit';
  /** A number pattern of Unicode LDML, such as "#,##0.###", in place of the locale's own. */
  pattern?: string;
  /** HALF_UP when absent. */
  roundingMode?: RoundingMode;
  /** Rounds what is parsed as it would be shown. */
  roundDuringParse?: boolean;
  /** True when absent. */
  useGrouping?: boolean;
  /**
   * "full" when absent: finds the number in a text that holds more than it, and reads separators of other locales where
   * they can be only one thing. "none" refuses such texts.
   */
  lenientParse?: 'full' | 'none';
  minimumIntegerDigits?: number;
  minimumFractionDigits?: number;
  maximumFractionDigits?: number;
}

/** The options in force; they may be given back as options. */
export interface ResolvedNumberOptions extends NumberConverterOptions {
  /** The key of the digits in use, such as "latn". */
  numberingSystem: string;
  /** The type of input field whose keyboard suits the number on a phone. */
  virtualKeyboardHint: 'number' | 'text';
}
