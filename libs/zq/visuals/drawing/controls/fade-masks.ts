import { Rectangle } from '../geometry/rectangle';
import { LinearGradientFill } from '../paint/gradient-fill';
import type { Mask } from '../paint/mask';
import { getUniqueId } from '../paint/unique-id';

/** Pixels over which content fades where there is more of it. */
export const FADE_LENGTH = 16;

/** Which edges of a window fade. */
export type FadedEdges = 'start' | 'end' | 'both';

/** The masks for a window of some size, in its own coordinates. They also cut what lies outside of it. */
export function makeFadeMasks(
  width: number,
  height: number,
  isHorizontal: boolean,
): Record<FadedEdges, Mask> {
  const part = Math.min(FADE_LENGTH / (isHorizontal ? width : height), 0.5);
  const makeMask = (start: number, end: number): Mask => {
    const [id, bounds] = [getUniqueId('fade'), new Rectangle(0, 0, width, height)];
    const colors = ['#fff', '#fff', '#fff', '#fff'];
    const gradient = new LinearGradientFill(
      isHorizontal ? 0 : 270,
      colors,
      [start, 1, 1, end],
      [0, part, 1 - part, 1],
    );
    return { getId: () => id, getGradient: () => gradient, getBounds: () => bounds };
  };
  return { start: makeMask(0, 1), end: makeMask(1, 0), both: makeMask(0, 0) };
}
