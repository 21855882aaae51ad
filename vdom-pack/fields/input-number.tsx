/*
 * Shows a number as text and lets the user type it or step it up and down. The field calculates
 * nothing itself: an arrow key or a step button becomes a direction for `onStep`, and the number
 * changes on screen when the owner passes a new `value`. Typed text takes another way, through the
 * handlers that call `onInput` and `onCommit`. The state from `useTextField` links the frame, the
 * affixes and the input, so they agree on focus and on whether there is a value.
 */
import type { Ref } from 'preact';
import { getPressedKey } from 'zqs/zqpressedkey';
import { SvgIcoChevronDown, SvgIcoChevronUp } from '../basics/icons';
import { Button } from '../buttons/button';
import { TabbableModeContext } from '../focus/tabbable-mode';
import { useHold } from '../input/hold';
import { KEEP_FOCUS } from '../input/keep-focus';
import { forwardRef } from '../surroundings/forward-ref';
import { usePackTexts } from '../surroundings/texts';
import css from './fields.module.css';
import { Affixed } from './prefix-suffix';
import {
  type FieldHandle,
  type InputHandlers,
  useFocusableTextField,
  useTextFieldInputHandlers,
} from './state-hooks';
import { getInputClasses, TextFieldFrame } from './text-field-frame';
import { type TextFieldProps, useTextField } from './use-text-field';

export interface StepDetail {
  direction: 'increase' | 'decrease';
}

/**
 * Extends the detail because the direction that a button is given is also the one it reports.
 */
export interface StepButtonProps extends StepDetail {
  isDisabled?: boolean;
  onStep?(detail: StepDetail): void;
  /** "arrowup" or "arrowdown". */
  variant?: string;
}

/**
 * Kept outside the component so that each render passes the same object. A new one each time would
 * make the context's consumers render again.
 */
const OUT_OF_TAB_ORDER = { isTabbable: false };

/** A button for a step up or down, which goes on while it is held. The keyboard has keys for that, so Tab passes it by. */
export function StepButton({ direction, isDisabled, onStep, variant }: StepButtonProps) {
  const texts = usePackTexts();
  const title = direction === 'increase' ? texts.inputNumber_increase() : texts.inputNumber_decrease();
  const step = () => onStep?.({ direction });
  const { holdProps } = useHold(step, { isDisabled });
  return (
    <TabbableModeContext.Provider value={OUT_OF_TAB_ORDER}>
      <span {...holdProps}>
        <Button
          display="icons"
          isDisabled={isDisabled}
          title={title}
          startIcon={variant === 'arrowup' ? <SvgIcoChevronUp /> : <SvgIcoChevronDown />}
          variant="borderless"
          onAction={step}
        />
      </span>
    </TabbableModeContext.Provider>
  );
}

export interface InputNumberProps extends TextFieldProps, InputHandlers {
  ref?: Ref<FieldHandle>;
  /** The number as it is written in the user's language. */
  value?: string;
  prefix?: string;
  suffix?: string;
  /** The user wants the next number up or down. Without it the field has no buttons for that. */
  onStep?(detail: StepDetail): void;
  /** Whether the number can't get any larger or smaller. */
  isIncreaseDisabled?: boolean;
  isDecreaseDisabled?: boolean;
}

/**
 * `Partial` makes the lookup possibly undefined, so the key handler has to deal with keys that
 * aren't listed here.
 */
const STEP_KEYS: Partial<Record<string, StepDetail['direction']>> = {
  ArrowUp: 'increase',
  ArrowDown: 'decrease',
};

/** A field for a number. */
export const InputNumber = forwardRef(({ ref, onInput, onCommit, onStep, ...props }: InputNumberProps) => {
  const { value = '', prefix, suffix, isIncreaseDisabled, isDecreaseDisabled } = props;
  // Compares texts, not numbers, so "0" counts as a value and only the empty text doesn't.
  const state = useTextField(props, value !== '');
  const inputRef = useFocusableTextField<HTMLInputElement>(ref);
  const handlers = useTextFieldInputHandlers({ onInput, onCommit });
  const { isDisabled } = state.field;
  const isAtEnd = { increase: isIncreaseDisabled, decrease: isDecreaseDisabled };
  const handleKeyDown = (event: KeyboardEvent) => {
    const direction = STEP_KEYS[getPressedKey(event)];
    // Without `onStep` the arrow keys keep what the browser does with them, as in a plain text
    // input.
    if (!direction || !onStep) return;
    // Comes before the check for the end of the range. With `isIncreaseDisabled`, ArrowUp calls
    // nothing, yet the browser still must not move the cursor in the text.
    event.preventDefault();
    if (!isAtEnd[direction]) onStep({ direction });
  };
  const steps = onStep && (
    <span {...KEEP_FOCUS} class={css.steps}>
      <StepButton
        direction="decrease"
        variant="arrowdown"
        isDisabled={isDisabled || isDecreaseDisabled}
        onStep={onStep}
      />
      <StepButton
        direction="increase"
        variant="arrowup"
        isDisabled={isDisabled || isIncreaseDisabled}
        onStep={onStep}
      />
    </span>
  );
  // The read-only text leaves out empty parts: no prefix, "5" and "kg" give "5 kg", without a
  // space in front. `onKeyDown` stands after the spread props and so wins over a handler of that
  // name in them. The role "spinbutton" is set only with `onStep`, since otherwise there is
  // nothing to step.
  return (
    <TextFieldFrame
      props={props}
      state={state}
      readonlyText={[prefix, value, suffix].filter(Boolean).join(' ')}
      end={steps}
    >
      <Affixed state={state} prefix={prefix} suffix={suffix}>
        <input
          {...state.inputProps}
          {...handlers}
          ref={inputRef}
          class={getInputClasses(state)}
          {...(onStep && { role: 'spinbutton', 'aria-valuetext': value })}
          inputMode="decimal"
          value={value}
          onKeyDown={handleKeyDown}
        />
      </Affixed>
    </TextFieldFrame>
  );
});
