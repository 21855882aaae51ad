import type { Ref } from 'preact';
import { forwardRef } from '../surroundings/forward-ref';
import { MaxLengthCounter, MaxLengthLiveRegion } from './max-length';
import {
  type FieldHandle,
  type InputHandlers,
  useFocusableTextField,
  useTextFieldInputHandlers,
} from './state-hooks';
import { useAutosize } from './text-area-size';
import { getInputClasses, TextFieldFrame } from './text-field-frame';
import { type TextFieldProps, useTextField } from './use-text-field';

export interface TextAreaProps extends TextFieldProps, InputHandlers {
  ref?: Ref<FieldHandle>;
  value?: string;
  /** How many lines there are at least. Default: 2. */
  rows?: number;
  /** Up to how many lines the field grows with its text; -1 for any number. Default: `rows`. */
  maxRows?: number;
  /** How many characters fit. More can be entered, and are to be refused by whoever checks the value. */
  maxLength?: number;
}

/** A field for several lines of text. */
export const TextArea = forwardRef(({ ref, onInput, onCommit, ...props }: TextAreaProps) => {
  const { value = '', rows = 2, maxRows = rows, maxLength } = props;
  const state = useTextField(props, value !== '');
  const inputRef = useFocusableTextField<HTMLTextAreaElement>(ref);
  const handlers = useTextFieldInputHandlers({ onInput, onCommit });
  useAutosize(inputRef, { value, rows, maxRows, isReadonly: state.field.isReadonly });
  const length = { maxLength: maxLength ?? 0, valueLength: value.length };
  return (
    <TextFieldFrame
      props={props}
      state={state}
      readonlyText={value}
      isMultiline
      end={
        maxLength !== undefined && <MaxLengthCounter {...length} onClick={() => inputRef.current?.focus()} />
      }
    >
      <textarea
        {...state.inputProps}
        {...handlers}
        ref={inputRef}
        class={getInputClasses(state)}
        rows={rows}
        value={value}
      />
      {maxLength !== undefined && state.field.isFocused && (
        <MaxLengthLiveRegion {...length} isMaxLengthExceeded={value.length > maxLength} />
      )}
    </TextFieldFrame>
  );
});
