/** Where bars, boxes and candlesticks stand. */
import { Point, Rectangle } from 'zqs/zqlumo-toolkit';
import { getViewportGroupCount } from '../axes/axis-rules';
import type { LumoChartAxis } from '../axes/chart-axis';
import type { Chart } from '../chart';
import * as Types from './chart-types';
import { convertAxisCoord } from './coordinates';
import { getBarRoom } from './looks/bar-room';
import { getBarStackWidth, getBarWidth } from './looks/bar-widths';
import { isAssignedToY2 } from './series';
import { getBaseVal, getCumulativeVal, getStackCategories, getStackCategory, isSplitDualY } from './stacking';
import { getHighVal, getLowVal, getXVal } from './values';
import { isRangeSeries } from './visibility';

/** Places on the axes, in the coordinates of the plot area. */
export interface BarInfo {
  /** The edges along the x axis: pixels, or angles on a polar chart. */
  x1: number;
  x2: number;
  /** The start and the end of the bar along its value axis. */
  baselineCoord: number;
  endCoord: number;
  /** Where values of 0 are, or the start of an axis without them. */
  axisCoord: number;
  /** The point in the plot area that stands for the value. */
  dataPos: Point;
}

/** Between the bars of two groups, as a share of the width of a group. */
export function getBarGapRatio(chart: Chart): number {
  const known = chart.getCache().getFromCache('barGapRatio') as number | undefined;
  if (known !== undefined) return known;
  const own = readGapRatio(chart.getOptions().styleDefaults.barGapRatio);
  if (own !== null) return own;
  const ratio = calcGapRatio(chart);
  chart.getCache().putToCache('barGapRatio', ratio);
  return ratio;
}

function readGapRatio(value?: number | string | null): number | null {
  if (value == null || value === '') return null;
  const isShare = typeof value === 'string' && value.endsWith('%');
  const ratio = isShare ? Number(value.slice(0, -1)) / 100 : Number(value);
  return Number.isNaN(ratio) ? null : ratio;
}

function calcGapRatio(chart: Chart): number {
  const { y, y2 } = getStackCategories(chart, 'bar');
  const count = isSplitDualY(chart) ? Math.max(y.length, y2.length) : y.length + y2.length;
  if (count !== 1) return 0.25;
  return Types.isPolar(chart) ? 0 : 0.37 + 0.26 / getViewportGroupCount(chart);
}

/**
 * What stands at a value of the x axis: the bars of all stacks beside each other, in the middle of their group.
 * @returns the middle of a series' own stack from there, and the width of all
 */
function placeStack(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
): { middle: number; total: number } {
  const isOnY2 = isAssignedToY2(chart, seriesIndex);
  const category = String(getStackCategory(chart, seriesIndex));
  const { y, y2 } = getStackCategories(chart, 'bar');
  let [total, middle] = [0, 0];
  for (const isY2 of [false, true]) {
    // Axes beside each other have the whole width of the group each.
    if (isSplitDualY(chart) && isY2 !== isOnY2) continue;
    for (const other of isY2 ? y2 : y) {
      const width = getBarStackWidth(chart, other, groupIndex, isY2);
      if (isY2 === isOnY2 && String(other) === category) middle = total + width / 2;
      total += width;
    }
  }
  return { middle: middle - total / 2, total };
}

/** The edges of a bar along the x axis. Null where the item has no place on it. */
export function getEdges(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
): [x1: number, x2: number] | null {
  const center = chart.xAxis?.getUnboundedCoordAt(getXVal(chart, seriesIndex, groupIndex)) ?? null;
  if (center === null) return null;
  const filled = 1 - getBarGapRatio(chart);
  const direction = Types.isLeftwards(chart) ? -1 : 1;
  const { middle, total } = placeStack(chart, seriesIndex, groupIndex);
  // Times may follow each other faster than they do on average. No bar reaches into the next one.
  const room = Types.hasTimeAxis(chart) ? getBarRoom(chart, seriesIndex, groupIndex) : total;
  const scale = room < total ? (filled * room) / total : filled;
  const offset = middle * scale * direction;
  const half = (getBarWidth(chart, seriesIndex, groupIndex) * scale) / 2;
  return [center + offset - half, center + offset + half];
}

/** The values from which and to which a bar reaches. */
function getValueRange(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
): [start: number, end: number | null] {
  if (isRangeSeries(chart, seriesIndex)) {
    const [low, high] = [
      getLowVal(chart, seriesIndex, groupIndex),
      getHighVal(chart, seriesIndex, groupIndex),
    ];
    if (low !== null || high !== null) return [low ?? 0, high ?? 0];
  }
  return [getBaseVal(chart, seriesIndex, groupIndex), getCumulativeVal(chart, seriesIndex, groupIndex)];
}

function getValueCoord(axis: LumoChartAxis, value: number): number | null {
  // A logarithmic axis has no place for 0.
  return value === 0 ? axis.getBaselineCoord() : axis.getBoundedCoordAt(value);
}

/** Where the bar of an item is. Null for one without a value or a place. */
export function getBarInfo(chart: Chart, seriesIndex: number, groupIndex: number): BarInfo | null {
  const axis = isAssignedToY2(chart, seriesIndex) ? chart.y2Axis : chart.yAxis;
  const edges = getEdges(chart, seriesIndex, groupIndex);
  const [start, end] = getValueRange(chart, seriesIndex, groupIndex);
  if (!axis || !edges || end === null) return null;
  const axisCoord = axis.getBaselineCoord();
  const [baselineCoord, endCoord] = [getValueCoord(axis, start), getValueCoord(axis, end)];
  if (axisCoord === null || baselineCoord === null || endCoord === null) return null;
  const [x1, x2] = edges;
  const space = chart.__getPlotAreaSpace();
  const end2D = new Point((x1 + x2) / 2, endCoord);
  const dataPos = convertAxisCoord(chart, end2D, new Rectangle(0, 0, space?.w, space?.h));
  return { x1, x2, baselineCoord, endCoord, axisCoord, dataPos };
}
