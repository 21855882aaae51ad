import { clamp } from 'zqs/zqcore-base';

/** What a column needs. All sizes are pixels. */
export interface ColumnNeed {
  /** The width at which its texts stand in one line each. */
  content: number;
  /** The width of its longest word. */
  word: number;
  /** The width that the page or the user has said. */
  fixed?: number;
  min: number;
  max: number;
}

export const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + number, 0);

/** Where limits contradict each other, the column is at least wide enough. */
const limit = (width: number, { min, max }: ColumnNeed) => clamp(width, min, max);

/** Whole pixels keep lines sharp. Rounding the edges, not the widths, keeps the sum. */
function roundWidths(widths: readonly number[]): number[] {
  let edge = 0;
  return widths.map((width) => {
    const start = Math.round(edge);
    edge += width;
    return Math.round(edge) - start;
  });
}

/** More steps would move no column by a whole pixel. */
const STEPS = 16;

/** Lets texts take several lines where that spares people the scrolling: those of the widest columns first. */
function shrink(widths: readonly number[], needs: readonly ColumnNeed[], room: number): readonly number[] {
  const least = needs.map((need, i) =>
    need.fixed === undefined ? Math.min(limit(need.word, need), widths[i]) : widths[i],
  );
  if (sum(widths) <= room || sum(least) > room) return widths;
  const cutAt = (level: number) => widths.map((width, i) => clamp(width, least[i], level));
  let [low, high] = [0, Math.max(...widths)];
  for (let step = 0; step < STEPS; step++) {
    const middle = (low + high) / 2;
    if (sum(cutAt(middle)) > room) high = middle;
    else low = middle;
  }
  return cutAt(low);
}

/** Gives out what is left of the room, in proportion to the content of the columns whose width is open. */
function grow(widths: readonly number[], needs: readonly ColumnNeed[], room: number): number[] {
  const grown = [...widths];
  let growing = needs
    .map((_, i) => i)
    .filter((i) => needs[i].fixed === undefined && widths[i] < needs[i].max);
  for (let left = room - sum(grown); left > 0 && growing.length > 0; left = room - sum(grown)) {
    const unit = left / sum(growing.map((i) => needs[i].content || 1));
    for (const i of growing) grown[i] = limit(grown[i] + unit * (needs[i].content || 1), needs[i]);
    const unlimited = growing.filter((i) => grown[i] < needs[i].max);
    // Without a column at its limit, all the room has been given out.
    if (unlimited.length === growing.length) break;
    growing = unlimited;
  }
  return grown;
}

/** Gives each column what it needs, and all of them the whole room. Where that is too little, the table scrolls. */
export function shareWidth(needs: readonly ColumnNeed[], room: number): number[] {
  const widths = needs.map((need) => limit(need.fixed ?? need.content, need));
  return roundWidths(grow(shrink(widths, needs, room), needs, room));
}

/** Letters don't keep to whole pixels on paper, and may need a little more room. */
const ON_PAPER = 1.05;

const toPart = (part: number, whole: number) => `${(100 * part) / (whole || 1)}%`;

/**
 * Nobody can measure for a sheet of paper, so these tracks of CSS fill any width, as far as the columns may grow. Words
 * break only where there is no room for all of them.
 * @returns also the pixels in which no word breaks
 */
export function getPaperTracks(
  needs: readonly ColumnNeed[],
  longestWords: readonly number[],
): { tracks: string[]; width: number } {
  const widths = needs.map((need) => ON_PAPER * limit(need.fixed ?? need.content, need));
  const words = widths.map((width, i) => Math.min(ON_PAPER * longestWords[i], width));
  const [width, total] = [sum(words), sum(widths)];
  const tracks = needs.map((need, i) => {
    const most = ON_PAPER * limit(need.fixed ?? Number.POSITIVE_INFINITY, need);
    const grown = Number.isFinite(most) ? `min(${most}px, ${toPart(widths[i], total)})` : `${widths[i]}fr`;
    return `minmax(min(${words[i]}px, ${toPart(words[i], width)}), ${grown})`;
  });
  return { tracks, width };
}
