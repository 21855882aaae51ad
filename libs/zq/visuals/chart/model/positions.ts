/** Where markers lie in the plot area. */
import { Point, Rectangle } from 'zqs/zqlumo-toolkit';
import type { LumoChartAxis } from '../axes/chart-axis';
import type { Chart } from '../chart';
import * as Types from './chart-types';
import { convertAxisCoord } from './coordinates';
import { isAssignedToY2 } from './series';
import { getCumulativeVal } from './stacking';
import { getHighVal, getLowVal, getVal, getXVal } from './values';

function getPosition(
  chart: Chart,
  xVal: number | null,
  axis: LumoChartAxis | null,
  val: number | null,
): Point | null {
  const x = chart.xAxis?.getCoordAt(xVal) ?? null;
  const y = axis?.getCoordAt(val) ?? null;
  if (x === null || y === null) return null;
  const space = chart.__getPlotAreaSpace();
  return convertAxisCoord(chart, new Point(x, y), new Rectangle(0, 0, space?.w, space?.h));
}

/** The middle of a marker. Null for one that isn't to be seen. */
export function getScatterBubbleMarkerPos(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
): Point | null {
  const xVal = getXVal(chart, seriesIndex, groupIndex);
  return getPosition(chart, xVal, chart.yAxis, getVal(chart, seriesIndex, groupIndex));
}

/** The same for all charts with axes, where markers may stand on those of other series. A range has its middle. */
export function getMarkerPos(chart: Chart, seriesIndex: number, groupIndex: number): Point | null {
  if (Types.isScatterBubble(chart)) return getScatterBubbleMarkerPos(chart, seriesIndex, groupIndex);
  const axis = isAssignedToY2(chart, seriesIndex) ? chart.y2Axis : chart.yAxis;
  const xVal = getXVal(chart, seriesIndex, groupIndex);
  const [low, high] = [getLowVal, getHighVal].map((getEnd) => getEnd(chart, seriesIndex, groupIndex));
  const middle = low === null || high === null ? null : (low + high) / 2;
  return getPosition(chart, xVal, axis, getCumulativeVal(chart, seriesIndex, groupIndex) ?? middle);
}
