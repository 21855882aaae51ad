import { arcTo, closePath, lineTo, moveTo } from './path-writer';
import { Point } from './point';

const CIRCLE = 2 * Math.PI;
/** Parts of rings that miss a full circle by less have no gap that could be seen. */
const TOLERANCE = 1e-6;

function getPointOnCircle({ x, y }: Point, radius: number, angle: number): Point {
  return new Point(x + radius * Math.cos(angle), y + radius * Math.sin(angle));
}

/** A circle in two arcs, since one that ends where it begins would not be drawn. @param direction 1 is clockwise */
function writeCircle(center: Point, radius: number, direction: number): string {
  const [right, left] = [0, Math.PI].map((angle) => getPointOnCircle(center, radius, angle));
  const arcs = [left, right].map(({ x, y }) => arcTo(radius, radius, Math.PI, direction, x, y));
  return moveTo(right.x, right.y) + arcs.join('') + closePath();
}

/**
 * The outline of a part of a ring, or of a whole one. Angles are radians from the way to the right, in the direction of
 * the clock.
 */
export function createCircularPathCmd(
  center: Point,
  start: number,
  extent: number,
  innerRadius: number,
  outerRadius: number,
): string {
  if (extent >= CIRCLE - TOLERANCE) {
    // What goes round the other way is a hole.
    return writeCircle(center, outerRadius, 1) + writeCircle(center, innerRadius, 0);
  }
  const outerStart = getPointOnCircle(center, outerRadius, start);
  const outerEnd = getPointOnCircle(center, outerRadius, start + extent);
  const innerStart = getPointOnCircle(center, innerRadius, start);
  const innerEnd = getPointOnCircle(center, innerRadius, start + extent);
  return (
    moveTo(outerStart.x, outerStart.y) +
    arcTo(outerRadius, outerRadius, extent, 1, outerEnd.x, outerEnd.y) +
    lineTo(innerEnd.x, innerEnd.y) +
    arcTo(innerRadius, innerRadius, extent, 0, innerStart.x, innerStart.y) +
    closePath()
  );
}
