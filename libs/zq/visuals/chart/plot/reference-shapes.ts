/*
 * Turns a reference object into a line or an area, either constant along its axis or varying with
 * items along the x axis. Values become coordinates through _getAxisCoord. A constant object then
 * gets a shape that depends on the axis position: an upright or level line or box, a ring, or a
 * spoke or sector. A varying one becomes a LumoChartLineArea through the coordinates of its items.
 * A value without a coordinate means no shape for a constant object, but a gap for an item.
 */
import {
  Circle,
  type Context,
  Line,
  Path,
  PathUtils,
  Polygon,
  Rect,
  type Rectangle,
  type Shape,
  SolidFill,
} from 'zqs/zqlumo-toolkit';
import { getViewportMinMaxIdx, isGridPolygonal } from '../axes/axis-rules';
import type { LumoChartAxis } from '../axes/chart-axis';
import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import type { LineType, RefObject, RefObjectItem } from '../model/options';
import { LumoChartCoord } from '../shapes/coord';
import { LumoChartLineArea } from '../shapes/line-area';
import { getGridPolygon } from './clipping';
import { getColor, getHighVal, getLineWidth, getLowVal, getXVal } from './reference-objects';
import { makeStroke } from './strokes';

export type ReferenceShape = Shape | LumoChartLineArea;

/** By this class the theme may draw something over all reference lines. */
const OUTER_LINE_CLASS = 'zq-chart-reference-line-outer';

/** Where a value is on an axis, also beyond its ends; on an axis of groups the key of a group or a number of groups. */
export function _getAxisCoord(chart: Chart, axis: LumoChartAxis, value: unknown): number | null {
  // Group keys come first. A number that is no group's key falls through and is taken as a
  // position among the groups, so 1.5 lies between the groups at 1 and 2.
  const groupIndex = axis.isGroupAxis() ? Data.getGroupIdx(chart, value) : -1;
  if (groupIndex >= 0) return axis.getUnboundedCoordAt(groupIndex);
  // A missing value and an empty text would turn into 0.
  const isNumeric = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '');
  // The text '12' counts as 12, while 'abc' becomes NaN and gives null, as do infinite numbers and
  // objects.
  return isNumeric && Number.isFinite(Number(value)) ? axis.getUnboundedCoordAt(Number(value)) : null;
}

/** @param isOuter for what lies over the line and belongs to the theme */
export function _createReferenceLine(
  refObj: RefObject,
  chart: Chart,
  bounds: Rectangle,
  axis: LumoChartAxis,
  isOuter: boolean,
): ReferenceShape | null {
  // The outer line gets neither the object's colour nor its styles, so its looks are left to the
  // class.
  const stroke = isOuter ? null : makeStroke(getColor(chart, refObj), getLineWidth(refObj), refObj.lineStyle);
  const styles = isOuter ? { className: OUTER_LINE_CLASS, style: null } : getStyles(refObj);
  let line: ReferenceShape | null;
  if (isVarying(refObj, chart, axis)) {
    const coords = getItemCoords(refObj, chart, axis, 'value');
    const type = getLineType(refObj);
    const { className, style } = styles;
    line = new LumoChartLineArea(chart, false, bounds, 0, style, className, null, stroke, type, coords);
  } else {
    const coord = _getAxisCoord(chart, axis, refObj.value);
    // Compared with null because 0 is a valid coordinate.
    line = coord === null ? null : applyStyles(createStraightLine(chart, axis, coord, bounds), styles);
    line?.setStroke(stroke);
  }
  // The outer line lies over the real one, which carries the events, and would otherwise catch the
  // pointer in its place.
  if (isOuter) line?.setMouseEnabled(false);
  return line;
}

