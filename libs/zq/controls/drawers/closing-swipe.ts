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
  const gestures = new TouchGestures(drawer, { swipe: direction, scrolls: direction === 'down' });
  gestures.on(`swipe${direction}`, close);
  return () => gestures.destroy();
}
