import { clamp } from 'zqs/zqcore-base';
import type { Point } from '../geometry/point';

/** Pixels between the pointer and a tip that had to move to its other side. */
const GAP = 8;

interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** Pixels from the pointer to the tip's corner. */
export function getTipOffsets(
  { w, h }: { w: number; h: number },
  { isDatatip, isTouch, isRtl }: { isDatatip: boolean; isTouch: boolean; isRtl: boolean },
): Point {
  // Above the finger, which hides what lies below it.
  if (isTouch) return { x: -w / 2, y: -30 - h };
  const x = isDatatip ? 8 : 0;
  return { x: isRtl ? -x - w : x, y: isDatatip ? -8 - h : 22 };
}

/** How large the pixels of an element's own styles are on the page. */
export function getZoom(element: Element): number {
  return element.currentCSSZoom ?? 1;
}

/** The part of the page that the window shows. */
function getVisiblePage(): Box {
  const { documentElement: root } = document;
  const [w, h] = [root.clientWidth, root.clientHeight].map((length) => length * getZoom(root));
  return { x: window.scrollX, y: window.scrollY, w, h };
}

/**
 * Keeps a tip inside the window. Where it has no room on its side of the pointer it goes to the other one, so that it
 * never comes to lie under the pointer.
 * @param tip where it should stand on the page
 */
export function keepInView({ x, y, w, h }: Box, pointer: Point): Point {
  const page = getVisiblePage();
  const [right, bottom] = [page.x + page.w - w, page.y + page.h - h];
  const fits = (top: number) => top >= page.y && top <= bottom;
  const otherSide = y < pointer.y ? pointer.y + GAP : pointer.y - GAP - h;
  const top = fits(y) || !fits(otherSide) ? y : otherSide;
  return { x: clamp(x, page.x, right), y: clamp(top, page.y, bottom) };
}
