import { type Dimension, LayoutUtils, Rectangle } from 'zqs/zqlumo-toolkit';
import type { AxisOptions } from '../../axis/axis-options';
import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import { getY2AxisPos, getYAxisPos, isAxisRendered } from './axis-parts';
import type { LumoChartAxis } from './chart-axis';
import { getGapScalingFactor } from './tick-labels';

/** An axis while its chart is laid out. */
export interface AxisRecord {
  axis: LumoChartAxis;
  /** A copy of the chart's options for the axis, with what the chart adds. */
  options: AxisOptions;
  dim: Dimension;
}

/** Leaves room for the halves of the labels that reach beyond the ends of upright value axes. */
export function _addAxisGaps(chart: Chart, space: Rectangle): void {
  const isHorizontal = Types.isHorizontal(chart);
  const factor = isHorizontal
    ? getGapScalingFactor(chart, 'x')
    : Math.max(getGapScalingFactor(chart, 'y'), getGapScalingFactor(chart, 'y2'));
  const gap = Math.ceil(chart.getOptions().layout.verticalAxisGap * factor);
  const hasValueAxisAt = (side: string) =>
    (isAxisRendered(chart, 'y') && getYAxisPos(chart) === side) ||
    (isAxisRendered(chart, 'y2') && getY2AxisPos(chart) === side);
  if (!isHorizontal || !hasValueAxisAt('top')) {
    space.y += gap;
    space.h -= gap;
  }
  if (isHorizontal ? !hasValueAxisAt('bottom') : !isAxisRendered(chart, 'x')) space.h -= gap;
}

/** Puts an axis to its side of a space, of which it takes its size and the gap to the plot area. */
export function _positionAxis(
  space: Rectangle,
  record: AxisRecord | null | undefined,
  gap: number,
  isRendered = false,
): void {
  if (!record) return;
  const { axis, options, dim } = record;
  // Without a size, nothing would be laid out.
  const [width, height] = isRendered ? [Math.max(dim.w, 1), Math.max(dim.h, 1)] : [dim.w, dim.h];
  LayoutUtils.position(
    space,
    options.position as 'top' | 'bottom' | 'left' | 'right',
    axis,
    width,
    height,
    gap,
  );
}

/** Leaves out what the labels of the axis across the chart need beyond its ends, and moves the upright ones there. */
export function _setOverflow(
  space: Rectangle,
  across: AxisRecord | null | undefined,
  ...uprights: (AxisRecord | null | undefined)[]
): void {
  if (!across) return;
  const [left, right] = [across.axis.getLeftOverflow(), across.axis.getRightOverflow()];
  space.x += left;
  space.w -= left + right;
  for (const upright of uprights) {
    if (!upright) continue;
    const { axis, options } = upright;
    axis.setTranslateX(axis.getTranslateX() + (options.position === 'left' ? left : -right));
  }
}

/** The part of a space for one of two value axes beside each other, counted from the start of that space. */
export function _getSplitAvailSpace(
  space: Rectangle,
  ratio: number,
  isHorizontal: boolean,
  isAtEnd: boolean,
): Rectangle {
  const { w, h } = space;
  if (isHorizontal) return new Rectangle(isAtEnd ? w * (1 - ratio) : 0, 0, w * ratio, h);
  return new Rectangle(0, isAtEnd ? h * (1 - ratio) : 0, w, h * ratio);
}
