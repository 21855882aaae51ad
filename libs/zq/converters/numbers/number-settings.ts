import type { LocaleElements } from '../locale-bundle';
import { KesI18nUtils } from '../zqconverterutils-i18n';
import { findLocalePattern, getLayoutOptions } from './locale-number-pattern';
import { expandAffixes } from './number-affixes';
import { type DigitOptions, resolveDigits } from './number-option-checks';
import type { NumberConverterOptions } from './number-options';
import { type Affixes, type NumberPattern, readPattern } from './number-pattern';
import { _getDefaultGroupingSeparator, _loadData } from './number-symbols';

/** What the engine derives from the options, their pattern and the locale to write and read numbers. */
export interface NumberSettings extends Affixes, Pick<NumberPattern, 'groupSizes' | 'notation'> {
  /** The pattern in force: the application's own, else that of the locale. */
  pat: string;
  digits: DigitOptions;
  /** The tag under which the platform writes the numbers; it names the numbering system. */
  locale: string;
  numberingSystemKey: string;
  /** The Latin digit for each of the numbering system. */
  localToAsciiNumbers: Map<string, string>;
  decimalSeparator: string;
  /** Possibly empty. */
  groupingSeparator: string;
  exponential: string;
  isPercent: boolean;
  isPerMill: boolean;
}

export function createSettings(
  bundle: LocaleElements,
  options: NumberConverterOptions,
  localeTag: string,
): NumberSettings {
  const numberingSystemKey = KesI18nUtils.getNumberingSystemKey(bundle, localeTag);
  const locale = new Intl.Locale(localeTag, { numberingSystem: numberingSystemKey }).toString();
  const { numbers } = KesI18nUtils.getLocaleElementsMainNode(bundle);
  const { perMille } = numbers[`symbols-numberSystem-${numberingSystemKey}`];
  const symbols = _loadData(locale);
  const signs = { minusSign: symbols.negativeSign, percentSign: symbols.percentSign, perMille };

  // Some locales group amounts of money otherwise than plain numbers.
  const layout = options.pattern ? {} : getLayoutOptions(options);
  const pat = options.pattern || findLocalePattern(locale, options);
  const pattern = readPattern(pat);
  // Quoted signs are mere text: "0'%'" shows 12 as 12%.
  const scalingSigns = pat.replace(/'[^']*'/g, '');
  return {
    ...expandAffixes(pattern.affixes, signs, options, locale),
    pat,
    locale,
    numberingSystemKey,
    groupSizes: pattern.groupSizes,
    notation: pattern.notation,
    digits: resolveDigits(options, pattern),
    localToAsciiNumbers: symbols.localToAsciiNumbers,
    decimalSeparator: symbols.decimalSeparator,
    groupingSeparator: _getDefaultGroupingSeparator(layout, locale) ?? '',
    exponential: symbols.exponentSeparator,
    isPercent: options.style === 'percent' || scalingSigns.includes('%'),
    isPerMill: options.style === 'perMill' || scalingSigns.includes('‰'),
  };
}
