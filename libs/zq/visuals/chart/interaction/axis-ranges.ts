/**
 * Which part of its axes a chart shows after a gesture. All ranges are reckoned in linear values, and only what comes
 * out is turned into values of the axis.
 */
import { Agent, type MarqueeEvent } from 'zqs/zqlumo-toolkit';
import { getZoomDir } from '../axes/behavior';
import type { LumoChartAxis } from '../axes/chart-axis';
import type { Chart, ViewportBounds } from '../chart';
import { isHorizontal } from '../model/chart-types';

type Coord = number | null;

/** Coordinates along the axes, each from its least value on. */
interface AxisCoords {
  xMin: Coord;
  xMax: Coord;
  yMin: Coord;
  yMax: Coord;
}

/** A range in values of its axis. */
interface ActualRange {
  min: number | null;
  max: number | null;
  /** Whether a group axis would show the same as now. */
  unchanged?: boolean;
}

/** By how much the ends of a group axis must move for anybody to see it, in groups. */
const LEAST_MOVE = 0.0001;
/** The part of an axis that counts as all of it: zooming in and out again leaves fractions. */
const ALMOST_ALL = 0.9999;

const NO_RANGE: ActualRange = { min: null, max: null };

/** From the left, right, upper and lower side of the screen to the ends of the axes. */
export function _convertToAxisCoord(
  chart: Chart,
  xMin: Coord,
  xMax: Coord,
  yMin: Coord,
  yMax: Coord,
): AxisCoords {
  const across = Agent.isRightToLeft(chart.getCtx()) ? ([xMax, xMin] as const) : ([xMin, xMax] as const);
  // Groups begin at the top, but values at the bottom.
  if (isHorizontal(chart)) return { xMin: yMin, xMax: yMax, yMin: across[0], yMax: across[1] };
  return { xMin: across[0], xMax: across[1], yMin: yMax, yMax: yMin };
}

/** What lies in a marquee. @param limitExtent keeps to the data, and to what the axes can show at least */
export function getAxisBounds(
  chart: Chart,
  { x, y, w, h }: Pick<MarqueeEvent, 'x' | 'y' | 'w' | 'h'>,
  limitExtent: boolean,
): ViewportBounds {
  const space = chart.__getPlotAreaSpace();
  if (!space) return {};
  const [left, top] = [x === null ? null : x - space.x, y === null ? null : y - space.y];
  const coords = _convertToAxisCoord(
    chart,
    left,
    left === null ? null : left + (w ?? 0),
    top,
    top === null ? null : top + (h ?? 0),
  );
  const getRange = (axis: LumoChartAxis | null, min: Coord, max: Coord) =>
    axis ? _getAxisMinMax(axis, min, max, limitExtent) : NO_RANGE;
  return makeBounds(
    chart,
    getRange(chart.xAxis, coords.xMin, coords.xMax),
    getRange(chart.yAxis, coords.yMin, coords.yMax),
    getRange(chart.y2Axis, coords.yMin, coords.yMax),
  );
}

/** What is to be seen once the edges of the view have moved. Each delta is in pixels. */
export function getAxisBoundsByDelta(
  chart: Chart,
  xMinDelta: number,
  xMaxDelta: number,
  yMinDelta: number,
  yMaxDelta: number,
): ViewportBounds {
  const coords = _convertToAxisCoord(chart, xMinDelta, xMaxDelta, yMinDelta, yMaxDelta);
  const direction = getZoomDir(chart);
  const getRange = (axis: LumoChartAxis | null, min: Coord, max: Coord) =>
    axis ? _getAxisMinMaxByDelta(axis, min ?? 0, max ?? 0) : NO_RANGE;
  return makeBounds(
    chart,
    direction === 'y' ? NO_RANGE : getRange(chart.xAxis, coords.xMin, coords.xMax),
    direction === 'x' ? NO_RANGE : getRange(chart.yAxis, coords.yMin, coords.yMax),
    getRange(chart.y2Axis, coords.yMin, coords.yMax),
  );
}

