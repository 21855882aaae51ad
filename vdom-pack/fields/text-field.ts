/** The parts of which the pack's text fields are made. */
export { MaxLengthCounter, MaxLengthLiveRegion } from './max-length';
export {
  InsideLabelReadonlyTextField,
  ReadonlyTextField,
  ReadonlyTextFieldInput,
  StartTopLabelReadonlyTextField,
} from './readonly-text-field';
export { StyledTextField } from './styled-text-field';
export {
  getFormControlClasses,
  getReadonlyClasses,
  getTextFieldClasses,
  loadingStyles,
} from './text-field-classes';
export { getLoadingAriaLabel } from './text-field-frame';
