/** A part of a ring: radii in pixels, angles in radians from the way to the right, in the direction of the clock. */
export interface Wedge {
  innerRadius: number;
  outerRadius: number;
  startAngle: number;
  angleExtent: number;
}

/** What the layout wants to know of a node. */
export interface RingNode {
  getSize(): number;
  getChildNodes(): readonly this[];
  /** How thick its ring is beside the others. */
  __getRadius(): number;
  setWedge(wedge: Wedge): void;
}

export const FULL_CIRCLE = 2 * Math.PI;
const TOLERANCE = 1e-9;

/** The angle between minus and plus half a turn. */
export function normalizeAngle(angle: number): number {
  const turned = ((angle % FULL_CIRCLE) + FULL_CIRCLE) % FULL_CIRCLE;
  return turned > Math.PI ? turned - FULL_CIRCLE : turned;
}

/** Whether a wedge covers an angle, given with any number of turns. Both ends belong to it. */
export function containsAngle({ startAngle, angleExtent }: Wedge, angle: number): boolean {
  const beyondStart = (((angle - startAngle) % FULL_CIRCLE) + FULL_CIRCLE) % FULL_CIRCLE;
  // An angle that is given with whole turns may miss an end by a hair.
  return beyondStart <= angleExtent + TOLERANCE || beyondStart >= FULL_CIRCLE - TOLERANCE;
}

/** The thickness of all rings from a node outwards, where they are thickest. */
function getThickness<N extends RingNode>(node: N): number {
  const outside = node.getChildNodes().reduce((most, child) => Math.max(most, getThickness(child)), 0);
  return node.__getRadius() + outside;
}

/**
 * Gives each node its part of a ring around that of its parent. Siblings share the angle of that by their sizes.
 * @param totalRadius in pixels
 * @param isSorted whether the largest come first
 */
export function layoutRings<N extends RingNode>(
  root: N,
  totalRadius: number,
  startAngle: number,
  isSorted: boolean,
): void {
  const thickness = getThickness(root);
  const unit = thickness > 0 ? totalRadius / thickness : 0;
  const place = (node: N, innerRadius: number, start: number, angleExtent: number) => {
    const outerRadius = innerRadius + node.__getRadius() * unit;
    node.setWedge({ innerRadius, outerRadius, startAngle: start, angleExtent });
    const children = node.getChildNodes();
    const total = children.reduce((sum, child) => sum + child.getSize(), 0);
    let next = start;
    for (const child of isSorted ? children.toSorted((a, b) => b.getSize() - a.getSize()) : children) {
      const extent = total > 0 ? (child.getSize() / total) * angleExtent : 0;
      place(child, outerRadius, next, extent);
      next += extent;
    }
  };
  place(root, 0, startAngle, FULL_CIRCLE);
}
