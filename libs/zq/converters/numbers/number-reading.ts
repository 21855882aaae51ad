import { withErrorInfo } from '../engine-error';
import { toLatinDigits, unifyCharacters } from '../typed-text';
import { isDecimalNumber, roundNumber, shiftNumber } from './decimal-strings';
import { getUnitSizes } from './digital-units';
import { hasLargeCount } from './large-counts';
import type { NumberConverterOptions } from './number-options';
import type { NumberSettings } from './number-settings';
import { findPart } from './number-symbols';
import { DigitReader } from './typed-digits';

const MISMATCH_CODES: Partial<Record<string, string>> = {
  decimal: 'decimalFormatMismatch',
  currency: 'currencyFormatMismatch',
  percent: 'percentFormatMismatch',
};

const INFINITY = /^[+-]?Infinity$/;

/** Sign, digits and power. A point after a letter ends an abbreviation and begins no fraction: "Rs.500". */
const FIRST_NUMBER = /([+-]?)((?:(?<!\p{L})[.,])?\d+(?:[ .,'] ?\d+)*)((?:E[+-]?\d+)?)/u;

/** What has more digits, with nothing but signs between, is no number and its unit: "1..5", "12/24", "1½". */
const MORE_DIGITS = /^[^\p{L}\p{N}]*\p{N}/u;

/** A sign may stand apart from the digits: "-$5", "€ - 5", "5 $-". In prices such as "5,-" it stands for the cents. */
const APART_SIGN = /^-|¤ *- *(?=[.,]?\d)|(?<![.,:-])-$/;

/** Spreadsheets put amounts below zero in brackets: "(1.250,00)" or "¤(5)". */
const BRACKETED = /^¤? *\([^\p{L}+]*\) *[¤%]?$/u;

/** Arabic keyboards have separators of their own. */
const SEPARATORS: Record<string, string> = { '\u066b': '.', '\u066c': ',' };

/** Word processors and phones make a hyphen or dash of a minus sign. */
function unifySigns(text: string): string {
  return unifyCharacters(text).replace(/[\u066b\u066c\u2010-\u2015]/g, (sign) => SEPARATORS[sign] ?? '-');
}

/** Splits at the first separator, whatever its case. */
function splitOnce(text: string, separator: string): [string, string?] {
  const position = text.toLowerCase().indexOf(separator.toLowerCase());
  return position < 0 ? [text] : [text.slice(0, position), text.slice(position + separator.length)];
}

/** Reads numbers as the settings write them, and as people type them. */
export class NumberReader {
  readonly #settings: NumberSettings;
  readonly #options: NumberConverterOptions;
  readonly #affixes: { sign: string; prefix: string; suffix: string }[];
  readonly #units: [sign: string, size: number][];
  /** The code and the sign of the options' currency. */
  readonly #currencies: string[];
  readonly #group: string;
  readonly #digits: DigitReader;
  readonly #exponent: string;

  constructor(settings: NumberSettings, options: NumberConverterOptions) {
    this.#settings = settings;
    this.#options = options;
    const [decimal, group] = [settings.decimalSeparator, settings.groupingSeparator].map(unifySigns);
    this.#group = group;
    this.#digits = new DigitReader(decimal, group, settings);
    this.#exponent = unifySigns(settings.exponential);
    const simplify = (affix: string) => unifySigns(affix).trim();
    // The negative ones first, since empty positive ones surround any text.
    this.#affixes = [
      { sign: '-', prefix: simplify(settings.negativePrefix), suffix: simplify(settings.negativeSuffix) },
      { sign: '', prefix: simplify(settings.positivePrefix), suffix: simplify(settings.positiveSuffix) },
    ];
    this.#units = options.style === 'unit' ? getUnitSizes(settings.locale, options.unit) : [];
    const { currency } = options;
    const sign = currency && findPart(settings.locale, { style: 'currency', currency }, 1, 'currency');
    this.#currencies = currency && sign ? [currency, simplify(sign)] : [];
  }

  read(text: string): number {
    const compact = text.replaceAll(' ', '');
    if (INFINITY.test(compact)) return Number(compact);

    const typed = unifySigns(toLatinDigits(text, this.#settings.localToAsciiNumbers)).trim();
    const { amount, size } = this.#removeUnit(typed);
    const plain = this.#toPlainNumber(this.#removeAffixes(amount));
    const value = isDecimalNumber(plain) ? Number(plain) : this.#findNumber(amount);
    if (!Number.isFinite(value)) throw this.#createMismatchError(text);

    const { roundDuringParse, roundingMode = 'HALF_UP' } = this.#options;
    const { digits, isPercent, isPerMill } = this.#settings;
    const shown = roundDuringParse
      ? roundNumber(value, digits.maximumFractionDigits ?? 0, roundingMode)
      : value;
    return shiftNumber(shown, isPercent ? -2 : isPerMill ? -3 : 0) * size;
  }

  isGroupSign(character: string): boolean {
    return unifySigns(character) === this.#group;
  }

  #removeUnit(text: string): { amount: string; size: number } {
    for (const [sign, size] of this.#units) {
      const [before, after] = splitOnce(text, unifySigns(sign));
      if (after !== undefined) return { amount: (before + after).trim(), size };
    }
    return { amount: text, size: 1 };
  }

  /** The digits between the affixes of the pattern, after their sign. Whoever types may leave affixes out. */
  #removeAffixes(text: string): string {
    for (const { sign, prefix, suffix } of this.#affixes) {
      const isLonger = text.length > prefix.length + suffix.length;
      if (isLonger && text.startsWith(prefix) && text.endsWith(suffix)) {
        return sign + text.slice(prefix.length, text.length - suffix.length);
      }
    }
    return text;
  }

  /** The text as a plain decimal number, which it may still not be. */
  #toPlainNumber(text: string): string {
    // Only blanks between digits separate anything.
    const [mantissa, power] = splitOnce(text.replace(/(?<!\d) | (?!\d)/g, ''), this.#exponent);
    const sign = /^[+-]?/.exec(mantissa)![0];
    const plain = this.#digits.read(mantissa.slice(sign.length)) ?? '';
    return sign + plain + (power === undefined ? '' : `e${power}`);
  }

  /** The first number in a text that holds more than it, if that may be; not a number otherwise. */
  #findNumber(text: string): number {
    if ((this.#options.lenientParse ?? 'full') !== 'full') return Number.NaN;
    const unified = text.toUpperCase().replaceAll(this.#exponent.toUpperCase(), 'E');
    const match = FIRST_NUMBER.exec(unified);
    if (!match || MORE_DIGITS.test(unified.slice(match.index + match[0].length))) return Number.NaN;
    const amount = this.#markCurrency(text);
    // Where the field itself counts in thousands, as "12 k€" does, people type them that way, too.
    const { prefix, suffix } = this.#affixes[1];
    const ownCount = this.#markCurrency(`1${suffix}${prefix}`);
    const { locale } = this.#settings;
    if (hasLargeCount(amount, locale) && !hasLargeCount(ownCount, locale)) return Number.NaN;
    const [, sign, digits, power] = match;
    const value = Number(sign + this.#digits.readAny(digits) + power);
    return APART_SIGN.test(amount) || BRACKETED.test(amount) ? -Math.abs(value) : value;
  }

  /** Puts "¤" for any currency, since some are written in letters. */
  #markCurrency(text: string): string {
    return this.#currencies.reduce((rest, sign) => rest.replace(sign, '¤'), text).replace(/\p{Sc}/gu, '¤');
  }

  #createMismatchError(text: string): Error {
    const { pat } = this.#settings;
    const code = MISMATCH_CODES[this.#options.style ?? 'decimal'];
    return withErrorInfo(new Error(`Enter a number in this format:${pat}`), code, {
      value: text,
      format: pat,
    });
  }
}
