/** What a bubble takes, in pixels: along time, and across it. */
export interface BubbleBox {
  start: number;
  length: number;
  size: number;
}

export interface StackedBubbles {
  /** How far the near side of each bubble is from the axis. */
  distances: number[];
  /** Where the last row ends. */
  extent: number;
}

/**
 * Puts each bubble into the nearest row that has room for it.
 * @param boxes in the order of their starts
 * @param first the distance of the first row
 * @param gap what bubbles keep free between them
 */
export function stackBubbles(boxes: readonly BubbleBox[], first: number, gap: number): StackedBubbles {
  const rows: { end: number; size: number }[] = [];
  const places = boxes.map(({ start, length, size }) => {
    const free = rows.findIndex(({ end }) => end + gap <= start);
    const index = free < 0 ? rows.length : free;
    const end = start + length;
    rows[index] = { end, size: Math.max(rows[index]?.size ?? 0, size) };
    return index;
  });
  let extent = first;
  const starts = rows.map(({ size }) => {
    const start = extent;
    extent += size + gap;
    return start;
  });
  return { distances: places.map((index) => starts[index]), extent };
}
