/** Which part of the time is in view. */
import { clamp } from 'zqs/zqcore-base';
import type { TimeAxis } from 'zqs/zqtimeaxis-toolkit';
import type { LumoTimelineSeriesNode } from './items/series-node';
import type { Timeline } from './timeline';

interface Range {
  start: number;
  end: number;
}

/**
 * Completes what the application says of the viewport: as much as fits at the scale that it has chosen.
 * @param length pixels of the canvas
 */
export function chooseViewport(
  range: Range,
  start: number | null,
  end: number | null,
  axis: TimeAxis,
  length: number,
): Range {
  const fittingLength = Math.max(axis.getFittingLength(axis.getScale() ?? 'days'), length);
  const duration = ((range.end - range.start) * length) / fittingLength;
  const from = start ?? (end === null ? range.start : Math.max(end - duration, range.start));
  return { start: from, end: end ?? Math.min(from + duration, range.end) };
}

/** The nearest time at which an interval of either axis begins. */
export function getClosestDate(timeline: Timeline, time: number): number {
  const axis = timeline.getTimeAxis();
  const find = (scale: ReturnType<TimeAxis['getScale']>) => {
    const behind = axis.adjustDate(time, scale).getTime();
    const ahead = axis.getNextDate(behind, scale).getTime();
    return time - behind > ahead - time ? ahead : behind;
  };
  const minor = find(axis.getScale());
  const major = find(timeline.getSeriesTimeAxis()?.getScale() ?? axis.getScale());
  return Math.abs(time - minor) > Math.abs(time - major) ? major : minor;
}

/** Brings an item to the middle of the view, as far as the range goes. */
export function centerItem(timeline: Timeline, item: LumoTimelineSeriesNode): Range {
  const duration = timeline.getViewportEndTime() - timeline.getViewportStartTime();
  const { start, end } = timeline.getRange();
  const from = clamp(item.getStartTime() - duration / 2, start, end - duration);
  return { start: from, end: from + duration };
}

/** Moves the view as little as is needed for an item to be seen. */
export function revealItem(timeline: Timeline, item: LumoTimelineSeriesNode): Range | null {
  const [from, to] = [timeline.getViewportStartTime(), timeline.getViewportEndTime()];
  const { start, end } = timeline.getRange();
  const { w, h } = item.getSize();
  const room = timeline.getPosDate(timeline.isVertical() ? h : w) - start;
  const [itemStart, duration] = [item.getDragStartTime(), to - from];
  const margin = Math.min(room, duration / 2) * 0.1;
  const last = Math.min(itemStart + Math.min(room, duration), end);
  if (itemStart - margin >= from && last + margin <= to) return null;
  if (itemStart >= from && last <= to) return null;
  const wanted = itemStart < from ? itemStart - margin : last + margin - duration;
  const first = clamp(wanted, start, end - duration);
  return { start: first, end: first + duration };
}
