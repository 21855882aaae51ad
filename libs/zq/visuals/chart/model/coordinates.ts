import { Point, type Rectangle } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import { isHorizontal, isPolar } from './chart-types';

/** @param angle clockwise from the top, in radians */
export function polarToCartesian(radius: number, angle: number, { x, y, w, h }: Rectangle): Point {
  return new Point(x + w / 2 + radius * Math.sin(angle), y + h / 2 - radius * Math.cos(angle));
}

/**
 * Where a point lies in the plot area.
 * @param point by its places on the x axis and on a value axis
 * @param space of the plot area
 */
export function convertAxisCoord(chart: Chart, point: Point, space: Rectangle): Point {
  if (isPolar(chart)) return polarToCartesian(point.y, point.x, space);
  return isHorizontal(chart) ? new Point(point.y, point.x) : point;
}
