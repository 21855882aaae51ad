/** Which rows of a long collection to render. */
import type { Range } from './data-state';

export interface Viewport {
  /** The estimated height of a row in pixels. */
  itemSize?: number;
  viewportHeight?: number;
  /** Pixels from the top of the collection to that of the viewport; negative while the collection begins below. */
  scrollOffset?: number;
  /** How many rows more to render on each side. */
  overscan?: number;
}

export type RangeExtractor = (viewport: Viewport) => Range;

/** Pixels by which the viewport counts as higher than it is. */
const DEFAULT_MARGIN = 1;

/** @param fetchSize how many rows to begin with, as long as nobody knows how high they are */
export function getVirtualizedRangeExtractor(fetchSize: number): RangeExtractor {
  return ({ itemSize, viewportHeight, scrollOffset, overscan = 0 }) => {
    if (!itemSize || viewportHeight === undefined || scrollOffset === undefined) {
      return { offset: 0, count: fetchSize };
    }
    const first = Math.ceil(scrollOffset / itemSize);
    const visible = Math.ceil(viewportHeight / itemSize);
    return { offset: Math.max(0, first - overscan), count: visible + overscan * (first > 0 ? 2 : 1) };
  };
}

export function getElementTopBottom(element: Element): { top: number; bottom: number } {
  // The page's own element moves with what scrolls.
  if (element === document.documentElement) return { top: 0, bottom: element.clientHeight };
  const { top, bottom } = element.getBoundingClientRect();
  return { top, bottom };
}

export function getViewportRange(
  scroller: Element | null,
  root: Element | null,
  overscan: number,
  rangeExtractor: RangeExtractor,
  estimateItemSize: number,
): Range | null {
  if (!scroller || !root) return null;
  const { top, bottom } = getElementTopBottom(scroller);
  return rangeExtractor({
    scrollOffset: top - root.getBoundingClientRect().top - DEFAULT_MARGIN,
    viewportHeight: bottom - top + DEFAULT_MARGIN,
    overscan,
    itemSize: estimateItemSize,
  });
}

/** Scrolls as little as shows the element. */
export function scrollToVisible(element: Element | null, scroller: Element | null): void {
  if (!element || !scroller) return;
  const box = element.getBoundingClientRect();
  const { top, bottom } = getElementTopBottom(scroller);
  if (box.bottom > bottom) scroller.scrollTop += box.bottom - bottom;
  else if (box.top < top) scroller.scrollTop -= top - box.top;
}
