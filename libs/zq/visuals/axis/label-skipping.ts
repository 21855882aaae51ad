import { Rectangle } from 'zqs/zqlumo-toolkit';

/** The box of a label, or null for one that there is nothing to see of. */
export type LabelDims = Rectangle | null;

/** Whether the second label runs into the first. Labels side by side that touch do so too. */
export function isOverlapping(first: LabelDims, second: LabelDims): boolean {
  if (!first || !second) return false;
  const isAcross = second.x <= first.x + first.w && first.x <= second.x + second.w;
  const isBelowTop = second.y >= first.y && second.y < first.y + first.h;
  const isReachingTop = second.y <= first.y && second.y + second.h >= first.y;
  return isAcross && (isBelowTop || isReachingTop);
}

/** Whether labels would overlap of which so many are left out after each one. */
export function isAnyOverlapping(
  dims: readonly LabelDims[],
  skipCount: number,
  gapWidth: number,
  gapHeight: number,
): boolean {
  let last: LabelDims = null;
  for (let i = 0; i < dims.length; i += skipCount + 1) {
    const current = dims[i];
    if (!current) continue;
    if (last && isOverlapping(addGap(last, gapWidth, gapHeight), current)) return true;
    last = current;
  }
  return false;
}

function addGap({ x, y, w, h }: Rectangle, gapWidth: number, gapHeight: number): Rectangle {
  return new Rectangle(x - gapWidth, y - gapHeight, w + 2 * gapWidth, h + 2 * gapHeight);
}

/** Keeps as many labels as have room, at equal distances from the first one. */
export function skipLabels<L>(labels: L[], hasOverlaps: (skipCount: number) => boolean): L[] {
  let skipCount = 0;
  while (hasOverlaps(skipCount)) skipCount += 1;
  return skipCount === 0 ? labels : labels.filter((_, i) => i % (skipCount + 1) === 0);
}

/** Keeps as many labels as have room around a circle, where the last one comes back to the first. */
export function skipTangentialLabels<L>(labels: L[], dims: readonly LabelDims[]): L[] {
  if (labels.length < 2) return labels;
  const kept: number[] = [];
  for (let i = 0; i < labels.length; i++) {
    const last = kept.at(-1);
    if (dims[i] && (last === undefined || !isOverlapping(dims[last], dims[i]))) kept.push(i);
  }
  if (kept.length > 1 && isOverlapping(dims[kept.at(-1)!], dims[kept[0]])) kept.pop();
  return kept.map((i) => labels[i]);
}
