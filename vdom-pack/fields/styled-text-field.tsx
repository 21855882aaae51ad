import type { JSX } from 'preact';
import { classNames } from '../style/class-names';
import { useFormFieldContext } from '../surroundings/forms';
import { getFormControlClasses, getStateClasses, getTextFieldClasses } from './text-field-classes';

export interface StyledTextFieldProps extends Omit<JSX.HTMLAttributes<HTMLDivElement>, 'ref' | 'size'> {
  /** Whether the label stands in the frame. Default: false. */
  hasInsideLabel?: boolean;
  variant?: string;
}

/** The outermost element of a text field that can be changed. */
export function StyledTextField({
  hasInsideLabel = false,
  variant = 'default',
  ...attributes
}: StyledTextFieldProps) {
  const field = useFormFieldContext();
  const classes = [
    getFormControlClasses(hasInsideLabel),
    getTextFieldClasses(field.isReadonly ?? false, variant),
    getStateClasses(field),
  ];
  return <div {...attributes} class={classNames(classes)} />;
}
