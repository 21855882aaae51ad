import type { Dimension } from 'zqs/zqlumo-toolkit';
import { arrangeInLines, calculateLineBreaks } from './tag-lines';
import type { TagItem } from './tag-options';
import { arrangeInSpiral } from './tag-spiral';

/** A tag as it is at a font size of one pixel. */
export interface TagShape {
  item: TagItem;
  w: number;
  h: number;
  /** From the top of its box to the baseline. */
  ascent: number;
  /** How much larger it is written than the smallest tag. */
  factor: number;
  /** Whether the label has no room even at the smallest size, and must be cut to this width. */
  isTooLong?: boolean;
}

/** The middle of a tag's baseline, and its font size in pixels. */
export interface PlacedTag {
  shape: TagShape;
  x: number;
  y: number;
  fontSize: number;
}

/** Font sizes that the smallest tag may have, in pixels. Less could not be read. */
const FONT_SIZES = [10, 20] as const;
/** How much larger the largest tag is than the smallest: as much as there is room for. */
const CONTRASTS = [3, 2, 1.4];

/** The tags with the size that their values have at a contrast. Those without a value are as small as the smallest. */
function applyContrast(shapes: readonly TagShape[], contrast: number): TagShape[] {
  const values = shapes.map(({ item: { value } }) => (Number.isFinite(value) ? Number(value) : null));
  const known = values.filter((value) => value !== null);
  const lowest = Math.min(...known);
  const range = Math.max(...known) - lowest;
  return shapes.map((shape, i) => {
    const share = range > 0 ? ((values[i] ?? lowest) - lowest) / range : 0;
    return { ...shape, factor: 1 + share * (contrast - 1) };
  });
}

/** How many of the largest tags a space could hold if they filled it without gaps. */
function countAtMost(tags: readonly TagShape[], { w: width, h: height }: Dimension): number {
  let free = width * height;
  const areas = tags.map(({ w, h, factor }) => w * h * (factor * FONT_SIZES[0]) ** 2).sort((a, b) => b - a);
  const firstWithoutRoom = areas.findIndex((area) => {
    free -= area;
    return free < 0;
  });
  return firstWithoutRoom < 0 ? tags.length : firstWithoutRoom;
}

function keepLargest(tags: readonly TagShape[], count: number): TagShape[] {
  const kept = new Set(tags.toSorted((a, b) => b.factor - a.factor).slice(0, count));
  return tags.filter((tag) => kept.has(tag));
}

/**
 * Places tags in a space. Where it is too small for all of them, those of the lowest values are left out.
 * @param shapes whatever factors they have
 * @returns the tags in the order in which people read them
 */
function placeTags(shapes: readonly TagShape[], space: Dimension, layout: string): PlacedTag[] {
  if (shapes.length === 0) return [];
  const arrange = layout === 'cloud' ? arrangeInSpiral : arrangeInLines;
  const lowestContrast = CONTRASTS[CONTRASTS.length - 1];
  const longest = space.w / (FONT_SIZES[0] * lowestContrast);
  let tags = shapes.map((shape) => (shape.w > longest ? { ...shape, w: longest, isTooLong: true } : shape));
  for (const contrast of CONTRASTS) {
    tags = applyContrast(tags, contrast);
    const placed = countAtMost(tags, space) === tags.length && arrange(tags, space, FONT_SIZES);
    if (placed) return placed;
  }
  for (let count = countAtMost(tags, space); count > 0; count = Math.floor(count * 0.9)) {
    const placed = arrange(applyContrast(keepLargest(tags, count), lowestContrast), space, FONT_SIZES);
    if (placed) return placed;
  }
  return [];
}

/** Decides where tags stand and how large they are. */
export const LumoTagCloudLayoutUtils = { _calculateLineBreaks: calculateLineBreaks, placeTags };
