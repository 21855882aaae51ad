/** What the labels of items say, and where they stand. */
import type { Point, Rectangle } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../../chart';
import { LumoChartDefaults } from '../defaults';
import { formatVal, getValueFormat } from '../formats';
import type { Index } from '../items';
import { getDataContext, getStackLabelContext } from './data-contexts';
import { type DataLabelKind, getDefaultDataLabel } from './default-labels';

/** Between a marker and its label, in pixels. */
export const MARKER_DATA_LABEL_GAP = 4;

/** What belongs to one end of a range, where each may have its own. */
export function readForEnd<T>(value: T | T[] | null | undefined, end?: DataLabelKind): T | null | undefined {
  return Array.isArray(value) ? value[end === 'high' ? 1 : 0] : value;
}

/** The text of a label, or of the sum of a stack. */
export function getDataLabel(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
  itemIndex?: Index,
  kind?: DataLabelKind,
  isStackLabel = false,
): string | null {
  const label = getDefaultDataLabel(chart, seriesIndex, groupIndex, itemIndex, kind, isStackLabel);
  if (!isStackLabel) return chooseLabel(chart, label, seriesIndex, groupIndex, itemIndex, kind);
  const answer = chart.getOptions().stackLabelProvider?.(getStackLabelContext(chart, groupIndex));
  return answer ? String(answer) : label;
}

/**
 * What the application says of an item in place of its label, which it may also leave.
 * @param seriesIndex null for the slice that stands for all small ones of a pie
 */
export function chooseLabel<L extends string | null>(
  chart: Chart,
  label: L,
  seriesIndex: number | null,
  groupIndex: number,
  itemIndex?: Index,
  kind?: DataLabelKind,
): string | L {
  const { dataLabel } = chart.getOptions();
  const answer = dataLabel?.({ ...getDataContext(chart, seriesIndex, groupIndex, itemIndex), label });
  const own = readForEnd(answer, kind);
  if (typeof own === 'number') return formatVal(chart, getValueFormat(chart, 'label'), own);
  return own || label;
}

/** What a label would run into. */
export interface DataLabelCollisions {
  xAxis: boolean;
  yAxis: boolean;
  y2Axis: boolean;
  legend: boolean;
  top: boolean;
}

/** @param center of the label, where its bounds don't tell */
export function getDataLabelCollisions(
  chart: Chart,
  center: Point | null,
  bounds: Rectangle,
  plotArea: Rectangle,
  isHorizontal: boolean,
): DataLabelCollisions {
  const { legendGapWidth, legendGapHeight } = chart.getOptions().layout;
  const legendGap = isHorizontal
    ? LumoChartDefaults.getGapHeight(chart, legendGapHeight)
    : LumoChartDefaults.getGapWidth(chart, legendGapWidth);
  const left = (center?.x && center.x - bounds.w / 2) || bounds.x;
  const top = (center?.y && center.y - bounds.h / 2) || bounds.y;
  const gap = MARKER_DATA_LABEL_GAP / 2;
  const [right, plotAreaRight] = [left + bounds.w + gap, plotArea.x + plotArea.w];
  return {
    xAxis: top + bounds.h + gap > plotArea.y + plotArea.h,
    yAxis: left + gap < plotArea.x,
    y2Axis: right > plotAreaRight,
    legend: right > plotAreaRight + legendGap,
    top: top < chart.getDimensions().y,
  };
}

type Position = 'left' | 'right' | 'top' | 'bottom' | 'center' | (string & {});

/** Moves a label to the other side of its item if it would run into something. */
export function adjustDataLabelPos(
  position: Position,
  collisions: DataLabelCollisions,
  hasY2Axis: boolean,
): Position {
  const isAt = (side: Position) => position === side || position === 'center';
  if (isAt('left') && collisions.yAxis) return 'right';
  if (isAt('right') && ((hasY2Axis && collisions.y2Axis) || collisions.legend)) return 'left';
  if (isAt('top') && collisions.top) return 'bottom';
  return isAt('bottom') && collisions.xAxis ? 'top' : position;
}
