import { getViewportMinMaxGroupIdx } from '../axes/axis-rules';
import type { LumoChartAxis } from '../axes/chart-axis';
import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import type { SeriesType } from '../model/options';
import { toValue } from '../model/values';
import { LumoChartCoord } from '../shapes/coord';
import { _filterPointsForSeries } from './point-filter';

/** The value of an item that a line goes through. */
type GetValue = (chart: Chart, seriesIndex: number, groupIndex: number) => number | null | undefined;

/** The shown series of a type, in their order. */
export function getRenderedSeries(chart: Chart, type: SeriesType): number[] {
  const indices: number[] = [];
  for (let i = 0; i < Data.getSeriesCount(chart); i++) {
    if (Data.isSeriesRendered(chart, i) && Data.getSeriesType(chart, i) === type) indices.push(i);
  }
  return indices;
}

/** The value axis that a series belongs to. */
export function getValueAxis(chart: Chart, seriesIndex: number): LumoChartAxis | null {
  return Data.isAssignedToY2(chart, seriesIndex) ? chart.y2Axis : chart.yAxis;
}

/** Where a value is along its axis, to be seen or not; nothing for what is no number. */
export function getValueCoord(axis: LumoChartAxis | null, value: unknown): number | null {
  const number = toValue(value);
  return number === null ? null : (axis?.getUnboundedCoordAt(number) ?? null);
}

/** Where a value stands along the group axis, whether it is to be seen or not. */
export function getXCoord(chart: Chart, seriesIndex: number, groupIndex: number): number | null {
  return chart.xAxis?.getUnboundedCoordAt(Data.getXVal(chart, seriesIndex, groupIndex) as number) ?? null;
}

/** The groups that are to be seen, and on each side the next one, to which lines lead. */
export function getDrawnGroups(chart: Chart, seriesIndex: number): [first: number, last: number] {
  const lastGroup = Data.getGroupCount(chart) - 1;
  if (Types.isPolar(chart)) return [0, lastGroup];
  const { min, max } = getViewportMinMaxGroupIdx(chart, seriesIndex);
  return [Math.max(min - 1, 0), Math.min(max + 1, lastGroup)];
}

/** By what an item is found again when the data change. Of readings that come and go, only the time tells which is which. */
export function getPlaceKey(chart: Chart, seriesIndex: number, groupIndex: number): unknown {
  const key = Types.isMixedFrequency(chart)
    ? Data.getXVal(chart, seriesIndex, groupIndex)
    : Data.getGroup(chart, groupIndex);
  return key ?? groupIndex;
}

/** The points of a line along the axes, without x where there is no value. */
export function _getCoordsForSeries(
  chart: Chart,
  seriesIndex: number,
  getValue: GetValue = Data.getCumulativeVal,
): LumoChartCoord[] {
  const axis = getValueAxis(chart, seriesIndex);
  const coords: LumoChartCoord[] = [];
  const [first, last] = getDrawnGroups(chart, seriesIndex);
  for (let i = first; i <= last; i++) {
    const value = Data.isDataItemRendered(chart, seriesIndex, i) ? getValue(chart, seriesIndex, i) : null;
    const y = getValueCoord(axis, value);
    const x = y === null ? null : getXCoord(chart, seriesIndex, i);
    const group = getPlaceKey(chart, seriesIndex, i);
    coords.push(
      x === null ? new LumoChartCoord(null, null, null, i, group) : new LumoChartCoord(x, y, y, i, group),
    );
  }
  return coords;
}

/** The points that are drawn of a series, worked out once for its area and its line. */
export function getDrawnCoords(chart: Chart, seriesIndex: number): LumoChartCoord[] {
  const cache = chart.getCache();
  let coords = cache.getFromCachedMap('drawnCoords', seriesIndex) as LumoChartCoord[] | undefined;
  if (!coords) {
    coords = _getCoordsForSeries(chart, seriesIndex);
    _filterPointsForSeries(chart, coords, seriesIndex);
    cache.putToCachedMap('drawnCoords', seriesIndex, coords);
  }
  return coords;
}
