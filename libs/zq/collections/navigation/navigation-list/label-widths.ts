/** Fractions of a pixel don't count as too much. */
const ALLOWANCE = 0.1;

const sum = (widths: number[]) => widths.reduce((total, width) => total + width, 0);

/**
 * The widths to which labels are cut. Those within the fair share keep theirs, and leave what they don't need to the
 * longer ones, in proportion to their lengths. All widths here are in pixels.
 */
export function shareWidths(labels: number[], fairWidth: number): number[] {
  const surplus = sum(labels.filter((width) => width < fairWidth).map((width) => fairWidth - width));
  const long = sum(labels.filter((width) => width >= fairWidth));
  return labels.map((width) => (width <= fairWidth ? width : fairWidth + (surplus * width) / long));
}

export function isTooWide(items: number[], room: number): boolean {
  return sum(items) - room > ALLOWANCE;
}

/** How many items have room in a row that ends with something else. One always stays. */
export function countFitting(items: number[], room: number): number {
  let count = items.length;
  while (count > 1 && isTooWide(items.slice(0, count), room)) count--;
  return count;
}