export function _createReferenceArea(
  refObj: RefObject,
  chart: Chart,
  bounds: Rectangle,
  axis: LumoChartAxis,
): ReferenceShape | null {
  const fill = new SolidFill(getColor(chart, refObj));
  const styles = getStyles(refObj);
  if (isVarying(refObj, chart, axis)) {
    // Both lists cover the same item indexes, and an item that lacks one end is a gap in both, so
    // the two edges stay in step.
    const [low, high] = (['low', 'high'] as const).map((key) => getItemCoords(refObj, chart, axis, key));
    const type = getLineType(refObj);
    const { className, style } = styles;
    return new LumoChartLineArea(chart, true, bounds, 0, style, className, fill, null, type, high, type, low);
  }
  const [low, high] = [getLowVal(refObj), getHighVal(refObj)];
  const [lowCoord, highCoord] = [low, high].map((value) => _getAxisCoord(chart, axis, value));
  // What isn't said is as far as the axis goes; what can't be read is no end.
  if ((lowCoord === null && low !== null) || (highCoord === null && high !== null)) return null;
  // With neither end given there is no area, rather than one over the whole axis.
  if (low === null && high === null) return null;
  const ends = getAxisEnds(axis);
  // With no low and a high of 30, the band runs from the least visible value to the coordinate of
  // 30.
  const area = createBand(chart, axis, lowCoord ?? ends[0], highCoord ?? ends[1], bounds);
  area.setFill(fill);
  return applyStyles(area, styles);
}

/** The coordinates of the least and the greatest value to be seen. */
function getAxisEnds(axis: LumoChartAxis): [number, number] {
  // The viewport limits are linear values, so they must be turned back into actual ones before the
  // axis can place them.
  const ends = [axis.getLinearViewportMin(), axis.getLinearViewportMax()];
  const [low, high] = ends.map((end) => axis.getUnboundedCoordAt(axis.linearToActual(end)) ?? 0);
  return [low, high];
}

// Around a centre the value axis gives rings and the other axis spokes.

function createStraightLine(chart: Chart, axis: LumoChartAxis, coord: number, bounds: Rectangle): Shape {
  const context = chart.getCtx();
  const { x, y, w, h } = bounds;
  const [cx, cy, position] = [x + w / 2, y + h / 2, axis.getPosition()];
  if (position === 'radial') return createRing(chart, cx, cy, coord);
  // Here the coordinate is an angle in radians, clockwise from the top: 0 points straight up, and
  // half of pi ends the spoke at (cx + radius, cy).
  if (position === 'tangential') {
    const radius = chart.getRadius();
    return new Line(context, cx, cy, cx + radius * Math.sin(coord), cy - radius * Math.cos(coord));
  }
  // A value of a horizontal axis is an x coordinate, so its line stands upright over the full
  // height of the plot area.
  const isUpright = position === 'top' || position === 'bottom';
  const line = isUpright
    ? new Line(context, coord, y, coord, y + h)
    : new Line(context, x, coord, x + w, coord);
  line.setPixelHinting(true);
  return line;
}

function createRing(chart: Chart, cx: number, cy: number, radius: number): Shape {
  const context = chart.getCtx();
  // Coordinates may lie beyond the axis' ends, so the radius is kept from going below 0.
  if (!isGridPolygonal(chart)) return new Circle(context, cx, cy, Math.max(radius, 0));
  return new Polygon(context, getGridPolygon(chart, cx, cy, radius));
}

function createBand(chart: Chart, axis: LumoChartAxis, low: number, high: number, bounds: Rectangle): Shape {
  const context = chart.getCtx();
  const { x, y, w, h } = bounds;
  const position = axis.getPosition();
  if (position === 'radial') return createRingBand(chart, low, high, bounds);
  if (position === 'tangential') return createSector(context, low, high, chart.getRadius(), bounds);
  // The greater value may have the smaller coordinate, as on a y axis that grows upwards. Ends at
  // 300 and 120 give a start of 120 and a length of 180, never a negative size.
  const [start, length] = [Math.min(low, high), Math.abs(high - low)];
  const isUpright = position === 'top' || position === 'bottom';
  return isUpright ? new Rect(context, start, y, length, h) : new Rect(context, x, start, w, length);
}

