import { Point, type Rectangle } from 'zqs/zqlumo-toolkit';
import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import { convertAxisCoord } from '../model/coordinates';
import * as Data from '../model/data';
import * as Styles from '../model/styles';
import { isLevelType } from '../shapes/line-points';
import { isFiltered } from './point-filter';
import { getValueAxis, getValueCoord } from './series-coords';

/** Where a marker stands in the plot area, and how large it is. In pixels. */
export interface MarkerInfo {
  seriesIndex: number;
  groupIndex: number;
  itemIndex?: number;
  x: number;
  y: number;
  size: number;
}

/** What to draw for an item; nothing for one that is missing or out of sight. */
export function _getMarkerInfo(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
  itemIndex: number | null,
  bounds: Rectangle,
): MarkerInfo | null {
  if (Types.isScatterBubble(chart)) {
    return _getScatterBubbleMarkerInfo(chart, seriesIndex, groupIndex) || null;
  }
  if (!Data.isDataItemRendered(chart, seriesIndex, groupIndex, itemIndex)) return null;
  const value =
    itemIndex === null
      ? Data.getCumulativeVal(chart, seriesIndex, groupIndex)
      : Data.getVal(chart, seriesIndex, groupIndex, itemIndex);
  const position = getItemPosition(chart, seriesIndex, groupIndex, value, bounds);
  const size = Styles.getMarkerSize(chart, seriesIndex, groupIndex, itemIndex);
  if (!position || !size) return null;
  return { seriesIndex, groupIndex, itemIndex: itemIndex ?? undefined, x: position.x, y: position.y, size };
}

/**
 * Whether an item has a marker where its neighbours could stand for it. Selected items must be seen. While the user
 * moves the chart, markers that nobody sees aren't made, since nobody can point at them either.
 */
export function needsMarker(chart: Chart, seriesIndex: number, groupIndex: number): boolean {
  if (Data.isDataSelected(chart, seriesIndex, groupIndex)) return true;
  if (isFiltered(chart, seriesIndex, groupIndex)) return false;
  return !chart.getOptions()._duringZoomAndScroll || isMarkerSeen(chart, seriesIndex, groupIndex);
}

/** Where a value of an item is in the plot area; nothing for what is out of sight. */
export function getItemPosition(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
  value: number | null | undefined,
  bounds: Rectangle,
): Point | null {
  if (value == null) return null;
  const x = chart.xAxis?.getCoordAt(Data.getXVal(chart, seriesIndex, groupIndex) as number) ?? null;
  const y = getValueAxis(chart, seriesIndex)?.getCoordAt(value) ?? null;
  return x === null || y === null ? null : convertAxisCoord(chart, new Point(x, y), bounds);
}

/** @returns false for an item that is hidden, null for one that has no place */
export function _getScatterBubbleMarkerInfo(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
): MarkerInfo | null | false {
  if (!Data.isDataItemRendered(chart, seriesIndex, groupIndex)) return false;
  const position = Data.getScatterBubbleMarkerPos(chart, seriesIndex, groupIndex);
  if (!position) return null;
  const size = Styles.getMarkerSize(chart, seriesIndex, groupIndex);
  return size ? { seriesIndex, groupIndex, x: position.x, y: position.y, size } : null;
}

/**
 * Whether a marker can be seen before anybody points at it. A value without neighbours has nothing else that would show
 * it.
 */
export function isMarkerSeen(
  chart: Chart,
  seriesIndex: number,
  groupIndex: number,
  itemIndex?: number | null,
): boolean {
  return (
    Styles.isMarkerDisplayed(chart, seriesIndex, groupIndex, itemIndex) ||
    isAlone(chart, seriesIndex, groupIndex)
  );
}

function isAlone(chart: Chart, seriesIndex: number, groupIndex: number): boolean {
  if (isLevelType(Styles.getLineType(chart, seriesIndex))) return false;
  const count = Data.getGroupCount(chart);
  // Around a centre, an area has at least three corners.
  const isArea = Data.getSeriesType(chart, seriesIndex) === 'area';
  if (isArea && Types.isPolar(chart) && count < 3) return true;
  const isRound = Types.isPolar(chart) && count > 1;
  const axis = getValueAxis(chart, seriesIndex);
  const isRange = Data.isRangeSeries(chart, seriesIndex);
  const values = isRange ? [Data.getLowVal, Data.getHighVal] : [Data.getCumulativeVal];
  const hasNeighbour = (step: -1 | 1) => {
    const i = isRound ? (groupIndex + step + count) % count : groupIndex + step;
    // A logarithmic axis has no place for some values.
    const hasPlace = values.every(
      (getValue) => getValueCoord(axis, getValue(chart, seriesIndex, i)) !== null,
    );
    return hasPlace && Data.isDataItemRendered(chart, seriesIndex, i);
  };
  return !hasNeighbour(-1) && !hasNeighbour(1);
}
