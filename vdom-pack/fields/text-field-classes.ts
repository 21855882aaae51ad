/** The classes of text fields. Those of the toolkit are theirs, too. */
import { classNames } from '../style/class-names';
import type { FormFieldFacts } from '../surroundings/forms';
import css from './fields.module.css';

export function getFormControlClasses(hasInsideLabel: boolean): string {
  return classNames(['zq-form-control', hasInsideLabel && 'zq-form-control-label-inside']);
}

export function getTextFieldClasses(isReadonly: boolean, variant = 'default'): string {
  return classNames([
    'zq-text-field',
    isReadonly && 'zq-read-only',
    variant !== 'default' && `zq-text-field-${variant}`,
  ]);
}

/** What the field is up to, as the theme shows it. */
export function getStateClasses(field: FormFieldFacts): string {
  return classNames([
    field.isFocused && 'zq-focus',
    field.hasValue && 'zq-has-text',
    field.isDisabled && 'zq-disabled',
    field.isLoading && 'zq-loading',
    field.severity === 'error' && 'zq-invalid',
    field.severity === 'warning' && 'zq-warning',
  ]);
}

/** On a read-only box whose value is still on its way. */
export const loadingStyles: string = css.loading;

export function getReadonlyClasses(
  isInsideEnabledForm: boolean,
  hasInsideLabel: boolean,
  variant?: string,
): string {
  const isTextArea = variant === 'textarea';
  return classNames([
    css.base,
    isTextArea && css.textarea,
    isInsideEnabledForm ? css.insideEnabledForm : css.notInsideEnabledForm,
    isTextArea && !isInsideEnabledForm && css.textareaNotInsideEnabledForm,
    isInsideEnabledForm && hasInsideLabel && css.insideEnabledFormLabelInside,
  ]);
}

/** Texts begin at the start by themselves. */
export function getAlignmentClass(textAlign?: 'start' | 'end' | 'right'): string | undefined {
  if (textAlign === 'end') return css.alignEnd;
  return textAlign === 'right' ? css.alignRight : undefined;
}
