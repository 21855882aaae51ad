/*
 * Turns resolved settings and the application's options into one function that writes a number as
 * text. Unit sizes go to a writer that picks a scale for each number. Patterns, per mill and
 * currencies shown otherwise than by symbol go to one that sets its own prefixes and suffixes
 * around bare digits. Everything else is left to the platform's formatter. All three take
 * precision, rounding, notation and grouping from the same digit options.
 */
import { getNumberFormat } from '../dates/platform-formatters';
import { shiftNumber } from './decimal-strings';
import { findDigitalScale, getUnitOptions } from './digital-units';
import { getLayoutOptions } from './locale-number-pattern';
import { getNativeRoundingMode } from './native-number-options';
import { getCompactForm } from './number-option-checks';
import type { NumberConverterOptions } from './number-options';
import type { NumberSettings } from './number-settings';

export type WriteNumber = (value: number) => string;

/** The platform groups as the locale does, which it describes by groups of three. */
function groupsAsLocale({ groupSizes }: NumberSettings): boolean {
  // Sizes [3, 3] leave grouping to the platform, which may still write 12,34,567 for an Indian
  // locale. Missing sizes count as no match, so nothing is grouped.
  return groupSizes?.every((size) => size === 3) ?? false;
}

/** What holds for the digits of a number, whatever stands around them. */
function getDigitOptions(
  settings: NumberSettings,
  options: NumberConverterOptions,
): Intl.NumberFormatOptions {
  const compactDisplay = getCompactForm(options);
  const mayGroup = options.useGrouping !== false && groupsAsLocale(settings);
  // Undefined keeps the platform's default grouping, while false also keeps its separators out of
  // digits that are regrouped afterwards.
  return {
    ...settings.digits,
    notation: compactDisplay ? 'compact' : settings.notation,
    compactDisplay,
    roundingMode: getNativeRoundingMode(options),
    useGrouping: mayGroup ? undefined : false,
  };
}

/** Puts separators between groups of sizes that are not those of the locale. */
function regroup(digits: string, [nearest, others]: [number, number], settings: NumberSettings): string {
  const { decimalSeparator, groupingSeparator } = settings;
  const [integer, ...fraction] = digits.split(decimalSeparator);
  // Marks each place with one nearest group and whole further groups to its right. With sizes 3
  // and 2, 1234567 is cut before its last 3 and last 5 digits, giving 12,34,567. The lookbehind
  // prevents a separator before the first digit.
  const boundaries = new RegExp(`(?<=.)(?=(?:.{${others}})*.{${nearest}}$)`, 'g');
  return [integer.replace(boundaries, groupingSeparator), ...fraction].join(decimalSeparator);
}

function createPatternWriter(settings: NumberSettings, options: NumberConverterOptions): WriteNumber {
  const { locale, isPercent, isPerMill } = settings;
  // The sign comes from the prefix and suffix, so the formatter must not write a second one.
  const formatter = getNumberFormat(locale, { ...getDigitOptions(settings, options), signDisplay: 'never' });
  // This formatter has no percent style and won't multiply: 0.12 has to become 12 here, or 0.012
  // become 12 for per mill.
  const shift = isPercent ? 2 : isPerMill ? 3 : 0;
  const ownSizes =
    options.useGrouping !== false && !groupsAsLocale(settings) ? settings.groupSizes : undefined;
  return (value) => {
    const digits = formatter.format(shiftNumber(value, shift));
    const text = ownSizes ? regroup(digits, ownSizes, settings) : digits;
    // Negative zero fails the comparison with 0, hence the extra test that gives it the negative
    // affixes.
    return value < 0 || Object.is(value, -0)
      ? settings.negativePrefix + text + settings.negativeSuffix
      : settings.positivePrefix + text + settings.positiveSuffix;
  };
}

function createUnitWriter(settings: NumberSettings, options: NumberConverterOptions): WriteNumber {
  const digits = getDigitOptions(settings, options);
  return (value) => {
    // The scale depends on the number, so the formatter can't be chosen ahead. The absolute value
    // gives a negative size the same unit as its positive twin.
    const scale = findDigitalScale(Math.abs(value));
    const unit = getUnitOptions(scale, options.unit);
    return getNumberFormat(settings.locale, { ...digits, ...unit }).format(value / scale.size);
  };
}

/** Makes the function that writes numbers under the settings. The platform does by itself all that it can. */
export function createWriter(settings: NumberSettings, options: NumberConverterOptions): WriteNumber {
  const { style, pattern, currencyDisplay = 'symbol' } = options;
  // Units come first, so a pattern given beside this style has no effect on the writer.
  if (style === 'unit') return createUnitWriter(settings, options);
  const showsWords = style === 'currency' && currencyDisplay !== 'symbol';
  if (pattern || showsWords || style === 'perMill') return createPatternWriter(settings, options);

  const layout = getLayoutOptions(options);
  // The layout is spread last and wins wherever both name the same option.
  const formatter = getNumberFormat(settings.locale, { ...getDigitOptions(settings, options), ...layout });
  return (value) => formatter.format(value);
}
