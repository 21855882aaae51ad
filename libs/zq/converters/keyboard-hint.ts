import { getCompactForm } from './numbers/number-option-checks';
import type { NumberConverterOptions } from './numbers/number-options';
import type { NumberSettings } from './numbers/number-settings';

/**
 * The type of input field that can show the number on a phone. A field of type "number" takes plain numbers
 * only: Latin ones with a point and without groups.
 */
export function getKeyboardHint(
  options: NumberConverterOptions,
  { decimalSeparator, groupingSeparator }: NumberSettings,
): 'number' | 'text' {
  const { style = 'decimal', pattern, useGrouping = true } = options;
  if (style === 'unit') return 'text';
  if (pattern ? /[^#0,.]/.test(pattern) : style !== 'decimal' || getCompactForm(options)) return 'text';

  const showsPoint = pattern ? pattern.includes('.') : true;
  const showsGroups = pattern ? pattern.includes(',') : useGrouping;
  const isPlain = (!showsPoint || decimalSeparator === '.') && (!showsGroups || groupingSeparator === '');
  return isPlain ? 'number' : 'text';
}
