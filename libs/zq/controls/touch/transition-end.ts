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

/** Resolves when the transition of an element has ended. Browsers don't tell of each one. */
export function whenTransitionEnds(element: HTMLElement): Promise<void> {
  return new Promise((resolve) => {
    const end = () => {
      clearTimeout(timer);
      element.removeEventListener('transitionend', end);
      resolve();
    };
    const timer = setTimeout(end, getTransitionTime(element));
    element.addEventListener('transitionend', end);
  });
}
