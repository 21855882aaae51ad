/**
 * The place of the first item that passes, as all those behind it do; their number when none does.
 * @param end the items from there on don't count
 */
export function findFirst<T>(
  items: ArrayLike<T>,
  passes: (item: T, index: number) => boolean,
  end = items.length,
): number {
  let [low, high] = [0, end];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (passes(items[middle], middle)) high = middle;
    else low = middle + 1;
  }
  return low;
}
