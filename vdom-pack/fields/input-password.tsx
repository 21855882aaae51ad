/*
 * Shows a password field with an optional switch that makes the text readable. Whether it is
 * revealed is state of this component, while the password itself belongs to the owner and comes
 * back through `value`. `canReveal` decides on the switch, on the input's type and on when the
 * revealed state is dropped, so these three must keep using the same condition.
 */
import type { Ref } from 'preact';
import { useEffect } from 'preact/hooks';
import { SvgIcoView, SvgIcoViewHide } from '../basics/icons';
import { usePress } from '../input/press';
import { useToggle } from '../input/toggle';
import { forwardRef } from '../surroundings/forward-ref';
import { usePackTexts } from '../surroundings/texts';
import css from './fields.module.css';
import {
  type FieldHandle,
  type InputHandlers,
  useFocusableTextField,
  useTextFieldInputHandlers,
} from './state-hooks';
import { getInputClasses, TextFieldFrame } from './text-field-frame';
import { type TextFieldProps, useTextField } from './use-text-field';

export interface RevealToggleIconProps {
  /** Whether the password can be read. */
  isRevealed: boolean;
  onPress(): void;
}

/** The switch "Password hidden". */
export function RevealToggleIcon({ isRevealed, onPress }: RevealToggleIconProps) {
  const texts = usePackTexts();
  const { pressProps } = usePress(onPress);
  // The label names the hidden state, so `aria-checked` is the opposite of `isRevealed`: a
  // password that can't be read is a switch that is on.
  return (
    <button
      {...pressProps}
      type="button"
      role="switch"
      tabIndex={0}
      class={css.iconButton}
      aria-label={texts.inputPassword_hidden()}
      aria-checked={!isRevealed}
    >
      {isRevealed ? <SvgIcoViewHide /> : <SvgIcoView />}
    </button>
  );
}

export interface InputPasswordProps extends TextFieldProps, InputHandlers {
  ref?: Ref<FieldHandle>;
  value?: string;
  /** Whether the user can have the password shown. Default: "always". */
  hasRevealToggle?: 'always' | 'never';
  autoComplete?: string;
}

/** A field whose text nobody else can read. */
export const InputPassword = forwardRef(({ ref, onInput, onCommit, ...props }: InputPasswordProps) => {
  const { value = '', hasRevealToggle = 'always' } = props;
  const state = useTextField(props, value !== '');
  const inputRef = useFocusableTextField<HTMLInputElement>(ref);
  const handlers = useTextFieldInputHandlers({ onInput, onCommit });
  const { bool: isRevealed, toggle, setFalse } = useToggle();
  const { isDisabled, isReadonly } = state.field;
  // A disabled or read-only field offers no switch. Flags that are undefined count as false here.
  const canReveal = hasRevealToggle === 'always' && !isDisabled && !isReadonly;
  useEffect(() => {
    // Nobody could hide it any more.
    if (!canReveal) setFalse();
  }, [canReveal]);
  // The type asks for `canReveal` as well because the effect above runs only after rendering. When
  // a revealed field becomes disabled, that very render already has the type "password", and the
  // effect then makes sure that it is still hidden once the field is enabled again. The read-only
  // text has one dot for each unit of `value.length`, so "abc" gives three.
  return (
    <TextFieldFrame
      props={props}
      state={state}
      readonlyText={'•'.repeat(value.length)}
      end={canReveal && <RevealToggleIcon isRevealed={isRevealed} onPress={toggle} />}
    >
      <input
        {...state.inputProps}
        {...handlers}
        ref={inputRef}
        class={getInputClasses(state)}
        type={isRevealed && canReveal ? 'text' : 'password'}
        value={value}
        autoComplete={props.autoComplete}
      />
    </TextFieldFrame>
  );
});
