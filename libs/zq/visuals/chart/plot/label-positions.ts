import { Point, type Rectangle } from 'zqs/zqlumo-toolkit';
import type { DataLabelPosition } from '../model/options';

/** Where a label stands beside or in an item. */
export type LabelPlace =
  | 'center'
  | 'top'
  | 'bottom'
  | 'left'
  | 'right'
  | 'insideTop'
  | 'insideBottom'
  | 'insideLeft'
  | 'insideRight';

/** The side of a bar to which it grows. */
export type BarSide = 'top' | 'bottom' | 'left' | 'right';

const INSIDE = {
  top: 'insideTop',
  bottom: 'insideBottom',
  left: 'insideLeft',
  right: 'insideRight',
} as const;

/** @param side the end of the bar that the label belongs to */
export function resolveBarPlace(position: DataLabelPosition, side: BarSide): LabelPlace {
  if (position === 'insideBarEdge') return INSIDE[side];
  return position === 'outsideBarEdge' ? side : 'center';
}

export function isInside(place: LabelPlace): boolean {
  return place === 'center' || place.startsWith('inside');
}

/**
 * The middle of a label.
 * @param item the box of what it belongs to
 * @param label its size
 * @param gap between both, in pixels
 */
export function placeLabel(place: LabelPlace, item: Rectangle, label: Rectangle, gap: number): Point {
  const [cx, cy] = [item.x + item.w / 2, item.y + item.h / 2];
  const [dx, dy] = [label.w / 2 + gap, label.h / 2 + gap];
  const [right, bottom] = [item.x + item.w, item.y + item.h];
  switch (place) {
    case 'top':
      return new Point(cx, item.y - dy);
    case 'bottom':
      return new Point(cx, bottom + dy);
    case 'left':
      return new Point(item.x - dx, cy);
    case 'right':
      return new Point(right + dx, cy);
    case 'insideTop':
      return new Point(cx, item.y + dy);
    case 'insideBottom':
      return new Point(cx, bottom - dy);
    case 'insideLeft':
      return new Point(item.x + dx, cy);
    case 'insideRight':
      return new Point(right - dx, cy);
    default:
      return new Point(cx, cy);
  }
}
