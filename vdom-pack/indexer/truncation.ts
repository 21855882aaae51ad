/** How many entries an index shows in the room that it has. */

/** Rounding may make the room seem a little too small for all. */
const TOLERANCE = 0.01;

/**
 * Of how many sections only the first shows.
 * @param room how many entries fit, of which the last section and that for all others take two
 * @param last the index of the last section
 */
export function findSectionCount(room: number, last: number): number {
  // Each run takes two entries: its first section, and one for those that are hidden.
  const count = Math.round(last / ((room - 2) / 2)) + 1;
  if (!Number.isFinite(count)) return count;
  const runs = Math.floor(last / count) + (last % count > 1 ? 1 : 0);
  const getRest = (size: number) => last - (runs - 1) * size;
  let size = count;
  while (size > getRest(size)) size--;
  return size === count ? size : size + 1;
}

/**
 * Fits an index into its room, both heights in pixels. A change makes the first section the current one, since the one
 * that was may be hidden.
 */
export function updateSectionsPerTruncation<K>(
  containerHeight: number,
  entryHeight: number,
  sectionCount: number,
  firstKey: K,
  sectionsPerTruncation: number,
  setSectionsPerTruncation: (count: number) => void,
  setCurrentKey: (key: K) => void,
): void {
  if (!containerHeight || !entryHeight) return;
  const room = containerHeight / entryHeight;
  const last = sectionCount - 1;
  const change = (count: number) => {
    if (count === sectionsPerTruncation) return;
    setSectionsPerTruncation(count);
    setCurrentKey(firstKey);
  };
  if (room < 2) {
    change(last);
  } else if (sectionCount - room < TOLERANCE) {
    change(1);
  } else {
    const count = findSectionCount(room, last);
    if (count < sectionCount) change(count);
  }
}
