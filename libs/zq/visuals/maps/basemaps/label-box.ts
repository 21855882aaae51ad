type Box = [x: number, y: number, w: number, h: number];
type Ring = readonly (readonly number[])[];

/** Width by height of a label, as it is at most. */
const LABEL_RATIO = 3;
/** How much wider a box must be to lie farther from the middle of its area. */
const WORTHWHILE = 1.05;
/** With this part of the width that there could be at most, a box is good enough. */
const AMPLE = 0.6;
/** How often the range is halved in which a side of a box is sought. */
const HALVINGS = 6;

/** On a grid over a box, in parts of its sides from the middle, the nearest first. */
const STEPS = Array.from({ length: 23 }, (_, i) => (i - 11) / 24);
const PLACES = STEPS.flatMap((x) => STEPS.map((y) => ({ x, y }))).sort(
  (place, other) => Math.hypot(place.x, place.y) - Math.hypot(other.x, other.y),
);

/** The box around some points. */
export function getBox(points: Ring): Box {
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const [x, y] of points) {
    left = Math.min(left, x);
    right = Math.max(right, x);
    top = Math.min(top, y);
    bottom = Math.max(bottom, y);
  }
  return [left, top, right - left, bottom - top];
}

/** Whether a polygon holds a box: its middle lies inside, and no border goes through it. */
function holdsBox(
  rings: readonly Ring[],
  middleX: number,
  middleY: number,
  width: number,
  height: number,
): boolean {
  const [halfWidth, halfHeight] = [width / 2, height / 2];
  let isInside = false;
  for (const ring of rings) {
    for (let i = 1; i < ring.length; i++) {
      const [start, end] = [ring[i - 1], ring[i]];
      // From the middle of the box.
      const [x1, y1, x2, y2] = [start[0] - middleX, start[1] - middleY, end[0] - middleX, end[1] - middleY];
      const [dx, dy] = [x2 - x1, y2 - y1];
      if (y1 > 0 !== y2 > 0 && x1 - (y1 * dx) / dy > 0) isInside = !isInside;
      const isBeside =
        Math.min(x1, x2) >= halfWidth ||
        Math.max(x1, x2) <= -halfWidth ||
        Math.min(y1, y2) >= halfHeight ||
        Math.max(y1, y2) <= -halfHeight;
      // A line that isn't beside the box goes through it unless all corners lie on one side of the line.
      const reach = Math.abs(dx) * halfHeight + Math.abs(dy) * halfWidth;
      if (!isBeside && Math.abs(x1 * dy - y1 * dx) < reach) return false;
    }
  }
  return isInside;
}

/** The largest length that something holds, from one that it does. */
function findLongest(start: number, end: number, holds: (length: number) => boolean): number {
  let [length, limit] = [start, end];
  for (let i = 0; i < HALVINGS; i++) {
    const middle = (length + limit) / 2;
    if (holds(middle)) length = middle;
    else limit = middle;
  }
  return length;
}

/**
 * Where the label of a polygon has room, as near to its middle as can be.
 * @param rings the outline, and then its holes, all closed
 */
export function findLabelBox(rings: readonly Ring[]): Box {
  const [left, top, w, h] = getBox(rings[0]);
  const widest = Math.min(w, h * LABEL_RATIO);
  let [bestX, bestY, bestWidth] = [left + w / 2, top + h / 2, 0];
  for (const place of PLACES) {
    const [x, y] = [left + (0.5 + place.x) * w, top + (0.5 + place.y) * h];
    const holdsLabel = (width: number) => holdsBox(rings, x, y, width, width / LABEL_RATIO);
    const start = Math.max(bestWidth * WORTHWHILE, widest / 20);
    if (!holdsLabel(start)) continue;
    [bestX, bestY, bestWidth] = [x, y, findLongest(start, widest, holdsLabel)];
    if (bestWidth >= widest * AMPLE) break;
  }
  // Short names are higher for their width.
  const height = findLongest(bestWidth / LABEL_RATIO, h, (length) =>
    holdsBox(rings, bestX, bestY, bestWidth, length),
  );
  return [bestX - bestWidth / 2, bestY - height / 2, bestWidth, height];
}
