import { type InteractionSettings, useInteraction } from '../input/toggle';

/** Whether the element itself has the focus. */
export function useFocus(settings: InteractionSettings = {}) {
  const [isFocus, focusProps] = useInteraction(settings, ({ setTrue, setFalse }) => ({
    onFocus: setTrue,
    onBlur: setFalse,
  }));
  return { isFocus, focusProps };
}

/** Whether the element or anything in it has the focus. */
export function useFocusWithin(settings: InteractionSettings = {}) {
  const [isFocusWithin, focusWithinProps] = useInteraction(settings, ({ setTrue, setFalse }) => ({
    onFocusIn: setTrue,
    onFocusOut({ currentTarget, relatedTarget }: FocusEvent) {
      const isStaying = relatedTarget instanceof Node && (currentTarget as Element).contains(relatedTarget);
      if (!isStaying) setFalse();
    },
  }));
  return { isFocusWithin, focusWithinProps };
}
