import { getNumberFormat } from '../dates/platform-formatters';
import type { NumberConverterOptions } from './number-options';

/** What stands in a pattern for the parts of a number as the platform writes it; text stands for itself. */
const PLACES: Partial<Record<Intl.NumberFormatPartTypes, string>> = {
  currency: '¤',
  percentSign: '%',
  minusSign: '-',
  decimal: '',
  fraction: '',
};

/** How the platform is told the style. */
export function getLayoutOptions({ style, currency }: NumberConverterOptions): Intl.NumberFormatOptions {
  if (style === 'currency') return { style, currency };
  return style === 'percent' || style === 'perMill' ? { style: 'percent' } : {};
}

/** The pattern by which the platform writes numbers of a style in a locale. */
export function findLocalePattern(locale: string, options: NumberConverterOptions): string {
  const { style, currencyDisplay = 'symbol' } = options;
  let layout = getLayoutOptions(options);
  const resolved = getNumberFormat(locale, layout).resolvedOptions();
  const { minimumFractionDigits: zeros = 0, maximumFractionDigits: places = 0 } = resolved;
  const digits = `#,##0${places ? '.' : ''}${'0'.repeat(zeros)}${'#'.repeat(places - zeros)}`;

  if (style === 'currency' && currencyDisplay !== 'symbol') {
    // A code or a name brings its own blank, so it takes the place of a bare sign, which needs none.
    layout = { style, currency: 'USD', currencyDisplay: 'narrowSymbol' };
  }
  const describe = (value: number) =>
    getNumberFormat(locale, layout)
      .formatToParts(value)
      .map((part) => (part.type === 'integer' ? digits : (PLACES[part.type] ?? part.value)))
      .join('')
      // The mark that keeps the sign at its place in texts read from the right comes with the sign.
      .replace(/[\u200e\u061c]-/, '-');
  const [positive, negative] = [describe(1), describe(-1)];
  const pattern = negative === `-${positive}` ? positive : `${positive};${negative}`;
  return style === 'perMill' ? pattern.replaceAll('%', '‰') : pattern;
}
