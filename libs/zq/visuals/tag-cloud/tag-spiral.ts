import { type Dimension, type FoundPlace, findFreePlace, type Rectangle } from 'zqs/zqlumo-toolkit';
import type { PlacedTag, TagShape } from './tag-placement';

/** How far the places lie apart that are tried, in font sizes of the smallest tag. */
const STEP = 0.5;

/** By how much a tag may be lower than one that has found no room somewhere, and not be tried there again. */
const SIMILAR_HEIGHT = 1.25;

/** Where to begin the search: what was too narrow for others is so for tags that aren't smaller. */
function getStartAngle(w: number, h: number, placed: readonly FoundPlace[]): number {
  let start = 0;
  for (const other of placed) {
    if (other.w <= w && other.h <= h * SIMILAR_HEIGHT && other.angle > start) start = other.angle;
  }
  return start;
}

/** Puts the largest tag into the middle and the others around it. Nothing where the space is too small. */
export function arrangeInSpiral(
  tags: readonly TagShape[],
  space: Dimension,
  [smallest, largest]: readonly [number, number],
): PlacedTag[] | null {
  const sorted = tags.toSorted((a, b) => b.factor - a.factor);
  const boxes: FoundPlace[] = [];
  for (const { factor, ...size } of sorted) {
    const [w, h] = [size.w * factor, size.h * factor];
    const search = { step: STEP, stretch: space.w / space.h, angle: getStartAngle(w, h, boxes) };
    boxes.push(findFreePlace(w, h, boxes, search)!);
  }
  const bounds = boxes.reduce<Rectangle>((union, box) => union.getUnion(box), boxes[0]);
  // All scales with the font, so one arrangement does for every size.
  const fontSize = Math.min(space.w / bounds.w, space.h / bounds.h, largest);
  if (fontSize < smallest) return null;
  const left = (space.w - bounds.w * fontSize) / 2;
  const top = (space.h - bounds.h * fontSize) / 2;
  return sorted.map((shape, i) => ({
    shape,
    x: left + (boxes[i].x + boxes[i].w / 2 - bounds.x) * fontSize,
    y: top + (boxes[i].y + shape.ascent * shape.factor - bounds.y) * fontSize,
    fontSize: shape.factor * fontSize,
  }));
}
