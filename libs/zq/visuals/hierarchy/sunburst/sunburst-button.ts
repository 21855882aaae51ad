import { FULL_CIRCLE, type Wedge } from './sunburst-layout';

/** Pixels that a button takes at the edge of its node. */
export const BUTTON_ROOM = 24;
/** Pixels from the middle of a small node to that of its button, which leaves the place free where people click. */
const DISTANCE = 16;
/** Pixels of the arc. The button of a node that is narrower would cover its neighbours as well. */
const LEAST_ARC = 10;

/** Seen from the middle of all rings, in pixels and radians. */
export interface ButtonPlace {
  radius: number;
  angle: number;
}

function getMiddleAngle({ startAngle, angleExtent }: Wedge): number {
  return angleExtent >= FULL_CIRCLE ? Math.PI / 2 : startAngle + angleExtent / 2;
}

/** Whether a button fits into a node. */
export function hasButtonRoom({ innerRadius, outerRadius, angleExtent }: Wedge): boolean {
  const arc = (outerRadius - BUTTON_ROOM / 2) * angleExtent;
  return Math.min(outerRadius - innerRadius, arc) >= BUTTON_ROOM;
}

/** Puts a button into a node, at its outer edge. */
export function placeInside(wedge: Wedge): ButtonPlace {
  return { radius: wedge.outerRadius - BUTTON_ROOM / 2, angle: getMiddleAngle(wedge) };
}

/**
 * Puts the button of a node that is too small for it beside its middle. In the smallest there is no such place.
 * @param isOpen whether there is another ring around the node. Without one the drawing may end there.
 */
export function placeBeside(wedge: Wedge, isOpen: boolean): ButtonPlace | null {
  const { innerRadius, outerRadius, angleExtent } = wedge;
  const angle = getMiddleAngle(wedge);
  const middle = innerRadius > 0 ? (innerRadius + outerRadius) / 2 : 0;
  const [reach, arc] = [outerRadius - middle, middle * angleExtent];
  if (middle > 0 && arc < LEAST_ARC) return null;
  if (reach >= BUTTON_ROOM / 2) {
    const distance = Math.max(reach - BUTTON_ROOM / 2, DISTANCE);
    const isOutwards = isOpen || reach >= distance + BUTTON_ROOM / 2;
    return { radius: middle + (isOutwards ? distance : -distance), angle };
  }
  // In a thin ring it stands along that, and so near that nobody comes through another node on the way.
  return arc >= 2 * DISTANCE ? { radius: middle, angle: angle + DISTANCE / middle } : null;
}
