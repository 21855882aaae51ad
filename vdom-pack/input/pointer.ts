/** Hooks that tell whether the user points at an element, touches it or presses it. */
import { type InteractionSettings, useInteraction } from './toggle';

export function useHover(settings: InteractionSettings = {}) {
  const [isHover, hoverProps] = useInteraction(settings, ({ setTrue, setFalse }) => ({
    // A finger leaves no pointer behind that could go away.
    onPointerEnter: ({ pointerType }: PointerEvent) => pointerType !== 'touch' && setTrue(),
    onPointerLeave: setFalse,
  }));
  return { isHover, hoverProps };
}

export function useTouch(settings: InteractionSettings = {}) {
  const [isTouch, touchProps] = useInteraction(settings, ({ setTrue, setFalse }) => ({
    onTouchStart: setTrue,
    onTouchEnd: setFalse,
    // A touch that turns into scrolling has no end.
    onTouchCancel: setFalse,
  }));
  return { isTouch, touchProps };
}

/** Whether the element is being pressed, by pointer or key. */
export function useActive(settings: InteractionSettings = {}) {
  const [isActive, activeProps] = useInteraction(settings, ({ setTrue, setFalse }) => ({
    onPointerDown: setTrue,
    onPointerUp: setFalse,
    onPointerCancel: setFalse,
    onPointerLeave: setFalse,
    onKeyDown: ({ key }: KeyboardEvent) => (key === 'Enter' || key === ' ') && setTrue(),
    onKeyUp: setFalse,
    onBlur: setFalse,
  }));
  return { isActive, activeProps };
}
