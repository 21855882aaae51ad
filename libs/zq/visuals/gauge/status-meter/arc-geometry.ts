import { Point, Rectangle } from 'zqs/zqlumo-toolkit';

/*
 * Angles are radians from the way to the right, in the direction of the clock. The quadrants are counted the same way:
 * the first is at the bottom right.
 */

const CIRCLE = 2 * Math.PI;
const QUARTER = Math.PI / 2;
/** Arcs that miss a full circle by less have no gap that could be seen. */
const TOLERANCE = 1e-6;

/** The angle between 0 and a full circle. */
export function normalizeAngle(angle: number): number {
  return ((angle % CIRCLE) + CIRCLE) % CIRCLE;
}

/** Where an arc begins that is seen in a mirror, where people read from right to left. */
export function mirrorArc(start: number, extent = 0): number {
  const mirrored = Math.PI - start - extent;
  return mirrored <= 0 ? mirrored + CIRCLE : mirrored;
}

/** The quadrant that begins at a start angle, or ends at an end angle. */
export function getAngleQuadrant(angle: number, isStart: boolean): number {
  if (angle < 0 || angle >= CIRCLE) return 1;
  if (isStart) return Math.floor(angle / QUARTER) + 1;
  return angle === 0 ? 4 : Math.ceil(angle / QUARTER);
}

function getQuadrants(start: number, extent: number): Set<number> {
  const first = getAngleQuadrant(normalizeAngle(start), true);
  const last = getAngleQuadrant(normalizeAngle(start + extent), false);
  const isAllAround = extent >= CIRCLE - TOLERANCE || (first === last && extent > QUARTER);
  const count = isAllAround ? 4 : ((last - first + 4) % 4) + 1;
  return new Set(Array.from({ length: count }, (_, i) => ((first - 1 + i) % 4) + 1));
}

/** How many radii a circle needs to each side of its middle, 0 or 1, for the quadrants that an arc passes. */
export function getReach(start: number, extent: number) {
  const quadrants = getQuadrants(start, extent);
  const reach = (a: number, b: number) => (quadrants.has(a) || quadrants.has(b) ? 1 : 0);
  return { right: reach(1, 4), bottom: reach(1, 2), left: reach(2, 3), top: reach(3, 4) };
}

/** The square around the largest circle of which an arc fits some bounds. The rest of it may lie outside. */
export function fitArc({ x, y, w, h }: Rectangle, start: number, extent: number): Rectangle {
  const { left, right, top, bottom } = getReach(start, extent);
  const radius = Math.min(w / (left + right), h / (top + bottom));
  const centerX = x + (w - radius * (left + right)) / 2 + radius * left;
  const centerY = y + (h - radius * (top + bottom)) / 2 + radius * top;
  return new Rectangle(centerX - radius, centerY - radius, 2 * radius, 2 * radius);
}

/** The point at a distance from the middle of the bounds. */
export function calcPointOnArc(bounds: Rectangle, radius: number, angle: number): Point {
  const { x, y } = bounds.getCenter();
  return new Point(x + radius * Math.cos(angle), y + radius * Math.sin(angle));
}
