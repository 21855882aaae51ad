import { Rectangle } from 'zqs/zqlumo-toolkit';

/** Divides a space among siblings by their sizes. Gives a rectangle for each, in the same order. */
export type Division = (sizes: readonly number[], space: Rectangle) => Rectangle[];

function add(sizes: readonly number[]): number {
  return sizes.reduce((sum, size) => sum + size, 0);
}

/**
 * How far the rectangles of a row are from squares, by the one that is farthest: its longer side by the shorter one.
 * @param area of the whole row
 * @param length of the side that the row lies along
 */
function getWorst(area: number, largest: number, smallest: number, length: number): number {
  const [square, areaSquare] = [length ** 2, area ** 2];
  return Math.max((square * largest) / areaSquare, areaSquare / (square * smallest));
}

/** Puts areas one beside the other along the shorter side of a space. Gives what is left of that. */
function placeRow(
  row: readonly number[],
  areas: readonly number[],
  { x, y, w, h }: Rectangle,
  places: Rectangle[],
): Rectangle {
  const area = add(row.map((index) => areas[index]));
  const isAlongTop = w <= h;
  const thickness = area / (isAlongTop ? w : h);
  let start = isAlongTop ? x : y;
  for (const index of row) {
    const length = areas[index] / thickness;
    places[index] = isAlongTop
      ? new Rectangle(start, y, length, thickness)
      : new Rectangle(x, start, thickness, length);
    start += length;
  }
  return isAlongTop
    ? new Rectangle(x, y + thickness, w, h - thickness)
    : new Rectangle(x + thickness, y, w - thickness, h);
}

/**
 * Makes rectangles that are as close to squares as can be, the largest first. One joins the row that is being filled as
 * long as the row gets no worse by it.
 */
export const squarify: Division = (sizes, space) => {
  const places = sizes.map(() => new Rectangle(space.x, space.y, 0, 0));
  const total = add(sizes);
  if (total <= 0 || space.w <= 0 || space.h <= 0) return places;
  const areas = sizes.map((size) => (size / total) * space.w * space.h);
  const indices = [...sizes.keys()].filter((index) => areas[index] > 0);
  // Of equal ones, the last comes first.
  indices.sort((a, b) => areas[b] - areas[a] || b - a);
  let free = space;
  let row: number[] = [];
  let rowArea = 0;
  let worst = Number.POSITIVE_INFINITY;
  for (const index of indices) {
    const area = areas[index];
    const length = Math.min(free.w, free.h);
    const next = getWorst(rowArea + area, row.length > 0 ? areas[row[0]] : area, area, length);
    if (next > worst) {
      free = placeRow(row, areas, free, places);
      row = [index];
      rowArea = area;
      worst = getWorst(area, area, area, Math.min(free.w, free.h));
    } else {
      row.push(index);
      rowArea += area;
      worst = next;
    }
  }
  placeRow(row, areas, free, places);
  return places;
};

/** Puts the siblings side by side in their order. */
const sliceHorizontally: Division = (sizes, { x, y, w, h }) => {
  const total = add(sizes);
  let start = x;
  return sizes.map((size) => {
    const width = total > 0 ? (size / total) * w : 0;
    start += width;
    return new Rectangle(start - width, y, width, h);
  });
};

function turn({ x, y, w, h }: Rectangle): Rectangle {
  return new Rectangle(y, x, h, w);
}

/** Puts them one below the other. */
const sliceVertically: Division = (sizes, space) => sliceHorizontally(sizes, turn(space)).map(turn);

/**
 * How siblings on a level share their space.
 * @param layout the option of that name
 * @param depth of their parent. Slices change their direction from level to level.
 */
export function getDivision(layout: string, depth: number): Division {
  const isEven = depth % 2 === 0;
  if (layout === 'sliceAndDiceHorizontal') return isEven ? sliceHorizontally : sliceVertically;
  if (layout === 'sliceAndDiceVertical') return isEven ? sliceVertically : sliceHorizontally;
  return squarify;
}