function makeBounds(chart: Chart, x: ActualRange, y: ActualRange, y2: ActualRange): ViewportBounds {
  const { xAxis } = chart;
  return {
    xMin: x.min,
    xMax: x.max,
    unchanged: x.unchanged,
    yMin: y.min,
    yMax: y.max,
    y2Min: y2.min,
    y2Max: y2.max,
    ...(xAxis ? getAxisStartEndGroup(xAxis, x.min, x.max) : { startGroup: null, endGroup: null }),
  };
}

/** The range between two coordinates of the plot area. Without them, the axis stays as it is. */
export function _getAxisMinMax(
  axis: LumoChartAxis,
  minCoord: Coord,
  maxCoord: Coord,
  limitExtent: boolean,
): ActualRange {
  const [min, max] = [minCoord, maxCoord].map((coord) => axis.getUnboundedLinearValAt(coord));
  if (min === null || max === null) return NO_RANGE;
  if (!limitExtent) return getActualMinMax(axis, min, max);
  const missing = Math.max(axis.getInfo()!.getMinExtent() - (max - min), 0);
  return _limitToGlobal(axis, min - missing / 2, max + missing / 2);
}

/** The range to which pixels move the ends of the present one. */
export function _getAxisMinMaxByDelta(axis: LumoChartAxis, minDelta: number, maxDelta: number): ActualRange {
  const [min, max] = [axis.getLinearViewportMin(), axis.getLinearViewportMax()];
  const isPan = minDelta === maxDelta;
  // Sums of fractions would let it drift.
  if (isPan && axis.isFullViewport()) return getActualMinMax(axis, min, max);
  const start = axis.getUnboundedLinearValAt(0) ?? 0;
  const [minStep, maxStep] = [minDelta, maxDelta].map(
    (delta) => (axis.getUnboundedLinearValAt(delta) ?? start) - start,
  );
  const least = axis.getInfo()!.getMinExtent();
  const isTooNear = !isPan && max + maxStep - (min + minStep) < least;
  const weight = isTooNear ? (max - min - least) / (minStep - maxStep) : 1;
  return _limitToGlobal(axis, min + minStep * weight, max + maxStep * weight);
}

/** Whether a range is as wide as all of the axis, or wider. */
export function isAlmostAll(axis: LumoChartAxis, width: number): boolean {
  return width >= ALMOST_ALL * (axis.getLinearGlobalMax() - axis.getLinearGlobalMin());
}

/** Keeps a range inside the axis. One that is too wide becomes all of it, any other keeps its width. */
export function _limitToGlobal(axis: LumoChartAxis, min: number, max: number): ActualRange {
  const [globalMin, globalMax] = [axis.getLinearGlobalMin(), axis.getLinearGlobalMax()];
  if (isAlmostAll(axis, max - min)) return getActualMinMax(axis, globalMin, globalMax);
  const shift = Math.max(globalMin - min, 0) || Math.min(globalMax - max, 0);
  return getActualMinMax(axis, min + shift, max + shift);
}

/** A range of linear values in the values of the axis. */
export function getActualMinMax(axis: LumoChartAxis, min: number, max: number): ActualRange {
  const range: ActualRange = { min: axis.linearToActual(min), max: axis.linearToActual(max) };
  const moves = [min - axis.getLinearViewportMin(), max - axis.getLinearViewportMax()];
  if (axis.isGroupAxis() && moves.every((move) => Math.abs(move) < LEAST_MOVE)) range.unchanged = true;
  return range;
}

/** The keys of the first and the last whole group in a range. */
export function getAxisStartEndGroup(
  axis: LumoChartAxis,
  min: number | null,
  max: number | null,
): { startGroup: unknown; endGroup: unknown } {
  const [start, end] = [Math.ceil(min ?? 0), Math.floor(max ?? 0)];
  const info = axis.getInfo();
  if (!axis.isGroupAxis() || !info || min === null || max === null || end < start) {
    return { startGroup: null, endGroup: null };
  }
  // A group beside those that hold others has a path of its own key alone.
  const getKey = (index: number) => {
    const key = info.getGroup(index);
    return Array.isArray(key) && key.length === 1 ? key[0] : key;
  };
  return { startGroup: getKey(start), endGroup: getKey(end) };
}
