/** Small hooks for what a field holds. */
import type { Ref, RefObject } from 'preact';
import { useEffect, useImperativeHandle, useReducer, useRef, useState } from 'preact/hooks';
import type { ValueUpdateDetail } from '../shared/types';

/** What code outside can do with a field. */
export interface FieldHandle {
  focus(): void;
  blur(): void;
}

/** Gives a field's input to its owner, who may only focus it. */
export function useFocusableTextField<Input extends HTMLElement>(ref?: Ref<FieldHandle>): RefObject<Input> {
  const inputRef = useRef<Input>(null);
  useImperativeHandle(
    ref ?? null,
    () => ({ focus: () => inputRef.current?.focus(), blur: () => inputRef.current?.blur() }),
    [],
  );
  return inputRef;
}

export interface InputHandlers {
  /** Hears of each change while the user types. */
  onInput?(detail: ValueUpdateDetail<string>): void;
  /** Hears what the user has entered, on Enter and when the field loses the focus. */
  onCommit?(detail: ValueUpdateDetail<string>): void;
}

/** The native handlers that report what is typed. */
export function useTextFieldInputHandlers({ onInput, onCommit }: InputHandlers) {
  type Input = HTMLInputElement | HTMLTextAreaElement;
  const report = (callback?: InputHandlers['onInput']) => (event: Event) =>
    callback?.({ value: (event.currentTarget as Input).value });
  // The library's "compat" module takes "onChange" for "onInput".
  return { onInput: report(onInput), onChangeCapture: report(onCommit) };
}

/** A value that changes here and follows the owner's when that changes. */
export function useCurrentValueReducer<Value>(value: Value) {
  const [currentValue, dispatch] = useReducer((_: Value, next: Value) => next, value);
  useEffect(() => dispatch(value), [value]);
  return { currentValue, dispatch };
}

/** A value that the owner may control or leave to the component. */
export function useUncontrolledState<Value>(initial: Value, controlled?: Value) {
  const [value, setValue] = useState(initial);
  return [controlled ?? value, setValue] as const;
}
