import { clamp } from 'zqs/zqcore-base';
import type { Interval } from './calendar';
import type { LabelPosition } from './time-scales';

/** Pixels that a label keeps free on either side. */
export const LABEL_PADDING = 6;

/**
 * The middle of a label in its interval, as near to where it belongs as it can be seen there; nothing where it doesn't
 * fit in. All are pixels along the axis.
 * @param view what people see of the axis
 */
export function placeLabel(
  { start, end }: Interval,
  view: Interval,
  length: number,
  position: LabelPosition,
): number | null {
  const half = length / 2 + LABEL_PADDING;
  // Where it just fits, calculated places may miss it by a hair.
  if (end - start < 2 * half - 0.5) return null;
  const [from, to] = [Math.max(start, view.start), Math.min(end, view.end)];
  // Out of view, it stands where it will be seen first.
  const [first, last] = from < to ? [from, to] : [start, end];
  const wanted = { start: first + half, center: (first + last) / 2, end: last - half }[position];
  return clamp(wanted, start + half, end - half);
}

/** How long an axis has to be for its labels to fit. @param samples intervals with the lengths of their labels */
export function getFittingLength(
  range: number,
  samples: readonly (Interval & { labelLength: number })[],
): number {
  let length = 0;
  for (const { start, end, labelLength } of samples) {
    if (end > start) length = Math.max(length, ((labelLength + 2 * LABEL_PADDING) * range) / (end - start));
  }
  return length;
}
