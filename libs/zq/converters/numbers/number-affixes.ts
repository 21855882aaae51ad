import type { NumberConverterOptions } from './number-options';
import type { Affixes } from './number-pattern';
import { findPart } from './number-symbols';

/** The signs that a pattern's affixes stand for. */
export interface AffixSigns {
  minusSign: string;
  percentSign: string;
  perMille: string;
}

const NO_BREAK_SPACE = '\u00a0';

/** A currency's name follows the number, wherever the pattern has the currency's sign. */
function placeCurrencyName(locale: string, currency: string, minusSign: string): Affixes {
  const name = new Intl.DisplayNames(locale, { type: 'currency' }).of(currency);
  const suffix = `${NO_BREAK_SPACE}${name}`;
  const signFollows = new Intl.Locale(locale).language === 'ar';
  return {
    positivePrefix: '',
    positiveSuffix: suffix,
    negativePrefix: signFollows ? '' : minusSign,
    negativeSuffix: signFollows ? minusSign + suffix : suffix,
  };
}

/** Puts the signs of the locale and the currency into the affixes of a pattern. */
export function expandAffixes(
  affixes: Affixes,
  signs: AffixSigns,
  { currency, currencyDisplay = 'symbol' }: NumberConverterOptions,
  locale: string,
): Affixes {
  const { minusSign, percentSign, perMille } = signs;
  const replacements: Partial<Record<string, string>> = {
    "'": '',
    '-': minusSign,
    '%': percentSign,
    '‰': perMille,
  };
  if (currency && Object.values(affixes).join('').includes('¤')) {
    if (currencyDisplay === 'code') {
      replacements['¤'] = `${currency} `;
    } else if (currencyDisplay === 'symbol') {
      replacements['¤'] = findPart(locale, { style: 'currency', currency }, 1, 'currency');
    } else {
      return placeCurrencyName(locale, currency, minusSign);
    }
  }
  const expand = (affix: string) => affix.replace(/['¤%‰-]/g, (sign) => replacements[sign] ?? sign);
  // One blank is enough between a code and the digits, and none is needed at the end of the text.
  const expandPrefix = (prefix: string) => expand(prefix).replace(` ${NO_BREAK_SPACE}`, ' ');
  const expandSuffix = (suffix: string) => expand(suffix).trimEnd();
  return {
    positivePrefix: expandPrefix(affixes.positivePrefix),
    positiveSuffix: expandSuffix(affixes.positiveSuffix),
    negativePrefix: expandPrefix(affixes.negativePrefix),
    negativeSuffix: expandSuffix(affixes.negativeSuffix),
  };
}
