import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import { isMarkerDisplayed } from '../model/styles';
import type { LumoChartCoord } from '../shapes/coord';

const FILTERED_GROUPS = 'filteredGroups';

/** How close two points of a line may be for both to have a marker, in pixels. */
const MARKER_DISTANCE = 4;

/**
 * Leaves out the points of a dense line that can't be seen. Of those on one column of pixels the first, the last, the
 * highest and the lowest cover all others. Markers need more room, so of those close to each other only the highest and
 * the lowest get any.
 * @param otherCoords the other ends of ranges, which come and go with their items
 */
export function _filterPointsForSeries(
  chart: Chart,
  coords: readonly LumoChartCoord[],
  seriesIndex: number,
  otherCoords = coords,
): void {
  if (Types.isPolar(chart)) return;
  const edges = [coords, otherCoords] as const;
  forEachColumn(edges, 1, 4, (start, end, low, high) => {
    for (let i = start + 1; i < end - 1; i++)
      coords[i].filtered = otherCoords[i].filtered = i !== low && i !== high;
  });
  // While the user moves the chart, nobody asks for items that show no markers.
  if (chart.getOptions()._duringZoomAndScroll && !isMarkerDisplayed(chart, seriesIndex)) return;
  forEachColumn(edges, MARKER_DISTANCE, 2, (start, end, low, high) => {
    for (let i = start; i < end; i++) {
      if (i !== low && i !== high) noteFilteredItem(chart, seriesIndex, coords[i].groupIndex);
    }
  });
}

/**
 * Goes through the neighbours that share a column, with the indexes of the first, the one behind the last, the highest
 * and the lowest.
 * @param width of a column, in pixels
 * @param allowedCount with which a column is left alone
 */
function forEachColumn(
  [coords, otherCoords]: readonly [readonly LumoChartCoord[], readonly LumoChartCoord[]],
  width: number,
  allowedCount: number,
  visit: (start: number, end: number, low: number, high: number) => void,
): void {
  // A missing value is in no column, not even in one with others.
  const getColumn = ({ x }: LumoChartCoord) => (x === null ? Number.NaN : Math.floor(x / width));
  const getTop = (i: number) => Math.min(coords[i].y1 as number, otherCoords[i].y1 as number);
  const getBottom = (i: number) => Math.max(coords[i].y1 as number, otherCoords[i].y1 as number);
  for (let start = 0, end = 1; start < coords.length; start = end++) {
    const column = getColumn(coords[start]);
    while (end < coords.length && getColumn(coords[end]) === column) end++;
    if (end - start <= allowedCount) continue;
    let [low, high] = [start, start];
    for (let i = start + 1; i < end; i++) {
      if (getTop(i) < getTop(low)) low = i;
      if (getBottom(i) > getBottom(high)) high = i;
    }
    visit(start, end, low, high);
  }
}

/** Keeps which items others cover, so that they can still be selected together with those. */
export function noteFilteredItem(chart: Chart, seriesIndex: number, groupIndex: number): void {
  const cache = chart.getCache();
  let groups = cache.getFromCachedMap(FILTERED_GROUPS, seriesIndex) as Set<number> | undefined;
  if (!groups) {
    groups = new Set();
    cache.putToCache('dataFiltered', true);
    cache.putToCachedMap(FILTERED_GROUPS, seriesIndex, groups);
  }
  groups.add(groupIndex);
}

/** Whether the drawing has left an item out, since others cover it. */
export function isFiltered(chart: Chart, seriesIndex: number, groupIndex: number): boolean {
  const groups = chart.getCache().getFromCachedMap(FILTERED_GROUPS, seriesIndex);
  return (groups as ReadonlySet<number> | undefined)?.has(groupIndex) ?? false;
}
