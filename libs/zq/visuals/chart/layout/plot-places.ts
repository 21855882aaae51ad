/** Where points of the plot area are, and which values they stand for. */
import { Point, type Rectangle } from 'zqs/zqlumo-toolkit';
import { getTickLabelHeight, isAxisRendered } from '../axes/axis-rules';
import type { Chart } from '../chart';
import { isBLAC, isHorizontal, isPolar } from '../model/chart-types';
import { convertAxisCoord } from '../model/coordinates';
import type { ChartOptions } from '../model/options';

/** Values of the axes. On polar charts there is no second value axis. */
export interface AxisValues {
  x: number | null;
  y: number | null;
  y2?: number | null;
}

/** Of the plot area of a polar chart, whose labels stand around it. */
export function calcRadius(chart: Chart, { w, h }: Rectangle): number {
  let diameter = Math.min(w, h);
  if (isAxisRendered(chart, 'x')) diameter = Math.min(0.8 * w, h - 4 * getTickLabelHeight(chart, 'x'));
  else if (isAxisRendered(chart, 'y')) diameter = Math.min(w, h - getTickLabelHeight(chart, 'y'));
  return Math.max(diameter, 0) / 2;
}

/** @param x on the stage, as is `y` */
export function getAxisValues(chart: Chart, x: number, y: number): AxisValues {
  const { xAxis, yAxis, y2Axis } = chart;
  const space = chart.__getPlotAreaSpace();
  if (!space) return { x: null, y: null, y2: null };
  const [dx, dy] = [x - space.x, y - space.y];
  if (isPolar(chart)) {
    const [centerX, centerY] = [dx - space.w / 2, dy - space.h / 2];
    const angle = Math.atan2(centerX, -centerY);
    return {
      x: xAxis?.getValAt(angle < 0 ? angle + 2 * Math.PI : angle) ?? null,
      y: yAxis?.getValAt(Math.hypot(centerX, centerY)) ?? null,
    };
  }
  const [along, across] = isHorizontal(chart) ? [dy, dx] : [dx, dy];
  return {
    x: xAxis?.getValAt(along) ?? null,
    y: yAxis?.getValAt(across) ?? null,
    y2: y2Axis?.getValAt(across) ?? null,
  };
}

/** Shows the data cursor where the application wants it, or hides it. */
export function placeDataCursor(chart: Chart, position: ChartOptions['dataCursorPosition']): void {
  const handler = chart.EventManager?.getDataCursorHandler();
  const space = chart.__getPlotAreaSpace();
  const x = position?.x == null ? null : chart.xAxis?.getCoordAt(position.x as number);
  const y = position && getCursorY(chart, position);
  if (x == null || y == null || !space) {
    handler?.processEnd(true);
    return;
  }
  const place = convertAxisCoord(chart, new Point(x, y), space);
  handler?.processMove(new Point(space.x + place.x, space.y + place.y), true);
}

/** Charts with other scales can share a position: where it is beyond an axis, the end of that one stands for it. */
function getCursorY(chart: Chart, { y, y2 }: NonNullable<ChartOptions['dataCursorPosition']>): number | null {
  const { yAxis, y2Axis } = chart;
  if (!isBLAC(chart)) return y == null ? null : (yAxis?.getCoordAt(y) ?? null);
  if (yAxis && y != null) return yAxis.getBoundedCoordAt(y);
  return y2Axis && y2 != null ? y2Axis.getBoundedCoordAt(y2) : null;
}