function createRingBand(chart: Chart, low: number, high: number, { x, y, w, h }: Rectangle): Shape {
  const [cx, cy] = [x + w / 2, y + h / 2];
  const rings = [Math.max(low, 0), Math.max(high, 0)].map((radius) => {
    if (isGridPolygonal(chart)) return `${PathUtils.polyline(getGridPolygon(chart, cx, cy, radius))}Z`;
    // A full circle takes two half arcs, since an arc that ends where it starts draws nothing.
    const half = (toY: number) => PathUtils.arcTo(radius, radius, Math.PI, 1, cx, toY);
    return `${PathUtils.moveTo(cx, cy - radius)}${half(cy + radius)}${half(cy - radius)}Z`;
  });
  const band = new Path(chart.getCtx(), rings.join(''));
  // Both outlines are in one path, and what lies inside both stays empty. Radii of 40 and 90 fill
  // only the ring between them, in whichever order they come; a radius of 0 leaves no hole.
  band.setFillRule('evenodd');
  return band;
}

function createSector(
  context: Context,
  low: number,
  high: number,
  radius: number,
  { x, y, w, h }: Rectangle,
): Shape {
  const [cx, cy] = [x + w / 2, y + h / 2];
  const getX = (angle: number) => cx + radius * Math.sin(angle);
  const getY = (angle: number) => cy - radius * Math.cos(angle);
  // The path goes from the centre to the rim at the low angle, along the rim to the high one, and
  // back. Angles of 0 and half of pi give the upper right quarter.
  const edge = PathUtils.arcTo(radius, radius, high - low, 1, getX(high), getY(high));
  return new Path(context, `${PathUtils.moveTo(cx, cy)}${PathUtils.lineTo(getX(low), getY(low))}${edge}Z`);
}

// Values that change along the x axis

function isVarying(refObj: RefObject, chart: Chart, axis: LumoChartAxis): boolean {
  // Items on the x axis are ignored, and an empty list counts as constant, so the object's own
  // value or ends are used then.
  return axis !== chart.xAxis && Boolean(refObj.items?.length);
}

function getItemCoords(
  refObj: RefObject,
  chart: Chart,
  axis: LumoChartAxis,
  key: 'value' | 'low' | 'high',
): LumoChartCoord[] {
  const items = refObj.items ?? [];
  const { min, max } = Types.isPolar(chart)
    ? { min: 0, max: items.length - 1 }
    : getViewportMinMaxIdx(chart, items);
  const coords: LumoChartCoord[] = [];
  // One more item on either side lets the line run on to the edge of the view instead of stopping
  // at the last visible item. A range of 3 to 7 reads items 2 to 8, or 2 to 7 if there are only
  // eight. Around a centre all items are read, and the limits just cut off the extra ones.
  for (let i = Math.max(min - 1, 0); i <= Math.min(max + 1, items.length - 1); i++) {
    const x = chart.xAxis && _getAxisCoord(chart, chart.xAxis, getXVal(chart, items, i));
    const y = isWhole(items[i], key) ? _getAxisCoord(chart, axis, readItem(items[i], key)) : null;
    // An item that can't be placed stays in the list as an empty coordinate with its index;
    // leaving it out would join its neighbours across the gap.
    coords.push(
      x === null || y === null ? new LumoChartCoord(null, null, null, i) : new LumoChartCoord(x, y, y, i),
    );
  }
  return coords;
}

function readItem(item: RefObjectItem | number | null, key: 'value' | 'low' | 'high'): unknown {
  // A bare number is a value and has no low or high, so the items of an area must be objects.
  return item !== null && typeof item === 'object' ? item[key] : key === 'value' ? item : null;
}

/** An area is broken where either end is missing. */
function isWhole(item: RefObjectItem | number | null, key: 'value' | 'low' | 'high'): boolean {
  return key === 'value' || (readItem(item, 'low') != null && readItem(item, 'high') != null);
}

function getLineType(refObj: RefObject): LineType {
  return refObj.lineType ?? 'straight';
}

function getStyles({ className, svgClassName, style, svgStyle }: RefObject): {
  className: string | null;
  style: object | null;
} {
  // The svg names only count where the plain ones are missing.
  return { className: className ?? svgClassName ?? null, style: style ?? svgStyle ?? null };
}

function applyStyles<S extends Shape>(shape: S, { className, style }: ReturnType<typeof getStyles>): S {
  if (className) shape.setClassName(className);
  if (style) shape.setStyle(style);
  return shape;
}
