import { clamp } from 'zqs/zqcore-base';

/** What a belt shows. All lengths are pixels along it, from the start of its content. */
export interface BeltView {
  /** How far the content has moved. */
  scroll: number;
  /** The length of the belt, and of all that lies on it. */
  length: number;
  contentLength: number;
  /** The length of an arrow. One covers each end of the belt behind which there is more. */
  arrowLength: number;
}

export interface Extent {
  start: number;
  end: number;
}

/** Browsers round sizes and scroll offsets in different ways. */
const TOLERANCE = 1;

export function getMaxScroll({ length, contentLength }: BeltView): number {
  return Math.max(contentLength - length, 0);
}

export function isAtStart({ scroll }: BeltView): boolean {
  return scroll < TOLERANCE;
}

export function isAtEnd(view: BeltView): boolean {
  return view.scroll > getMaxScroll(view) - TOLERANCE;
}

/** Pages count positions from what shows behind the arrow. */
export function toPosition(view: BeltView): number {
  return isAtStart(view) ? 0 : view.scroll + view.arrowLength;
}

export function toScroll(position: number, view: BeltView): number {
  return clamp(position - view.arrowLength, 0, getMaxScroll(view));
}

/** What lies between the arrows. */
function getSight(view: BeltView): Extent {
  const { scroll, length, arrowLength } = view;
  return {
    start: scroll + (isAtStart(view) ? 0 : arrowLength),
    end: scroll + length - (isAtEnd(view) ? 0 : arrowLength),
  };
}

/** Brings the first item that doesn't show whole to the start. One that is longer than the belt passes in steps. */
export function getNextScroll(view: BeltView, items: Extent[]): number {
  const sight = getSight(view);
  const next = items.find(({ end }) => end > sight.end + TOLERANCE);
  const scroll = next ? next.start - view.arrowLength : getMaxScroll(view);
  const isStep = scroll > view.scroll + TOLERANCE;
  return Math.min(isStep ? scroll : view.scroll + sight.end - sight.start, getMaxScroll(view));
}

/** Brings the last item before those that show to the end. */
export function getPreviousScroll(view: BeltView, items: Extent[]): number {
  const sight = getSight(view);
  const previous = items.findLast(({ start }) => start < sight.start - TOLERANCE);
  const scroll = previous ? previous.end - view.length + view.arrowLength : 0;
  const isStep = scroll < view.scroll - TOLERANCE;
  return Math.max(isStep ? scroll : view.scroll - (sight.end - sight.start), 0);
}

/** Milder than what browsers scroll for a line: a belt that jumps is hard to follow. */
const PIXELS_PER_LINE = 5;

/** How far the wheel moves a belt towards its end. Either axis of it does. */
export function getWheelDistance(
  { deltaX, deltaY, deltaMode }: Pick<WheelEvent, 'deltaX' | 'deltaY' | 'deltaMode'>,
  isMirrored: boolean,
): number {
  const isSideways = Math.abs(deltaX) > Math.abs(deltaY);
  const distance = isSideways ? (isMirrored ? -deltaX : deltaX) : deltaY;
  return deltaMode === WheelEvent.DOM_DELTA_LINE ? distance * PIXELS_PER_LINE : distance;
}
