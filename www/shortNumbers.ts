import ko from 'knockout';
import { IntlNumberConverter } from 'zqs/zqconverter-number';

/** A figure and its unit, shown apart: "1.2" and "K". */
export interface BigNumber {
  number: string;
  unit: string;
}

function createShortConverter(maximumFractionDigits: number): IntlNumberConverter {
  return new IntlNumberConverter({ style: 'decimal', decimalFormat: 'short', maximumFractionDigits });
}

export const singleFracFormatter = createShortConverter(1);
export const noFracFormatter = createShortConverter(0);

export function formatBigNumber(value: number | ko.Observable<number>): BigNumber {
  const text = singleFracFormatter.format(ko.unwrap(value));
  const [, number, unit] = /^(\d+[.,]?\d*)(\D+)$/.exec(text) ?? [undefined, text, ''];
  return { number, unit };
}

/** Without the sign, which the caller shows as the unit. */
export function formatPercentage(value: number): string {
  return noFracFormatter.format(value);
}
