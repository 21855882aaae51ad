/** The place of the first item that passes, as all those behind it do; their number when none does. */
export function findFirst<T>(items: readonly T[], passes: (item: T) => boolean, end = items.length): number {
  let [low, high] = [0, end];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (passes(items[middle])) high = middle;
    else low = middle + 1;
  }
  return low;
}
