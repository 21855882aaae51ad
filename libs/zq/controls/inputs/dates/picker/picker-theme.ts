import { ThemeUtils } from 'zqs/zqthemeutils';
import type { PickerProps, WheelProps } from './picker-options';

/** What the theme says of fields that say nothing themselves. */
export interface PickerTheme extends Pick<PickerProps, 'keyboardEdit' | 'renderMode'>, WheelProps {
  converterYear?: 'numeric' | '2-digit';
}

export function getPickerTheme(): PickerTheme {
  return ThemeUtils.parseJSONFromFontFamily<PickerTheme>('zq-inputdatetime-option-defaults') ?? {};
}
