/*
 * Draws the gridlines and axis lines of a chart as shapes that ignore the pointer. Ticks and axis
 * lines both end in the same step: their coordinates and options go to _renderGridlines, which
 * makes the strokes, and each coordinate becomes one shape in the container. The position of the
 * axis decides the shape: a ring for 'radial', a spoke for 'tangential', otherwise a straight line
 * across the plot area. Nothing is kept between calls, so the order of drawing alone decides which
 * line lies over which.
 */
import {
  Agent,
  Circle,
  type Container,
  Line,
  Polygon,
  type Rectangle,
  type Shape,
  type Stroke,
} from 'zqs/zqlumo-toolkit';
import {
  isAxisLineRendered,
  isGridPolygonal,
  isMajorTickRendered,
  isMinorTickRendered,
} from '../axes/axis-rules';
import type { LumoChartAxis } from '../axes/chart-axis';
import type { Chart } from '../chart';
import * as Data from '../model/data';
import { getGridPolygon } from './clipping';
import { makeStroke } from './strokes';

/** Between the ends of spokes, in pixels. Closer ones would cover the data. */
const MIN_SPOKE_DISTANCE = 12;
/** How far a spoke may be from a right angle and still be drawn on whole pixels, in radians. */
const RIGHT_ANGLE_TOLERANCE = 0.001;

interface GridlineOptions {
  lineColor?: string;
  lineWidth?: number;
  lineStyle?: string;
  baselineColor?: string;
  baselineWidth?: number;
  baselineStyle?: string;
}

/**
 * Also the order of drawing, so lines of y2 lie over those of y, and both over those of x.
 */
const AXIS_TYPES = ['x', 'y', 'y2'] as const;

/**
 * Axes that the chart lacks are dropped, so callers needn't check for them.
 */
function getAxes(chart: Chart): [type: 'x' | 'y' | 'y2', axis: LumoChartAxis][] {
  return AXIS_TYPES.flatMap((type) => {
    const axis = chart[`${type}Axis`];
    return axis ? [[type, axis]] : [];
  });
}

/** Draws the gridlines of all axes, the minor ones below. */
export function _renderTicks(chart: Chart, container: Container, bounds: Rectangle): void {
  for (const [type, axis] of getAxes(chart)) {
    if (isMinorTickRendered(chart, type)) _renderMinorTicks(chart, container, axis, bounds);
  }
  // A second loop, not a second step in the first one: otherwise minor lines of y2 would cover
  // major lines of x.
  for (const [type, axis] of getAxes(chart)) {
    if (isMajorTickRendered(chart, type)) _renderMajorTicks(chart, container, axis, bounds);
  }
}

export function _renderMinorTicks(
  chart: Chart,
  container: Container,
  axis: LumoChartAxis,
  bounds: Rectangle,
): void {
  const { minorTick = {} } = axis.getOptions();
  // Passing null for the baseline means that no minor line stands out, even one at 0.
  _renderGridlines(chart, container, minorTick, axis.getPosition(), axis.getMinorTickCoords(), null, bounds);
}

export function _renderMajorTicks(
  chart: Chart,
  container: Container,
  axis: LumoChartAxis,
  bounds: Rectangle,
): void {
  const { majorTick = {} } = axis.getOptions();
  // Only value axes have a line at 0 to bring out.
  const baseline = axis === chart.xAxis ? null : axis.getBaselineCoord();
  const position = axis.getPosition();
  const all = axis.getMajorTickCoords();
  const coords = position === 'tangential' ? thinOutSpokes(all, chart.getRadius()) : all;
  _renderGridlines(chart, container, majorTick, position, coords, baseline, bounds);
}

/** Leaves out spokes at equal distances where there are too many. */
function thinOutSpokes(angles: readonly number[], radius: number): readonly number[] {
  // The arc between two neighbours at the outer edge, where they are farthest apart. 100 angles at
  // a radius of 100 are 6.28 pixels apart, so step is 2 and 50 spokes remain.
  const distance = (2 * Math.PI * radius) / angles.length;
  const step = Math.ceil(MIN_SPOKE_DISTANCE / distance);
  // At a radius of 0 the step is Infinity, which leaves only the first spoke. An empty list comes
  // back as it is.
  return step > 1 ? angles.filter((_, i) => i % step === 0) : angles;
}

/** The lines at the edges of the plot area from which the axes can be read. */
export function _renderAxisLines(chart: Chart, container: Container, bounds: Rectangle): void {
  const { xAxis, yAxis, y2Axis } = chart;
  // An axis line stands at an end of the other axis, so without an x axis there is no place for
  // any.
  if (!xAxis) return;
  const hasXLine = isAxisLineRendered(chart, 'x');
  if (hasXLine && yAxis) _renderAxisLine(chart, container, xAxis, yAxis, bounds);
  // Two value axes beside each other both stand on a line.
  const needsSecondLine = !yAxis || Data.isSplitDualY(chart);
  if (hasXLine && y2Axis && needsSecondLine) _renderAxisLine(chart, container, xAxis, y2Axis, bounds);
  if (yAxis && isAxisLineRendered(chart, 'y')) _renderAxisLine(chart, container, yAxis, xAxis, bounds);
  if (y2Axis && isAxisLineRendered(chart, 'y2')) _renderAxisLine(chart, container, y2Axis, xAxis, bounds);
}

