/** Pixels between markers that lie over each other. */
const GAP = 1;

/** Where round markers of one size have their middles, from the line that they stand on. */
export interface StackedMarkers {
  heights: number[];
  /** How high the stacks reach. */
  extent: number;
}

/**
 * Lets markers that would overlap lie on each other.
 * @param places along time, in their order
 * @param limit nobody needs to know more of stacks that are higher
 */
export function stackMarkers(places: readonly number[], size: number, limit: number): StackedMarkers {
  const half = size / 2;
  const heights: number[] = [];
  let extent = 0;
  for (const [i, place] of places.entries()) {
    let height = half;
    for (let j = firstNeighbour(places, i, size + GAP); j < i; j++) {
      const reach = size + GAP;
      const distance = Math.sqrt(Math.max(reach ** 2 - (place - places[j]) ** 2, 0));
      if (distance > Math.abs(height - heights[j])) height = heights[j] + distance;
    }
    heights.push(height);
    extent = Math.max(extent, height + half);
    if (extent > limit && size > 1) break;
  }
  return { heights, extent };
}

function firstNeighbour(places: readonly number[], index: number, reach: number): number {
  let first = index;
  while (first > 0 && places[index] - places[first - 1] < reach) first -= 1;
  return first;
}

/** The largest size at which the stacks fit. At 1 pixel they are drawn as they are. */
export function findMarkerSize(places: readonly number[], largest: number, height: number): number {
  let size = largest;
  while (size > 1 && stackMarkers(places, size, height).extent > height) size -= 1;
  return size;
}
