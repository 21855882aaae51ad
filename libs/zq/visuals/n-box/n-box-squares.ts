import { type FoundPlace, findFreePlace, type Point, type Rectangle } from 'zqs/zqlumo-toolkit';

/** The room for some groups, and how many nodes each of them has. */
export interface GroupArea {
  bounds: Rectangle;
  sizes: readonly number[];
  /** Where each group would like to be. Without it, they follow each other like words. */
  centres?: readonly Point[];
}

/** What a group is drawn as, by its middle. */
export interface PlacedSquare {
  x: number;
  y: number;
  side: number;
}

/** Pixels between the squares. */
const GAP = 6;
const LARGEST_SIDE = 96;
/** How many times as large as the smallest square the largest one may be, since the smallest must be seen and hit. */
const LARGEST_RATIO = 2.5;
/** By how much squares that have no room are made smaller before the next trial. */
const SHRINKING = 0.95;
/** Places to try lie this part of a square apart. */
const STEP = 0.25;

/** Puts squares side by side in as many lines as they need. Nothing where there is no room. */
function placeInLines({ x, y, w, h }: Rectangle, sides: readonly number[]): PlacedSquare[] | null {
  const lines: number[][] = [];
  let width = Number.POSITIVE_INFINITY;
  for (const side of sides) {
    if (side > w) return null;
    if (width + GAP + side > w) {
      lines.push([]);
      width = -GAP;
    }
    lines[lines.length - 1].push(side);
    width += GAP + side;
  }
  const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);
  const heights = lines.map((line) => Math.max(...line));
  const height = sum(heights) + GAP * (lines.length - 1);
  if (height > h) return null;
  let top = y + (h - height) / 2;
  return lines.flatMap((line, i) => {
    let left = x + (w - sum(line) - GAP * (line.length - 1)) / 2;
    const middle = top + heights[i] / 2;
    top += heights[i] + GAP;
    return line.map((side) => {
      const square = { x: left + side / 2, y: middle, side };
      left += side + GAP;
      return square;
    });
  });
}

/** Puts squares as close to their centres as others leave them, the largest ones first. */
function placeAround(
  bounds: Rectangle,
  sides: readonly number[],
  centres: readonly Point[],
): PlacedSquare[] | null {
  const [placed, squares]: [FoundPlace[], PlacedSquare[]] = [[], []];
  /** Where the search may go on for squares that want the same place. */
  const angles = new Map<string, number>();
  for (const i of sides.map((_, i) => i).sort((a, b) => sides[b] - sides[a])) {
    const [side, extent, { x, y }] = [sides[i], sides[i] + GAP, centres[i]];
    const key = `${x},${y},${side}`;
    const search = { step: extent * STEP, x, y, angle: angles.get(key), bounds };
    const place = findFreePlace(extent, extent, placed, search);
    if (!place) return null;
    angles.set(key, place.angle);
    placed.push(place);
    squares[i] = { ...place.getCenter(), side };
  }
  return squares;
}

/** The sides of squares whose areas follow the numbers of nodes. */
function getSides(sizes: readonly number[], largestSize: number, largestSide: number): number[] {
  const smallestSide = largestSide / LARGEST_RATIO;
  return sizes.map((size) => Math.max(largestSide * Math.sqrt(size / largestSize), smallestSide));
}

/** The squares of each area, as large as all have room, and in the same scale everywhere. */
export function layoutGroups(areas: readonly GroupArea[]): PlacedSquare[][] {
  const largestSize = Math.max(...areas.flatMap(({ sizes }) => sizes));
  for (let side = LARGEST_SIDE; side >= 1; side *= SHRINKING) {
    const placed: PlacedSquare[][] = [];
    for (const { bounds, sizes, centres } of areas) {
      const sides = getSides(sizes, largestSize, side);
      const squares = centres ? placeAround(bounds, sides, centres) : placeInLines(bounds, sides);
      if (!squares) break;
      placed.push(squares);
    }
    if (placed.length === areas.length) return placed;
  }
  return areas.map(() => []);
}
