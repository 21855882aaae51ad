import { getNumberFormat } from '../dates/platform-formatters';

type NativeOptions = Intl.NumberFormatOptions;

export interface LocaleSymbols {
  /** The Latin digit for each of the locale's own. */
  localToAsciiNumbers: Map<string, string>;
  decimalSeparator: string;
  /** As it stands before a number, in some languages with a mark for the reading direction. */
  negativeSign: string;
  positiveSign: string;
  percentSign: string;
  exponentSeparator: string;
}

/** What the platform writes for one part of a number. */
export function findPart(
  locale: string,
  options: NativeOptions,
  value: number,
  type: Intl.NumberFormatPartTypes,
): string | undefined {
  return getNumberFormat(locale, options)
    .formatToParts(value)
    .find((part) => part.type === type)?.value;
}

function findSign(locale: string, value: number): string {
  const parts = getNumberFormat(locale, { signDisplay: 'always' }).formatToParts(value);
  const digits = parts.findIndex(({ type }) => type === 'integer');
  return parts
    .slice(0, digits)
    .map((part) => part.value)
    .join('');
}

export function _getNumberCharacterMap(locale: string): Map<string, string> {
  const digits = getNumberFormat(locale, { useGrouping: false }).format(9876543210);
  return new Map(Array.from(digits, (digit, position) => [digit, String(9 - position)]));
}

/** The signs with which the platform writes numbers in a locale. */
export function _loadData(locale: string): LocaleSymbols {
  return {
    localToAsciiNumbers: _getNumberCharacterMap(locale),
    decimalSeparator: findPart(locale, {}, 1.5, 'decimal') ?? '.',
    negativeSign: findSign(locale, -1),
    positiveSign: findSign(locale, 1),
    percentSign: findPart(locale, { style: 'percent' }, 1, 'percentSign') ?? '%',
    exponentSeparator: findPart(locale, { notation: 'scientific' }, 1, 'exponentSeparator') ?? 'E',
  };
}

/** @param forceGrouping asks also of options that switch grouping off */
export function _getDefaultGroupingSeparator(
  options: NativeOptions,
  locale: string,
  forceGrouping = true,
): string | undefined {
  const grouping = forceGrouping ? { useGrouping: true } : {};
  return findPart(locale, { ...options, ...grouping }, 1000000, 'group');
}
