import type { Rectangle } from 'zqs/zqlumo-toolkit';
import type { AxisOptions } from './axis-options';

export interface LabelOverflow {
  left: number;
  right: number;
}

export const NO_OVERFLOW: LabelOverflow = { left: 0, right: 0 };

export function isHorizontal({ position }: AxisOptions): boolean {
  return position === 'top' || position === 'bottom';
}

/**
 * Where the least and the greatest value stand. Horizontal axes follow the reading direction. Beside the plot area,
 * numbers grow upwards, while categories and times are read downwards.
 */
export function getAxisEnds(
  options: AxisOptions,
  { x, y, w, h }: Rectangle,
  isUpwards: boolean,
  { left, right } = NO_OVERFLOW,
): [start: number, end: number] {
  if (options.position === 'tangential') return [0, 2 * Math.PI];
  if (options.position === 'radial') return [0, options._radius ?? Math.min(w, h) / 2];
  if (!isHorizontal(options)) return isUpwards ? [y + h, y] : [y, y + h];
  const [start, end] = [x + left, Math.max(x + w - right, x + left)];
  return options.isRTL ? [end, start] : [start, end];
}
