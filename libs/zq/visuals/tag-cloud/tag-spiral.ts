import { type Dimension, Rectangle } from 'zqs/zqlumo-toolkit';
import type { PlacedTag, TagShape } from './tag-placement';

/** How far the places lie apart that are tried, in font sizes of the smallest tag. */
const STEP = 0.5;

/** By how much a tag may be lower than one that has found no room somewhere, and not be tried there again. */
const SIMILAR_HEIGHT = 1.25;

/** A box that has found its place, by how far the search went round. */
interface SpiralBox extends Rectangle {
  angle: number;
}

/** Where to begin the search: what was too narrow for others is so for tags that aren't smaller. */
function getStartAngle(w: number, h: number, placed: readonly SpiralBox[]): number {
  let start = 0;
  for (const other of placed) {
    if (other.w <= w && other.h <= h * SIMILAR_HEIGHT && other.angle > start) start = other.angle;
  }
  return start;
}

/** The first free place for a tag on a spiral that goes outwards from the middle. */
function findPlace(w: number, h: number, placed: readonly SpiralBox[], stretch: number): SpiralBox {
  let angle = getStartAngle(w, h, placed);
  // The next place to try mostly lies on the tag that the last one lay on.
  let obstacle: Rectangle | undefined;
  for (;;) {
    const radius = (STEP * angle) / (2 * Math.PI);
    const x = radius * Math.cos(angle) * stretch - w / 2;
    const y = radius * Math.sin(angle) - h / 2;
    const isHit = (other: Rectangle) =>
      x < other.x + other.w && other.x < x + w && y < other.y + other.h && other.y < y + h;
    if (!obstacle || !isHit(obstacle)) {
      obstacle = placed.find(isHit);
      if (!obstacle) return Object.assign(new Rectangle(x, y, w, h), { angle });
    }
    angle += STEP / Math.max(radius, STEP);
  }
}

/** Puts the largest tag into the middle and the others around it. Nothing where the space is too small. */
export function arrangeInSpiral(
  tags: readonly TagShape[],
  space: Dimension,
  [smallest, largest]: readonly [number, number],
): PlacedTag[] | null {
  const sorted = tags.toSorted((a, b) => b.factor - a.factor);
  const boxes: SpiralBox[] = [];
  for (const { w, h, factor } of sorted) {
    boxes.push(findPlace(w * factor, h * factor, boxes, space.w / space.h));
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
