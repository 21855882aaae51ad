import { clamp } from 'zqs/zqcore-base';

/**
 * Arcs of a circle. Angles are in degrees, from the right counter-clockwise. An arc runs clockwise from its start, or
 * counter-clockwise where people read from right to left. Places are fractions of a box, from its top left corner.
 */

/** The part of a circle that a box holds. */
export type CircleSection = 'full' | 'top' | 'right' | 'left' | 'bottom';

export interface Point {
  x: number;
  y: number;
}

const FULL_TURN = 360;
/** The corners of a box and the middles of its edges lie at the multiples of this angle. */
const EIGHTH_TURN = 45;

/** Fractions aren't exact. This is far less than anybody sees. */
const round = (value: number) => Math.round(value * 1e6) / 1e6 + 0;

export function toRadians(angle: number): number {
  return (angle * Math.PI) / 180;
}

/** The same direction from 0 up to, but not with, 360. */
export function getPositiveAngle(angle: number): number {
  return ((angle % FULL_TURN) + FULL_TURN) % FULL_TURN;
}

/** Where a point lies as seen from a centre, both in pixels. */
export function convertToPolar(center: Point, point: Point): { angle: number; radius: number } {
  const [x, y] = [point.x - center.x, center.y - point.y];
  return { angle: (Math.atan2(y, x) * 180) / Math.PI, radius: Math.hypot(x, y) };
}

/** Takes a place in the box of the whole circle to that of a section. */
function toSection({ x, y }: Point, section: CircleSection): Point {
  const places: Record<CircleSection, Point> = {
    full: { x, y },
    top: { x, y: y * 2 },
    bottom: { x, y: y * 2 - 1 },
    left: { x: x * 2, y },
    right: { x: x * 2 - 1, y },
  };
  const place = places[section];
  return { x: round(place.x), y: round(place.y) };
}

export function getCenterCoord(section: CircleSection): Point {
  return toSection({ x: 0.5, y: 0.5 }, section);
}

/** Where the ray at an angle leaves the box of the circle. */
export function getPolygonCoord(angle: number, section: CircleSection): Point {
  const [x, y] = [Math.cos(toRadians(angle)), Math.sin(toRadians(angle))];
  // As long as it takes to reach the nearest edge.
  const length = 0.5 / Math.max(Math.abs(x), Math.abs(y));
  return toSection({ x: 0.5 + x * length, y: 0.5 - y * length }, section);
}

/** Whether an angle lies on a half of the circle, whose ends belong to it. */
const HALVES: [CircleSection, (angle: number) => boolean][] = [
  ['top', (angle) => angle <= 180],
  ['right', (angle) => angle <= 90 || angle >= 270],
  ['left', (angle) => angle >= 90 && angle <= 270],
  ['bottom', (angle) => angle >= 180 || angle === 0],
];

/** The smallest part of the circle that holds an arc. */
export function getCircleSection(startAngle: number, angleExtent: number, isRtl: boolean): CircleSection {
  if (angleExtent > 180) return 'full';
  const direction = isRtl ? 1 : -1;
  const angles = [0, 0.5, 1].map((part) =>
    getPositiveAngle(round(startAngle + direction * part * angleExtent)),
  );
  return HALVES.find(([, isInside]) => angles.every(isInside))?.[0] ?? 'full';
}

/** Cuts an arc out of the box, from the circle's centre to the edges. */
export function getClipPath(
  startAngle: number,
  angleExtent: number,
  isRtl: boolean,
  section: CircleSection,
): string {
  const extent = Number.isFinite(angleExtent) ? clamp(angleExtent, 0, FULL_TURN) : 0;
  const start = round(isRtl ? startAngle + extent : startAngle);
  const end = round(start - extent);
  const angles = [start];
  for (let angle = EIGHTH_TURN * (Math.ceil(start / EIGHTH_TURN) - 1); angle > end; angle -= EIGHTH_TURN) {
    angles.push(angle);
  }
  const vertices = [...angles, end].map((angle) => getPolygonCoord(angle, section));
  const corners = [...vertices, getCenterCoord(section)].map(
    ({ x, y }) => `${round(x * 100)}% ${round(y * 100)}%`,
  );
  return `polygon(${corners.join(', ')})`;
}
