import { CSSStyle, type Point, TextUtils } from 'zqs/zqlumo-toolkit';
import { LumoAxis } from '../../axis/axis';
import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import type { AxisType } from '../model/options';
import { getAxisOptions, isAxisRendered } from './axis-parts';
import type { LumoChartAxis } from './chart-axis';

/** The height of labels for which the gaps of the layout are made, in pixels. */
const USUAL_LABEL_HEIGHT = 15;

/** How far from an axis one still hits it, in pixels. */
const HIT_ALONG = 10;
const HIT_ACROSS = 4;

/** Whether labels stand in the plot area, which then needs no room beside it. */
export function isTickLabelInside(chart: Chart, axis: AxisType): boolean {
  if (Types.isPolar(chart) || (axis === 'x' && Types.isBLAC(chart))) return false;
  return getAxisOptions(chart, axis).tickLabel?.position === 'inside';
}

/** The height of one line, in pixels. */
export function getTickLabelHeight(chart: Chart, axis: AxisType): number {
  const style = new CSSStyle(getAxisOptions(chart, axis).tickLabel?.style);
  style.mergeUnder(LumoAxis.getDefaults(chart.getOptions().skin).tickLabel.style);
  return TextUtils.getTextStringHeight(chart.getCtx(), style);
}

/** From the labels to the plot area, in pixels. */
export function getTickLabelGapSize(chart: Chart, axis: AxisType): number {
  if (isTickLabelInside(chart, axis)) return 0;
  const { tickLabelGapWidth, tickLabelGapHeight } = chart.getOptions().layout;
  const isAtSide = (axis === 'x') === Types.isHorizontal(chart);
  const gap = isAtSide ? tickLabelGapWidth : tickLabelGapHeight;
  return Math.ceil(gap * getGapScalingFactor(chart, axis));
}

/** By how much the gaps at an axis differ from the usual. Large labels need larger ones, no labels none. */
export function getGapScalingFactor(chart: Chart, axis: AxisType): number {
  return isAxisRendered(chart, axis) ? getTickLabelHeight(chart, axis) / USUAL_LABEL_HEIGHT : 0;
}

/** Whether a point of the stage lies on an axis or close by. */
export function axisContainsPoint(axis: LumoChartAxis | null, point: Point): boolean {
  const bounds = axis?.__getBounds()?.clone();
  if (!axis || !bounds) return false;
  const isHorizontal = ['top', 'bottom'].includes(axis.getOptions().position);
  const [dx, dy] = isHorizontal ? [HIT_ALONG, HIT_ACROSS] : [HIT_ACROSS, HIT_ALONG];
  bounds.x -= dx;
  bounds.y -= dy;
  bounds.w += 2 * dx;
  bounds.h += 2 * dy;
  const { x, y } = axis.stageToLocal(point);
  return bounds.containsPoint(x, y);
}
