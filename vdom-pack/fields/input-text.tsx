/*
 * Shows a line of text with an optional prefix, suffix and clear button, and tells screen readers
 * about the length limit. The owner holds the value: typing and clearing both report through
 * `onInput` and `onCommit`, and the field shows what comes back. Focus from the field's state and
 * hover from the wrapping element decide together when a conditional clear button appears.
 */
import type { Ref } from 'preact';
import { SvgIcoClose } from '../basics/icons';
import { KEEP_FOCUS } from '../input/keep-focus';
import { useHover } from '../input/pointer';
import { forwardRef } from '../surroundings/forward-ref';
import { usePackTexts } from '../surroundings/texts';
import { useClearIcon } from './clear-icon';
import css from './fields.module.css';
import { MaxLengthLiveRegion } from './max-length';
import { Affixed } from './prefix-suffix';
import {
  type FieldHandle,
  type InputHandlers,
  useFocusableTextField,
  useTextFieldInputHandlers,
} from './state-hooks';
import { getInputClasses, TextFieldFrame } from './text-field-frame';
import { type TextFieldProps, useTextField } from './use-text-field';

export interface InputTextProps extends TextFieldProps, InputHandlers {
  ref?: Ref<FieldHandle>;
  /** The text in the field. */
  value?: string;
  /** When the field offers to clear it. Default: "never". */
  hasClearIcon?: 'always' | 'conditionally' | 'never';
  /** What belongs to the value but isn't entered. */
  prefix?: string;
  suffix?: string;
  /** How many characters fit. More can be entered, and are to be refused by whoever checks the value. */
  maxLength?: number;
  autoComplete?: string;
  /** The keyboard that phones show. Default: one for texts. */
  virtualKeyboard?: 'decimal' | 'email' | 'numeric' | 'search' | 'tel' | 'text' | 'url';
}

/** A field for a line of text. */
export const InputText = forwardRef(({ ref, onInput, onCommit, ...props }: InputTextProps) => {
  const { value = '', prefix, suffix, maxLength } = props;
  const texts = usePackTexts();
  const state = useTextField(props, value !== '');
  const inputRef = useFocusableTextField<HTMLInputElement>(ref);
  const handlers = useTextFieldInputHandlers({ onInput, onCommit });
  const { isHover, hoverProps } = useHover();
  // The defaults turn absent flags into booleans, as `isFocused` also decides below whether the
  // live region is rendered.
  const { isFocused = false, isDisabled = false } = state.field;
  // Changing a value from code raises no input or change event in the browser, so both callbacks
  // are called by hand, in the order in which typing would cause them. The focus goes to the input
  // first, so the user can type on at once.
  const clear = () => {
    inputRef.current?.focus();
    onInput?.({ value: '' });
    onCommit?.({ value: '' });
  };
  // An absent `hasClearIcon` matches neither "always" nor "conditionally", so no button shows.
  // With "conditionally", the value "a" and the pointer over the field, it does, even without the
  // focus. The button is out of the tab order.
  const clearIcon = useClearIcon({
    clearIcon: (
      <button
        {...KEEP_FOCUS}
        type="button"
        class={css.iconButton}
        tabIndex={-1}
        aria-label={texts.formControl_clear()}
        onClick={clear}
      >
        <SvgIcoClose size="4.5x" />
      </button>
    ),
    display: props.hasClearIcon,
    hasValue: value !== '',
    isEnabled: !isDisabled,
    isFocused,
    isHover,
  });
  // The hover handlers are on the outer element, so the frame and the clear button in it count as
  // part of the field. The limit is compared with `undefined`, so a `maxLength` of 0 is a limit
  // too. With a limit of 10, ten characters are still within it and eleven exceed it.
  return (
    <div {...hoverProps}>
      <TextFieldFrame
        props={props}
        state={state}
        readonlyText={[prefix, value, suffix].filter(Boolean).join(' ')}
        end={clearIcon}
      >
        <Affixed state={state} prefix={prefix} suffix={suffix}>
          <input
            {...state.inputProps}
            {...handlers}
            ref={inputRef}
            class={getInputClasses(state)}
            value={value}
            autoComplete={props.autoComplete}
            inputMode={props.virtualKeyboard}
          />
        </Affixed>
        {maxLength !== undefined && isFocused && (
          <MaxLengthLiveRegion
            isMaxLengthExceeded={value.length > maxLength}
            maxLength={maxLength}
            valueLength={value.length}
          />
        )}
      </TextFieldFrame>
    </div>
  );
});
