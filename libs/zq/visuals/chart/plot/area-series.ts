/*
 * Turns the values of area series into filled shapes between an upper and a lower edge and adds
 * them to a container. Series are split by y axis and then taken in order, since in a stacked
 * chart the upper edge of one becomes the lower edge of the next in its stack. Range series bypass
 * the stacks and use their own low values as the lower edge. Both ways end in one helper that also
 * records the shape on the chart.
 */
import type { Container, Rectangle } from 'zqs/zqlumo-toolkit';
import type { LumoChartAxis } from '../axes/chart-axis';
import type { Chart } from '../chart';
import { LumoChartObjPeer } from '../interaction/object-peer';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import type { LineType } from '../model/options';
import * as Styles from '../model/styles';
import { LumoChartCoord } from '../shapes/coord';
import { LumoChartLineArea } from '../shapes/line-area';
import { isLevelType } from '../shapes/line-points';
import { getAreaFill } from './fills';
import { _filterPointsForSeries } from './point-filter';
import {
  _getCoordsForSeries,
  getDrawnCoords,
  getDrawnGroups,
  getPlaceKey,
  getRenderedSeries,
  getXCoord,
} from './series-coords';

/** The line that an area stands on. */
interface Ground {
  coords: LumoChartCoord[];
  type: LineType;
}

/** @param isLineWithArea draws those of series that also have a line, instead of the plain ones */
export function _renderAreas(
  chart: Chart,
  container: Container,
  bounds: Rectangle,
  isLineWithArea: boolean,
): void {
  const all = getRenderedSeries(chart, isLineWithArea ? 'lineWithArea' : 'area');
  const onY2 = all.filter((i) => Data.isAssignedToY2(chart, i));
  const onY = all.filter((i) => !onY2.includes(i));
  // Each call has its own map of stacks, so equal stack names on the two axes stay apart.
  if (chart.yAxis) _renderAreasForAxis(chart, container, onY, chart.yAxis, bounds);
  if (chart.y2Axis) _renderAreasForAxis(chart, container, onY2, chart.y2Axis, bounds);
}

export function _renderAreasForAxis(
  chart: Chart,
  container: Container,
  seriesIndices: readonly number[],
  axis: LumoChartAxis,
  bounds: Rectangle,
): void {
  const baseline = axis.getBaselineCoord() ?? 0;
  const isStacked = Data.isStacked(chart);
  /** The upper edge of each stack so far. */
  const grounds = new Map<string, Ground>();
  for (const seriesIndex of seriesIndices) {
    const type = Styles.getLineType(chart, seriesIndex);
    // Skipped series never reach the map, so the next one in the stack stands on whatever lay
    // below them.
    if (type === 'none') continue;
    if (Data.isRangeSeries(chart, seriesIndex)) {
      renderRangeArea(chart, container, seriesIndex, baseline, bounds);
      continue;
    }
    const stack = String(Data.getStackCategory(chart, seriesIndex));
    // Null for the first drawn series of a stack and throughout an unstacked chart; the area then
    // stands on the baseline.
    const ground = (isStacked && grounds.get(stack)) || null;
    const groundCoords = ground?.coords ?? makeBaseline(chart, seriesIndex, baseline);
    const seriesCoords = getDrawnCoords(chart, seriesIndex);
    const coords = _getAreaCoordsForSeries(chart, seriesCoords, groundCoords, isLevelType(type));
    addArea(chart, container, seriesIndex, baseline, bounds, coords, ground);
    grounds.set(stack, { coords, type });
  }
}

function makeBaseline(chart: Chart, seriesIndex: number, baseline: number): LumoChartCoord[] {
  const coords: LumoChartCoord[] = [];
  const [first, last] = getDrawnGroups(chart, seriesIndex);
  for (let i = first; i <= last; i++) {
    const x = getXCoord(chart, seriesIndex, i);
    const y = x === null ? null : baseline;
    coords.push(new LumoChartCoord(x, y, y, i, getPlaceKey(chart, seriesIndex, i)));
  }
  return coords;
}

/**
 * The upper edge of an area. Where values are missing it follows the line below, from which it rises and to which it
 * falls in one step.
 * @param seriesCoords the line of the series, with a coordinate for each of the line below
 * @param isLevel whether a value without neighbours has a width of its own
 */
export function _getAreaCoordsForSeries(
  chart: Chart,
  seriesCoords: readonly LumoChartCoord[],
  previousCoords: readonly LumoChartCoord[],
  isLevel = false,
): LumoChartCoord[] {
  const count = seriesCoords.length;
  const isRound = Types.isPolar(chart);
  // Neighbours wrap around in a polar chart: with 5 groups, index -1 becomes (-1 + 5) % 5 = 4.
  // Elsewhere an index past either end counts as a missing value, so the area rises at its first
  // group and falls at its last.
  const hasValue = (i: number) => seriesCoords[isRound ? (i + count) % count : i]?.x != null;
  return previousCoords.map((previous, i) => {
    const coord = previous.clone();
    const own = seriesCoords[i];
    if (own.x === null) return coord;
    // The left neighbour decides y1 and the right one y2. Outside a polar chart, with the line
    // below at 100 and own heights of 60, 40 and a missing value, the pairs are 100/60, 40/100 and
    // 100/100.
    if (hasValue(i - 1)) coord.y1 = own.y1;
    if (hasValue(i + 1) || (isLevel && !hasValue(i - 1))) coord.y2 = own.y2;
    coord.x = own.x;
    // Two different heights make a step in the edge, so such a point must stay even where the
    // series' own line can drop it.
    coord.filtered = coord.y1 === coord.y2 && own.filtered;
    return coord;
  });
}

/** Draws an area between the lower and the upper ends of ranges. */
function renderRangeArea(
  chart: Chart,
  container: Container,
  seriesIndex: number,
  baseline: number,
  bounds: Rectangle,
): void {
  const ends = [Data.getHighVal, Data.getLowVal].map((get) => _getCoordsForSeries(chart, seriesIndex, get));
  // A group that has a high but no low value is blanked in both lists, so that both edges break at
  // the same place.
  const isWhole = ends[0].map((_, i) => ends.every((coords) => coords[i].x !== null));
  const [high, low] = ends.map((coords) =>
    coords.map((coord, i) =>
      isWhole[i] ? coord : new LumoChartCoord(null, null, null, coord.groupIndex, coord.group),
    ),
  );
  _filterPointsForSeries(chart, high, seriesIndex, low);
  const type = Styles.getLineType(chart, seriesIndex);
  addArea(chart, container, seriesIndex, baseline, bounds, high, { coords: low, type });
}

function addArea(
  chart: Chart,
  container: Container,
  seriesIndex: number,
  baseline: number,
  bounds: Rectangle,
  coords: readonly LumoChartCoord[],
  ground: Ground | null,
): void {
  const area = new LumoChartLineArea(
    chart,
    true,
    bounds,
    baseline,
    Styles.getAreaStyle(chart, seriesIndex),
    Styles.getAreaClassName(chart, seriesIndex),
    getAreaFill(chart, seriesIndex),
    null,
    Styles.getLineType(chart, seriesIndex),
    coords,
    ground?.type,
    ground?.coords,
  );
  container.addChild(area);
  chart._currentAreas.push(area);
  LumoChartObjPeer.associate(area, chart, seriesIndex);
}
