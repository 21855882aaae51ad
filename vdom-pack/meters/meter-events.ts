import type { RefObject } from 'preact';
import { useRef, useState } from 'preact/hooks';
import { stepNumber } from 'zqs/zqnumbersteps';
import { getPressedKey } from 'zqs/zqpressedkey';
import { useTooltipControlled } from '../floating/tooltip';
import type { ValueUpdateDetail } from '../shared/types';
import { joinWords } from './thresholds';

type ValueListener = (detail: ValueUpdateDetail<number>) => void;

/**
 * Turns presses and drags on a meter into values.
 * @param getValue the value under the pointer; nothing beside the track
 */
export function usePointerEvents(
  value: number,
  getValue: (event: PointerEvent) => number | undefined,
  targetRef: RefObject<Element>,
  onCommit?: ValueListener,
  onInput?: ValueListener,
) {
  const isPressed = useRef(false);
  const lastInput = useRef<number>();
  const valueBefore = useRef(value);
  const reportInput = (entered: number | undefined) => {
    if (entered === undefined || entered === lastInput.current) return;
    lastInput.current = entered;
    onInput?.({ value: entered });
  };
  return {
    onPointerDown(event: PointerEvent) {
      // Other buttons open menus.
      if (event.button !== 0) return;
      isPressed.current = true;
      // The value may have changed since the last press.
      lastInput.current = undefined;
      valueBefore.current = value;
      targetRef.current?.setPointerCapture(event.pointerId);
      // While its page has made it read-only, the meter itself doesn't hear of the release.
      const end = () => {
        isPressed.current = false;
      };
      addEventListener('pointerup', end, { once: true });
      reportInput(getValue(event));
    },
    onPointerMove(event: PointerEvent) {
      if (isPressed.current) reportInput(getValue(event));
    },
    onPointerUp(event: PointerEvent) {
      // Something else may have been dragged here.
      if (!isPressed.current) return;
      isPressed.current = false;
      const entered = getValue(event);
      if (entered === undefined) {
        // It is saved once the meter is left. A finger that drags gives no focus by itself.
        (event.currentTarget as HTMLElement).focus({ preventScroll: true });
        return;
      }
      lastInput.current = undefined;
      onCommit?.({ value: entered });
    },
    // A finger that scrolls has meant no value, though it has seemed to enter one.
    onPointerCancel() {
      if (isPressed.current && lastInput.current !== undefined) reportInput(valueBefore.current);
      isPressed.current = false;
      lastInput.current = undefined;
    },
    onBlur() {
      const entered = lastInput.current;
      // Released beside the track, it has shown but is not committed yet.
      const isLeft = isPressed.current || entered === value;
      isPressed.current = false;
      lastInput.current = undefined;
      if (entered !== undefined && isLeft) onCommit?.({ value: entered });
    },
  };
}

interface KeySettings {
  min: number;
  max: number;
  step: number;
  isRtl: boolean;
  onCommit?: ValueListener;
  onInput?: ValueListener;
}

/** Steps that the page keys take at once. */
const PAGE = 10;

/** Lets the arrow keys turn a meter. The value is committed when the key is released. */
export function useValueKeys(value: number, { min, max, step, isRtl, onCommit, onInput }: KeySettings) {
  /** From the first key to its release. Keys may repeat faster than the owner gives the value back. */
  const entered = useRef<number>();

  const getNext = (key: string): number | undefined => {
    const current = entered.current ?? value;
    const go = (direction: 1 | -1, count = 1) => {
      let next = current;
      for (let done = 0; done < count; done++) next = stepNumber(next, direction, { min, max, step });
      return next;
    };
    const keys: Record<string, () => number> = {
      ArrowUp: () => go(1),
      ArrowDown: () => go(-1),
      ArrowRight: () => go(isRtl ? -1 : 1),
      ArrowLeft: () => go(isRtl ? 1 : -1),
      PageUp: () => go(1, PAGE),
      PageDown: () => go(-1, PAGE),
      Home: () => min,
      End: () => max,
    };
    return Object.hasOwn(keys, key) ? keys[key]() : undefined;
  };
  const commit = () => {
    const chosen = entered.current;
    // Cleared first: who hears of it may take the focus elsewhere.
    entered.current = undefined;
    if (chosen !== undefined) onCommit?.({ value: chosen });
  };
  return {
    onKeyDown(event: KeyboardEvent) {
      const next = getNext(getPressedKey(event));
      if (next === undefined) return;
      event.preventDefault();
      if (next === (entered.current ?? value)) return;
      entered.current = next;
      onInput?.({ value: next });
    },
    onKeyUp: commit,
    // The release goes elsewhere.
    onBlur: commit,
  };
}

/**
 * Shows a meter's value beside the pointer.
 * @param datatip the text; the value itself when absent, and nothing when null
 */
export function useMeterDatatip(value: number, datatip: string | null | undefined, ariaDescribedBy?: string) {
  const [isOpen, setIsOpen] = useState(false);
  const { tooltipContent, tooltipProps } = useTooltipControlled({
    text: datatip === null ? '' : (datatip ?? String(value)),
    isOpen,
    position: 'top',
    isDisabled: datatip === null,
    anchor: { x: 'pointer', y: 'pointer' },
    variant: 'datatip',
    offset: { mainAxis: 8, crossAxis: 0 },
    onToggle: (detail) => setIsOpen(detail.value),
  });
  const tipId = tooltipProps['aria-describedby'] as string | undefined;
  return {
    datatipContent: tooltipContent,
    datatipProps: { ...tooltipProps, 'aria-describedby': joinWords(ariaDescribedBy, tipId) },
  };
}
