import { TouchGestures } from 'zqs/zqtouchgestures';
import type { DrawerEdge } from './drawer-constants';
import { DrawerUtils } from './drawer-utils';

/**
 * Follows swipes that push a drawer back to the edge it came from.
 * @returns stops following them
 */
export function followSwipes(drawer: HTMLElement, edge: DrawerEdge, close: () => void): () => void {
  const isLeft = (edge === 'start') !== DrawerUtils.isRTL();
  const direction = edge === 'bottom' ? 'down' : isLeft ? 'left' : 'right';
  const listening = new AbortController();
  let isScrolling = false;
  const start = ({ target }: TouchEvent) => {
    isScrolling = direction === 'down' && isScrolled(target as Element, drawer);
  };
  drawer.addEventListener('touchstart', start, { passive: true, signal: listening.signal });
  const gestures = new TouchGestures(drawer, { swipe: direction, scrolls: direction === 'down' });
  gestures.on(`swipe${direction}`, () => {
    if (!isScrolling) close();
  });
  return () => {
    listening.abort();
    gestures.destroy();
  };
}

/** Whether a finger that moves down scrolls what is in the drawer back to its top. */
function isScrolled(target: Element, drawer: HTMLElement): boolean {
  for (let element: Element | null = target; element && element !== drawer; element = element.parentElement) {
    if (element.scrollTop > 0) return true;
  }
  return false;
}
