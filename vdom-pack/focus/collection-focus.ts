/** What a collection that is a single tab stop knows of the focus. */
import { useState } from 'preact/hooks';
import { KeyUtils } from 'zqs/zqcore-base';
import { DomUtils } from 'zqs/zqdomutils';
import { useDebounce } from '../input/timing';
import { useFocusWithin } from './focus';

/** Milliseconds in which the focus may leave a collection and come back, as when it goes from one row to another. */
export const FOCUS_SHIFT_TIMEOUT = 100;

/** The item that the arrow keys start from: the one that the owner names, null for none, or else the one last set here. */
export function useCurrentKey<Key>(
  givenKey?: Key | null,
  onCurrentKeyChange?: (detail: { value: Key | undefined }) => void,
) {
  const [ownKey, setOwnKey] = useState<Key | undefined>();
  const currentKey = givenKey === undefined ? ownKey : (givenKey ?? undefined);
  const setCurrentKey = (value: Key | undefined) => {
    if (KeyUtils.equals(value, currentKey)) return;
    setOwnKey(value);
    onCurrentKeyChange?.({ value });
  };
  return { currentKey, setCurrentKey };
}

/** The one item, if any, whose controls are in the tab order. */
export function useTabbableModeSet<Key>() {
  const [tabbableKey, setTabbableKey] = useState<Key | undefined>();
  return {
    tabbableKey,
    isTabbable: (key: Key) => tabbableKey !== undefined && KeyUtils.equals(key, tabbableKey),
    setTabbableKey,
  };
}

/** Whether the current item shows the focus ring: while the keyboard is at work in the collection. */
export function useCollectionFocusRing() {
  const { isFocusWithin, focusWithinProps } = useFocusWithin();
  const showFocusRing = useDebounce(isFocusWithin, FOCUS_SHIFT_TIMEOUT) && !DomUtils.recentPointer();
  return {
    showFocusRing,
    pendingFocusRingChange: showFocusRing && !isFocusWithin,
    focusRingProps: focusWithinProps,
  };
}
