import { ClipPath, Container, PolygonUtils, type Rectangle } from 'zqs/zqlumo-toolkit';
import { isGridPolygonal } from '../axes/axis-rules';
import type { LumoChartAxis } from '../axes/chart-axis';
import type { Chart } from '../chart';
import * as Types from '../model/chart-types';
import * as Data from '../model/data';
import { getLineWidth } from '../model/styles';

/** The corners of a polar grid with straight sides: one for each group, the first one at the top. */
export function getGridPolygon(chart: Chart, cx: number, cy: number, radius: number): number[] {
  return PolygonUtils.getRegularPolygonPoints(cx, cy, Data.getGroupCount(chart), radius);
}

/** Adds a group that shows only what lies inside the plot area. */
export function createClippedGroup(chart: Chart, container: Container, bounds: Rectangle): Container {
  const group = new Container(chart.getCtx());
  container.addChild(group);
  // The id is made up anew: charts on one page must not cut each other.
  const clipPath = new ClipPath();
  addRegion(clipPath, chart, bounds);
  group.setClipPath(clipPath);
  return group;
}

function addRegion(clipPath: ClipPath, chart: Chart, { x, y, w, h }: Rectangle): void {
  const buffer = _extendClipGroup(chart);
  if (Types.isPolar(chart)) {
    const [cx, cy, radius] = [x + w / 2, y + h / 2, chart.getRadius()];
    if (isGridPolygonal(chart)) clipPath.addPolygon(getGridPolygon(chart, cx, cy, radius));
    else clipPath.addCircle(cx, cy, radius);
  } else if (Types.isHorizontal(chart)) {
    clipPath.addRect(x - buffer, y, w + 2 * buffer, h);
  } else {
    clipPath.addRect(x, y - buffer, w, h + 2 * buffer);
  }
}

/** How far lines may reach beyond the plot area, in pixels, so that those along its edge keep their full width. */
export function _extendClipGroup(chart: Chart): number {
  const hasLines = Data.hasLineSeries(chart) || Data.hasLineWithAreaSeries(chart);
  if (!hasLines || Types.isSpark(chart)) return 0;
  const halfWidth = getLineWidth(chart) / 2;
  const reachesEdge = hasDataAtEdge(chart.yAxis, halfWidth) || hasDataAtEdge(chart.y2Axis, halfWidth);
  return reachesEdge ? Math.ceil(halfWidth) : 0;
}

function hasDataAtEdge(axis: LumoChartAxis | null, distance: number): boolean {
  const info = axis?.getInfo();
  if (!info) return false;
  const isClose = (end: number | null, value: number | null) => {
    const [endCoord, coord] = [info.getCoordAt(end), info.getCoordAt(value)];
    return endCoord !== null && coord !== null && Math.abs(coord - endCoord) <= distance;
  };
  return isClose(info.getGlobalMax(), info.getDataMax()) || isClose(info.getGlobalMin(), info.getDataMin());
}
