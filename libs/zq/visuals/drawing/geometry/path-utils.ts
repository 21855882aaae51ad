/*
 * Gathers the functions that write, read, simplify and transform SVG path data into one object,
 * and adds smooth curves through points. For a curve, a flat list of coordinates becomes pairs, a
 * short type name picks the spline, and a command letter goes in front of its text.
 */
import { createCircularPathCmd } from './circular-path';
import { type CurvePoint, LumoCurvePathUtils } from './curves';
import { createPathArray, getPathString } from './path-reader';
import { simplifyPath } from './path-simplifier';
import { transformPath } from './path-transform';
import { arcTo, closePath, horizontalLineTo, lineTo, moveTo, polyline, verticalLineTo } from './path-writer';
import { rectangleWithBorderRadius, roundedRectangle } from './rounded-rectangle';

const SPLINE_TYPE_MONOTONE_VERTICAL = 'mv';
const SPLINE_TYPE_MONOTONE_HORIZONTAL = 'mh';
const SPLINE_TYPE_CARDINAL = 'c';
const SPLINE_TYPE_CARDINAL_CLOSED = 'cc';

/**
 * Goes to both cardinal splines; the monotone ones take no tension.
 */
const TENSION = 0.7;

function writeSpline(points: CurvePoint[], splineType: string): string {
  switch (splineType) {
    case SPLINE_TYPE_MONOTONE_VERTICAL:
      return LumoCurvePathUtils.lineMonotone(points);
    case SPLINE_TYPE_MONOTONE_HORIZONTAL:
      return LumoCurvePathUtils.lineMonotone(points, true);
    case SPLINE_TYPE_CARDINAL_CLOSED:
      return LumoCurvePathUtils.lineCardinalClosed(points, TENSION);
    // An unknown type also ends up here and is drawn like 'c', without an error.
    default:
      return LumoCurvePathUtils.lineCardinal(points, TENSION);
  }
}

/**
 * A smooth curve through points.
 * @param coordinates x0, y0, x1, y1 and so on
 * @param connectWithLine goes on with the path that is being drawn instead of starting a new one
 */
function curveThroughPoints(
  coordinates: readonly number[],
  connectWithLine: boolean,
  splineType: string,
): string {
  // The letter below is written whatever the points are, so an empty list has to leave first.
  if (coordinates.length === 0) return '';
  const points: CurvePoint[] = [];
  // A last number without a partner is dropped: 0, 0, 10, 5, 20 gives [0, 0] and [10, 5].
  for (let i = 0; i + 1 < coordinates.length; i += 2) points.push([coordinates[i], coordinates[i + 1]]);
  return (connectWithLine ? 'L' : 'M') + writeSpline(points, splineType);
}

/** Writes and reads SVG path data. */
export const PathUtils = {
  SPLINE_TYPE_CARDINAL,
  SPLINE_TYPE_CARDINAL_CLOSED,
  SPLINE_TYPE_MONOTONE_HORIZONTAL,
  SPLINE_TYPE_MONOTONE_VERTICAL,
  arcTo,
  closePath,
  createCircularPathCmd,
  createPathArray,
  curveThroughPoints,
  getPathString,
  horizontalLineTo,
  lineTo,
  moveTo,
  polyline,
  rectangleWithBorderRadius,
  roundedRectangle,
  simplifyPath,
  transformPath,
  verticalLineTo,
};
