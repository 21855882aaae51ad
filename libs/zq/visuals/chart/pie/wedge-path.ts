import { Math as LumoMath, PathUtils } from 'zqs/zqlumo-toolkit';

/** The shape of a slice. Angles are in degrees from the right, against the clock; all else is in pixels. */
export interface WedgeParams {
  cx: number;
  cy: number;
  rx: number;
  ry: number;
  start: number;
  extent: number;
  /** Between two slices. */
  gap: number;
  innerRadius: number;
}

/** A slice this wide has no sides. */
const WHOLE = 360 - 0.001;

/**
 * The outline of a slice.
 * @param inset how far it is moved inwards on all sides; nothing is left of a slice that is too narrow
 */
export function makeWedgePath(wedge: WedgeParams, inset = 0): string {
  const outer = wedge.rx - inset;
  const inner = wedge.innerRadius > 0 ? wedge.innerRadius + inset : 0;
  if (outer <= inner || wedge.extent <= 0) return '';
  return wedge.extent >= WHOLE ? makeRing(wedge, outer, inner) : makeSector(wedge, outer, inner, inset);
}

/** An arc that ends where it starts draws nothing, so each circle has two. */
function makeRing(wedge: WedgeParams, outer: number, inner: number): string {
  const drawCircle = (radius: number, direction: number) =>
    moveTo(wedge, radius, 0) +
    arcTo(wedge, radius, 180, Math.PI, direction) +
    arcTo(wedge, radius, 360, Math.PI, direction);
  const hole = inner > 0 ? `${drawCircle(inner, 1)}Z` : '';
  return `${drawCircle(outer, 0)}Z${hole}`;
}

function makeSector(wedge: WedgeParams, outer: number, inner: number, inset: number): string {
  const { start, extent, gap } = wedge;
  /** From the line between two slices to the edge of this one. */
  const distance = gap / 2 + inset;
  const end = start + extent;
  const outerTurn = getTurn(distance, outer);
  if (2 * outerTurn >= extent) return '';
  const outerExtent = LumoMath.degreesToRads(extent - 2 * outerTurn);
  const rim = moveTo(wedge, outer, start + outerTurn) + arcTo(wedge, outer, end - outerTurn, outerExtent, 0);
  const innerTurn = inner > 0 ? getTurn(distance, inner) : extent;
  if (2 * innerTurn < extent) {
    const innerExtent = LumoMath.degreesToRads(extent - 2 * innerTurn);
    const back =
      lineTo(wedge, inner, end - innerTurn) + arcTo(wedge, inner, start + innerTurn, innerExtent, 1);
    return `${rim}${back}Z`;
  }
  // Both sides meet before they reach the centre.
  const tip = distance / Math.sin(LumoMath.degreesToRads(extent / 2));
  return tip < outer ? `${rim}${lineTo(wedge, Math.max(tip, inner), start + extent / 2)}Z` : '';
}

/** The angle by which a point on a circle must turn to be at a distance from a line through the centre. */
function getTurn(distance: number, radius: number): number {
  return (Math.asin(Math.min(distance / radius, 1)) * 180) / Math.PI;
}

function getPoint({ cx, cy, rx, ry }: WedgeParams, radius: number, angle: number): [x: number, y: number] {
  const radians = LumoMath.degreesToRads(angle);
  return [cx + radius * Math.cos(radians), cy - (radius * ry * Math.sin(radians)) / rx];
}

function moveTo(wedge: WedgeParams, radius: number, angle: number): string {
  return PathUtils.moveTo(...getPoint(wedge, radius, angle));
}

function lineTo(wedge: WedgeParams, radius: number, angle: number): string {
  return PathUtils.lineTo(...getPoint(wedge, radius, angle));
}

function arcTo(wedge: WedgeParams, radius: number, angle: number, extent: number, direction: number): string {
  const [x, y] = getPoint(wedge, radius, angle);
  return PathUtils.arcTo(radius, (radius * wedge.ry) / wedge.rx, extent, direction, x, y);
}
