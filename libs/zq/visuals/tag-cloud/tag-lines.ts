import type { Dimension } from 'zqs/zqlumo-toolkit';
import type { PlacedTag, TagShape } from './tag-placement';

/** Pixels behind each tag of a line. */
const GAP = 2;

/** Finds out which tags begin a line, when each goes into the one before as long as there is room. */
export function calculateLineBreaks(sizes: readonly Pick<Dimension, 'w'>[], width: number): number[] {
  const starts = [0];
  let lineWidth = sizes[0].w + GAP;
  for (const [i, { w }] of sizes.entries()) {
    if (i === 0) continue;
    if (lineWidth + w > width) {
      starts.push(i);
      lineWidth = 0;
    }
    lineWidth += w + GAP;
  }
  return starts;
}

interface Line {
  tags: TagShape[];
  width: number;
  height: number;
}

/** The tags in lines, at a font size of the smallest one. */
function breakLines(tags: readonly TagShape[], fontSize: number, width: number): Line[] {
  const sizes = tags.map(({ w, factor }) => ({ w: w * factor * fontSize }));
  const starts = calculateLineBreaks(sizes, width);
  return starts.map((start, i) => {
    const end = starts[i + 1] ?? tags.length;
    const line = tags.slice(start, end);
    return {
      tags: line,
      width: sizes.slice(start, end).reduce((sum, { w }) => sum + w + GAP, -GAP),
      height: Math.max(...line.map(({ h, factor }) => h * factor)) * fontSize,
    };
  });
}

function fits(lines: readonly Line[], { w, h }: Dimension): boolean {
  return lines.every(({ width }) => width <= w) && lines.reduce((sum, { height }) => sum + height, 0) <= h;
}

/** Places a line about the middle. All of its tags stand on one baseline. */
function placeLine(
  { tags, width, height }: Line,
  top: number,
  middle: number,
  fontSize: number,
): PlacedTag[] {
  let left = middle - width / 2;
  const [{ h, ascent }] = tags;
  const y = top + (height * ascent) / h;
  return tags.map((shape) => {
    const size = shape.factor * fontSize;
    const x = left + (shape.w * size) / 2;
    left += shape.w * size + GAP;
    return { shape, x, y, fontSize: size };
  });
}

/** Writes the tags in lines, in their order and as large as the space allows. Nothing where it is too small. */
export function arrangeInLines(
  tags: readonly TagShape[],
  space: Dimension,
  [smallest, largest]: readonly [number, number],
): PlacedTag[] | null {
  const breakAt = (fontSize: number) => breakLines(tags, fontSize, space.w);
  if (!fits(breakAt(smallest), space)) return null;
  let [fitting, tooLarge] = [smallest, largest];
  while (tooLarge - fitting > 0.25) {
    const middle = (fitting + tooLarge) / 2;
    if (fits(breakAt(middle), space)) fitting = middle;
    else tooLarge = middle;
  }
  const lines = breakAt(fitting);
  const free = space.h - lines.reduce((sum, { height }) => sum + height, 0);
  // A part of the free height goes between the lines, as far as that looks like one text.
  const gap = Math.min(free / (lines.length + 1), fitting);
  let top = (free - gap * (lines.length - 1)) / 2;
  return lines.flatMap((line) => {
    const placed = placeLine(line, top, space.w / 2, fitting);
    top += line.height + gap;
    return placed;
  });
}
