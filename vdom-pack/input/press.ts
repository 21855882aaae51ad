import { getPressedKey, isPressedInside } from 'zqs/zqpressedkey';
import type { Handlers, InteractionSettings } from './toggle';

export interface PressSettings extends InteractionSettings {
  /** Whether a key that is held down presses again and again. */
  isRepeat?: boolean;
}

/** Elements whose keys the browser turns into clicks. */
const NATIVE = 'button, a[href], area[href], input, select, summary, textarea';

/** Whether an event is a key that presses the very element that listens. Fields and buttons inside have keys of their own. */
function isPressKey(event: KeyboardEvent): boolean {
  const element = event.currentTarget as Element;
  return (
    event.target === element && !element.matches(NATIVE) && ['Enter', ' '].includes(getPressedKey(event))
  );
}

/** Has any element pressed like a button: by a click, or by the release of Enter or Space. */
export function usePress(
  handler: ((event: MouseEvent | KeyboardEvent) => void) | undefined,
  { isDisabled = false, isRepeat = false }: PressSettings = {},
): { pressProps: Handlers } {
  if (isDisabled || !handler) return { pressProps: {} };
  return {
    pressProps: {
      onClick: handler,
      onKeyDown(event: KeyboardEvent) {
        if (!isPressKey(event)) return;
        // Space would scroll the page.
        if (getPressedKey(event) === ' ') event.preventDefault();
        if (isRepeat && event.repeat) handler(event);
      },
      onKeyUp(event: KeyboardEvent) {
        if (isPressKey(event) && isPressedInside(event.currentTarget as Element, event)) handler(event);
      },
    },
  };
}