/** @param otherAxis at whose end the line stands */
export function _renderAxisLine(
  chart: Chart,
  container: Container,
  axis: LumoChartAxis,
  otherAxis: LumoChartAxis,
  bounds: Rectangle,
): void {
  const { position, axisLine = {} } = axis.getOptions();
  // Any other position, or none at all, puts the line at the other end.
  const isAtMax = position === 'bottom' || position === 'right' || position === 'tangential';
  const coord = isAtMax ? otherAxis.getMaxCoord() : otherAxis.getMinCoord();
  // The line is drawn as if it were a gridline of the other axis, hence that one's position. For
  // an x axis at the bottom and a y axis at the left, 'left' yields a horizontal line at a y
  // coordinate.
  _renderGridlines(chart, container, axisLine, otherAxis.getPosition(), [coord], null, bounds);
}

/** @param baselineCoord where the values are 0. The line there may stand out. */
export function _renderGridlines(
  chart: Chart,
  container: Container,
  { lineColor, lineWidth, lineStyle, ...options }: GridlineOptions,
  position: string,
  coords: readonly number[],
  baselineCoord: number | null,
  bounds: Rectangle,
): void {
  const stroke = makeStroke(lineColor ?? 'currentColor', lineWidth ?? 1, lineStyle);
  const { baselineColor, baselineWidth, baselineStyle } = options;
  // What the baseline doesn't set itself it takes from the other lines, defaults included.
  const baselineStroke = makeStroke(
    baselineColor ?? stroke.getColor(),
    baselineWidth ?? stroke.getWidth(),
    baselineStyle ?? lineStyle,
  );
  for (const coord of coords) {
    // Coordinates are fractions, so equality would be too strict. With a baseline at 200, a tick
    // at 200.04 still counts as lying on it.
    const isBaseline = baselineCoord !== null && Math.abs(coord - baselineCoord) < 0.1;
    _renderGridline(chart, container, position, coord, isBaseline ? baselineStroke : stroke, bounds);
  }
}

export function _renderGridline(
  chart: Chart,
  container: Container,
  position: string,
  coord: number,
  stroke: Stroke,
  bounds: Rectangle,
): void {
  const line = createGridline(chart, position, coord, bounds);
  line.setStroke(stroke);
  line.setMouseEnabled(false);
  container.addChild(line);
}

function createGridline(chart: Chart, position: string, coord: number, { x, y, w, h }: Rectangle): Shape {
  const context = chart.getCtx();
  // Lines between the pixels of a coarse touch screen would jump while the user moves the chart.
  const isCrisp = !Agent.isTouchDevice() || Agent.getDevicePixelRatio() > 1;
  if (position === 'radial') {
    // Here coord is a radius. The ring is made around 0, 0 and then moved to the middle of the
    // plot area.
    const ring = isGridPolygonal(chart)
      ? new Polygon(context, getGridPolygon(chart, 0, 0, coord))
      : new Circle(context, 0, 0, coord);
    ring.setInvisibleFill();
    ring.setTranslate(x + w / 2, y + h / 2);
    return ring;
  }
  if (position === 'tangential') {
    const radius = chart.getRadius();
    // Angles start at the top and run clockwise: 0 ends at (0, -radius), a quarter turn at
    // (radius, 0).
    const spoke = new Line(context, 0, 0, radius * Math.sin(coord), -radius * Math.cos(coord));
    spoke.setTranslate(x + w / 2, y + h / 2);
    // Slanted spokes would get jagged steps on whole pixels, so only upright and level ones are
    // hinted.
    spoke.setPixelHinting(isCrisp && isRightAngle(coord));
    return spoke;
  }
  // Gridlines run across their axis: one at the top or bottom has upright lines, any other has
  // level ones.
  const isUpright = position === 'top' || position === 'bottom';
  const line = isUpright
    ? new Line(context, coord, y, coord, y + h)
    : new Line(context, x, coord, x + w, coord);
  line.setPixelHinting(isCrisp);
  return line;
}

function isRightAngle(angle: number): boolean {
  const rest = angle % (Math.PI / 2);
  // Rounding can leave an angle just below a multiple, where the rest is nearly a full quarter
  // turn instead of nearly 0. Hence the second test.
  return rest < RIGHT_ANGLE_TOLERANCE || rest > Math.PI / 2 - RIGHT_ANGLE_TOLERANCE;
}
