/** Pixels from the edge of a scrolling element at which a drag begins to scroll it. */
const EDGE = 48;
/** Pixels that each step scrolls right at the edge. There is about one step in a frame. */
const MAX_STEP = 12;

/**
 * Scrolls the nearest element that can still scroll towards the edge that the point is close to.
 * @param x client coordinates, as is y
 */
export function autoScroll(element: Element | null, x: number, y: number): boolean {
  for (let current = element; current; current = current.parentElement) {
    if (scroll(current, x, y)) return true;
  }
  return false;
}

function scroll(element: Element, x: number, y: number): boolean {
  const { scrollWidth, clientWidth, scrollHeight, clientHeight } = element;
  if (scrollWidth <= clientWidth && scrollHeight <= clientHeight) return false;

  const isPage = element === document.scrollingElement;
  const box = isPage ? new DOMRect(0, 0, innerWidth, innerHeight) : element.getBoundingClientRect();
  const { overflowX, overflowY } = getComputedStyle(element);
  const left = isPage || canUserScroll(overflowX) ? getStep(x, box.left, box.right) : 0;
  const top = isPage || canUserScroll(overflowY) ? getStep(y, box.top, box.bottom) : 0;
  if (left === 0 && top === 0) return false;

  const { scrollLeft, scrollTop } = element;
  element.scrollBy({ left, top, behavior: 'instant' });
  return element.scrollLeft !== scrollLeft || element.scrollTop !== scrollTop;
}

function canUserScroll(overflow: string): boolean {
  return overflow === 'auto' || overflow === 'scroll';
}

/** The closer to an edge, the faster. */
function getStep(position: number, start: number, end: number): number {
  const edge = Math.min(EDGE, (end - start) / 4);
  const toStart = position - start;
  const toEnd = end - position;
  if (Math.min(toStart, toEnd) >= edge) return 0;
  const step = Math.ceil(MAX_STEP * (1 - Math.max(0, Math.min(toStart, toEnd)) / edge));
  return toStart < toEnd ? -step : step;
}
