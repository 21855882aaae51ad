/** The share of the room that the headers beside the rows may take while users look at the cells. */
const MOST = 0.4;

/** How many pixels of the headers on either side stay in sight. */
export interface LastingHeaders {
  row: number;
  rowEnd: number;
}

/**
 * On narrow screens, headers on both sides would leave no room for the cells. Of those before the cells the innermost
 * levels stay, as far as they fit, or else a part of the last one; those behind the cells stay whole or not at all.
 */
export function getLastingHeaders(
  levels: Record<keyof LastingHeaders, number[]>,
  room: number,
): LastingHeaders {
  const most = Math.floor(room * MOST);
  let row = 0;
  for (const size of levels.row.toReversed()) {
    if (row + size > most) {
      row ||= most;
      break;
    }
    row += size;
  }
  const end = levels.rowEnd.reduce((total, size) => total + size, 0);
  return { row, rowEnd: row + end > most ? 0 : end };
}
