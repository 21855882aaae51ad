import { Context } from 'zqs/zqcontext';
import { DomUtils } from 'zqs/zqdomutils';

/** Milliseconds that a transition gets beyond its own time. */
const GRACE = 100;

/** Milliseconds until all transitions of an element are over, and some more. */
export function getTransitionTime(element: Element): number {
  const style = getComputedStyle(element);
  const toTimes = (list: string) =>
    list.split(',').map((time) => DomUtils.getCSSTimeUnitAsMillis(time.trim()));
  const durations = toTimes(style.transitionDuration);
  const delays = toTimes(style.transitionDelay);
  const times = style.transitionProperty.split(',').map((_, i) => {
    const duration = durations[i % durations.length];
    return duration > 0 ? duration + delays[i % delays.length] : 0;
  });
  return Math.max(...times) + GRACE;
}

/** Resolves when a transition of an element has ended. Browsers don't tell of each one. */
function whenTransitionEnds(element: HTMLElement): Promise<void> {
  return new Promise((resolve) => {
    const end = (event?: Event) => {
      // What is inside has transitions of its own.
      if (event && event.target !== element) return;
      clearTimeout(timer);
      element.removeEventListener('transitionend', end);
      resolve();
    };
    const timer = setTimeout(() => end(), getTransitionTime(element));
    element.addEventListener('transitionend', end);
  });
}

const latestMoves = new WeakMap<HTMLElement, () => void>();

/**
 * Changes an element while it has the classes that make it move smoothly, and resolves when it has arrived. A later
 * move takes over an earlier one.
 */
export async function moveSmoothly(
  element: HTMLElement,
  classes: string[],
  change: () => void,
): Promise<void> {
  const endBusyState = Context.getContext(element)
    .getBusyContext()
    .addBusyState({ description: 'opening or closing offcanvas' });
  latestMoves.set(element, change);
  element.classList.add(...classes);
  change();
  await whenTransitionEnds(element);
  if (latestMoves.get(element) === change) element.classList.remove(...classes);
  endBusyState();
}
