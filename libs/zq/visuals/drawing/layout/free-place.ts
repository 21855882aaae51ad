import { Rectangle } from '../geometry/rectangle';

/** A box that has found its place, by how far the search went round. */
export interface FoundPlace extends Rectangle {
  angle: number;
}

interface Search {
  /** How far the places lie apart that are tried. */
  step: number;
  /** Where the spiral begins. Default: the origin. */
  x?: number;
  y?: number;
  /** How much farther it goes sideways than up and down. Default: 1. */
  stretch?: number;
  /** Where to go on, when all places before are known to be taken. */
  angle?: number;
  /** What the box must not leave. */
  bounds?: Rectangle;
}

/** The first free place for a box on a spiral that goes outwards; nothing where the bounds leave none. */
export function findFreePlace(
  w: number,
  h: number,
  placed: readonly Rectangle[],
  { step, x: startX = 0, y: startY = 0, stretch = 1, angle = 0, bounds }: Search,
): FoundPlace | null {
  const farthest = bounds ? Math.hypot(bounds.w, bounds.h) : Number.POSITIVE_INFINITY;
  // The next place to try mostly lies on what the last one lay on.
  let obstacle: Rectangle | undefined;
  for (;;) {
    const radius = (step * angle) / (2 * Math.PI);
    if (radius > farthest) return null;
    const x = startX + radius * Math.cos(angle) * stretch - w / 2;
    const y = startY + radius * Math.sin(angle) - h / 2;
    const isHit = (other: Rectangle) =>
      x < other.x + other.w && other.x < x + w && y < other.y + other.h && other.y < y + h;
    const isInside =
      !bounds ||
      (x >= bounds.x && y >= bounds.y && x + w <= bounds.x + bounds.w && y + h <= bounds.y + bounds.h);
    if (isInside && (!obstacle || !isHit(obstacle))) {
      obstacle = placed.find(isHit);
      if (!obstacle) return Object.assign(new Rectangle(x, y, w, h), { angle });
    }
    angle += step / Math.max(radius, step);
  }
}
