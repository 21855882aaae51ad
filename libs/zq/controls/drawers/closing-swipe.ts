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
  const gestures = new TouchGestures(drawer, { swipe: direction });
  gestures.on(`swipe${direction}`, ({ srcEvent }) => {
    if (direction !== 'down' || !isScrolled(srcEvent.target as Element, drawer)) close();
  });
  return () => gestures.destroy();
}

/** Whether the finger may as well have scrolled what is in the drawer back to its top. */
function isScrolled(target: Element, drawer: HTMLElement): boolean {
  for (let element: Element | null = target; element && element !== drawer; element = element.parentElement) {
    if (element.scrollTop > 0) return true;
  }
  return false;
}
