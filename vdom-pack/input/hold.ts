import { useEffect, useMemo, useRef } from 'preact/hooks';
import type { Handlers, InteractionSettings } from './toggle';

/** Milliseconds until a press goes on by itself, and then between its steps. */
const HOLD_DELAY = 400;
const HOLD_INTERVAL = 75;

/** Acts again and again while the element is held down. A short press is left to its click. */
export function useHold(handler: () => void, { isDisabled = false }: InteractionSettings = {}) {
  const latest = useRef(handler);
  latest.current = handler;
  const { holdProps, stop } = useMemo(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let hasActed = false;
    const act = () => {
      hasActed = true;
      latest.current();
      timer = setTimeout(act, HOLD_INTERVAL);
    };
    const stop = () => clearTimeout(timer);
    const holdProps: Handlers = {
      onPointerDown({ button }: PointerEvent) {
        hasActed = false;
        if (button === 0) timer = setTimeout(act, HOLD_DELAY);
      },
      onPointerUp: stop,
      onPointerLeave: stop,
      // A touch that turns into scrolling has no end.
      onPointerCancel: stop,
      onClickCapture(event: MouseEvent) {
        if (hasActed) event.stopPropagation();
        hasActed = false;
      },
    };
    return { holdProps, stop };
  }, []);
  useEffect(() => {
    if (isDisabled) stop();
    return stop;
  }, [isDisabled]);
  return { holdProps };
}
