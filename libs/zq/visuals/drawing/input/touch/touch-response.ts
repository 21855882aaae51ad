/** When a touch begins to act on a component. Applications choose by these texts. */
export const TouchResponse = {
  /** As soon as the finger is down. */
  TOUCH_START: 'touchStart',
  /** After it has rested a while. Until then the page may scroll with it. */
  TOUCH_HOLD: 'touchHold',
  /** At once, unless the page can scroll where the component is. */
  AUTO: 'auto',
} as const;

/** Pixels by which content may be larger than its element without scrolling. */
export const SCROLL_TOLERANCE = 5;

function scrolls(element: Element): boolean {
  const { overflow, overflowX, overflowY } = getComputedStyle(element);
  if (overflow === 'hidden') return false;
  const { scrollWidth, clientWidth, scrollHeight, clientHeight } = element;
  return (
    (overflowX !== 'hidden' && scrollWidth > clientWidth + SCROLL_TOLERANCE) ||
    (overflowY !== 'hidden' && scrollHeight > clientHeight + SCROLL_TOLERANCE)
  );
}

/** Whether a finger on the element may want to scroll something around it. */
export function canScrollAround(element: Element): boolean {
  for (let current = element.parentElement; current; current = current.parentElement) {
    if (scrolls(current)) return true;
  }
  return window.parent !== window;
}
