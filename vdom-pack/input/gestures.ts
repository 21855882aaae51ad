/** Fingers that drag or flick an element. */
import type { RefObject } from 'preact';
import { useEffect, useRef } from 'preact/hooks';
import { type Gesture, type GestureDirection, type GestureType, TouchGestures } from 'zqs/zqtouchgestures';

function useGesture(
  ref: RefObject<HTMLElement>,
  kind: 'pan' | 'swipe',
  direction: GestureDirection,
  types: GestureType[],
  listener: (gesture: Gesture) => void,
): void {
  const latest = useRef(listener);
  latest.current = listener;
  useEffect(() => {
    if (!ref.current) return;
    const gestures = new TouchGestures(ref.current, { [kind]: direction });
    gestures.on(types, (gesture) => latest.current(gesture));
    return () => gestures.destroy();
  }, [direction]);
}

/** Tells of each step in which a finger drags the element, from "panstart" to "panend" or "pancancel". */
export function usePan(
  ref: RefObject<HTMLElement>,
  listener: (gesture: Gesture) => void,
  direction: GestureDirection = 'all',
): void {
  useGesture(ref, 'pan', direction, ['panstart', 'panmove', 'panend', 'pancancel'], listener);
}

/** Tells of each flick of a finger on the element. */
export function useSwipe(
  ref: RefObject<HTMLElement>,
  listener: (gesture: Gesture) => void,
  direction: GestureDirection = 'all',
): void {
  useGesture(ref, 'swipe', direction, ['swipeleft', 'swiperight', 'swipeup', 'swipedown'], listener);
}
